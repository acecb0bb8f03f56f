/*
 * Answers questions about single edges, their vertices and faces, their neighbours and their kind.
 * EdgeGetVertices is the base of much of it: methods tell closed edges and rings apart by the
 * vertices it returns. Walks over several edges go through EdgeGetAdjacentEdges, which looks round
 * each vertex, and both the connected edges and the chains are built on that. An edge of no length
 * has no curve in the kernel and is known by its group in the attdef cache, so questions of
 * geometry have to consult that too.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

// The start and the end, 0 where there is no vertex.
std::array<KernelTag, 2> AskVertexSlots(KernelTag edge) {
  std::array<KernelTag, 2> slots = {};
  // The slots start at 0, so if the kernel writes nothing the edge reads as one without vertices.
  BX_EDGE_ask_vertices(edge, slots.data());
  return slots;
}

BX_EDGE_type_s AskType(KernelTag edge) {
  BX_EDGE_type_s type;
  BX_EDGE_ask_type(edge, &type);
  return type;
}

KernelTag AskSingleShell(KernelTag edge) {
  const KernelTags shells = AskList(BX_EDGE_ask_shells, edge);
  // An edge in several shells gives 0 just as one in none does.
  return shells.size() == 1 ? shells.front() : 0;
}

}  // namespace

// What one edge is made of.

KernelTags BXUtils::EdgeGetVertices(KernelTag edge) {
  // An open edge gives two different vertices and a ring gives none. A closed edge gives the same
  // vertex twice, and callers recognise it by two equal entries, so duplicates must not be dropped
  // here.
  KernelTags vertices;
  for (const KernelTag vertex : AskVertexSlots(edge)) {
    if (vertex) vertices.push_back(vertex);
  }
  return vertices;
}

int BXUtils::EdgeCountVertices(KernelTag edge) { return static_cast<int>(EdgeGetVertices(edge).size()); }

std::vector<Vec> BXUtils::EdgeGetVertexPoints(KernelTag edge) {
  std::array<KernelTag, 2> slots = {};
  if (BX_EDGE_ask_vertices(edge, slots.data()) != BX::Error::Ok) return {};
  // Unlike EdgeGetVertexPositions, this gives two entries whenever the kernel answers, even for an
  // empty slot.
  return {VertexGetPosition(slots[0]), VertexGetPosition(slots[1])};
}

std::vector<Vec> BXUtils::EdgeGetVertexPositions(KernelTag edge) {
  std::vector<Vec> positions;
  for (const KernelTag vertex : EdgeGetVertices(edge)) positions.push_back(VertexGetPosition(vertex));
  return positions;
}

KernelTags BXUtils::EdgeGetFaces(KernelTag edge) { return AskList(BX_EDGE_ask_faces, edge); }

KernelTags BXUtils::EdgeGetFins(KernelTag edge) { return AskList(BX_EDGE_ask_fins, edge); }

KernelTags BXUtils::EdgeGetVertexFaces(KernelTag edge) {
  KernelTags faces;
  for (const KernelTag vertex : EdgeGetVertices(edge)) Append(faces, VertexGetFaces(vertex));
  return faces;
}

KernelTags BXUtils::EdgeOrVertexGetFaces(KernelTag entity) {
  switch (EntityGetClass(entity)) {
    case EntityClass::Edge:
      return EdgeGetFaces(entity);
    case EntityClass::Vertex:
      return VertexGetFaces(entity);
    default:
      return {};
  }
}

KernelTag BXUtils::EdgeGetCurve(KernelTag edge) {
  KernelTag curve = AskInt(BX_EDGE_ask_curve, edge);
  // A result other than 0 thus does not prove that the kernel has a curve on this edge. Code that
  // needs to know asks BX_EDGE_ask_curve itself.
  if (curve == 0) EdgeGetZeroLengthPoint(edge, &curve);
  return curve;
}

// Nothing is measured here: an edge counts as having no length if the cache finds such a group for
// it, as EdgeMarkZeroLength creates. The geometry can be a line or a circle as well, which
// EdgeIsPlanar relies on.
bool BXUtils::EdgeGetZeroLengthPoint(KernelTag edge, KernelTag* geometry) {
  return GetAttdefCache().ZeroLengthEdgeGroupGetGeometry(edge, geometry);
}

bool BXUtils::EdgeMarkZeroLength(KernelTag edge, KernelTag geometry, const QORBody* body) {
  const QORBody owner = body && body->IsNotNull() ? *body : QORBody::QORBodyOfEntity(edge);
  // The geometry has to be moved to the body first, and if that fails no group is created.
  return GeometryMoveToBody(geometry, owner, nullptr, true) &&
         GetAttdefCache().ZeroLengthEdgeGroupCreate(owner.tag(), edge, geometry);
}

bool BXUtils::EdgeHasFreeEnd(KernelTag edge) {
  const KernelTags vertices = EdgeGetVertices(edge);
  return vertices.size() == 2 && vertices[0] != vertices[1] &&
         std::ranges::any_of(vertices, [this](KernelTag v) { return VertexGetOrientedEdges(v).size() == 1; });
}

// Returns the free vertices themselves, so the count is the size of the list. A closed edge has
// none.
KernelTags BXUtils::EdgeCountFreeEnds(KernelTag edge) {
  KernelTags vertices = EdgeGetVertices(edge);
  if (vertices.size() == 2 && vertices[0] == vertices[1]) return {};
  std::erase_if(vertices, [this](KernelTag v) { return !VertexGetSingleOpenEdge(v); });
  return vertices;
}

KernelTags BXUtils::EdgeGetEndOrBranchVertices(KernelTag edge) {
  KernelTags vertices = EdgeGetVertices(edge);
  const auto countEdges = [this](KernelTag vertex) { return VertexGetOrientedEdges(vertex).size(); };
  if (vertices.size() == 2 && vertices[0] == vertices[1]) {
    vertices.pop_back();
    // At the vertex of a closed edge, up to two entries mean that nothing branches off. The
    // doubled vertex was cut to one above, so it is reported once at most.
    if (countEdges(vertices[0]) <= 2) vertices.clear();
    return vertices;
  }
  // Two edges at a vertex simply run on. One makes it an end and three or more a branch, and both
  // of these stay.
  std::erase_if(vertices, [&](KernelTag vertex) { return countEdges(vertex) == 2; });
  return vertices;
}

KernelTags BXUtils::EdgeGetShellWireframeEdges(KernelTag edge) {
  const KernelTag shell = AskSingleShell(edge);
  return shell ? AskList(BX_SHELL_ask_wireframe_edges, shell) : KernelTags();
}

bool BXUtils::EdgesShareSingleShell(KernelTag first, KernelTag second) {
  const KernelTag shell = AskSingleShell(first);
  // The first test matters: two edges without a single shell both give 0 and would otherwise seem
  // to share one.
  return shell && shell == AskSingleShell(second);
}

// Neighbours.

KernelTags BXUtils::EdgeGetAdjacentEdges(KernelTag edge, std::vector<int>* senses) {
  if (senses) senses->clear();
  KernelTags adjacent;
  for (const KernelTag vertex : EdgeGetVertices(edge)) {
    std::vector<int> atVertex;
    const KernelTags edges = VertexGetOrientedEdges(vertex, &atVertex);
    int ownSense = 0;
    for (size_t i = 0; i < edges.size(); ++i) {
      // Needs a pass of its own, since the edge may stand behind its neighbours in the list.
      if (edges[i] == edge) ownSense = atVertex[i];
    }
    for (size_t i = 0; i < edges.size(); ++i) {
      if (edges[i] == edge) continue;
      adjacent.push_back(edges[i]);
      // Two that both start here, or both end here, run against each other.
      if (senses && ownSense) senses->push_back(atVertex[i] == ownSense ? -1 : 1);
    }
  }
  return adjacent;
}

std::vector<BXUtils::EdgeWithSense> BXUtils::EdgeGetAdjacentEdgesWithSenses(KernelTag edge) {
  std::vector<int> senses;
  const KernelTags edges = EdgeGetAdjacentEdges(edge, &senses);
  std::vector<EdgeWithSense> pairs;
  for (size_t i = 0; i < std::min(edges.size(), senses.size()); ++i) pairs.emplace_back(edges[i], senses[i]);
  return pairs;
}

std::vector<BXUtils::EdgeWithSense> BXUtils::EdgeGetConnectedEdgesWithSenses(KernelTag edge) {
  // The list is its own queue: edges found are appended and visited later by the same loop. It
  // therefore has to run by index and copy each entry, because appending can move the storage.
  std::vector<EdgeWithSense> connected = {{edge, 1}};
  KernelTagSet seen = {edge};
  for (size_t i = 0; i < connected.size(); ++i) {
    const auto [from, sense] = connected[i];
    for (const auto& [next, relative] : EdgeGetAdjacentEdgesWithSenses(from)) {
      // Senses multiply along the way. An edge against the first has -1, and one against that edge
      // has -1 * -1 = 1. The first way by which an edge is reached decides.
      if (seen.insert(next).second) connected.emplace_back(next, sense * relative);
    }
  }
  return connected;
}

KernelTags BXUtils::VertexGetOtherEdges(KernelTag edge, KernelTag vertex) {
  KernelTags edges = VertexGetOrientedEdges(vertex);
  // Removes every entry of the edge, which matters if it is listed twice at its vertex. If it is
  // not at the vertex at all, the answer is empty rather than all edges there.
  if (std::erase(edges, edge) == 0) edges.clear();
  return edges;
}

// Takes the first edge not yet in a chain and walks from it to whatever is connected within the
// given list. The ends are filled in step with the chains, so ends[i] belongs to chains[i].
std::vector<KernelTags> BXUtils::EdgesGroupIntoChains(const KernelTags& edges, std::vector<KernelTags>* ends) {
  if (ends) ends->clear();
  std::vector<KernelTags> chains;
  std::map<KernelTag, size_t> left;  // edges that no chain has yet, with their places in the list
  // An edge given twice keeps its first place and so enters a chain only once.
  for (size_t i = 0; i < edges.size(); ++i) left.try_emplace(edges[i], i);
  for (const KernelTag first : edges) {
    if (!left.contains(first)) continue;
    // Sorted by place, so a chain keeps the order of the input and not that of the walk. If a
    // touches c and c touches b, the input a, b, c still gives a, b, c.
    std::set<size_t> connected;
    KernelTags front;
    const auto take = [&](KernelTag edge) {
      const auto found = left.find(edge);
      // Edges that were not asked for, or are already taken, stop the walk here.
      if (found == left.end()) return;
      connected.insert(found->second);
      left.erase(found);
      front.push_back(edge);
    };
    take(first);
    while (!front.empty()) {
      const KernelTag edge = front.back();
      front.pop_back();
      std::ranges::for_each(EdgeGetAdjacentEdges(edge), take);
    }

    KernelTags chain;
    KernelTagSet chainEnds;  // vertices met an odd number of times
    for (const size_t place : connected) {
      chain.push_back(edges[place]);
      for (const KernelTag vertex : EdgeGetVertices(edges[place])) {
        // The second meeting cancels the first. In a row of three edges the two inner vertices
        // vanish and the outer two remain, while a closed edge cancels its own vertex.
        if (!chainEnds.insert(vertex).second) chainEnds.erase(vertex);
      }
    }
    chains.push_back(std::move(chain));
    if (ends) ends->emplace_back(chainEnds.begin(), chainEnds.end());
  }
  return chains;
}

KernelTag BXUtils::EdgesShareVertex(KernelTag first, KernelTag second) {
  const KernelTags others = EdgeGetVertices(second);
  KernelTag shared = 0;
  for (const KernelTag vertex : EdgeGetVertices(first)) {
    // If both vertices are shared, the later one wins, which is the end of the first edge.
    // EdgesGetCommonVertex picks the lowest tag instead.
    if (Contains(others, vertex)) shared = vertex;
  }
  return shared;
}

KernelTags BXUtils::EdgesGetCommonVertices(KernelTag first, KernelTag second) {
  KernelTags own = EdgeGetVertices(first);
  KernelTags others = EdgeGetVertices(second);
  // The intersection needs both lists sorted. Two closed edges on one vertex yield it twice.
  std::ranges::sort(own);
  std::ranges::sort(others);
  KernelTags common;
  std::ranges::set_intersection(own, others, std::back_inserter(common));
  return common;
}

KernelTag BXUtils::EdgesGetCommonVertex(KernelTag first, KernelTag second) {
  const KernelTags common = EdgesGetCommonVertices(first, second);
  return common.empty() ? 0 : common.front();
}

KernelTagSet BXUtils::EdgesGetVertexSet(const KernelTags& edges) {
  KernelTagSet vertices;
  for (const KernelTag edge : edges) {
    KernelTag slots[2] = {};
    // One edge that cannot be asked empties the whole answer, so a partial set is not mistaken for
    // a full one.
    if (BX_EDGE_ask_vertices(edge, slots) != BX::Error::Ok) return {};
    for (const KernelTag vertex : slots) {
      if (vertex) vertices.insert(vertex);
    }
  }
  return vertices;
}

KernelTags BXUtils::EdgesGetVerticesOnEachOther(KernelTag first, KernelTag second) {
  KernelTags found;
  const auto collect = [&](KernelTag edge, KernelTag other) {
    const auto [start, end] = AskVertexSlots(edge);
    if (start == end) return;  // a closed edge has no end to rest on the other
    for (const KernelTag vertex : {start, end}) {
      // A vertex that both edges share would otherwise be collected from each side.
      if (!vertex || Contains(found, vertex)) continue;
      if (EdgeContainsPosition(other, VertexGetPosition(vertex), nullptr, true)) found.push_back(vertex);
    }
  };
  collect(first, second);
  collect(second, first);
  return found;
}

// Kinds of edges.

bool BXUtils::EdgeTypeIs3650(KernelTag edge) { return AskType(edge).ends == BX::EdgeEnds::Open; }

bool BXUtils::EdgeTypeIs3651(KernelTag edge) { return AskType(edge).ends == BX::EdgeEnds::Closed; }

bool BXUtils::EdgeTypeIs3652(KernelTag edge) { return AskType(edge).ends == BX::EdgeEnds::Ring; }

bool BXUtils::EntityIsEdgeOfType3701(KernelTag entity) {
  return EntityIsEdge(entity) && AskType(entity).sides == BX::EdgeSides::Laminar;
}

bool BXUtils::EntityIsCircular(KernelTag topol) { return TopolGetGeometryClass(topol) == EntityClass::Circle; }

bool BXUtils::EntityIsLinear(KernelTag topol) { return TopolGetGeometryClass(topol) == EntityClass::Line; }

bool BXUtils::EdgeIsCircularArc(KernelTag edge, KernelTags* vertices) {
  if (!EntityIsCircular(edge)) return false;
  KernelTags ends = EdgeGetVertices(edge);
  // A full circle with one vertex lists it twice and is no arc. The caller's list is written only
  // on success.
  if (ends.size() != 2 || ends[0] == ends[1]) return false;
  if (vertices) *vertices = std::move(ends);
  return true;
}

bool BXUtils::EdgeIsFullCircleOrEllipse(KernelTag edge) {
  if (!EntityIsEdge(edge)) return false;
  const EntityClass entityClass = EntityGetGeometryClass(edge);
  if (entityClass != EntityClass::Circle && entityClass != EntityClass::Ellipse) return false;
  Interval interval;
  // Judged by the width of the range, so a full circle counts whether or not it carries a vertex.
  return EdgeGetInterval(edge, interval) && IsEqualAngular(std::abs(interval.Width()), 2 * std::numbers::pi);
}

bool BXUtils::EdgeIsSmooth(KernelTag edge, double angularTolerance) {
  BX_LOGICAL_t isSmooth = 0;
  BX_EDGE_is_smooth(edge, angularTolerance, &isSmooth);
  return FromKernelLogical(isSmooth);
}

bool BXUtils::EdgeIsTolerant(KernelTag edge) {
  double sessionPrecision = 0;
  BX_SESSION_ask_precision(&sessionPrecision);
  double precision = 0;
  // Comparing with half the session precision lets an edge whose precision equals the session's
  // count as tolerant, without a test for exact equality.
  return BX_EDGE_ask_precision(edge, &precision) == BX::Error::Ok && precision > 0.5 * sessionPrecision;
}

int BXUtils::EdgeGetConvexity(KernelTag edge) {
  BX_EDGE_ask_convexity_o_s options;
  options.angularTolerance = AngularTolerance;
  int convexity = BX::Convexity::Unknown;
  BX_EDGE_ask_convexity(edge, &options, &convexity);
  return convexity;
}

bool BXUtils::EdgeCheck(KernelTag edge, std::vector<int>* faults) {
  KernelArray<BX_FAULT_s> found;
  const bool succeeded = BX_EDGE_check(edge, nullptr, &found.count, &found.array) == BX::Error::Ok;
  if (faults) {
    faults->clear();
    for (const BX_FAULT_s& fault : found) faults->push_back(fault.state);
  }
  // Faults alone do not decide: a check that could not be carried out also returns false, possibly
  // with an empty list of faults.
  return succeeded && found.count == 0;
}

bool BXUtils::EdgeIsPlanar(KernelTag edge, Vec* position, Dir* normal) {
  GeometryDefinition plane;
  KernelTag substitute = 0;
  if (EdgeGetZeroLengthPoint(edge, &substitute)) {
    if (LineGetData(substitute, plane)) {
      // Endless planes contain a line, so any axis perpendicular to it will do.
      plane.axis = GetPerpendicularDir(plane.axis);
    } else if (!EntityIsClass(substitute, EntityClass::Circle) || !CircleGetLabelledData(substitute, plane)) {
      return false;
    }
  } else {
    BX_LOGICAL_t isPlanar = 0;
    KernelTag planeTag = 0;
    // The plane is requested only if the caller wants some of its data.
    BX_EDGE_is_planar(edge, ToKernelLogical(position || normal), &isPlanar, &planeTag);
    if (!FromKernelLogical(isPlanar)) return false;
    // Planar but without a plane to read: the position and normal stay as the caller had them.
    if (planeTag == 0) return true;
    PlaneGetData(planeTag, plane);
    // The plane was made just to answer this question, so it is deleted once its data has been
    // copied.
    EntityDelete(planeTag);
  }
  if (position) *position = plane.position;
  if (normal) *normal = plane.axis;
  return true;
}

}  // namespace VOVERAD019
