#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

// The toolkit answers only what no cache is there for.

bool Interaction::TopolHasNonVariationalComplexFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolHasNonVariationalComplexFeature(topology)
                         : KYMUtils::TopolHasNonVariationalComplexFeature(GetInterfaceVersion(), topology);
}

bool Interaction::TopolHasAssociatedNonVariationalComplexFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolHasAssociatedNonVariationalComplexFeature(topology)
                         : KYMUtils::EntityHasNonVariationalComplexFeature(GetInterfaceVersion(), topology);
}

}  // namespace VOVERAD019
