// The ways to change faces between which the host chooses.

#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/CutAndPaster.h"
#include "modelling/FaceChanger.h"
#include "modelling/Model.h"
#include "modelling/operations/Operation.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "update/RunningEdit.h"
#include "update/bodies/RigidFeatureChange.h"
#include "update/bodies/UpdateChangeRecord.h"

namespace VOVERAD019 {

int RigidFeatureChange::UpdateModelByFaceChange() {
  const QOR::UpdateMethod method = interaction_.GetUpdateMethod();
  // Cutting into lumps is possible only with step faces off, in dragging as well, and with a grow
  // type that is not fixed.
  const bool canCut = interaction_.GetStepFaceType() == QOR::StepFaceOff &&
                      interaction_.GetStepFaceTypeDragging() == QOR::StepFaceOff &&
                      interaction_.GetGrowFaceType() != QOR::GrowFaceTypeFixed;
  if (canCut && method == QOR::UpdateMethodAutomatic) return ChangeFacesBetweenLumps();
  // Saved before the first try, so that a second one by lumps starts from the same operations.
  changer_.BackupOperationPacket();
  const int error = ChangeFacesOnce(nullptr);
  // Only the method with recovery gets a second try, and only after an error that is no abort. The
  // other methods answer with what the first try gave.
  if (!canCut || method != QOR::UpdateMethodAutomaticRecovery || !error || error == KYMUtils::kAborted) return error;
  changer_.RestoreOperationPacket();
  return ChangeFacesBetweenLumps();
}

// Without lumps the faces are changed in one go. The options are built anew for each try; with no
// operation staged they keep their defaults, apart from the vertex positions of this pass.
int RigidFeatureChange::ChangeFacesOnce(CutAndPaster* lumps) {
  FaceChangeOptions options;
  if (Operation* const operation = operations_.GetFirstOperation()) operation->SetUpFaceChangeOptions(options);
  for (const auto& [vertex, position] : edit_.update.pass.replacementVertexPositions) {
    options.AddVertexData(vertex, position, interaction_.GetModellingTolerance());
  }
  return changer_.ChangeFaces({.options = &options,
                               .mappings = mappings_,
                               .report = &edit_.update.pass.faceChangeReport,
                               .cutAndPaster = lumps});
}

// A lump that fails is changed with the rest in the next try. Each failure costs at least one lump.
int RigidFeatureChange::ChangeFacesBetweenLumps() {
  changer_.BackupOperationPacket();
  changer_.ApplyLaminarEdgeControls(changer_.TestGetFaceChangeOptions());
  changer_.FilterOperations();
  std::vector<int> faces = changer_.GetFacesForCutAndPaste();
  if (faces.empty()) {
    // Takes back the edge controls and the filtering above, so the plain change works on the
    // operations as they were.
    changer_.RestoreOperationPacket();
    return ChangeFacesOnce(nullptr);
  }
  const QORBody body = QORBody::QORBodyOfEntity(faces.front());
  CutAndPaster lumps(interaction_);
  // Comes before the lumps are formed, and has its counterpart in RestoreRigidFeatureData after
  // success.
  lumps.PrepareRigidFeatureData(body, faces);
  int triesLeft = 0;
  {
    const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::FormCutAndPasteLumps);
    // If three lumps are formed, triesLeft is 4, which allows the first try and four more. The
    // count bounds the loop even if the failures do not end by themselves.
    triesLeft = lumps.FormCutAndPasteLumps(faces, update_.GetSolver()->GetEntityGroups()) + 1;
  }
  const std::size_t wanted = lumps.GetFacesToCut().size();

  // Saved a second time, now after the filtering, so that the retries begin with the filtered
  // operations.
  changer_.BackupOperationPacket();
  int error = ChangeFacesOnce(&lumps);
  // Only a failed cut or paste is worth another try. Other errors, an abort among them, end the
  // loop at once.
  while ((error == Model::kCutFailed || error == Model::kPasteFailed) && triesLeft-- > 0) {
    changer_.RestoreOperationPacket();
    error = ChangeFacesOnce(&lumps);
  }
  if (!error) {
    lumps.RestoreRigidFeatureData(body);
    // Filled only after success, so GetReplacedEntities does not speak of tries that failed.
    replacedEntities_.insert(lumps.GetEntityReplacementMap().begin(), lumps.GetEntityReplacementMap().end());
  }
  // The count grows by the faces that have left the list since the lumps were formed: with 10 at
  // first and 4 now, by 6.
  interaction_.IncreaseCutAndPasteCount(static_cast<int>(wanted - lumps.GetFacesToCut().size()));
  // Records are written after a failure too, so the history of the lumps is kept in either case.
  AppendLumpUpdateRecords(lumps.GetLumps());
  return error;
}

void RigidFeatureChange::AppendLumpUpdateRecords(const std::vector<CutAndPasteLump>& lumps) {
  for (const CutAndPasteLump& lump : lumps) {
    UpdateChangeRecord& record = edit_.update.changeRecords.emplace_back(lump.faces, lump.pastedFaces);
    for (const auto& [method, result] : lump.history) {
      // Methods and results are added in step, so the same index in both lists means the same try
      // of the lump.
      record.methods.push_back(method);
      record.results.push_back(result);
    }
  }
}

}  // namespace VOVERAD019
