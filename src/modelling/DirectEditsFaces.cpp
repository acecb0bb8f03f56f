/*
 * Deletes, cuts, copies and pastes faces for the host. Each edit turns the host's settings into
 * the toolkit's options, runs one call of Model and converts the toolkit's error into a result.
 * Deleting and cutting share the rule on which pieces of round faces go along, while cutting and
 * copying share the step that makes an instance of the new body.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitList.h"
#include "features/ModelDataCache.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"
#include "modelling/options/CutOptions.h"
#include "modelling/options/KYMDeleteFacesOptions.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019 {
namespace {

// Blends within a region that goes: the toolkit only takes them for blends when they are labelled.
void LabelInteriorBlends(Interaction& interaction, const std::vector<int>& faces, const std::vector<int>& knownBlends,
                         TemporaryNotchBlendLabelManager& labels) {
  std::vector<int> interior = BaseOf(interaction).GetBXUtils().FacesGetEnclosedFaces(faces);
  // Blends that the caller has listed are known already and need no label.
  std::erase_if(interior, [&](int face) { return std::ranges::find(knownBlends, face) != knownBlends.end(); });
  if (interior.empty()) return;
  const ModelQuestion cache = BaseOf(interaction).Model();
  std::vector<int> blends;
  // The cache is lent the label manager while it answers. EntityIsBlend is called for the labels
  // that this leaves there; the list of blends is not read. The manager belongs to the caller and
  // may be gone before the cache, so it is taken away again right after.
  cache->SetTemporaryNotchBlendLabelManager(&labels);
  cache->EntityIsBlend(interior, blends);
  cache->SetTemporaryNotchBlendLabelManager(nullptr);
}

// Only who leaves an opening can take one piece of a round face away.
std::vector<int> GetFacesToRemove(Interaction* interaction, std::vector<int> faces, bool leavesOpening) {
  // Where the gap is to be closed, the pieces of a round face go together. faces is a copy, so the
  // caller's list does not grow.
  if (!leavesOpening) KYMUtils::AddPieces(BaseOf(interaction)->GetInterfaceVersion(), faces);
  return faces;
}

// Without a new body the answer is the same, whatever the toolkit says.
QOR::ResultType PlaceNewBody(Interaction* interaction, int error, int body, Instance*& instance) {
  // An error counts here just when there is a body: error 5 with body 12 is converted and leaves
  // instance untouched. Error 5 without a body gives a null instance and ResultTypeFailed, just as
  // no error and no body would.
  if (error && body) return ConvertKYMErrorToResult(error);
  // The new body stays where the faces were.
  const KernelMatrix identity = Xform().ToKernelTransform();
  instance = body ? Instance::Create(interaction, QORBody::FromTag(body), &identity) : nullptr;
  return instance ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

}  // namespace

QOR::ResultType DoDeleteFaces(Interaction* interaction, const std::vector<int>& faces,
                              const DeleteFacesOptions& options) {
  const DeleteFacesSettings& settings = options.GetSettings();
  const auto isOfListedBlend = [&](const DeleteFacesSettings::BlendCap& cap) {
    return std::ranges::find(settings.blendFaces, cap.blend) != settings.blendFaces.end();
  };
  // A cap must belong to one of the listed blends: with blendFaces {4, 5}, a cap for blend 6 is
  // refused before anything is labelled or deleted. Without caps the test passes.
  if (!std::ranges::all_of(settings.blendCaps, isOfListedBlend)) return QOR::ResultTypeBlendCapUnfit;

  // Declared out here so that the labels live until FaceDelete has run. Inside the block below
  // they would be gone before the toolkit could see them.
  TemporaryNotchBlendLabelManager labels(*interaction);
  if (settings.blendRecognitionMethod == QOR::BlendRecognitionMethodInferConsumedUnders) {
    LabelInteriorBlends(*interaction, faces, settings.blendFaces, labels);
  }
  const bool leavesOpening = settings.healAction == QOR::DeleteFacesOptionsHealActionNo ||
                             settings.healAction == QOR::DeleteFacesOptionsHealActionLaminar;
  return ConvertKYMErrorToResult(Model::FaceDelete(interaction, GetFacesToRemove(interaction, faces, leavesOpening),
                                                   KYMDeleteFacesOptions(settings).GetOptions()));
}

QOR::ResultType DoCutFaces(Interaction* interaction, const std::vector<int>& faces, int value, CutOptions* options,
                           Instance*& instance) {
  const CutSettings& settings = options->GetSettings();
  // Decides both the healing and whether all pieces of round faces go, so the two can't disagree.
  // options must not be null.
  const bool leavesOpening = settings.healAction == QOR::CutOptionsHealActionLaminar;
  const KYM_FACE_cut_o_s cut = {.value = value,
                                .report = settings.reportMethods ? KYM::ReportMethods::Yes : KYM::ReportMethods::No,
                                .mappingCount = static_cast<int>(settings.mappings.size()),
                                .mappings = ToolkitList(settings.mappings),
                                .methodCount = static_cast<int>(settings.methods.size()),
                                .methods = ToolkitList(settings.methods),
                                .heal = leavesOpening ? KYM::Heal::LeaveLaminar : KYM::Heal::CloseOrCap,
                                .dependentBlends = settings.includeDependentBlends};
  // Starts at 0, by which PlaceNewBody knows that no body was made.
  int body = 0;
  const int error = Model::FaceCut(interaction, GetFacesToRemove(interaction, faces, leavesOpening), cut, body);
  return PlaceNewBody(interaction, error, body, instance);
}

QOR::ResultType DoCopyFaces(Interaction* interaction, const std::vector<int>& faces, int value, CopyOptions*,
                            Instance*& instance) {
  int body = 0;
  std::vector<int> all = faces;
  // A copy takes all pieces in every case, as there is no opening to leave.
  KYMUtils::AddPieces(BaseOf(interaction)->GetInterfaceVersion(), all);
  const int error = Model::FaceCopy(interaction, all, {.value = value}, body);
  return PlaceNewBody(interaction, error, body, instance);
}

QOR::ResultType DoPasteBody(Interaction* interaction, int toolBody, int targetBody, int transf, PasteOptions* options) {
  constexpr int kPasteOfMeshes = 50261, kPasteOfBodies = 50260;
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  // Both bodies must have the category. A mixed pair is pasted with the token for bodies.
  const bool areMeshes = kernel.BodyHasGeometryCategory(toolBody) && kernel.BodyHasGeometryCategory(targetBody);
  const PasteSettings& settings = options->GetSettings();
  // The host's type is an offset from AsRemembered: 0 gives AsRemembered itself, and 2 the value
  // two above it. Both enumerations must therefore keep the same order.
  const KYM_BODY_paste_o_s paste = {.type = int(KYM::PasteType::AsRemembered) + settings.type,
                                    .token = areMeshes ? kPasteOfMeshes : kPasteOfBodies,
                                    .reblend = settings.reblend ? KYM::Reblend::Yes : KYM::Reblend::No};
  return ConvertKYMErrorToResult(
      Model::BodyPaste(interaction, QORBody::FromTag(targetBody), QORBody::FromTag(toolBody), transf, paste));
}

}  // namespace VOVERAD019
