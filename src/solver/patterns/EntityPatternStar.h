#pragma once

#include "geometry/Vec.h"
#include "solver/patterns/EntityPatternStarBase.h"

namespace VOVERAD019 {

class StructureObject;

// The star of a whole pattern. Every occurrence that there is has its element from the beginning.
class EntityPatternStar : public EntityPatternStarBase {
 public:
  // An edit of the pattern says what comes and goes. The parent is the pattern of patterns that this one is solved for.
  EntityPatternStar(Solver& solver, Pattern& pattern, const PatternActions* actions, const StructureObject* parent);
  // Of a pattern of patterns whose members change their spacing, about a child that has its star already.
  EntityPatternStar(Solver& solver, Pattern& pattern, int centre);
  ~EntityPatternStar() override;

  // One member of all occurrences, null where it is missing. Each member once.
  void AddPatternedEntities(int member, const std::vector<Reference*>& references);
  void AddPatternedVertices(const std::vector<int>& vertices);  // 0 where it is missing
  const std::vector<Geometry*>& GetProxyGeoms() const { return proxies_; }

 private:
  void PlaceLine(Direction direction, const PatternActionList& actions, const StructureObject* parent);
  bool IsLeftOut(int occurrence, const StructureObject* parent) const;
  void PlaceGrid(const PatternActions& actions, bool linksRows);
  void PlaceStaggered();
  void PlaceLeaves();
  void FixAllDefiningGeometry(const Pattern& pattern);          // with that of the patterns that it holds
  void PlaceFrom(int occurrence, bool isConstruction = false);  // as the pattern says, seen from the centre
  StarElement::Lines TieToFrame(const StarElement::Lines& frame, StarElement& element, const Pattern* child,
                                const std::vector<int>& place);
  void TieToCentreChildDirections(const Pattern& centreChild, const Pattern& child, StarElement& element);
  StarElement* GetElementForMember(int occurrence) const;
  Geometry* MakeProxy(int member, const std::vector<Reference*>& references);

  Vec staggerOffset_;
  std::set<int> doneMembers_;
  std::set<int> masterVertices_;
  std::vector<Geometry*> proxies_;  // for members that the centre lacks
};

}  // namespace VOVERAD019
