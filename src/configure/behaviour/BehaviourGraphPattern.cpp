/*
 * Holds the faces, reference geometry and vertices of a pattern, and tells the search which of
 * them lie at the same depth. FollowFrom looks at what kind of node it starts from. For faces,
 * FollowFace then picks a walk by the pattern's behaviour: everything as one, the same member
 * across occurrences, or a whole occurrence and then the others. The behaviour is asked of the
 * pattern each time and not stored, whereas nodes have to be added beforehand: one that isn't held
 * here leads nowhere.
 */
#include "configure/behaviour/BehaviourGraphPattern.h"

#include <algorithm>

#include "features/patterns/Pattern.h"
#include "host/EnumNames.h"
#include "host/Enums.h"

namespace VOVERAD019 {
namespace {

// Serves to leave out targets that the search has already expanded.
bool IsExpanded(const BehaviourNode& node) { return node.GetStatus() == BehaviourNode::Status::ExpandedOwningObjects; }

}  // namespace

BehaviourGraphPattern::BehaviourGraphPattern(BehaviourGraph& graph, const Pattern& pattern)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Pattern, CompletedBy::All), pattern_(pattern) {}

void BehaviourGraphPattern::AddFaceNodes(const Places& faces) {
  Nodes added;
  for (const auto& [node, place] : faces) {
    // Only new nodes go on to Register, so faces that are passed again aren't registered twice.
    if (faces_.try_emplace(node, place).second) added.push_back(node);
  }
  Register(added);
}

void BehaviourGraphPattern::AddReferenceGeometryNodes(const Nodes& nodes) {
  Nodes added;
  for (BehaviourNode* const node : nodes) {
    if (std::ranges::find(referenceGeometry_, node) != referenceGeometry_.end()) continue;
    referenceGeometry_.push_back(node);
    added.push_back(node);
  }
  Register(added);
}

void BehaviourGraphPattern::AddRigidOccurrenceVertexNodes(
    const std::map<BehaviourNode*, int, BehaviourNodeLessThan>& occurrences) {
  Nodes added;
  for (const auto& [node, occurrence] : occurrences) {
    if (vertices_.try_emplace(node, Vertex{.occurrence = occurrence}).second) added.push_back(node);
  }
  Register(added);
}

// Groups that are added whole count up from 1, those that a vertex pattern gives down from 0.
void BehaviourGraphPattern::AddVertexNode(BehaviourNode& node, int vertexPattern) {
  // Vertex pattern 0 gives group -1 and pattern 2 gives -3. This keeps 0 free for no group and
  // apart from the positive numbers of AddVertexNodeGroup, as long as vertexPattern isn't
  // negative.
  if (vertices_.try_emplace(&node, Vertex{.group = -vertexPattern - 1}).second) Register({&node});
}

void BehaviourGraphPattern::AddVertexNodeGroup(const Nodes& nodes) {
  // One known vertex is enough to deny the nodes a group of their own. The new ones among them are
  // still added and registered, but with group 0, from which FollowMember leads nowhere.
  const bool isNew = std::ranges::none_of(nodes, [this](BehaviourNode* node) { return vertices_.contains(node); });
  const int group = isNew ? ++groupCount_ : 0;
  Nodes added;
  for (BehaviourNode* const node : nodes) {
    if (vertices_.try_emplace(node, Vertex{.group = group}).second) added.push_back(node);
  }
  Register(added);
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphPattern::GetNodes() const {
  Nodes nodes;
  for (const auto& [node, place] : faces_) nodes.push_back(node);
  nodes.insert(nodes.end(), referenceGeometry_.begin(), referenceGeometry_.end());
  for (const auto& [node, vertex] : vertices_) nodes.push_back(node);
  return nodes;
}

std::string BehaviourGraphPattern::GetDebugString() const {
  const std::string spacing = QOR::FacePatternSpacingBehaviourTypeToString(pattern_.GetSpacingBehaviour(nullptr));
  return "Pattern" + (pattern_.GetRigidOccurrences() ? "(Rigid, " + spacing + ")" : " (Fixed)") + "\n" +
         std::to_string(pattern_.GetOccurrenceCount()) + " occurrences";
}

// Axis and directions lie a level beyond the faces.
std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphPattern::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  if (faces_.contains(&from)) {
    AddSteps(referenceGeometry_, from, 1, steps);
    FollowFace(from, steps);
  } else if (std::ranges::find(referenceGeometry_, &from) != referenceGeometry_.end()) {
    AddSteps(referenceGeometry_, from, 1, steps);
    for (const auto& [face, place] : faces_) steps.push_back({face, 1});
    return steps;
  }
  if (vertices_.contains(&from)) {
    // Vertices follow the flag for rigid occurrences alone; the finer choice in FollowFace is for
    // faces.
    pattern_.GetRigidOccurrences() ? FollowOccurrence(from, steps) : FollowMember(from, steps);
  }
  return steps;
}

void BehaviourGraphPattern::FollowFace(BehaviourNode& from, std::vector<Step>& steps) const {
  // With references as members, the flag for rigid occurrences decides and the structure behaviour
  // isn't asked.
  if (pattern_.GetMemberObjectType() == StructureObject::MemberObjectType::References) {
    pattern_.GetRigidOccurrences() ? FollowOccurrence(from, steps) : FollowMember(from, steps);
    return;
  }
  const auto [behaviour, level] = pattern_.GetStructureObjectBehaviour();
  if (behaviour == QOR::StructureObjectBehaviourTypeAllRigid) {
    // All faces lie at the same depth here, whatever their occurrence or member. Vertices join
    // them only if they have an occurrence; those known by group alone stay out.
    for (const auto& [face, place] : faces_) {
      if (face != &from && !IsExpanded(*face)) steps.push_back({face, 0});
    }
    for (const auto& [node, vertex] : vertices_) {
      if (vertex.occurrence >= 0 && !IsExpanded(*node)) steps.push_back({node, 0});
    }
  } else if (behaviour == QOR::StructureObjectBehaviourTypeChangeSpacing && level == kOwnSpacing) {
    // Holds for a change of spacing at the level kOwnSpacing; at another level the same behaviour
    // falls through to FollowMember.
    FollowOccurrence(from, steps);
  } else {
    FollowMember(from, steps);
  }
}

void BehaviourGraphPattern::FollowMember(BehaviourNode& from, std::vector<Step>& steps) const {
  if (const auto own = faces_.find(&from); own != faces_.end()) {
    for (const auto& [face, place] : faces_) {
      // A member of -1 matches nothing, otherwise all faces without a member would pass for copies
      // of each other.
      const bool isAlike = place.member >= 0 && place.member == own->second.member;
      if (face != &from && isAlike && !IsExpanded(*face)) steps.push_back({face, 0});
    }
  } else if (const auto end = vertices_.find(&from); end != vertices_.end() && end->second.group) {
    for (const auto& [node, vertex] : vertices_) {
      if (node != &from && vertex.group == end->second.group) steps.push_back({node, 0});
    }
  }
}

void BehaviourGraphPattern::FollowOccurrence(BehaviourNode& from, std::vector<Step>& steps) const {
  const auto own = faces_.find(&from);
  const auto end = vertices_.find(&from);
  const bool isFace = own != faces_.end();
  const int occurrence = isFace ? own->second.occurrence : end == vertices_.end() ? -1 : end->second.occurrence;
  // A vertex without an occurrence stops here, since its -1 would match whatever else has none.
  if (!isFace && occurrence < 0) return;
  for (const auto& [face, place] : faces_) {
    const bool isOwn = place.occurrence == occurrence;
    // From a face of occurrence 2, the faces of 2 come with 0 and those of the others with 1. From
    // a vertex of occurrence 2, only the faces of 2 come.
    if (face != &from && !IsExpanded(*face) && (isOwn || isFace)) steps.push_back({face, isOwn ? 0 : 1});
  }
  for (const auto& [node, vertex] : vertices_) {
    if (node != &from && vertex.occurrence == occurrence && !IsExpanded(*node)) steps.push_back({node, 0});
  }
}

}  // namespace VOVERAD019
