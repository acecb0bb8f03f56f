#pragma once

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class Pattern;

// Changes one spacing of a pattern.
class EditPatternSpacingOperation : public Operation {
 public:
  enum class Spacing : int { RectangularX, RectangularY, Circular = 3 };

  EditPatternSpacingOperation(Interaction* interaction, Pattern* pattern, Spacing spacing, const double* value);
  ~EditPatternSpacingOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  Pattern* GetPattern() const { return pattern_; }
  Spacing GetSpacing() const { return spacing_; }

 private:
  Pattern* const pattern_;
  const Spacing spacing_;
};

}  // namespace VOVERAD019
