/*
 * Carries chamfer labels across a change of the model. StoreChamferLabels has to run before the
 * change, while the toolkit still identifies the faces. UpdateChamferLabels runs afterwards: it
 * first moves the stored descriptions to the faces that replaced the old ones, then labels those
 * that the toolkit no longer identifies though they still are valid chamfers. Both work on
 * chamfers_, whose key is the face and whose value also lists the faces that the chamfer rests on.
 */
#include "features/chamfers/ChamferLabelManager.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/chamfers/ChamferFinder.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {

void ChamferLabelManager::StoreChamferLabels(const std::set<int>& faces) {
  const QOR::Version version = BaseOf(interaction_).GetInterfaceVersion();
  for (const int face : faces) {
    ChamferDescription chamfer;
    QOR::ResultType result{};
    // A face that is already known keeps its first description, so a second call does not
    // overwrite it.
    if (chamfers_.contains(face) || !KYMUtils::IdentifyChamfersWithOptions(version, face, chamfer, &result)) continue;
    if (result == QOR::ResultTypeSuccess) chamfers_.emplace(face, ChamferDataUnit(face, chamfer));
  }
}

void ChamferLabelManager::UpdateChamferLabels(TrackingManager& tracking) {
  if (chamfers_.empty()) return;
  ProcessTrackingData(tracking);
  for (const int face : GetChamfersToRelabel()) {
    KYMChamferStruct chamfer(chamfers_.at(face).GetKYMChamferData());
    KYMUtils::SetChamfer(BaseOf(interaction_).GetInterfaceVersion(), face, chamfer.GetRecord());
  }
}

void ChamferLabelManager::ProcessTrackingData(TrackingManager& tracking) {
  for (const auto& data : tracking.GetBrentaMapData()) {
    const std::vector<int>&oldFaces = data->GetOldTags(), &newFaces = data->GetNewTags();
    const bool isClear = oldFaces.size() == 1 || newFaces.size() == 1;
    // One face on either side makes clear which face follows which. Two faces replaced by two
    // others do not, so their labels stay where they are.
    if (data->GetType() != QOR::TrackingDataTypeReplaced || !isClear) continue;
    const bool isMerge = oldFaces.size() > 1;
    for (const int newFace : newFaces) {
      // When 5 is split into 5 and 8, 8 gets a copy and 5 keeps its entry.
      for (const int oldFace : oldFaces) FollowFace(oldFace, newFace, !isMerge);
    }
  }
}

void ChamferLabelManager::FollowFace(int oldFace, int newFace, bool isCopy) {
  if (oldFace == newFace) return;
  const auto known = chamfers_.find(oldFace);
  if (known != chamfers_.end()) {
    const auto [target, isNew] = chamfers_.try_emplace(newFace, known->second);
    if (!isNew) {
      target->second.Merge(known->second);
      return;
    }
    target->second.chamferEntity = newFace;
    if (!isCopy) chamfers_.erase(known);
    return;
  }
  // Chamfers may rest on it.
  for (auto& [face, chamfer] : chamfers_) {
    // A side that already holds the new face is passed over, so that it is not listed twice.
    const auto holds = [](const std::vector<int>& side, int face) {
      return std::ranges::find(side, face) != side.end();
    };
    const auto side = std::ranges::find_if(
        chamfer.unders, [&](const auto& faces) { return holds(faces, oldFace) && !holds(faces, newFace); });
    if (side == chamfer.unders.end()) continue;
    if (isCopy) {
      side->push_back(newFace);
    } else {
      std::ranges::replace(*side, oldFace, newFace);
    }
  }
}

std::vector<int> ChamferLabelManager::GetChamfersToRelabel() {
  ChamferFinder finder(interaction_);
  std::vector<int> faces;
  for (auto& [face, chamfer] : chamfers_) {
    QOR::ResultType result{};
    // Copying leaves the old key behind, so an entry may outlive its face. Its tag is checked
    // before the toolkit is asked about it.
    if (!BaseOf(interaction_).GetBXUtils().EntityIsValid(face) ||
        KYMUtils::IdentifyChamfers(BaseOf(interaction_).GetInterfaceVersion(), face, &result) ||
        result != QOR::ResultTypeSuccess || !finder.ChamferIsValid(chamfer)) {
      continue;
    }
    // With 3 at a vertex and 5 and 7 elsewhere, the list grows from 3 to 5, 3 and then to 7, 5, 3.
    faces.insert(chamfer.chamferType == QOR::ChamferTypeVertex ? faces.end() : faces.begin(), face);
  }
  return faces;
}

}  // namespace VOVERAD019
