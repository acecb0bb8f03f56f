#include "features/ModelDataCache.h"

namespace VOVERAD019 {

ModelDataCache::ModelDataCache(Interaction* interaction) : interaction_(interaction) {}
ModelDataCache::~ModelDataCache() = default;

}  // namespace VOVERAD019
