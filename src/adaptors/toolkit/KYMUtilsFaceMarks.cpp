/*
 * Asks the kernel about chamfers and coincident faces, and sets or removes the marks on faces that
 * record blends, chamfers and coincidence. AskChamfers and AskFaces put the questions and turn
 * errors into results. FindFacesOnSurface goes on asking until no new face turns up, while
 * AddPieces widens a list by one step only. Each change of marks is one journalled call.
 */
#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"

// Chamfers, coincident faces, and the marks on faces that say so.
namespace VOVERAD019 {

namespace {

using Chamfers = ReleaseStructureTemplate<KYM_FACE_identify_chamfers_r_s>;

// Whether the face is a chamfer.
bool AskChamfers(QOR::Version version, KernelTag face, bool recordsWanted, Chamfers& chamfers,
                 QOR::ResultType* result) {
  const KYM_FACE_identify_chamfers_o_s options{.recordsWanted = recordsWanted};
  const int error =
      KYM_FACE_identify_chamfers(1, &face, KYM::Identify::OfFaces, OptionsFor(version, options), &chamfers.held);
  SetResult(result, error ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess);
  // Only a kernel error counts as failure: a face that is no chamfer gives success as the result
  // and false as the answer.
  return error == 0 && chamfers.held.count > 0;
}

}  // namespace

// Chamfers.

bool KYMUtils::IdentifyChamfers(QOR::Version version, KernelTag face, Result* result) {
  Chamfers chamfers(KYM_FACE_identify_chamfers_r_f);
  return AskChamfers(version, face, false, chamfers, result);
}

bool KYMUtils::IdentifyChamfersWithOptions(QOR::Version version, KernelTag face, ChamferDescription& chamfer,
                                           Result* result) {
  Chamfers chamfers(KYM_FACE_identify_chamfers_r_f);
  if (!AskChamfers(version, face, true, chamfers, result)) return false;
  // Of several none is the face's own.
  if (chamfers.held.count != 1 || !chamfers.held.records || chamfers.held.records[0].count != 1) return true;
  // Only a single record with a single blend is described. Otherwise the answer is still true, but
  // the description stays as it was.
  chamfer = DescribeChamfer(chamfers.held.records[0].records[0]);
  return true;
}

// Copies the kernel's arrays, so the description can outlive them. With two sides of 3 and 1
// faces, unders gets a list of 3 tags and a list of 1, and orientations gets 2 entries, or none
// when the kernel gave no orientations.
ChamferDescription DescribeChamfer(const KYM_blend_data_s& data) {
  ChamferDescription chamfer;
  for (int i = 0; i < data.underCount; ++i) {
    const BX_ENTITY_array_s& side = data.unders[i];
    chamfer.unders.emplace_back(side.array, side.array + side.count);
    if (data.orientations) chamfer.orientations.push_back(data.orientations[i]);
  }
  chamfer.parameterType = data.parameterType;
  chamfer.parameters.assign(data.parameters, data.parameters + data.parameterCount);
  return chamfer;
}

// Coincident faces.

namespace {

// Fits questions that take one face with options and answer with a count and an array. An error
// gives an empty list, so only the result tells it from a face without others.
template <class Function>
KernelTags AskFaces(const char* name, Function* ask, QOR::Version version, KernelTag face,
                    QOR::ResultType* result = nullptr) {
  KernelArray<int> found;
  const int error = JournalledWhenVerbose(name, ask, face, OptionsFor(version), &found.count, &found.array);
  SetResult(result, ConvertKYMErrorToResult(error));
  return error ? KernelTags() : found.ToVector();
}

// What stays on the surface of a face: what is kept coincident with it, and the pieces of what is round. None for a
// face alone.
KernelTags FindFacesOnSurface(QOR::Version version, KernelTag face) {
  KernelTags faces = {face};
  KernelTagSet known = {face}, asked;
  const auto add = [&](const KernelTags& others) {
    std::ranges::copy_if(others, std::back_inserter(faces),
                         [&](KernelTag other) { return known.insert(other).second; });
  };
  // The list grows while it is walked, hence the index and the size read anew each time; known
  // keeps out repeats and so ends the loop. Say face 1 is coincident with 2 and 3 and has the
  // piece 4: the list becomes 1, 2, 3, 4. Faces 2 and 3 are then asked for pieces only, 4 for
  // both.
  for (std::size_t i = 0; i < faces.size(); ++i) {
    // All that are kept coincident answer the same.
    if (!asked.contains(faces[i])) {
      const KernelTags others = AskFaces(KYM_NAMED(KYM_FACE_ask_coincident), version, faces[i]);
      asked.insert(others.begin(), others.end());
      add(others);
    }
    add(AskFaces(KYM_NAMED(KYM_FACE_ask_pieces), version, faces[i]));
  }
  return faces.size() > 1 ? faces : KernelTags();
}

}  // namespace

KernelTags KYMUtils::AskCoincidentFaces(QOR::Version version, KernelTag face, Result* result) {
  return AskFaces(KYM_NAMED(KYM_FACE_ask_coincident), version, face, result);
}

KernelTags KYMUtils::FindOffsetOrCoincidentFaces(QOR::Version version, KernelTag face, bool offset, bool coincident) {
  KernelTags lists[3];
  if (offset) FindOffsetFaces(version, face, &lists[0], &lists[1]);
  if (coincident) lists[2] = FindFacesOnSurface(version, face);
  // The set drops faces that were found in more than one way. The given face itself is in the
  // result when others share its surface.
  KernelTagSet found;
  for (const KernelTags& list : lists) found.insert(list.begin(), list.end());
  return {found.begin(), found.end()};
}

std::vector<std::size_t> KYMUtils::AddPieces(QOR::Version version, KernelTags& faces) {
  std::vector<std::size_t> named;
  KernelTagSet known(faces.begin(), faces.end());
  // The count is fixed beforehand, so added pieces are not asked for pieces of their own. The
  // result names for each added face the index it came from: with faces 10 and 11, where 11 has
  // the pieces 12 and 13, the list becomes 10, 11, 12, 13 and the result 1, 1. A piece of two
  // faces counts for the first.
  for (std::size_t i = 0, count = faces.size(); i < count; ++i) {
    if (!BXUtils().EntityIsFace(faces[i])) continue;
    for (const KernelTag piece : AskFaces(KYM_NAMED(KYM_FACE_ask_pieces), version, faces[i])) {
      if (known.insert(piece).second) faces.push_back(piece), named.push_back(i);
    }
  }
  return named;
}

bool KYMUtils::FindCoincidentUnders(KernelTag feature, KernelTag entity, Parameters& parameters, KernelTags& unders) {
  KernelTags all;
  std::vector<int> labels;
  if (!AskFeatureUnders(feature, parameters, all, &labels)) return false;
  unders.clear();
  const auto own = std::ranges::find(all, entity);
  const bool isUnder = own != all.end();
  if (all.size() < 2) return isUnder;
  // An entity that is no under is compared with the unders of label 0. The list may then have
  // entries although the answer is false, which only says that the entity is no under.
  const int label = isUnder ? labels[own - all.begin()] : 0;
  BXUtils bx;
  const KernelTag geometry = bx.TopolGetGeometry(entity);
  for (std::size_t i = 0; i < all.size(); ++i) {
    if (labels[i] != label || all[i] == entity) continue;
    if (bx.GeometryIsCoincident(bx.TopolGetGeometry(all[i]), geometry)) unders.push_back(all[i]);
  }
  return isUnder;
}

// Marks.

void KYMUtils::SetBlend(QOR::Version version, KernelTag face, const KYM_blend_data_s& blend, Result* result) {
  const int error = Journalled(KYM_NAMED(KYM_FACE_set_blend), face, &blend, OptionsFor(version));
  SetResult(result, error ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess);
}

void KYMUtils::SetChamfer(QOR::Version version, KernelTag face, const KYM_chamfer_data_s& chamfer, Result* result) {
  const int error = Journalled(KYM_NAMED(KYM_FACE_set_chamfer), face, &chamfer, OptionsFor(version));
  SetResult(result, ConvertKYMErrorToResult(error));
}

void KYMUtils::SetCoincident(QOR::Version version, const KernelTags& faces, Result* result) {
  const int error = Journalled(KYM_NAMED(KYM_FACE_set_coincident), Count(faces), faces.data(), OptionsFor(version));
  SetResult(result, ConvertKYMErrorToResult(error));
}

void KYMUtils::UnsetBlends(QOR::Version version, const KernelTags& faces, Result* result) {
  // Without faces there is no call, and the result is not written.
  if (faces.empty()) return;
  const int error = Journalled(KYM_NAMED(KYM_FACE_unset_blends), Count(faces), faces.data(), OptionsFor(version));
  SetResult(result, error ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess);
}

void KYMUtils::UnsetChamfers(QOR::Version version, const KernelTags& faces, Result* result) {
  const int error = Journalled(KYM_NAMED(KYM_FACE_unset_chamfers), Count(faces), faces.data(), OptionsFor(version));
  SetResult(result, error ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess);
}

void KYMUtils::RemoveCoincidentRelations(QOR::Version version, const KernelTags& faces, Result* result) {
  const int error = Journalled(KYM_NAMED(KYM_FACE_remove_coi_relns), Count(faces), faces.data(), OptionsFor(version));
  SetResult(result, ConvertKYMErrorToResult(error));
}

}  // namespace VOVERAD019
