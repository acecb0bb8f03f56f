#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {

ModelDataCache* Interaction::MakeModelDataCache(bool makeCurrent) {
  auto* const cache = new ModelDataCache(this);
  ++liveCacheCount_;
  CacheOperationNonBlendFaces(*cache);
  if (makeCurrent) modelDataCache_ = cache;
  // Feature parameters are kept as long as any cache lives, and start anew with a current one.
  if (makeCurrent || liveCacheCount_ == 1) featureParameters_.reset();
  return cache;
}

void Interaction::DeleteModelDataCache(ModelDataCache* cache) {
  if (!cache) return;
  delete cache;
  if (--liveCacheCount_ == 0) featureParameters_.reset();
}

void Interaction::DeleteModelDataCache() {
  DeleteModelDataCache(modelDataCache_);
  modelDataCache_ = nullptr;
}

}  // namespace VOVERAD019
