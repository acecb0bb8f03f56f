/*
 * Gives faces new surfaces or sheets, or names features to be edited, depending on the
 * constructor. replaced_ pairs each face with its replacement; Repeat appends copies behind the
 * first stagedCount_ entries. Surfaces made on the way are kept in extendedSurfaces_ and
 * movedSurfaces_, so that resetting or destroying the operation can delete those that no face has
 * taken. AddFaceChanges finally passes the pairs to the face changer body by body, with extended
 * surfaces in place of the given ones.
 */
#include "modelling/operations/ReplaceOperation.h"

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelTag.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/RepeatedFace.h"
#include "modelling/options/ReplaceOptions.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
ReplaceOperation::ReplaceOperation(Interaction* interaction, const std::vector<int>& features)
    : Operation(interaction) {
  const QOR::Version version = interaction->GetInterfaceVersion();
  for (const int feature : features) {
    const bool isRigid = KYMUtils::AskFeatureType(version, feature) == KYM::FeatureType::Rigid;
    (isRigid ? rigidFeatures_ : complexFeatures_).push_back(feature);
  }
  // Runs by index because the list grows underneath: dependents are appended and get their own
  // turn later. If B depends on A and C on B, starting from A gives A, B and C. The Contains test
  // keeps out duplicates and ends cycles.
  for (std::size_t i = 0; i < complexFeatures_.size(); ++i) {
    const int feature = complexFeatures_[i];
    std::vector<int> dependents;
    KYMUtils::FindDependentFeatures(version, feature, *interaction->GetFeatureMultipleBodyParameters(feature),
                                    dependents);
    std::ranges::copy_if(dependents, std::back_inserter(complexFeatures_),
                         [this](int dependent) { return !Contains(complexFeatures_, dependent); });
  }
  // Reads the lists filled above, so it has to come last.
  CollectBodies();
}

ReplaceOperation::ReplaceOperation(Interaction* interaction, const std::vector<int>& faces,
                                   const std::vector<Replacement>& replacements, const std::vector<int>& senses,
                                   ReplaceOptions* options)
    : Operation(interaction), stagedCount_(faces.size()), options_(options) {
  // Short lists are allowed. With three faces, two replacements and one sense, the third face gets
  // an empty replacement, and the second and third count as having the same sense. place keeps the
  // index among the given faces.
  for (std::size_t i = 0; i < faces.size(); ++i) {
    replaced_.push_back({.face = faces[i],
                         .replacement = i < replacements.size() ? replacements[i] : Replacement(),
                         .isSameSense = i >= senses.size() || senses[i],
                         .place = static_cast<int>(i)});
  }
  CollectBodies();
}

ReplaceOperation::~ReplaceOperation() {
  AnswerScope::TidyUp([this] { DeleteExtendedSurfaces(); });
}

// A sheet that was made to carry an extended surface goes with it. Any other body that has taken the surface over is
// the model's.
void ReplaceOperation::DeleteExtendedSurfaces() {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const auto& [replacement, surface] : extendedSurfaces_) {
    // The tag may no longer be a surface, so it is checked before its faces are asked for.
    if (!kernel.EntityIsSurface(surface)) continue;
    for (const int face : kernel.SurfaceGetFaces(surface)) {
      QORBody body = QORBody::QORBodyOfEntity(face);
      const bool isOwn = body.IsSheetBody() && body.GetPartition() == interaction_->GetQORPartition(false);
      // Three conditions must hold before a body is deleted: it is a sheet, it lies in the
      // interaction's own partition, and it is bare.
      if (isOwn && interaction_->IsBareBody(body)) body.Delete(interaction_->GetInterfaceVersion());
    }
  }
  // Comes after the sheets, because only a surface without faces is deleted and the sheets have
  // just given theirs up.
  DeleteUnusedSurfaces();
}

std::vector<int> ReplaceOperation::GetFaces() const {
  Faces faces;
  for (const ReplacedFace& replaced : replaced_) faces.push_back(replaced.face);
  return faces;
}

void ReplaceOperation::CollectBodies() {
  for (const Faces& entities : {GetFaces(), rigidFeatures_, complexFeatures_}) {
    for (const int entity : entities) {
      const QORBody body = interaction_->EntityGetParentBody(entity);
      // Entities without a parent body are passed over, and the set keeps each body once.
      if (body.IsNotNull()) bodies_.insert(body);
    }
  }
}

QOR::OperationType ReplaceOperation::GetType() const {
  // Faces decide before features. With neither, the type is the value-initialised one.
  if (!replaced_.empty()) return QOR::OperationTypeReplace;
  return rigidFeatures_.empty() && complexFeatures_.empty() ? QOR::OperationType{} : QOR::OperationTypeEditFeatures;
}

// The solver holds the faces where their new surfaces are, and what ties the repeated ones to them leaves these there.
void ReplaceOperation::AddSolverData(Solver& solver, bool) {
  Faces held;
  for (const ReplacedFace& replaced : replaced_) {
    // A face that was given only a sheet has no entity in first and is not fixed.
    if (replaced.replacement.first && !replaced.isRepeated) held.push_back(replaced.face);
  }
  solver.AddEntitiesToFix(held);
}

void ReplaceOperation::ResetConfigure() {
  // Runs before the entries are cut, and removes the surfaces that Repeat had made for them. With
  // two given faces and three copies, the list then goes from five back to two.
  DeleteUnusedSurfaces();
  replaced_.resize(stagedCount_);
  // Repeat can also have marked given faces as copies; they become ordinary ones again.
  for (ReplacedFace& replaced : replaced_) replaced.isRepeated = false;
  nonBlendFaces_.reset();
  Operation::ResetConfigure();
}

void ReplaceOperation::EndConfigure() {
  // Goes further than ResetConfigure, which leaves sheets that carry extended surfaces alone.
  DeleteExtendedSurfaces();
  ResetConfigure();
}

bool ReplaceOperation::Reset() {
  EndConfigure();
  return true;
}

void ReplaceOperation::GetSeedData(RefDefPairs& seeds) {
  Faces entities = GetFaces();
  const QOR::Version version = interaction_->GetInterfaceVersion();
  const auto topologiesOf = [&](int feature) {
    Faces topologies;
    KYMUtils::CollectFeatureTopols(version, feature, *interaction_->GetFeatureMultipleBodyParameters(feature),
                                   topologies);
    return topologies;
  };
  // Rigid features bring all their topologies, the others only those that remain variational.
  for (const int feature : rigidFeatures_) Append(entities, topologiesOf(feature));
  for (const int feature : complexFeatures_) {
    std::ranges::copy_if(topologiesOf(feature), std::back_inserter(entities),
                         [this](int topology) { return interaction_->Model()->TopolIsRemainVariational(topology); });
  }
  for (const int entity : entities) seeds.push_back({entity, nullptr});
  if (UseAdaptiveLiftMode()) GetAdaptiveLiftSeedData(seeds);
}

void ReplaceOperation::GetSeedCPFs(std::vector<int>& features) { Append(features, complexFeatures_); }

bool ReplaceOperation::GetBodies(std::set<QORBody>& bodies) {
  bodies.insert(bodies_.begin(), bodies_.end());
  return true;
}

bool ReplaceOperation::GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                                          std::vector<Replacement>& surfaces) {
  Append(rigidFeatures, rigidFeatures_);
  // Faces and surfaces run in parallel, copies from Repeat included. The replacements are the
  // given ones, not their extensions.
  for (const ReplacedFace& replaced : replaced_) {
    faces.push_back(replaced.face);
    surfaces.push_back(replaced.replacement);
  }
  return true;
}

// A sheet would have to be as it is at every copy.
bool ReplaceOperation::Repeat(const RepeatedFace& repeated) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto found = std::ranges::find(replaced_, repeated.face, &ReplacedFace::face);
  // Refuses a face that is not being replaced, and a replacement that is a sheet or a face.
  if (found == replaced_.end() || !kernel.EntityIsSurface(found->replacement.first)) return false;
  const auto known = std::ranges::find(replaced_, repeated.copy, &ReplacedFace::face);
  // The copy may be among the replaced faces already. Then no surface is made; the one it has must
  // lie where the repetition would put it, and the answer is kept in isRepeated.
  if (known != replaced_.end()) {
    const int surface = known->replacement.first;
    known->isRepeated = RepeatedFace{found->replacement.first, surface, repeated.way}.IsInPlace(kernel);
    return known->isRepeated;
  }
  // Copied by value, since push_back below may move the entries that found points into. Sense and
  // place are taken over from the original.
  ReplacedFace copy = *found;
  copy.face = repeated.copy;
  copy.isRepeated = true;
  if (!kernel.EntityTransformCopy(found->replacement.first, repeated.way, copy.replacement.first)) return false;
  // Recorded so that DeleteUnusedSurfaces can remove the surface if no face takes it.
  movedSurfaces_.push_back(copy.replacement.first);
  replaced_.push_back(copy);
  return true;
}

void ReplaceOperation::SetUpFaceChangeOptions(FaceChangeOptions& options) {
  if (options_) options_->SetUpKYMFaceChangeOptions(options);
}

// Extended surfaces.

int ReplaceOperation::GetExtension(const Replacement& replacement) const {
  // Zero means that the replacement has no extension.
  const auto found = extendedSurfaces_.find(replacement);
  return found == extendedSurfaces_.end() ? 0 : found->second;
}

std::vector<int> ReplaceOperation::GetSurfacesOf(const Replacement& replacement) const {
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto& [entity, sheet] = replacement;
  // The entity goes before the sheet: geometry is returned as it is, topology by the geometry
  // beneath it. A sheet gives one surface for each of its faces, and an empty replacement gives
  // none.
  if (entity) return {kernel.EntityIsGeometry(entity) ? entity : kernel.EntityGetGeometry(entity)};
  Faces surfaces;
  if (!sheet.IsNotNull()) return surfaces;
  for (const int face : sheet.GetFaces(interaction_->GetInterfaceVersion())) {
    surfaces.push_back(kernel.EntityGetGeometry(face));
  }
  return surfaces;
}

bool ReplaceOperation::SetExtendedReplacementSurfaceData(int oldSurface, int extendingSurface) {
  nonBlendFaces_.reset();
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto isGiven = [=](const Replacement& replacement) { return replacement.first == oldSurface; };
  const auto isExtended = [&](const Replacement& replacement) { return GetExtension(replacement) == oldSurface; };
  const auto isOnSheet = [&](const Replacement& replacement) {
    return !kernel.EntityIsFace(replacement.first) && Contains(GetSurfacesOf({0, replacement.second}), oldSurface);
  };
  // Looks for the replacement that oldSurface stands for: first as the given entity, then as an
  // earlier extension, last as a surface of a given sheet. If surface 10 was extended to 20 and 20
  // is now extended to 30, the second search finds the entry of 10, which then holds 30.
  auto found = std::ranges::find_if(replaced_, isGiven, &ReplacedFace::replacement);
  if (found == replaced_.end()) found = std::ranges::find_if(replaced_, isExtended, &ReplacedFace::replacement);
  if (found == replaced_.end()) found = std::ranges::find_if(replaced_, isOnSheet, &ReplacedFace::replacement);

  // If nothing matches, the surface is filed under an empty replacement, so that it is still known
  // when surfaces are deleted.
  int& extension = extendedSurfaces_[found == replaced_.end() ? Replacement() : found->replacement];
  const int earlier = std::exchange(extension, extendingSurface);
  // The extension that has been superseded is deleted unless a face uses it. Setting the same
  // surface twice must not delete it, hence the first comparison.
  if (earlier != extendingSurface && kernel.EntityIsSurface(earlier) && kernel.SurfaceGetFaces(earlier).empty()) {
    kernel.EntityDelete(earlier);
  }
  return true;
}

void ReplaceOperation::DeleteUnusedSurfaces() {
  // Opened before the first question to the kernel, so that it covers them all.
  const AnswerScope answers;
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto remove = [&kernel](int surface) {
    if (kernel.EntityIsSurface(surface) && kernel.SurfaceGetFaces(surface).empty()) kernel.EntityDelete(surface);
  };
  for (const auto& [replacement, surface] : extendedSurfaces_) remove(surface);
  for (const int surface : movedSurfaces_) remove(surface);
  // If an answer is missing, the lists are kept and a later call can try again; tags deleted by
  // then are passed over by the test in remove.
  if (!answers.AreAllAnswered()) return;
  extendedSurfaces_.clear();
  movedSurfaces_.clear();
}

void ReplaceOperation::GetSurfaceInputParameters(std::set<int>& surfaces) {
  for (const ReplacedFace& replaced : replaced_) {
    const int extension = GetExtension(replaced.replacement);
    // An extension takes the place of the given entity. Sheets and faces are no surfaces and drop
    // out in the next line.
    const int surface = extension ? extension : replaced.replacement.first;
    if (interaction_->GetBXUtils().EntityIsSurface(surface)) surfaces.insert(surface);
  }
}

void ReplaceOperation::GetSurfacesOfAllInputParameters(std::set<int>& surfaces) {
  GetSurfaceInputParameters(surfaces);
  for (const ReplacedFace& replaced : replaced_) {
    // Where an extension exists, the first call has entered it, and the surfaces it supersedes are
    // left out.
    if (GetExtension(replaced.replacement)) continue;
    const Faces own = GetSurfacesOf(replaced.replacement);
    surfaces.insert(own.begin(), own.end());
  }
}

std::map<int, int> ReplaceOperation::GetExtendedSurfaceToOldSurfaceMap() const {
  std::map<int, int> oldSurfaces;
  for (const auto& [replacement, surface] : extendedSurfaces_) oldSurfaces[surface] = replacement.first;
  return oldSurfaces;
}

std::vector<ReplacedFace> ReplaceOperation::GetFaceReplacementDataForBody(const QORBody& body) const {
  std::vector<ReplacedFace> found;
  for (const ReplacedFace& replaced : replaced_) {
    // Compares main bodies, so the body passed in has to be one as well.
    if (QORBody::GetMainBodyOfEntity(interaction_->GetInterfaceVersion(), replaced.face) != body) continue;
    found.push_back(replaced);
    const int extension = GetExtension(replaced.replacement);
    // Changes the copy in the result, not replaced_. The sheet is emptied, so AddFaceChanges
    // treats the face as replaced by a surface even if a sheet was given.
    if (extension) found.back().replacement = {extension, QORBody()};
  }
  return found;
}

// Blends.

void ReplaceOperation::GetBlendData(std::set<int>&, std::set<int>& nonBlends) {
  Faces faces;
  GetNonBlendFaces(faces);
  nonBlends.insert(faces.begin(), faces.end());
}

void ReplaceOperation::GetNonBlendFaces(std::vector<int>& faces) {
  // Kept until a reset or a new extended surface discards it.
  if (!nonBlendFaces_) nonBlendFaces_ = FindNonBlendFaces();
  Append(faces, *nonBlendFaces_);
}

std::vector<int> ReplaceOperation::IdentifyBlends(const Faces& faces) const {
  Faces blends;
  // No faces, no blends: the toolkit is not asked.
  if (faces.empty()) return blends;
  KYMIdentifyBlendsOptions options = interaction_->GetDefaultFaceIdentifyBlendsOptions();
  options.includeMutuallyDependentBlends = true;
  KYMUtils::IdentifyBlends(options, faces, KYM::Identify::DependentOfEach, nullptr, &blends);
  return blends;
}

std::vector<int> ReplaceOperation::IdentifyOtherBlends(const Faces& faces) const {
  Faces blends = IdentifyBlends(faces);
  // Leaves out faces that are being replaced themselves.
  std::erase_if(blends, [own = GetFaces()](int blend) { return Contains(own, blend); });
  return blends;
}

// The faces themselves, blends that cannot stay ones beside the new surfaces, and what keeps its distance from these.
std::vector<int> ReplaceOperation::FindNonBlendFaces() const {
  BXUtils& kernel = interaction_->GetBXUtils();
  Faces nonBlends = GetFaces(), bySurface, byFace;
  for (const ReplacedFace& replaced : replaced_) {
    const int entity = replaced.replacement.first;
    // A blend surface is not plain. Its face goes with those replaced by sheets or faces, where
    // all dependent blends are taken; for plain surfaces AddBlendsOfSurfaces picks just some.
    const bool isPlainSurface =
        kernel.EntityIsSurface(entity) && kernel.EntityGetClass(entity) != EntityClass::BlendSurface;
    (isPlainSurface ? bySurface : byFace).push_back(replaced.face);
  }
  Append(nonBlends, IdentifyBlends(byFace));
  AddBlendsOfSurfaces(bySurface, nonBlends);

  const ModelQuestion model = interaction_->Model();
  // Walks over a copy, because the list grows inside the loop. Offset faces of the faces added
  // here are therefore not followed further.
  for (const int face : Faces(nonBlends)) {
    Faces ownSide, otherSide;
    if (!model->FaceGetOffsetFaces(face, ownSide, otherSide)) continue;
    Append(nonBlends, ownSide);
    Append(nonBlends, otherSide);
  }
  return nonBlends;
}

// Blends that rest on each other, and those that the new surfaces fall together with.
void ReplaceOperation::AddBlendsOfSurfaces(const Faces& faces, Faces& nonBlends) const {
  BXUtils& kernel = interaction_->GetBXUtils();
  const Faces blends = IdentifyBlends(faces);
  if (blends.empty()) return;
  const auto isAmongBlends = [&blends](int face) { return Contains(blends, face); };
  // Mutual dependence is tested in both directions: the face depends on one of the blends, and one
  // of the blends depends on the face.
  std::ranges::copy_if(IdentifyOtherBlends(blends), std::back_inserter(nonBlends),
                       [&](int face) { return std::ranges::any_of(IdentifyOtherBlends({face}), isAmongBlends); });
  for (const ReplacedFace& replaced : replaced_) {
    for (const int surface : GetSurfacesOf(replaced.replacement)) {
      // Compares every blend with every new surface, so a blend can be appended more than once;
      // the set in GetBlendData removes the repeats.
      std::ranges::copy_if(blends, std::back_inserter(nonBlends), [&](int blend) {
        return kernel.GeometryIsCoincident(kernel.EntityGetGeometry(blend), surface);
      });
    }
  }
}

// By surfaces at once, by sheets one after the other.
bool ReplaceOperation::AddFaceChanges(FaceChanger& changer) {
  changer.KeepThicknessOfPlates(GetFaces());
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const QORBody& body : changer.GetBodies()) {
    std::vector<ReplacedFace> bySurface;
    std::map<QORBody, Faces> facesOfSheet;
    for (const ReplacedFace& replaced : GetFaceReplacementDataForBody(body)) {
      const auto& [entity, ownSheet] = replaced.replacement;
      if (kernel.EntityIsSurface(entity)) {
        bySurface.push_back(replaced);
        continue;
      }
      // If no sheet was given, the body of the entity serves as one, so a face of a sheet can be
      // given instead.
      const QORBody sheet = ownSheet.IsNotNull() ? ownSheet : QORBody::QORBodyOfEntity(entity);
      if (!sheet.IsSheetBody()) return false;  // nothing that a face can take, or gone by now
      // Faces are gathered by sheet, so that each sheet is set up once: two faces on one sheet and
      // a third on another make two calls.
      facesOfSheet[sheet].push_back(replaced.face);
    }
    // Reached only when every replacement of the body has been sorted, so a bad one stops the body
    // before anything is set up for it.
    if (!bySurface.empty()) changer.SetupForReplaceSurfaces(bySurface, options_);
    for (const auto& [sheet, replaced] : facesOfSheet) changer.SetupForReplaceWithBody(replaced, sheet.tag());
  }
  return true;
}

}  // namespace VOVERAD019
