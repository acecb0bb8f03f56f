#include "adaptors/kernel/EntityText.h"

#include "adaptors/kernel/BXUtils.h"
#include "common/StringHelpers.h"
#include "geometry/AlignedBox.h"

namespace VOVERAD019 {
namespace {

const char* NameOf(EntityClass geometry) {
  switch (geometry) {
    case EntityClass::Plane:
      return "plane";
    case EntityClass::Cylinder:
      return "cyl";
    case EntityClass::Cone:
      return "cone";
    case EntityClass::Sphere:
      return "sphere";
    case EntityClass::Torus:
      return "torus";
    case EntityClass::Bsurface:
      return "bsurf";
    case EntityClass::OffsetSurface:
      return "offset";
    case EntityClass::SweptSurface:
      return "swept";
    case EntityClass::SpunSurface:
      return "spun";
    case EntityClass::BlendSurface:
      return "blendsf";
    case EntityClass::Line:
      return "line";
    case EntityClass::Circle:
      return "circle";
    case EntityClass::Ellipse:
      return "ellipse";
    case EntityClass::Bcurve:
      return "bcurve";
    case EntityClass::IntersectionCurve:
      return "icurve";
    case EntityClass::SurfaceCurve:
      return "spcurve";
    case EntityClass::TrimmedCurve:
      return "trcurve";
    case EntityClass::Point:
      return "point";
    case EntityClass::Mesh:
      return "mesh";
    case EntityClass::Polyline:
      return "pline";
    case EntityClass::Conic:
      return "conic";
    case EntityClass::OffsetCurve:
      return "offsetcurve";
    default:
      return "unknown";
  }
}

// One letter for the kind of entity, and the geometry behind it.
const char* KindOf(BXUtils& kernel, KernelTag entity, KernelTag& geometry) {
  const EntityClass entityClass = kernel.EntityGetClass(entity);
  geometry = 0;
  switch (entityClass) {
    case EntityClass::Face:
    case EntityClass::Edge:
    case EntityClass::Vertex:
      geometry = kernel.TopolGetGeometry(entity);
      return entityClass == EntityClass::Face ? "F" : entityClass == EntityClass::Edge ? "E" : "V";
    case EntityClass::Shell:
      return "S";
    case EntityClass::Body:
      return "B";
    default:
      break;
  }
  const bool isSupported = BXUtils::IsSupportedGeometryClass(entityClass);
  if (!isSupported && !kernel.EntityIsSurface(entity)) return "?";
  geometry = entity;
  return isSupported ? "C" : "G";
}

}  // namespace

EntityClassStrings GetEntityClassStrings(KernelTag entity) {
  EntityClassStrings strings;
  BXUtils kernel;
  if (!entity) return strings;
  if (!kernel.EntityIsValid(entity)) {
    strings.geometryName = "entity failed EntityIs test";
    return strings;
  }
  strings.kind = KindOf(kernel, entity, strings.geometry);
  strings.geometryName = strings.geometry ? NameOf(kernel.EntityGetClass(strings.geometry)) : "null";
  strings.number = kernel.EntityGetIdentifier(entity);
  return strings;
}

std::string GetEntityDebugString(KernelTag entity) {
  if (!entity || !BXUtils().EntityIsValid(entity)) return "Null";
  const auto [kind, number, geometryName, geometry] = GetEntityClassStrings(entity);
  std::string text;
  return FormatString(text, "%s(%d)[%d]%s(%d)", kind.c_str(), entity, number, geometryName.c_str(), geometry);
}

bool GetEntityBox(KernelTag topol, AlignedBox& box) {
  AlignedBox found;
  if (!BXUtils().TopolGetBox(topol, found)) return false;
  box = found;
  return true;
}

bool IsPlaneLocationBehindFace(KernelTag first, KernelTag second) {
  BXUtils kernel;
  Dir normal, otherNormal;
  Vec place, otherPlace;
  kernel.FaceGetPlaneData(first, normal, &place);
  kernel.FaceGetPlaneData(second, otherNormal, &otherPlace);
  return DotProduct(place - otherPlace, normal) >= 0;
}

}  // namespace VOVERAD019
