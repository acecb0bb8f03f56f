/*
 * Recognises blend arcs in wires and packs them into the records that face blends use.
 * EdgeIsBlendArc decides on a single edge, from topology through contact geometry to tangency at
 * both ends; IsBlendSharp and EdgeIdentifyBlends both rest on it. The latter collects BlendArc
 * values first and only then allocates kernel memory, so the result is handed over whole or not at
 * all.
 */
#include <algorithm>
#include <cmath>
#include <new>
#include <numbers>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "adaptors/toolkit/WireJoints.h"
#include "geometry/GeometryUtils.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"

// Blends of wire bodies. The toolkit knows those of faces only; here arcs that run smoothly into two other edges are
// found, and answered in the toolkit's own form.
namespace VOVERAD019 {

namespace {

constexpr double kSharpnessTolerance = 5e-6;
// Turns a length tolerance into an angle: 5e-6 becomes 5e-9 radians.
constexpr double kAngularPerLinear = 0.001;

// An accepted arc has two neighbours, in the order of its vertices.
struct BlendArc {
  KernelTag edge = 0;
  KernelTags neighbours;
  double radius = 0;
};

// The radius that decides how closely an arc and its neighbour must be tangent; nothing when their curves cannot touch
// smoothly.
std::optional<double> RadiusOfContact(const GeometryDefinition& arc, KernelTag neighbour, double tolerance) {
  const double angular = tolerance * kAngularPerLinear;
  const auto isZero = [&](double length) { return std::abs(length) <= tolerance; };
  BXUtils bx;
  GeometryDefinition other;
  switch (bx.EntityGetGeometryDefinition(neighbour, other)) {
    case EntityClass::Line:
      // The line must pass the centre at the distance of the radius and run square to the arc's
      // axis. Whether they touch at the shared vertex is tested later by the caller.
      if (!isZero(DistancePointToLine(arc.position, other.position, other.axis) - arc.radius)) return {};
      if (!AreDirsPerpendicularWithinTolerance(arc.axis, other.axis, angular)) return {};
      return arc.radius;
    case EntityClass::Circle: {
      if (IsZeroLinear(other.radius)) return {};
      // Circles touch from outside when their centres are the sum of the radii apart, from inside
      // at the difference: 8 or 2 for radii 5 and 3. A continuation of the same circle would pass
      // as the inside case with 0, so it is excluded by name.
      const double apart = DistanceBetweenPoints(arc.position, other.position);
      const double inside = std::abs(arc.radius - other.radius);
      const bool isSameCircle = isZero(apart) && isZero(inside);
      if (isSameCircle || !(isZero(apart - arc.radius - other.radius) || isZero(apart - inside))) return {};
      if (!AreDirsParallelWithinTolerance(arc.axis, other.axis, angular)) return {};
      // The smaller radius gives the wider angular tolerance in EdgeIsBlendArc.
      return std::min(arc.radius, other.radius);
    }
    default: {
      Vec position;
      Dir normal;
      // Other curves qualify only if they are planar and lie in the arc's own plane.
      if (!bx.EdgeIsPlanar(neighbour, &position, &normal)) return {};
      if (!isZero(DistancePointToPlane(arc.position, position, normal))) return {};
      if (!AreDirsParallelWithinTolerance(arc.axis, normal, angular)) return {};
      return arc.radius;
    }
  }
}

// Shorter than half a circle.
bool IsShortArc(KernelTag edge, double tolerance) {
  BXUtils bx;
  Interval interval;
  return bx.TopolGetGeometryClass(edge) == EntityClass::Circle && !bx.EdgeGetZeroLengthPoint(edge) &&
         bx.EdgeGetInterval(edge, interval) &&
         interval.high - interval.low <= std::numbers::pi - tolerance * kAngularPerLinear;
}

// AllocateInKernel is used because the arrays end up with the caller as kernel memory.
void FillWith(KernelTag entity, BX_ENTITY_array_s& list) {
  list.array = AllocateInKernel<int>(1);
  list.array[0] = entity;
  list.count = 1;
}

// Unders and orientations run in parallel, one entry per neighbour. A round section has the same
// offset on both sides, so radius 3 is stored as 3, 3. Orientation and convexity are fixed values,
// not measured.
void Fill(const BlendArc& arc, KYM_blend_data_s& data) {
  const int sides = Count(arc.neighbours);
  data.unders = AllocateInKernel<BX_ENTITY_array_s>(sides);
  data.underCount = sides;
  for (int i = 0; i < sides; ++i) FillWith(arc.neighbours[i], data.unders[i]);
  data.orientations = AllocateInKernel<int>(sides);
  std::fill_n(data.orientations, sides, KYM::BlendSide::InFront);
  data.parameterType = KYM::BlendParameters::FaceOffsets;
  data.parameters = AllocateInKernel<double>(2);
  data.parameterCount = 2;
  std::fill_n(data.parameters, 2, arc.radius);
  data.crossSection = KYM::CrossSection::Round;
  data.convexity = KYM::Convexity::Concave;
}

// Each arc becomes a chain of one edge, and record i describes chain i. No arcs leave the result
// as it came.
void Fill(const std::vector<BlendArc>& arcs, bool recordsWanted, KYM_FACE_identify_blends_r_s& result) {
  const int count = Count(arcs);
  if (count == 0) return;
  result.chains = AllocateInKernel<BX_ENTITY_array_s>(count);
  result.count = count;
  for (int i = 0; i < count; ++i) FillWith(arcs[i].edge, result.chains[i]);
  if (!recordsWanted) return;
  result.records = AllocateInKernel<KYM_blend_data_array_s>(count);
  for (int i = 0; i < count; ++i) {
    result.records[i].records = AllocateInKernel<KYM_blend_data_s>(1);
    result.records[i].count = 1;
    Fill(arcs[i], result.records[i].records[0]);
  }
}

}  // namespace

bool KYMUtils::EdgeIsBlendArc(KernelTag edge, double tolerance, KernelTags& neighbours, double& radius, bool* isSharp) {
  // Set before the first test so that every refusal reports not sharp. Neighbours and radius, in
  // contrast, are written on success only.
  if (isSharp) *isSharp = false;
  BXUtils bx;
  if (!bx.EntityIsEdge(edge) || !bx.EdgeGetFaces(edge).empty()) return false;
  const KernelTags vertices = bx.EdgeGetVertices(edge);
  if (vertices.size() != 2 || !IsShortArc(edge, tolerance)) return false;

  GeometryDefinition arc;
  bx.EntityGetGeometryDefinition(edge, arc);
  KernelTags found;
  bool isAnySharp = false;
  for (const KernelTag vertex : vertices) {
    KernelTags others = bx.VertexGetOtherEdges(edge, vertex);
    std::erase_if(others, [vertex](KernelTag other) { return IsRib(other, vertex); });
    // Apart from ribs, exactly one other edge may meet each end. At the second vertex, found holds
    // the first neighbour, so the comparison refuses an edge that joins both ends of the arc.
    if (others.size() != 1 || found == others || !bx.EdgeGetFaces(others.front()).empty()) return false;
    const KernelTag neighbour = others.front();
    const std::optional<double> contact = RadiusOfContact(arc, neighbour, tolerance);
    if (!contact) return false;
    // The allowed angle shrinks as the radius grows: a tolerance of 1e-5 gives 0.001 at radius
    // 0.01 and 0.0001 at radius 0.1.
    const double angular = tolerance / *contact;
    if (!bx.EdgesAreTangentAtVertex(vertex, edge, neighbour, angular, false)) return false;
    // Tangent, but turning back.
    isAnySharp |= !bx.EdgesAreTangentAtVertex(vertex, edge, neighbour, angular, true);
    found.push_back(neighbour);
  }
  if (FindRoundEnd(edge)) return false;
  neighbours = std::move(found);
  radius = arc.radius;
  if (isSharp) *isSharp = isAnySharp;
  return true;
}

// False also for an edge that is no blend arc at all.
bool KYMUtils::IsBlendSharp(KernelTag edge) {
  KernelTags neighbours;
  double radius = 0;
  bool isSharp = false;
  return EdgeIsBlendArc(edge, kSharpnessTolerance, neighbours, radius, &isSharp) && isSharp;
}

int KYMUtils::EdgeIdentifyBlends(const KernelTags& edges, int question, const KYM_FACE_identify_blends_o_s* options,
                                 KYM_FACE_identify_blends_r_s* result) {
  const KYM_FACE_identify_blends_o_s used = options ? *options : KYM_FACE_identify_blends_o_s();
  KernelTagSet met(edges.begin(), edges.end());
  // Edges 4, 7, 4 make a set of two against a list of three, which reveals the repetition.
  if (met.size() != edges.size()) return KYM::Error::GivenTwice;
  KernelTags candidates = edges;
  // Here the neighbours of the given edges are examined, not the edges themselves. As met already
  // holds the given ones, they are kept out, and a neighbour shared by two edges is taken once.
  if (question == KYM::Identify::DependentOfEach) {
    candidates.clear();
    for (const KernelTag edge : edges) {
      for (const KernelTag next : BXUtils().EdgeGetAdjacentEdges(edge)) {
        if (met.insert(next).second) candidates.push_back(next);
      }
    }
  }
  std::vector<BlendArc> arcs;
  for (const KernelTag edge : candidates) {
    BlendArc arc{edge, {}, 0};
    if (EdgeIsBlendArc(edge, used.tolerance, arc.neighbours, arc.radius)) arcs.push_back(std::move(arc));
  }
  // A null result is accepted: the edges are checked, but nothing is handed out.
  if (!result) return KYM::Error::Ok;

  // Holds the arrays while they are built. If memory runs out the caller's result stays untouched;
  // on success the content is exchanged for an empty record, so the caller becomes the sole owner.
  KYMIdentifyBlendsResults made;
  try {
    Fill(arcs, used.recordsWanted == 1, made.held);
  } catch (const std::bad_alloc&) {
    return BX::Error::NoMemory;
  }
  *result = std::exchange(made.held, {});
  return KYM::Error::Ok;
}

}  // namespace VOVERAD019
