#pragma once

#include <set>
#include <vector>

#include "features/RCDataForStructureObject.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Reference;
class StructureObject;

// What the mirrors of one configure keep together.
class MirrorManager {
 public:
  // The groups of references that move as one with a face. Groups that overlap are one.
  std::vector<std::vector<Reference*>> FindRigidGroupsForRefDefPair(const RefDefPair& pair) const;
  // What mirrors keep together around a pair, so that nothing more is looked for there. Each group is told once.
  std::vector<RCDataForStructureObject> GetNewRCDataToPreventFindingBetweenImpliedRigidGroups(const RefDefPair& pair);
  // The rigid groups of the structures that a pair belongs to: of those that were not reported yet, which are reported
  // then, and of those whose groups have changed.
  struct StructureData {
    std::vector<RCDataForStructureObject> made;
    std::vector<RCDataForStructureObject> changed;
  };
  using Structures = std::set<StructureObject*, TaggedEntityPtrLessThan>;
  StructureData GetRCDataFromStructures(const RefDefPair& pair, Structures& reported);
};

}  // namespace VOVERAD019
