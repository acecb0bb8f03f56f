/*
 * Decides whether a single face could be a notch, a round that runs smoothly into one plane, and
 * builds its blend data. GetNotchCandidate is the way in and remembers the answer for a face, a
 * negative one too. After the initial checks, cylinders and tori look for their plane, while a
 * sphere needs two neighbouring notches and so calls GetNotchCandidate again. A candidate is not
 * yet a notch: FindChain, in the same class, decides that from its surroundings.
 */
#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/TangentFaces.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "features/blends/NotchBlendFinder.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

constexpr double kQuarterTurn = std::numbers::pi / 2;
// The small gap above a quarter turn leaves spans that are a quarter within rounding undecided, so
// that they are measured instead.
constexpr double kJustOverQuarterTurn = kQuarterTurn + 1e-5;

void SetNotchOrientation(BXUtils& kernel, BlendDataUnit& notch) {
  const bool isConvex = kernel.TopolGetGeometrySense(notch.blendFace);
  if (kernel.EntityGetGeometryClass(notch.blendFace) == EntityClass::Sphere) {
    notch.convexityType = isConvex ? QOR::BlendConvexityTypeConvex : QOR::BlendConvexityTypeConcave;
  } else {
    notch.convexityType = QOR::BlendConvexityTypeAny;
    // Two orientations are set, one for each side of a blend, although such a notch has one set of
    // live unders.
    notch.orientationTypes.assign(2, isConvex ? QOR::BlendOrientationTypeBehind : QOR::BlendOrientationTypeInFront);
  }
}

// Along its round section. Nothing when the angles leave it open.
std::optional<bool> SpansUpToQuarterTurn(EntityClass surface, double uSpan, double vSpan) {
  const auto isLess = [](double span) { return 0 < span && span < kQuarterTurn; };
  const auto isMore = [](double span) { return span > kJustOverQuarterTurn; };
  if (surface == EntityClass::Sphere) {
    if (isLess(uSpan) && isLess(vSpan)) return true;
    if (isMore(uSpan) && isMore(vSpan)) return false;
    // One short and one long span settle nothing for a sphere, whose parameter directions need not
    // follow the notches beside it.
    return {};
  }
  // The round section runs along u on a cylinder and along v, around the tube, on a torus. A span
  // of 1.2 is below a quarter turn of about 1.571 and passes, 1.8 fails, and a span of exactly a
  // quarter is left open.
  const double span = surface == EntityClass::Cylinder ? uSpan : vSpan;
  if (isLess(span)) return true;
  if (isMore(span)) return false;
  return {};
}

// Where a notch begins, and the directions in which its farthest point is sought: first of all towards its centre.
struct Reach {
  Vec start;
  Dir inwards, second, third;
};

std::optional<Reach> FindReach(BXUtils& kernel, const Vec& centre, const std::vector<int>& unders) {
  Reach reach;
  if (kernel.FaceIsPlanar(unders.front())) {
    kernel.PlaneGetFrame(kernel.EntityGetGeometry(unders.front()), reach.inwards, reach.second, reach.start);
    reach.third = GetNormalDir(reach.inwards, reach.second);
    // The normal of the plane can point either way, so it is turned towards the centre of the
    // round.
    if (DotProduct(centre - reach.start, reach.inwards) < 0) reach.inwards = -reach.inwards;
    return reach;
  }
  if (unders.size() != 2 || !std::ranges::all_of(unders, [&](int face) { return kernel.FaceIsCylindrical(face); })) {
    return {};
  }
  const KernelTags corners = kernel.FacesGetCommonVertices(unders[0], unders[1]);
  // With no common corner, or several, there is no single point from which to measure.
  if (corners.size() != 1) return {};
  GeometryDefinition first, second;
  kernel.EntityGetGeometryDefinition(unders[0], first);
  kernel.EntityGetGeometryDefinition(unders[1], second);
  reach.start = kernel.VertexGetPosition(corners.front());
  reach.inwards = Dir(centre - reach.start);
  reach.second = first.axis;
  reach.third = second.axis;
  return reach;
}

}  // namespace

const BlendDataUnit* NotchBlendFinder::GetNotchCandidate(int face) {
  auto known = candidates_.find(face);
  if (known == candidates_.end()) {
    std::optional<BlendDataUnit> notch;
    if (InitialChecks(face)) {
      notch = kernel_.EntityGetGeometryClass(face) == EntityClass::Sphere ? Sphere(face) : TorusOrCylinder(face);
    }
    // Entered only when it is finished, since Sphere comes back to this method for its neighbours
    // and adds their entries in the meantime.
    known = candidates_.emplace(face, std::move(notch)).first;
  }
  // Points into the remembered entry, so rejecting the face later empties what the caller holds.
  return known->second ? &*known->second : nullptr;
}

// As the wall of a hole.
bool NotchBlendFinder::HasTooFewEdges(int face, EntityClass surface) {
  if (surface == EntityClass::Sphere) return false;
  const std::size_t edges = kernel_.FaceGetEdges(face).size();
  // A cylinder needs four edges or more. A torus may also have exactly two, as a ring that goes
  // all the way round has, but not three.
  return edges < 4 && !(surface == EntityClass::Torus && edges == 2);
}

bool NotchBlendFinder::InitialChecks(int face) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchInitialChecks);
  if (!kernel_.EntityIsFace(face)) return false;
  const EntityClass surface = kernel_.EntityGetGeometryClass(face);
  if ((surface != EntityClass::Cylinder && surface != EntityClass::Sphere && surface != EntityClass::Torus) ||
      HasTooFewEdges(face, surface) || kernel_.FaceHasRedundantEdges(face) ||
      !kernel_.FaceGetEdgesOfType3701(face).empty()) {
    return false;
  }
  {
    // The model is asked about features and offsets only after the geometry has passed.
    const StageTimer featureTimer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchCPFCheck);
    if (BaseOf(interaction_).Model()->EntityHasDependentComplexFeature(face)) return false;
  }
  const StageTimer offsetTimer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchOffsetCheck);
  return !BaseOf(interaction_).Model()->FaceIsInOffset(face);
}

std::optional<BlendDataUnit> NotchBlendFinder::TorusOrCylinder(int face) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchTorusOrCylinder);
  GeometryDefinition round;
  const bool isTorus = kernel_.EntityGetGeometryDefinition(face, round) == EntityClass::Torus;
  const Tags unders = FindValidUnders(face, round);
  if (unders.empty()) return {};
  {
    const StageTimer rangeTimer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchSurfaceRangeCheck);
    if (!SurfaceRangeCheck(face, unders)) return {};
  }
  BlendDataUnit notch;
  notch.blendFace = face;
  notch.isNotch = true;
  // The planes found form a single set of unders, for they all lie in one plane.
  notch.SetNotchBlendLiveUnders({unders});
  notch.parameterType = QOR::BlendParameterTypeFaceOffset;
  // The same radius goes in twice, as the offset on either side.
  notch.parameters.assign(2, isTorus ? round.minorRadius : round.radius);
  SetNotchOrientation(kernel_, notch);
  return notch;
}

// The planes that it runs into smoothly. When these are not one plane, it is no notch.
NotchBlendFinder::Tags NotchBlendFinder::FindValidUnders(int face, const GeometryDefinition& round) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchFindValidUnders);
  const bool isTorus = kernel_.EntityGetGeometryClass(face) == EntityClass::Torus;
  Tags unders;
  Vec commonPosition;
  Dir commonNormal;
  for (const int next : kernel_.FaceGetAdjacentFaceSet(face)) {
    Dir normal;
    Vec position;
    // A torus can run smoothly only into a plane square to its axis, a cylinder only into one
    // along its axis. Neighbours that do not fit are passed over and do not rule the face out.
    if (!kernel_.FaceGetPlaneData(next, normal, &position) ||
        !(isTorus ? AreDirsParallel(normal, round.axis) : AreDirsPerpendicular(normal, round.axis)) ||
        !TangencyCheck(face, next)) {
      continue;
    }
    if (unders.empty()) {
      commonPosition = position;
      commonNormal = normal;
    } else if (!ArePlanesCoincident(position, normal, commonPosition, commonNormal)) {
      // A round that touches two different planes, such as a floor and a wall, lies between them
      // as an ordinary blend does.
      return {};
    }
    unders.push_back(next);
  }
  return unders;
}

// Free-form faces and blends without a simpler shape are taken to be tangent.
bool NotchBlendFinder::TangencyCheck(int first, int second) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchTangencyCheck);
  const auto isFreeForm = [this](int face) {
    const EntityClass surface = kernel_.EntityGetGeometryClass(face);
    return surface == EntityClass::BlendSurface || surface == EntityClass::Bsurface;
  };
  return isFreeForm(first) || isFreeForm(second) || AreFacesTangentAtEdge(kernel_, first, second);
}

// A notch turns away from its unders by a quarter at the most, as a blend between two upright faces does.
bool NotchBlendFinder::SurfaceRangeCheck(int face, const Tags& unders) {
  GeometryDefinition round;
  const EntityClass surface = kernel_.EntityGetGeometryDefinition(face, round);
  double uSpan = 0, vSpan = 0;
  kernel_.FaceGetUVSpans(face, uSpan, vSpan);
  // The spans decide where they can; the farthest point is sought only when they leave the
  // question open.
  if (const auto answer = SpansUpToQuarterTurn(surface, uSpan, vSpan)) return *answer;

  const std::optional<Reach> reach = FindReach(kernel_, round.position, unders);
  Vec farthest;
  // When the farthest point cannot be found, the face counts as turning too far.
  if (!reach || !kernel_.FaceFindExtreme(face, reach->inwards, reach->second, reach->third, farthest)) return false;
  const double radius = surface == EntityClass::Torus ? round.minorRadius : round.radius;
  // A quarter turn rises from the plane by just the radius. With a radius of 2, a farthest point
  // at height 2 passes and one at 2.5 does not.
  return !IsLessLinear(radius, DistancePointToPlane(farthest, reach->start, reach->inwards));
}

// The corner where two notches meet above the plane that both run into: it touches that plane in one point.
std::optional<BlendDataUnit> NotchBlendFinder::Sphere(int face) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchSphere);
  GeometryDefinition ball;
  kernel_.EntityGetGeometryDefinition(face, ball);
  Tags unders;
  int planes = 0;
  for (const int plane : kernel_.FaceGetAdjacentFacesKernel(face, false)) {
    Dir normal;
    Vec position;
    if (!kernel_.FaceGetPlaneData(plane, normal, &position) ||
        !IsPointAtDistanceFromPlane(ball.position, ball.radius, position, normal)) {
      continue;
    }
    // The two notches have to lie between the sphere and the plane, each tangent to the sphere and
    // resting on that very plane.
    const Tags between = kernel_.FacesGetCommonNeighbours({face, plane});
    const bool areNotches = std::ranges::all_of(between, [&](int next) {
      const BlendDataUnit* const notch = TangencyCheck(face, next) ? GetNotchCandidate(next) : nullptr;
      return notch && std::ranges::count(notch->GetNotchBlendLiveUnderFaces(), plane) > 0;
    });
    // The count is needed as well, because the test above is true for an empty list.
    if (between.size() != 2 || !areNotches) continue;
    unders = between;
    ++planes;
  }
  // With two such planes it would be open which one the corner belongs to.
  if (planes != 1 || !SurfaceRangeCheck(face, unders)) return {};
  // Sorting makes the order of the sides independent of the order in which the kernel lists the
  // faces.
  std::ranges::sort(unders, EntityLessThanById());
  BlendDataUnit notch;
  notch.blendFace = face;
  notch.isNotch = true;
  // Here the unders are the two notches and not the plane, each a side of its own. The chain
  // search relies on this to step from a corner to its neighbours.
  notch.SetNotchBlendLiveUnders({{unders[0]}, {unders[1]}});
  notch.parameterType = QOR::BlendParameterTypeNone;
  SetNotchOrientation(kernel_, notch);
  return notch;
}

}  // namespace VOVERAD019
