#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {

ModelDataCache* InteractionBase::MakeModelDataCache(bool makeCurrent) {
  auto* const cache = new ModelDataCache(GetInteraction());
  ++liveCacheCount_;
  CacheOperationNonBlendFaces(*cache);
  if (makeCurrent) modelDataCache_ = cache;
  // Feature parameters are kept as long as any cache lives, and start anew with a current one.
  if (makeCurrent || liveCacheCount_ == 1) ClearAllFeatureMultipleBodyParameters();
  return cache;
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
  if (!IsOperationSet() || isAskingOperations_) return;
  std::vector<int> faces;
  isAskingOperations_ = true;
  operationsManager_->GetNonBlendFaces(faces);
  isAskingOperations_ = false;
  cache.AddOperationsNonBlendFaces(faces, operationsManager_->Count());
}

void Interaction::ModelDataCacheSetAllowAdditionalExpansion(bool allow) {
  if (modelDataCache_) modelDataCache_->SetAllowAdditionalExpansion(allow);
}

}  // namespace VOVERAD019
