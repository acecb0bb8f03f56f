/*
 * Checks a split of face pairs into interior and boundary ones by comparing sets, so order and
 * repeats do not matter.
 */
#include "testers/ConfigureManagerBaseTester.h"

namespace VOVERAD019 {

bool ConfigureManagerBaseTester::TestIdentifyEntitiesNotOnBoundary(Manager& manager, const Pairs& pairs,
                                                                   const Pairs& interior, const Pairs& boundary) {
  using PairSet = Manager::PairSet;
  const Pairs found = manager.IdentifyEntitiesNotOnBoundary(pairs);
  // Starts as the whole input and loses what was found: {a, b, c} with b found leaves {a, c}.
  PairSet rest(pairs.begin(), pairs.end());
  for (const RefDefPair& pair : found) rest.erase(pair);
  return PairSet(found.begin(), found.end()) == PairSet(interior.begin(), interior.end()) &&
         rest == PairSet(boundary.begin(), boundary.end());
}

}  // namespace VOVERAD019
