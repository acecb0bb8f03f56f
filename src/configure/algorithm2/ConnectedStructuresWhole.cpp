// Patterns that the solver needs as a whole, since some of their places cannot stand for the others.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/VertexPatternFinder.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

using MemberType = StructureObject::MemberObjectType;

QOR::StructureObjectBehaviourType GetBehaviour(const StructureObject& structure) {
  return structure.GetStructureObjectBehaviour().first;
}

}  // namespace

// With what holds it, and what it holds.
void ConnectedStructures::AddWholePattern(Pattern& pattern, int entity, Pattern* parent, RigidTies* ties) {
  // When ties are gathered, a pattern of fixed occurrences is not added itself, but its holders
  // and children are still visited.
  if (pattern.GetRigidOccurrences()) {
    AddPatternOfRigidOccurrences(pattern, entity, parent, ties);
  } else if (!ties) {
    AddPatternOfFixedOccurrences(pattern, entity, parent);
  }
  for (StructureObject* const each : pattern.GetStructureObjectParents()) {
    auto* const holder = dynamic_cast<Pattern*>(each);
    // With ties, only holders that are rigid throughout matter.
    if (!holder || (ties && GetBehaviour(*holder) != QOR::StructureObjectBehaviourTypeAllRigid)) continue;
    // A holder that changes the shape of its leaves is needed member by member, so a new face
    // brings it in again even when it is already processed. The set of faces keeps that from going
    // on without end.
    const bool isNewFace = !ties && GetBehaviour(*holder) == QOR::StructureObjectBehaviourTypeChangeLeafShape &&
                           processedFacesOfChildren_.insert(entity).second;
    // Neither holders nor children get the ties, so just the pattern that was asked for first adds
    // to them.
    if (isNewFace || !manager_.IsProcessed(*holder)) AddWholePattern(*holder, entity, nullptr, nullptr);
  }
  for (int i = 0; pattern.GetMemberObjectType() == MemberType::Structures && i < pattern.GetOccurrenceCount(); ++i) {
    Pattern* const child = pattern.GetChildPattern(i);
    // This pattern goes along as the parent, which lets the child leave graph and rules to it
    // where they belong there.
    if (child && !manager_.IsProcessed(*child)) AddWholePattern(*child, entity, &pattern, nullptr);
  }
}

// Two parts with separate memories: the solver and the graph get the pattern once, while the ties
// may grow with each occurrence that is reached.
void ConnectedStructures::AddPatternOfRigidOccurrences(Pattern& pattern, int entity, Pattern* parent, RigidTies* ties) {
  const bool isSpacingEdited = manager_.GetOperationsManager()->IsFacePatternSpacingBeingEdited(&pattern);
  // With fixed spacing that nobody edits, all occurrences move together, and otherwise each moves
  // as a body of its own.
  const bool isOneBody =
      !isSpacingEdited && pattern.GetSpacingBehaviour(parent) == QOR::FacePatternSpacingBehaviourTypeFixed;
  if (manager_.MarkProcessed(pattern)) {
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Pattern, .object = &pattern});
    // A child whose parent does not let members change their spacing gets no entry in the graph
    // and no rules of its own.
    if (!parent || parent->LetsMembersChangeSpacing()) {
      manager_.GetBehaviourGraph().AddRigidOccurrencePattern(pattern, isSpacingEdited);
      CreatePatternRuleClusters(pattern, parent);
    }
  }
  if (!ties) return;
  // Set even when the faces were handed out before, since the caller still has to know that they
  // are one body.
  ties->areOneBody = true;
  std::vector<Reference*> together;
  int occurrence = -1;
  if (isOneBody) {
    pattern.GetFilteredFaces(together);
  } else if ((occurrence = pattern.FindOccurrenceFromTag(entity, nullptr, false)) >= 0) {
    pattern.GetFilteredFacesFromOccurrence(occurrence, together);
  }
  // The key -1 stands for the whole pattern when it is one body. Otherwise a second face of
  // occurrence 2 finds 2 already there and adds nothing.
  if (processedOccurrences_[&pattern].insert(isOneBody ? -1 : occurrence).second)
    AddWithVertices(together, ties->pairs);
}

// Edges of wires bring their end vertices along, leaving out ends with tag 0.
void ConnectedStructures::AddWithVertices(const std::vector<Reference*>& references, Pairs& pairs) const {
  for (const Reference* const reference : references) {
    const int entity = reference->GetEntityTag();
    pairs.push_back({entity, nullptr});
    if (!BaseOf(interaction_).EntityIsProfileOrSketchEdge(entity)) continue;
    for (const int vertex : kernel_.EdgeGetVertices(entity)) {
      if (vertex) pairs.push_back({vertex, nullptr});
    }
  }
}

// Member by member: each changes its shape in all occurrences alike.
void ConnectedStructures::AddPatternOfFixedOccurrences(Pattern& pattern, int entity, const Pattern* parent) {
  std::set<int>& processed = processedMembers_[&pattern];
  BehaviourGraph& graph = manager_.GetBehaviourGraph();
  int member = -1;
  std::vector<Reference*> copies;
  // Reached through its axis, it is there all the same.
  if (!processed.insert(entity).second || !pattern.GetPatternedFaces(entity, member, copies, true)) {
    // For an entity seen before, or one without patterned faces, the pattern goes in just once and
    // without a member. If it is already marked, there is nothing left to do.
    if (!manager_.MarkProcessed(pattern)) return;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Pattern, .object = &pattern});
    graph.AddFixedOccurrencePattern(pattern, {});
    return;
  }
  // The answer is not looked at, as each new member has to reach the solver even when the pattern
  // is known.
  manager_.MarkProcessed(pattern);
  // Has to come before the copies are expanded: the solver gets those of this pattern, while the
  // marks, vertices and graph below use the longer list.
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Pattern,
                                 .object = &pattern,
                                 .patternIndex = member,
                                 .patternReferences = copies});
  pattern.GetOutermostPattern().ExpandPatternedFacesFromChildren(member, copies, true);
  // Marks all copies, so that reaching the same member through another occurrence does not add it
  // again. Entries can be null.
  for (const Reference* const copy : copies) {
    if (!copy) continue;
    processed.insert(copy->GetEntityTag());
    processedFacesOfChildren_.insert(copy->GetEntityTag());
  }
  const std::vector<std::vector<int>> vertexGroups = AddVertexPatternFoundData(pattern, copies);
  // A child reached from its parent stops here, with found data but no entries in the graph.
  if (parent) return;
  graph.AddFixedOccurrencePattern(pattern, copies);
  for (const std::vector<int>& group : vertexGroups) graph.AddFixedPatternVertexGroup(pattern, group);
  if (pattern.LetsMembersChangeSpacing()) CreatePatternRuleClusters(pattern, nullptr);
}

// The ends of a patterned edge repeat with it. Where wires meet, what lies there is taken in their place.
std::vector<std::vector<int>> ConnectedStructures::AddVertexPatternFoundData(Pattern& pattern,
                                                                             const std::vector<Reference*>& members) {
  std::vector<std::vector<int>> groups;
  // Only a pattern that nothing holds qualifies, and only if it changes the shape of its leaves.
  const bool changesShape = pattern.GetStructureObjectParents().empty() &&
                            GetBehaviour(pattern) == QOR::StructureObjectBehaviourTypeChangeLeafShape;
  // The first member stands for all: its ends are looked up, and the copies of each end are found
  // from there.
  const int edge = !members.empty() && members.front() ? members.front()->GetEntityTag() : 0;
  if (!changesShape || !edge || !BaseOf(interaction_).EntityIsProfileOrSketchEdge(edge)) return groups;
  ProfileModelUtils& profiles = BaseOf(interaction_).GetProfileModelUtils();
  std::set<int>& processed = processedVertices_[&pattern];
  for (const int vertex : kernel_.EdgeGetVertices(edge)) {
    // Neighbouring edges share a vertex, so the marks are kept per pattern and outlast this call.
    if (!vertex || !processed.insert(vertex).second) continue;
    std::vector<int> copies = VertexPatternFinder(*manager_.GetInteraction(), vertex, &manager_.Purity())
                                  .FindVertexPatternForEquivalenceClass(pattern);
    // Each member needs its copy of the vertex. For 5 edges, 4 vertices found mean that this end
    // makes no group.
    if (copies.size() != members.size()) continue;
    if (!profiles.ProfileVertexIsOpenEnd(vertex)) {
      std::vector<int> meeting;
      for (const int copy : copies) {
        const std::vector<int> coincident = profiles.ProfileVertexGetCoincidentVertices(copy);
        // Until a first substitute is found, what coincides with the copy is marked too, so that
        // another edge ending there does not make the same group again.
        if (meeting.empty()) processed.insert(coincident.begin(), coincident.end());
        // A copy with nothing coincident is dropped, so this group can end up shorter than the
        // list of members.
        if (!coincident.empty() && coincident.front()) meeting.push_back(coincident.front());
      }
      copies = std::move(meeting);
    }
    // Must stay ahead of the next line, which moves the copies away.
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Pattern, .object = &pattern, .entities = copies});
    groups.push_back(std::move(copies));
  }
  return groups;
}

}  // namespace VOVERAD019
