#pragma once

#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

class OperationsManager;

// Flanges, corners and connectors in an update.
class SheetMetalUpdate : public UpdatePart {
 public:
  SheetMetalUpdate(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  StepOutcome GetTransforms(SolvedChanges& changes);
  void CollectJoints(OperationsManager& operations, SolvedChanges& changes) const;  // before the model changes

  // After it has.
  StepOutcome CheckCornerEnds(const SolvedChanges& changes) const;
  StepOutcome UpdateConnectors(OperationsManager& operations, const SolvedChanges& changes);
  StepOutcome CheckWrapCuts() const;

 private:
  friend class UpdateManagerTester;

  void ContourFlangeGetTransforms(SolvedChanges& changes);
  StepOutcome CornerGetTransforms(SolvedChanges& changes);
};

}  // namespace VOVERAD019
