#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"

// Faces that lie at a distance from others, and laminar edges that keep one.
namespace VOVERAD019 {

namespace {

constexpr int kAlignments[] = {KYM::Alignment::Opposed, KYM::Alignment::Aligned};

// Appends the relation of the face, when it has one. A face has at most one for an alignment. False when the toolkit
// fails.
bool AppendOffset(QOR::Version version, KernelTag face, int alignment, std::vector<KYMOffsetData>& offsets) {
  const KYM_FACE_find_offset_relns_o_s options{.alignment = alignment};
  ReleaseStructureTemplate<KYM_FACE_find_offset_relns_r_s> answer(KYM_FACE_find_offset_relns_r_f);
  if (KYM_FACE_find_offset_relns(face, OptionsFor(version, options), &answer.held)) return false;
  if (answer.held.count == 0) return true;
  const KYM_offset_relation_s& r = answer.held.relations[0];
  offsets.push_back({.first = {r.first, r.first + r.firstCount},
                     .second = {r.second, r.second + r.secondCount},
                     .offset = r.offset,
                     .dominance = r.dominance,
                     .alignment = alignment});
  return true;
}

}  // namespace

bool KYMUtils::FindOffsetFaces(QOR::Version version, KernelTag face, KernelTags* first, KernelTags* second,
                               Result* result) {
  std::vector<KYMOffsetData> offsets;
  Result outcome = QOR::ResultTypeSuccess;
  for (const int alignment : kAlignments) {
    if (AppendOffset(version, face, alignment, offsets)) continue;
    outcome = QOR::ResultTypeFailed;
    if (result) break;  // who does not hear of failures gets what there is
  }
  SetResult(result, outcome);
  if (first) first->clear();
  if (second) second->clear();
  for (const KYMOffsetData& offset : offsets) {
    if (first) Append(*first, offset.first);
    if (second) Append(*second, offset.second);
  }
  return !offsets.empty();
}

bool KYMUtils::FindOffsetRelation(QOR::Version version, KernelTag face, int alignment, KYMOffsetData& relation,
                                  Result* result) {
  std::vector<KYMOffsetData> found;
  const bool isAnswered = AppendOffset(version, face, alignment, found);
  SetResult(result, isAnswered ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed);
  relation = found.empty() ? KYMOffsetData{.alignment = alignment} : found.front();
  return !found.empty();
}

std::vector<KYMOffsetData> KYMUtils::GetFaceOffsetData(QOR::Version version, KernelTag face, Result* result) {
  std::vector<KYMOffsetData> offsets;
  const bool isAnswered = AppendOffset(version, face, KYM::Alignment::Opposed, offsets) &&
                          AppendOffset(version, face, KYM::Alignment::Aligned, offsets);
  SetResult(result, isAnswered ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed);
  return offsets;
}

bool KYMUtils::AskEdgeOffsets(QOR::Version version, KernelTag entity, std::vector<EdgeOffset>& offsets) {
  KernelArray<KYM_edge_offset_s> answer;
  if (KYM_ENTITY_ask_edge_offsets(entity, OptionsFor(version), &answer.count, &answer.array)) return false;
  offsets.clear();
  for (const KYM_edge_offset_s& record : answer) {
    KernelArray<int> references;
    references.count = record.referenceCount;
    references.array = record.references;
    offsets.push_back({record.edge, references.ToVector(), record.offset, record.flag == 1});
  }
  return true;
}

int KYMUtils::EdgeSetEdgeOffset(QOR::Version version, KernelTag edge, KernelTag reference, double offset) {
  return Journalled(KYM_NAMED(KYM_EDGE_set_edge_offset), edge, reference, offset, OptionsFor(version));
}

}  // namespace VOVERAD019
