/*
 * Prepares the options of a face change or a hollowing so that the toolkit calls back when faces
 * clash, and answers that call. SetUpClashes fills in the callback, the host's name and data for
 * it, and how faces may grow. During the operation the callback finds the running change through
 * ModelChange::GetInnermost, so it works only while one is active. If that change keeps a list of
 * features, complex features at the clashing faces are added to it, and a list that is not empty
 * settles the answer. Otherwise the host is asked, and its answer is translated for the toolkit.
 */
#include "modelling/FaceClashes.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "diagnostics/StageTimer.h"
#include "features/FeatureCycles.h"
#include "features/ModelDataCache.h"
#include "host/Callbacks.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/HostArrays.h"
#include "modelling/ModelChange.h"

namespace VOVERAD019 {
namespace {

int GetGrowingFaces(Interaction& interaction, const QORBody& body) {
  // Comes before the host's setting and overrides it: faces of such a body do not grow.
  if (BaseOf(interaction).GetBXUtils().BodyHasGeometryCategory(body.tag())) return KYM::GrowingFaces::None;
  switch (BaseOf(interaction).GetGrowFaceType()) {
    case QOR::GrowFaceTypeMoving:
      return KYM::GrowingFaces::Moving;
    case QOR::GrowFaceTypeFixed:
      return KYM::GrowingFaces::Fixed;
    case QOR::GrowFaceTypeNo:
      return KYM::GrowingFaces::None;
    case QOR::GrowFaceTypeFail:
      return KYM::GrowingFaces::Fail;
    default:
      return KYM::GrowingFaces::Automatic;
  }
}

// Features that the host makes and that would not stay right when these faces change.
std::set<int> FindClashingComplexFeatures(Interaction& interaction, int count, const int* faces) {
  std::set<int> features;
  for (int i = 0; i < count; ++i) {
    if (BaseOf(interaction).Model()->TopolHasNonVariationalComplexFeature(faces[i])) {
      features.insert(BaseOf(interaction).Model()->TopolGetComplexFeature(faces[i]));
    }
  }
  // Drops the entry for faces that gave no feature tag. Several faces of one feature count once,
  // as this is a set.
  features.erase(0);
  return features;
}

// Tells whether the list grew, not whether something was found. With 5 in the list, finding 5 and
// 7 adds 7 and gives true, and finding 5 alone gives false.
bool AddFeatures(std::vector<FeatureBodyId>& features, const std::set<int>& found) {
  const std::size_t countBefore = features.size();
  for (const int feature : found) {
    if (std::ranges::find(features, feature, &FeatureBodyId::feature) == features.end()) features.emplace_back(feature);
  }
  return features.size() > countBefore;
}

int AskHostForClashBehaviour(Interaction& interaction, int type, const std::vector<int>& changed,
                             const std::vector<int>& hit, const std::vector<int>& vanishing) {
  void* userData = nullptr;
  const QOR::ClashCallback callback = BaseOf(interaction).GetClashCallback(&userData);
  if (!callback) return KYM::ClashBehaviour::Repair;
  const auto hostType = type == KYM::ClashType::DistantFaces ? QOR::ClashTypeSecond : QOR::ClashTypeFirst;
  QOR::Array<int> lists[] = {ToHost(changed), ToHost(hit), ToHost(vanishing)};
  // Set beforehand, so that a host that leaves the answer alone gets Repair.
  QOR::ClashCallbackBehaviour answer = QOR::ClashCallbackBehaviourPreset;
  callback(BaseOf(interaction).GetTag(), hostType, lists[0], lists[1], lists[2], userData, &answer);
  // Both count alike; an unknown answer is none.
  const int fromLast = QOR::ClashCallbackBehaviourPreset - int(answer);
  // Behaviours are matched by their distance from the last one. An answer one below Preset gives 1
  // and so Repair - 1, and Preset itself gives 0 and so Repair. Answers above Preset, or of 0 and
  // less, fall outside the range and also count as Repair.
  return KYM::ClashBehaviour::Repair - (fromLast > 0 && fromLast < QOR::ClashCallbackBehaviourPreset ? fromLast : 0);
}

void FaceClashCallback(int type, int changedCount, int* changed, int hitCount, int* hit, int vanishingCount,
                       int* vanishing, void*, int* behaviour) {
  *behaviour = KYM::ClashBehaviour::Repair;
  // The context argument is not used; it holds the host's data and not the change. Without a
  // running change the answer stays Repair.
  const ModelChange* const change = ModelChange::GetInnermost();
  if (!change) return;
  Interaction& interaction = change->GetInteraction();
  const StageTimer timer(BaseOf(interaction).GetInfoCollector(), InfoCollectorType::FaceClashCallback);

  if (std::vector<FeatureBodyId>* const features = change->GetFeatures()) {
    std::set<int> found = FindClashingComplexFeatures(interaction, changedCount, changed);
    found.merge(FindClashingComplexFeatures(interaction, hitCount, hit));
    const bool areNew = AddFeatures(*features, found);
    // Stops only for a feature that this call has added. One that was known before does not stop
    // the operation again.
    if (areNew && BaseOf(interaction).GetDiscoveredCPFUpdateBehaviour() == QOR::DiscoveredCPFUpdateBehaviourTypeFail) {
      *behaviour = KYM::ClashBehaviour::Stop;
    }
    // Also true for features from earlier calls: once there are some, the host is not asked any
    // more for this change.
    if (!features->empty()) return;
  }
  *behaviour = AskHostForClashBehaviour(interaction, type, {changed, changed + changedCount}, {hit, hit + hitCount},
                                        {vanishing, vanishing + vanishingCount});
}

template <class Options>
void SetUp(Interaction& interaction, const QORBody& body, Options& options) {
  const char* name = nullptr;
  // The context goes straight into the options, while the name needs a detour because the options
  // want a char* that is not const.
  BaseOf(interaction).GetClashCallback(&options.context, &name);
  options.name = const_cast<char*>(name);
  // Set even if the host has no callback, since the search for complex features depends on it.
  options.clash = FaceClashCallback;
  options.growingFaces = GetGrowingFaces(interaction, body);
}

}  // namespace

void SetUpClashes(Interaction& interaction, const QORBody& body, KYM_FACE_change_o_s& options) {
  SetUp(interaction, body, options);
}

void SetUpClashes(Interaction& interaction, const QORBody& body, KYM_BODY_hollow_o_s& options) {
  SetUp(interaction, body, options);
}

}  // namespace VOVERAD019
