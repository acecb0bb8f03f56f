#pragma once

#include <vector>

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class GeometryBase;
class GeometryChangeForUpdate;
struct Vec;

// Keeps the height of a B-curve.
class SolverHeightLockedBcurve : public SolverConstruction {
 public:
  ~SolverHeightLockedBcurve() override = default;

  int GetEdge() const;
  bool SetupGeometryChangeForKYM(GeometryChangeForUpdate& change);  // false when the curve is not solved
  // False when that cannot be told.
  bool IsAbleToMove(bool& able) const;
  bool IsConfigured(bool& configured) const;
  GeometryBase* GetOrMakeVertexControlPointGeom(int vertex);    // null for one that does not end the curve
  std::vector<GeometryBase*> CollectTangentGeometries() const;  // by ascending vertex
  GeometryBase* GetOrMakeTangentGeomAtVertexPosition(const Vec& position);
};

}  // namespace VOVERAD019
