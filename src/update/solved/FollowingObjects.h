#pragma once

#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

class OperationsManager;

// Objects of the host and of the interaction that hang on what an update has moved.
class FollowingObjects : public UpdatePart {
 public:
  FollowingObjects(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  // Before the model changes.
  void CollectBodies(const OperationsManager& operations);  // of faces that may go
  void CollectControlPointCurves(SolvedChanges& changes) const;

  // After it has.
  void MoveInstances(bool onlyDriven);
  void UpdateCoordinateSystemAttributes();
  void TellOfFeatures();
  void DeleteControlPointsOfChangedCurves(const SolvedChanges& changes);
  // Also after a failure, as what they cut may have changed.
  StepOutcome RegenerateSections(const SolvedChanges& changes, OperationsManager& operations, StepOutcome soFar);

 private:
  void NotifyHostOfFeatureTransforms();
  void TrackHoles();

  std::set<QORBody> editedBodies_;
};

}  // namespace VOVERAD019
