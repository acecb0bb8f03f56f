/*
 * Edits blends, chamfers and laminar edges directly on a model and turns the outcome into a result
 * for the host. ChangeBlends, EditChamferChains and ApplyLaminarEdgeControls share one path: they
 * gather what else must change into a Dependents, build a FaceChanger from it, tell it what to do
 * and run ChangeFaces, where 0 means success. Dead entities are refused before anything is
 * gathered for blends and chamfers. Two ways leave that path: chamfers on drawings go through an
 * update with an operation, and MakeBlendUnders calls the model itself.
 */
#include "modelling/BlendEdits.h"

#include <algorithm>
#include <set>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/blends/KYMBlendStructs.h"
#include "features/blends/MissingBlendUnders.h"
#include "features/chamfers/ChamferChainArray.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/Model.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/operations/SelectionChecks.h"
#include "modelling/options/EditChamfersOptions.h"

namespace VOVERAD019 {
namespace {

// Who names one piece of a round chamfer means all.
void AddPieces(QOR::Version version, ChamferDataUnit::Chains& chains) {
  // The flat list grows at its end: the call below appends the further pieces and answers, for
  // each, the index of the face it belongs to. With faces {10, 20} and an answer of {0, 0, 1}, the
  // list might become {10, 20, 11, 12, 21}: 11 and 12 get the record of 10, and 21 that of 20.
  std::vector<int> faces = ChamferDataUnit::GetChamferEntitiesOfChains(chains);
  // Taken before the call, as this is where the first appended piece will stand.
  std::size_t added = faces.size();
  for (const std::size_t named : KYMUtils::AddPieces(version, faces)) {
    const int piece = faces[added++];
    for (std::vector<ChamferDataUnit>& chain : chains) {
      const auto own = std::ranges::find(chain, faces[named], &ChamferDataUnit::chamferEntity);
      if (own == chain.end()) continue;
      // Copied before push_back, which may move the chain's storage and leave own dangling. For
      // the same reason the loop ends right after it.
      ChamferDataUnit other = *own;
      other.chamferEntity = piece;
      chain.push_back(std::move(other));
      break;
    }
  }
}

// What follows the changed faces.
struct Dependents {
  ReblendChainArray reblends;
  OffsetDataArray offsets;
  ChamferChainArray chamfers;
  LaminarEdgeControlDataUnitArray laminarEdges;
  CoincidentControlDataArray coincidents;

  // Fill the collections before calling this. Those left empty are handed over as well.
  FaceChanger MakeFaceChanger(Interaction* interaction, QOR::StepFaceType selectedFaces,
                              QOR::StepFaceType otherFaces) const {
    return {interaction, reblends, offsets, chamfers, laminarEdges, coincidents, selectedFaces, otherFaces};
  }
};

}  // namespace

QOR::ResultType MakeBlendUnders(Interaction* interaction, std::vector<BlendDataUnit>& blends) {
  if (blends.empty()) return QOR::ResultTypeFailed;  // as when no under is missing
  KYMEntityTrackInfo tracking;
  // Handed over as a callback because it needs the tracking that belongs to the call below. It
  // holds references to locals, so it must not be kept beyond that call.
  const auto match = [&] {
    return MatchNotchBlendsToMissingUnders(interaction->GetInterfaceVersion(), blends, tracking);
  };
  return ConvertKYMErrorToResult(Model::FaceMakeBlendUnders(interaction, KYMBlendStructs(blends), tracking, match));
}

QOR::ResultType ChangeBlends(Interaction* interaction, const std::vector<BlendDataUnit>& blends) {
  // A set, so that a face named by two records counts once, and so that the check of coincident
  // controls can look faces up.
  std::set<int> faces;
  for (const BlendDataUnit& blend : blends) faces.insert(blend.blendFace);
  if (!AreAlive(*interaction, {faces.begin(), faces.end()})) return QOR::ResultTypeNotFound;
  Dependents dependents;
  const QOR::ResultType result = interaction->FindAllDependentDataRecursivelyFromFaces(
      interaction->GetInterfaceVersion(), interaction->GetModellingTolerance(), true, faces, dependents.reblends,
      dependents.offsets, dependents.chamfers, dependents.laminarEdges, dependents.coincidents);
  if (result != QOR::ResultTypeSuccess) return result;

  for (const CoincidentControlData& control : dependents.coincidents.GetAllCoincidentControlData()) {
    // An invalid control stops the edit unless one of its own faces is being changed. With changed
    // faces {5, 6}, an invalid control on {6, 9} is let through, but one on {8, 9} ends in
    // ResultTypeUndersInvalid, before a face is touched.
    const auto isChanged = [&faces](int face) { return faces.contains(face); };
    if (!control.AreFacesValidForConfigure(interaction) &&
        std::ranges::none_of(control.GetCoincidentFaces(), isChanged)) {
      return QOR::ResultTypeUndersInvalid;
    }
  }
  FaceChanger changer = dependents.MakeFaceChanger(interaction, QOR::StepFaceOff, QOR::StepFaceOff);
  changer.SetupForBlends(blends);
  // Whatever number other than 0 comes back, the caller just learns that it failed.
  return changer.ChangeFaces() == 0 ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

QOR::ResultType EditChamferChains(Interaction* interaction, const ChamferDataUnit::Chains& chains,
                                  const EditChamfersOptions& options) {
  const std::vector<int> chamfers = ChamferDataUnit::GetChamferEntitiesOfChains(chains);
  if (!AreAlive(*interaction, chamfers)) return QOR::ResultTypeNotFound;
  const auto isOfDrawing = [&](int entity) { return interaction->IsProfileOrSketchEntity(entity); };
  // One such entity is enough to send all chains this way.
  if (std::ranges::any_of(chamfers, isOfDrawing)) {  // edges change by an update alone
    OperationsManager operations(interaction);
    operations.CreateEditChamfersOperations(chains);
    // An update that ends without a changed model counts as a failure, too.
    const bool isDone = interaction->Update(&operations) == QOR::UpdateStatusModelChanged;
    return isDone ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  }
  const EditChamfersSettings& settings = options.GetSettings();
  // The caller's chains are const, so the pieces are added to a copy.
  ChamferDataUnit::Chains whole = chains;
  AddPieces(interaction->GetInterfaceVersion(), whole);
  Dependents dependents;
  dependents.reblends.FindAndAddReblendChainData(interaction->GetInterfaceVersion(), settings.reblendFaces);
  // A shell keeps its offsets at the chamfers as well as at the faces that are blended again, so
  // both are searched.
  if (settings.maintainShell) {
    dependents.offsets.FindAndAddOffsetData(interaction, chamfers);
    dependents.offsets.FindAndAddOffsetData(interaction, settings.reblendFaces);
  }
  FaceChanger changer = dependents.MakeFaceChanger(interaction, QOR::StepFaceOff, QOR::StepFaceOff);
  changer.SetupForChamferChains(whole, options);
  return changer.ChangeFaces() == 0 ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

QOR::ResultType ApplyLaminarEdgeControls(Interaction* interaction, const LaminarEdgeControlDataUnitArray& controls) {
  Dependents dependents;
  // The other collections stay empty: nothing but the given controls drives this change.
  dependents.laminarEdges = controls;
  FaceChanger changer =
      dependents.MakeFaceChanger(interaction, interaction->GetStepFaceTypeDragging(), interaction->GetStepFaceType());
  changer.UseAllLaminarEdgeControls();
  return changer.ChangeFaces() == 0 ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

}  // namespace VOVERAD019
