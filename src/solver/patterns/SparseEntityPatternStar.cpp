/*
 * Ties the occurrences of a circular or rectangular pattern together, building star elements only
 * for those that are asked for or needed as leaders. The constructor chooses a centre occurrence
 * and, through the leaders, the one from which each other is measured. AddPatternPosition then
 * makes the element, ties the entity or child occurrence in it to its counterpart in the centre,
 * and links the element to its leader through the spacing nodes. Counterparts in the centre are
 * kept by index and shared by later positions. A negative centre means that no occurrence can
 * lead, and positions are then ignored.
 */
#include "solver/patterns/SparseEntityPatternStar.h"

#include "features/patterns/CircularPattern.h"
#include "features/patterns/PatternPosition.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

SparseEntityPatternStar::SparseEntityPatternStar(Solver& solver, Pattern& pattern, const PatternActions* actions)
    : EntityPatternStarBase(solver, pattern), actions_(actions ? *actions : PatternActions()) {
  if (pattern.GetOccurrenceCount() == 0) return;
  if (pattern.GetType() == QOR::ObjectTypeCircularPattern) SetUpCircle();
  if (pattern.GetType() == QOR::ObjectTypeRectangularPattern) SetUpGrid();
}

SparseEntityPatternStar::~SparseEntityPatternStar() = default;

// The first occurrence that there is leads all.
void SparseEntityPatternStar::SetUpCircle() {
  const auto& circle = static_cast<const CircularPattern&>(pattern_);
  while (++centre_ < pattern_.GetOccurrenceCount() && pattern_.IsOccurrenceMissing(centre_)) {
  }
  // Here the search ran through all occurrences and found each of them missing.
  if (centre_ == pattern_.GetOccurrenceCount()) centre_ = -1;
  nodes_[kAxis] = MakeNode(kAxis, circle.GetSpacingAfter(actions_[0]));
  if (centre_ < 0 || !nodes_[kAxis]) return;
  isSpacingLinked_ = !FixSpacing();
  // All are measured straight from the centre and not from their neighbours, so a missing
  // occurrence breaks no chain. With 0 and 1 missing out of 6, all six entries become 2.
  for (int i = 0; i < pattern_.GetOccurrenceCount(); ++i) leaders_[i] = centre_;
}

// The first of each row leads the row, and the first of these leads them.
void SparseEntityPatternStar::SetUpGrid() {
  const auto& grid = static_cast<const RectangularPattern&>(pattern_);
  const auto findFirst = [](const PatternActionList& actions, int count) {
    // Without actions nothing is taken away, so the first place leads. Otherwise it is the first
    // whose action keeps it, or -1 when none is kept.
    if (actions.empty()) return 0;
    for (int i = 0; i < count; ++i) {
      if (actions[FindPlaceInActions(actions, i)] == QOR::EditFacePatternActionTypeKeep) return i;
    }
    return -1;
  };
  const int x = findFirst(actions_[0], grid.GetXCount()), y = findFirst(actions_[1], grid.GetYCount());
  centre_ = x < 0 || y < 0 ? -1 : grid.GetOccurrenceNum(x, y);
  nodes_[kX] = MakeNode(kX, grid.GetXSpacing());
  nodes_[kY] = MakeNode(kY, grid.GetYSpacing());
  // One direction with a spacing node is enough; the other may have none.
  if (centre_ < 0 || (!nodes_[kX] && !nodes_[kY])) return;
  isSpacingLinked_ = !FixSpacing();
  for (int i = 0; i < pattern_.GetOccurrenceCount(); ++i) {
    // In rows of 4 with x = 1 and centre 1, occurrence 6 gives 6 - 2 + 1 = 5 and is led by 5.
    // Occurrence 5 is its own row leader, so it is led by 1, and the centre is led by itself.
    const int rowLeader = i - i % grid.GetXCount() + x;
    leaders_[i] = i == rowLeader ? centre_ : rowLeader;
  }
}

StarElement& SparseEntityPatternStar::GetOrCreateStarElement(int occurrence) {
  if (StarElement* const known = GetStarElement(occurrence)) return *known;
  Xform place;
  // The transform always starts from the centre, even for an occurrence with another leader, so
  // that all frames are images of one frame. The centre itself needs none.
  PatternPosition(&pattern_, occurrence, PatternPosition::kNone).GetTransformFromOccurrence(centre_, place);
  return PlaceOccurrence(occurrence, occurrence == centre_ ? nullptr : &place);
}

void SparseEntityPatternStar::AddPatternPosition(const PatternPosition& position) {
  // Without a centre the leaders were not filled in, so nothing below may run.
  if (position.IsAxisPosition() || centre_ < 0) return;
  // The centre comes first because AddChildOccurrence and the closing link use its element without
  // checking that it exists.
  GetOrCreateStarElement(centre_);
  // This reference is held while LinkToMaster may make the element of a leader, so adding an
  // element must not move those already there.
  StarElement& element = GetOrCreateStarElement(position.occurrence);
  if (position.index != PatternPosition::kNone) {
    const auto [behaviour, level] = pattern_.GetStructureObjectBehaviour();
    const bool isOfSpacing = pattern_.GetMemberObjectType() == StructureObject::MemberObjectType::Structures &&
                             behaviour == QOR::StructureObjectBehaviourTypeChangeSpacing;
    // When members change their spacing, their entities do not repeat one by one. Axes at the
    // level of the members are still tied as entities, and other positions with an index there
    // move as whole child occurrences.
    if (!isOfSpacing || (level == kSpacingOfMembers && position.IsIndexAxis())) {
      AddEntity(position, element);
    } else if (level == kSpacingOfMembers && position.index >= 0) {
      AddChildOccurrence(position, element);
    }
  }
  // This also runs for a position without an index, which asks just for the occurrence.
  if (isSpacingLinked_) LinkToMaster(position.occurrence, element);
}

// By the steps from the one that leads it. A closed circle is closed by its last occurrence.
void SparseEntityPatternStar::LinkToMaster(int occurrence, const StarElement& element) {
  const int leader = leaders_[occurrence];
  const StarElement& master = GetOrCreateStarElement(leader);
  const Steps from = CalculatePatternMultipliersForOccurrence(leader, actions_),
              to = CalculatePatternMultipliersForOccurrence(occurrence, actions_);
  PatternNode* const along = nodes_[kX] ? nodes_[kX] : nodes_[kAxis];
  // A leader shares the row or the column of what it leads, so one direction is enough. Occurrence
  // 6 led by 5 differs in x, while row leader 5 led by 1 differs in y. The centre differs from
  // itself in neither and gets no link.
  if (to.x != from.x && along) {
    Link(master, element, along, to.x - from.x);
  } else if (to.y != from.y && nodes_[kY]) {
    Link(master, element, nodes_[kY], to.y - from.y);
  }
  const auto* const circle = dynamic_cast<CircularPattern*>(&pattern_);
  const bool closes = circle && circle->IsClosed() && actions_[0].empty();
  // In a closed circle of 6 led by 0, occurrence 5 is linked from the centre like the others and
  // then also back to it. Edit actions on the circle rule out this second link.
  if (closes && occurrence == circle->GetOccurrenceCount() - 1 && occurrence != centre_) {
    Link(element, *GetStarCentre(), nodes_[kAxis], CalculatePatternMultipliersForClosingCircularPattern(occurrence));
  }
}

// Entities that repeat: all follow the one in the centre.

Geometry* SparseEntityPatternStar::GetOrMakeMaster(const PatternPosition& position) {
  const bool isVertex = position.IsVertexPosition();
  const bool isFirst = position.vertex == PatternPosition::VertexIdentifier::First;
  // This refers to the entry in the map, so filling it below stores the result. An entry left null
  // is looked up again next time. Vertices are also told apart by whether they come first, since
  // one index can stand for two of them.
  Geometry*& master = isVertex ? vertexMasters_[{position.index, isFirst}] : masters_[position.index];
  if (master) return master;
  PatternPosition inCentre = position;
  inCentre.occurrence = centre_;
  int entity = 0;
  if (inCentre.GetFEV(entity) && entity) master = Added(solver_.GetOrMakeGeometry({entity, nullptr}, true, false));
  return master;
}

void SparseEntityPatternStar::AddEntity(const PatternPosition& position, StarElement& element) {
  int entity = 0;
  EntityClass entityClass{};
  if (!position.GetFEV(entity) || !Geometry::FindConstrainableGeomClassFromEntity(entity, &entityClass, nullptr)) {
    return;
  }
  // The master is fetched before the test for the centre, so that a position in the centre still
  // brings its geometry into the solver.
  Geometry* const master = GetOrMakeMaster(position);
  const bool isCopiedVertex = position.IsVertexPosition() && copiedVertices_.contains(entity);
  if (!master || position.occurrence == centre_ || isCopiedVertex) return;
  Geometry* const geometry = Added(solver_.GetOrMakeGeometry({entity, nullptr}, true, false));
  if (!geometry || geometry == master) return;
  element.AddGeometry(geometry, QOR::ReferenceBehaviourModelling, master);
  if (!position.IsVertexPosition()) return;
  ProfileModelUtils& profiles = BaseOf(solver_.GetInteraction())->GetProfileModelUtils();
  // Vertices that coincide with this one are held through it. Remembering them keeps AddEntity
  // from tying the same corner again.
  for (const int vertex : profiles.ProfileVertexGetCoincidentVertices(entity)) {
    copiedVertices_.insert(vertex);
  }
}

// Where children change their spacing, each of their occurrences moves as a whole, and like that of the centre's child.
void SparseEntityPatternStar::AddChildOccurrence(const PatternPosition& position, StarElement& element) {
  // Null when the occurrence has no child pattern, the child has no faces at this index, or they
  // form no group.
  const auto findSet = [&](int occurrence) -> Set* {
    const Pattern* const child = pattern_.GetChildPattern(occurrence);
    std::vector<Reference*> faces;
    if (child) child->GetFilteredFacesFromOccurrence(position.index, faces);
    const EntityGroup* const group = faces.empty() ? nullptr : solver_.MakeRigidEntityGroup(faces, nullptr);
    return group ? group->GetSetOutsideInstances() : nullptr;
  };
  StarElement& centre = *GetStarCentre();
  auto master = childMasters_.find(position.index);
  if (master == childMasters_.end()) {
    const Pattern* const child = pattern_.GetChildPattern(centre_);
    Set* const set = findSet(centre_);
    Xform place;
    // The set must be tested first: it exists only if the child does, which makes the call on the
    // child valid.
    if (!set || !child->GetTransformBetweenOccurrences(0, position.index, place)) return;
    const auto [x, y] = centre.GetFrame();
    // These lines are the frame of the centre, carried by the step of its child from occurrence 0
    // to this index. They are made once per index and serve as the model for the other
    // occurrences.
    master = childMasters_.emplace(position.index, set->MakeOrientationLinesFromGeoms(x, y, place)).first;
    centre.AddOrientationLines(master->second);
  }
  // In the centre the master lines are all there is to add, as it would otherwise be tied to
  // itself.
  Set* const set = &element == &centre ? nullptr : findSet(position.occurrence);
  Xform place;
  if (!set || !pattern_.GetTransformBetweenOccurrences(centre_, position.occurrence, place)) return;
  // For index 2 in occurrence 3, the master lines of index 2 are carried from the centre to
  // occurrence 3. Tying these copies to the masters makes the set follow its counterpart as one
  // piece.
  const StarElement::Lines copies =
      set->MakeOrientationLinesFromGeoms(master->second.first, master->second.second, place);
  element.AddOrientationLines(copies);
  element.CreateRTConstraints(master->second, copies);
}

}  // namespace VOVERAD019
