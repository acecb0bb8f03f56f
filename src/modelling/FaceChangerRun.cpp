// From the operations to the changed model.

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "common/Stopwatch.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "modelling/CutAndPaster.h"
#include "modelling/FaceChangeRequest.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/Model.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Whether the host wants a copy to be changed in place of the body itself.
bool HasAlternate(const QORBody& body) {
  // The callback is tested first, so without one no body is looked up.
  return QOR::StaticData::GetGetAlternateEntitiesCallback() && GetAlternateBody(body).IsNotNull();
}

// The callback is used without a test, so call this after HasAlternate has been true for some
// body. The result has one list for each operation, at the same place.
std::vector<std::vector<int>> GetAlternateFaces(const std::vector<FaceOperation>& operations) {
  QOR::Array<int> faces;
  for (const FaceOperation& operation : operations) faces.Add(operation.face);
  QOR::Array<QOR::Array<int>> found;
  QOR::StaticData::GetGetAlternateEntitiesCallback()(faces, BX_CLASS_face, found);

  std::vector<std::vector<int>> alternates(operations.size());
  // The host may answer with fewer lists than it was asked for. The operations beyond them keep an
  // empty list, which means no alternate.
  const std::size_t count = std::min<std::size_t>(operations.size(), found.GetSize());
  for (std::size_t i = 0; i < count; ++i) alternates[i].assign(found[i].begin(), found[i].end());
  return alternates;
}

void UseFirstAlternates(std::vector<int>& entities) {
  for (int& entity : entities) entity = GetFirstAlternate(entity);
}

// What an operation names besides its face becomes what stands for it on the alternate body. Patches see to it
// themselves.
void UseAlternates(KYMFaceChangeOperationData& operation) {
  // Rewrites the operation in place, so it has to be given a duplicate and not the one that the
  // original face uses.
  BXUtils kernel;
  if (FaceOffset* const offset = operation.Get<FaceOffset>()) {
    if (offset->options.reference) offset->options.reference = GetFirstAlternate(offset->options.reference);
  } else if (FaceTaper* const taper = operation.Get<FaceTaper>()) {
    for (int& reference : taper->references) {
      // A reference that is neither face nor edge is kept as it is.
      if (kernel.EntityIsFace(reference) || kernel.EntityIsEdge(reference)) reference = GetFirstAlternate(reference);
    }
    UseFirstAlternates(taper->taperEdges);
    UseFirstAlternates(taper->normalEdges);
  } else if (FaceTransform* const transform = operation.Get<FaceTransform>()) {
    // The duplicate gets a transform entity of its own instead of sharing that of the original.
    transform->transform = kernel.EntityCopy(transform->transform);
  }
}

FaceChangeRequest MakeRequest(const OperationPacket& packet) {
  FaceChangeRequest request;
  request.bodies = packet.bodies;
  // Faces that share an operation object share one record. Operations A, B, A on faces 10, 11, 12
  // give two changes, with changeOf 0, 1, 0. Equal operations in separate objects stay separate,
  // since the pointer is the key.
  std::map<const KYMFaceChangeOperationData*, int> places;
  for (const auto& [face, operation] : packet.operations) {
    const auto [place, isNew] = places.try_emplace(operation, static_cast<int>(request.changes.size()));
    if (isNew) request.changes.push_back(operation->GetKYMRecord());
    request.faces.push_back(face);
    request.changeOf.push_back(place->second);
  }
  return request;
}

}  // namespace

int FaceChanger::ChangeFaces(const FaceChangeRun& run) {
  // With a cut and paste the working operations are used as they stand, without a new filtering.
  if (!run.cutAndPaster) {
    ApplyLaminarEdgeControls(options_);
    FilterOperations();
  }
  // From here on the options of the caller are the ones that count, and they are altered: they
  // take in those gathered here and the profile edge changes below, and keep them after the run.
  if (run.options) run.options->Merge(options_);
  FaceChangeOptions& options = run.options ? *run.options : options_;
  for (const auto& [face, operation] : working_.operations) AddProfileEdgeChange(face, *operation, options);
  if (working_.operations.empty() && working_.laminarEdgeControls.empty()) return 0;

  // Asked before dead faces are removed, because a face that is gone may still have alternates.
  // The other path tests for gone faces by itself.
  if (!working_.operations.empty() && std::ranges::any_of(working_.bodies, HasAlternate)) {
    return ChangeFacesOnAlternateBodies(options, run);
  }
  RemoveDeadFaces(working_);
  return ChangeModel(working_, options, run);
}

// Bodies that have none are changed themselves.
int FaceChanger::ChangeFacesOnAlternateBodies(FaceChangeOptions& options, const FaceChangeRun& run) {
  // Done before the alternates of the faces are asked for.
  if (run.cutAndPaster) run.cutAndPaster->ApplyAlternateEntities();
  const std::vector<std::vector<int>> alternates = GetAlternateFaces(working_.operations);
  OperationPacket packet;
  for (std::size_t i = 0; i < alternates.size(); ++i) {
    const auto [own, operation] = working_.operations[i];
    const QORBody body = BaseOf(interaction_)->EntityGetParentBody(own);
    // A face without alternates is changed itself if its body has none either. When the body has
    // one, the face is left out, so that original and copy are not both changed.
    if (alternates[i].empty() && !HasAlternate(body) && !IsGone(own)) packet.AddOperation(own, operation, body);
    for (const int face : alternates[i]) {
      // Two faces can lead to the same alternate. It keeps the operation it got first, but further
      // patches are still added.
      if (packet.processed.IsFaceInProcessed(face) && !operation->Get<FacePatch>()) continue;
      // One for each alternate face, since each has its references replaced separately.
      KYMFaceChangeOperationData* const copy = KYMFaceChangeOperationData::DuplicateOperation(store_, operation);
      UseAlternates(*copy);
      packet.AddOperation(face, copy, BaseOf(interaction_)->EntityGetParentBody(face));
    }
  }
  if (packet.operations.empty()) return 0;
  // Mappings and tracking of the caller are not handed on; the options go along as an argument of
  // their own.
  return ChangeModel(packet, options, {.report = run.report, .cutAndPaster = run.cutAndPaster});
}

int FaceChanger::ChangeModel(const OperationPacket& packet, FaceChangeOptions& options, const FaceChangeRun& run) {
  // Holds -1 while the change is running and the elapsed seconds afterwards, also when the change
  // returned an error.
  UpdateManager::SetFaceChangeTime(-1);
  const Stopwatch stopwatch;
  int error = 0;
  // When the host always previews, or nothing is to be done, the model is left alone and the
  // result is 0.
  if (!packet.operations.empty() && BaseOf(interaction_)->GetPreviewMode() != QOR::PreviewModeAlways) {
    FaceChangeRequest request = MakeRequest(packet);
    // The request keeps a pointer, so the options must outlive the call.
    request.options = &options.GetKYMOptions();
    request.mappings = run.mappings;
    request.features = features_;
    request.isTopologyChanged = isTopologyChanged_;
    request.report = run.report;
    request.cutAndPaster = run.cutAndPaster;
    // Stands in when the caller does not want the tracking, as the model change takes a reference.
    KYMEntityTrackInfo ownTracking;
    error = Model::FaceChange(*interaction_, request, run.tracking ? *run.tracking : ownTracking);
  }
  UpdateManager::SetFaceChangeTime(stopwatch.TimeElapsedSeconds());
  return error;
}

void FaceChanger::RemoveDeadFaces(OperationPacket& packet) {
  std::erase_if(packet.operations, [](const FaceOperation& operation) { return IsGone(operation.face); });
}

}  // namespace VOVERAD019
