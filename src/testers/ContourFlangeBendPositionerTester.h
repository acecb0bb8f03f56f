#pragma once

#include "sheetmetal/ContourFlangeBendPositioner.h"

namespace VOVERAD019 {

// Of a positioner that has determined what to replace.
class ContourFlangeBendPositionerTester {
 public:
  using Positioner = ContourFlangeBendPositioner;

  // Whether the ends of the bend are divided, before the solve and after it.
  enum class ContourFlangeBendEndCapReplacementType { WholeToWhole, WholeToDivided, DividedToWhole, DividedToDivided };
  static ContourFlangeBendEndCapReplacementType GetReplacementType(const Positioner& positioner) {
    const bool wasDivided = positioner.MakeState(false).IsDivided(), isDivided = positioner.MakeState(true).IsDivided();
    return static_cast<ContourFlangeBendEndCapReplacementType>(2 * wasDivided + isDivided);
  }
  // Each tool stands behind the bar that it was cut from. Null for none, and the same twice when one serves both
  // plates.
  static QORBody GetLowPlateToolBody(const Positioner& positioner) {
    return positioner.tools_.size() > 1 ? positioner.tools_[1] : QORBody();
  }
  static QORBody GetHighPlateToolBody(const Positioner& positioner) {
    return positioner.tools_.size() > 1 ? positioner.tools_.back() : QORBody();
  }
};

}  // namespace VOVERAD019
