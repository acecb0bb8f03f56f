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

KernelTag FindOpposite(KernelTag arc, const std::array<KernelTag, 2>& sides) {
  BXUtils kernel;
  KernelTag next[2] = {}, joints[2] = {};
  for (int i = 0; i < 2; ++i) {
    for (const KernelTag vertex : kernel.EdgeGetVertices(sides[i])) {
      const KernelTags others = vertex ? kernel.VertexGetOtherEdges(sides[i], vertex) : KernelTags();
      if (others.size() == 1 && others.front() != arc) next[i] = others.front(), joints[i] = vertex;
    }
  }
  const bool isArc = next[0] && next[0] == next[1] && IsOfClass(next[0], EntityClass::Circle);
  return isArc && FindSmoothNeighbour(sides[0], joints[0]) && FindSmoothNeighbour(sides[1], joints[1]) ? next[0] : 0;
}

// Also how much its sides taper towards it.
std::optional<SmoothArc> FindSmoothArc(KernelTag edge, double& taper) {
  BXUtils kernel;
  Interval interval;
  const KernelTags vertices = kernel.EntityIsEdge(edge) ? kernel.EdgeGetVertices(edge) : KernelTags();
  if (vertices.size() != 2 || !IsOfClass(edge, EntityClass::Circle) || !kernel.EdgeGetInterval(edge, interval)) {
    return std::nullopt;
  }
  SmoothArc arc{{FindSmoothNeighbour(edge, vertices[0]), FindSmoothNeighbour(edge, vertices[1])}};
  if (!arc.sides[0] || !arc.sides[1] || arc.sides[0] == arc.sides[1]) return std::nullopt;
  taper = std::numbers::pi - (interval.high - interval.low);
  const auto isLine = [](KernelTag side) { return IsOfClass(side, EntityClass::Line); };
  arc.areParallel = std::abs(taper) < SmoothTolerance && std::ranges::all_of(arc.sides, isLine);
  arc.opposite = FindOpposite(edge, arc.sides);
  return arc;
}

// Sides that taper a bit lead to the eye of a link, or to the end of a tab: of a corner there would be less left than
// the arc has cut off.
bool IsEnd(KernelTag edge, const SmoothArc& arc, double taper) {
  if (taper < SmoothTolerance || taper > (arc.opposite ? kLink : kTab)) return taper < SmoothTolerance;
  const double cutOff = BXUtils().EntityGetRadius(edge) / std::tan(taper / 2);
  return arc.opposite || std::ranges::all_of(arc.sides, [cutOff](KernelTag side) {
           double length = 0;
           return BXUtils().EdgeGetLength(side, length) && length < cutOff;
         });
}

}  // namespace

KernelTag FindSmoothNeighbour(KernelTag edge, KernelTag vertex) {
  BXUtils kernel;
  const KernelTags others = vertex ? kernel.VertexGetOtherEdges(edge, vertex) : KernelTags();
  if (others.size() != 1) return 0;
  if (IsOfClass(edge, EntityClass::Line) && IsOfClass(others.front(), EntityClass::Line)) return 0;
  return kernel.EdgesAreTangentAtVertex(vertex, edge, others.front(), SmoothTolerance, true) ? others.front() : 0;
}

std::optional<SmoothArc> FindRoundEnd(KernelTag edge) {
  double taper = 0;
  const std::optional<SmoothArc> arc = FindSmoothArc(edge, taper);
  return arc && IsEnd(edge, *arc, taper) ? arc : std::nullopt;
}

std::optional<SmoothArc> FindRoundCorner(KernelTag edge) {
  double taper = 0;
  const std::optional<SmoothArc> arc = FindSmoothArc(edge, taper);
  return arc && !IsEnd(edge, *arc, taper) ? arc : std::nullopt;
}

bool IsInOval(KernelTag edge) {
  const std::optional<SmoothArc> arc = FindRoundCorner(edge);
  return arc && std::ranges::all_of(arc->sides, [edge](KernelTag side) {
           const std::optional<SmoothArc> other = FindRoundCorner(side);
           return other && other->HasSide(edge);
         });
}

}  // namespace VOVERAD019
