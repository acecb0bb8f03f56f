/*
 * Copies, cuts, deletes and reorders faces and makes blend unders, each by a toolkit call wrapped
 * in a ModelChange. The methods name the bodies involved and pass the call as a step that also
 * fills the tracking records. RunByRecords is handed these records themselves, while RunByMarks
 * gets a function that writes them to the tracking data. An empty list of faces or blends is
 * success with nothing done, but a feature without faces to delete is an error.
 */
#include <list>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "features/blends/KYMBlendStructs.h"
#include "interaction/InteractionBase.h"
#include "modelling/Model.h"
#include "modelling/ModelChange.h"

namespace VOVERAD019 {
namespace {

QOR::Version VersionOf(Interaction* interaction) { return BaseOf(interaction)->GetInterfaceVersion(); }

}  // namespace

int Model::FaceCopy(Interaction* interaction, const std::vector<int>& faces, const KYM_FACE_copy_o_s& options,
                    int& body) {
  // With no faces the caller's body keeps its value.
  if (faces.empty()) return 0;
  KYMEntityTrackInfo tracking;
  const auto copy = [&] { return KYMUtils::FaceCopy(VersionOf(interaction), faces, options, body, &tracking.held); };
  return ModelChange::RunByRecords(interaction, ModelChange::GetBodiesOf(faces), copy, tracking.held);
}

int Model::FaceCut(Interaction* interaction, const std::vector<int>& faces, const KYM_FACE_cut_o_s& options,
                   int& body) {
  if (faces.empty()) return 0;
  KYMEntityTrackInfo tracking;
  const auto cut = [&] { return KYMUtils::FaceCut(VersionOf(interaction), faces, options, body, &tracking.held); };
  return ModelChange::RunByRecords(interaction, ModelChange::GetBodiesOf(faces), cut, tracking.held);
}

int Model::FaceDelete(Interaction* interaction, const std::vector<int>& faces, const KYM_FACE_delete_o_s& options) {
  if (faces.empty()) return 0;
  KYMEntityTrackInfo tracking;
  return ModelChange::RunByMarks(
      interaction, ModelChange::GetBodiesOf(faces),
      [&] { return KYMUtils::FaceDelete(VersionOf(interaction), faces, options, &tracking.held); },
      [&](ModelChange& change) { change.GenerateKYMTrackingData(tracking.held); });
}

int Model::FaceReorderBlends(Interaction* interaction, const std::vector<int>& blends, const std::vector<int>& others,
                             const KYM_FACE_reorder_blends_o_s& options) {
  if (blends.empty() || others.empty()) return 0;
  std::set<QORBody> bodies = ModelChange::GetBodiesOf(blends);
  // A body with faces in both lists stays in the set once.
  bodies.merge(ModelChange::GetBodiesOf(others));
  KYMEntityTrackInfo tracking;
  return ModelChange::RunByMarks(
      interaction, bodies,
      [&] { return KYMUtils::FaceReorderBlends(VersionOf(interaction), blends, others, options, &tracking.held); },
      [&](ModelChange& change) { change.GenerateKYMTrackingData(tracking.held); });
}

int Model::FaceMakeBlendUnders(Interaction* interaction, const KYMBlendStructs& blends, KYMEntityTrackInfo& tracking,
                               const std::function<bool()>& canUse) {
  const std::vector<int>& faces = blends.GetBlendFaces();
  if (faces.empty()) return 0;
  const auto make = [&] {
    std::vector<int> unders;
    const int error =
        KYMUtils::FaceMakeBlendUnders(VersionOf(interaction), faces, blends.GetRecords(), unders, &tracking.held);
    // canUse is asked only after the toolkit has succeeded, when tracking is already filled. A
    // toolkit error of 7 comes back as 7, a success that canUse turns down becomes
    // kTrackingFailed, and one that it accepts gives 0.
    return error || canUse() ? error : kTrackingFailed;
  };
  return ModelChange::RunByRecords(interaction, ModelChange::GetBodiesOf(faces), make, tracking.held);
}

// Asks for the faces of all siblings before the first deletion, so a sibling that cannot be read
// ends the method before any face is deleted.
int Model::DeleteFeatureFaces(Interaction* interaction, int feature) {
  std::vector<int> siblings;
  BaseOf(interaction)->GetFeatureMultipleBodyParameters(feature)->FindRPFSiblingFeatures(feature, siblings);
  std::vector<std::vector<int>> faces;  // of each sibling that has some
  std::set<QORBody> bodies;
  for (const int sibling : siblings) {
    std::vector<int> topols;
    if (!KYMUtils::AskSingleFeatureTopols(sibling, topols)) return kTrackingFailed;
    if (topols.empty()) continue;
    bodies.insert(QORBody::QORBodyOfEntity(sibling));
    faces.push_back(std::move(topols));
  }
  if (faces.empty()) return kTrackingFailed;

  // One holder for each toolkit call; a list can grow without moving the holders it already has.
  std::list<KYMEntityTrackInfo> tracking;
  const auto deleteAll = [&] {
    for (const std::vector<int>& ofSibling : faces) {
      // The first error ends the loop and goes to RunByMarks as the result of the whole step;
      // nothing is undone here.
      if (const int error =
              KYMUtils::FaceDelete(VersionOf(interaction), ofSibling, {}, &tracking.emplace_back().held)) {
        return error;
      }
    }
    return 0;
  };
  return ModelChange::RunByMarks(interaction, bodies, deleteAll, [&](ModelChange& change) {
    // The records are told sibling by sibling, in the order of deletion.
    for (const KYMEntityTrackInfo& ofSibling : tracking) change.GenerateKYMTrackingData(ofSibling.held);
  });
}

}  // namespace VOVERAD019
