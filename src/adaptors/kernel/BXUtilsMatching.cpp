#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/EllipseDefinition.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

bool BXUtils::EntitiesAreCoincident(KernelTag first, KernelTag second) {
  return GeometryIsCoincident(EntityGetGeometry(first), EntityGetGeometry(second));
}

bool BXUtils::EntitiesAreCoincidentForward(KernelTag first, KernelTag second, bool exact) {
  return first == second || (!exact && EntitiesAreCoincident(first, second));
}

bool BXUtils::EntitiesAllCoincident(const KernelTags& entities) {
  KernelTags geometries;
  for (const KernelTag entity : entities) geometries.push_back(EntityGetGeometry(entity));
  return GeometriesAllCoincident(geometries);
}

bool BXUtils::GeometriesMatch(KernelTag first, KernelTag second, const Xform& xform, bool& match, bool deleteCopy) {
  if (EntityGetGeometryKernelClass(first) != EntityGetGeometryKernelClass(second)) {
    match = false;
    return true;
  }
  GeometryDefinition a;
  GeometryDefinition b;
  const EntityClass entityClass = EntityGetGeometryDefinition(first, a);
  EntityGetGeometryDefinition(second, b);
  switch (entityClass) {
    case EntityClass::Line:
      match = AreLinesCoincident(a.position, a.axis, xform * b.position, xform * b.axis);
      return true;
    case EntityClass::Circle:
      match = IsEqualLinear(a.radius, b.radius) && ArePositionsCoincident(a.position, xform * b.position) &&
              AreDirsParallel(a.axis, xform * b.axis);
      return true;
    case EntityClass::Plane:
      match = ArePlanesCoincidentWithXform(a.position, a.axis, b.position, b.axis, xform);
      return true;
    case EntityClass::Cylinder:
      match = AreCylindersCoincidentWithXform(a.position, a.axis, a.radius, b.position, b.axis, b.radius, xform);
      return true;
    case EntityClass::Cone:
      match = AreConesCoincidentWithXform(a.position, a.axis, a.halfAngle, a.radius, b.position, b.axis, b.halfAngle,
                                          b.radius, xform);
      return true;
    case EntityClass::Sphere:
      match = AreSpheresCoincidentWithXform(a.position, a.radius, b.position, b.radius, xform);
      return true;
    case EntityClass::Torus:
      match = AreToriCoincidentWithXform(a.position, a.axis, a.radius, a.minorRadius, b.position, b.axis, b.radius,
                                         b.minorRadius, xform);
      return true;
    case EntityClass::OffsetCurve: {
      // Offsets on opposite sides agree when their distances have opposite signs.
      KernelTag bases[2] = {};
      double offsets[2] = {};
      int sides[2] = {};
      match = OffsetCurveGetUltimateBase(first, bases[0], &offsets[0], &sides[0]) &&
              OffsetCurveGetUltimateBase(second, bases[1], &offsets[1], &sides[1]) &&
              IsEqualLinear(sides[0] == sides[1] ? offsets[0] : -offsets[0], offsets[1]);
      return !match || GeometriesMatch(bases[0], bases[1], xform, match, deleteCopy);
    }
    default:
      break;
  }

  KernelTag copy = 0;
  if (!EntityTransformCopy(b.geometry, xform, copy) || !EntityIsGeometry(copy)) return false;
  match = GeometryIsCoincident(a.geometry, copy);
  return !deleteCopy || EntityDelete(copy);
}

double BXUtils::EntityGetRadius(KernelTag entity) {
  GeometryDefinition data;
  if (!EntityIsTopology(entity)) return 0;
  switch (EntityGetGeometryDefinition(entity, data)) {
    case EntityClass::Cylinder:
    case EntityClass::Sphere:
    case EntityClass::Torus:
    case EntityClass::Circle:
      return data.radius;
    default:
      return 0;
  }
}

bool BXUtils::EntityEvaluateNormalAtPosition(KernelTag entity, const Vec& position, Dir& normal) {
  const KernelTag surface = EntityIsFace(entity) ? EntityGetGeometry(entity) : entity;
  if (!EntityIsSurface(surface)) return false;
  UV uv;
  Vec onSurface;
  return SurfaceParameteriseVector(surface, position, &uv.u, &uv.v) &&
         SurfaceEvaluateAtUV(surface, uv, onSurface, &normal);
}

bool BXUtils::EntityParameteriseVector(KernelTag entity, const Vec& position, double* u, double* v, bool nearest) {
  const KernelTag geometry = EntityGetGeometry(entity);
  if (EntityIsCurve(geometry)) {
    if (v) *v = 0;
    return CurveParameteriseVector(geometry, position, u) || CurveGetClosestPosition(geometry, position, u);
  }
  if (!EntityIsSurface(geometry)) return false;

  const BX_VECTOR_s from = FromVec(position);
  BX_UV_s uv;
  const int error = BX_SURF_parameterise_vector(geometry, &from, &uv);
  if (error != BX::Error::Ok) {
    double distance = 0;
    UV parameters;
    if (error != BX::Error::NotOnSurface || !nearest ||
        !GeometryGetDistanceToVector(geometry, position, distance, nullptr, false, nullptr, &parameters)) {
      return false;
    }
    uv = {parameters.u, parameters.v};
  }
  if (u) *u = uv.u;
  if (v) *v = uv.v;
  return true;
}

bool BXUtils::EntityIsOffsetCurveOf(KernelTag first, KernelTag second, double* offset, int* side) {
  const KernelTag geometries[] = {EntityGetGeometry(first), EntityGetGeometry(second)};
  for (const int i : {0, 1}) {
    const KernelTag base = geometries[1 - i];
    OffsetCurveData data;
    if (!IsEllipseOrSplineCurveClass(EntityGetClass(base)) || !EntityGetOffsetCurveData(geometries[i], data)) continue;
    if (offset) *offset = data.distance;
    if (side) *side = data.side;
    if (data.base == base) return true;
  }
  return false;
}

double BXUtils::EntityGetConeHalfAngle(KernelTag entity) {
  GeometryDefinition data;
  return EntityIsTopology(entity) && EntityGetGeometryDefinition(entity, data) == EntityClass::Cone ? data.halfAngle
                                                                                                    : 0;
}

double BXUtils::EntityGetTorusMinorRadius(KernelTag entity) {
  GeometryDefinition data;
  return EntityIsTopology(entity) && EntityGetGeometryDefinition(entity, data) == EntityClass::Torus ? data.minorRadius
                                                                                                     : 0;
}

bool BXUtils::EntityIsAnalyticSurface(KernelTag entity) { return GeometryIsAnalyticSurface(EntityGetGeometry(entity)); }

bool BXUtils::EntityGetMassProperty(KernelTag face, double& area, double accuracy) {
  if (!EntityIsFace(face)) return false;
  double amount = -1;
  if (BX_TOPOL_eval_mass_props(1, &face, accuracy, nullptr, &amount, nullptr, nullptr, nullptr, nullptr) !=
      BX::Error::Ok) {
    return false;
  }
  area = amount;
  return amount > 0;
}

bool BXUtils::EntityGeometryIsCoincidentWith(KernelTag entity, KernelTag geometry) {
  const KernelTag own = EntityGetGeometry(entity);
  if (EntityIsClass(own, EntityClass::Bcurve)) return BcurveControlPointsOnPlane(own, geometry);
  if (GeometryIsCoincident(own, geometry)) return true;
  // The other geometry may stand for the plane it lies in.
  GeometryDefinition plane;
  EntityGetGeometryDefinition(geometry, plane);
  return IsZeroLinear(EdgeGetMaxDistanceToPlane(entity, plane.position, plane.axis));
}

void BXUtils::EllipseGetDefinition(KernelTag ellipse, EllipseDefinition& definition) {
  GeometryDefinition data;
  EllipseGetData(ellipse, data);
  definition = {data.radius, data.minorRadius, data.axis, data.refDirection, data.position};
}

}  // namespace VOVERAD019
