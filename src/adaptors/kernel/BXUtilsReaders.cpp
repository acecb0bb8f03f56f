#include <cmath>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/GeometryText.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/StringHelpers.h"
#include "geometry/ConicDef.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {

namespace {

// The part that all analytic geometry has in common: read, described, and moved.
void ReadBasis(const BX_BASIS_s& basis, GeometryDefinition& data, std::string* text, const Xform* xform) {
  data.position = ToVec(basis.location);
  data.axis = ToDir(basis.axis);
  data.refDirection = ToDir(basis.refDirection);
  DescribeFrame(text, data, xform, true);
  MoveFrame(data, xform);
}

}  // namespace

// Analytic geometry.

bool BXUtils::LineGetData(KernelTag line, GeometryDefinition& data, std::string* text, const Xform* xform) {
  BX_LINE_sf_s definition;
  if (BX_LINE_ask(line, &definition) != BX::Error::Ok) return false;
  data.position = ToVec(definition.position);
  data.axis = ToDir(definition.direction);
  DescribeFrame(text, data, xform, false);
  MoveFrame(data, xform);
  return true;
}

bool BXUtils::PlaneGetData(KernelTag plane, GeometryDefinition& data, std::string* text, const Xform* xform) {
  BX_PLANE_sf_s definition;
  if (BX_PLANE_ask(plane, &definition) != BX::Error::Ok) return false;
  ReadBasis(definition.basis, data, text, xform);
  return true;
}

bool BXUtils::CylinderGetData(KernelTag cylinder, GeometryDefinition& data, std::string* text, const Xform* xform) {
  BX_CYL_sf_s definition;
  if (BX_CYL_ask(cylinder, &definition) != BX::Error::Ok) return false;
  ReadBasis(definition.basis, data, text, xform);
  data.radius = definition.radius;
  DescribeNumber(text, "    rad:    ", data.radius);
  return true;
}

bool BXUtils::ConeGetData(KernelTag cone, GeometryDefinition& data, std::string* text, const Xform* xform) {
  BX_CONE_sf_s definition;
  if (BX_CONE_ask(cone, &definition) != BX::Error::Ok) return false;
  ReadBasis(definition.basis, data, text, xform);
  data.radius = definition.radius;
  data.halfAngle = definition.halfAngle;
  DescribeNumber(text, "    rad:    ", data.radius);
  DescribeNumber(text, " 1/2Ang:    ", data.halfAngle);
  return true;
}

bool BXUtils::SphereGetData(KernelTag sphere, GeometryDefinition& data, std::string* text, const Xform* xform) {
  BX_SPHERE_sf_s definition;
  if (BX_SPHERE_ask(sphere, &definition) != BX::Error::Ok) return false;
  ReadBasis(definition.basis, data, text, xform);
  data.radius = definition.radius;
  DescribeNumber(text, "    rad:    ", data.radius);
  return true;
}

bool BXUtils::TorusGetData(KernelTag torus, GeometryDefinition& data, std::string* text, const Xform* xform) {
  BX_TORUS_sf_s definition;
  if (BX_TORUS_ask(torus, &definition) != BX::Error::Ok) return false;
  ReadBasis(definition.basis, data, text, xform);
  data.radius = definition.majorRadius;
  data.minorRadius = definition.minorRadius;
  DescribeNumber(text, "    maj:    ", data.radius);
  DescribeNumber(text, "    min:    ", data.minorRadius);
  return true;
}

// Any geometry.

EntityClass BXUtils::EntityGetGeometryDefinition(KernelTag entity, KernelTag* geometry) {
  const KernelTag found = EntityGetGeometry(entity);
  if (geometry) *geometry = found;
  return EntityGetClass(found);
}

EntityClass BXUtils::EntityGetGeometryDefinition(KernelTag entity, GeometryDefinition& definition, const Xform* xform,
                                                 std::string* text) {
  const EntityClass entityClass = EntityGetGeometryDefinition(entity, &definition.geometry);
  const auto read = [&] {
    const KernelTag geometry = definition.geometry;
    switch (entityClass) {
      case EntityClass::Plane:
        return PlaneGetData(geometry, definition, text, xform);
      case EntityClass::Cylinder:
        return CylinderGetData(geometry, definition, text, xform);
      case EntityClass::Cone:
        return ConeGetData(geometry, definition, text, xform);
      case EntityClass::Sphere:
        return SphereGetData(geometry, definition, text, xform);
      case EntityClass::Torus:
        return TorusGetData(geometry, definition, text, xform);
      case EntityClass::SpunSurface:
        return SpunSurfaceGetAxis(geometry, definition.position, definition.axis);
      case EntityClass::Line:
        return LineGetData(geometry, definition, text, xform);
      case EntityClass::Circle:
        return CircleGetLabelledData(geometry, definition, text, xform);
      case EntityClass::Ellipse:
        return GetAttdefCache().EllipseGetLabelledData(geometry, definition, text, xform);
      case EntityClass::Point:
        return PointGetData(geometry, &definition.position, text, xform);
      case EntityClass::Bcurve:
      case EntityClass::Conic:
      case EntityClass::OffsetCurve:
        return true;  // nothing of theirs has a place here
      default:
        return false;
    }
  };
  return read() ? entityClass : EntityClass::None;
}

// Curves through their labels.

bool BXUtils::CircleGetLabelledData(KernelTag circle, GeometryDefinition& data, std::string* text, const Xform* xform) {
  return GetAttdefCache().CircleGetLabelledData(circle, data, text, xform);
}

bool BXUtils::CircleGetData(KernelTag circle, GeometryDefinition& data) { return CircleGetLabelledData(circle, data); }

bool BXUtils::EllipseGetData(KernelTag ellipse, GeometryDefinition& data) {
  return GetAttdefCache().EllipseGetLabelledData(ellipse, data);
}

bool BXUtils::ConicGetData(KernelTag entity, std::vector<Vec>& points, double& rho) {
  const KernelTag geometry = EntityGetGeometry(entity);
  return EntityIsClass(geometry, EntityClass::Conic) && GetAttdefCache().ConicGetLabelledData(geometry, &points, &rho);
}

bool BXUtils::ConicAppendData(KernelTag entity, ConicDef& conic) {
  std::vector<Vec> points;
  double rho = 0;
  if (!ConicGetData(entity, points, rho)) return false;
  conic.Set(points, rho);
  return true;
}

// Points and planes.

bool BXUtils::PointGetData(KernelTag point, Vec* position, std::string* text, const Xform* xform) {
  BX_POINT_sf_s definition;
  if (BX_POINT_ask(point, &definition) != BX::Error::Ok) return false;
  const Vec found = ToVec(definition.position);
  DescribePosition(text, found, xform);
  if (position) *position = xform && !xform->IsIdentity() ? *xform * found : found;
  return true;
}

KernelTag BXUtils::PointGetVertex(KernelTag point) { return AskInt(BX_POINT_ask_vertex, point); }

bool BXUtils::PlaneGetFrame(KernelTag plane, Dir& normal, Dir& refDirection, Vec& location) {
  GeometryDefinition data;
  if (!PlaneGetData(plane, data)) return false;
  normal = data.axis;
  refDirection = data.refDirection;
  location = data.position;
  return true;
}

bool BXUtils::FaceGetPlaneFrame(KernelTag face, Dir* normal, Dir* refDirection, Vec* location) {
  GeometryDefinition data;
  if (!PlaneGetData(AskInt(BX_FACE_ask_surf, face), data)) return false;
  if (normal) *normal = data.axis;
  if (refDirection) *refDirection = data.refDirection;
  if (location) *location = data.position;
  return true;
}

Dir BXUtils::FaceGetPlaneNormal(KernelTag face) {
  const Dir normal = PlaneGetNormal(AskInt(BX_FACE_ask_surf, face));
  return TopolGetGeometrySense(face) ? normal : -normal;
}

Vec BXUtils::FaceGetPlanePosition(KernelTag face) { return PlaneGetPosition(AskInt(BX_FACE_ask_surf, face)); }

Dir BXUtils::PlaneGetNormal(KernelTag plane) {
  GeometryDefinition data;
  PlaneGetData(plane, data);
  return data.axis;
}

Vec BXUtils::PlaneGetPosition(KernelTag plane) {
  GeometryDefinition data;
  PlaneGetData(plane, data);
  return data.position;
}

bool BXUtils::ConeGetRadiusAtPosition(KernelTag entity, const Vec& positionOnAxis, double& radius) {
  radius = 0;
  GeometryDefinition cone;
  if (EntityGetGeometryDefinition(entity, cone) != EntityClass::Cone ||
      !IsPointOnLine(positionOnAxis, cone.position, cone.axis)) {
    return false;
  }
  radius = cone.radius + DotProduct(positionOnAxis - cone.position, cone.axis) * std::tan(cone.halfAngle);
  return true;
}

bool BXUtils::EntityGetMeshVertexPositions(KernelTag entity, std::vector<Vec>& positions) {
  if (!EntityHasGeometryCategory(entity)) return false;
  KernelTags vertices;
  const auto collect = [](int vertex, void* list) {
    static_cast<KernelTags*>(list)->push_back(vertex);
    return BX_MESH_continue;
  };
  if (BX_MESH_do_for_all_mvertices(EntityGetGeometry(entity), collect, &vertices) != BX::Error::Ok) return false;
  std::vector<Vec> found;
  for (const KernelTag vertex : vertices) {
    BX_VECTOR_s position;
    if (BX_MVERTEX_ask_position(vertex, &position) != BX::Error::Ok) return false;
    found.push_back(ToVec(position));
  }
  positions = std::move(found);
  return true;
}

// Texts.

std::string BXUtils::PositionToDebugText(const Vec& position, const Xform* xform) {
  const Vec p = xform && !xform->IsIdentity() ? *xform * position : position;
  std::string text;
  return FormatString(text, "%.16g    %.16g     %.16g", p.x, p.y, p.z);
}

std::string BXUtils::DirToDebugText(const Dir& direction, const Xform* xform) {
  Dir d = direction;
  return RotatedDirectionToText(d, xform);
}

std::string BXUtils::RotatedDirectionToText(Dir& direction, const Xform* xform) {
  if (xform && !xform->IsIdentity()) direction = xform->rotation * direction;
  std::string text;
  return FormatString(text, "%.16g    %.16g    %.16g", direction.x(), direction.y(), direction.z());
}

}  // namespace VOVERAD019
