/*
 * Gives the toolkit what it needs to label a chain of notches: it builds faces for the missing
 * unders, matches them to the notches and then sets the labels. The body of those faces is kept in
 * bodies_ after success and is deleted at once after a failure. The labels need the matched
 * unders, so the order is fixed.
 */
#include "features/TemporaryNotchBlendLabelManager.h"

#include <algorithm>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "features/KYMBlendStructs.h"
#include "features/MissingBlendUnders.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

bool TemporaryNotchBlendLabelManager::LabelNotchBlends(std::vector<BlendDataUnit>& chain) {
  const int body = BuildBlendUnders(chain);
  if (!body) return false;
  const int virtualUnder = chain.front().GetNotchBlendVirtualUnder();
  // The labels alone are not enough: the virtual under of the first notch must also belong to the
  // new body.
  const bool isDone = SetLabels(chain) && QORBody::QORBodyOfEntity(virtualUnder).tag() == body;
  if (isDone) {
    bodies_.push_back(body);
  } else {
    Delete(body);
  }
  return isDone;
}

int TemporaryNotchBlendLabelManager::BuildBlendUnders(std::vector<BlendDataUnit>& chain) {
  const QOR::Version version = BaseOf(interaction_).GetInterfaceVersion();
  const KYMBlendStructs structs(chain);
  std::vector<int> newFaces;
  KYMEntityTrackInfo tracking;
  {
    const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::KYMBuildBlendUnders);
    KYMUtils::FaceMakeBlendUnders(version, structs.GetBlendFaces(), structs.GetRecords(), newFaces, &tracking.held);
  }
  // Without a new face there is no body to delete, and 0 tells the caller to stop.
  if (newFaces.empty()) return 0;
  const int body = QORBody::QORBodyOfEntity(newFaces.front()).tag();
  if (MatchNotchBlendsToMissingUnders(version, chain, tracking)) return body;
  Delete(body);
  return 0;
}

bool TemporaryNotchBlendLabelManager::SetLabels(const std::vector<BlendDataUnit>& chain) {
  // The records are made anew because those in BuildBlendUnders date from before the match. Record
  // i belongs to chain[i].
  const KYMBlendStructs structs(chain);
  for (std::size_t i = 0; i < chain.size(); ++i) {
    const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::KYMLabelNotches);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    KYMUtils::SetBlend(BaseOf(interaction_).GetInterfaceVersion(), chain[i].blendFace, structs.GetRecords()[i],
                       &result);
    if (result != QOR::ResultTypeSuccess) return false;
  }
  return true;
}

bool TemporaryNotchBlendLabelManager::Contains(int body) const {
  return std::ranges::find(bodies_, body) != bodies_.end();
}

void TemporaryNotchBlendLabelManager::Clear() {
  // The list is emptied afterwards, so a second call, such as the one from the destructor, deletes
  // nothing twice.
  for (const int body : bodies_) Delete(body);
  bodies_.clear();
}

void TemporaryNotchBlendLabelManager::Delete(int body) {
  QORBody::FromTag(body).Delete(BaseOf(interaction_).GetInterfaceVersion());
}

}  // namespace VOVERAD019
