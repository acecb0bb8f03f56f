#include "configure/algorithm2/ConicsWithChangeableRho.h"

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {

void ConicsWithChangeableRho::PopulateFromOperationSeeds() {
  OperationsManager::RefDefPairSet seeds;
  BaseOf(owner_.GetInteraction())->GetOperationsManager()->GetChangeableRhoConics(seeds);
  for (const RefDefPair& seed : seeds) {
    for (const int entity : FindSimilarEntities(seed.entity)) {
      if (BXUtils().EntityGetGeometryClass(entity) == EntityClass::Conic) conics_.insert(entity);
    }
  }
}

}  // namespace VOVERAD019
