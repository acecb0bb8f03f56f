#pragma once

#include <vector>

#include "geometry/Vec.h"
#include "host/Names.h"

namespace VOVERAD019 {

class GeometryBase;
class ReferenceBase;

// Tells which of several solutions of a relation is meant at one of its references: near a position or a parameter, at
// a fixed parameter, or at a point given by another reference.
struct HelpData {
  QOR::ReferenceHelpDataType type{};  // none
  std::vector<double> values;         // three coordinates, or one or two parameters
  ReferenceBase* helpPoint = nullptr;

  // How an ellipse's parameter in the kernel was turned into the solver's.
  bool isReversed = false;
  double parameterOffset = 0;

  HelpData() = default;
  explicit HelpData(const Vec& position);
  HelpData(double u, double v);

  // One value is u alone. False, and the outputs left alone, without parameters.
  bool GetHelpParams(double& u, double& v) const;
  void SetHelpParams(double u, double v) { values = {u, v}; }  // the type stays
  Vec GetHelpPoint() const { return {values.at(0), values.at(1), values.at(2)}; }
  void SetHelpPoint(const Vec& position);

  // Nothing happens unless the entity is an ellipse.
  void ConvertEllipseParameterToSolver(int entity, GeometryBase& geometry);
  void ConvertEllipseParameterFromSolver(double& parameter) const;
};

}  // namespace VOVERAD019
