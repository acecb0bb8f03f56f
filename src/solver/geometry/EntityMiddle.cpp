#include "solver/geometry/EntityMiddle.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {
namespace {

// A point of an edge, and the step along the edge that it stands for.
struct EdgeStep {
  Vec point, way;
};

// Simpson's rule. A line is read once: it goes on as it begins.
std::vector<EdgeStep> WalkAlong(int edge) {
  BXUtils kernel;
  Interval interval;
  const int curve = kernel.EdgeGetCurve(edge);
  if (!curve || !kernel.EdgeGetInterval(edge, interval)) return {};
  const bool isLine = kernel.EntityIsClass(curve, EntityClass::Line);
  const int count = isLine ? 2 : 32;
  const double length = (interval.high - interval.low) / count;
  std::vector<EdgeStep> steps;
  steps.reserve(count + 1);
  std::vector<Vec> values;
  for (int i = 0; i <= count; ++i) {
    if (isLine && i > 0) {
      values[0] += length * values[1];
    } else if (!kernel.CurveEvaluate(curve, interval.low + i * length, 1, values)) {
      return {};
    }
    const double weight = i == 0 || i == count ? 1 : i % 2 == 0 ? 2 : 4;
    steps.push_back({values[0], weight / 3 * length * values[1]});
  }
  return steps;
}

// Of a polygon across the normal.
std::optional<Vec> FindMiddleOfPolygon(const std::vector<Vec>& corners, const Dir& normal) {
  Vec sum;
  double area = 0;
  for (std::size_t i = 2; i < corners.size(); ++i) {
    const Vec first = corners[i - 1] - corners[0], second = corners[i] - corners[0];
    const double part = DotProduct(normal, CrossProduct(first, second)) / 2;
    sum += part / 3 * (first + second);
    area += part;
  }
  return IsZeroLinear(area) ? std::nullopt : std::optional(corners[0] + sum / area);
}

// The outer loop of a face; nothing where it has none.
struct Outline {
  explicit Outline(int face) {
    BXUtils kernel;
    int loop = 0;
    if (!kernel.FaceFindOuterLoop(face, loop) || !loop) return;
    edges = kernel.LoopGetEdges(loop);
    vertices = kernel.LoopGetVertices(loop);
    isStraight = std::ranges::all_of(
        edges, [&](int edge) { return kernel.EntityIsClass(kernel.EdgeGetCurve(edge), EntityClass::Line); });
  }

  KernelTags edges, vertices;
  bool isStraight = false;
};

// Of a plane face, which hangs neither on how the surface lies nor on how edges are parted. None without an outline.
std::optional<Vec> FindMiddleOfArea(int face, const Outline& outline, Dir normal) {
  if (outline.edges.empty()) return std::nullopt;
  BXUtils kernel;
  if (outline.isStraight) {
    std::vector<Vec> corners;
    for (const int vertex : outline.vertices) corners.push_back(kernel.VertexGetPosition(vertex));
    return FindMiddleOfPolygon(corners, normal);
  }
  // Any point would do, but curves are only summed up nearly: seen from amid the face, what is off there stays small.
  Vec from, sum;
  kernel.FaceGetMidPointAndNormal(face, from, normal);
  double area = 0;
  for (const int edge : outline.edges) {
    const double sense = kernel.FaceEdgeGetCurveSense(face, edge) ? 0.5 : -0.5;
    for (const auto& [point, way] : WalkAlong(edge)) {
      const double part = sense * DotProduct(normal, CrossProduct(point - from, way));
      sum += 2.0 / 3 * part * (point - from);
      area += part;
    }
  }
  return IsZeroLinear(area) ? std::nullopt : std::optional(from + sum / area);
}

// The middle of all points of an edge.
Vec FindMiddleOfEdge(BXUtils& kernel, int edge, double length) {
  Vec middle;
  GeometryDefinition circle;
  const bool isRound = kernel.CircleGetData(kernel.EdgeGetCurve(edge), circle);
  const double half = isRound ? length / circle.radius / 2 : 0;
  if (isRound && IsEqualAngular(half, std::numbers::pi)) return circle.position;
  kernel.EdgeGetMidPosition(edge, middle);
  if (isRound) {
    return circle.position + std::sin(half) / half * (middle - circle.position);
  }
  Vec sum;
  for (const auto& [point, way] : WalkAlong(edge)) sum += way.Length() * (point - middle);
  return middle + sum / length;
}

Vec FindMiddleOfOutline(int face) {
  BXUtils kernel;
  int outline = 0;
  const bool hasOutline = kernel.FaceFindOuterLoop(face, outline) && outline;
  const auto ofEdges = FindMiddleOfEdges(hasOutline ? kernel.LoopGetEdges(outline) : kernel.FaceGetEdges(face));
  if (ofEdges) return *ofEdges;
  Vec middle;
  Dir normal;
  kernel.FaceGetMidPointAndNormal(face, middle, normal);
  return middle;
}

// What comes to a face, or only to a corner of it. Blends and chamfers don't count: what they rest on does.
std::set<int> FindSides(int face, const KernelTags& around, Interaction* interaction) {
  std::set<int> sides;
  for (const int other : around) {
    if (other == face) continue;
    if (const KnownMiddles::Supports& supports = KnownMiddles::FindSupports(other, interaction)) {
      sides.insert(supports->begin(), supports->end());
    } else {
      sides.insert(other);
    }
  }
  sides.erase(face);
  return sides;
}

// Where an edge leaves the face, and how it runs there.
struct Corner {
  Vec position;
  Dir away;
};

struct Corners {
  std::vector<Corner> all;  // none where some are round, or where another number of edges meets in one
  bool areSharpened = false;
};

// Where two planes leave the face.
std::optional<Corner> FindSharpCorner(const std::set<int>& sides) {
  BXUtils kernel;
  std::vector<GeometryDefinition> planes;
  for (const int side : sides) {
    if (kernel.EntityGetGeometryDefinition(side, planes.emplace_back()) != EntityClass::Plane) return std::nullopt;
  }
  Corner corner;
  const bool meet = planes.size() == 2 && IntersectPlanes(planes[0].position, planes[0].axis, planes[1].position,
                                                          planes[1].axis, &corner.position, &corner.away);
  return meet ? std::optional(corner) : std::nullopt;
}

// None where a vertex only parts an edge.
KernelTags FindEdgesLeaving(int face, const Outline& outline, int vertex) {
  BXUtils kernel;
  KernelTags leaving = kernel.VertexGetOrientedEdges(vertex);
  std::erase_if(leaving, [&](int edge) { return Contains(outline.edges, edge); });
  // An inner outline that comes there does so with two ends.
  if (leaving.size() > 1) std::erase_if(leaving, [&](int edge) { return Contains(kernel.EdgeGetFaces(edge), face); });
  return leaving;
}

// Whether planes alone come to its edges, which all leave it side by side.
bool HasParallelSides(int face, const Outline& outline, const Dir& normal) {
  GeometryDefinition first, line;
  const auto leavesAlong = [&](int vertex) {
    const KernelTags leaving = FindEdgesLeaving(face, outline, vertex);
    if (leaving.size() != 1 || BXUtils().EntityGetGeometryDefinition(leaving[0], line) != EntityClass::Line)
      return false;
    if (!first.geometry) first = line;
    return AreDirsParallel(line.axis, first.axis) && !AreDirsPerpendicular(line.axis, normal);
  };
  return outline.isStraight && std::ranges::all_of(outline.vertices, leavesAlong);
}

Corners ListCorners(int face, const Outline& outline, Interaction* interaction) {
  BXUtils kernel;
  const auto isSharpened = [&](int other) { return other != face && KnownMiddles::FindSupports(other, interaction); };
  Corners corners;
  std::set<std::set<int>> sharpened;  // a blend has a corner at both its sides
  for (const int vertex : outline.vertices) {
    const KernelTags leaving = FindEdgesLeaving(face, outline, vertex);
    if (leaving.empty()) continue;
    const KernelTags around = interaction ? kernel.VertexGetFaces(vertex) : KernelTags();
    if (std::ranges::any_of(around, isSharpened)) {
      corners.areSharpened = true;
      const std::set<int> sides = FindSides(face, around, interaction);
      if (!sharpened.insert(sides).second) continue;
      const std::optional<Corner> corner = FindSharpCorner(sides);
      if (!corner) return {};
      corners.all.push_back(*corner);
      continue;
    }
    GeometryDefinition line;
    if (leaving.size() > 1 || kernel.EntityGetGeometryDefinition(leaving[0], line) != EntityClass::Line) return {};
    corners.all.push_back({kernel.VertexGetPosition(vertex), line.axis});
  }
  return corners;
}

// The middle of all sections across the sides of a face runs on one curve, however the face lies there. Where it comes
// to the face, this can turn and has its middle in the same place again.
std::optional<Vec> FindMiddleBetweenSides(int face, const Outline& outline, Interaction* interaction,
                                          const GeometryDefinition& plane, Vec middle) {
  constexpr int kEnough = 50;
  // Between such sides it is in the middle already. To ask each of them whether it is a blend or chamfer takes longer.
  const bool canBeSharpened = interaction && interaction->CanPlaneRestOnOthers(face);
  if (!canBeSharpened && HasParallelSides(face, outline, plane.axis)) return std::nullopt;
  const auto [corners, areSharpened] = ListCorners(face, outline, interaction);
  const auto isAlongFirst = [&first = corners](const Corner& corner) {
    return AreDirsParallel(corner.away, first[0].away);
  };
  if (!areSharpened && std::ranges::all_of(corners, isAlongFirst)) return std::nullopt;
  Vec sum;
  for (const Corner& corner : corners) {
    const bool isAbove = DotProduct(corner.away, plane.axis) > 0;
    sum += Vec(isAbove ? corner.away : -corner.away);
  }
  Dir along;
  if (corners.size() < 3 || IsZeroLinear(sum.Normalise(along))) return std::nullopt;
  for (int i = 0; i < kEnough; ++i) {
    std::vector<Vec> section;
    for (const auto& [position, away] : corners) {
      Vec corner;
      if (!IntersectLineWithPlane(position, away, middle, along, &corner)) return std::nullopt;
      section.push_back(corner);
    }
    const std::optional<Vec> ofSection = FindMiddleOfPolygon(section, along);
    Vec next;
    if (!ofSection || !IntersectLineWithPlane(*ofSection, along, plane.position, plane.axis, &next))
      return std::nullopt;
    if (IsZeroLinear((next - std::exchange(middle, next)).Length())) return middle;
  }
  return std::nullopt;
}

// On its axis, as far from the plane at one end as from that at the other: so it is also when it leans.
std::optional<Vec> FindMiddleBetweenEnds(int face, Interaction* interaction, const GeometryDefinition& cylinder,
                                         const Vec& middle) {
  BXUtils kernel;
  const Vec place = ProjectPointOnLine(middle, cylinder.position, cylinder.axis);
  std::vector<std::pair<double, double>> ends;  // how far the planes are, and how fast one comes to them along the axis
  for (const int other : FindSides(face, kernel.FaceGetAdjacentFaces(face), interaction)) {
    GeometryDefinition plane;
    if (kernel.EntityGetGeometryDefinition(other, plane) != EntityClass::Plane) continue;
    const double distance = DotProduct(plane.axis, plane.position - place);
    const double speed = DotProduct(plane.axis, cylinder.axis);
    if (!IsZeroAngular(speed)) ends.emplace_back(std::abs(distance), distance < 0 ? -speed : speed);
  }
  if (ends.size() != 2 || IsZeroAngular(ends[0].second - ends[1].second)) return std::nullopt;
  return place + (ends[0].first - ends[1].first) / (ends[0].second - ends[1].second) * Vec(cylinder.axis);
}

// Of a bore from one plane to another, as most are: amid its two rims. None for any other.
std::optional<Vec> FindMiddleOfBore(int face, Interaction* interaction) {
  BXUtils kernel;
  const KernelTags rims = kernel.FaceGetEdges(face);
  if (rims.size() != 2) return std::nullopt;
  Vec sum;
  for (const int rim : rims) {
    GeometryDefinition circle;
    const int end = kernel.EdgeGetOtherFace(face, rim);
    if (!end || kernel.EntityGetGeometryClass(end) != EntityClass::Plane ||
        KnownMiddles::FindSupports(end, interaction) ||
        kernel.EntityGetGeometryDefinition(rim, circle) != EntityClass::Circle) {
      return std::nullopt;
    }
    sum += circle.position;
  }
  return sum / 2;
}

Vec FindMiddle(int entity, Interaction* interaction) {
  BXUtils kernel;
  Vec middle;
  if (kernel.EntityIsEdge(entity)) {
    kernel.EdgeGetMidPosition(entity, middle);
    return middle;
  }
  GeometryDefinition shape;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(entity, shape);
  if (!kernel.EntityIsFace(entity)) return shape.position;
  if (kind == EntityClass::Plane) {
    const Outline outline(entity);
    if (const std::optional<Vec> ofArea = FindMiddleOfArea(entity, outline, shape.axis)) {
      return FindMiddleBetweenSides(entity, outline, interaction, shape, *ofArea).value_or(*ofArea);
    }
  }
  if (kind == EntityClass::Cylinder) {
    if (const std::optional<Vec> ofBore = FindMiddleOfBore(entity, interaction)) return *ofBore;
  }
  middle = FindMiddleOfOutline(entity);
  return kind == EntityClass::Cylinder ? FindMiddleBetweenEnds(entity, interaction, shape, middle).value_or(middle)
                                       : middle;
}

}  // namespace

std::optional<Vec> FindMiddleOfEdges(const std::vector<int>& edges) {
  BXUtils kernel;
  Vec sum;
  double whole = 0;
  for (const int edge : edges) {
    double length = 0;
    if (!kernel.EdgeGetLength(edge, length) || length <= 0) continue;
    sum += length * FindMiddleOfEdge(kernel, edge, length);
    whole += length;
  }
  return whole > 0 ? std::optional(sum / whole) : std::nullopt;
}

KnownMiddles* KnownMiddles::current_ = nullptr;

const KnownMiddles::Supports& KnownMiddles::FindSupports(int neighbour, Interaction* interaction) {
  const auto [known, isNew] = current_->supports_.try_emplace({neighbour, interaction});
  std::vector<std::vector<int>> unders;
  if (isNew && interaction && interaction->FindTerminalUndersOfBlendOrChamfer(neighbour, 3, unders)) {
    known->second.emplace();
    for (const std::vector<int>& side : unders) known->second->insert(side.begin(), side.end());
  }
  return known->second;
}

Vec FindMiddleOfEntity(int entity, Interaction* interaction) {
  const KnownMiddles own;
  const auto [known, isNew] = KnownMiddles::current_->middles_.try_emplace({entity, interaction});
  if (isNew) known->second = FindMiddle(entity, interaction);
  return known->second;
}

}  // namespace VOVERAD019
