// Patterns, as a configure meets them.

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphPattern.h"
#include "features/patterns/Pattern.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

using MemberType = StructureObject::MemberObjectType;
using VertexOccurrences = std::map<BehaviourNode*, int, BehaviourNodeLessThan>;

// The members of one occurrence: faces, or the faces of the pattern that it holds. The first one can stand for all of
// an occurrence, also in that pattern.
std::vector<std::pair<const Reference*, int>> GetMembers(const Pattern& pattern, int occurrence, bool onlyFirst) {
  std::vector<std::pair<const Reference*, int>> members;
  // Faces of a child pattern get member index -1. With onlyFirst one face is kept for each child
  // occurrence, not one in total: a child with 3 occurrences of 4 faces gives 12 members, or 3.
  if (pattern.GetMemberObjectType() == MemberType::Structures) {
    const Pattern* const child = pattern.GetChildPattern(occurrence);
    for (int i = 0; child && i < child->GetOccurrenceCount(); ++i) {
      std::vector<Reference*> faces;
      child->GetFilteredFacesFromOccurrence(i, faces);
      if (onlyFirst && !faces.empty()) faces.resize(1);
      for (const Reference* const face : faces) members.emplace_back(face, -1);
    }
    return members;
  }
  const std::vector<Object*> objects = pattern.GetOccurrence(occurrence, true);
  // The index is the place in objects, so an object that is not a reference leaves a gap in the
  // numbers. With onlyFirst the loop ends after the first reference, which need not be at 0.
  for (int i = 0; i < std::ssize(objects) && !(onlyFirst && !members.empty()); ++i) {
    if (const auto* const reference = dynamic_cast<const Reference*>(objects[i])) members.emplace_back(reference, i);
  }
  return members;
}

}  // namespace

// There is one object per pattern, found by tag. The defining references are added only when it is
// created, so later calls just look it up.
BehaviourGraphPattern& BehaviourGraph::GetOrAddPattern(Pattern& pattern) {
  if (BehaviourGraphConnectingObject* const known = FindObject(pattern.GetTag(), BehaviourGraphObjectType::Pattern)) {
    return static_cast<BehaviourGraphPattern&>(*known);
  }
  BehaviourGraphPattern& added = Add(std::make_unique<BehaviourGraphPattern>(*this, pattern), pattern.GetTag());
  References defining;
  pattern.AppendDefiningReferences(defining);
  added.AddReferenceGeometryNodes(GetNodes(defining));
  return added;
}

// Returns whether the occurrence had a face. AddRigidOccurrencePattern needs that to find one that
// can stand for all.
bool BehaviourGraph::AddOccurrence(BehaviourGraphPattern& object, int occurrence, bool onlyFirstMember) {
  BehaviourGraphPattern::Places faces;
  VertexOccurrences vertices;
  for (const auto& [reference, member] : GetMembers(object.GetPattern(), occurrence, onlyFirstMember)) {
    const int entity = reference->GetEntityTag();
    // A node that turns up twice in the occurrence keeps its first place.
    faces.try_emplace(&FindOrCreateBehaviourNode(reference->GetRefDefPair()),
                      BehaviourGraphPattern::Place{occurrence, member});
    // An edge brings its vertices along under the same occurrence, so that they are rigid with it
    // too.
    if (GetInteraction().EntityIsProfileOrSketchEdge(entity)) {
      for (const int vertex : BXUtils().EdgeGetVertices(entity)) {
        if (vertex) vertices[&FindOrCreateBehaviourNode({vertex, nullptr})] = occurrence;
      }
    }
  }
  object.AddFaceNodes(faces);
  object.AddRigidOccurrenceVertexNodes(vertices);
  return !faces.empty();
}

void BehaviourGraph::AddFacePattern(const PatternPosition& position) {
  BehaviourGraphPattern& object = GetOrAddPattern(*position.pattern);
  int vertex = 0;
  // An occurrence without an index means all of it. Otherwise the position is a face or a vertex.
  // If it is none of these, the pattern is in the graph all the same, as it was added above.
  if (position.occurrence >= 0 && position.index == PatternPosition::kNone) {
    AddOccurrence(object, position.occurrence, false);
  } else if (position.IsFace()) {
    BehaviourGraphPattern::Places faces;
    for (const int entity : position.GetEntitiesOfPosition()) {
      if (entity) faces[&FindOrCreateBehaviourNode({entity, nullptr})] = {position.occurrence, position.index};
    }
    object.AddFaceNodes(faces);
  } else if (position.IsVertexPosition() && position.IsVertex(vertex)) {
    int index = -1;
    manager_.Structures().GetVertexPatternCache().GetFoundVertexPatternIndex(*position.pattern, vertex, index);
    object.AddVertexNode(FindOrCreateBehaviourNode({vertex, nullptr}), index);
  }
}

void BehaviourGraph::AddFixedOccurrencePattern(Pattern& pattern, const References& members) {
  BehaviourGraphPattern::Places faces;
  // How many nested occurrences each outer one holds, used to number them in one run. With 12
  // nested in 3 outer it is 4, so occurrence 1 in outer 2 becomes 1 + 2 * 4 = 9. A pattern without
  // occurrences gives 0 instead of a division by zero.
  const int inChild =
      pattern.GetOccurrenceCount() ? pattern.GetNestedOccurrenceCount() / pattern.GetOccurrenceCount() : 0;
  for (const Reference* const reference : members) {
    int occurrence = -1, member = -1, outer = -1;
    if (!reference || !pattern.GetOccurrenceIndex(reference->GetEntityTag(), occurrence, &member, &outer)) continue;
    if (outer >= 0) occurrence += outer * inChild;
    faces.try_emplace(&FindOrCreateBehaviourNode(reference->GetRefDefPair()),
                      BehaviourGraphPattern::Place{occurrence, member});
  }
  GetOrAddPattern(pattern).AddFaceNodes(faces);
}

void BehaviourGraph::AddFixedPatternVertexGroup(Pattern& pattern, const std::vector<int>& vertices) {
  Nodes nodes;
  for (const int vertex : vertices) {
    if (vertex) nodes.push_back(&FindOrCreateBehaviourNode({vertex, nullptr}));
  }
  // When no vertex is left after the zeros are dropped, the pattern is not added to the graph
  // either.
  if (!nodes.empty()) GetOrAddPattern(pattern).AddVertexNodeGroup(nodes);
}

// While the spacing is edited, one member stands for them all.
void BehaviourGraph::AddRigidOccurrencePattern(Pattern& pattern, bool onlyFirstMember) {
  if (!pattern.GetRigidOccurrences()) return;
  BehaviourGraphPattern& object = GetOrAddPattern(pattern);
  for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
    // An occurrence without faces does not end the loop: if 0 has none and 1 has one, 1 is the one
    // that stands for all.
    if (AddOccurrence(object, i, onlyFirstMember) && onlyFirstMember) return;
  }
}

}  // namespace VOVERAD019
