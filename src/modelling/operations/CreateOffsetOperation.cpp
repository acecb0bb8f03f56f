/*
 * Keeps groups of faces with their base faces and distance, and turns them into sheets for
 * replacement surfaces and signed offsets for the face changer. The constructor stages the groups.
 * Repeat may append more behind them, and these count in the solver data, the seeds and the face
 * changes from then on. ResetConfigure drops the appended groups but keeps the sheets, while
 * EndConfigure deletes the sheets too.
 */
#include "modelling/operations/CreateOffsetOperation.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "common/Lists.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/RepeatedFace.h"
#include "modelling/ReplacementGenerator.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

CreateOffsetOperation::CreateOffsetOperation(Interaction* interaction,
                                             const std::vector<std::vector<int>>& replacedFaces,
                                             const std::vector<std::vector<int>>& baseFaces,
                                             const std::vector<double>& offsets, CreateOffsetOptions* options)
    : Operation(interaction), options_(options), sheets_(interaction) {
  const std::vector<int> alignments = options ? options->GetSettings().alignments : std::vector<int>();
  // The three lists run in parallel, and entries beyond the shortest are ignored.
  const std::size_t count = std::min({replacedFaces.size(), baseFaces.size(), offsets.size()});
  for (std::size_t i = 0; i < count; ++i) {
    if (replacedFaces[i].empty() || baseFaces[i].empty()) continue;
    // The index is that of the input, not of groups_, so a skipped entry does not shift the
    // alignments. If entry 1 of three has no faces, entry 2 becomes groups_[1] but still takes
    // alignments[2].
    const int alignment = i < alignments.size() ? alignments[i] : KYM::Alignment::Opposed;
    groups_.push_back({replacedFaces[i], baseFaces[i], offsets[i], alignment});
  }
  stagedCount_ = groups_.size();
}

QOR::OperationType CreateOffsetOperation::GetType() const { return QOR::OperationTypeCreateOffset; }

// The pointer leads into groups_, so it holds only until Repeat appends or ResetConfigure cuts the
// vector.
const CreateOffsetOperation::Group* CreateOffsetOperation::FindGroup(int replacedFace) const {
  const auto found =
      std::ranges::find_if(groups_, [=](const Group& group) { return Contains(group.replacedFaces, replacedFace); });
  return found == groups_.end() ? nullptr : &*found;
}

// The solver holds the faces where they will be, and what ties the repeated ones to them leaves these there.
void CreateOffsetOperation::AddSolverData(Solver& solver, bool) {
  std::vector<int> faces;
  GetOperationFaces(faces);
  // Repeated faces are left out because fixing them as well would compete with what ties them to
  // their originals.
  std::erase_if(faces, [this](int face) { return repeated_.contains(face); });
  for (const Group& group : groups_) Append(faces, group.baseFaces);
  solver.AddEntitiesToFix(faces);
}

void CreateOffsetOperation::ResetConfigure() {
  // Groups that Repeat appended lie behind the staged ones, so cutting the tail removes just
  // these.
  groups_.resize(stagedCount_);
  repeated_.clear();
  Operation::ResetConfigure();
}

void CreateOffsetOperation::EndConfigure() {
  ResetConfigure();
  sheets_.Delete();
  // The cached tags belong to the sheets just deleted. Kept, they would be handed out again by
  // GenerateReplacementSurfaceForFace.
  generated_.clear();
}

// The faces lie at their distance already.
bool CreateOffsetOperation::Reset() {
  EndConfigure();
  isReset_ = true;
  return false;
}

void CreateOffsetOperation::GetSeedData(RefDefPairs& seeds) {
  std::vector<int> faces;
  GetOperationFaces(faces);
  for (const int face : faces) seeds.push_back({face, nullptr});
  GetAdaptiveLiftSeedData(seeds);
}

bool CreateOffsetOperation::GetOperationFaces(std::vector<int>& faces) {
  for (const Group& group : groups_) Append(faces, group.replacedFaces);
  return true;
}

void CreateOffsetOperation::GetFixedRDPs(RefDefPairs& pairs) {
  for (const Group& group : groups_) {
    for (const int face : group.baseFaces) pairs.push_back({face, nullptr});
  }
}

std::vector<CreateOffsetOperation::Group> CreateOffsetOperation::GetOffsetsForBody(const QORBody& body) const {
  std::vector<Group> found;
  std::ranges::copy_if(groups_, std::back_inserter(found), [&](const Group& group) {
    // The first replaced face decides for the whole group, so the faces of a group are expected to
    // share a body.
    return BaseOf(interaction_)->EntityGetParentBody(group.replacedFaces.front()) == body;
  });
  return found;
}

bool CreateOffsetOperation::GetReplacementData(std::vector<int>&, std::vector<int>& faces,
                                               std::vector<std::pair<int, QORBody>>& surfaces) {
  std::vector<int> replaced;
  GetOperationFaces(replaced);
  for (const int face : replaced) surfaces.emplace_back(sheets_.GetSurface(face), QORBody());
  Append(faces, replaced);
  return true;
}

int CreateOffsetOperation::GenerateReplacementSurfaceForFace(int face) {
  const Group* const group = FindGroup(face);
  if (!group || sheets_.IsGenerated(face)) return sheets_.GetSurface(face);
  // A new entry starts at zero and stays in the map even when no sheet comes out, so the same base
  // and distance are not tried again before EndConfigure. Two faces at 5 from base 10 share the
  // key {10, 5}; distances must be exactly equal to match.
  const auto [made, isNew] = generated_.try_emplace({group->baseFaces.front(), group->offset});
  int& generated = made->second;
  if (isNew) {
    const QORBody sheet =
        ReplacementGenerator(interaction_)
            .CreateOffsetSheetBody(group->baseFaces.front(), group->offset, QOR::StepFaceOff, generated);
    if (sheet.IsNotNull()) {
      sheet.ChangePartition(BaseOf(interaction_)->GetInterfaceVersion(), BaseOf(interaction_)->GetQORPartition(true));
    }
  }
  sheets_.Add(face, generated);
  return sheets_.GetSurface(face);
}

// It is laid at the distance from what stands to it as the base does to the other one.
bool CreateOffsetOperation::Repeat(const RepeatedFace& repeated) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const Group* const group = FindGroup(repeated.face);
  if (!group) return false;
  // When the operation moves both faces, no group is added: their two sheets have to pass
  // IsInPlace for the same way. A copy added by an earlier call also ends up here, so it is not
  // appended twice.
  if (FindGroup(repeated.copy)) {
    const int surface = GenerateReplacementSurfaceForFace(repeated.face);
    const int copy = GenerateReplacementSurfaceForFace(repeated.copy);
    if (!RepeatedFace{surface, copy, repeated.way}.IsInPlace(kernel)) return false;
  } else {
    const int base = repeated.FindAtCopy(kernel, group->baseFaces.front());
    if (!base) return false;
    // The copy gets a group of its own with the distance and alignment of its original, but with
    // the base found at its place.
    groups_.push_back({{repeated.copy}, {base}, group->offset, group->alignment});
  }
  repeated_.insert(repeated.copy);
  return true;
}

bool CreateOffsetOperation::AddFaceChanges(FaceChanger& changer) {
  std::vector<int> faces;
  if (GetOperationFaces(faces)) changer.KeepThicknessOfPlates(faces);
  bool hasAny = false;
  for (const QORBody& body : changer.GetBodies()) {
    for (const Group& group : GetOffsetsForBody(body)) {
      hasAny = true;
      // Opposed ones are taken from the other side.
      const double distance = group.alignment == KYM::Alignment::Opposed ? -group.offset : group.offset;
      for (const int face : group.replacedFaces) {
        KYMFaceChangeOperationData* const change = changer.AddOwnOperation(face);
        if (!change) continue;
        change->GenerateDependentOffsetDataOperation(distance, group.alignment, group.baseFaces.front(),
                                                     KYMFaceChangeType::Offset);
      }
    }
  }
  return hasAny;
}

}  // namespace VOVERAD019
