#pragma once

#include "adaptors/kernel/QORBody.h"
#include "geometry/Vec.h"
#include "host/Names.h"

namespace VOVERAD019 {

class GeometryBase;
class Set;

// A feature that moves as a whole.
class SolverRigidFeature {
 public:
  virtual ~SolverRigidFeature() = default;

  QORBody GetAuxiliaryBodyToTransform() const;  // its own, if it has one
  Set* GetFeatureSet() const;                   // null until the feature moves

  // Null for an axis that it does not have. The axes are numbered X, Y, Z from 1; 4 is the origin on the under.
  GeometryBase* GetNCSAxis(int axis) const;  // of the system that sits on the under: X or Z
  // The origin writes the under's normal into the direction.
  GeometryBase* GetRuleAxisGeometry(int axis, Vec& direction, QOR::RuleType rule) const;
};

}  // namespace VOVERAD019
