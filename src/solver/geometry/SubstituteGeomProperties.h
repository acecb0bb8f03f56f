#pragma once

#include <optional>

#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/EntityClass.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

// A shape that the kernel does not hold: what is given here stands in for the kernel's answer.
struct SubstituteGeomProperties {
  struct Offset {
    double distance = 0;
    DimSysOffsetCurveSide side = DimSysOffsetCurveSideFirst;
  };

  std::optional<EntityClass> entityClass;
  std::optional<Vec> position;
  std::optional<Dir> direction;  // of a line
  std::optional<Dir> axis;
  std::optional<Dir> normal;     // of a plane
  std::optional<double> radius;  // the major one
  std::optional<double> minorRadius;
  std::optional<double> halfAngle;
  std::optional<ConicDef> conic;
  std::optional<double> rho;  // of the kernel's conic
  std::optional<BcurveDef> bcurve;
  std::optional<Offset> offset;
  bool isFinal = false;  // stays through backups

  void InitDefault() { *this = SubstituteGeomProperties(); }
  void DefineSubstituteCylinder(const Dir& cylinderAxis, const Vec& axisPoint, double cylinderRadius);
  void DefineSubstituteValue(double distance, DimSysOffsetCurveSide side) { offset = {distance, side}; }
};

}  // namespace VOVERAD019
