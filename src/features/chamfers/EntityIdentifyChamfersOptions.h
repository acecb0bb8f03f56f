#pragma once

#include <numbers>

#include "host/Enums.h"

namespace VOVERAD019 {

// How chamfers are to be identified for one question.
struct EntityIdentifyChamfersOptions {
  static constexpr double kUnset = -1;
  static constexpr double kDegree = std::numbers::pi / 180;

  QOR::Version version{};
  double tolerance = 1e-6;
  bool findGeometricEdgeChamfers = false;  // either of the two asks for the geometric search
  bool findGeometricChamfers = false;
  bool identifyLabelledChamfers = true;
  bool takesTwoSizes = false;                                       // also chamfers that reach farther on one side
  QOR::ChamferType offsetChamferType = QOR::ChamferTypeEdgeOffset;  // in which sizes are measured
  bool chainChamfers = false;
  bool includeSheetMetal = false;

  // Bounds of the geometric search: the angle between a chamfer's unders, its size, and how much larger they are.
  double underAngleLow = 20 * kDegree;
  double underAngleHigh = 160 * kDegree;
  double offsetLow = kUnset;
  double offsetHigh = kUnset;
  double minimumUnderRatio = kUnset;

  bool operator==(const EntityIdentifyChamfersOptions&) const = default;
};

}  // namespace VOVERAD019
