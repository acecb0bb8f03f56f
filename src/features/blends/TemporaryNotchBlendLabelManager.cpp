/*
 * Gets the toolkit to treat a chain of notches as blends. A new body with faces for the missing
 * unders is built first, the chain is matched to these faces, and then each notch is labelled.
 * bodies_ and labelled_ record what was added, so that it can be taken away again, labels before
 * bodies. A chain that fails is undone alone; what earlier chains added stays.
 */
#include "features/blends/TemporaryNotchBlendLabelManager.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "features/blends/KYMBlendStructs.h"
#include "features/blends/MissingBlendUnders.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

bool TemporaryNotchBlendLabelManager::LabelNotchBlends(std::vector<BlendDataUnit>& chain) {
  const int body = BuildBlendUnders(chain);
  if (!body) return false;
  const int virtualUnder = chain.front().GetNotchBlendVirtualUnder();
  const std::size_t labelledBefore = labelled_.size();
  // The body is looked up only once all labels are set. If the first notch's virtual under then
  // lies in another body than the one built here, the chain counts as failed.
  const bool isDone = SetLabels(chain) && QORBody::QORBodyOfEntity(virtualUnder).tag() == body;
  if (isDone) {
    bodies_.push_back(body);
  } else {
    // With 3 faces labelled before and 2 by this chain, the list is cut back to 3 and just those 2
    // lose their labels.
    UnsetLabels(labelledBefore);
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
  if (newFaces.empty()) return 0;
  const int body = QORBody::QORBodyOfEntity(newFaces.front()).tag();
  if (MatchNotchBlendsToMissingUnders(version, chain, tracking)) return body;
  // The faces are there but do not fit the chain, so their body goes before 0 is answered; the
  // caller has nothing to tidy up.
  Delete(body);
  return 0;
}

bool TemporaryNotchBlendLabelManager::SetLabels(const std::vector<BlendDataUnit>& chain) {
  // Made anew from the chain, because it got its unders only after the records in BuildBlendUnders
  // were made.
  const KYMBlendStructs structs(chain);
  for (std::size_t i = 0; i < chain.size(); ++i) {
    const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::KYMLabelNotches);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    KYMUtils::SetBlend(BaseOf(interaction_).GetInterfaceVersion(), chain[i].blendFace, structs.GetRecords()[i],
                       &result);
    if (result != QOR::ResultTypeSuccess) return false;
    // Noted only after success, so that undoing does not touch the face that failed.
    labelled_.push_back(chain[i].blendFace);
  }
  return true;
}

void TemporaryNotchBlendLabelManager::UnsetLabels(std::size_t first) {
  std::vector<int> faces(labelled_.begin() + static_cast<std::ptrdiff_t>(first), labelled_.end());
  labelled_.resize(first);
  // An edit may have consumed a labelled face; tags that are no longer faces are not passed to the
  // toolkit.
  std::erase_if(faces, [this](int face) { return !BaseOf(interaction_).GetBXUtils().EntityIsFace(face); });
  KYMUtils::UnsetBlends(BaseOf(interaction_).GetInterfaceVersion(), faces);
}

bool TemporaryNotchBlendLabelManager::Contains(int body) const {
  return std::ranges::find(bodies_, body) != bodies_.end();
}

void TemporaryNotchBlendLabelManager::Clear() {
  UnsetLabels(0);
  for (const int body : bodies_) Delete(body);
  bodies_.clear();
}

void TemporaryNotchBlendLabelManager::ClearWithoutDeleting() {
  bodies_.clear();
  labelled_.clear();
}

// With what an edit has found there.
void TemporaryNotchBlendLabelManager::Delete(int body) {
  QORBody unders = QORBody::FromTag(body);
  std::vector<Reference*> found = Reference::FindInteractionReferencesForBody(&interaction_, unders);
  BaseOf(interaction_).DestroyObjects(found);
  unders.Delete(BaseOf(interaction_).GetInterfaceVersion());
}

}  // namespace VOVERAD019
