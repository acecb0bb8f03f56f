#pragma once

#include <vector>

#include "features/patterns/PatternEdits.h"
#include "modelling/operations/EditPatternSpacingOperation.h"

namespace VOVERAD019 {

class CircularPattern;
class EntityPatternStarBase;
class RectangularPattern;

// Adds and removes occurrences of a pattern, and changes its spacings on the way. Those that are not given stay.
class EditPatternOperation : public EditPatternSpacingOperation {
 public:
  EditPatternOperation(Interaction* interaction, CircularPattern* pattern, const PatternActionList& actions,
                       const double* spacing);
  EditPatternOperation(Interaction* interaction, RectangularPattern* pattern, const PatternActionList& xActions,
                       const PatternActionList& yActions, const double* xSpacing, const double* ySpacing);
  ~EditPatternOperation() override;

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  void SetupForSolve(Solver& solver) override;

  const PatternActions& GetActions() const { return actions_; }
  bool HasActions() const { return !actions_[0].empty() || !actions_[1].empty(); }
  EntityPatternStarBase* TestGetConstruction() const { return construction_; }

 private:
  const std::array<std::optional<double>, 2> given_;
  const PatternActions actions_;
  EntityPatternStarBase* construction_ = nullptr;
};

}  // namespace VOVERAD019
