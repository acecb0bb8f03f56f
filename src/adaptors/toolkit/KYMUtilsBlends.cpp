#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "geometry/Tolerances.h"

// Which faces are blends: the toolkit proposes, and some are turned down.
namespace VOVERAD019 {

namespace {

bool IsRound(KernelTag face) {
  const EntityClass entityClass = BXUtils().EntityGetGeometryClass(face);
  return entityClass == EntityClass::Cylinder || entityClass == EntityClass::Torus;
}

// Alone when no other lies on the same surface.
KernelTags WithCoincidentFaces(QOR::Version version, KernelTag face) {
  const KernelTags faces = KYMUtils::AskCoincidentFaces(version, face);
  return faces.empty() ? KernelTags{face} : faces;
}

// The faces on which blends rest, those of one side after those of the other. Mutual dependence does not matter here.
KernelTags UndersOfBlends(QOR::Version version, double tolerance, const KernelTags& faces) {
  const KYMIdentifyBlendsOptions options{
      .version = version, .tolerance = tolerance, .includeMutuallyDependentBlends = true};
  KYMIdentifyBlendsResults results;
  KernelTags blends;
  KYMUtils::IdentifyBlends(options, faces, KYM::Identify::OfFaces, &results, &blends);
  KernelTags unders;
  for (const KernelTag blend : blends) {
    const KYM_blend_data_s* data = results.GetFaceBlendData(blend);
    for (int i = 0; i < data->underCount; ++i) {
      const BX_ENTITY_array_s& side = data->unders[i];
      unders.insert(unders.end(), side.array, side.array + side.count);
    }
  }
  return unders;
}

KernelTagSet ExpandedUndersOfBlend(QOR::Version version, double tolerance, KernelTag face) {
  KernelTagSet unders;
  for (const KernelTag under : UndersOfBlends(version, tolerance, {face})) {
    const KernelTags coincident = WithCoincidentFaces(version, under);
    unders.insert(coincident.begin(), coincident.end());
  }
  return unders;
}

bool FaceIsLabelledBlend(QOR::Version version, KernelTag face) {
  const KYM_FACE_identify_blends_o_s options{
      .recordsWanted = 1, .labelled = 1, .unlabelled = 0, .tolerance = LinearTolerance};
  KYMIdentifyBlendsResults results;
  return KYMUtils::FaceIdentifyBlends(version, {face}, KYM::Identify::OfFaces, options, results.held) == 0 &&
         results.held.count > 0;
}

// Whether a blend among the face's unders rests on the face in turn. A labelled face takes part only with another
// labelled one.
bool FaceIsMutuallyDependentBlend(QOR::Version version, double tolerance, KernelTag face) {
  if (!IsRound(face)) return false;
  const KernelTags faces = WithCoincidentFaces(version, face);
  KernelTagSet roundUnders;
  for (const KernelTag own : faces) roundUnders.merge(ExpandedUndersOfBlend(version, tolerance, own));
  std::erase_if(roundUnders, [](KernelTag under) { return !IsRound(under); });
  if (roundUnders.empty()) return false;

  const auto isLabelled = [&](KernelTag blend) { return FaceIsLabelledBlend(version, blend); };
  const KYMIdentifyBlendsOptions options{
      .version = version, .tolerance = tolerance, .includeMutuallyDependentBlends = true};
  KernelTags others;
  KYMUtils::IdentifyBlends(options, {roundUnders.begin(), roundUnders.end()}, KYM::Identify::OfFaces, nullptr, &others);
  return std::ranges::any_of(others, [&](KernelTag other) {
    return ExpandedUndersOfBlend(version, tolerance, other).contains(face) &&
           (std::ranges::none_of(faces, isLabelled) ||
            std::ranges::any_of(WithCoincidentFaces(version, other), isLabelled));
  });
}

// A blend of a rigid feature on a plate, whose feature says that it counts.
bool IsExemptRigidFeatureBlend(const KYMIdentifyBlendsOptions& options, KernelTag face) {
  const auto isLayer = [&](KernelTag under) { return KYMUtils::IsLayerFace(options.version, under); };
  if (!KYMUtils::TopolHasFeatureOfType(options.version, face, KYM::FeatureType::Rigid)) return false;
  if (!std::ranges::any_of(UndersOfBlends(options.version, options.tolerance, {face}), isLayer)) return false;

  auto parameters = FeatureMultipleBodyParameters::OfBodyWith(options.version, face);
  KernelTags features;
  KYMUtils::AskTopolFeaturesOfType(options.version, face, KYM::FeatureType::Rigid, parameters, features);
  if (features.size() != 1 || !options.exemptionFieldName) return false;
  BXUtils bx;
  std::vector<int> values;
  const KernelTags attribs = bx.EntityGetAttribs(features.front(), options.exemptionAttdef);
  if (attribs.size() != 1) return false;
  bx.AttribGetNamedInts(attribs.front(), options.exemptionFieldName, values);
  return options.exemptionIndex < Count(values) && values[options.exemptionIndex] == 1;
}

bool CountsAsBlend(const KYMIdentifyBlendsOptions& options, KernelTag face, const KYM_blend_data_s& data) {
  const auto isHeldByFeature = [&](KernelTag topol) {
    return KYMUtils::TopolHasNonVariationalComplexFeature(options.version, topol);
  };
  BXUtils bx;
  if (!bx.EntityIsFace(face) || isHeldByFeature(face)) return false;
  for (int i = 0; i < data.underCount; ++i) {
    const BX_ENTITY_array_s& side = data.unders[i];
    if (std::any_of(side.array, side.array + side.count, isHeldByFeature)) return false;
  }
  if (!options.includeMutuallyDependentBlends &&
      FaceIsMutuallyDependentBlend(options.version, options.tolerance, face) &&
      !(options.exemptRigidFeatureBlends && IsExemptRigidFeatureBlend(options, face))) {
    return false;
  }
  // A round plate is no blend.
  return !bx.FaceIsCylindrical(face) || !KYMUtils::IsLayerFace(options.version, face);
}

}  // namespace

// The holder of an answer.

void KYMIdentifyBlendsResults::AddBlendGroup(const KernelTags& faces, const Records& records) {
  groups_.push_back(faces);
  for (std::size_t i = 0; i < faces.size(); ++i) records_.emplace(faces[i], records[i]);
}

const KYM_blend_data_s* KYMIdentifyBlendsResults::GetFaceBlendData(KernelTag face) const {
  const auto record = records_.find(face);
  return record == records_.end() ? nullptr : record->second;
}

const BX_ENTITY_array_s* KYMIdentifyBlendsResults::GetBlendFaces(int index) const {
  return held.chains && index < held.count ? &held.chains[index] : nullptr;
}

const KYM_blend_data_array_s* KYMIdentifyBlendsResults::GetBlendDetails(int index) const {
  return held.records && index < held.count ? &held.records[index] : nullptr;
}

// Questions.

int KYMUtils::IdentifyBlends(const KYMIdentifyBlendsOptions& options, const KernelTags& faces, int question,
                             KYMIdentifyBlendsResults* results, KernelTags* blends, Result* result) {
  if (blends) blends->clear();
  if (faces.empty()) return 0;
  const KYM_FACE_identify_blends_o_s record{.convexity = options.convexity,
                                            .recordsWanted = 1,
                                            .chamfers = options.identifyChamfers,
                                            .labelled = options.identifyLabelledBlends,
                                            .unlabelled = options.identifyUnLabelledBlends,
                                            .tolerance = options.tolerance};
  KYMIdentifyBlendsResults local;
  KYMIdentifyBlendsResults& answer = results ? *results : local;
  const int error = FaceIdentifyBlends(options.version, faces, question, record, answer.held);
  SetResult(result, error ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess);
  if (error) return 0;

  int count = 0;
  for (int i = 0; i < answer.held.count; ++i) {
    const BX_ENTITY_array_s* chain = answer.GetBlendFaces(i);
    const KYM_blend_data_array_s* details = answer.GetBlendDetails(i);
    if (!chain || !details) continue;
    KernelTags accepted;
    KYMIdentifyBlendsResults::Records records;
    for (int j = 0; j < std::min(chain->count, details->count); ++j) {
      if (!CountsAsBlend(options, chain->array[j], details->records[j])) continue;
      accepted.push_back(chain->array[j]);
      records.push_back(&details->records[j]);
    }
    count += Count(accepted);
    if (blends) Append(*blends, accepted);
    if (results && !accepted.empty()) results->AddBlendGroup(accepted, records);
  }
  return count;
}

int KYMUtils::FaceIdentifyBlends(QOR::Version version, const KernelTags& faces, int question,
                                 const KYM_FACE_identify_blends_o_s& options, KYM_FACE_identify_blends_r_s& result) {
  return JournalledWhenVerbose(KYM_NAMED(KYM_FACE_identify_blends), Count(faces), faces.data(), question,
                               OptionsFor(version, options), &result);
}

int KYMUtils::FaceMakeBlendUnders(QOR::Version version, const KernelTags& blends,
                                  const std::vector<KYM_blend_data_s>& records, KernelTags& newFaces,
                                  KYM_ENTITY_track_r_s* tracking) {
  KernelArray<int> found;
  const int error = Journalled(KYM_NAMED(KYM_FACE_make_blend_unders), Count(blends), blends.data(), records.data(),
                               OptionsFor(version), &found.count, &found.array, tracking);
  if (!error) newFaces = found.ToVector();
  return error;
}

}  // namespace VOVERAD019
