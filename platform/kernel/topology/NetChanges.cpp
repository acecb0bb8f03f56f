/*
 * Compares a net with the model, entity by entity, and records what is new, changed, merely
 * shifted or unused. The constructor does it in one pass whose order matters: use first, then
 * vertices and edges, then faces, which are judged by the fates and shifts of their edges.
 * Geometry is compared by sampling points, not by its defining values. Results are indexed like
 * the net's own vectors, so they hold only while the net stays as it was.
 */
#include <array>
#include <unordered_map>

#include "kernel/topology/Net.h"

namespace kernel {
namespace {

using Shift = NetChanges::Shift;

// Taken relative to the distance from the origin: at length 999 it allows 1e-9, unless a tenth of
// kLinear is less.
constexpr double kSame = 1e-12;  // values that rounding alone sets apart

// Far from the origin rounding grows, but never to what the precision tells apart.
bool IsSame(const Vec3& a, const Vec3& b) { return Distance(a, b) <= std::min(kSame * (1 + Length(a)), kLinear / 10); }

// Whether two curves or surfaces agree point by point in their parameters: nothing to write, nothing to report.
bool SameValue(const Curve& a, const Curve& b, const Interval& within) {
  if (&a == &b) return true;
  if (a.Class() != b.Class()) return false;
  // The shares are uneven so that symmetry cannot hide a difference: a full circle run backwards
  // agrees at 0, 0.5 and 1, but not at 0.3.
  for (const double share : {0.0, 0.3, 0.55, 1.0})
    if (!IsSame(a.Point(within.At(share)), b.Point(within.At(share)))) return false;
  return true;
}

bool SameValue(const Surface& a, const Surface& b, const Vec3& near) {
  if (&a == &b) return true;
  if (a.Class() != b.Class()) return false;
  const Domain domain = a.Parameters(), other = b.Parameters();
  const Uv at = a.Nearest(near);
  const bool isAnalytic = a.Class() < BX_CLASS_bsurf;
  // One that goes on farther agrees as far as the other goes.
  const auto isAsLong = [](const Range& x, const Range& y) { return x.low == y.low && x.high == y.high; };
  // Unbounded ends pass this exact comparison too, as infinity equals itself.
  if (!isAnalytic && (!isAsLong(domain.u, other.u) || !isAsLong(domain.v, other.v))) return false;
  constexpr double kFar = 100;  // so that directions agree as exactly as they are compared
  for (int i = 0; i <= 4; ++i) {
    for (int j = 0; j <= 4; ++j) {
      const auto value = [&](const Range& range, double middle, int step) {
        if (!isAnalytic && std::isfinite(range.Length())) return range.At(step / 4.0);
        // Five places round the middle: a periodic parameter at 0.5 is asked from -1.5 to 2.5 in
        // steps of 1, an unbounded one at 10 from -190 to 210 in steps of 100.
        return middle + (range.periodic ? 1 : kFar) * (step - 2);
      };
      const Uv uv{value(domain.u, at.u, i), value(domain.v, at.v, j)};
      if (!IsSame(a.Point(uv), b.Point(uv))) return false;
    }
  }
  return true;
}

// Each curve is asked at shares of its own interval, so the parameters may start elsewhere. A line
// from (0,0,0) to (10,0,0) that now runs from (0,5,0) to (10,5,0) has shift (0,5,0) at each share.
// If it ends at (12,5,0) instead, the far end gives (2,5,0), and there is no shift.
Shift ShiftOf(const Edge& old, const CurvePtr& curve, const Net::Edge& edge) {
  if (!curve || !edge.curve || curve->Class() != edge.curve->Class() || curve->Class() > BX_CLASS_ellipse) return {};
  const auto shiftAt = [&](double share) {
    return edge.curve->Point(Interval{edge.t0, edge.t1}.At(share)) - curve->Point(Interval{old.t0, old.t1}.At(share));
  };
  const Vec3 shift = shiftAt(0);
  if (Length(shift) < kLinear) return {};
  const auto isShift = [&](double share) { return NetChanges::AreAlike(shift, shiftAt(share)); };
  return std::ranges::all_of(std::array{0.21, 0.67, 1.0}, isShift) ? Shift(shift) : Shift();
}

// Some place on the face, to start a search on its surface from; the origin when its first loop
// has no edge.
Vec3 PlaceOn(const Net& net, const Net::Face& face) {
  if (face.loops.empty() || face.loops[0].fins.empty()) return {};
  const Net::Edge& edge = net.edges[face.loops[0].fins[0].edge];
  return edge.curve ? edge.curve->Point(edge.t0) : Vec3{};
}

// Whether all edges of a face have moved by the same, and its surface with them.
Shift ShiftOf(const Net& net, const std::vector<Shift>& edgeShifts, const Surface& old, const Net::Face& face) {
  if (old.Class() != face.surface->Class() || old.Class() >= BX_CLASS_bsurf) return {};
  if (face.loops.empty() || face.loops[0].fins.empty()) return {};
  const Shift shift = edgeShifts[face.loops[0].fins[0].edge];
  if (!shift) return {};
  for (const Net::Loop& loop : face.loops)
    for (const Net::Fin& fin : loop.fins)
      if (!NetChanges::AreAlike(shift, edgeShifts[fin.edge])) return {};
  // Goes back to where the face was, and moves nine places of the old surface along. They need
  // only lie on the new one, whatever its parameters. The edges alone would not do: a cap of a
  // sphere can keep its rim while its radius changes.
  const Uv at = old.Nearest(PlaceOn(net, face) - *shift);
  for (const double u : {-1.0, 0.0, 1.0})
    for (const double v : {-1.0, 0.0, 1.0})
      if (std::abs(face.surface->Height(old.Point({at.u + u, at.v + v}) + *shift)) > kLinear / 100) return {};
  return shift;
}

}  // namespace

bool IsSameLoop(const Model& model, const Net& net, const Net::Face& face, const Net::Loop& loop) {
  const Loop* record = loop.tag ? model.Find<Loop>(loop.tag) : nullptr;
  // The last condition holds when one of the two has fins and the other has none.
  if (!record || record->face != face.tag || (record->firstFin != 0) == loop.fins.empty()) return false;
  if (loop.fins.empty()) return loop.vertex >= 0 && net.vertices[loop.vertex].tag == record->vertex;
  std::size_t i = 0;
  for (const int fin : FinsIn(model, *record)) {
    const Fin& f = model.Get<Fin>(fin);
    // Fins are compared in order from the record's first. A net loop over edges 8, 9, 7 differs
    // from a record over 7, 8, 9, though both run round the same way.
    if (i >= loop.fins.size() || net.edges[loop.fins[i].edge].tag != f.edge || loop.fins[i].forward != f.forward)
      return false;
    ++i;
  }
  return i == loop.fins.size();
}

NetChanges::NetChanges(const Net& net)
    : vertices(net.vertices.size()),
      edges(net.edges.size()),
      faces(net.faces.size()),
      surfaces(net.faces.size()),
      edgeShifts(net.edges.size()),
      faceShifts(net.faces.size()),
      usedVertices(net.vertices.size()),
      usedEdges(net.edges.size()) {
  const Model& model = TheModel();
  for (const Net::Face& face : net.faces)
    for (const Net::Loop& loop : face.loops) {
      for (const Net::Fin& fin : loop.fins) usedEdges[fin.edge] = true;
      if (loop.vertex >= 0) usedVertices[loop.vertex] = true;
    }
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    // With faces in the net, an edge in no loop counts as unused unless it is a wire. This needs
    // the marks of all loops, and the vertices need this.
    usedEdges[i] = usedEdges[i] || net.edges[i].wire || net.faces.empty();
    for (const int vertex : {net.edges[i].start, net.edges[i].end})
      if (usedEdges[i] && vertex >= 0) usedVertices[vertex] = true;
  }
  if (net.faces.empty() && net.edges.empty()) usedVertices.assign(net.vertices.size(), true);

  for (std::size_t i = 0; i < net.vertices.size(); ++i) {
    const Net::Vertex& vertex = net.vertices[i];
    vertices[i] = !vertex.tag || !model.Find<Vertex>(vertex.tag) || !IsSame(PointOf(model, vertex.tag), vertex.point);
  }
  const auto tagOf = [&](int vertex) {
    // A ring's missing vertex is 0 as in the record; a new vertex gets -1, so that it is not taken
    // for a missing one.
    return vertex < 0 ? 0 : net.vertices[vertex].tag ? net.vertices[vertex].tag : -1;
  };
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const Net::Edge& edge = net.edges[i];
    const Edge* record = edge.tag ? model.Find<Edge>(edge.tag) : nullptr;
    const CurvePtr curve = record ? CurveOf(model, *record) : nullptr;
    const bool hasSameCurve = curve && edge.curve && SameValue(*curve, *edge.curve, {edge.t0, edge.t1});
    const bool hasSameEnds = record && record->ends[0].vertex == tagOf(edge.start) &&
                             record->ends[1].vertex == tagOf(edge.end) && record->forward == edge.forward &&
                             std::abs(record->t0 - edge.t0) <= kSame * (1 + std::abs(edge.t0)) &&
                             std::abs(record->t1 - edge.t1) <= kSame * (1 + std::abs(edge.t1));
    const bool isSame = hasSameEnds && (hasSameCurve || (!curve && !edge.curve));
    // A line that went from 0 to 10 and now goes to 12 on the same curve is Grown. So is one that
    // slid along itself from 0..10 to 5..15, and that one gets a shift as well.
    edges[i] = isSame ? Same : hasSameCurve ? Grown : Other;
    if (record && !isSame) edgeShifts[i] = ShiftOf(*record, curve, edge);
  }
  std::unordered_map<int, std::size_t> loopsRead;  // by face
  for (const int tag : net.read)
    if (const Loop* loop = model.Find<Loop>(tag)) ++loopsRead[loop->face];
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const Net::Face& face = net.faces[i];
    const Face* record = face.tag ? model.Find<Face>(face.tag) : nullptr;
    const SurfacePtr surface = record ? SurfaceOf(model, *record) : nullptr;
    const auto isSame = [&](const Net::Loop& loop) { return IsSameLoop(model, net, face, loop); };
    // The count finds loops that were read and then dropped: with three read and two left, the
    // face has changed even if both are the same. Loops that were not read count on neither side.
    const bool hasSameLoops = record && record->forward == face.forward && loopsRead[face.tag] == face.loops.size() &&
                              std::ranges::all_of(face.loops, isSame);
    const auto hasSameEdges = [&](const Net::Loop& loop) {
      return std::ranges::all_of(loop.fins, [&](const Net::Fin& fin) { return edges[fin.edge] == Same; });
    };
    surfaces[i] = !surface || !face.surface || !SameValue(*surface, *face.surface, PlaceOn(net, face));
    // A face also changes when an edge only grew, though its surface stays.
    faces[i] = surfaces[i] || !hasSameLoops || !std::ranges::all_of(face.loops, hasSameEdges);
    // Only a whole face can shift, since edges that were not read cannot be asked. A plane that
    // slides within itself gets a shift too, with its surface unchanged.
    if (faces[i] && face.whole && hasSameLoops && surface && face.surface)
      faceShifts[i] = ShiftOf(net, edgeShifts, *surface, face);
  }
}

}  // namespace kernel
