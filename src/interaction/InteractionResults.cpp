/*
 * Holds what an interaction remembers about an update and hands it out again. Tracking flags and
 * records are passed through to the tracking manager. Sets of changed, pasted and moved faces are
 * kept until ClearUpdateMethodFaces empties them together. Rigid object groups are stored per
 * structure in state_, read directly but written through Change.
 */
#include <algorithm>

#include "features/patterns/Pattern.h"
#include "features/patterns/StaticStructureAnalyser.h"
#include "interaction/InteractionState.h"
#include "solver/SolutionChangeDataRollable.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {

bool Interaction::TrackingGetTrackChanges() const { return trackingManager_->trackChanges; }
void Interaction::TrackingSetTrackChanges(bool track) { trackingManager_->trackChanges = track; }
bool Interaction::TrackingGetMergeCallbackData() const { return trackingManager_->mergeCallbackData; }
void Interaction::TrackingSetMergeCallbackData(bool merge) { trackingManager_->mergeCallbackData = merge; }
bool Interaction::TrackingGetReportUpdateData() const { return trackingManager_->reportUpdateData; }
void Interaction::TrackingSetReportUpdateData(bool report) { trackingManager_->reportUpdateData = report; }

const TrackingManager::Records& Interaction::TrackingGetBrentaLabelData() const {
  return trackingManager_->GetBrentaLabelData();
}
const TrackingManager::Records& Interaction::TrackingGetBrentaMapData() const {
  return trackingManager_->GetBrentaMapData();
}
const TrackingManager::Records& Interaction::TrackingGetQORData() const { return trackingManager_->GetQORData(); }
const TrackingManager::Records& Interaction::TrackingGetQORUpdateData() const {
  return trackingManager_->GetQORUpdateData();
}
std::vector<const FeatureTrackingUnit*> Interaction::GetFeatureTracking() const {
  return trackingManager_->GetFeatureTracking();
}

// Adds to the set instead of replacing it: {1, 2} followed by {2, 3} leaves {1, 2, 3}.
void Interaction::SetFaceChangedFaces(const std::set<int>& faces) {
  faceChangedFaces_.insert(faces.begin(), faces.end());
}

// The optional count comes from a member of its own, not from the size of the set.
const std::set<int>& Interaction::GetCutAndPasteFaces(int* count) const {
  if (count) *count = cutAndPasteCount_;
  return cutAndPasteFaces_;
}

void Interaction::SetCutAndPasteFaces(const std::set<int>& faces) {
  cutAndPasteFaces_.insert(faces.begin(), faces.end());
}

// Unlike the two setters above, this one replaces what was there.
void Interaction::SetFacesThatMoved(const std::set<int>& faces) { facesThatMoved_ = faces; }

void Interaction::ClearUpdateMethodFaces() {
  faceChangedFaces_.clear();
  cutAndPasteFaces_.clear();
  facesThatMoved_.clear();
  cutAndPasteCount_ = 0;
}

const SolutionChangeData& Interaction::GetCachedSolutionChangeData() const {
  return cachedSolutionChangeData_->GetSolutionChangeData();
}

// data is overwritten in either case; the return value tells whether its content counts as known.
bool Interaction::GetCopyOfCachedSolutionChangeData(SolutionChangeData& data) const {
  data = GetCachedSolutionChangeData();
  return cachedSolutionChangeData_->IsKnown();
}

void Interaction::SetCachedSolutionChangeData(const SolutionChangeData& data) {
  cachedSolutionChangeData_->SetSolutionChangeData(data);
}

// Empty groups are not stored and leave an earlier entry in place, so this cannot be used to clear
// one.
void Interaction::SetRigidObjectGroups(StructureObject* structure, const ObjectGroups& groups) {
  if (!groups.empty()) Change(state_->rigidObjectGroups)[structure] = groups;
}

Interaction::ObjectGroups Interaction::GetRigidObjectGroupsOfObject(StructureObject* structure) const {
  const auto found = state_->rigidObjectGroups->find(structure);
  return found == state_->rigidObjectGroups->end() ? ObjectGroups() : found->second;
}

// An object is first led to the top-level parent of its structure, because the groups are stored
// under a structure and not under each member.
Interaction::ObjectGroups Interaction::GetRigidObjectGroups(Object* object) {
  const StaticStructureAnalyser structure(*object, StructureAnalysisType::PersistentMirrors, *this);
  return GetRigidObjectGroupsOfObject(structure.GetTopLevelParentOfStructureWithLowestID());
}

// An entry matches if the object is its key or stands in one of its groups. The whole entry goes
// then, not just the group that names the object.
void Interaction::RemoveRigidObjectGroupsOfObject(TaggedEntity* object) {
  const auto names = [object](const auto& entry) {
    return entry.first == object || std::ranges::any_of(entry.second, [object](const std::vector<Object*>& group) {
             return std::ranges::find(group, object) != group.end();
           });
  };
  // The search comes first so that Change is called only when there is something to erase.
  if (std::ranges::any_of(*state_->rigidObjectGroups, names)) std::erase_if(Change(state_->rigidObjectGroups), names);
}

}  // namespace VOVERAD019
