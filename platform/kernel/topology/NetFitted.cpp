/*
 * Lays the lines, planes and cylinders of a net anew through its vertices and edges, as long as
 * these lie close to the old ones. FitToCorners renews the lines first, since the surfaces are
 * then tested and fitted by points on the renewed edges. Other curves and surfaces keep their
 * shape. On false the net may already be changed in part.
 */
#include <algorithm>
#include <map>

#include "kernel/topology/Net.h"

namespace kernel {
namespace {

// What decimals leave out turns nothing by more, so that nothing lies farther off than this share of a length.
constexpr double kWritten = kSmooth;

// From its start to its end.
bool FitLine(const Net& net, Net::Edge& edge) {
  const auto* line = As<Line>(edge.curve);
  if (!line || edge.start < 0 || edge.start == edge.end) return true;
  // Taken in the direction of the curve, not of the edge: for a reversed edge the curve starts at
  // the end vertex.
  const Vec3 from = net.vertices[edge.forward ? edge.start : edge.end].point,
             to = net.vertices[edge.forward ? edge.end : edge.start].point;
  const double length = Distance(from, to);
  const auto isNear = [&](const Vec3& p) {
    return Length(Cross(p - line->position, line->direction)) < kWritten * length;
  };
  // The comparison in isNear is strict, so two vertices at one place, with length 0, fail here and
  // never reach the division by length below.
  if (!isNear(from) || !isNear(to) || Dot(to - from, line->direction) < 0) return false;
  edge.curve = MakeLine(from, (to - from) / length);
  edge.t0 = 0, edge.t1 = length;
  return true;
}

// Of all rims of a pipe the two whose centres lie farthest from each other tell its axis.
SurfacePtr PipeThrough(const Cylinder& pipe, const std::vector<Vec3>& centres) {
  if (centres.empty()) return nullptr;
  const auto height = [&](const Vec3& p) { return pipe.frame.Local(p).z; };
  const auto [low, high] = std::ranges::minmax(centres, {}, height);
  // With a radius of 10 the centres must spread over at least 1 along the axis; with less, null
  // leaves the old surface in place.
  if (height(high) - height(low) < pipe.radius / 10) return nullptr;  // the rims themselves tell it as well
  return MakeCylinder(Frame(low, high - low, pipe.frame.x), pipe.radius);
}

}  // namespace

bool FitToCorners(Net& net) {
  for (Net::Edge& edge : net.edges)
    if (!FitLine(net, edge)) return false;
  // Grouped by surface, so that faces that share one are fitted to the points of them all and
  // share the new one too.
  std::map<SurfacePtr, std::vector<int>> faces;
  for (std::size_t i = 0; i < net.faces.size(); ++i) faces[net.faces[i].surface].push_back(static_cast<int>(i));
  for (const auto& [surface, own] : faces) {
    std::vector<Vec3> places, centres;
    Box box;
    for (const int face : own)
      for (const Net::Loop& loop : net.faces[face].loops)
        for (const Net::Fin& fin : loop.fins) {
          const Net::Edge& edge = net.edges[fin.edge];
          for (const double share : {0.0, 0.3, 0.7, 1.0}) {
            places.push_back(edge.curve->Point(IntervalOf(edge).At(share)));
            box.Add(places.back());
          }
          if (const auto* circle = As<Circle>(edge.curve)) centres.push_back(circle->frame.origin);
          if (const auto* ellipse = As<Ellipse>(edge.curve)) centres.push_back(ellipse->frame.origin);
        }
    const auto isNear = [&, &of = *surface](const Vec3& p) {
      return std::abs(of.Height(p)) < kWritten * box.Diagonal();
    };
    if (!std::ranges::all_of(places, isNear)) return false;
    const auto* plane = As<Plane>(surface);
    const auto* pipe = As<Cylinder>(surface);
    const SurfacePtr fitted = plane  ? MakePlane(FlattestThrough(places, plane->frame))
                              : pipe ? PipeThrough(*pipe, centres)
                                     : nullptr;
    for (const int face : own)
      if (fitted) net.faces[face].surface = fitted;
  }
  return true;
}

}  // namespace kernel
