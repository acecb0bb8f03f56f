/*
 * Parts faces of a body along curves. A face is first read into a net; ImprintCurve finds where
 * the curve meets the face's edges and keeps the pieces whose middle lies inside the face. Then it
 * splits the edges and adds the pieces with a fin on each side, from which Reloop forms the loops
 * and faces. The model changes with CommitNet: ImprintOnFaces commits face by face, ImprintPlane
 * once for the whole body.
 */
#include "kernel/operations/Imprint.h"

#include <map>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"

namespace kernel {

int SplitEdge(Net& net, int edge, double t) {
  // This reference must not be used after the push_back below, which may move the edges in memory.
  Net::Edge& old = net.edges[edge];
  const Range range = old.curve->Parameters();
  const Vec3 p = old.curve->Point(t);
  for (const int vertex : {old.start, old.end}) {
    if (vertex >= 0 && Distance(net.vertices[vertex].point, p) < 2 * kLinear) return vertex;
  }
  const int vertex = static_cast<int>(net.vertices.size());
  net.vertices.emplace_back().point = p;
  if (old.start < 0) {
    // A ring gets its only vertex.
    old.t0 = t, old.t1 = t + range.Length();
    old.start = old.end = vertex;
    return vertex;
  }

  // On a periodic curve t may come from another turn than the edge's own span, so it is brought
  // behind t0 before it becomes an end.
  t = range.Wrap(t, old.t0);
  Net::Edge rest = old;
  rest.tag = 0;
  rest.from = {};
  if (old.tag) rest.from = {old.tag};
  // start and end go by the edge's direction, t0 and t1 by the curve's. A forward edge from 0 to
  // 10, split at 4, keeps 0 to 4 and leaves 4 to 10; a backward one starts at 10, so it keeps 4 to
  // 10 and leaves 0 to 4.
  rest.start = old.end = vertex;
  (old.forward ? old.t1 : old.t0) = t;
  (old.forward ? rest.t0 : rest.t1) = t;
  const int added = static_cast<int>(net.edges.size());
  net.edges.push_back(std::move(rest));
  for (Net::Face& face : net.faces) {
    for (Net::Loop& loop : face.loops) {
      for (std::size_t i = 0; i < loop.fins.size(); ++i) {
        if (loop.fins[i].edge != edge) continue;
        const bool forward = loop.fins[i].forward;
        // A forward fin meets the rest after the old edge, a backward one before it. The step
        // after the insertion passes over the pair; without it a backward fin would be found and
        // split again without end.
        loop.fins.insert(loop.fins.begin() + i + forward, {added, forward});
        ++i;
      }
    }
  }
  return vertex;
}

namespace {

// A place on the curve: where it meets an edge of the face, or one of its ends.
struct Cut {
  double t;
  Vec3 point;
  int edge = -1;
  int vertex = -1;  // once it is needed
};

std::vector<Cut> CutsAt(const Net& net, int face, const Curve& curve, const Interval& within) {
  std::vector<int> edges;
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) edges.push_back(fin.edge);
  // An edge with both of its fins in this face is listed twice but must be cut once.
  std::sort(edges.begin(), edges.end());
  edges.erase(std::unique(edges.begin(), edges.end()), edges.end());

  std::vector<Cut> cuts;
  for (const int edge : edges) {
    const Net::Edge& other = net.edges[edge];
    for (const CurvesHit& hit : IntersectCurves(curve, within, *other.curve, {other.t0, other.t1}))
      cuts.push_back({hit.ta, hit.point, edge});
  }
  std::sort(cuts.begin(), cuts.end(), [](const Cut& a, const Cut& b) { return a.t < b.t; });
  // Edges that meet there are met together.
  const auto same = [&](const Cut& a, const Cut& b) {
    // The middle counts too, since a closed curve comes back to its first point: cuts at its two
    // ends lie together in space, yet are a whole turn apart and must both stay.
    return Distance(a.point, b.point) < 2 * kLinear && Distance(curve.Point((a.t + b.t) / 2), a.point) < 2 * kLinear;
  };
  cuts.erase(std::unique(cuts.begin(), cuts.end(), same), cuts.end());
  return cuts;
}

// Splits edges where the curve's pieces end.
class Splitter {
 public:
  Splitter(Net& net, int face) : net_(net), face_(face) {}

  // Splits the cut's edge on first use and keeps the vertex in the cut, so that the next piece of
  // the curve starts at the very vertex where this one ends.
  int VertexAt(Cut& cut) {
    if (cut.vertex >= 0) return cut.vertex;
    if (cut.edge < 0) return cut.vertex = EndAt(cut.point);
    // The edge may have fallen into pieces by now: the nearest one holds the place.
    std::vector<int>& pieces = pieces_.try_emplace(cut.edge, 1, cut.edge).first->second;
    int best = cut.edge;
    double at = 0, least = kEndless;
    for (const int piece : pieces) {
      const Net::Edge& part = net_.edges[piece];
      const double t = part.curve->Nearest(cut.point, {part.t0, part.t1});
      const double distance = Distance(part.curve->Point(t), cut.point);
      if (distance < least) least = distance, best = piece, at = t;
    }
    // SplitEdge adds no edge when it answers a vertex at an end or gives a ring its first one, so
    // the count tells whether there is a new piece to remember.
    const std::size_t before = net_.edges.size();
    cut.vertex = SplitEdge(net_, best, at);
    if (net_.edges.size() > before) pieces.push_back(static_cast<int>(before));
    return cut.vertex;
  }

 private:
  // An end within the face: a vertex that stood alone there, as at the tip of a cone, now has an edge.
  int EndAt(const Vec3& p) {
    std::vector<Net::Loop>& loops = net_.faces[face_].loops;
    for (std::size_t i = 0; i < loops.size(); ++i) {
      const int vertex = loops[i].vertex;
      if (!loops[i].fins.empty() || Distance(net_.vertices[vertex].point, p) > 2 * kLinear) continue;
      loops.erase(loops.begin() + static_cast<std::ptrdiff_t>(i));
      return vertex;
    }
    net_.vertices.push_back({.point = p});
    return static_cast<int>(net_.vertices.size()) - 1;
  }

  Net& net_;
  const int face_;
  std::map<int, std::vector<int>> pieces_;
};

}  // namespace

std::vector<int> ImprintCurve(Net& net, int face, const CurvePtr& curve, const Interval& within) {
  Require(net.faces[face].whole, BX::Error::CannotDo);
  const Range range = curve->Parameters();
  const bool closes = SamePoint(curve->Point(within.low), curve->Point(within.high));
  // A closed curve without a period keeps its joint as a place of its own and is treated like an
  // open one below.
  const bool isWholeTurn = closes && range.periodic;
  std::vector<Cut> cuts = CutsAt(net, face, *curve, within);
  if (isWholeTurn && !cuts.empty()) {
    // The joint of a closed curve is no place of its own: start where it meets an edge.
    if (cuts.back().t - cuts.front().t > range.Length() - kLinear) cuts.pop_back();
    // The first cut comes again one turn later to close the round: cuts at 1 and 3 with a period
    // of 6 give the pieces 1 to 3 and 3 to 7.
    cuts.push_back(cuts.front());
    cuts.back().t += range.Length();
  } else if (!isWholeTurn) {
    if (cuts.empty() || cuts.front().t > within.low + kLinear)
      cuts.insert(cuts.begin(), {within.low, curve->Point(within.low)});
    if (cuts.back().t < within.high - kLinear) cuts.push_back({within.high, curve->Point(within.high)});
  }

  // What stays, before any edge is touched.
  const Patch patch = PatchOf(net, face);
  const Boundary boundary = Boundary::Of(patch);
  const auto isInside = [&](double t) {
    return HoldingOf(*patch.surface, patch.forward, boundary, curve->Point(t)).place == Holding::In;
  };
  std::vector<std::size_t> inner;  // pieces, each by its end
  // Between two neighbouring cuts the curve crosses no edge, so its middle speaks for the whole
  // piece.
  for (std::size_t i = 1; i < cuts.size(); ++i)
    if (isInside((cuts[i - 1].t + cuts[i].t) / 2)) inner.push_back(i);

  std::vector<int> added;
  const auto add = [&](double t0, double t1, int start, int end) {
    Net::Edge edge;
    edge.curve = curve;
    edge.t0 = t0, edge.t1 = t1;
    edge.start = start, edge.end = end;
    added.push_back(static_cast<int>(net.edges.size()));
    net.edges.push_back(std::move(edge));
  };
  // Without cuts it is a whole turn that meets no edge: a ring, which has no vertex.
  if (cuts.empty() && isInside(within.Middle())) add(within.low, within.high, -1, -1);
  Splitter splitter(net, face);
  for (const std::size_t i : inner) {
    const int start = splitter.VertexAt(cuts[i - 1]);
    // A single piece of a closed curve ends where it starts. Without this, an end inside the face
    // would get a second vertex at the same place.
    if (closes && cuts.size() == 2) cuts[1].vertex = start;
    add(cuts[i - 1].t, cuts[i].t, start, splitter.VertexAt(cuts[i]));
  }
  if (added.empty()) return added;

  // Gathered after the splitting, which has put further fins into the loops. A new edge has the
  // face on both sides, hence a fin in each direction.
  std::vector<Net::Fin> fins;
  for (const Net::Loop& loop : net.faces[face].loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
  for (const int edge : added) {
    fins.push_back({edge, true});
    fins.push_back({edge, false});
  }
  Reloop(net, face, fins);
  return added;
}

std::vector<int> ImprintOnFaces(std::vector<int>& faces, const CurvePtr& curve, const Interval& within) {
  std::vector<int> edges;
  // Faces appended below were parted by this very curve and need no second pass.
  const std::size_t count = faces.size();
  for (std::size_t i = 0; i < count; ++i) {
    Net net = ReadNet({&faces[i], 1});
    const std::size_t read = net.faces.size();
    const std::vector<int> added = ImprintCurve(net, 0, curve, within);
    if (added.empty()) continue;
    Require(bool(CommitNet(net)), BX::Error::CannotDo);
    for (const int edge : added) edges.push_back(net.edges[edge].tag);
    for (std::size_t k = read; k < net.faces.size(); ++k) faces.push_back(net.faces[k].tag);
  }
  return edges;
}

std::vector<Event> ImprintPlane(int body, const SurfacePtr& plane) {
  const Model& model = TheModel();
  std::vector<int> faces;
  std::vector<std::vector<MeetingPiece>> cuts;
  for (const int face : TagsOf(model, kFaces, model.Get<Body>(body))) {
    const Box box = BoxOfFace(model, face).Grown(kBeyond);
    // reach is how far the box extends from its centre along the normal: half sizes 1, 2 and 3
    // with a normal along z give 3, so a plane 4 away from the centre misses the face.
    const Vec3 half = (box.high - box.low) / 2, normal = plane->Normal({});
    const double reach = std::abs(half.x * normal.x) + std::abs(half.y * normal.y) + std::abs(half.z * normal.z);
    if (std::abs(plane->Height(box.Centre())) > reach) continue;
    std::vector<MeetingPiece> pieces = IntersectSurfaces(SurfaceOf(model, model.Get<Face>(face)), plane, box).pieces;
    std::erase_if(pieces, [](const MeetingPiece& piece) { return !piece.curve || piece.touches; });
    if (!pieces.empty()) faces.push_back(face), cuts.push_back(std::move(pieces));
  }
  if (faces.empty()) return {};

  // All in one net, so that the body is put in order once.
  Net net = ReadNet(faces);
  // Face i of the list is taken as face i of the net. Each cut is tried on the parts that earlier
  // cuts have left; count is fixed beforehand, so parts made by this cut are not tried with it
  // again.
  for (std::size_t i = 0; i < faces.size(); ++i) {
    std::vector<int> parts = {static_cast<int>(i)};
    for (const MeetingPiece& cut : cuts[i])
      for (std::size_t k = 0, count = parts.size(); k < count; ++k) {
        const std::size_t before = net.faces.size();
        ImprintCurve(net, parts[k], cut.curve, cut.interval);
        for (std::size_t added = before; added < net.faces.size(); ++added) parts.push_back(static_cast<int>(added));
      }
  }
  NetResult result = CommitNet(net);
  Require(bool(result), BX::Error::CannotDo);
  return std::move(result.events);
}

}  // namespace kernel
