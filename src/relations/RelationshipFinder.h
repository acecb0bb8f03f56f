#pragma once

#include <map>

#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Interaction;

// Turns geometric relationships that it finds into relations, equivalence classes and their kin.
class RelationshipFinder {
 public:
  RelationshipFinder();
  ~RelationshipFinder();
  RelationshipFinder(const RelationshipFinder&) = delete;
  RelationshipFinder& operator=(const RelationshipFinder&) = delete;

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }
  // Between the finder and its undo copy.
  void CopyRollableState(const RelationshipFinder& other);
  void ClearFoundRelationships();
  QOR::ResultType GetOriginalFoundRelationships(QOR::Array<QOR::GeometricRelationshipData>& relationships) const;

  // The class that stands for a pair whose own relationships were redundant; null when there is none.
  EquivalenceClass* RedundantRefDefPairGetOwningEC(const RefDefPair& pair) const;

 private:
  Interaction* interaction_ = nullptr;
  std::map<RefDefPair, EquivalenceClass*, RefDefPairLessThan> redundantPairOwners_;
};

}  // namespace VOVERAD019
