/*
 * Changes faces through the toolkit and tells references and tracking what came of it.
 * Model::FaceChange wraps the toolkit call in ModelChange::Run; if the request has a cutAndPaster,
 * lumps are cut before the call and pasted after it. The toolkit's records gather in the caller's
 * tracking, from which replacement events, tracking records and the mappings' new tags are drawn.
 * The toolkit's report is shared state: CallFaceChange clears it before the change, and
 * CheckSweptProfileFaces reads it later.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/CutAndPaster.h"
#include "modelling/FaceChangeRequest.h"
#include "modelling/FaceClashes.h"
#include "modelling/MappingData.h"
#include "modelling/Model.h"
#include "modelling/ModelChange.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Later settings override earlier ones, and the request's own options come first. With repair mode
// on and self-intersection allowed for a profile's face, distantClashes goes from Refuse to Repair
// and back to Refuse, and profilesCross from MayNot to MayCross. The first face stands for all, so
// the list must not be empty.
KYM_FACE_change_o_s GetFaceChangeOptions(Interaction& interaction, const FaceChangeRequest& request) {
  KYM_FACE_change_o_s options = request.options ? *request.options : KYM_FACE_change_o_s();
  const int face = request.faces.front();
  SetUpClashes(interaction, QORBody::QORBodyOfEntity(face), options);
  options.distantClashes = KYM::DistantClashes::Refuse;
  if (interaction.GetRepairDistantClashMode() == QOR::RepairDistantClashModeOn) {
    options.distantClashes = KYM::DistantClashes::Repair;
    options.profilesCross = KYM::ProfilesCross::MayNot;
  }
  if (interaction.GetAllowSelfIntersectingProfileBodies() && interaction.IsProfileEntity(face)) {
    options.profilesCross = KYM::ProfilesCross::MayCross;
    options.selfCrossing = KYM::SelfCrossing::MayCross;
    options.distantClashes = KYM::DistantClashes::Refuse;
    options.growingFaces = KYM::GrowingFaces::None;
  }
  options.mergeFaces = interaction.GetMergeFaces();
  return options;
}

// For the host's test harness.
void RecordFaceChangeParameters(Interaction& interaction, const FaceChangeRequest& request) {
  UnitAccessData& data = interaction.GetUnitAccessData();
  data.faceChangeParameters[0] = request.faces;
  data.faceChangeParameters[1] = request.changeOf;
  data.faceChangeParameters[2].clear();
  for (const KYM_FACE_change_s& change : request.changes) data.faceChangeParameters[2].push_back(change.token);
  data.edgesWithEdgeGeometryData.clear();
  // Without options the loop does not run. The first edge of each array is noted, and an empty
  // array is passed over.
  for (int i = 0; request.options && i < request.options->edgeChangeCount; ++i) {
    const BX_ENTITY_array_s& edges = request.options->edges[i];
    if (edges.count > 0) data.edgesWithEdgeGeometryData.insert(edges.array[0]);
  }
}

int CallFaceChange(Interaction& interaction, const FaceChangeRequest& request, const KYM_FACE_change_o_s& options,
                   KYMEntityTrackInfo& tracking) {
  // The lumps may have taken over all the faces; then nothing is left for the toolkit, which
  // counts as success.
  if (request.faces.empty()) return 0;
  // Cleared first, so that the report read after the call does not hold records of an earlier one.
  KYMUtils::ClearReport();
  RecordFaceChangeParameters(interaction, request);
  const StageTimer timer(interaction.GetInfoCollector(), InfoCollectorType::KYMFaceChange);
  const int error = KYMUtils::FaceChange(interaction.GetInterfaceVersion(), request.faces, request.changeOf,
                                         request.changes, interaction.GetModellingTolerance(), options, &tracking.held);
  if (request.report) KYMUtils::GetReportRecords(*request.report);
  return error;
}

// Rigid lumps are taken out before the change, and put back behind it.
int ChangeFacesBetweenLumps(Interaction& interaction, const FaceChangeRequest& request,
                            const KYM_FACE_change_o_s& options, KYMEntityTrackInfo& tracking) {
  CutAndPaster& lumps = *request.cutAndPaster;
  std::set<int> cutFaces;
  if (!lumps.CutFaces(cutFaces)) {
    lumps.ResetAfterFailure();
    return Model::kCutFailed;
  }
  // The cut faces are taken out of a copy, and the caller's request stays whole.
  FaceChangeRequest rest = request;
  lumps.RemoveCutFacesFromFaceChange(cutFaces, rest);
  const int error = CallFaceChange(interaction, rest, options, tracking);
  lumps.RecordFaceChangeResult(error ? 1 : 0);
  // With no lump active the failure is not put down to the lumps, and the toolkit's error goes
  // back as it is.
  if (error && lumps.GetNumberOfActiveLumps() == 0) return error;
  if (!error && lumps.PasteFaces()) return 0;
  lumps.ResetAfterFailure();
  if (!error) return Model::kPasteFailed;
  // The change failed while lumps were active. They are switched off, and kCutFailed takes the
  // place of the toolkit's error, so a caller can tell the two cases apart.
  lumps.DeactivateAllLumps();
  return Model::kCutFailed;
}

// Faces of a profile's sweep must not have become free-form.
bool CheckSweptProfileFaces(Interaction& interaction) {
  const UpdateManager* const updateManager = interaction.GetUpdateManager();
  if (!updateManager || !updateManager->GetProfileSweepManager()) return true;
  KernelReport report;
  KYMUtils::GetReportRecords(report);
  BXUtils& kernel = interaction.GetBXUtils();
  const auto isFreeForm = [&](int face) {
    // A copy for the mapping to work on, as face itself is read again below.
    int edge = face;
    if (!kernel.EntityIsValid(face) || !updateManager->MapToProfileEdgeIfEntityIsSweptFace(edge)) return false;
    const int surface = kernel.EntityGetGeometry(face);
    Dir direction;
    int profile = 0;
    // A surface that is no sweep counts as free-form if it is a B-surface. A swept one is judged
    // by its profile: B-curves and conics count, other curves do not.
    if (!kernel.SweptSurfaceGetData(surface, direction, profile))
      return kernel.EntityIsClass(surface, EntityClass::Bsurface);
    return kernel.EntityIsClass(profile, EntityClass::Bcurve) || kernel.EntityIsClass(profile, EntityClass::Conic);
  };
  // Only records of extended surfaces matter, and one free-form face in their lists fails the
  // check.
  return std::ranges::none_of(report.records, [&](const ReportRecord& record) {
    return record.value == KYM::Report::ExtendedSurfaces &&
           std::ranges::any_of(record.firstLists,
                               [&](const auto& faces) { return std::ranges::any_of(faces, isFreeForm); });
  });
}

// Writes the records in the order of the work: cut, change, paste. The lumps' data is cleared
// last, since their records and pasted faces are read until then.
void RecordTracking(ModelChange& change, const FaceChangeRequest& request, const KYMEntityTrackInfo& tracking) {
  CutAndPaster* const lumps = request.cutAndPaster;
  if (lumps) {
    for (const KYM_ENTITY_track_r_s* const cut : lumps->GetCutTrackRecords()) change.GenerateKYMTrackingData(*cut);
  }
  change.GenerateKYMTrackingData(tracking.held);
  if (lumps) {
    for (const KYM_ENTITY_track_r_s* const paste : lumps->GetPasteTrackRecords())
      change.GenerateKYMTrackingData(*paste);
    change.GetInteraction().SetCutAndPasteFaces(lumps->GetPastedReferenceFaces());
    lumps->ClearKYMData(false);
  }
}

}  // namespace

int Model::FaceChange(Interaction& interaction, const FaceChangeRequest& request, KYMEntityTrackInfo& tracking) {
  if (request.faces.empty()) return 0;
  const StageTimer timer(interaction.GetInfoCollector(), InfoCollectorType::FaceChange);
  const auto changeFaces = [&] {
    const KYM_FACE_change_o_s options = GetFaceChangeOptions(interaction, request);
    return request.cutAndPaster ? ChangeFacesBetweenLumps(interaction, request, options, tracking)
                                : CallFaceChange(interaction, request, options, tracking);
  };
  // Replacements come after the reference events, because they erase from those the deletions and
  // creations they stand for. A failed check of swept faces ends the search before events are
  // made.
  const auto findEvents = [&](ModelChange& change) {
    if (!CheckSweptProfileFaces(interaction) || !change.GenerateReferenceEvents()) return false;
    change.GenerateReplacementEvents(tracking.held);
    if (request.cutAndPaster) {
      change.GenerateReplacementEvents(request.cutAndPaster->GetReferenceEntitiesAfterPaste());
    }
    return true;
  };
  const int error =
      ModelChange::Run(interaction, {.bodies = request.bodies,
                                     .step = changeFaces,
                                     .findEvents = findEvents,
                                     .addRecords = [&](ModelChange& c) { RecordTracking(c, request, tracking); },
                                     .isTopologyChanged = request.isTopologyChanged,
                                     .features = request.features});
  if (error) return error;
  // Reached after success only, so a failed change leaves the tags of the mappings alone.
  for (MappingData* const mapping : request.mappings) mapping->UpdateTagsFromTracking(tracking.held);
  return 0;
}

}  // namespace VOVERAD019
