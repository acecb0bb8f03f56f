#pragma once

#include <vector>

#include "geometry/EntityClass.h"
#include "host/Names.h"

namespace VOVERAD019 {

class GeometryData;

// How two geometries of one type agree. Of different types they do not.
struct GeometryComparison {
  bool isIdentical = false;
  bool hasSameAxis = false;
  bool hasSamePlane = false;
  bool hasSameCentre = false;
  bool isParallel = false;  // of ellipses: their major axes
  bool hasSameSize = false;
  bool hasSamePoint = false;
};
GeometryComparison CompareGeometryData(const GeometryData& a, const GeometryData& b);
GeometryComparison CompareEntityGeometryData(int a, int b);  // each in its part

// One geometry lies on another.
bool IsAxisInPlane(const GeometryData& a, const GeometryData& b);
bool IsCentreOnAxis(const GeometryData& a, const GeometryData& b);
bool IsCentreOnPlane(const GeometryData& a, const GeometryData& b);
bool HasPlane(const GeometryData& data);
// All ways in which it holds: which of the two has the axis, 0 for a.
std::vector<int> GetLiesOnAxisCodes(const GeometryData& a, const GeometryData& b);
// Twice which of the two has the plane, and 1 more when the other one lies in it with its axis, not its centre.
std::vector<int> GetLiesOnPlaneCodes(const GeometryData& a, const GeometryData& b);

// Single questions. Directions are parallel in either sense. Those of entities are asked in the part.
bool AreDirectionsPerpendicular(const GeometryData& a, const GeometryData& b);
bool AreEntityDirectionsPerpendicular(int a, int b);
bool AreDirectionsParallel(const GeometryData& a, const GeometryData& b);
bool AreAxesCoincident(const GeometryData& a, const GeometryData& b, bool* areParallel = nullptr);
bool AreGeometriesCoplanar(const GeometryData& a, const GeometryData& b, bool* areParallel = nullptr);
bool AreLocationsCoincident(const GeometryData& a, const GeometryData& b);
// Equal radii, or half angles of cones; on demand also parallel directions, which spheres do not have.
bool HaveSameShape(const GeometryData& a, const GeometryData& b, bool checkDirections);

// Types of geometry.
bool IsCurveGeometryType(QOR::GeometricFindGeometryType type);
bool IsPointLikeGeometryType(QOR::GeometricFindGeometryType type);  // has a centre that can lie on a curve
// False for a class that no find knows.
bool GetFindGeometryTypeOfClass(EntityClass entityClass, QOR::GeometricFindGeometryType& type);
bool IsCurveEntityClass(EntityClass entityClass);
bool IsPointLikeEntityClass(EntityClass entityClass);

}  // namespace VOVERAD019
