/*
 * Names a place in a pattern by occurrence, member index and vertex, and turns entities into such
 * places and back. What the occurrence number means depends on the pattern's behaviour: a whole
 * child when its own spacing changes, a nested occurrence when the leaf shape changes, and a child
 * whose occurrence is given by the index when the spacing of the members changes. Axes and
 * directions have special numbers that stand where the occurrence does. GetPositionInChild goes
 * one level down, and the boundary test and the search for entities call themselves through it.
 */
#include "features/patterns/PatternPosition.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "common/StringHelpers.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

using Vertex = PatternPosition::VertexIdentifier;

bool HoldsPatterns(const Pattern& pattern) {
  return pattern.GetMemberObjectType() == StructureObject::MemberObjectType::Structures;
}

bool ChangesLeafShape(const Pattern& pattern) {
  return pattern.GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeLeafShape;
}

bool ChangesSpacing(const Pattern& pattern, int level) {
  return pattern.GetStructureObjectBehaviour() ==
         StructureObject::Behaviour(QOR::StructureObjectBehaviourTypeChangeSpacing, level);
}

// 0 stands both for a missing member and for one that is no reference, such as a child pattern.
int TagOfEntity(const Object* member) {
  const auto* const reference = dynamic_cast<const Reference*>(member);
  return reference ? reference->GetEntityTag() : 0;
}

// The one axis of a circular pattern goes by kXAxis; asked for kYAxis it has none. Other kinds
// have none for either.
const Reference* GetAxisReference(const Pattern& pattern, int axis) {
  if (const auto* const grid = dynamic_cast<const RectangularPattern*>(&pattern)) {
    return axis == PatternPosition::kXAxis ? grid->GetXDirection() : grid->GetYDirection();
  }
  const auto* const circle = dynamic_cast<const CircularPattern*>(&pattern);
  return circle && axis == PatternPosition::kXAxis ? circle->GetAxisReference() : nullptr;
}

}  // namespace

// Where occurrences are rigid the member index is dropped, so two faces of one occurrence, with
// the same vertex value, make the same position and a set keeps one of them.
PatternPosition::PatternPosition(Pattern* pattern, int occurrence, int index, VertexIdentifier vertex)
    : pattern(pattern),
      occurrence(occurrence),
      index(pattern && pattern->GetRigidOccurrences() ? kNone : index),
      vertex(vertex) {}

// By the first member that has the vertex.
PatternPosition::PatternPosition(Pattern* pattern, int vertex) {
  std::set<int> occurrences;
  std::map<int, int> edges;  // by member
  for (const int edge : BXUtils().VertexGetOrientedEdges(vertex)) {
    int member = kNone;
    const int found = pattern->FindOccurrenceFromTag(edge, &member, false);
    if (found < 0 || member < 0) continue;
    occurrences.insert(found);
    edges[member] = edge;
  }
  // A vertex with edges in two occurrences, or in none, has no place of its own. The position then
  // keeps its default values.
  if (occurrences.size() != 1) return;
  // The map is sorted by member: with edge 7 at member 2 and edge 9 at member 0, edge 9 is taken.
  // The same corner of another occurrence thus leads to the same member, if no edge is missing
  // there.
  const auto& [member, edge] = *edges.begin();
  const std::vector<int> ends = BXUtils().EdgeGetVertices(edge);
  const bool isFirst = !ends.empty() && ends.front() == vertex;
  *this = PatternPosition(pattern, *occurrences.begin(), member, isFirst ? Vertex::First : Vertex::Second);
}

PatternPosition PatternPosition::MakeAxisPosition(int entity, Pattern* pattern) {
  return PatternPosition(pattern, GetAxisOccurrenceOfEntity(entity, *pattern), kNone);
}

// Occurrences are numbered row by row: with 4 columns, 0, 4 and 8 come first in their rows.
bool PatternPosition::IsFirstInRow() const {
  const auto* const grid = dynamic_cast<const RectangularPattern*>(pattern);
  return grid && occurrence % grid->GetXCount() == 0;
}

// When the spacing of the members changes, the index becomes the occurrence in the child.
// Otherwise the nested number is split: with 3 in each child, 7 is occurrence 1 of child 2. The
// pattern must not be null; without a child the answer is a default position.
PatternPosition PatternPosition::GetPositionInChild() const {
  if (ChangesSpacing(*pattern, kSpacingOfMembers)) {
    Pattern* const child = pattern->GetChildPattern(occurrence);
    return child ? PatternPosition(child, index, kNone) : PatternPosition();
  }
  const int inChild = pattern->GetNestedOccurrenceCount() / std::max(pattern->GetOccurrenceCount(), 1);
  Pattern* const child = inChild > 0 ? pattern->GetChildPattern(occurrence / inChild) : nullptr;
  return child ? PatternPosition(child, occurrence % inChild, index, vertex) : PatternPosition();
}

bool PatternPosition::IsBoundaryPosition() const {
  if (!pattern || IsAxisPosition()) return false;
  const bool changesMembers = ChangesSpacing(*pattern, kSpacingOfMembers);
  if (HoldsPatterns(*pattern) && (changesMembers || ChangesLeafShape(*pattern))) {
    const int inChild = pattern->GetNestedOccurrenceCount() / std::max(pattern->GetOccurrenceCount(), 1);
    // Positions in the first child alone can be on the boundary: occurrence 0 where the number
    // names a child, or a nested number below inChild.
    if (changesMembers ? occurrence != 0 : occurrence >= inChild) return false;
    // An index of kNoAxis names no occurrence of the child, so it is answered before the step
    // down.
    return (changesMembers && index == kNoAxis) || GetPositionInChild().IsBoundaryPosition();
  }
  if (const auto* const grid = dynamic_cast<const RectangularPattern*>(pattern)) {
    std::vector<int> corners;
    grid->GetCornerOccurrences(corners);
    return std::ranges::count(corners, occurrence) > 0;
  }
  // A circular pattern has its first and last occurrence on the boundary, 0 and 4 of 5. In kinds
  // that are neither grid nor circle every occurrence is.
  return pattern->GetType() != QOR::ObjectTypeCircularPattern || occurrence == 0 ||
         occurrence == pattern->GetOccurrenceCount() - 1;
}

// Entities.

std::vector<int> PatternPosition::GetEntitiesOfPosition(bool withIgnored) const {
  if (!pattern) return {};
  if (IsAxisPosition()) return {TagOfEntity(GetAxisReference(*pattern, occurrence))};
  if (HoldsPatterns(*pattern)) {
    // When its own spacing changes, a position is a whole child, so its axis or directions are
    // answered along with its faces. Two other behaviours lead into the child; AllRigid names no
    // entities here.
    if (!ChangesSpacing(*pattern, kOwnSpacing)) {
      const bool isInChild = ChangesLeafShape(*pattern) || ChangesSpacing(*pattern, kSpacingOfMembers);
      return isInChild ? GetPositionInChild().GetEntitiesOfPosition(withIgnored) : std::vector<int>();
    }
    std::vector<Reference*> references;
    const Pattern* const child = pattern->GetChildPattern(occurrence);
    if (child) {
      child->GetFilteredFaces(references);
      child->AppendDefiningReferences(references);
    }
    std::vector<int> entities;
    for (const Reference* const reference : references) entities.push_back(reference->GetEntityTag());
    return entities;
  }
  // Without an index the whole occurrence is meant, and missing members are left out. With an
  // index the answer has exactly one entry, which is 0 when the member is missing.
  if (index == kNone) {
    std::vector<int> entities;
    for (const Object* const member : pattern->GetOccurrence(occurrence, !withIgnored)) {
      if (dynamic_cast<const Reference*>(member)) entities.push_back(TagOfEntity(member));
    }
    return entities;
  }
  const std::vector<Object*> members = pattern->GetOccurrence(occurrence, false);
  const int entity = index >= 0 && index < std::ssize(members) ? TagOfEntity(members[index]) : 0;
  if (!entity || vertex == Vertex::Member) return {entity};
  const std::vector<int> ends = BXUtils().EdgeGetVertices(entity);
  const std::size_t end = vertex == Vertex::First ? 0 : 1;
  // An edge that lacks the wanted end is answered itself.
  return {end < ends.size() ? ends[end] : entity};
}

// True means one entry, not that the entity exists: it is 0 for a missing member.
bool PatternPosition::GetFEV(int& entity) const {
  const std::vector<int> entities = GetEntitiesOfPosition();
  if (entities.size() != 1) return false;
  entity = entities.front();
  return true;
}

// Other occurrences.

PatternPosition PatternPosition::GetMasterPosition() const {
  PatternPosition master = *this;
  master.occurrence = 0;
  return master;
}

// A rigid grid takes two steps: with 4 columns, 6 leads to 4, the start of its row, and 4 leads to
// 0. The first step writes the occurrence alone, so the caller has to have filled in the rest of
// the master; the second replaces it all.
bool PatternPosition::FindMasterPosition(PatternPosition& master) const {
  const auto* const grid = dynamic_cast<const RectangularPattern*>(pattern);
  if (grid && grid->GetRigidOccurrences() && !IsFirstInRow() && occurrence >= grid->GetXCount()) {
    master.occurrence = occurrence - occurrence % grid->GetXCount();
    return true;
  }
  if (IsMasterOccurrence()) return false;
  master = GetMasterPosition();
  return true;
}

// The first of the row is left out, not the position's own: with 4 columns, 6 gives 5, 6 and 7.
std::vector<int> PatternPosition::GetRowOccurrencesAfterFirst() const {
  std::vector<int> occurrences;
  const auto* const grid = dynamic_cast<const RectangularPattern*>(pattern);
  for (int x = 1; grid && x < grid->GetXCount(); ++x) {
    occurrences.push_back(occurrence - occurrence % grid->GetXCount() + x);
  }
  return occurrences;
}

// The number to start from must be counted as the occurrence is: nested when the leaf shape
// changes, otherwise the pattern's own. A pattern of patterns that is all rigid has no transform
// here.
bool PatternPosition::GetTransformFromOccurrence(int from, Xform& transform) const {
  if (!pattern) return false;
  if (!HoldsPatterns(*pattern) || ChangesSpacing(*pattern, kSpacingOfMembers) ||
      ChangesSpacing(*pattern, kOwnSpacing)) {
    return pattern->GetTransformBetweenOccurrences(from, occurrence, transform);
  }
  return ChangesLeafShape(*pattern) && pattern->GetTransformBetweenNestedOccurrences(from, occurrence, transform);
}

// Axes.

int PatternPosition::GetAxisOccurrenceOfEntity(int entity, const Pattern& pattern) {
  // The y direction is tried first, so an entity that gives both directions counts as y.
  // GetAxisPositions then makes the same position twice, and the set keeps one.
  for (const int axis : {kYAxis, kXAxis}) {
    const Reference* const reference = GetAxisReference(pattern, axis);
    if (reference && reference->GetEntityTag() == entity) return axis;
  }
  return kNoAxis;
}

void PatternPosition::GetAxisPositions(Pattern* pattern,
                                       std::set<PatternPosition, PatternPositionLessThan>& positions) {
  std::vector<Reference*> defining;
  pattern->AppendDefiningReferences(defining);
  for (const Reference* const reference : defining) {
    positions.insert(MakeAxisPosition(reference->GetEntityTag(), pattern));
  }
}

// The parent is written in any case, and is null when the answer is false. Two parents count like
// none.
bool PatternPosition::GetSingleParentPatternOfChild(const Pattern& child, Pattern*& parent) {
  const std::vector<StructureObject*>& parents = child.GetStructureObjectParents();
  parent = parents.size() == 1 ? dynamic_cast<Pattern*>(parents.front()) : nullptr;
  return parent != nullptr;
}

bool PatternPositionLessThan::operator()(const PatternPosition& a, const PatternPosition& b) const {
  if (a.pattern != b.pattern) return TaggedEntityPtrLessThan()(a.pattern, b.pattern);
  return std::tie(a.occurrence, a.index, a.vertex) < std::tie(b.occurrence, b.index, b.vertex);
}

// A pattern that is held and also holds others is labelled as a child, since that is asked first.
std::string PatternPosition::ToString() const {
  const char* const label = pattern->GetHoldingPattern()                ? "Child"
                            : pattern->GetFirstNonMissingChildPattern() ? "Parent"
                                                                        : "Pattern";
  std::string text;
  return FormatString(text, "[%s=%i[id=%i], %i, %i%s%s]", label, pattern->GetTag(), pattern->GetId(), occurrence, index,
                      occurrence == kXAxis ? " (x-axis)" : "", occurrence == kYAxis ? " (y-axis)" : "");
}

std::string PatternPosition::PatternBehaviourToString(const Pattern& pattern) {
  const auto [behaviour, level] = pattern.GetStructureObjectBehaviour();
  switch (behaviour) {
    case QOR::StructureObjectBehaviourTypeAllRigid:
      return "AllRigid";
    case QOR::StructureObjectBehaviourTypeChangeLeafShape:
      return "ChangeLeafShape";
    case QOR::StructureObjectBehaviourTypeChangeSpacing:
      return "ChangeSpacing," + std::to_string(level);
    default:
      return "Unknown";
  }
}

// Ignored members are found too, and the number in the text is the nested one. The text is written
// on success alone.
bool PatternPosition::GetStringOfOccurrenceAndFaceIndexOfEntityInPattern(Pattern* pattern, int entity,
                                                                         std::string& text) {
  int member = kNone;
  const int found = pattern ? pattern->FindOccurrenceFromTag(entity, &member, true) : kNone;
  if (found < 0) return false;
  text = PatternPosition(pattern, found, pattern->GetRigidOccurrences() ? kNone : member).ToString();
  return true;
}

// The index carries the axis of the child. When the spacing of the members changes,
// GetPositionInChild moves it to where the occurrence stands, and there it is read as an axis
// again.
PatternPosition PatternPosition::MakeChildAxisPosition(int entity, const Pattern& child, int occurrence,
                                                       Pattern* parent) {
  return {parent, occurrence, parent->GetRigidOccurrences() ? kNone : GetAxisOccurrenceOfEntity(entity, child)};
}

}  // namespace VOVERAD019
