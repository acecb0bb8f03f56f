#include "adaptors/toolkit/WireJoints.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"

namespace VOVERAD019 {
namespace {

// The angle between the sides of a round end: in a link, and where they close to a tip.
constexpr double kNarrow = 0.5, kTip = 0.3;

bool IsOfClass(KernelTag edge, EntityClass shape) { return BXUtils().EntityGetGeometryClass(edge) == shape; }

// An arc that runs smoothly into two other edges.
struct SmoothArc {
  std::array<KernelTag, 2> sides = {};
  double radius = 0, turn = 0;

  double Taper() const { return std::numbers::pi - turn; }  // of the sides towards it
  // Sides that taper meet beyond the arc, which has cut off more than a third of a short one.
  bool IsShort(KernelTag side) const {
    double length = 0;
    return BXUtils().EdgeGetLength(side, length) && length < 2 * radius * std::tan(turn / 2);
  }
};

std::optional<SmoothArc> FindSmoothArc(KernelTag edge) {
  BXUtils kernel;
  GeometryDefinition arc;
  Interval interval;
  const KernelTags vertices = kernel.EntityIsEdge(edge) ? kernel.EdgeGetVertices(edge) : KernelTags();
  if (vertices.size() != 2 || kernel.EntityGetGeometryDefinition(edge, arc) != EntityClass::Circle ||
      !kernel.EdgeGetInterval(edge, interval)) {
    return std::nullopt;
  }
  const std::array sides = {FindSmoothNeighbour(edge, vertices[0]), FindSmoothNeighbour(edge, vertices[1])};
  if (!sides[0] || !sides[1] || sides[0] == sides[1]) return std::nullopt;
  return SmoothArc{sides, arc.radius, interval.high - interval.low};
}

KernelTag FindOpposite(KernelTag arc, const std::array<KernelTag, 2>& sides) {
  KernelTag next[2] = {};
  for (int i = 0; i < 2; ++i) {
    for (const KernelTag vertex : BXUtils().EdgeGetVertices(sides[i])) {
      if (const KernelTag other = FindSmoothNeighbour(sides[i], vertex); other != arc) next[i] = other;
    }
  }
  return next[0] == next[1] && IsOfClass(next[0], EntityClass::Circle) ? next[0] : 0;
}

}  // namespace

KernelTag FindSmoothNeighbour(KernelTag edge, KernelTag vertex) {
  BXUtils kernel;
  const KernelTags others = vertex ? kernel.VertexGetOtherEdges(edge, vertex) : KernelTags();
  if (others.size() != 1) return 0;
  if (IsOfClass(edge, EntityClass::Line) && IsOfClass(others.front(), EntityClass::Line)) return 0;
  return kernel.EdgesAreTangentAtVertex(vertex, edge, others.front(), kSmoothJoint, true) ? others.front() : 0;
}

std::optional<RoundEnd> FindRoundEnd(KernelTag edge) {
  const std::optional<SmoothArc> arc = FindSmoothArc(edge);
  if (!arc) return std::nullopt;
  const double taper = arc->Taper();
  const auto isShort = [&](KernelTag side) { return arc->IsShort(side); };
  const KernelTag opposite = FindOpposite(edge, arc->sides);
  const bool isNarrow =
      std::abs(taper) < (opposite ? kNarrow : kTip) && (opposite || std::ranges::all_of(arc->sides, isShort));
  if (!isNarrow && (opposite || taper > kSmoothJoint)) return std::nullopt;
  const auto isLine = [](KernelTag side) { return IsOfClass(side, EntityClass::Line); };
  return RoundEnd{arc->sides, opposite, std::abs(taper) < kSmoothJoint && std::ranges::all_of(arc->sides, isLine)};
}

bool IsLongBesideRoundCorner(KernelTag side, KernelTag arc) {
  const std::optional<SmoothArc> rounding = FindSmoothArc(arc);
  return rounding && rounding->Taper() > kSmoothJoint && !rounding->IsShort(side) && !FindRoundEnd(arc);
}

}  // namespace VOVERAD019
