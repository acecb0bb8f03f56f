#pragma once

#include "relations/finder/GeometricFinder.h"

namespace VOVERAD019 {

// Tells whether points and centres lie on curves and edges, and remembers it.
class GeometricFinder::LiesOnFinder {
 public:
  explicit LiesOnFinder(GeometricFinder& finder) : finder_(finder) {}

  void Clear();

  struct LiesOnCurve {
    bool isOnCurve = false;
    std::optional<double> parameter;  // on an offset curve
  };
  LiesOnCurve CheckLiesOnCurve(const GeometryData& point, const GeometryData& curve);
  struct LiesOnEdge : LiesOnCurve {
    bool isWithinEdge = false;  // the ends do not count
    int entity = 0;             // the edge, or its vertex at the point
  };
  LiesOnEdge CheckLiesOnEdge(const GeometryData& point, const GeometryData& curve);

  // Whether the find looks for geometry of this type on all edges, or curves.
  bool IsLiesOnEdgeGeometryType(QOR::GeometricFindGeometryType type) const;
  bool IsLiesOnCurveGeometryType(QOR::GeometricFindGeometryType type) const;

 private:
  bool IsFoundOnAll(Type relationship, QOR::GeometricFindGeometryType type) const;

  GeometricFinder& finder_;
  // By the point and the curve, each in its instance.
  std::map<std::pair<RefDefPair, RefDefPair>, LiesOnCurve, RefDefPairPairLessThan> curves_;
  std::map<std::pair<RefDefPair, RefDefPair>, LiesOnEdge, RefDefPairPairLessThan> edges_;
};

}  // namespace VOVERAD019
