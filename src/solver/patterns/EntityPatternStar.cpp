/*
 * Lays out the occurrences of a pattern as a star: one occurrence is the centre, the others get
 * elements placed relative to it, and links count the steps of shared pattern nodes between them.
 * The constructor picks the layout, which fills the elements, the centre and the nodes. After that
 * the Add methods take what repeats, make the first geometry found the master and tie its copies
 * to it through the elements. A second constructor builds the star of a pattern of patterns from
 * the star of its centre child, which it asks the solver for.
 */
#include "solver/patterns/EntityPatternStar.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/PatternSpacing.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/SolverPatterns.h"

namespace VOVERAD019 {
namespace {

// Type and level both have to match.
bool HasBehaviour(const StructureObject& structure, QOR::StructureObjectBehaviourType type, int level) {
  return structure.GetStructureObjectBehaviour() == StructureObject::Behaviour(type, level);
}

}  // namespace

EntityPatternStar::EntityPatternStar(Solver& solver, Pattern& pattern, const PatternActions* actions,
                                     const StructureObject* parent)
    : EntityPatternStarBase(solver, pattern) {
  // An empty pattern gets no elements, and AddPatternedEntities then does nothing.
  if (pattern.GetOccurrenceCount() == 0) return;
  const PatternActions wanted = actions ? *actions : PatternActions();
  const auto* const grid = dynamic_cast<RectangularPattern*>(&pattern);
  if (pattern.GetMemberObjectType() == StructureObject::MemberObjectType::Structures &&
      pattern.GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeLeafShape) {
    PlaceLeaves();
  } else if (pattern.GetType() == QOR::ObjectTypeUserDefinedPattern) {
    // Occurrences of a user-defined pattern follow no spacing, so they are placed from the first
    // one without a pattern node or links.
    centre_ = 0;
    for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) PlaceFrom(i);
  } else if (!grid) {
    PlaceLine(kAxis, wanted[0], parent);
  } else if (!grid->GetXDirection() || !grid->GetYDirection()) {
    // A grid with one direction is a line. The actions of X are in list 0 and those of Y in list
    // 1, so the list has to follow the direction.
    PlaceLine(grid->GetXDirection() ? kX : kY, wanted[grid->GetXDirection() ? 0 : 1], parent);
  } else if (grid->GetYStaggerType() == QOR::StaggerTypeNone || grid->GetXCount() < 2) {
    // A stagger shifts every other column, so with fewer than two columns there is nothing to
    // shift and the plain grid will do.
    PlaceGrid(wanted, true);
  } else {
    PlaceStaggered();
  }
}

EntityPatternStar::~EntityPatternStar() = default;

void EntityPatternStar::PlaceFrom(int occurrence, bool isConstruction) {
  // The first occurrence placed becomes the centre unless the caller has set one. The centre
  // itself gets no transform, as the others are measured from it.
  if (centre_ < 0) centre_ = occurrence;
  Xform place;
  pattern_.GetTransformBetweenOccurrences(centre_, occurrence, place);
  PlaceOccurrence(occurrence, occurrence == centre_ ? nullptr : &place, isConstruction);
}

// A missing occurrence has a place only where a change of the spacing needs it.
bool EntityPatternStar::IsLeftOut(int occurrence, const StructureObject* parent) const {
  if (!pattern_.IsOccurrenceMissing(occurrence)) return false;
  const std::vector<StructureObject*>& parents = pattern_.GetStructureObjectParents();
  if (parents.size() == 1 &&
      HasBehaviour(*parents.front(), QOR::StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers)) {
    return false;
  }
  // Of five occurrences along a line whose spacing changes, a missing 0 or 4 keeps its place,
  // while a missing 1, 2 or 3 is left out. In a circular pattern the ends are no exception.
  const bool isEnd = occurrence == 0 || occurrence == pattern_.GetOccurrenceCount() - 1;
  return pattern_.GetType() == QOR::ObjectTypeCircularPattern || !isEnd ||
         pattern_.GetSpacingBehaviour(parent) != QOR::FacePatternSpacingBehaviourTypeChange;
}

// Around an axis or along one direction.
void EntityPatternStar::PlaceLine(Direction direction, const PatternActionList& actions,
                                  const StructureObject* parent) {
  const int count = pattern_.GetOccurrenceCount();
  for (int i = 0; i < count; ++i) {
    if (!IsLeftOut(i, parent)) PlaceFrom(i);
  }
  const auto* const circle = dynamic_cast<CircularPattern*>(&pattern_);
  const auto* const grid = dynamic_cast<RectangularPattern*>(&pattern_);
  const double spacing = circle            ? circle->GetSpacingAfter(actions)
                         : direction == kX ? grid->GetXSpacing()
                                           : grid->GetYSpacing();
  PatternNode* const node = nodes_[direction] = MakeNode(direction, spacing);
  // FixSpacing comes after the node is stored in nodes_, and when it returns true the elements are
  // left without links.
  if (!node || elements_.empty() || FixSpacing()) return;

  const StarElement& centre = *GetStarCentre();
  const int centrePlace = FindPlaceInActions(actions, centre_);
  for (const auto& [i, element] : elements_) {
    if (i == centre_) continue;
    const int steps = circle ? centre_ - i : i - centre_;
    // The range covers the actions strictly between the two: from place 0 to place 3 it is 1 to 2.
    // Neighbours give an empty range, with its end before its start.
    Link(centre, *element, node, AdjustSteps(steps, actions, centrePlace + 1, FindPlaceInActions(actions, i) - 1));
  }
  const int last = elements_.rbegin()->first;
  // The link back from the last element to the centre closes a full circle. It is dropped when the
  // centre is the sole element, and also when there are actions.
  if (!circle || !circle->IsClosed() || last == centre_ || !actions.empty()) return;
  Link(*elements_.rbegin()->second, centre, node, CalculatePatternMultipliersForClosingCircularPattern(last));
}

// Each row starts from the first column that stays, and that column from the first row.
void EntityPatternStar::PlaceGrid(const PatternActions& actions, bool linksRows) {
  const auto& grid = static_cast<const RectangularPattern&>(pattern_);
  // An empty list means that nothing on this axis is removed, so it must be tested before
  // indexing.
  const auto isRemoved = [&actions](int axis, int i) {
    const PatternActionList& list = actions[axis];
    return !list.empty() && list[FindPlaceInActions(list, i)] == QOR::EditFacePatternActionTypeRemove;
  };
  int first[2] = {};
  while (first[0] < grid.GetXCount() && isRemoved(0, first[0])) ++first[0];
  while (first[1] < grid.GetYCount() && isRemoved(1, first[1])) ++first[1];
  // The centre is set by hand here, so PlaceFrom does not choose one. A negative number ends the
  // layout with nothing placed.
  centre_ = grid.GetOccurrenceNum(first[0], first[1]);
  if (centre_ < 0) return;
  const bool isStaggered = grid.GetYStaggerType() != QOR::StaggerTypeNone;
  for (int y = first[1]; y < grid.GetYCount(); ++y) {
    for (int x = first[0]; x < grid.GetXCount(); ++x) {
      // In a staggered grid the odd columns stand here as construction, at their upright places;
      // PlaceStaggered adds the shifted elements beside them.
      if (!isRemoved(0, x) && !isRemoved(1, y)) PlaceFrom(grid.GetOccurrenceNum(x, y), isStaggered && x % 2 == 1);
    }
  }
  PatternNode* const columns = nodes_[kX] = MakeNode(kX, grid.GetXSpacing());
  PatternNode* const rows = nodes_[kY] = linksRows ? MakeNode(kY, grid.GetYSpacing()) : nullptr;
  // Without row links nodes_[kY] is still null at this point, so FixSpacing is not asked.
  if (linksRows && FixSpacing()) return;
  // Steps count from the first column or row that stays, not from 0: with column 0 removed, column
  // 4 is three steps away before the actions adjust it.
  const auto stepsTo = [&](int axis, int i) {
    const PatternActionList& list = actions[axis];
    return AdjustSteps(i - first[axis], list, FindPlaceInActions(list, first[axis]) + 1,
                       FindPlaceInActions(list, i) - 1);
  };
  // The links form a comb. In a full grid of 3 by 3, six run along the rows and two down the first
  // column, so each of the eight elements beside the centre is linked once.
  for (int y = first[1]; y < grid.GetYCount(); ++y) {
    const StarElement* const start = GetStarElement(grid.GetOccurrenceNum(first[0], y));
    // A row without a first element has nothing to link to.
    if (!start) continue;
    for (int x = first[0] + 1; columns && x < grid.GetXCount(); ++x) {
      const StarElement* const element = GetStarElement(grid.GetOccurrenceNum(x, y));
      if (element) Link(*start, *element, columns, stepsTo(0, x));
    }
    if (rows && y > first[1]) Link(*GetStarCentre(), *start, rows, stepsTo(1, y));
  }
}

// Every other column stands off along the rows: by half a spacing, or by a distance of its own.
void EntityPatternStar::PlaceStaggered() {
  const auto& grid = static_cast<const RectangularPattern&>(pattern_);
  const bool isHalfOffset = grid.GetYStaggerType() == QOR::StaggerTypeHalfOffset;
  // No actions are passed, so the centre is occurrence (0, 0). For half offsets the rows stay
  // unlinked, because the node made below has to count them in halves.
  PlaceGrid({}, !isHalfOffset);
  const double offset = isHalfOffset ? grid.GetYSpacing() / 2 : grid.GetYStaggerDimensionValue();
  staggerOffset_ = grid.GetStagger(grid.GetOccurrenceNum(1, 0));
  PatternNode* const node = MakeNode(kY, offset);
  if (!node) return;
  // With a Y spacing of 10 the node's step is 5 and two steps make a spacing. One node then drives
  // both the rows and the stagger, which keeps the offset at half when the spacing changes.
  if (isHalfOffset) {
    nodes_[kY] = node;
    stepsPerSpacing_[kY] = 2;
  } else {  // a second spacing along the same direction, which stays
    // The Y node from PlaceGrid stays in nodes_ for the rows. This one measures just the offset
    // and needs a dimension of its own.
    staggerSpacing_ = Added(PatternSpacing::Create(solver_.GetDimSys(), node, offset));
  }
  for (int y = 0; y < grid.GetYCount(); ++y) {
    const int upright = grid.GetOccurrenceNum(1, 0);
    if (isHalfOffset && y > 0) {
      // These links replace the row links that PlaceGrid left out: row 3 is 6 half steps from row
      // 0, down the upright column 1. The other columns follow through the links along X.
      Link(*GetStarElement(upright), *GetStarElement(grid.GetOccurrenceNum(1, y)), node, 2 * y);
    }
    for (int x = 1; x < grid.GetXCount(); x += 2) {
      const int occurrence = grid.GetOccurrenceNum(x, y);
      Xform place;
      pattern_.GetTransformBetweenOccurrences(centre_, occurrence, place);
      // The shifted element is the upright one moved by the stagger, so the offset goes on top of
      // the transform between occurrences.
      place.translation += staggerOffset_;
      std::unique_ptr<StarElement>& element = staggered_[occurrence];
      element = MakeElement(occurrence, &place, false);
      if (!isHalfOffset) {
        // With a distance of its own, a shifted element hangs one step from its upright twin and
        // gets its row and column through it.
        Link(*GetStarElement(occurrence), *element, node, 1);
      } else if (x == 1) {
        // Row 3 is 7 half steps away, which at a spacing of 10 is 35: three rows and the half
        // offset.
        Link(*GetStarElement(upright), *element, node, 2 * y + 1);
      } else {
        // Later odd columns follow the shifted element two columns back in the same row. This
        // relies on occurrences being numbered one by one along X, and on the loop going left to
        // right so that the earlier element exists.
        Link(*staggered_[occurrence - 2], *element, nodes_[kX], 2);
      }
    }
  }
}

// Of a pattern of patterns whose shapes change: one element for each nested occurrence. Nothing else moves.
void EntityPatternStar::PlaceLeaves() {
  for (int i = 0; i < pattern_.GetNestedOccurrenceCount(); ++i) {
    const std::vector<Object*> members = pattern_.GetNestedOccurrence(i, true);
    // A nested occurrence without members gets no element, so the centre is the first that has
    // one.
    if (std::ranges::all_of(members, [](const Object* member) { return !member; })) continue;
    if (centre_ < 0) centre_ = i;
    Xform place;
    pattern_.GetTransformBetweenNestedOccurrences(centre_, i, place);
    PlaceOccurrence(i, i == centre_ ? nullptr : &place);
  }
  FixAllDefiningGeometry(pattern_);
  if (const auto* const circle = dynamic_cast<CircularPattern*>(&pattern_)) {
    nodes_[kAxis] = MakeNode(kAxis, circle->GetSpacing());
  } else if (const auto* const grid = dynamic_cast<RectangularPattern*>(&pattern_)) {
    nodes_[kX] = MakeNode(kX, grid->GetXSpacing());
    nodes_[kY] = MakeNode(kY, grid->GetYSpacing());
  }
  for (PatternNode* const node : nodes_) {  // so that an edit of the spacing is not solved
    if (node) Added(PatternSpacing::Create(solver_.GetDimSys(), node, node->GetInitialSpacing()))->SetRigid(true);
  }
}

// Goes down through the child patterns, since the geometry that defines those must stay put as
// well. Places without a child are passed over.
void EntityPatternStar::FixAllDefiningGeometry(const Pattern& pattern) {
  FixDefiningGeometry(pattern);
  for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
    if (const Pattern* const child = pattern.GetChildPattern(i)) FixAllDefiningGeometry(*child);
  }
}

// Patterns of patterns whose spacing changes.

EntityPatternStar::EntityPatternStar(Solver& solver, Pattern& pattern, int centre)
    : EntityPatternStarBase(solver, pattern) {
  // The caller chooses the centre, which must have a child pattern; it is dereferenced below
  // without a check.
  centre_ = centre;
  PlaceFrom(centre);
  const Pattern& centreChild = *pattern.GetChildPattern(centre);
  // The centre child's frames are the masters that the frames of the other children are tied to,
  // so its star has to have its frames by now. They are copied, not referred to.
  const Frames masters = solver.Patterns().GetEntityPatternStar(&centreChild)->GetFrames();
  for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
    const Pattern* const child = pattern.GetChildPattern(i);
    // Without a pattern that holds this one, places that have no child are skipped. With one, they
    // still get an element and frames.
    if (!child && !pattern.GetHoldingPattern()) continue;
    if (i != centre) PlaceFrom(i);
    if (i != centre && child) TieToCentreChildDirections(centreChild, *child, *GetStarElement(i));
    for (const auto& [place, frame] : masters) {
      // A frame's key is the path down to it: place {2} in child 1 becomes {1, 2} here, and one
      // more index goes in front for each pattern further up.
      std::vector<int> placeBelow = {i};
      placeBelow.insert(placeBelow.end(), place.begin(), place.end());
      // The centre passes its frames on unchanged; the others get frames of their own, tied to
      // them.
      frames_[placeBelow] = i == centre ? frame : TieToFrame(frame, *GetStarElement(i), child, place);
    }
  }
  FixDefiningGeometry(pattern_);
}

// What is missing has a frame too: there may be a copy of it below another child.
StarElement::Lines EntityPatternStar::TieToFrame(const StarElement::Lines& frame, StarElement& element,
                                                 const Pattern* child, const std::vector<int>& place) {
  // Follows all but the last index down to the innermost pattern, and the last one names the
  // occurrence there. For {1, 2} that is occurrence 2 of child 1. A missing child on the way ends
  // the walk with null.
  for (std::size_t i = 0; child && i + 1 < place.size(); ++i) child = child->GetChildPattern(place[i]);
  std::vector<Reference*> faces;
  if (child) child->GetFilteredFacesFromOccurrence(place.back(), faces);
  const EntityGroup* const group = faces.empty() ? nullptr : solver_.MakeRigidEntityGroup(faces, nullptr);
  // Without faces or a group there is nothing to carry the frame, so an empty rigid set, added at
  // once, takes its place.
  Set* const set = group ? group->GetSetOutsideInstances() : Set::Create(solver_.GetDimSys(), true, false);
  return StarElement::DefineRTConstraintsFromCentreChildPatternStarToRigidSetOnParentPatternStar(frame, element, *set);
}

void EntityPatternStar::TieToCentreChildDirections(const Pattern& centreChild, const Pattern& child,
                                                   StarElement& element) {
  std::vector<Reference*> masters, others;
  centreChild.AppendDefiningReferences(masters);
  child.AppendDefiningReferences(others);
  // References are paired by position, so both patterns must list them in the same order. What one
  // list has beyond the other stays untied.
  for (std::size_t i = 0; i < std::min(masters.size(), others.size()); ++i) {
    GeometryBase *const master = AddReference(*masters[i]), *const other = AddReference(*others[i]);
    if (master && other) element.CreateRTConstraintIfDistinct(master, other);
  }
  // The inner patterns are tied as well, but only where members may change their spacing.
  for (int i = 0; centreChild.LetsMembersChangeSpacing() && i < centreChild.GetOccurrenceCount(); ++i) {
    const Pattern *const master = centreChild.GetChildPattern(i), *const other = child.GetChildPattern(i);
    if (master && other) TieToCentreChildDirections(*master, *other, element);
  }
}

// What repeats.

StarElement* EntityPatternStar::GetElementForMember(int occurrence) const {
  const auto found = staggered_.find(occurrence);
  // A shifted element goes before the upright one of the same occurrence, as that is mere
  // construction and the member really stands in the shifted place.
  return found == staggered_.end() ? GetStarElement(occurrence) : found->second.get();
}

void EntityPatternStar::AddPatternedEntities(int member, const std::vector<Reference*>& references) {
  const auto first = std::ranges::find_if(references, [](const Reference* reference) { return reference; });
  // The insertion comes last in this test, so a member that comes too early, or without a
  // reference, is not marked as done and can be added later.
  if (elements_.empty() || first == references.end() || !doneMembers_.insert(member).second) return;
  EntityClass entityClass{};
  if (!Geometry::FindConstrainableGeomClassFromEntity((*first)->GetEntityTag(), &entityClass, nullptr) ||
      BXUtils().EntityGetGeometryClass((*first)->GetEntityTag()) == EntityClass::OffsetCurve) {
    return;
  }
  const QOR::ReferenceBehaviour behaviour =
      pattern_.GetRigidOccurrences() ? QOR::ReferenceBehaviourPositioning : QOR::ReferenceBehaviourModelling;
  // The first geometry found becomes the master and the later ones are tied to it. If the centre
  // is 0 and its reference is null, its proxy is the master of occurrences 1 and 2.
  Geometry*& master = masters_[member];
  for (std::size_t i = 0; i < references.size(); ++i) {
    const int occurrence = static_cast<int>(i);
    Geometry* geometry = nullptr;
    if (Reference* const reference = references[i]) {
      const RefDefPair pair{reference->GetEntityTag(), nullptr};
      if (reference->GetBehaviour() == QOR::ReferenceBehaviourPositioning && !solver_.FindGeometry(pair, false)) {
        // A positioning reference whose geometry is unknown is entered in the map before
        // GetOrMakeGeometry runs for it.
        solver_.AddToBodyStarMap(reference, GeometrySubtype::Whole);
      }
      geometry = Added(solver_.GetOrMakeGeometry(pair, true, false));
    } else if (occurrence == centre_) {
      geometry = MakeProxy(member, references);
    }
    StarElement* const element = GetElementForMember(occurrence);
    // An occurrence without a reference needs no geometry unless it is the centre.
    if (!geometry) continue;
    if (!master) {
      master = geometry;
    } else if (element) {
      element->AddGeometry(geometry, behaviour, master);
    }
  }
}

// The member as it would stand in the centre.
Geometry* EntityPatternStar::MakeProxy(int, const std::vector<Reference*>& references) {
  // The caller has made sure that one reference is not null; without one, the dereference below
  // would fail.
  const auto first = std::ranges::find_if(references, [](const Reference* reference) { return reference; });
  const int from = static_cast<int>(first - references.begin());
  const int entity = (*first)->GetEntityTag();
  Xform place;
  pattern_.GetTransformBetweenNestedOccurrences(from, centre_, place);
  // An entity in a shifted column already includes the stagger, which the transform between
  // occurrences leaves out. It has to come off, or the proxy would stand beside the centre by that
  // offset.
  if (staggered_.contains(from)) place = Xform(place, Xform(Rot(), -staggerOffset_));
  Geometry* const proxy = Added(
      Geometry::Create(solver_.GetDimSys(), {entity, nullptr}, &place, solver_.UseFaceNormalForPlanarFace(entity)));
  if (proxy) proxies_.push_back(proxy);
  return proxy;
}

void EntityPatternStar::AddPatternedVertices(const std::vector<int>& vertices) {
  // The first vertex identifies the group, so a second call with the same one does nothing.
  if (vertices.empty() || !masterVertices_.insert(vertices.front()).second) return;
  Geometry* const master = Added(solver_.GetOrMakeGeometry({vertices.front(), nullptr}, true, false));
  for (std::size_t i = 1; master && i < vertices.size(); ++i) {
    StarElement* const element = GetStarElement(static_cast<int>(i));
    // The index is the occurrence, and a tag of 0 marks one without the vertex. Where the element
    // is missing too, no geometry is made.
    Geometry* const geometry =
        vertices[i] && element ? Added(solver_.GetOrMakeGeometry({vertices[i], nullptr}, true, false)) : nullptr;
    if (geometry) element->AddGeometry(geometry, QOR::ReferenceBehaviourModelling, master);
  }
}

}  // namespace VOVERAD019
