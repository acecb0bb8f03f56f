/*
 * Collects conics in two stages. The constructor keeps the operation's seeds in seeds_, and
 * PopulateFromOperationSeeds later widens conics_ with what the inherited search finds from each
 * of them. Both stages go through Add, which lets in only what the kernel classes as a conic.
 */
#include "configure/algorithm2/ConicsWithChangeableRho.h"

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {

ConicsWithChangeableRho::ConicsWithChangeableRho(ConfigureManagerBase& owner) : ExhaustiveSimilarEntitySearcher(owner) {
  const OperationsManager* const operations = BaseOf(owner.GetInteraction())->GetOperationsManager();
  OperationsManager::RefDefPairSet seeds;
  // Without an operations manager there are no seeds, and both sets stay empty.
  if (operations) operations->GetChangeableRhoConics(seeds);
  for (const RefDefPair& seed : seeds) seeds_.insert(seed.entity);
  Add({seeds_.begin(), seeds_.end()});
}

void ConicsWithChangeableRho::PopulateFromOperationSeeds() {
  for (const int seed : seeds_) Add(FindSimilarEntities(seed));
}

void ConicsWithChangeableRho::Add(const Tags& entities) {
  for (const int entity : entities) {
    if (BXUtils().EntityGetGeometryClass(entity) == EntityClass::Conic) conics_.insert(entity);
  }
}

}  // namespace VOVERAD019
