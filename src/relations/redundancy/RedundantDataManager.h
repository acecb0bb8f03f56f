#pragma once

#include <map>
#include <set>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class FoundRelationship;
class GeometricFinder;
class Interaction;

// Knows what ties entities together besides the relationships that a find looks for, so that those which say nothing
// new count as redundant.
class RedundantDataManager {
 public:
  RedundantDataManager();
  ~RedundantDataManager();
  RedundantDataManager(const RedundantDataManager&) = delete;
  RedundantDataManager& operator=(const RedundantDataManager&) = delete;

  void SetInteraction(Interaction* interaction);
  void Initialise(GeometricFinder* finder, bool clear);
  void Clear();
  void TakeOverRigidGroups(const RedundantDataManager& other);  // that a configure has found

  // After each completed seed: looks at all that was found since.
  void UpdateRedundantData();
  void UpdateRedundantDataForFoundRelationship(FoundRelationship& relationship);
  // Before a seed is completed.
  void PreFilterSeed(const RefDefPair& seed);
  bool IsRefDefPairPreFiltered(const RefDefPair& pair) const;
};

}  // namespace VOVERAD019
