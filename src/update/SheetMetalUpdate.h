/*
 * Declares the sheet metal part of an update: transforms and joints are written into a
 * SolvedChanges, which the later corner and connector steps take as const and so only read.
 */
#pragma once

#include "update/SolvedChanges.h"
#include "update/UpdatePart.h"

namespace VOVERAD019 {

class OperationsManager;

// Flanges, corners and connectors in an update.
class SheetMetalUpdate : public UpdatePart {
 public:
  SheetMetalUpdate(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  QOR::ResultType GetTransforms(SolvedChanges& changes);
  void CollectJoints(OperationsManager& operations, SolvedChanges& changes) const;  // before the model changes

  // After it has.
  bool AreCornerEndsKept(const SolvedChanges& changes) const;
  QOR::ResultType UpdateConnectors(OperationsManager& operations, const SolvedChanges& changes);
  QOR::ResultType CheckWrapCuts() const;

 private:
  friend class UpdateManagerTester;

  // Returns no result, unlike its counterpart for corners, which can report a failure to its
  // caller.
  void ContourFlangeGetTransforms(SolvedChanges& changes);
  QOR::ResultType CornerGetTransforms(SolvedChanges& changes);
};

}  // namespace VOVERAD019
