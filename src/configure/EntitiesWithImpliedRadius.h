#pragma once

#include <map>

#include "configure/ExhaustiveSimilarEntitySearcher.h"
#include "host/Names.h"

namespace VOVERAD019 {

// Whose radius is decided already, by a relation, a feature or the edit itself, or by those of an entity that is bound
// to it: a configure must not lock it a second time. All that are bound together have one answer.
class EntitiesWithImpliedRadius : public ExhaustiveSimilarEntitySearcher {
 public:
  using ExhaustiveSimilarEntitySearcher::ExhaustiveSimilarEntitySearcher;

  struct Answer {
    bool isConstrained = false;
    bool isHeld = false;  // at its present value
    bool isMinorConstrained = false;
    bool isOnlyAlike = false;  // it is to be as large as others, and nothing else decides it
  };
  Answer IsRadiusConstrained(int entity);

 private:
  Tags FindSectionSimilarEntities(int entity) override;
  Tags FindOffsetSimilarEntities(int entity) override;
  Tags FindCoincidentSimilarEntities(int entity) override;

  Answer ComputeRadiusConstrained(const Tags& group) const;
  Answer IsEntityRadiusConstrained(int entity) const;
  Answer GetRadiusRelationConstraint(int entity) const;
  bool IsRadiusSetByOperation(int entity) const;
  bool IsRadiusSetByLoopOffset(int entity) const;

  std::map<int, Answer> answers_;
};

}  // namespace VOVERAD019
