#pragma once

#include <map>
#include <set>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class Geometry;
class GeometryBase;

// What the host has put on a curve: points of it that are entities of the model, where it must stay smooth, and whether
// a conic may change its rho. All by the index of a point.
class DimSysUserCurveData {
 public:
  using Points = std::map<int, RefDefPair>;
  using PointGeoms = std::map<int, GeometryBase*>;

  void AddControlPointGeom(const RefDefPair& point, int index) { controlPoints_[index] = point; }
  void AddInterpolationPointGeom(const RefDefPair& point, int index) { interpolationPoints_[index] = point; }
  // The node of a point that was added before under the index; others are not taken.
  void AddReferencedPointGeom(const RefDefPair& point, int index, GeometryBase* node);
  // The node of a point that is no entity.
  void AddPointGeom(int index, GeometryBase* node) { pointGeoms_[index] = node; }
  void AddG1ConstrainedIndex(int index) { g1Indices_.insert(index); }
  void AddG2ConstrainedIndex(int index) { g2Indices_.insert(index); }
  void SetRhoChangeable() { isRhoChangeable_ = true; }

  const Points& GetControlPoints() const { return controlPoints_; }
  const Points& GetInterpolationPoints() const { return interpolationPoints_; }
  const PointGeoms& GetAllPointGeoms() const { return pointGeoms_; }
  PointGeoms GetControlPointGeoms() const;
  PointGeoms GetInterpolationPointGeoms() const;
  GeometryBase* GetPointGeomForIndex(int index) const;  // or null
  const std::set<int>& GetG1ConstrainedIndices() const { return g1Indices_; }
  const std::set<int>& GetG2ConstrainedIndices() const { return g2Indices_; }
  bool IsRhoChangeable() const { return isRhoChangeable_; }

 private:
  Points controlPoints_;
  Points interpolationPoints_;
  PointGeoms pointGeoms_;
  std::set<int> g1Indices_;  // keeps its tangent
  std::set<int> g2Indices_;  // keeps its curvature
  bool isRhoChangeable_ = false;
};

}  // namespace VOVERAD019
