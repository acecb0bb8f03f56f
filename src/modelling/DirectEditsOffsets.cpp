/*
 * Creates offset faces at given distances from base faces, and lays offset relations between faces
 * that already exist. DoCreateOffsetFaces checks its groups with CheckCreateOffsetFaces and lets a
 * FaceChanger do the work, while DoMakeOffset builds one relation for each pair of groups and
 * gives them to the body in a single call. In both, the lists run in parallel: entry i of each
 * belongs to the same pair. Faces may consist of several pieces, and each path adds the pieces
 * that the host did not name.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferChainArray.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/DirectEdits.h"
#include "modelling/FaceChanger.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/MakeOffsetOptions.h"

namespace VOVERAD019 {

QOR::ResultType CheckCreateOffsetFaces(Interaction* interaction, const std::vector<std::vector<int>>& faces,
                                       const std::vector<std::vector<int>>& baseFaces,
                                       const std::vector<double>& distances, const CreateOffsetOptions* options) {
  // Missing options count as no alignments. For two groups, zero or two alignments pass and one is
  // refused.
  const std::size_t alignments = options ? options->GetSettings().alignments.size() : 0;
  const auto areFaces = [interaction](const std::vector<int>& group) {
    // The test for emptiness is needed because all_of is true for an empty group, and
    // DoCreateOffsetFaces later takes the front of each base group.
    return !group.empty() &&
           std::ranges::all_of(group, [&](int face) { return BaseOf(interaction)->GetBXUtils().EntityIsFace(face); });
  };
  const bool areGroups = !faces.empty() && baseFaces.size() == faces.size() && distances.size() == faces.size() &&
                         (alignments == 0 || alignments == faces.size()) && std::ranges::all_of(faces, areFaces) &&
                         std::ranges::all_of(baseFaces, areFaces);
  return areGroups ? QOR::ResultTypeSuccess : QOR::ResultTypeNotFound;
}

QOR::ResultType DoCreateOffsetFaces(Interaction* interaction, const std::vector<std::vector<int>>& faces,
                                    const std::vector<std::vector<int>>& baseFaces,
                                    const std::vector<double>& distances, CreateOffsetOptions* options) {
  const CreateOffsetSettings settings = options ? options->GetSettings() : CreateOffsetSettings();
  // Must stay ahead of the loop below, which indexes baseFaces by the size of faces and reads the
  // first face of each group.
  const QOR::ResultType refusal = CheckCreateOffsetFaces(interaction, faces, baseFaces, distances, options);
  if (refusal) return refusal;
  ReblendChainArray reblends;
  reblends.FindAndAddReblendChainData(BaseOf(interaction)->GetInterfaceVersion(), settings.reblendFaces);
  std::vector<int> named, round;  // beside a plane there is no place for the other pieces
  for (std::size_t i = 0; i < faces.size(); ++i) {
    Append(named, faces[i]);
    // The first base face decides for its whole group. With group {a} beside a plane and group {b}
    // beside a cylinder, named becomes {a, b} and round only {b}, so extra pieces are sought for b
    // alone.
    if (!BaseOf(interaction)->GetBXUtils().FaceIsPlanar(baseFaces[i].front())) Append(round, faces[i]);
  }
  FaceChanger changer(interaction, reblends, {}, {}, {},
                      FindUnnamedPieces(BaseOf(interaction)->GetInterfaceVersion(), round, named), QOR::StepFaceOff,
                      QOR::StepFaceOff);
  changer.SetupForCreateOffsetFaces(faces, baseFaces, distances, options, false);
  // Whatever the changer's nonzero code was, the caller sees only a general failure.
  return changer.ChangeFaces() == 0 ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

// Plates keep the distance of their layers themselves.
QOR::ResultType DoMakeOffset(Interaction* interaction, int body, const std::vector<std::vector<int>>& firstFaces,
                             const std::vector<std::vector<int>>& secondFaces, const std::vector<double>& offsets,
                             const MakeOffsetOptions* options) {
  // The first groups set the count that the second groups and the offsets must match.
  const std::size_t count = firstFaces.size();
  const MakeOffsetSettings settings = options ? options->GetSettings() : MakeOffsetSettings();
  const std::vector<int> dominances = settings.GetKYMOffsetDominances();
  const std::vector<int>& alignments = settings.alignments;
  // Dominances and alignments may be left out altogether, but if given there must be one for each
  // pair. With three pairs, a list of two is refused.
  const auto fits = [count](const auto& values) { return values.empty() || values.size() == count; };
  const ModelQuestion model = BaseOf(interaction)->Model();
  // One layer face is enough to rule out its group, and thereby the whole call, since a plate sees
  // to that distance itself.
  const auto isOnLayer = [&](const std::vector<int>& group) {
    return std::ranges::any_of(group, [&](int face) { return model->FaceIsLayerFace(face); });
  };
  if (secondFaces.size() != count || offsets.size() != count || !fits(dominances) || !fits(alignments) ||
      std::ranges::any_of(firstFaces, isOnLayer) || std::ranges::any_of(secondFaces, isOnLayer)) {
    return QOR::ResultTypeNotFound;
  }

  std::vector<KYMOffsetData> relations;
  const QOR::Version version = BaseOf(interaction)->GetInterfaceVersion();
  for (std::size_t i = 0; i < count; ++i) {
    // The relation holds its own copies of the groups, so AddPieces can lengthen them without
    // touching the caller's lists. Dominance and alignment keep their defaults unless a list was
    // given.
    relations.push_back({.first = firstFaces[i], .second = secondFaces[i], .offset = offsets[i]});
    KYMUtils::AddPieces(version, relations.back().first);
    KYMUtils::AddPieces(version, relations.back().second);
    if (!dominances.empty()) relations.back().dominance = dominances[i];
    if (!alignments.empty()) relations.back().alignment = alignments[i];
  }
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // All relations go to the body together, and the outcome comes back through result rather than
  // the return value.
  QORBody::FromTag(body).MakeOffsetRelations(version, relations, BaseOf(interaction)->GetModellingTolerance(),
                                             settings.maxDeviation, &result);
  return result;
}

}  // namespace VOVERAD019
