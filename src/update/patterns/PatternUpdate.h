#pragma once

#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

// Patterns in an update: their occurrences follow the one that was solved, and then they take the solved spacing.
class PatternUpdate : public UpdatePart {
 public:
  PatternUpdate(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  void GetTransforms(SolvedChanges& changes);
  StepOutcome UpdatePatternsFromSolver(const SolvedChanges& changes);  // after the model has changed

 private:
  void ScaleSpacings();
  void PatternSetOccurrenceTransforms(const SolvedChanges& changes);  // that the host reads
};

}  // namespace VOVERAD019
