/*
 * Leans faces by an angle, either by handing each taper to the face changer or by building sheet
 * bodies whose surfaces replace the faces. Both ways read one list of tapers: the staged ones come
 * first, and Repeat appends copies behind them. ResetConfigure cuts the list back to the staged
 * part and forgets the cached non-blend faces; EndConfigure also deletes the sheets. The blend
 * questions are answered from the same list, so they cover the repeated faces as well.
 */
#include "modelling/operations/TaperOperation.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelTag.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/RepeatedFace.h"
#include "modelling/ReplacementGenerator.h"
#include "modelling/options/TaperOptions.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

void RemoveFrom(std::vector<int>& list, const std::vector<int>& removed) {
  std::erase_if(list, [&removed](int value) { return Contains(removed, value); });
}

}  // namespace

// The shortest of the three lists sets the count: four faces with three reference lists and four
// angles make three tapers. Each taper has its own direction, because a repeated one is turned.
TaperOperation::TaperOperation(Interaction* interaction, const std::vector<int>& faces,
                               const std::vector<std::vector<int>>& references, const std::vector<double>& angles,
                               const Vec& direction, TaperOptions* options)
    : Operation(interaction),
      stagedCount_(std::min({faces.size(), references.size(), angles.size()})),
      direction_(direction),
      options_(options),
      sheets_(interaction) {
  for (std::size_t i = 0; i < stagedCount_; ++i) tapers_.push_back({faces[i], references[i], angles[i], direction});
}

QOR::OperationType TaperOperation::GetType() const { return QOR::OperationTypeTaper; }

// The solver holds the faces where they will be, and what ties the repeated ones to them leaves these there.
void TaperOperation::AddSolverData(Solver& solver, bool) {
  // Goes by the flag and not by the position in the list, since Repeat can also mark a staged face
  // as repeated.
  Faces faces;
  for (const Taper& taper : tapers_) {
    if (!taper.isRepeated) faces.push_back(taper.face);
  }
  solver.AddEntitiesToFix(faces);
}

// Appended tapers go, but staged ones stay and may still carry the flag from Repeat, so it is
// cleared here. The non-blend faces were worked out from the longer list and must be found anew.
void TaperOperation::ResetConfigure() {
  tapers_.resize(stagedCount_);
  for (Taper& taper : tapers_) taper.isRepeated = false;
  nonBlendFaces_.reset();
  Operation::ResetConfigure();
}

void TaperOperation::EndConfigure() {
  ResetConfigure();
  sheets_.Delete();
}

// The faces lean already.
bool TaperOperation::Reset() {
  EndConfigure();
  isReset_ = true;
  return false;
}

// This is the staged direction. Repeated tapers may lean along a turned one, which is found only
// in their own entry.
QOR::ResultType TaperOperation::GetDirection(Vec& direction) const {
  direction = direction_;
  return QOR::ResultTypeSuccess;
}

void TaperOperation::GetSeedData(RefDefPairs& seeds) {
  for (const Taper& taper : tapers_) seeds.push_back({taper.face, nullptr});
  GetAdaptiveLiftSeedData(seeds);
}

bool TaperOperation::GetOperationFaces(std::vector<int>& faces) {
  for (const Taper& taper : tapers_) faces.push_back(taper.face);
  return true;
}

std::vector<TaperOperation::Taper> TaperOperation::GetTapersForBody(const QORBody& body) const {
  std::vector<Taper> found;
  std::ranges::copy_if(tapers_, std::back_inserter(found), [&](const Taper& taper) {
    return BaseOf(interaction_)->EntityGetParentBody(taper.face) == body;
  });
  return found;
}

// The first entry for the face, or -1 for one that is not tapered, such as a reference that stays.
// An index holds only until the list is cut back.
int TaperOperation::GetIndex(int face) const {
  const auto found = std::ranges::find(tapers_, face, &Taper::face);
  return found == tapers_.end() ? -1 : static_cast<int>(found - tapers_.begin());
}

// Collects all tapers linked through references, in both directions, starting with the given one.
// If 10 refers to 20, and 20 to an untapered edge, the group is {10, 20} from 10 and {20, 10} from
// 20; the edge has no index and is passed over.
std::vector<TaperOperation::Taper> TaperOperation::FindFacesToTaper(int index) const {
  std::vector<Taper> group;
  std::set<int> seen;
  const auto add = [&](int next) {
    // Taking each index once ends the search when faces refer to each other in a circle.
    if (next >= 0 && seen.insert(next).second) group.push_back(tapers_[next]);
  };
  add(index);
  for (std::size_t i = 0; i < group.size(); ++i) {
    // Has to be a copy: add appends to the group, which may move its elements while this one is
    // still in use.
    const Taper taper = group[i];
    for (int other = 0; other < static_cast<int>(tapers_.size()); ++other) {
      if (Contains(tapers_[other].references, taper.face)) add(other);
    }
    for (const int reference : taper.references) add(GetIndex(reference));
  }
  return group;
}

// Replacements.

bool TaperOperation::GetReplacementData(std::vector<int>&, std::vector<int>& faces,
                                        std::vector<std::pair<int, QORBody>>& surfaces) {
  // Builds nothing: the surfaces are those that GenerateReplacementSurfaceForFace has recorded.
  // Faces and surfaces are appended in pairs, with a null sheet for each.
  for (const Taper& taper : tapers_) {
    faces.push_back(taper.face);
    surfaces.emplace_back(sheets_.GetSurface(taper.face), QORBody());
  }
  return true;
}

// Linked faces are built together in one sheet body, and the result is recorded for the whole
// group. A later call for another face of the group can then be answered from the record.
int TaperOperation::GenerateReplacementSurfaceForFace(int face) {
  const int index = GetIndex(face);
  if (index < 0 || sheets_.IsGenerated(face)) return sheets_.GetSurface(face);
  const std::vector<Taper> group = FindFacesToTaper(index);
  Faces sheetFaces;
  const QORBody sheet = ReplacementGenerator(interaction_).CreateTaperFacesSheetBody(group, options_, sheetFaces);
  // The sheet faces must come in the order of the group, as they are matched by position alone.
  for (std::size_t i = 0; i < group.size(); ++i) sheets_.Add(group[i].face, sheetFaces[i]);
  if (sheet.IsNotNull())
    sheet.ChangePartition(BaseOf(interaction_)->GetInterfaceVersion(), BaseOf(interaction_)->GetQORPartition(true));
  return sheets_.GetSurface(face);
}

// Options that name edges speak of those alone.
bool TaperOperation::Repeat(const RepeatedFace& repeated) {
  const int index = GetIndex(repeated.face);
  if (index < 0 || (options_ && options_->NamesEdges())) return false;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const int known = GetIndex(repeated.copy);
  // The copy is tapered already, so nothing is appended. It counts as repeated only if its own
  // surface lies where the repetition would bring that of the first face; otherwise it keeps its
  // own taper and AddSolverData goes on fixing it.
  if (known >= 0) {
    const int surface = GenerateReplacementSurfaceForFace(repeated.face);
    const int copy = GenerateReplacementSurfaceForFace(repeated.copy);
    tapers_[known].isRepeated = RepeatedFace{surface, copy, repeated.way}.IsInPlace(kernel);
    return tapers_[known].isRepeated;
  }
  Taper taper = tapers_[index];
  taper.face = repeated.copy;
  taper.isRepeated = true;
  // Only the rotation applies to a direction. The angle is taken over as it is.
  taper.direction = repeated.way.rotation * taper.direction;
  for (int& reference : taper.references) {
    reference = repeated.FindAtCopy(kernel, reference);
    // The list has not been touched yet, so giving up over one missing reference leaves no
    // half-made taper behind.
    if (!reference) return false;
  }
  tapers_.push_back(taper);
  return true;
}

// Blends.

void TaperOperation::GetBlendData(std::set<int>&, std::set<int>& nonBlends) {
  Faces faces;
  GetNonBlendFaces(faces);
  nonBlends.insert(faces.begin(), faces.end());
}

void TaperOperation::GetNonBlendFaces(std::vector<int>& faces) {
  // Worked out once and kept until ResetConfigure, so the answer covers the tapers that exist at
  // the first call.
  if (!nonBlendFaces_) nonBlendFaces_ = FindNonBlendFaces();
  Append(faces, *nonBlendFaces_);
}

// The tapered faces, for walls both sides, and the faces beside their edges, but for fillets that rest on them: these
// would not meet them smoothly any more.
std::vector<int> TaperOperation::FindNonBlendFaces() const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  Faces nonBlends;
  std::set<int> besideEdges;
  const ModelQuestion model = BaseOf(interaction_)->Model();
  for (const Taper& taper : tapers_) {
    Faces ownSide, otherSide;
    if (model->FaceGetOffsetFaces(taper.face, ownSide, otherSide)) {
      Append(nonBlends, ownSide);
      Append(nonBlends, otherSide);
    } else {
      nonBlends.push_back(taper.face);
    }
    for (const int reference : taper.references) {
      // A reference may also be a face; only edges bring in their neighbours.
      if (!kernel.EntityIsEdge(reference)) continue;
      const Faces faces = kernel.EdgeGetFaces(reference);
      besideEdges.insert(faces.begin(), faces.end());
    }
  }
  KYMUtils::AddPieces(BaseOf(interaction_)->GetInterfaceVersion(), nonBlends);
  Faces last(besideEdges.begin(), besideEdges.end());
  // The order matters: the pieces must have been added before it is asked which neighbours rest on
  // these faces. The neighbours that remain are then moved to the end of the list, so none of them
  // stands in it twice.
  RemoveFrom(last, IdentifyBlends(nonBlends));
  RemoveFrom(nonBlends, last);
  Append(nonBlends, last);
  KeepBlendsOfOthers(nonBlends);
  return nonBlends;
}

// Those that rest on the faces and are none of them.
std::vector<int> TaperOperation::IdentifyBlends(const Faces& faces) const {
  KYMIdentifyBlendsOptions options = BaseOf(interaction_)->GetDefaultFaceIdentifyBlendsOptions();
  options.includeMutuallyDependentBlends = true;
  options.exemptRigidFeatureBlends = false;
  Faces blends;
  // Without faces there is nothing to ask, and the result is empty.
  if (!faces.empty()) KYMUtils::IdentifyBlends(options, faces, KYM::Identify::DependentOfEach, nullptr, &blends);
  return blends;
}

// Blends that rest on the faces stay blends, unless they rest on each other.
void TaperOperation::KeepBlendsOfOthers(Faces& nonBlends) const {
  // Both lists are found before anything is removed, since the removals change what they are based
  // on. Say the list is {1, 2}, and fillets 2 and 3 rest on each other: the blends are {3} and the
  // blends of those {2}. So 2 is taken out, but comes back because 3, which rests on it, is among
  // the blends.
  const Faces blends = IdentifyBlends(nonBlends), blendsOfBlends = IdentifyBlends(blends);
  RemoveFrom(nonBlends, blends);
  RemoveFrom(nonBlends, blendsOfBlends);
  for (const int blend : blendsOfBlends) {
    const Faces own = IdentifyBlends({blend});
    RemoveFrom(nonBlends, own);
    if (std::ranges::any_of(own, [&blends](int face) { return Contains(blends, face); })) nonBlends.push_back(blend);
  }
}

// Each taper is passed on with its own direction, so repeated faces lean the way they were turned.
// One set of options serves them all, and it keeps its defaults when the operation has none.
bool TaperOperation::AddFaceChanges(FaceChanger& changer) {
  Faces faces;
  if (GetOperationFaces(faces)) changer.KeepThicknessOfPlates(faces);
  KYM_FACE_change_taper_o_s options;
  if (options_) options_->SetUpKYMTaperOptions(options);
  bool hasTaper = false;
  for (const Taper& taper : tapers_) {
    KYMFaceChangeOperationData* const change = changer.AddOwnOperation(taper.face);
    // A face for which the changer gives no operation is left out. The result is true as soon as
    // one taper was added.
    if (!change) continue;
    hasTaper = true;
    FaceChanger::s_GenerateTaperData(*change, taper.direction, taper.angle, taper.references, &options);
  }
  return hasTaper;
}

}  // namespace VOVERAD019
