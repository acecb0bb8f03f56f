#pragma once

#include "interaction/InteractionBase.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInputData.h"

namespace VOVERAD019 {

class RelationFinderTester {
 public:
  static int TestFindGeometricRelations(RelationFinder& finder) {  // from the selection; answers how many it knows
    const RelationFinderInputData nothing(finder.interaction_);
    finder.FindGeometricRelations(nothing, nothing);
    return static_cast<int>(finder.GetFoundRelations().size());
  }
  // All relations count as found and created, each at a level of its own.
  static void TestSetupFoundRelations(RelationFinder& finder) {
    int level = 0;
    for (Relation* const relation : BaseOf(finder.interaction_)->GetRelations()) {
      finder.AddFoundRelation(relation, ++level);
      finder.AddCreatedRelation(relation);
    }
  }
};

}  // namespace VOVERAD019
