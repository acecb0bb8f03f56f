// What meets an edge of a wire: at its ends, and where others end on it.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ProfileRigidGroups.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/purity/PurityManager.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

// Vertices that share a place, with what a rigid relation ties to them.
using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

// True when the lists share at least one pair; an empty list on either side gives false.
bool Meets(const std::vector<RefDefPair>& members, const std::vector<RefDefPair>& others) {
  const PairSet known(members.begin(), members.end());
  return std::ranges::any_of(others, [&](const RefDefPair& other) { return known.contains(other); });
}

}  // namespace

// Several edges that end together on this one keep their place on it, as those at a free curve do.
ProfileRigidGroups::Groups ProfileRigidGroups::ProfileEdgeGetTJunctionGroups(int edge,
                                                                             const std::vector<int>& tangent) {
  // Turns off two of the reasons for holding a junction: several edges ending together, and rigid
  // relations between junctions. A free curve that ends on the edge holds its junction regardless.
  const bool canSlide = manager_.EntityAxisIsAlignedWithOperation(edge);
  const bool isScaling = manager_.GetOperationsManager()->GetFirstOperationType() == QOR::OperationTypeDragScaleValue;
  std::map<const EquivalenceClass*, Pairs, TaggedEntityPtrLessThan> met;
  std::set<const EquivalenceClass*, TaggedEntityPtrLessThan> held;
  for (const EquivalenceClass* const vertices :
       BaseOf(interaction_).GetProfileModelUtils().ProfileEdgeGetKnownTJunctions(edge).classes) {
    if (held.contains(vertices)) continue;
    const TJunction junction = ExamineTJunction(*vertices);
    // Stored before the check on moving, so that a junction that already goes with the selection
    // can still be matched as the partner of a later one.
    met[vertices] = junction.members;
    if (junction.isMoving) continue;
    const auto isTangent = [&](int other) { return std::ranges::count(tangent, other) > 0; };
    const auto isBcurve = [&](int other) { return kernel_.EntityGetGeometryClass(other) == EntityClass::Bcurve; };
    if (std::ranges::any_of(junction.edges, isBcurve) ||
        (junction.edges.size() > 1 && !canSlide && std::ranges::none_of(junction.edges, isTangent))) {
      held.insert(vertices);
      continue;
    }
    if (isScaling || canSlide) continue;
    const Pairs partners = GetRigidPartners(junction.members);
    // Compares with the junctions met so far and holds both sides of a match. If junction A has
    // vertices 1 and 2, and vertex 3 of junction B is rigidly related to 2, then reaching B after
    // A puts both into the result.
    for (const auto& [other, members] : met) {
      if (other != vertices && Meets(members, partners)) held.insert({other, vertices});
    }
  }
  Groups groups;
  // Every held class was entered in met beforehand, so the lookup finds its members and adds no
  // empty entry.
  for (const EquivalenceClass* const vertices : held) {
    std::vector<int>& group = groups.emplace_back();
    for (const RefDefPair& member : met[vertices]) group.push_back(member.entity);
  }
  return groups;
}

// Gathers in one pass whether a member already moves and which edges end there. Members that are
// no vertices count for the first question only; the set keeps an edge shared by several vertices
// from being counted twice.
ProfileRigidGroups::TJunction ProfileRigidGroups::ExamineTJunction(const EquivalenceClass& vertices) {
  TJunction junction;
  junction.members = vertices.GetMembersIncludingRedundantForIdenticalECOnly();
  for (const RefDefPair& member : junction.members) {
    if (manager_.IsEntityRigidlySelected(member) || manager_.IsEffectivelySelected(member)) junction.isMoving = true;
    if (!kernel_.EntityIsVertex(member.entity)) continue;
    const std::vector<int> edges = kernel_.VertexGetOrientedEdges(member.entity);
    junction.edges.insert(edges.begin(), edges.end());
  }
  return junction;
}

// Can name a partner more than once, and can name members of the same junction; the caller only
// tests for membership and leaves out the junction itself.
ProfileRigidGroups::Pairs ProfileRigidGroups::GetRigidPartners(const Pairs& members) const {
  Pairs partners;
  for (const RefDefPair& member : members) {
    const Reference* const reference = FindReference(member);
    if (!reference) continue;
    for (const Relation* const relation : reference->CollectRelationsOfType(QOR::RelationTypeRigid)) {
      for (const ReferenceBase* const other : relation->GetReferences()) {
        if (other != reference) partners.push_back(other->GetRefDefPair());
      }
    }
  }
  return partners;
}

std::vector<int> ProfileRigidGroups::ProfileEdgeVertexGetJunctionEntities(int edge, int vertex,
                                                                          const std::vector<int>& tangent) {
  // The checks run in order and stop at the first that holds, so partners are collected only if
  // the vertex is not already held at a Y-junction. Partners are never filled without the free
  // curve check also answering true, so the result is either empty or starts with the vertex.
  std::vector<int> partners;
  const bool isHeld = IsHeldAtYJunction(edge, vertex, tangent) || IsHeldAtFreeCurve(edge, vertex, tangent, partners) ||
                      IsHeldAtOpenEnd(edge, vertex, tangent) || IsHeldBetweenCircles(edge, tangent);
  if (isHeld) partners.insert(partners.begin(), vertex);
  return partners;
}

// Without a tangent edge a Y-junction always holds. With one, it holds only for a line that runs
// into an arc which has no other tangent and which is closed on one vertex or reaches an open end.
bool ProfileRigidGroups::IsHeldAtYJunction(int edge, int vertex, const std::vector<int>& tangent) {
  ProfileModelUtils& utils = BaseOf(interaction_).GetProfileModelUtils();
  if (!utils.ProfileVertexIsAtYJunction(vertex)) return false;
  if (tangent.empty()) return true;
  const bool isRounded =
      tangent.size() == 1 && IsCircle(tangent.front()) && kernel_.EntityGetGeometryClass(edge) == EntityClass::Line;
  if (!isRounded) return false;
  const int arc = tangent.front();
  if (manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(arc, false).edges.size() != 1) return false;
  const std::vector<int> ends = kernel_.EdgeGetVertices(arc);
  return (ends.size() == 2 && ends[0] == ends[1]) ||
         std::ranges::any_of(ends, [&](int end) { return utils.ProfileVertexIsOpenEnd(end) != 0; });
}

// A free curve cannot change its tangent at an end without changing its shape.
bool ProfileRigidGroups::IsHeldAtFreeCurve(int edge, int vertex, const std::vector<int>& tangent,
                                           std::vector<int>& partners) {
  if (tangent.empty()) return false;
  std::set<int> bcurves, conics;
  for (const int other : BaseOf(interaction_).GetProfileModelUtils().ProfileVertexGetAllEdges(vertex)) {
    const EntityClass kind = kernel_.EntityGetGeometryClass(other);
    if (kind == EntityClass::Bcurve) bcurves.insert(other);
    // A conic counts only if the vertex is at the end of its curve, while a free curve counts
    // wherever the vertex lies on it.
    if (kind == EntityClass::Conic && kernel_.VertexIsAtCurveEnd(vertex, other)) conics.insert(other);
  }
  bool isHeld = false;
  // Settles only the first half of the answer: the loop over the tangent edges below can still
  // turn it to true.
  if ((bcurves.empty() && conics.empty()) || manager_.EntityIsOnRotateAxis(edge)) {
    isHeld = false;
  } else if (bcurves.contains(edge) || conics.contains(edge)) {
    const bool isBlend = manager_.IsReblend(tangent.front());
    // A free edge is let go only if its sole tangent here is a blend without impurity. Otherwise
    // it is held, and a blend at the front of the list goes along as a partner.
    const bool canFollow = tangent.size() == 1 && isBlend && !manager_.Purity().QueryEntityImpurity(tangent.front());
    isHeld = !canFollow;
    if (isHeld && isBlend) partners.push_back(tangent.front());
  } else {
    // The edge is not free itself, so what matters is a tangent free curve; a tangent conic does
    // not hold it.
    isHeld = std::ranges::any_of(tangent, [&](int other) { return bcurves.contains(other); });
  }
  for (const int other : tangent) {
    // An arc that already moves, or that lies on the rotation axis, is not taken along again.
    const bool isFreeArc = !IsHeld(other) && IsCircle(other) && !manager_.EntityIsOnRotateAxis(other);
    if (!isFreeArc || !IsCircleTangentToBcurveEnd(other)) continue;
    isHeld = true;
    partners.push_back(other);
  }
  return isHeld;
}

bool ProfileRigidGroups::IsHeldAtOpenEnd(int edge, int vertex, const std::vector<int>& tangent) {
  const bool isScaling = manager_.GetOperationsManager()->GetFirstOperationType() == QOR::OperationTypeDragScaleValue;
  // While a value is scaled, an open end counts even if the edge has a tangent there; otherwise
  // the end must have no tangent edge. In both cases the vertex must also have an impurity.
  const bool isEnd = (isScaling && BaseOf(interaction_).GetProfileModelUtils().ProfileVertexIsOpenEnd(vertex)) ||
                     (tangent.empty() && kernel_.VertexIsAtCurveEnd(vertex, edge));
  return isEnd && manager_.Purity().QueryEntityImpurity(vertex);
}

// Two arcs that are tangent at both ends of the second can only move together.
bool ProfileRigidGroups::IsHeldBetweenCircles(int edge, const std::vector<int>& tangent) {
  if (tangent.size() != 1 || !IsCircle(edge) || !IsCircle(tangent.front())) return false;
  const auto others = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(tangent.front(), false);
  // The second arc must touch nothing but this edge, and at two vertices at least.
  if (others.byVertex.size() < 2 || std::ranges::any_of(others.edges, [&](int other) { return other != edge; })) {
    return false;
  }
  // Two vertices can lie at one touching point, one belonging to each arc. Vertices 1 and 2 at the
  // same position are therefore a single contact and do not hold; some vertex must lie elsewhere.
  const Vec first = kernel_.VertexGetPosition(others.byVertex.begin()->first);
  return std::ranges::any_of(others.byVertex, [&](const auto& vertex) {
    return !ArePositionsCoincident(kernel_.VertexGetPosition(vertex.first), first);
  });
}

// The last vertex that has a free curve decides.
bool ProfileRigidGroups::IsCircleTangentToBcurveEnd(int circle) {
  const auto tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(circle, true);
  if (tangent.edges.size() == 1) return false;
  bool isAtEnd = false;
  // Vertices come in ascending order of tag. If a free curve ends at vertex 3 but another merely
  // passes vertex 8, the answer is set to true at 3 and back to false at 8. A vertex without a
  // free curve leaves it as it was.
  for (const auto& [vertex, edges] : tangent.byVertex) {
    for (const int edge : edges) {
      if (kernel_.EntityGetGeometryClass(edge) != EntityClass::Bcurve) continue;
      const std::vector<int> ends = kernel_.EdgeGetVertices(edge);
      isAtEnd = ends.size() == 2 && std::ranges::count(ends, vertex) > 0;
      // Leaves only the loop over the edges of this vertex; later vertices are still examined.
      if (!isAtEnd) break;
    }
  }
  return isAtEnd;
}

}  // namespace VOVERAD019
