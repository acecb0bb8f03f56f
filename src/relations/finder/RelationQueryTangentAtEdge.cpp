/*
 * Decides whether two neighbours run smoothly into each other. The shapes are tested first, by
 * arithmetic where it is enough and otherwise by the tangent query; the result carries a radius.
 * That radius then sets the tolerance with which the kernel checks the common edge of two faces or
 * the common vertex of two edges. Both stages must agree. Shapes that are undecided end as a no,
 * while shapes that are not handled give no value.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationQuery.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// An ellipse counts as free too: TestCurves has formulas only for lines and circles and asks the
// kernel about the rest.
bool IsFreeCurve(const GeometryData& data) {
  const DimSysGType kind = data.GetEffectiveKind();
  return kind == DimSysGTypeSplineCurve || kind == DimSysGTypeEllipse || kind == DimSysGTypeConic ||
         kind == DimSysGTypeOffsetCurve;
}

bool IsOnAxisOf(const GeometryData& data, const GeometryData& axis) {
  return IsPointOnLine(data.GetPosition(), axis.GetPosition(), axis.GetDirection());
}

// From the axis of a cone to the edge: there the surface is as curved as a circle of this radius.
double GetMeanDistanceToAxis(const std::vector<Vec>& positions, const GeometryData& cone) {
  double sum = 0;
  for (const Vec& position : positions) sum += DistancePointToLine(position, cone.GetPosition(), cone.GetDirection());
  // Distances of 2 and 4 give 3. Without positions the result is 0, which avoids a division by
  // zero.
  return positions.empty() ? 0 : sum / static_cast<double>(positions.size());
}

bool IsLineOrCircle(int edge) {
  const EntityClass curve = BXUtils().EntityGetGeometryClass(edge);
  return curve == EntityClass::Line || curve == EntityClass::Circle;
}

}  // namespace

// The shapes. Of two different kinds the first one here is the one that stands first in DimSysGType.

std::optional<RelationQuery::Contact> RelationQuery::DoTangentAtEdgeGeometricTests(const GeometryData& first,
                                                                                   const GeometryData& second,
                                                                                   int vertex) {
  // Ordering the pair means that each combination is written once: a cone and a plane arrive in
  // TestPlane as plane and cone. The vertex matters to curves alone, and faces pass 0.
  const bool areSwapped = second.GetEffectiveKind() < first.GetEffectiveKind();
  const GeometryData& a = areSwapped ? second : first;
  const GeometryData& b = areSwapped ? first : second;
  switch (a.GetEffectiveKind()) {
    case DimSysGTypePlane:
      return TestPlane(a, b);
    case DimSysGTypeCylinder:
      return TestCylinder(a, b);
    case DimSysGTypeSphere:
      return TestSphere(a, b);
    case DimSysGTypeTorus:
      return TestTorus(a, b);
    case DimSysGTypeCone:
      return b.GetEffectiveKind() == DimSysGTypeCone ? AskTangencyOfCone(a, b) : std::nullopt;
    default:
      return TestCurves(a, b, vertex);
  }
}

std::optional<RelationQuery::Contact> RelationQuery::AskTangency(const GeometryData& a, const GeometryData& b,
                                                                 double size) {
  const Answer answer = DoTangentIsSatisfiedQuery(a, b);
  // A question the solver cannot decide becomes a shape that is not handled, not an undecided
  // contact.
  if (!answer) return {};
  return Contact{*answer ? TAEGeomResult::Tangent : TAEGeomResult::NotTangent, size};
}

std::optional<RelationQuery::Contact> RelationQuery::AskTangencyOfCone(const GeometryData& a, const GeometryData& b) {
  // The size stays 0 because a cone has no single radius. The flag makes
  // HasSmoothLinearOrCircularEdge measure it at the edge instead.
  std::optional<Contact> contact = AskTangency(a, b, 0);
  if (contact) contact->isOfCone = true;
  return contact;
}

std::optional<RelationQuery::Contact> RelationQuery::TestCurves(const GeometryData& a, const GeometryData& b,
                                                                int vertex) {
  const DimSysGType kind = a.GetEffectiveKind();
  if (kind != DimSysGTypeLine && kind != DimSysGTypeCircle && !IsFreeCurve(a)) return {};
  if (IsFreeCurve(b)) {
    const int first = a.GetRefDefPair().entity;
    const int second = b.GetRefDefPair().entity;
    // The kernel is asked about free curves only in a profile or sketch; elsewhere they count as
    // not handled.
    if (!interaction_->IsProfileOrSketchEntity(first) || !interaction_->IsProfileOrSketchEntity(second)) return {};
    BXUtils kernel;
    Contact contact;
    // The kernel judges at the common vertex and also fills in the size used for the later check
    // of the edges.
    const bool areTangent =
        kernel.CurvesAreTangentAtPosition({kernel.EntityGetGeometry(first), kernel.EntityGetGeometry(second)},
                                          kernel.VertexGetPosition(vertex), nullptr, &contact.size);
    contact.result = areTangent ? TAEGeomResult::Tangent : TAEGeomResult::NotTangent;
    return contact;
  }
  // Two lines end here without a value.
  if (b.GetEffectiveKind() != DimSysGTypeCircle) return {};

  const Vec between = b.GetPosition() - a.GetPosition();
  if (kind == DimSysGTypeLine) {
    // Measured across both the line and the axis of the circle, so a height above its plane does
    // not show. For a line along x at y = 5 and a circle of radius 5 about the z axis the distance
    // is 5, and the solver is asked, which sees the height too.
    const double distance = std::abs(DotProduct(between, GetNormalDir(a.GetDirection(), b.GetDirection())));
    if (!IsEqualLinear(distance, b.GetRadius())) return Contact{TAEGeomResult::NotTangent};
    return AskTangency(a, b, b.GetRadius());
  }
  const double distance = between.Length();
  // Circles of radii 5 and 3 touch from outside with centres 8 apart and from inside with centres
  // 2 apart.
  const bool canTouch = IsEqualLinear(distance, a.GetRadius() + b.GetRadius()) ||
                        IsEqualLinear(distance, std::abs(a.GetRadius() - b.GetRadius()));
  if (!AreGeometriesCoplanar(a, b) || !canTouch) return Contact();
  return AskTangency(a, b, std::min(a.GetRadius(), b.GetRadius()));
}

std::optional<RelationQuery::Contact> RelationQuery::TestPlane(const GeometryData& plane, const GeometryData& b) {
  switch (b.GetEffectiveKind()) {
    case DimSysGTypeCylinder:
      // A plane touches a cylinder along a line only if the axis runs parallel to it, that is,
      // across the plane's normal.
      if (!AreDirectionsPerpendicular(plane, b)) return Contact{TAEGeomResult::NotTangent};
      return AskTangency(plane, b, b.GetRadius());
    case DimSysGTypeSphere:
      // A plane touches a sphere in a single point, which makes no smooth edge.
      return Contact();
    case DimSysGTypeTorus: {
      // A torus rests on a plane along a whole circle when its axis is normal to the plane and its
      // centre is one minor radius away, for example 2 for a tube of radius 2.
      const double height = DistancePointToPlane(b.GetPosition(), plane.GetPosition(), plane.GetDirection());
      if (!AreDirectionsParallel(plane, b) || !IsEqualLinear(height, b.GetMinorRadius())) return Contact();
      return Contact{TAEGeomResult::Tangent, b.GetMinorRadius()};
    }
    case DimSysGTypeCone:
      return AskTangencyOfCone(plane, b);
    default:
      return {};
  }
}

std::optional<RelationQuery::Contact> RelationQuery::TestCylinder(const GeometryData& cylinder, const GeometryData& b) {
  const double radius = cylinder.GetRadius();
  switch (b.GetEffectiveKind()) {
    case DimSysGTypeCylinder:
      if (!AreDirectionsParallel(cylinder, b)) return Contact();
      return AskTangency(cylinder, b, std::min(radius, b.GetRadius()));
    case DimSysGTypeSphere:
      // A round cap: with equal radii and the centre on the axis, the two meet smoothly along a
      // great circle.
      if (!IsEqualLinear(radius, b.GetRadius()) || !IsOnAxisOf(b, cylinder)) return Contact();
      return Contact{TAEGeomResult::Tangent, radius};
    case DimSysGTypeTorus: {
      const double major = b.GetRadius();
      const double minor = b.GetMinorRadius();
      if (!AreDirectionsParallel(cylinder, b)) {
        // It goes on where the tube ends.
        const bool isEndOfTube =
            IsEqualLinear(radius, minor) && IsLineTangentToCircle(cylinder.GetPosition(), cylinder.GetDirection(),
                                                                  b.GetPosition(), b.GetDirection(), std::abs(major));
        return isEndOfTube ? Contact{TAEGeomResult::Tangent, std::abs(major)} : Contact();
      }
      // A coaxial cylinder touches the torus along its outermost or innermost circle. With major
      // 10 and minor 2, radii 12 and 8 both give a gap of 2. With major 2 and minor 5 only radius
      // 7 gives 5; with major -2 it is radius 3, as 3 + 2 = 5.
      const double gap = major >= minor ? std::abs(radius - major) : radius - major;
      if (!AreAxesCoincident(cylinder, b) || !IsEqualLinear(gap, minor)) return Contact();
      return Contact{TAEGeomResult::Tangent, minor};
    }
    case DimSysGTypeCone:
      return AskTangencyOfCone(cylinder, b);
    default:
      return {};
  }
}

std::optional<RelationQuery::Contact> RelationQuery::TestSphere(const GeometryData& sphere, const GeometryData& b) {
  const double radius = sphere.GetRadius();
  switch (b.GetEffectiveKind()) {
    case DimSysGTypeSphere:
      // Two different spheres can touch in one point at most, so their shapes offer no smooth
      // edge.
      return Contact();
    case DimSysGTypeTorus: {
      const double major = std::abs(b.GetRadius());
      // The sphere closes the end of the tube: it is as thick as the tube and its centre lies on
      // the centre circle, in the plane of the torus and at the major radius from its centre.
      const bool fillsTube = IsEqualLinear(radius, b.GetMinorRadius()) &&
                             IsPointOnPlane(sphere.GetPosition(), b.GetPosition(), b.GetDirection()) &&
                             IsEqualLinear((sphere.GetPosition() - b.GetPosition()).Length(), major);
      if (fillsTube) return Contact{TAEGeomResult::Tangent, std::min(radius, major)};
      // Otherwise they can touch along a circle only if the sphere is centred on the axis of the
      // torus. Whether they do is left to the solver.
      if (!IsOnAxisOf(sphere, b)) return Contact();
      return AskTangency(sphere, b, std::min(radius, b.GetMinorRadius()));
    }
    case DimSysGTypeCone:
      if (!IsOnAxisOf(sphere, b)) return Contact();
      return AskTangency(sphere, b, radius);
    default:
      return {};
  }
}

std::optional<RelationQuery::Contact> RelationQuery::TestTorus(const GeometryData& torus, const GeometryData& b) {
  const DimSysGType kind = b.GetEffectiveKind();
  // Planes, cylinders and spheres never come here as the second shape, since the ordered pair puts
  // them first.
  if (kind != DimSysGTypeTorus && kind != DimSysGTypeCone) return {};
  const bool isCoaxial = AreAxesCoincident(torus, b);
  // The tube's radius is used as the size even with a cone, so the cone's radius at the edge is
  // not measured for this pair.
  if (kind == DimSysGTypeCone) return isCoaxial ? AskTangency(torus, b, torus.GetMinorRadius()) : Contact();
  if (isCoaxial) return AskTangency(torus, b, std::min(torus.GetMinorRadius(), b.GetMinorRadius()));
  // Off a common axis the tubes can only continue each other, and for that they must be equally
  // thick.
  if (!IsEqualLinear(torus.GetMinorRadius(), b.GetMinorRadius())) return Contact();
  // One tube goes on where the other ends when their centre circles touch.
  const Answer answer = DoSolverTangentTest(torus, b, nullptr, DimSysDimensionToCentreCircle);
  if (!answer) return {};
  if (!*answer) return Contact();
  return Contact{TAEGeomResult::Tangent, std::min(std::abs(torus.GetRadius()), std::abs(b.GetRadius()))};
}

// The edge or vertex that they have in common.

double RelationQuery::ComputeSmoothConeEdgeTolerance(const GeometryData& first, const GeometryData& second, int edge) {
  const std::vector<Vec> positions = BXUtils().EdgeGetVertexPositions(edge);
  double radius = 0;
  for (const GeometryData* const data : {&first, &second}) {
    if (data->GetType() != QOR::GeometricFindGeometryTypeCone) continue;
    // The edge is read where its part has it.
    const double own = GetMeanDistanceToAxis(positions, GeometryData({data->GetRefDefPair().entity, nullptr}));
    // Zero means that no cone has been measured yet. For two cones the smaller radius counts, so 6
    // and 4 give 4.
    radius = radius == 0 ? own : std::min(radius, own);
  }
  return BXUtils::AngularToleranceForDistance(radius);
}

bool RelationQuery::HasSmoothLinearOrCircularEdge(const GeometryData& first, const GeometryData& second,
                                                  const Contact& contact, const std::vector<int>& edges) {
  // One smooth edge is enough, and edges on other curves than lines and circles are passed over.
  // If there are only such edges, the answer is false.
  return std::ranges::any_of(edges, [&](int edge) {
    return IsLineOrCircle(edge) &&
           BXUtils().EdgeIsSmooth(edge, contact.isOfCone ? ComputeSmoothConeEdgeTolerance(first, second, edge)
                                                         : BXUtils::AngularToleranceForDistance(contact.size));
  });
}

RelationQuery::Answer RelationQuery::DoTangentAtEdgeIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second,
                                                                     const std::vector<int>& commonEntities,
                                                                     std::vector<int>* tangentVertices) {
  const GeometryData a(first), b(second);
  BXUtils kernel;
  if (kernel.EntityIsFace(first.entity) && kernel.EntityIsFace(second.entity)) {
    const std::optional<Contact> contact = DoTangentAtEdgeGeometricTests(a, b, 0);
    if (!contact) return {};
    // Undecided shapes are refused here together with those that are not tangent.
    if (contact->result != TAEGeomResult::Tangent) return false;
    if (!commonEntities.empty()) return HasSmoothLinearOrCircularEdge(a, b, *contact, commonEntities);
    // Without a common edge there is nothing to check for smoothness. Only the pairs accepted by
    // this test are still asked whether they touch at all; others are not tangent.
    return interaction_->AreFacesNotchBlendAndConstructionUnder(first.entity, second.entity)
               ? DoTangentIsSatisfiedQuery(a, b)
               : false;
  }

  // Stays without a value until the shapes can be judged at some vertex, so an empty list of
  // common entities gives no value.
  Answer answer;
  for (const int vertex : commonEntities) {
    const std::optional<Contact> contact = DoTangentAtEdgeGeometricTests(a, b, vertex);
    // A vertex where the shapes are not handled leaves the answer as it stands.
    if (!contact) continue;
    const bool areTangent =
        contact->result == TAEGeomResult::Tangent &&
        kernel.EdgesAreTangentAtVertex(vertex, first.entity, second.entity, kernel::SmoothOver(contact->size), false);
    // Once true it stays true: false at one vertex and true at the next makes true, in either
    // order.
    answer = answer == true || areTangent;
    if (!areTangent) continue;
    // Without a list the first tangent vertex settles the answer. With one, the remaining vertices
    // are tested as well, and the finds are appended to what the list already holds.
    if (!tangentVertices) break;
    tangentVertices->push_back(vertex);
  }
  return answer;
}

}  // namespace VOVERAD019
