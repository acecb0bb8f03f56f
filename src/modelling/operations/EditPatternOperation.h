#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class CircularPattern;
class Pattern;
class RectangularPattern;

// Adds and removes occurrences of a pattern, and changes its spacings on the way.
class EditPatternOperation : public Operation {
 public:
  EditPatternOperation(Interaction* interaction, CircularPattern* pattern,
                       const std::vector<QOR::EditFacePatternActionType>& actions, const double* spacing);
  EditPatternOperation(Interaction* interaction, RectangularPattern* pattern,
                       const std::vector<QOR::EditFacePatternActionType>& xActions,
                       const std::vector<QOR::EditFacePatternActionType>& yActions, const double* xSpacing,
                       const double* ySpacing);
  ~EditPatternOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  Pattern* GetPattern() const { return pattern_; }
  bool HasActions() const;

 private:
  Pattern* const pattern_;
};

}  // namespace VOVERAD019
