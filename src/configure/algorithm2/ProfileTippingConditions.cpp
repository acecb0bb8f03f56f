/*
 * Gathers the pivots about which one seed, a point or an edge of a wire, could tip, each as a
 * TippingCondition. Collect picks the route: a seed with an identical class goes to the class
 * variants, a lone one to the vertex, edge or virtual point variant, and one filter at the end
 * serves them all. Points take edges as pivots, while edges take groups of tangent neighbours and
 * their own end vertices. An end where a tangency was noted gives no condition of its own, so the
 * tangent pivots have to be collected before the ends are walked.
 */
#include "configure/algorithm2/ProfileTippingConditions.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/algorithm2/TippingRules.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

ProfileTippingConditions::ProfileTippingConditions(ConfigureManager2& manager)
    : ConfigureStep(manager), tipping_(manager.Tipping()) {}

// The result may be empty, which means that nothing was found for the seed to tip about. The
// identical class is asked for first, since a member of a class has to take account of the edges
// and ends of the other members, too.
ProfileTippingConditions::Conditions ProfileTippingConditions::Collect(const RefDefPair& seed) {
  const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass(seed);
  const bool isVertex = kernel_.EntityIsVertex(seed.entity);
  Conditions conditions;
  if (identical) {
    // The geometry class decides here, not EntityIsVertex, so a point that is no vertex takes this
    // route as well. The loop in CollectForVertexClass skips members that are not vertices.
    const bool isPoint = kernel_.EntityGetGeometryClass(seed.entity) == EntityClass::Point;
    conditions = isPoint ? CollectForVertexClass(seed, *identical) : CollectForEdgeClass(seed, *identical);
  } else if (isVertex) {
    conditions = CollectForVertex(seed);
  } else if (kernel_.EntityIsEdge(seed.entity)) {
    conditions = CollectForEdge(seed);
  } else {
    conditions = CollectForPoint(seed);
  }
  const auto hasNoLength = [this](int entity) {
    return kernel_.EntityIsEdge(entity) && kernel_.EdgeGetZeroLengthPoint(entity);
  };
  // An edge that has shrunk to a point gives nothing to turn about. One such edge among the
  // tangents drops the whole condition, even if the others in the group have a length.
  std::erase_if(conditions, [&](const TippingCondition& condition) {
    return hasNoLength(condition.neighbour) ||
           std::ranges::any_of(condition.tangents, [&](const RefDefPair& pivot) { return hasNoLength(pivot.entity); });
  });
  return conditions;
}

// The point of a virtual vertex tips about the edges that meet there.
ProfileTippingConditions::Conditions ProfileTippingConditions::CollectForPoint(const RefDefPair& point) const {
  Conditions conditions;
  const Reference* const reference = FindReference(point);
  std::vector<VirtualVertex*> corners;
  // The call fills corners, so it has to come before the loop; a point without a reference, or one
  // that is no virtual vertex, ends with no conditions.
  if (!reference || !reference->IsVirtualVertexPointReference(corners)) return conditions;
  for (const VirtualVertex* const corner : corners) {
    for (const Reference* const defining : corner->GetDefiningReferenceArray()) {
      conditions.push_back(TippingCondition::AboutNeighbour(point, defining->GetEntityTag()));
    }
  }
  return conditions;
}

ProfileTippingConditions::Conditions ProfileTippingConditions::CollectForVertex(const RefDefPair& seed) {
  Conditions conditions;
  // At a smooth joint the vertex gets no conditions at all, whichever edges meet there.
  if (manager_.Profiles().Tangency().ProfileVertexIsAtTangentPoint(seed.entity)) return conditions;
  for (const int edge : kernel_.VertexGetOrientedEdges(seed.entity)) {
    if (CanVertexTipAboutEdge(seed.entity, edge)) conditions.push_back(TippingCondition::AboutNeighbour(seed, edge));
  }
  return conditions;
}

// Edges that are identical to one another are one pivot. Those that the vertex lies on are further ones.
ProfileTippingConditions::Conditions ProfileTippingConditions::CollectForVertexClass(
    const RefDefPair& seed, const EquivalenceClass& identical) {
  Conditions conditions;
  if (manager_.Profiles().Tangency().ProfileVertexIsAtTangentPoint(seed.entity)) return conditions;
  std::set<int> met;
  for (const RefDefPair& member : manager_.Relations().RefDefPairGetIdenticalMembers(seed)) {
    if (!kernel_.EntityIsVertex(member.entity)) continue;
    for (const int edge : kernel_.VertexGetOrientedEdges(member.entity)) {
      if (met.contains(edge)) continue;
      for (const RefDefPair& alike : manager_.Relations().RefDefPairGetIdenticalMembers({edge, nullptr})) {
        // Noted before the edge is tested, so the answer for one edge stands for all that are
        // identical to it. If edges 10 and 11 are identical and 10 comes first, 11 is passed over
        // later, even when 10 was turned down.
        met.insert(alike.entity);
      }
      if (CanVertexTipAboutEdge(member.entity, edge)) {
        conditions.push_back(TippingCondition::AboutNeighbour(seed, edge));
      }
    }
  }
  // The junctions are looked up only for a class with a head reference; without one, the
  // conditions found so far go out with no reference entities added.
  if (!identical.GetHeadReference()) return conditions;
  std::vector<EquivalenceClass*> junctions;
  BaseOf(interaction_).GetProfileModelUtils().ProfileVertexGetTJunctions(seed.entity, &junctions);
  Pairs heads;
  for (const EquivalenceClass* const edges : junctions) {
    // The list can hold null entries and classes without a head; neither gives a pivot.
    const Reference* const head = edges ? edges->GetHeadReference() : nullptr;
    if (!head) continue;
    heads.push_back(head->GetRefDefPair());
    conditions.push_back(TippingCondition::AboutNeighbour(seed, head->GetEntityTag()));
  }
  // Done last, because heads is complete only now: the conditions from the first loop get every
  // junction head as well, not just those made from junctions.
  for (TippingCondition& condition : conditions) condition.referenceEntities = heads;
  return conditions;
}

// Where the far end is smooth, only an edge that is tangent there itself can turn about it.
bool ProfileTippingConditions::CanVertexTipAboutEdge(int vertex, int edge) {
  if (tipping_.HasChangedMidPointDistance(edge) || GoesWithMiddleOfSide(vertex, edge)) return false;
  ProfileTangency& tangency = manager_.Profiles().Tangency();
  int far = 0;
  for (const int end : kernel_.EdgeGetVertices(edge)) {
    if (end != vertex) far = end;
  }
  // If each end is the vertex itself, as on a closed edge, far stays 0 and the edge is accepted.
  // With ends 1 and 2 and the vertex 1, far is 2; if 2 is a tangent point, the edge counts only
  // when its own tangent edges, those found by geometry included, are listed at 2.
  return !far || !tangency.ProfileVertexIsAtTangentPoint(far) ||
         tangency.ProfileEdgeGetTangentEdges(edge, true).byVertex.contains(far);
}

// A round corner between two lines goes with the one whose middle a relation places, rather than have that lean.
bool ProfileTippingConditions::GoesWithMiddleOfSide(int vertex, int edge) const {
  const std::optional<SmoothArc> corner = FindRoundCorner(edge);
  if (!corner || !corner->areLines) return false;
  // The side is what continues the corner smoothly at this very vertex, so the answer for one
  // corner can differ between its two ends.
  const Reference* const side = FindReference({FindSmoothNeighbour(edge, vertex), nullptr});
  return side && IsMiddleRelated(*side);
}

// Whether a relation places the middle of a line between round corners, and the edit is not about one of these.
bool ProfileTippingConditions::ShiftsWithItsMiddle(int side) const {
  Pairs edited;
  manager_.GetSeedData(edited);
  // Both ends have to pass: each needs a round corner that goes with this side, and neither that
  // arc nor one of its end vertices may be among the edited entities. One failing end makes the
  // answer false.
  return std::ranges::all_of(kernel_.EdgeGetVertices(side), [&](int vertex) {
    const int corner = FindSmoothNeighbour(side, vertex);
    if (!corner || !GoesWithMiddleOfSide(vertex, corner)) return false;
    std::vector<int> parts = kernel_.EdgeGetVertices(corner);
    parts.push_back(corner);
    return std::ranges::none_of(edited,
                                [&](const RefDefPair& pair) { return std::ranges::count(parts, pair.entity) > 0; });
  });
}

// Related tangencies come first, then the free ends, and a merely found tangency last, as that
// step counts the conditions made before it.
ProfileTippingConditions::Conditions ProfileTippingConditions::CollectForEdge(const RefDefPair& seed) {
  const TangentPivots pivots = CollectTangentPivots(seed, false, {seed});
  Conditions conditions;
  for (const Pairs& tangents : pivots.related) conditions.push_back(TippingCondition::AboutTangents(seed, tangents));
  const std::vector<int> ends = kernel_.EdgeGetVertices(seed.entity);
  const bool isClosed = ends.size() == 2 && ends[0] == ends[1];
  const bool isLine = kernel_.EntityGetGeometryClass(seed.entity) == EntityClass::Line;
  const bool isRoundEnd = FindRoundEnd(seed.entity).has_value();
  Pairs edited;
  manager_.GetSeedData(edited);
  // Held there, a line would leave what it runs smoothly into before that is reached. A round end goes with its sides,
  // where these can go.
  const auto goesOn = [&](int vertex) {
    // For a round end this is the whole test: the end vertex is passed over unless the host has a
    // rule for the side there.
    if (isRoundEnd) return !manager_.HasRuleOfHost(FindSmoothNeighbour(seed.entity, vertex));
    const int next = isLine ? FindSmoothNeighbour(seed.entity, vertex) : 0;
    // Without a smooth neighbour, or with one whose geometry the solver already finds, the end
    // stays a pivot. For seeds other than lines and round ends next is 0, so they keep their ends.
    if (!next || manager_.GetSolver()->FindGeometry(RefDefPair{next, nullptr}, false)) return false;
    // With an arc that is edited itself it shifts, unless both arcs are ends of one slot.
    return std::ranges::none_of(kernel_.EdgeGetAdjacentEdges(seed.entity), [&](int edge) {
      const std::optional<SmoothArc> end = FindRoundEnd(edge);
      return kernel_.EntityGetGeometryClass(edge) == EntityClass::Circle &&
             std::ranges::count(edited, edge, &RefDefPair::entity) > 0 && !(end && end->opposite == next);
    });
  };
  // A closed edge has the same vertex twice and thus no far end to turn about; a side that shifts
  // with its middle keeps none of its ends either.
  for (const int vertex : isClosed || ShiftsWithItsMiddle(seed.entity) ? std::vector<int>() : ends) {
    if (vertex && !pivots.vertices.contains(vertex) && !goesOn(vertex)) {
      conditions.push_back(TippingCondition::AboutNeighbour(seed, vertex));
    }
  }
  AddOnlyFoundPivot(seed, pivots, conditions);
  return conditions;
}

ProfileTippingConditions::TangentPivots ProfileTippingConditions::CollectTangentPivots(const RefDefPair& seed,
                                                                                       bool isHead,
                                                                                       const Pairs& edges) {
  TangentPivots pivots = {tipping_.CollectTangentPivots(seed, isHead), tipping_.FindTangentAtEdgePivots(seed), {}};
  // Found tangencies mark their vertices just as related ones do. Such an end then gives no
  // condition of its own, even if AddOnlyFoundPivot later leaves the tangency out.
  for (const Pairs& tangents : pivots.related) AddVerticesBetweenEdges(edges, tangents, pivots.vertices);
  for (const Pairs& tangents : pivots.found) AddVerticesBetweenEdges(edges, tangents, pivots.vertices);
  return pivots;
}

// Those that two edges share, or else all of them.
void ProfileTippingConditions::AddVerticesBetweenEdges(const Pairs& edges, const Pairs& others,
                                                       std::set<int>& vertices) {
  for (const RefDefPair& edge : edges) {
    for (const RefDefPair& other : others) {
      if (!kernel_.EntityIsEdge(edge.entity) || !kernel_.EntityIsEdge(other.entity)) continue;
      std::vector<int> between = kernel_.EdgesGetCommonVertices(edge.entity, other.entity);
      // Identical edges are paired each with each, so some pairs do not touch. Edges with ends 1,
      // 2 and 3, 4 share nothing, and all four vertices are then marked.
      if (between.empty()) {
        between = kernel_.EdgeGetVertices(edge.entity);
        std::ranges::copy(kernel_.EdgeGetVertices(other.entity), std::back_inserter(between));
      }
      vertices.insert(between.begin(), between.end());
    }
  }
}

// A tangency that no relation tells of counts only beside one other pivot.
void ProfileTippingConditions::AddOnlyFoundPivot(const RefDefPair& seed, const TangentPivots& pivots,
                                                 Conditions& conditions) {
  // A line with one plain end and one found tangency has one condition here and gets the tangency
  // put before it, two in all. With no condition, with two or more, or with several found groups,
  // nothing is added.
  if (conditions.size() != 1 || pivots.found.size() != 1) return;
  conditions.insert(conditions.begin(), TippingCondition::AboutTangents(seed, pivots.found.front()));
}

}  // namespace VOVERAD019
