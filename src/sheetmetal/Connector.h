#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class GeometryBase;

// A bend between two plates in the solver.
class Connector : public SolverConstruction {
 public:
  ~Connector() override = default;

  // Null until they are made.
  GeometryBase* GetInnerCylinderGeometry() const;
  GeometryBase* GetOuterCylinderGeometry() const;
  GeometryBase* GetConstructionGeometry() const;  // that stands for the bend as a whole
  GeometryBase* GetDefinedGeometry() const;       // the axis, or else the inner cylinder or the plane without a bend
  // After a solve. False when it did not change, or is no matter of this joint.
  bool GetBendRadius(double& radius) const;
};

}  // namespace VOVERAD019
