/*
 * Classifies how the edges of a wire run into each other, from tangency, sweep and length.
 * Everything rests on FindSmoothNeighbour: FindSmoothArc uses it to get the two sides of an arc,
 * and FindTaper and IsEnd then decide whether the arc closes the way between them. FindRoundEnd
 * and FindRoundCorner take opposite answers of that one test, so no arc is both. Nothing is stored
 * here between calls.
 */
#include "adaptors/toolkit/WireJoints.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// The angle between the sides of a link, and of a tab.
constexpr double kLink = 0.5, kTab = 0.3;

bool IsOfClass(KernelTag edge, EntityClass shape) { return BXUtils().EntityGetGeometryClass(edge) == shape; }

// Looks for the edge at the far end of each side; at the near end the neighbour is the arc itself,
// which is passed over. Where neither side leads on, both entries are 0 and so is the result.
KernelTag FindOpposite(KernelTag arc, const std::array<KernelTag, 2>& sides) {
  BXUtils kernel;
  KernelTag next[2] = {};
  for (int i = 0; i < 2; ++i) {
    for (const KernelTag vertex : kernel.EdgeGetVertices(sides[i])) {
      const KernelTag neighbour = FindSmoothNeighbour(sides[i], vertex);
      if (neighbour && neighbour != arc) next[i] = neighbour;
    }
  }
  return next[0] == next[1] && IsOfClass(next[0], EntityClass::Circle) ? next[0] : 0;
}

// How much the sides of an arc would taper towards it.
std::optional<double> FindTaper(KernelTag edge) {
  BXUtils kernel;
  Interval interval;
  // Two vertices are required because FindSmoothArc reads both by index; a full circle drops out
  // here.
  const bool isArc = kernel.EntityIsEdge(edge) && kernel.EdgeGetVertices(edge).size() == 2 &&
                     IsOfClass(edge, EntityClass::Circle) && kernel.EdgeGetInterval(edge, interval);
  // A half circle gives 0, which means parallel sides, and a quarter gives about 1.57. More than a
  // half gives a negative taper: the sides spread.
  return isArc ? std::optional(std::numbers::pi - (interval.high - interval.low)) : std::nullopt;
}

std::optional<SmoothArc> FindSmoothArc(KernelTag edge, double taper) {
  const KernelTags vertices = BXUtils().EdgeGetVertices(edge);
  SmoothArc arc{{FindSmoothNeighbour(edge, vertices[0]), FindSmoothNeighbour(edge, vertices[1])}};
  if (!arc.sides[0] || !arc.sides[1] || arc.sides[0] == arc.sides[1]) return std::nullopt;
  const auto isLine = [](KernelTag side) { return IsOfClass(side, EntityClass::Line); };
  arc.areLines = std::ranges::all_of(arc.sides, isLine);
  arc.areParallel = arc.areLines && std::abs(taper) < SmoothTolerance;
  arc.opposite = FindOpposite(edge, arc.sides);
  return arc;
}

// Sides that taper a bit lead to the eye of a link, or to the end of a tab: of a corner there would be less left than
// the arc has cut off.
bool IsEnd(KernelTag edge, const SmoothArc& arc, double taper) {
  if (taper < SmoothTolerance || taper > (arc.opposite ? kLink : kTab)) return taper < SmoothTolerance;
  // The distance from an end of the arc to the point where straight sides would meet. With radius
  // 10 and taper 0.2 it is 10 / tan(0.1), about 99.7. Without an opposite arc, two sides of 80
  // then make an end, while one side of 120 makes a corner.
  const double cutOff = BXUtils().EntityGetRadius(edge) / std::tan(taper / 2);
  return arc.opposite || std::ranges::all_of(arc.sides, [cutOff](KernelTag side) {
           double length = 0;
           return BXUtils().EdgeGetLength(side, length) && length < cutOff;
         });
}

}  // namespace

KernelTag FindSmoothNeighbour(KernelTag edge, KernelTag vertex) {
  BXUtils kernel;
  KernelTags others = vertex ? kernel.VertexGetOtherEdges(edge, vertex) : KernelTags();
  const bool isLine = IsOfClass(edge, EntityClass::Line);
  std::erase_if(others, [&](KernelTag other) {
    return (isLine && IsOfClass(other, EntityClass::Line)) ||
           !kernel.EdgesAreTangentAtVertex(vertex, edge, other, SmoothTolerance, true);
  });
  // Two edges that both continue smoothly leave the way ambiguous, which counts as no neighbour.
  return others.size() == 1 ? others.front() : 0;
}

bool IsRib(KernelTag edge, KernelTag vertex) {
  const KernelTags all = vertex ? BXUtils().VertexGetOrientedEdges(vertex) : KernelTags();
  const auto isSmooth = [vertex](KernelTag each) { return FindSmoothNeighbour(each, vertex) != 0; };
  // An edge that both starts and ends at the vertex is listed twice there and is no rib.
  return all.size() > 2 && std::ranges::count(all, edge) == 1 && !isSmooth(edge) && std::ranges::any_of(all, isSmooth);
}

std::optional<SmoothArc> FindRoundEnd(KernelTag edge) {
  const std::optional<double> taper = FindTaper(edge);
  if (!taper || *taper > kLink) return std::nullopt;  // no end, whatever its sides are
  const std::optional<SmoothArc> arc = FindSmoothArc(edge, *taper);
  return arc && IsEnd(edge, *arc, *taper) ? arc : std::nullopt;
}

std::optional<SmoothArc> FindRoundCorner(KernelTag edge) {
  const std::optional<double> taper = FindTaper(edge);
  const std::optional<SmoothArc> arc = taper ? FindSmoothArc(edge, *taper) : std::nullopt;
  return arc && !IsEnd(edge, *arc, *taper) ? arc : std::nullopt;
}

KernelTags FindRingOfSide(KernelTag line) {
  if (!IsOfClass(line, EntityClass::Line)) return {};
  for (const KernelTag vertex : BXUtils().EdgeGetVertices(line)) {
    const KernelTag arc = FindSmoothNeighbour(line, vertex);
    const std::optional<SmoothArc> end = arc ? FindRoundEnd(arc) : std::nullopt;
    // The order goes round the ring: side, arc, side, opposite arc.
    if (end && end->opposite) return {end->sides[0], arc, end->sides[1], end->opposite};
  }
  return {};
}

bool IsInOval(KernelTag edge) {
  const std::optional<SmoothArc> arc = FindRoundCorner(edge);
  // A side that is a line fails here, since FindRoundCorner takes arcs only; a rectangle with
  // rounded corners is therefore no oval.
  return arc && std::ranges::all_of(arc->sides, [edge](KernelTag side) {
           const std::optional<SmoothArc> other = FindRoundCorner(side);
           return other && other->HasSide(edge);
         });
}

}  // namespace VOVERAD019
