#include "modelling/operations/EditPatternOperation.h"

#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "solver/Solver.h"
#include "solver/nodes/PatternSpacing.h"
#include "solver/patterns/SolverPatterns.h"

namespace VOVERAD019 {
namespace {

using Spacing = EditPatternSpacingOperation::Spacing;

Spacing GetSpacingsOf(const RectangularPattern& pattern) {
  if (pattern.GetXDirection() && pattern.GetYDirection()) return Spacing::RectangularBoth;
  return pattern.GetXDirection() ? Spacing::RectangularX : Spacing::RectangularY;
}

std::optional<double> Given(const double* value) { return value ? std::optional(*value) : std::nullopt; }

}  // namespace

EditPatternOperation::EditPatternOperation(Interaction* interaction, CircularPattern* pattern,
                                           const PatternActionList& actions, const double* spacing)
    : EditPatternSpacingOperation(interaction, pattern,
                                  pattern->IsClosed() ? Spacing::ClosedCircular : Spacing::Circular, nullptr),
      given_{pattern->IsClosed() ? pattern->GetSpacingAfter(actions) : Given(spacing)},
      actions_{actions} {}

EditPatternOperation::EditPatternOperation(Interaction* interaction, RectangularPattern* pattern,
                                           const PatternActionList& xActions, const PatternActionList& yActions,
                                           const double* xSpacing, const double* ySpacing)
    : EditPatternSpacingOperation(interaction, pattern, GetSpacingsOf(*pattern), nullptr),
      given_{Given(xSpacing), Given(ySpacing)},
      actions_{xActions, yActions} {}

EditPatternOperation::~EditPatternOperation() = default;

QOR::OperationType EditPatternOperation::GetType() const { return QOR::OperationTypeEditFacePattern; }

void EditPatternOperation::AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) {
  LetSpacingChange();
  construction_ = solver.Patterns().AddEditFacePatternConstruction(GetPattern(), actions_);
  EditPatternSpacingOperation::AddSolverData(solver, allSuitMultipleRigidGroups);
  for (int i = 0; i < 2; ++i) {
    if (dimensions_[i] && !given_[i]) dimensions_[i]->SetRigid(true);
  }
}

void EditPatternOperation::ResetConfigure() {
  construction_ = nullptr;
  EditPatternSpacingOperation::ResetConfigure();
}

void EditPatternOperation::SetupForSolve(Solver& solver) {
  for (int i = 0; i < 2; ++i) {
    if (dimensions_[i] && given_[i]) values_[i] = *given_[i];
  }
  EditPatternSpacingOperation::SetupForSolve(solver);
}

}  // namespace VOVERAD019
