/*
 * Carries rigid groups of faces, the lumps, around a change of faces: they are cut into bodies of
 * their own, the rest is changed, and they are pasted back. Ties of rigid features are noted
 * before and restored afterwards. Lumps must be formed before cutting, and alternates applied
 * before it if they are to count; pasting relies on the bodies and entity maps that cutting leaves
 * in each lump. A lump's isActive flag steers all steps: a failed cut or paste clears it and ends
 * the pass. Two maps, old to cut and cut to pasted, are joined so that references can find their
 * entities again.
 */
#include "modelling/CutAndPaster.h"

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/StageTimer.h"
#include "features/patterns/Pattern.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/FaceChangeRequest.h"
#include "modelling/RigidLumps.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

// Old and new entities stand in the same places.
void AddImages(const KYM_ENTITY_track_r_s& track, std::map<int, int>& images) {
  for (int i = 0; i < track.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = track.records[i];
    if (record.entityClass != KYM::Track::kEntities) continue;
    // The lists may differ in length, and entities without a partner get no entry: old {7, 8} and
    // new {70, 80, 81} give 7 to 70 and 8 to 80, and 81 is dropped.
    for (int j = 0; j < std::min(record.oldCount, record.newCount); ++j) {
      // emplace keeps the first image when an old entity turns up again.
      images.emplace(record.oldEntities[j], record.newEntities[j]);
    }
  }
}

}  // namespace

// Rigid features.

void CutAndPaster::PrepareRigidFeatureData(const QORBody& body, std::vector<int>& candidates) {
  const QOR::Version version = interaction_.GetInterfaceVersion();
  FeatureMultipleBodyParameters& siblings = *interaction_.GetFeatureMultipleBodyParameters(body);
  // Gathered from features, seeds and patterns first and taken out of the candidates in one pass
  // at the end. A face that several of them name does no harm.
  std::set<int> excluded;
  const auto exclude = [&excluded](const std::vector<int>& faces) { excluded.insert(faces.begin(), faces.end()); };
  for (const int feature : interaction_.GetSolver()->GetRigidFeatures()) {
    const int identifier = KYMUtils::AskFeatureIdentifier(feature);
    std::vector<int> onBody;
    // The order counts: FindFeatures fills onBody, which the last test then searches. A feature is
    // passed over unless the body holds this very one, not just another with the same identifier.
    if (!KYMUtils::IsFeature(version, feature) || !body.FindFeatures(identifier, siblings, onBody) ||
        std::ranges::find(onBody, feature) == onBody.end()) {
      continue;
    }
    // Noted before the flag is asked, so a feature without the flag gets its ties back as well.
    // The flag decides just whether its faces leave the candidates. The key is the identifier, by
    // which RestoreRigidFeatureData looks the feature up again.
    FeatureTies& ties = featureTies_[identifier];
    KYMUtils::AskFeatureUnders(feature, siblings, ties.unders, &ties.labels);
    ties.system = interaction_.FindCoordinateSystem(feature);
    if (!FeatureProperties(interaction_.GetFeaturePropertiesAttDefTag(), version, feature).GetFlag()) continue;
    std::vector<int> faces;
    KYMUtils::AskFeatureTopolList(feature, siblings, faces);
    exclude(faces);
  }
  if (interaction_.GetAdaptiveLiftMode()) {
    std::vector<RefDefPair> seeds;
    interaction_.GetOperationsManager()->GetSeedData(seeds);
    for (const RefDefPair& seed : seeds) excluded.insert(seed.entity);
  }
  for (const Pattern* const pattern : interaction_.GetPatterns()) {
    std::vector<Reference*> faces;
    pattern->GetFilteredFaces(faces);
    for (const Reference* const face : faces) excluded.insert(face->GetEntityTag());
  }
  std::erase_if(candidates, [&excluded](int face) { return excluded.contains(face); });
}

// A feature comes back by itself, but without what it stood on.
void CutAndPaster::RestoreRigidFeatureData(const QORBody& body) const {
  BXUtils& kernel = interaction_.GetBXUtils();
  const QOR::Version version = interaction_.GetInterfaceVersion();
  for (const auto& [identifier, ties] : featureTies_) {
    FeatureMultipleBodyParameters siblings = interaction_.GetFeatureMultipleBodyParameters(body)->Anew();
    std::vector<int> features, unders;
    // A feature that is not on the body after the change is passed over, along with its coordinate
    // system.
    if (!body.FindFeatures(identifier, siblings, features) || features.empty()) continue;
    const int feature = features.front();
    // Unders that the feature already has are left alone. The noted ones go in when it has none.
    if (KYMUtils::AskFeatureUnders(feature, siblings, unders) && unders.empty()) {
      FeatureUndersEdit edit;
      for (std::size_t i = 0; i < ties.unders.size(); ++i) {
        // An under may have gone in the change. Its label is dropped with it, so that both lists
        // still match: unders {11, 12} with labels {1, 2} become {12} and {2} when 11 is gone.
        if (!kernel.EntityIsValid(ties.unders[i])) continue;
        edit.newUnders.push_back(ties.unders[i]);
        edit.newLabels.push_back(ties.labels[i]);
      }
      if (!edit.newUnders.empty()) KYMUtils::FeatureSetUnders(version, feature, 0, siblings, edit);
    }
    if (!ties.system || ties.system->GetCoordinateSystemEntity() == feature) continue;
    ties.system->SetCoordinateSystemEntity(feature);
    const std::vector<int> attributes = kernel.EntityGetAttribs(feature, interaction_.GetCoordinateSystemAttDefTag());
    // The system takes over an attribute when its own is no longer valid and the feature carries
    // exactly one. Among several there would be no telling which is meant.
    if (!kernel.EntityIsValid(ties.system->GetAttrib()) && attributes.size() == 1) {
      ties.system->SetAttrib(attributes.front());
    }
  }
}

// Lumps.

int CutAndPaster::FormCutAndPasteLumps(const std::vector<int>& candidates, const EntityGroups& groups) {
  RigidLumps formed = FormRigidLumps(interaction_, candidates, groups);
  lumps_ = std::move(formed.lumps);
  // Kept for PasteLump, which compares them with what the paste has brought to see whether the
  // blends were remade.
  blendNeighbourCounts_ = std::move(formed.blendNeighbourCounts);
  return GetNumberOfActiveLumps();
}

std::set<int> CutAndPaster::GetFacesToCut() const {
  std::set<int> faces;
  for (const CutAndPasteLump& lump : lumps_) {
    if (lump.isActive) faces.insert(lump.faces.begin(), lump.faces.end());
  }
  return faces;
}

int CutAndPaster::GetNumberOfActiveLumps() const {
  return static_cast<int>(std::ranges::count_if(lumps_, &CutAndPasteLump::isActive));
}

void CutAndPaster::DeactivateAllLumps() {
  for (CutAndPasteLump& lump : lumps_) lump.isActive = false;
}

void CutAndPaster::RecordFaceChangeResult(int status) {
  for (CutAndPasteLump& lump : lumps_) {
    // An inactive lump has been changed along with the other faces, so the result of that change
    // is its own. Active ones record their cuts and pastes instead.
    if (!lump.isActive) {
      lump.history.emplace_back(QOR::AppliedUpdateMethodFaceChange, QOR::AppliedUpdateMethodResult(status));
    }
  }
}

void CutAndPaster::ApplyAlternateEntities() {
  const auto ask = QOR::StaticData::GetGetAlternateEntitiesCallback();
  // The flag is set just when there is a callback. Without one it stays false, and CutLump goes on
  // using the lump's own faces. A second call returns here; otherwise the alternates would be
  // appended twice.
  if (!ask || std::exchange(hasAlternates_, true)) return;
  for (CutAndPasteLump& lump : lumps_) {
    if (!lump.isActive) continue;
    QOR::Array<int> faces;
    for (const int face : lump.faces) faces.Add(face);
    QOR::Array<QOR::Array<int>> alternates;
    ask(faces, BX_CLASS_face, alternates);
    for (const auto& ofFace : alternates) {
      lump.alternateFaces.insert(lump.alternateFaces.end(), ofFace.begin(), ofFace.end());
    }
    // No alternate faces can mean two things. If the body has no alternate, the lump stands for
    // itself. If it has one, the list stays empty and CutLump refuses the lump.
    const bool isItself = lump.alternateFaces.empty() && !lump.faces.empty() &&
                          !GetAlternateBody(interaction_.EntityGetParentBody(lump.faces.front())).IsNotNull();
    if (isItself) lump.alternateFaces = lump.faces;
  }
}

// Cutting and pasting. What is cut first is pasted last.

template <class Step>
bool CutAndPaster::ForActiveLumps(bool standingOutFirst, Step step) {
  // Two passes over the lumps, the second for those that the first left out. For A and C standing
  // out and B not, true gives A, C, B and false gives B, A, C. The first step that fails ends both
  // passes; lumps not reached stay active.
  for (const bool standsOut : {standingOutFirst, !standingOutFirst}) {
    for (CutAndPasteLump& lump : lumps_) {
      if (lump.isActive && lump.standsOut == standsOut && !step(lump)) return false;
    }
  }
  return true;
}

bool CutAndPaster::CutFaces(std::set<int>& cutFaces) {
  cutFaces.clear();
  return ForActiveLumps(true, [&](CutAndPasteLump& lump) {
    // A lump that fails is inactive from here on, so another attempt leaves it to the change of
    // faces. Lumps cut before it are already out of their bodies when false is returned.
    lump.isActive = CutLump(lump, cutFaces);
    lump.history.emplace_back(QOR::AppliedUpdateMethodCut, lump.isActive ? QOR::AppliedUpdateMethodResultDone
                                                                         : QOR::AppliedUpdateMethodResultFailed);
    return lump.isActive;
  });
}

bool CutAndPaster::CutLump(CutAndPasteLump& lump, std::set<int>& cutFaces) {
  const std::vector<int>& faces = hasAlternates_ ? lump.alternateFaces : lump.faces;
  if (faces.empty()) return false;
  // Asked before the cut, while the face is still on the body that it leaves. PasteLump needs this
  // body as its target.
  const QORBody source = interaction_.EntityGetParentBody(faces.front());
  // On the heap, because GetCutTrackRecords hands out pointers to the held records. They must keep
  // their address while the vector of tracks grows.
  auto track = std::make_unique<KYMEntityTrackInfo>();
  int body = 0;
  {
    const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::KYMFaceCut);
    if (KYMUtils::FaceCut(interaction_.GetInterfaceVersion(), faces, {}, body, &track->held)) return false;
  }
  lump.source = source;
  lump.cut = QORBody::FromTag(body);
  lump.cutEntities.clear();
  AddImages(track->held, lump.cutEntities);
  // An entry such as 5 to 5 is an entity that was not replaced, while 6 to 60 is one that now
  // lives in the cut body.
  std::erase_if(lump.cutEntities, [](const auto& entry) { return entry.first == entry.second; });  // what stayed
  cutTracks_.push_back(std::move(track));
  // By now the cut has been made and lump.cut is set, so ClearKYMData can still find and delete
  // the body. The lump's faces are not added to cutFaces.
  if (HasSingleNewBoundaryFace(lump)) return false;
  cutFaces.insert(faces.begin(), faces.end());
  return true;
}

// The body has closed over the gap with one face of its own. It would not open again.
bool CutAndPaster::HasSingleNewBoundaryFace(const CutAndPasteLump& lump) const {
  BXUtils& kernel = interaction_.GetBXUtils();
  std::set<int> newFaces;
  for (const int edge : lump.edges) {
    // Some of the lump's edges may not have outlived the cut; they tell nothing.
    if (!kernel.EntityIsEdge(edge)) continue;
    for (const int face : kernel.EdgeGetFaces(edge)) {
      // Faces that were not around the lump before must come from the cut. With facesAround {1, 2,
      // 3} and edges that now lie between 1 and 9 and between 2 and 9, the set is {9} and the lump
      // is refused. No new face, or two of them, would pass.
      if (!lump.facesAround.contains(face)) newFaces.insert(face);
    }
  }
  return newFaces.size() == 1;
}

void CutAndPaster::RemoveCutFacesFromFaceChange(const std::set<int>& cutFaces, FaceChangeRequest& request) const {
  std::vector<int> faces, changeOf;
  std::vector<KYM_FACE_change_s> changes;
  std::map<int, int> places;
  for (std::size_t i = 0; i < request.faces.size(); ++i) {
    // First the changes still in use are collected; the 0 is filled in below. Several faces may
    // share a change, which stays as long as one of them does.
    if (!cutFaces.contains(request.faces[i])) places[request.changeOf[i]] = 0;
  }
  // The map runs in ascending order, so the kept changes keep their order while they close up.
  // Faces {1, 2, 3} with changeOf {0, 1, 2} and face 2 cut leave changes 0 and 2, and changeOf
  // becomes {0, 1}.
  for (auto& [old, place] : places) {
    place = static_cast<int>(changes.size());
    changes.push_back(request.changes[old]);
  }
  for (std::size_t i = 0; i < request.faces.size(); ++i) {
    if (cutFaces.contains(request.faces[i])) continue;
    faces.push_back(request.faces[i]);
    changeOf.push_back(places[request.changeOf[i]]);
  }
  request.faces = std::move(faces);
  request.changeOf = std::move(changeOf);
  request.changes = std::move(changes);
}

bool CutAndPaster::PasteFaces() {
  pastedEntities_.clear();
  const bool isPasted =
      ForActiveLumps(false, [this](CutAndPasteLump& lump) { return lump.isActive = PasteLump(lump); });
  // References are followed once all lumps are back, as each paste may alter what an earlier one
  // has brought.
  if (isPasted) FollowReferences();
  return isPasted;
}

bool CutAndPaster::PasteLump(CutAndPasteLump& lump) {
  // Writes the outcome into the lump's history and answers whether it is a success, so each way
  // out below is a single return.
  const auto record = [&lump](QOR::AppliedUpdateMethodResult result) {
    lump.history.emplace_back(QOR::AppliedUpdateMethodPaste, result);
    return result == QOR::AppliedUpdateMethodResultDone;
  };
  auto track = std::make_unique<KYMEntityTrackInfo>();
  {
    const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::KYMBodyPaste);
    if (KYMUtils::BodyPaste(interaction_.GetInterfaceVersion(), lump.source.tag(), lump.cut.tag(), lump.transform, {},
                            &track->held)) {
      return record(QOR::AppliedUpdateMethodResultFailed);
    }
  }
  // Must come before the track is moved away in the next line, which leaves the pointer null.
  const EntityMap pasted = FindPastedEntities(lump, track->held);
  pasteTracks_.push_back(std::move(track));
  // The paste itself has worked here, but without its blends it counts as failed. The track is
  // already kept by then.
  if (!HaveBlendsBeenRemade(interaction_, blendNeighbourCounts_, pasted)) {
    return record(QOR::AppliedUpdateMethodResultBlendsNotRemade);
  }
  lump.pastedFaces.clear();
  for (const int face : lump.faces) {
    // A face without an image is left out, so pastedFaces may be shorter than faces and the two
    // can't be matched by index.
    if (pasted.contains(face)) lump.pastedFaces.push_back(pasted.at(face));
  }
  pastedEntities_.insert(pasted.begin(), pasted.end());
  return record(QOR::AppliedUpdateMethodResultDone);
}

// By the entity before the cut. Of one that comes back in pieces, the first goes on for it: they all lie where it
// would.
CutAndPaster::EntityMap CutAndPaster::FindPastedEntities(const CutAndPasteLump& lump,
                                                         const KYM_ENTITY_track_r_s& paste) const {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::ProcessReferenceAttributesForPaste);
  EntityMap images, pasted;
  AddImages(paste, images);
  // Joins both steps: 6 to 60 from the cut and 60 to 600 from the paste give 6 to 600. An entity
  // without a valid image gets no entry.
  for (const auto& [old, cut] : lump.cutEntities) {
    const auto image = images.find(cut);
    if (image != images.end() && interaction_.GetBXUtils().EntityIsValid(image->second)) pasted[old] = image->second;
  }
  return pasted;
}

// A later paste may have changed what an earlier one has brought.
void CutAndPaster::FollowReferences() {
  BXUtils& kernel = interaction_.GetBXUtils();
  std::erase_if(pastedEntities_, [&kernel](const auto& entry) { return !kernel.EntityIsValid(entry.second); });
  referenceEntities_.clear();
  for (Reference* const reference : interaction_.GetAllReferences()) {
    // References are looked up by the tag they had before the cut, so this must run before they
    // are given new entities. One whose entity has no image gets no entry.
    const auto pasted = pastedEntities_.find(reference->GetEntityTag());
    if (pasted != pastedEntities_.end()) referenceEntities_[reference] = pasted->second;
  }
}

std::set<int> CutAndPaster::GetPastedReferenceFaces() const {
  std::set<int> entities;
  for (const auto& [reference, entity] : referenceEntities_) entities.insert(entity);
  return entities;
}

// What the toolkit told.

std::vector<const KYM_ENTITY_track_r_s*> CutAndPaster::GetRecords(const Tracks& tracks) {
  std::vector<const KYM_ENTITY_track_r_s*> records;
  // The pointers last until ClearKYMData or the destructor drops the tracks.
  for (const auto& track : tracks) records.push_back(&track->held);
  return records;
}

CutAndPaster::~CutAndPaster() {
  // Cut bodies still held by the lumps belong to this object and are deleted with it.
  AnswerScope::TidyUp([this] { ClearKYMData(false); });
}

void CutAndPaster::ClearKYMData(bool keepBodies) {
  for (CutAndPasteLump& lump : lumps_) {
    // With keepBodies the lumps just forget their bodies. That is for callers for whom the bodies
    // vanish in another way, where deleting them again would hit tags that are no longer theirs.
    if (!keepBodies && lump.cut.IsBody()) lump.cut.Delete(interaction_.GetInterfaceVersion());
    lump.cut.Clear();
    lump.source.Clear();
  }
  cutTracks_.clear();
  pasteTracks_.clear();
}

// The bodies go with the change that is taken back.
void CutAndPaster::ResetAfterFailure() {
  ClearKYMData(true);
  // isActive and history are kept on purpose of the next attempt: it skips the lump that failed,
  // and the history goes on across attempts. cutEntities needs no clearing, since CutLump starts
  // it anew.
  for (CutAndPasteLump& lump : lumps_) lump.pastedFaces.clear();
}

}  // namespace VOVERAD019
