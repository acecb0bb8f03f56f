/*
 * Carries what the solver did to one solved occurrence over to the others of a pattern, and writes
 * it into a shared SolvedChanges. The two entry methods choose between two ways. Where shapes may
 * change, the changes of the centre's members are gathered and brought into the frame of each
 * occurrence. Where occurrences are rigid, each gets one move, worked out from the solved centre,
 * the axis or directions and the spacings. A later change to an entity replaces an earlier one.
 * The patterns must still hold their old placements when this runs, as the moves are measured from
 * them.
 */
#include "update/patterns/PatternFollower.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/EditPatternOperation.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/SolverPatterns.h"
#include "update/UpdateManager.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {
namespace {

// An edit counts for a pattern only when that is among the repetitions of the edited one. Others
// get empty actions, so their steps are counted as if no occurrence came or went.
PatternActions GetActionsOf(const Interaction& interaction, const Pattern& pattern) {
  const auto* const edit =
      dynamic_cast<EditPatternOperation*>(BaseOf(interaction).GetOperationsManager()->GetFirstOperation());
  return edit && std::ranges::count(edit->GetPattern()->GetRepetitions(), &pattern) ? edit->GetActions()
                                                                                    : PatternActions();
}

GeometryChangeForUpdate MoveBy(const Xform& move) {
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(move);
  return change;
}

}  // namespace

PatternFollower::PatternFollower(UpdateManager& update, SolvedChanges& changes)
    : update_(update), interaction_(*update.GetInteraction()), solver_(*update.GetSolver()), changes_(changes) {}

// The pattern must have a star, since it is dereferenced at once; PatternUpdate::GetTransforms
// tests for that before it calls.
void PatternFollower::FacePatternGetTransforms(Pattern& pattern) {
  const EntityPatternStarBase& star = *solver_.Patterns().GetEntityPatternStar(&pattern);
  if (!pattern.GetRigidOccurrences()) return FollowShapes(pattern, star);
  const std::vector<StructureObject*>& parents = pattern.GetStructureObjectParents();
  const StructureObject::Behaviour membersSpacing = {QOR::StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers};
  if (!parents.empty() && parents.front()->GetStructureObjectBehaviour() == membersSpacing) {
    // The holder moves it. An edit of one spacing may not have reached that.
    auto* const holder = dynamic_cast<Pattern*>(parents.front());
    // A holder with a star of its own is left to PatternOfPatternsGetTransforms, which spreads the
    // spacing from its centre child. Only for a holder without one does this pattern stand in as
    // the solved child.
    if (holder && !solver_.Patterns().GetEntityPatternStar(holder)) FollowSpacingOfChild(*holder, pattern);
    return;
  }
  Moves moves;
  if (FindMoves(pattern, star, moves)) MoveOccurrences(pattern, moves);
}

// Needs a star as well. Only a change of leaf shape or of spacing is followed here; with other
// behaviours nothing is written.
void PatternFollower::PatternOfPatternsGetTransforms(Pattern& pattern) {
  const EntityPatternStarBase& star = *solver_.Patterns().GetEntityPatternStar(&pattern);
  const auto [behaviour, level] = pattern.GetStructureObjectBehaviour();
  if (behaviour == QOR::StructureObjectBehaviourTypeChangeLeafShape) {
    FollowShapes(pattern, star);
  } else if (behaviour == QOR::StructureObjectBehaviourTypeChangeSpacing && level == kSpacingOfMembers) {
    // The child in the centre occurrence is taken as the solved one. Where that place has no
    // child, nothing moves.
    if (Pattern* const child = pattern.GetChildPattern(star.GetCentreOccurrenceNum())) {
      FollowSpacingOfChild(pattern, *child);
    }
  } else if (behaviour == QOR::StructureObjectBehaviourTypeChangeSpacing) {
    Moves moves;
    if (FindMoves(pattern, star, moves)) MoveOccurrences(pattern, moves);
  }
}

// Shapes that change: each member as its master.

std::vector<std::pair<int, PatternFollower::End>> PatternFollower::GetEntitiesWithEnds(const Reference& member) const {
  const int entity = member.GetEntityTag();
  std::vector<std::pair<int, End>> entities = {{entity, kWhole}};
  if (!BaseOf(interaction_).EntityIsProfileOrSketchEdge(entity)) return entities;
  const std::vector<int> vertices = BXUtils().EdgeGetVertices(entity);
  // A closed edge has one vertex, or the same one twice. Its ends cannot be told apart, so it is
  // followed as a whole only.
  if (vertices.size() != 2 || vertices[0] == vertices[1]) return entities;
  entities.emplace_back(vertices[0], kStart);
  entities.emplace_back(vertices[1], kEnd);
  return entities;
}

PatternFollower::MasterChanges PatternFollower::GetMasterChanges(const Pattern& pattern,
                                                                 const EntityPatternStarBase& star) {
  MasterChanges masters;
  const bool isOfWires = pattern.IsWireBodyEdgePattern();
  for (const int member : star.GetMasterIndices()) {
    Geometry* const master = star.GetMasterGeometry(member);
    if (!master) continue;
    // Indexing the map makes the entry before the solver fills it, so a member with a master
    // geometry is present even if nothing is reported for it. AddDraggedEnds relies on that in its
    // test for the member, and ReshapeOccurrence passes over entries without a change.
    update_.GetGeometryTransformFromSolver(master, &masters[{member, kWhole}]);
    const Reference* const reference =
        isOfWires ? BaseOf(interaction_).FindInReferenceMap(master->GetEntityTag(), nullptr) : nullptr;
    if (!reference) continue;
    for (const auto& [entity, end] : GetEntitiesWithEnds(*reference)) {
      Geometry* const vertex = end == kWhole ? nullptr : solver_.FindGeometry({entity, nullptr}, false);
      // An end gets an entry here only if the solver holds its vertex. AddDraggedEnds may add
      // those it does not hold.
      if (vertex) update_.GetGeometryTransformFromSolver(vertex, &masters[{member, end}]);
    }
  }
  if (isOfWires) AddDraggedEnds(pattern, star, masters);
  return masters;
}

// A free end goes with its edge when that is dragged, also along itself.
void PatternFollower::AddDraggedEnds(const Pattern& pattern, const EntityPatternStarBase& star,
                                     MasterChanges& masters) const {
  std::vector<RefDefPair> seeds;
  BaseOf(interaction_).GetOperationsManager()->GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) {
    // With -1 no master is found, so a seed for which no member turns up drops out at the test
    // below.
    int member = -1;
    const int occurrence = pattern.FindOccurrenceFromTag(seed.entity, &member, false);
    const Reference* const dragged = BaseOf(interaction_).FindInReferenceMap(seed.entity, nullptr);
    Xform place;
    if (!dragged || !masters.contains({member, kWhole}) ||
        !pattern.GetTransformBetweenNestedOccurrences(occurrence, star.GetCentreOccurrenceNum(), place)) {
      continue;
    }
    GeometryChangeForUpdate change = AskChange(*dragged);
    if (!change.IsTransformOnly()) continue;
    // The place leads from the dragged occurrence to the centre, which may be another one. The
    // change must be put in the centre's frame, because FollowShapes carries what is in the map
    // from the centre outwards.
    change.ConvertTransformBetweenFrames(place, place.Inverse());
    for (const auto& [entity, end] : GetEntitiesWithEnds(*dragged)) {
      // An end is free when just one edge uses its vertex and the solver has no geometry for it.
      // Moving a shared vertex would pull at the neighbouring edge, and a solved one already has
      // its answer.
      const bool isFree = end != kWhole && BXUtils().VertexGetOrientedEdges(entity).size() == 1 &&
                          !solver_.FindGeometry({entity, nullptr}, false);
      if (isFree) masters[{member, end}] = change;
    }
  }
}

// The centre is not left out of the loop: it gets its own changes by the same path as the rest.
// Without masters the loop does not start.
void PatternFollower::FollowShapes(Pattern& pattern, const EntityPatternStarBase& star) {
  const MasterChanges masters = GetMasterChanges(pattern, star);
  for (int i = 0; !masters.empty() && i < pattern.GetNestedOccurrenceCount(); ++i) {
    Xform place;
    if (!pattern.GetTransformBetweenNestedOccurrences(star.GetCentreOccurrenceNum(), i, place)) continue;
    ReshapeOccurrence(pattern.GetNestedOccurrence(i, false), masters, place);
  }
}

// The position in the list is the member index used as key in the masters, so both must be in the
// same order. Entries that are no reference are skipped but still counted, which keeps the later
// ones aligned.
void PatternFollower::ReshapeOccurrence(const std::vector<Object*>& members, const MasterChanges& masters,
                                        const Xform& place) {
  for (std::size_t i = 0; i < members.size(); ++i) {
    const auto* const reference = dynamic_cast<const Reference*>(members[i]);
    if (!reference) continue;
    for (const auto& [entity, end] : GetEntitiesWithEnds(*reference)) {
      const auto master = masters.find({static_cast<int>(i), end});
      if (master == masters.end() || !master->second.GetChange()) continue;
      GeometryChangeForUpdate change = master->second;
      change.ConvertTransformBetweenFrames(place, place.Inverse());
      // These changes bring new geometry besides a transform. That too must be carried by the
      // place, or the occurrence would get a curve that lies at the centre.
      if (change.GetChange() & (GeometryChangeForUpdate::BcurveChanged | GeometryChangeForUpdate::ConicChanged)) {
        change.TransformSolvedGeometry(place);
      }
      SetChange(entity, change);
      changes_.seen.insert(entity);
    }
  }
}

// Geometry that BXUtils reports as supported is kept by tag alone, anything else under its parent
// body. There the old entry is removed first, so that the new change stands alone and is not
// joined to what was noted before.
void PatternFollower::SetChange(int entity, const GeometryChangeForUpdate& change) {
  if (BXUtils().GeometryIsSupported(entity, true)) {
    changes_.bodyGeometries.insert_or_assign(entity, change);
    return;
  }
  const QORBody body = BaseOf(interaction_).EntityGetParentBody(entity);
  changes_.entities.RemoveEntityChange(body, entity);
  changes_.entities.AddOrUpdateEntityChange(body, entity, change);
}

// Occurrences that move as they are: to where the solved centre and spacings put them.

GeometryChangeForUpdate PatternFollower::AskChange(const Reference& reference) const {
  GeometryChangeForUpdate change;
  Geometry* const geometry = solver_.FindGeometry(reference.GetRefDefPair(), false);
  if (geometry) update_.GetGeometryTransformFromSolver(geometry, &change);
  return change;
}

// Gives each remaining occurrence one rigid move from its old place to its new one. It returns
// false, and nothing is to move, for a pattern that is neither circular nor rectangular, for a
// staggered grid and for a circle without an axis.
bool PatternFollower::FindMoves(Pattern& pattern, const EntityPatternStarBase& star, Moves& moves) {
  const auto* const circle = dynamic_cast<CircularPattern*>(&pattern);
  const auto* const grid = dynamic_cast<RectangularPattern*>(&pattern);
  if (!circle && (!grid || grid->GetYStaggerType() != QOR::StaggerTypeNone)) return false;
  const int centre = star.GetCentreOccurrenceNum();
  GeometryChangeForUpdate ofCentre;
  const StarElement* const element = star.GetStarCentre();
  // Only a pure transform can be handed on as a rigid move. If the centre has no element, no
  // reported transform or some other change, it counts as standing still.
  const bool isMoved =
      element && solver_.GetDimSysTransform(element->GetMainSet(), &ofCentre) && ofCentre.IsTransformOnly();
  const Xform centreMove = isMoved ? Xform(ofCentre.GetTransform()) : Xform();

  double spacings[2] = {};
  Vec axisPosition;
  Dir directions[2];
  if (circle) {
    if (!circle->GetAxis(axisPosition, directions[0])) return false;
    // The solver may have moved the axis too. The new places lie round the axis as it is after the
    // solve, so its position and direction are moved before any angle is applied.
    const Xform axisMove(AskChange(*circle->GetAxisReference()).GetTransform());
    axisPosition = axisMove * axisPosition;
    directions[0] = axisMove * directions[0];
    star.GetAxisSpacing(spacings[0]);
  } else {
    // A direction the grid lacks keeps a spacing of zero and so adds nothing to the shift below.
    if (grid->GetXDir(directions[0])) {
      directions[0] = Xform(AskChange(*grid->GetXDirection()).GetTransform()) * directions[0];
      star.GetXSpacing(spacings[0]);
    }
    if (grid->GetYDir(directions[1])) {
      directions[1] = Xform(AskChange(*grid->GetYDirection()).GetTransform()) * directions[1];
      star.GetYSpacing(spacings[1]);
    }
  }
  const PatternActions actions = GetActionsOf(interaction_, pattern);
  // The steps of the centre are counted with the same actions as those of the others. Only the
  // differences are used, so an edit that renumbers the centre does not shift the whole pattern.
  const EntityPatternStarBase::Steps centreSteps = star.CalculatePatternMultipliersForOccurrence(centre, actions);
  for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
    const EntityPatternStarBase::Steps steps = star.CalculatePatternMultipliersForOccurrence(i, actions);
    Xform before;
    if (steps.isRemoved || !pattern.GetTransformBetweenOccurrences(centre, i, before)) continue;
    Xform after;
    if (circle) {  // steps count against the turn
      after.rotation = Rot(directions[0], (centreSteps.x - steps.x) * spacings[0]);
      // This makes the turn go round the axis and not round the origin: a position p on it goes to
      // R*p + p - R*p, which is p again.
      after.translation = axisPosition - after.rotation * axisPosition;
    } else {
      after.translation = directions[0] * ((steps.x - centreSteps.x) * spacings[0]) +
                          directions[1] * ((steps.y - centreSteps.y) * spacings[1]);
    }
    // Read from the right: back from the occurrence to the centre, along with the centre's own
    // move, then out again by the new steps. In a grid with the centre at step 2 and an occurrence
    // at step 4, a spacing that grows from 10 to 12 gives -20 + 0 + 24, a move of 4, if the centre
    // rests.
    moves[i] = Xform(after, Xform(centreMove, before.Inverse()));
  }
  return true;
}

void PatternFollower::MoveOccurrences(Pattern& pattern, const Moves& moves) {
  const bool isOfWires = pattern.IsWireBodyEdgePattern();
  for (const auto& [occurrence, move] : moves) {
    MoveMembers(pattern, occurrence, move, isOfWires);
    std::vector<Reference*> defining;
    // In a pattern of patterns the child's axis or directions must travel with its members, or it
    // would later be laid out from where it stood before.
    if (const Pattern* const child = pattern.GetChildPattern(occurrence)) child->AppendDefiningReferences(defining);
    for (const Reference* const reference : defining) {
      SetDefiningChange(*reference, MoveBy(move));
    }
  }
}

// An axis or direction of its own goes with a pattern. A face or edge belongs to the part.
void PatternFollower::SetDefiningChange(const Reference& defining, const GeometryChangeForUpdate& change) {
  const int entity = defining.GetEntityTag();
  if (BXUtils().GeometryIsSupported(entity, true)) changes_.bodyGeometries.insert_or_assign(entity, change);
}

void PatternFollower::MoveMembers(const Pattern& pattern, int occurrence, const Xform& move, bool withVertices) {
  std::vector<Reference*> members;
  pattern.GetFilteredFacesFromOccurrence(occurrence, members);
  // Edges of a wire share vertices. The set keeps each entity once, so that a shared vertex gets a
  // single change.
  std::set<int> entities;
  for (const Reference* const member : members) {
    entities.insert(member->GetEntityTag());
    if (!withVertices) continue;
    const std::vector<int> vertices = BXUtils().EdgeGetVertices(member->GetEntityTag());
    entities.insert(vertices.begin(), vertices.end());
  }
  // Noted before the test for identity, so members that stand still count as seen too.
  changes_.seen.insert(entities.begin(), entities.end());
  if (move.IsIdentity()) return;
  for (const int entity : entities) SetChange(entity, MoveBy(move));
}

// One child is solved, and the others change as it does.
void PatternFollower::FollowSpacingOfChild(const Pattern& holder, Pattern& solved) {
  // The solved child must have a star and be found among the holder's occurrences. Its place there
  // is the start from which the ways to its siblings are measured.
  const EntityPatternStarBase* const star = solver_.Patterns().GetEntityPatternStar(&solved);
  int place = 0;
  while (place < holder.GetOccurrenceCount() && holder.GetChildPattern(place) != &solved) ++place;
  Moves moves;
  if (!star || place == holder.GetOccurrenceCount() || !FindMoves(solved, *star, moves)) return;
  MoveOccurrences(solved, moves);
  const bool isOfWires = holder.IsWireBodyEdgePattern();
  for (int i = 0; i < holder.GetOccurrenceCount(); ++i) {
    const Pattern* const child = holder.GetChildPattern(i);
    Xform way;
    if (!child || child == &solved || !holder.GetTransformBetweenOccurrences(place, i, way)) continue;
    MoveDefiningGeometry(solved, *child, way);
    for (const auto& [occurrence, move] : moves) {
      // The same move, seen in the sibling's frame: back to the solved child, the move, and out
      // again. If the way is a quarter turn about Z, a move of 4 along X becomes one of 4 along Y.
      MoveMembers(*child, occurrence, Xform(way, Xform(move, way.Inverse())), isOfWires);
    }
  }
}

// Defining references are paired by their position in the two lists, so lists of different length
// are left alone.
void PatternFollower::MoveDefiningGeometry(const Pattern& centreChild, const Pattern& child, const Xform& place) {
  std::vector<Reference*> masters, others;
  centreChild.AppendDefiningReferences(masters);
  child.AppendDefiningReferences(others);
  if (masters.size() != others.size()) return;
  for (std::size_t i = 0; i < masters.size(); ++i) {
    GeometryChangeForUpdate change = AskChange(*masters[i]);
    // A reference that both children share is skipped, since carrying its change over would move
    // it a second time.
    if (!change.GetChange() || masters[i] == others[i]) continue;
    change.ConvertTransformBetweenFrames(place, place.Inverse());
    SetDefiningChange(*others[i], change);
    if (child.GetType() == QOR::ObjectTypeCircularPattern) {
      // Its occurrences stay round it, also where that is a bore.
      const int axis = others[i]->GetEntityTag();
      // An axis that is a face or edge of the part is passed over by SetDefiningChange, so it gets
      // its change here. One that has been seen already keeps what was decided for it.
      if (!BXUtils().GeometryIsSupported(axis, true) && changes_.seen.insert(axis).second) SetChange(axis, change);
    }
  }
}

}  // namespace VOVERAD019
