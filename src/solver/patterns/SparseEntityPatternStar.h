#pragma once

#include "solver/patterns/EntityPatternStarBase.h"

namespace VOVERAD019 {

class PatternPosition;

// The star of a few occurrences of a pattern: those that the second configure algorithm reaches. Each is tied to the
// one that leads it, which comes with it.
class SparseEntityPatternStar : public EntityPatternStarBase {
 public:
  SparseEntityPatternStar(Solver& solver, Pattern& pattern, const PatternActions* actions);
  ~SparseEntityPatternStar() override;

  void AddPatternPosition(const PatternPosition& position);

 private:
  void SetUpCircle();
  void SetUpGrid();
  StarElement& GetOrCreateStarElement(int occurrence);
  void AddEntity(const PatternPosition& position, StarElement& element);
  Geometry* GetOrMakeMaster(const PatternPosition& position);
  void AddChildOccurrence(const PatternPosition& position, StarElement& element);
  void LinkToMaster(int occurrence, const StarElement& element);

  const PatternActions actions_;
  std::map<int, int> leaders_;                               // by occurrence
  bool isSpacingLinked_ = false;                             // otherwise the occurrences stand still
  std::map<std::pair<int, bool>, Geometry*> vertexMasters_;  // by member and whether it is the first end
  std::set<int> copiedVertices_;                             // in other occurrences, with those that coincide
  std::map<int, StarElement::Lines> childMasters_;           // by the child's occurrence
};

}  // namespace VOVERAD019
