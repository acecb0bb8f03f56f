/*
 * Creates, shares and destroys the caches through which model questions are answered, and counts
 * the live ones. Model() borrows the current cache or, if there is none, makes one that is deleted
 * with the ModelQuestion. The current cache is topped up on access once operations have been
 * added.
 */
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {
namespace {

// Lowers the flag on every way out of the scope, exceptions included. The flag must outlive the
// object.
class RaisedFlag {
 public:
  explicit RaisedFlag(bool& flag) : flag_(flag) { flag_ = true; }
  ~RaisedFlag() { flag_ = false; }
  RaisedFlag(const RaisedFlag&) = delete;
  RaisedFlag& operator=(const RaisedFlag&) = delete;

 private:
  bool& flag_;
};

}  // namespace

// The caller must hand the result to DeleteModelDataCache, or liveCacheCount_ never returns to 0.
ModelDataCache* InteractionBase::MakeModelDataCache(bool makeCurrent) {
  auto cache = std::make_unique<ModelDataCache>(GetInteraction());
  CacheOperationNonBlendFaces(*cache);
  // Feature parameters are kept as long as any cache lives, and start anew with a current one.
  if (makeCurrent || liveCacheCount_ == 0) ClearAllFeatureMultipleBodyParameters();
  ++liveCacheCount_;
  if (makeCurrent) modelDataCache_ = cache.get();
  return cache.release();
}

void InteractionBase::DeleteModelDataCache(ModelDataCache* cache) {
  if (!cache) return;
  if (cache == modelDataCache_) modelDataCache_ = nullptr;
  delete cache;
  if (--liveCacheCount_ == 0) ClearAllFeatureMultipleBodyParameters();
}

void InteractionBase::DeleteModelDataCache() { DeleteModelDataCache(modelDataCache_); }

ModelDataCache* InteractionBase::GetModelDataCache() {
  if (modelDataCache_ && operationsManager_->Count() > modelDataCache_->GetOperationsSeen()) {
    CacheOperationNonBlendFaces(*modelDataCache_);
  }
  return modelDataCache_;
}

ModelQuestion InteractionBase::Model() { return ModelQuestion(*this); }

ModelQuestion::ModelQuestion(InteractionBase& interaction)
    : interaction_(interaction), cache_(interaction.GetModelDataCache()), isOwn_(!cache_) {
  if (isOwn_) cache_ = interaction.MakeModelDataCache(false);
}

ModelQuestion::~ModelQuestion() {
  if (isOwn_) interaction_.DeleteModelDataCache(cache_);
}

// An operation may ask about the model itself before it can answer.
void InteractionBase::CacheOperationNonBlendFaces(ModelDataCache& cache) {
  // The flag stops endless recursion: GetNonBlendFaces may call Model(), which leads back here.
  if (!IsOperationSet() || isAskingOperations_) return;
  std::vector<int> faces;
  {
    const RaisedFlag asking(isAskingOperations_);
    operationsManager_->GetNonBlendFaces(faces);
  }
  // Storing the count keeps GetModelDataCache from asking again until another operation is added.
  cache.AddOperationsNonBlendFaces(faces, operationsManager_->Count());
}

void Interaction::ModelDataCacheSetAllowAdditionalExpansion(bool allow) {
  if (modelDataCache_) modelDataCache_->SetAllowAdditionalExpansion(allow);
}

}  // namespace VOVERAD019
