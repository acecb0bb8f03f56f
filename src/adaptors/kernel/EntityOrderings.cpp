#include "adaptors/kernel/EntityOrderings.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "common/Comparison.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"

namespace VOVERAD019 {
namespace {

int CompareClasses(EntityClass a, EntityClass b) { return a == b ? 0 : a < b ? -1 : 1; }

int CompareCounts(const KernelTags& a, const KernelTags& b) {
  return static_cast<int>(a.size()) - static_cast<int>(b.size());
}

int ComparePoints(const std::vector<Vec>& a, const std::vector<Vec>& b) {
  for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
    if (const int result = CompareVecs(a[i], b[i])) return result;
  }
  return 0;
}

int CompareBcurves(KernelTag a, KernelTag b) {
  BcurveDef first;
  BcurveDef second;
  BXUtils kernel;
  kernel.BcurveGetData(kernel.EntityGetGeometry(a), first);
  kernel.BcurveGetData(kernel.EntityGetGeometry(b), second);
  if (first.degree != second.degree) return first.degree - second.degree;
  if (first.controlPoints.size() != second.controlPoints.size()) {
    return first.controlPoints.size() < second.controlPoints.size() ? -1 : 1;
  }
  return ComparePoints(first.controlPoints, second.controlPoints);
}

int CompareConics(KernelTag a, KernelTag b) {
  const ConicDef first(a);
  const ConicDef second(b);
  if (!IsEqualParameter(first.GetRho(), second.GetRho())) return first.GetRho() < second.GetRho() ? -1 : 1;
  return ComparePoints(first.GetPoints(), second.GetPoints());
}

KernelTags RealVertices(KernelTag edge) {
  KernelTags vertices = BXUtils().EdgeGetVertices(edge);
  std::erase(vertices, 0);
  return vertices;
}

}  // namespace

bool EntityLessThanById::operator()(KernelTag a, KernelTag b) const {
  BXUtils kernel;
  return kernel.EntityGetIdentifier(a) < kernel.EntityGetIdentifier(b);
}

int RefEntityLessThan::CompareEntities(KernelTag a, KernelTag b) const {
  if (a == b) return 0;
  BXUtils kernel;
  const bool isLive = kernel.EntityIsValid(a);
  if (isLive != kernel.EntityIsValid(b)) return isLive ? 1 : -1;
  if (!isLive) return 0;

  const int byIdentifier = CompareNumbers(kernel.EntityGetIdentifier(a), kernel.EntityGetIdentifier(b));
  int result = byIdentifier;
  if (comparesGeometry_) result = byIdentifier || breaksTies_ ? CompareShapes(a, b) : 0;
  if (result || !breaksTies_) return result;
  if (byIdentifier) return byIdentifier;
  const int byBody = QORBody::BodyTagOfEntity(a) - QORBody::BodyTagOfEntity(b);
  return byBody ? byBody : a - b;
}

int RefEntityLessThan::CompareShapes(KernelTag a, KernelTag b) const {
  BXUtils kernel;
  const EntityClass entityClass = kernel.EntityGetClass(a);
  if (const int result = CompareClasses(entityClass, kernel.EntityGetClass(b))) return result;
  switch (entityClass) {
    case EntityClass::Face:
      return CompareFaces(a, b);
    case EntityClass::Edge:
      return CompareEdges(a, b);
    case EntityClass::Vertex:
      return CompareVertices(a, b);
    default:
      break;
  }
  const bool isSupported = kernel.GeometryIsSupported(a, false);
  const bool isOtherSupported = kernel.GeometryIsSupported(b, false);
  return isSupported && isOtherSupported ? CompareGeometries(a, b) : isSupported - isOtherSupported;
}

int RefEntityLessThan::CompareFaces(KernelTag a, KernelTag b) const {
  BXUtils kernel;
  if (const int result = CompareClasses(kernel.EntityGetGeometryClass(a), kernel.EntityGetGeometryClass(b))) {
    return result;
  }
  if (kernel.FaceIsCoincident(a, b, LinearTolerance)) return 0;
  if (const int result = CompareCounts(kernel.FaceGetLoops(a), kernel.FaceGetLoops(b))) return result;
  KernelTags edges = kernel.FaceGetEdges(a);
  KernelTags otherEdges = kernel.FaceGetEdges(b);
  if (const int result = CompareCounts(edges, otherEdges)) return result;

  Vec middle;
  Vec otherMiddle;
  Dir normal;
  Dir otherNormal;
  kernel.FaceGetMidPointAndNormal(a, middle, normal);
  kernel.FaceGetMidPointAndNormal(b, otherMiddle, otherNormal);
  if (const int result = CompareVecs(middle, otherMiddle)) return result;
  if (const int result = CompareDirs(normal, otherNormal, false)) return result;

  return CompareSorted(edges, otherEdges, &RefEntityLessThan::CompareEdges);
}

int RefEntityLessThan::CompareEdges(KernelTag a, KernelTag b) const {
  BXUtils kernel;
  if (const int result = CompareClasses(kernel.EntityGetGeometryClass(a), kernel.EntityGetGeometryClass(b))) {
    return result;
  }
  if (!kernel.GeometryIsCoincident(kernel.EntityGetGeometry(a), kernel.EntityGetGeometry(b))) {
    return CompareEdgeCurves(a, b);
  }
  KernelTags vertices = RealVertices(a);
  KernelTags otherVertices = RealVertices(b);
  if (const int result = CompareCounts(vertices, otherVertices)) return result;
  if (!breaksTies_ && vertices.size() != 2) return 0;
  return CompareSorted(vertices, otherVertices, &RefEntityLessThan::CompareVertices);
}

int RefEntityLessThan::CompareEdgeCurves(KernelTag a, KernelTag b) const {
  BXUtils kernel;
  GeometryDefinition curve;
  GeometryDefinition other;
  const EntityClass curveClass = kernel.EntityGetGeometryDefinition(a, curve);
  kernel.EntityGetGeometryDefinition(b, other);
  switch (curveClass) {
    case EntityClass::Line:
      kernel.EdgeGetMidPosition(a, curve.position);
      kernel.EdgeGetMidPosition(b, other.position);
      break;
    case EntityClass::Circle:
    case EntityClass::Ellipse:
      break;
    case EntityClass::Bcurve:
      return CompareBcurves(a, b);
    case EntityClass::Conic:
      return CompareConics(a, b);
    default:
      return 0;
  }
  // What a line or circle lacks is equal in both.
  if (const int result = CompareLinear(curve.radius, other.radius)) return result;
  if (const int result = CompareLinear(curve.minorRadius, other.minorRadius)) return result;
  if (const int result = CompareVecs(curve.position, other.position)) return result;
  if (const int result = CompareDirs(curve.axis, other.axis, !breaksTies_)) return result;
  return curveClass == EntityClass::Ellipse ? CompareDirs(curve.refDirection, other.refDirection, !breaksTies_) : 0;
}

int RefEntityLessThan::CompareVertices(KernelTag a, KernelTag b) const {
  BXUtils kernel;
  if (kernel.GeometryIsCoincident(kernel.EntityGetGeometry(a), kernel.EntityGetGeometry(b))) return 0;
  return CompareVecs(kernel.VertexGetPosition(a), kernel.VertexGetPosition(b));
}

int RefEntityLessThan::CompareGeometries(KernelTag a, KernelTag b) const {
  const bool isOwned = QORBody::QORBodyOfEntity(a).IsNotNull();
  const bool isOtherOwned = QORBody::QORBodyOfEntity(b).IsNotNull();
  if (isOwned != isOtherOwned) return isOwned ? 1 : -1;

  BXUtils kernel;
  GeometryDefinition geometry;
  GeometryDefinition other;
  const EntityClass geometryClass = kernel.EntityGetGeometryDefinition(a, geometry);
  if (const int result = CompareClasses(geometryClass, kernel.EntityGetGeometryDefinition(b, other))) return result;
  if (!breaksTies_ && kernel.GeometryIsCoincident(a, b)) return 0;
  if (const int result = CompareLinear(geometry.radius, other.radius)) return result;
  if (const int result = CompareLinear(geometry.minorRadius, other.minorRadius)) return result;
  if (const int result = CompareLinear(geometry.halfAngle, other.halfAngle)) return result;
  if (const int result = CompareDirs(geometry.axis, other.axis, !breaksTies_)) return result;
  return CompareVecs(geometry.position, other.position);
}

int RefEntityLessThan::CompareSorted(KernelTags& a, KernelTags& b,
                                     int (RefEntityLessThan::*compare)(KernelTag, KernelTag) const) const {
  // A merge sort bears what the tolerances make of the order.
  std::ranges::stable_sort(a, *this);
  std::ranges::stable_sort(b, *this);
  for (std::size_t i = 0; i < a.size(); ++i) {
    if (const int result = (this->*compare)(a[i], b[i])) return result;
  }
  return 0;
}

}  // namespace VOVERAD019
