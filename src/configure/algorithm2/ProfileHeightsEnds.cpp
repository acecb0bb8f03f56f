// What decides where the ends of a curve are.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/ProfileHeights.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

bool ProfileHeights::IsHeld(int entity) const {
  const RefDefPair pair = {entity, nullptr};
  return manager_.IsRigidlySelectedOrMadeRigid(pair) || manager_.IsEffectivelySelectedOrScaled(pair);
}

// Finds the ends that are held, one slot per vertex. The vertices go first because a virtual point
// may fill only a slot they left empty. A lone end is dropped again unless it is enough: slots {0,
// 52} give {52} for a B-curve, but an empty list for an arc that
// ProfileEdgeAcceptsSingleDefiningEnd turns down.
std::vector<int> ProfileHeights::ProfileEdgeGetDefiningEnds(int edge) {
  const std::vector<int> vertices = kernel_.EdgeGetVertices(edge);
  Ends ends = {};
  for (std::size_t i = 0; i < std::min(vertices.size(), ends.size()); ++i) {
    ends[i] = FindDefiningEndAtVertex(edge, vertices[i]);
  }
  AddHeldVirtualPoint(edge, vertices, ends);
  const bool isOneEnough = kernel_.EntityGetGeometryClass(edge) == EntityClass::Bcurve ||
                           ProfileEdgeAcceptsSingleDefiningEnd(edge, vertices, ends);
  std::vector<int> defining;
  std::ranges::copy_if(ends, std::back_inserter(defining), [](int end) { return end != 0; });
  return defining.size() == 1 && !isOneEnough ? std::vector<int>() : defining;
}

// Where the change takes the wire apart, only the edges that leave there are held.
int ProfileHeights::FindDefiningEndAtVertex(int edge, int vertex) {
  const auto& splitting = manager_.GetSplittingVertexToAssociatedEdgesMap();
  const auto split = splitting.find(vertex);
  if (!vertex || (split != splitting.end() && !split->second.contains(edge))) return 0;
  if (IsHeld(vertex)) return vertex;
  // A B-curve that is not held itself takes its vertex even if nothing holds that vertex, so both
  // of its ends can count. A held one goes on to the next test and gets 0.
  if (kernel_.EntityGetGeometryClass(edge) == EntityClass::Bcurve && !IsHeld(edge)) return vertex;
  if (kernel_.EntityGetGeometryClass(edge) != EntityClass::Circle) return 0;
  std::vector<int> arcs = BaseOf(interaction_).GetProfileModelUtils().ProfileVertexGetAllEdges(vertex);
  // What remains are other held arcs that are tangent to something at this vertex. Exactly one of
  // them can stand in for the vertex, and the result is then the tag of an edge; with two the end
  // is undecided and gives 0.
  std::erase_if(arcs, [&](int other) {
    return other == edge || !IsHeld(other) || kernel_.EntityGetGeometryClass(other) != EntityClass::Circle ||
           !manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(other, false).byVertex.contains(vertex);
  });
  return arcs.size() == 1 ? arcs.front() : 0;
}

// The nearer end takes a point that both could.
void ProfileHeights::AddHeldVirtualPoint(int edge, const std::vector<int>& vertices, Ends& ends) {
  const Reference* const reference = FindReference({edge, nullptr});
  if (!reference) return;
  for (const VirtualVertex* const virtualVertex : reference->GetVirtualVertices()) {
    const int point = virtualVertex->GetVirtualPointEntityTag();
    if ((ends[0] && ends[1]) || !IsHeld(point)) continue;
    // If one end is known, the point goes to the other. If neither is, distance decides: 2 from
    // the first vertex and 5 from the second gives slot 0, and equal distances give slot 1.
    int end = ends[0] ? 1 : 0;
    if (!ends[0] && !ends[1] && vertices.size() == 2) {
      const Vec place = virtualVertex->GetVirtualPointPosition();
      const auto measure = [&](int vertex) { return (kernel_.VertexGetPosition(vertex) - place).Length(); };
      end = measure(vertices[1]) > measure(vertices[0]) ? 0 : 1;
    }
    ends[end] = point;
  }
}

bool ProfileHeights::ProfileEdgeAcceptsSingleDefiningEnd(int edge, const std::vector<int>& vertices, const Ends& ends) {
  // Past this line exactly one slot is filled and the edge has two vertices, which the choice of
  // the free vertex depends on.
  if ((ends[0] != 0) == (ends[1] != 0) || vertices.size() != 2) return ends[0] != 0;
  const int defining = ends[0] ? ends[0] : ends[1];
  // The defining end may also be an arc or a virtual point. It then has no vertex at which
  // tangency could be tested, and 0 stands for that.
  const int vertex = kernel_.EntityIsVertex(defining) ? defining : 0;
  const int free = vertices[ends[0] ? 1 : 0];
  ProfileTangency& tangency = manager_.Profiles().Tangency();
  std::vector<int> unders;
  if (IsBlendBesideFreeEnd(edge, free, unders)) {
    if (!vertex) return true;
    const std::vector<int> edges = BaseOf(interaction_).GetProfileModelUtils().ProfileVertexGetAllEdges(vertex);
    // With a blend at the free end, the held vertex must not have an edge that is tangent to this
    // one, apart from the edges under the blend.
    return std::ranges::none_of(edges, [&](int other) {
      if (std::ranges::count(unders, other)) return false;
      return std::ranges::count(tangency.ProfileEdgeGetTangentEdges(other, false).edges, edge) > 0;
    });
  }
  const ProfileTangency::TangentEdges tangent = tangency.ProfileEdgeGetTangentEdges(edge, false);
  // Tangency at the held vertex refuses the single end, and a free end without tangency accepts
  // it. With slots {0, 52} the free end is the first vertex.
  if (vertex && tangent.byVertex.contains(vertex)) return false;
  const auto beside = tangent.byVertex.find(free);
  if (beside == tangent.byVertex.end()) return true;
  const std::vector<int>& others = beside->second;
  const auto getClass = [this](int other) {
    return manager_.Relations().RefDefPairGetUsingIdenticalClass({other, nullptr});
  };
  // Tangent neighbours at the free end are accepted if the first is an arc and the others share
  // its identical class. A single arc is compared with itself and passes.
  return kernel_.EntityGetGeometryClass(others.front()) == EntityClass::Circle &&
         std::ranges::all_of(others, [&](int other) { return getClass(other) == getClass(others.front()); });
}

bool ProfileHeights::IsBlendBesideFreeEnd(int edge, int vertex, std::vector<int>& unders) {
  // Exactly one other edge may meet here, and it must have edges under it. The caller reads unders
  // only after a true result.
  const std::vector<int> others = kernel_.VertexGetOtherEdges(edge, vertex);
  return others.size() == 1 && BaseOf(interaction_).Model()->EntityGetBlendUnders(others.front(), unders) &&
         !unders.empty();
}

// Tells where both ends are, whether held or not, unlike ProfileEdgeGetDefiningEnds. A tangent
// vertex stands for itself and other vertices are replaced by their pivot: tangent at 61 and a
// virtual point 70 beyond the other vertex give {61, 70}. Only a full pair is stored, so an edge
// that lacks one is worked out anew at the next call.
std::vector<int> ProfileHeights::ComputeDefiningEndsForProfileEdge(int edge) {
  if (const auto known = definingEnds_.find(edge); known != definingEnds_.end()) return known->second;
  const auto tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(edge, false);
  std::vector<int> ends;
  for (const int vertex : kernel_.EdgeGetVertices(edge)) {
    const int end = tangent.byVertex.contains(vertex) ? vertex : FindPivotOfEnd(edge, vertex);
    if (end) ends.push_back(end);
  }
  if (ends.size() != 2) return {};
  return definingEnds_[edge] = ends;
}

// emplace keeps what is already there, so this has to come before the ends of the edge are first
// computed.
void ProfileHeights::SetDefiningEnds(int edge, const std::vector<int>& ends) { definingEnds_.emplace(edge, ends); }

// Beside a round corner the edge ends at the corner that is not there.
int ProfileHeights::FindPivotOfEnd(int edge, int vertex) {
  VirtualVertexFoundation::Pivots pivots;
  VirtualVertexFoundation::s_findPivotPointsForEntity(&interaction_, &manager_.Purity(), {vertex}, edge, 0, true,
                                                      pivots);
  if (pivots.empty()) return 0;
  if (!pivots.front().isVirtual) return pivots.front().vertex;
  // Asking for an end can thus set up a virtual vertex, which makes
  // ComputeDefiningEndsForProfileEdge more than a lookup.
  return manager_.Topology().SetUpVirtualVertex(pivots.front(), {edge}, true).entity;
}

bool ProfileHeights::ProfileVertexIsDefiningEnd(int vertex) {
  return ProfileVertexIsDefiningEndOfCircle(vertex) || ProfileVertexIsDefiningEndOfBcurve(vertex);
}

bool ProfileHeights::ProfileVertexIsDefiningEndOfCircle(int vertex) {
  const std::vector<int> edges = kernel_.VertexGetOrientedEdges(vertex);
  // An edge listed twice rules the vertex out: {8, 8} makes a set of one against a list of two.
  if (std::set<int>(edges.begin(), edges.end()).size() != edges.size()) return false;
  // The height test comes first, so that ends, and with them virtual vertices, are not worked out
  // for arcs that do not keep their height.
  return std::ranges::any_of(
      edges, [&](int edge) { return ShouldAddProfileArcHeightConstruction(edge) && IsDefiningEnd(edge, vertex); });
}

bool ProfileHeights::ProfileVertexIsDefiningEndOfBcurve(int vertex) {
  return std::ranges::any_of(kernel_.VertexGetBcurveEdges(vertex), [&](int edge) {
    if (!manager_.IsEntityRigidlySelected({edge, nullptr})) {
      return ShouldAddProfileBcurveHeightConstruction(edge) && IsDefiningEnd(edge, vertex);
    }
    // A rigidly selected curve does not keep its height by a construction, so tangency at the
    // vertex decides instead.
    return manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(edge, false).byVertex.contains(vertex);
  });
}

bool ProfileHeights::ProfileVirtualVertexIsDefiningEnd(const VirtualVertex& virtualVertex) {
  return std::ranges::any_of(virtualVertex.GetDefiningReferenceArray(), [&](const Reference* defining) {
    const int edge = defining->GetEntityTag();
    // The point counts as soon as one of the edges that define it keeps its height and has the
    // point among its ends.
    return (ShouldAddProfileArcHeightConstruction(edge) || ShouldAddProfileBcurveHeightConstruction(edge)) &&
           IsDefiningEnd(edge, virtualVertex.GetVirtualPointEntityTag());
  });
}

bool ProfileHeights::IsDefiningEnd(int edge, int end) {
  // Without a pair of ends the list is empty and the answer is false.
  return std::ranges::count(ComputeDefiningEndsForProfileEdge(edge), end) > 0;
}

}  // namespace VOVERAD019
