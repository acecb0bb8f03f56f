// The change of faces: the heart of an update.

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/FeatureCycles.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/operations/OperationsManager.h"
#include "update/RigidFeatureRecord.h"
#include "update/SmallChangeDetector.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Group by group; the first that fails ends it.
bool UpdateManager::ApplyFaceTransforms(OperationsManager& operations, SolvedChanges& changes,
                                        QOR::ResultType& result) {
  // Emptied once for the pass; each group then adds its own changes.
  appliedFaceChanges_.clear();
  // Faces are used up as they change, and a further pass needs the connections again.
  ConfigureConnectionArray connections = *connections_;
  for (auto& group : changes.entities.SplitBodyEntityChangesInCompatibleGroups(*interaction_, &operations)) {
    // The groups share one copy of the connections, so a later group works with what the earlier
    // ones have left.
    if (!ChangeGroup(group.bodies, group.changes, connections, operations, changes, result)) return false;
  }
  return true;
}

// Sets up a changer for the bodies of one group and changes their faces, by way of the rigid
// features if there are any. It succeeds only if the setup and the change both succeed and no
// feature was discovered on the way.
bool UpdateManager::ChangeGroup(const std::set<QORBody>& bodies, std::map<int, GeometryChangeForUpdate>& group,
                                ConfigureConnectionArray& connections, OperationsManager& operations,
                                SolvedChanges& changes, QOR::ResultType& result) {
  // Recorded before the setup, so the changes of a group that fails are listed too.
  appliedFaceChanges_.insert(group.begin(), group.end());
  const bool isPreviewed = interaction_->GetPreviewMode() != QOR::PreviewModeOff;
  FaceChanger changer(interaction_, bodies,
                      isPreviewed || interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn, &changes.solution,
                      connections, *laminarEdgeControls_, operations.GetStepFaceType(),
                      interaction_->GetStepFaceType());
  const bool isSetUp = changer.Setup(group, &operations, this, &changes.bodyGeometries);
  if (!isSetUp) result = QOR::ResultTypeFailed;
  // Emptied after the setup, so that the test at the end sees only what changing the faces of this
  // group has discovered.
  discoveredFeatures_.clear();
  // A preview of failures goes on after a failed setup, but the method still returns false at its
  // end.
  if (!isSetUp && interaction_->GetPreviewMode() != QOR::PreviewModeFailureOnly) return false;

  const std::vector<int> faces = changer.GetFacesToChange();
  const bool reportsSmallChanges = interaction_->GetSmallChangeReportingFlag();
  if (reportsSmallChanges) {
    // Made for the first group that needs it and kept for those that follow.
    if (!smallChanges_) smallChanges_ = std::make_unique<SmallChangeDetector>(*interaction_);
    // The state of the faces must be recorded before they change; the comparison below needs it.
    smallChanges_->RecordEntityData({faces.begin(), faces.end()});
  }
  // The hook gets the changer ready for use, with no face changed yet.
  if (hooks_.faceChanger) hooks_.faceChanger(&changer);
  const bool isChanged =
      rigidFeatures_.empty() ? changer.ChangeFaces() == 0 : UpdateRigidKYMFeats(bodies, changer, result);
  interaction_->SetFaceChangedFaces({faces.begin(), faces.end()});
  if (reportsSmallChanges) smallChanges_->ProcessTrackingData(*interaction_->GetTrackingManager());
  // Discovered features fail the group even though its faces were changed.
  return isSetUp && isChanged && discoveredFeatures_.empty();
}

}  // namespace VOVERAD019
