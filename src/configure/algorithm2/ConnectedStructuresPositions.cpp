// Where an entity stands in its patterns, so that the solver need not know all occurrences.

#include <algorithm>

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "solver/Solver.h"
#include "solver/patterns/EntityPatternStarBase.h"
#include "solver/patterns/SolverPatterns.h"

namespace VOVERAD019 {
namespace {

using MemberType = StructureObject::MemberObjectType;

int FindAxis(int entity, const Pattern& pattern) { return PatternPosition::GetAxisOccurrenceOfEntity(entity, pattern); }

// Adds nothing when the entity gives no axis position, so callers may try it on entities that are
// not axes.
void AddAxis(int entity, Pattern& pattern, std::set<PatternPosition, PatternPositionLessThan>& positions) {
  const PatternPosition axis = PatternPosition::MakeAxisPosition(entity, &pattern);
  if (axis.IsAxisPosition()) positions.insert(axis);
}

// An occurrence of 0 or more means that the entity lies in the pattern, and its place is that
// occurrence with its member. A negative one means it is not among the members, and then it can
// still count as the axis.
void AddOwnPosition(int entity, Pattern& pattern, bool withIgnored,
                    std::set<PatternPosition, PatternPositionLessThan>& positions) {
  int member = PatternPosition::kNone;
  const int occurrence = pattern.FindOccurrenceFromTag(entity, &member, withIgnored);
  if (occurrence >= 0) {
    positions.insert(PatternPosition(&pattern, occurrence, member));
  } else {
    AddAxis(entity, pattern, positions);
  }
}

// Children are compared by address, and the index of the match is the occurrence in the parent.
// Gives -1 when the parent does not hold the child.
int FindOccurrenceOfChild(const Pattern& parent, const Pattern& child) {
  for (int i = 0; i < parent.GetOccurrenceCount(); ++i) {
    if (parent.GetChildPattern(i) == &child) return i;
  }
  return -1;
}

}  // namespace

// Sorts the patterns of the entity into two lists: those to be taken whole, and places in the
// others. One without a reference, or outside structures, gets two empty lists. A pattern that
// lands in the whole list gives no place, so callers that look only at positions do not see it.
ConnectedStructures::StructurePositions ConnectedStructures::GetPatternPositionsOfEntity(int entity, bool withIgnored) {
  StructurePositions found;
  const Reference* const reference = FindReference({entity, nullptr});
  if (!reference || !IsInStructure(*reference)) return found;
  // Comes ahead of the loop, since the branches there and in AddPositionInParent choose by the
  // behaviour of the parent.
  DeterminePatternBehaviour({{entity, nullptr}});
  for (Pattern* const pattern : reference->GetFilteredFacePatterns()) {
    const auto& parents = pattern->GetStructureObjectParents();
    // Only the first parent is asked, and only for a pattern whose members are references.
    const bool isRigidInParent =
        pattern->GetMemberObjectType() == MemberType::References && !parents.empty() &&
        parents.front()->GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeAllRigid;
    if (isRigidInParent || !interaction_.IsStructureSupportedForSparseSolving(pattern)) {
      found.whole.push_back(pattern);
    } else if (pattern->GetMemberObjectType() == MemberType::Structures) {
      // A pattern of patterns is asked for its axis alone. A place that the entity has through a
      // child comes from the turn of that child, in AddPositionInParent.
      AddAxis(entity, *pattern, found.positions);
    } else if (parents.empty()) {
      AddOwnPosition(entity, *pattern, withIgnored, found.positions);
    } else {
      AddPositionInParent(*pattern, entity, withIgnored, found.positions);
    }
  }
  return found;
}

// Expresses the place mostly in terms of the parent, so that equal places in different children
// can be told apart. What the index of the position means depends on the level at which the
// spacing is free. Adds nothing without a single parent.
void ConnectedStructures::AddPositionInParent(Pattern& child, int entity, bool withIgnored,
                                              PatternPositions& positions) {
  Pattern* parent = nullptr;
  if (!PatternPosition::GetSingleParentPatternOfChild(child, parent)) return;
  const int place = FindOccurrenceOfChild(*parent, child);
  if (place < 0) return;
  int member = PatternPosition::kNone;
  const int occurrence = child.FindOccurrenceFromTag(entity, &member, withIgnored);
  const auto [behaviour, level] = parent->GetStructureObjectBehaviour();
  if (behaviour == QOR::StructureObjectBehaviourTypeChangeLeafShape) {
    if (occurrence >= 0) {
      // Leaves are numbered through all children in turn, which takes children of equal size. With
      // 3 children and 12 nested occurrences each has 4, so occurrence 1 of the child at place 2
      // becomes 2 * 4 + 1 = 9.
      const int inChild = parent->GetNestedOccurrenceCount() / parent->GetOccurrenceCount();
      positions.insert(PatternPosition(parent, place * inChild + occurrence, member));
    } else {
      AddAxis(entity, child, positions);
    }
  } else if (level == kOwnSpacing) {
    // With no index, all entities of one child share a single place, whichever occurrence of the
    // child they lie in.
    positions.insert(PatternPosition(parent, place, PatternPosition::kNone));
  } else if (level == kSpacingOfMembers) {
    // The index is here the occurrence within the child, or that of the axis, and not a member as
    // elsewhere.
    const int index = occurrence >= 0 ? occurrence : FindAxis(entity, child);
    if (index != PatternPosition::kNoAxis) positions.insert(PatternPosition(parent, place, index));
    // The child in the centre also places its own occurrences.
    if (place == GetPatternStarCentreOccurrence(*parent)) AddOwnPosition(entity, child, withIgnored, positions);
  }
}

// Copies the position out, since the set it is found in ends with the call. Empty too when the
// pattern is taken whole.
std::optional<PatternPosition> ConnectedStructures::GetPatternPositionInPattern(Pattern& pattern, int entity) {
  const PatternPositions positions = GetPatternPositionsOfEntity(entity, false).positions;
  const auto found = std::ranges::find(positions, &pattern, &PatternPosition::pattern);
  return found == positions.end() ? std::nullopt : std::optional(*found);
}

// The first pattern in which it has a place tells.
bool ConnectedStructures::EntityLiesOutsideMasterPatternOccurrence(int entity) {
  // An entity without a reference, or without a place in one of its patterns, counts as outside.
  const Reference* const reference = FindReference({entity, nullptr});
  if (!reference) return true;
  for (Pattern* const pattern : reference->GetFilteredFacePatterns()) {
    const std::optional<PatternPosition> position = GetPatternPositionInPattern(*pattern, entity);
    if (position) return position->occurrence != 0;
  }
  return true;
}

// Lists the places that follow from the given one. An axis leads to occurrence 0 if occurrences
// are rigid, the master to all others, and the first in a row to the rest of its row. Other places
// have no dependents, and the set stays empty.
ConnectedStructures::PatternPositions ConnectedStructures::GetDependentPatternPositions(
    const PatternPosition& position) {
  PatternPositions dependent;
  const auto add = [&](int occurrence) {
    // The copy keeps pattern and index, so a dependent is the same member in another occurrence.
    PatternPosition other = position;
    other.occurrence = occurrence;
    dependent.insert(other);
  };
  if (position.IsAxisPosition()) {
    if (position.pattern->GetRigidOccurrences()) add(0);
  } else if (position.IsMasterOccurrence()) {
    const bool changesLeafShape =
        position.pattern->GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeLeafShape;
    // Has to match the numbering through all children that AddPositionInParent uses. With 3
    // children of 4 leaves the dependents run from 1 to 11, and not just to 2.
    const int count =
        changesLeafShape ? position.pattern->GetNestedOccurrenceCount() : position.pattern->GetOccurrenceCount();
    for (int i = 1; i < count; ++i) add(i);
    // Without an index the place stands for the occurrence as a whole, and then the axes depend on
    // it as well.
    if (position.index == PatternPosition::kNone) PatternPosition::GetAxisPositions(position.pattern, dependent);
  } else if (position.IsFirstInRow()) {
    for (const int occurrence : position.GetRowOccurrencesAfterFirst()) add(occurrence);
  }
  return dependent;
}

// Falls back to occurrence 0 while the solver has no star for the pattern.
int ConnectedStructures::GetPatternStarCentreOccurrence(Pattern& pattern) const {
  const EntityPatternStarBase* const star = manager_.GetSolver()->Patterns().GetEntityPatternStar(&pattern);
  return star ? star->GetCentreOccurrenceNum() : 0;
}

}  // namespace VOVERAD019
