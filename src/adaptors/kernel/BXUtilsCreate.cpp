/*
 * Makes new kernel geometry from positions, directions and radii and, where a body is given, hands
 * it over to that body; a result of 0 means that nothing was made. Most calls run through Create,
 * which switches partition, calls the kernel and attaches the result. Shapes the kernel cannot
 * hold as asked go through CreateInBody first, which sees to a body, and then get a label in the
 * AttdefCache. GeometryCreate picks the creating call by entity class, and TemporaryKernelEntity
 * uses it for geometry that lives as long as a C++ object.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/ConicDef.h"
#include "geometry/EllipseDefinition.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

KernelTag PartitionOf(const QORBody* body) { return body && body->IsNotNull() ? body->GetPartition() : 0; }

// Geometry that its body cannot take does not survive.
KernelTag AttachTo(const QORBody* body, KernelTag geometry) {
  // Without a body to go to, the geometry is returned as it is. A caller therefore sees 0 both
  // when the kernel made nothing and when the body refused the geometry.
  if (geometry == 0 || !body || !body->IsNotNull() || body->AddGeometry(geometry)) return geometry;
  BXUtils().EntityDelete(geometry);
  return 0;
}

// Success is judged by the tag, which starts at 0, and not by the code that create returns.
template <class Definition>
KernelTag Create(int (*create)(const Definition*, int*), const Definition& definition, const QORBody* body) {
  // The switch has to come before create, since new geometry lands in the current partition, and
  // geometry from another partition could not join the body.
  const CurrentPartitionSwitch partition(PartitionOf(body));
  KernelTag geometry = 0;
  create(&definition, &geometry);
  return AttachTo(body, geometry);
}

QORBody MakeHolder(const Vec& position) { return QORBody::CreateMinimumBodyFromPoint(BXUtils().PointCreate(position)); }

// A labelled shape always lies in a body; without one it gets a body of its own.
template <class Make>
KernelTag CreateInBody(const QORBody* body, const Vec& position, const Make& make) {
  // A given body goes straight to make, which also stops a nested call from making a second
  // holder: the lambdas below pass their holder on as body.
  if (body && body->IsNotNull()) return make(body);
  const QORBody holder = MakeHolder(position);
  const KernelTag shape = make(&holder);
  // When make fails, the holder contains nothing but its point and would stay behind as a stray
  // body.
  if (!shape) BXUtils().EntityDelete(holder.tag());
  return shape;
}

// A given direction is passed on unchanged; it is not made perpendicular to the axis here.
Dir RefDirection(const Dir* given, const Dir& axis) { return given ? *given : GetPerpendicularDir(axis); }

// The surface of a face, whose sense is then read as well; any other tag stands for itself.
KernelTag SourceSurface(BXUtils& bx, KernelTag source, bool& sense) {
  // For a tag that is not a face, sense is left as the caller set it, so callers need to
  // initialise it.
  return bx.EntityIsFace(source) ? bx.TopolGetOrientedGeometry(source, sense) : source;
}

// Moved where a transform is given, and put into the body as well as it goes.
template <class Definition>
KernelTag CreateLike(BXUtils& bx, KernelTag source, int (*create)(const Definition*, int*),
                     const Definition& definition, KernelTag transf, const QORBody* body) {
  // The new geometry joins the partition of its source, whereas Create follows the body.
  const CurrentPartitionSwitch partition(bx.EntityGetPartition(source));
  KernelTag geometry = 0;
  create(&definition, &geometry);
  if (geometry == 0) return 0;
  // A copy that could not be moved would lie in the wrong place, so it is deleted and the call
  // fails.
  if (transf && !bx.GeometryTransform(geometry, transf)) {
    bx.EntityDelete(geometry);
    return 0;
  }
  // Unlike in AttachTo, geometry that the body refuses is kept and returned.
  if (body && body->IsNotNull()) body->AddGeometry(geometry);
  return geometry;
}

}  // namespace

KernelTag BXUtils::PointCreate(const Vec& position, const QORBody* body) {
  return Create(BX_POINT_create, {FromVec(position)}, body);
}

KernelTag BXUtils::LineCreate(const Vec& position, const Dir& direction, const QORBody* body) {
  return Create(BX_LINE_create, {FromVec(position), FromVec(direction)}, body);
}

KernelTag BXUtils::PlaneCreate(const Vec& position, const Dir& normal, const Dir* refDirection, const QORBody* body) {
  return Create(BX_PLANE_create, {ToBasis(position, normal, RefDirection(refDirection, normal))}, body);
}

KernelTag BXUtils::CylinderCreate(const Vec& position, const Dir& axis, double radius, const Dir* refDirection,
                                  const QORBody* body) {
  return Create(BX_CYL_create, {ToBasis(position, axis, RefDirection(refDirection, axis)), radius}, body);
}

KernelTag BXUtils::SphereCreate(const Vec& centre, double radius, const Dir* axis, const Dir* refDirection,
                                const QORBody* body) {
  // With neither direction given, the sphere stands on the global z and x axes. An axis alone gets
  // a perpendicular x; a reference direction alone is kept as x and gets a perpendicular z.
  Dir z = GetZAxisDir();
  Dir x = GetXAxisDir();
  if (axis) {
    z = *axis;
    x = RefDirection(refDirection, z);
  } else if (refDirection) {
    z = GetPerpendicularDir(*refDirection);
    x = *refDirection;
  }
  return Create(BX_SPHERE_create, {ToBasis(centre, z, x), radius}, body);
}

KernelTag BXUtils::CircleCreate(const Vec& centre, const Dir& axis, double radius, const Dir* refDirection,
                                const QORBody* body) {
  // Settled once here, so that the nested call below builds its circle on the same x direction.
  const Dir x = RefDirection(refDirection, axis);
  if (!IsZeroLinear(radius)) return Create(BX_CIRCLE_create, {ToBasis(centre, axis, x), radius}, body);

  const KernelTag circle = CreateInBody(body, centre, [&](const QORBody* holder) {
    return CircleCreate(centre, axis, AttdefCache::kZeroRadiusInKernel, &x, holder);
  });
  if (circle) GetAttdefCache().CircleSetLabelledData(circle, radius);
  return circle;
}

KernelTag BXUtils::EllipseCreate(const Vec& centre, const Dir& axis, const Dir& refDirection, double firstRadius,
                                 double secondRadius, const QORBody* body) {
  // NaN compares false with everything, so without this check the swapping call below could go on
  // swapping for ever.
  if (!std::isfinite(firstRadius) || !std::isfinite(secondRadius)) return 0;
  const bool isRound = IsEqualLinear(firstRadius, secondRadius);
  // With the larger radius first the kernel takes the ellipse as it is, and no label is needed.
  if (!isRound && firstRadius > secondRadius) {
    return Create(BX_ELLIPSE_create, {ToBasis(centre, axis, refDirection), firstRadius, secondRadius}, body);
  }
  // The kernel holds round ones as circles and wants the larger radius first.
  const KernelTag ellipse = CreateInBody(body, centre, [&](const QORBody* holder) {
    // Two zero radii count as round too: CircleCreate then sets its own label for the zero radius
    // before the ellipse label is added.
    if (isRound) return CircleCreate(centre, axis, firstRadius, &refDirection, holder);
    // Turning the reference direction by a quarter keeps the shape. With axis z, reference x and
    // radii 2 and 5, the nested call gets reference y and radii 5 and 2, so 5 still lies along y.
    // It now takes the direct path above.
    return EllipseCreate(centre, axis, Dir(CrossProduct(axis, refDirection)), secondRadius, firstRadius, holder);
  });
  if (ellipse) GetAttdefCache().EllipseSetLabelledData(ellipse);
  return ellipse;
}

KernelTag BXUtils::EllipseCreateFromDefinition(const EllipseDefinition& definition, const QORBody* body) {
  return EllipseCreate(definition.centre, definition.axis, definition.refDirection, definition.firstRadius,
                       definition.secondRadius, body);
}

KernelTag BXUtils::ConicCreate(const ConicDef& conic, const QORBody* body) {
  const std::vector<Vec>& points = conic.GetPoints();
  // The three points are the start, the control point and the end; further points are not used.
  if (points.size() < 3) return 0;

  // A rational quadratic: the weight of the middle point makes the arc elliptic, parabolic or hyperbolic.
  const double rho = conic.GetRho();
  // A rho of 0.5 gives weight 1, a parabola; 0.25 gives 1/3, an ellipse; 0.75 gives 3, a
  // hyperbola. The value must not reach 1, where the divisor is zero.
  const double weight = rho / (1 - rho);
  std::vector<double> vertices;
  for (int i = 0; i < 3; ++i) {
    const double w = i == 1 ? weight : 1;
    // Rational vertices carry their coordinates already multiplied by the weight: (2, 0, 0) with
    // weight 3 is stored as 6, 0, 0, 3.
    const Vec p = points[i] * w;
    vertices.insert(vertices.end(), {p.x, p.y, p.z, w});
  }
  // Threefold knots at both ends make the curve start at the first point and end at the third.
  // Their sum of 6 has to equal vertex count plus degree plus one, 3 + 2 + 1.
  int multiplicities[] = {3, 3};
  double knots[] = {0, 1};
  BX_BCURVE_sf_s form;
  form.degree = 2;
  form.vertexCount = 3;
  form.vertexDim = 4;
  form.rational = 1;
  // The form merely points at the local vector and arrays, so these have to outlive the create
  // call below.
  form.vertices = vertices.data();
  // The stated form has to agree with the weight computed above, hence the same border at 0.5,
  // here with a tolerance.
  form.form = IsEqualAngular(rho, 0.5) ? BX::BcurveForm::Parabolic
              : rho < 0.5              ? BX::BcurveForm::Elliptic
                                       : BX::BcurveForm::Hyperbolic;
  form.knotCount = 2;
  form.multiplicities = multiplicities;
  form.knots = knots;
  form.knotType = BX::KnotType::BezierEnds;
  form.selfIntersection = BX::SelfIntersection::None;

  const KernelTag curve =
      CreateInBody(body, points.front(), [&](const QORBody* holder) { return Create(BX_BCURVE_create, form, holder); });
  if (curve) GetAttdefCache().ConicSetLabelledData(curve, rho);
  return curve;
}

KernelTag BXUtils::ConeCreateFromCone(KernelTag source, double halfAngle, KernelTag transf, bool& sense,
                                      const QORBody* body) {
  BX_CONE_sf_s cone;
  if (BX_CONE_ask(SourceSurface(*this, source, sense), &cone) != BX::Error::Ok) return 0;
  cone.halfAngle = halfAngle;
  // An angle past a quarter turn describes the cone opening the other way with its inside out: 120
  // degrees becomes 60 with the axis reversed and the sense flipped. The sense was read from the
  // source above, so it is flipped relative to that.
  if (halfAngle > std::numbers::pi / 2) {
    cone.halfAngle = std::numbers::pi - halfAngle;
    cone.basis.axis = FromVec(-ToDir(cone.basis.axis));
    sense = !sense;
  } else if (halfAngle < 0) {
    // A negative angle just opens the other way: -30 degrees becomes 30 with the axis reversed,
    // and the sense stays.
    cone.halfAngle = -halfAngle;
    cone.basis.axis = FromVec(-ToDir(cone.basis.axis));
  }
  return CreateLike(*this, source, BX_CONE_create, cone, transf, body);
}

KernelTag BXUtils::TorusCreateFromTorus(KernelTag source, double majorRadius, double minorRadius, KernelTag transf,
                                        bool& sense, const QORBody* body) {
  BX_TORUS_sf_s torus;
  // A source that is no torus fails here. Apart from the two radii, the new torus keeps the record
  // of the old one, including its place and axis.
  if (BX_TORUS_ask(SourceSurface(*this, source, sense), &torus) != BX::Error::Ok) return 0;
  torus.majorRadius = majorRadius;
  torus.minorRadius = minorRadius;
  return CreateLike(*this, source, BX_TORUS_create, torus, transf, body);
}

KernelTag BXUtils::GeometryCreate(EntityClass entityClass, KernelTag partition, const QORBody* body,
                                  const Vec* position, const Dir* axis, const double* radius, const double* halfAngle,
                                  const double* secondRadius, const Dir* refDirection) {
  // The checks run from the least demanding class to the most, so each class is refused only for
  // input it needs: a sphere does without an axis, a plane without a radius.
  if (!position) return 0;
  const CurrentPartitionSwitch current(partition);
  if (entityClass == EntityClass::Point) return PointCreate(*position, body);
  if (entityClass == EntityClass::Sphere) {
    return radius ? SphereCreate(*position, *radius, axis, refDirection, body) : 0;
  }

  if (!axis) return 0;
  if (entityClass == EntityClass::Line) return LineCreate(*position, *axis, body);
  if (entityClass == EntityClass::Plane) return PlaneCreate(*position, *axis, refDirection, body);

  if (!radius) return 0;
  // Used for cones and tori alone. The other classes go through their own functions, so that zero
  // radii and swapped ellipse radii are handled there.
  const BX_BASIS_s basis = ToBasis(*position, *axis, RefDirection(refDirection, *axis));
  switch (entityClass) {
    case EntityClass::Circle:
      return CircleCreate(*position, *axis, *radius, refDirection, body);
    case EntityClass::Ellipse:
      // No perpendicular direction is made up here, because the two radii are measured relative to
      // this one.
      if (!refDirection || !secondRadius) return 0;
      return EllipseCreate(*position, *axis, *refDirection, *radius, *secondRadius, body);
    case EntityClass::Cylinder:
      return CylinderCreate(*position, *axis, *radius, refDirection, body);
    case EntityClass::Cone:
      return halfAngle ? Create(BX_CONE_create, {basis, *radius, *halfAngle}, body) : 0;
    case EntityClass::Torus:
      return secondRadius ? Create(BX_TORUS_create, {basis, *radius, *secondRadius}, body) : 0;
    default:
      return 0;
  }
}

// Gives an existing circle the same label that CircleCreate sets for a zero radius, after making
// sure that the circle lies in a body.
bool BXUtils::CircleCreateCentrePoint(KernelTag circle, const QORBody* target) {
  GeometryDefinition data;
  if (!CircleGetLabelledData(circle, data)) return false;
  QORBody owner = QORBody::QORBodyOfEntity(circle);
  QORBody holder = target ? *target : QORBody();
  // Only a circle with neither an owner nor a target needs a new body. A circle that has an owner
  // and no target is labelled where it is.
  if (!owner.IsNotNull() && !holder.IsNotNull()) holder = MakeHolder(data.position);
  if (holder.IsNotNull() && holder != owner && !GeometryMoveToBody(circle, holder, &owner, true)) return false;
  return GetAttdefCache().CircleSetLabelledData(circle, 0);
}

TemporaryKernelEntity::TemporaryKernelEntity(EntityClass entityClass, const Vec* position, const Dir* axis,
                                             const double* radius, const double* halfAngle, const double* secondRadius)
    : tag_(BXUtils().GeometryCreate(entityClass, 0, nullptr, position, axis, radius, halfAngle, secondRadius)) {}

TemporaryKernelEntity::~TemporaryKernelEntity() {
  AnswerScope::TidyUp([this] {
    BXUtils bx;
    // The tag is 0 when creation failed, and the entity may have been deleted in the meantime, so
    // it is checked before deletion.
    if (bx.EntityIsValid(tag_)) bx.EntityDelete(tag_);
  });
}

}  // namespace VOVERAD019
