/*
 * Collects what one call of the host changes and lets it be taken back to any mark made during the
 * call. Object reports are condensed into one net change each and become records when the
 * outermost scope ends, while news of entities waits in a compact form until GetBrentaMapData
 * turns it into records. An Extent notes how much had been told at a moment, and CutRecords
 * shortens everything to that length again, which works because the lists grow only at their end.
 * Records are owned by the four lists; the indexes hold bare pointers that must go with them.
 */
#include "update/tracking/TrackingManager.h"

#include <algorithm>
#include <utility>

#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/TrackedEntityMapping.h"
#include "update/tracking/FeatureTracking.h"

namespace VOVERAD019 {
namespace {

// The host makes and drops these only for one call, so their coming and going is no news.
bool IsReported(QOR::ObjectType type) {
  // A type that is not listed is reported, so a new kind of object that lives for one call only
  // has to be added here.
  switch (type) {
    case QOR::ObjectTypeUnknown:
    case QOR::ObjectTypeInteraction:
    case QOR::ObjectTypeMappingData:
    case QOR::ObjectTypeReorderBlendsOptions:
    case QOR::ObjectTypeCutOptions:
    case QOR::ObjectTypeCopyOptions:
    case QOR::ObjectTypeDeleteFacesOptions:
    case QOR::ObjectTypeShellOptions:
    case QOR::ObjectTypePasteOptions:
    case QOR::ObjectTypeOffsetFacesOptions:
    case QOR::ObjectTypeFeatureProcedureData:
    case QOR::ObjectTypeReplaceFacesWithSheetOptions:
    case QOR::ObjectTypeExtractBodyPersistentDataOptions:
    case QOR::ObjectTypeRestoreBodyPersistentDataOptions:
    case QOR::ObjectTypeRemoveFaceShellPersistentDataOptions:
    case QOR::ObjectTypeBodyIsPasteToolOptions:
      return false;
    default:
      return true;
  }
}

}  // namespace

TrackingManager::TrackingManager(Interaction& interaction) : interaction_(interaction) {}

// Destroys the records while the index by tag still exists: it is declared after the lists and
// would be gone before them, yet the records' destructors write to it.
TrackingManager::~TrackingManager() { ClearData(); }

void TrackingManager::BeginTrackingScope(bool clearData, bool trackCall) {
  if (scopeDepth_ == 0) {
    // Comes before the extent is taken, so that the start of the call is measured on the emptied
    // lists.
    if (clearData) ClearData();
    tracksCall_ = trackChanges && trackCall;
    RestartTrackingMark();
    atStart_ = GetExtent();
  }
  ++scopeDepth_;  // last: without memory there is no scope
  ++scopes_;
}

void TrackingManager::EndTrackingScope() {
  --scopes_;
  // An inner scope leaves the changes to the outermost one, so an object that is made and deleted
  // across nested calls still cancels out.
  if (--scopeDepth_ > 0 || !tracksCall_) return;
  tracksCall_ = false;
  RecordObjectChanges();
  RestartTrackingMark();
}

// The object records were already made when the scope ended, so they are cut as well. Records from
// before the call stay if its scope did not clear them.
void TrackingManager::CallTakenBack() {
  RestartTrackingMark();
  CutRecords(atStart_);
}

void TrackingManager::RestartTrackingMark() {
  changes_.clear();
  atMarks_.clear();
}

void TrackingManager::ObjectChanged(RollbackAction::ActionType type, const RollableEntity* object) {
  const auto* const tagged = tracksCall_ ? object->AsTaggedEntity() : nullptr;
  if (!tagged || !IsReported(tagged->GetType())) return;
  // Keyed by creation number, which also sets the order of the records. The tag is noted at the
  // first report.
  const auto [known, isFirst] = changes_.try_emplace(object->GetCreationNumber(), ObjectChange{type, tagged->GetTag()});
  // Only a deletion alters what is known: created and then changed remains created.
  if (isFirst || type != RollbackAction::Deleted) return;
  if (known->second.type == RollbackAction::Created) {
    // Made and deleted within the call, the object is nothing the host needs to hear of.
    changes_.erase(known);
  } else {
    known->second.type = type;
  }
}

void TrackingManager::MarkCreated(int mark) {
  // The extent holds a copy of the changes so far, because a later report may alter or erase
  // entries, which a mere count could not bring back.
  if (scopeDepth_ > 0) atMarks_[mark] = GetExtent();
}

// An earlier mark takes back all that the call has done.
void TrackingManager::RolledToMark(int mark) {
  const auto known = atMarks_.find(mark);
  const Extent& extent = known == atMarks_.end() ? atStart_ : known->second;
  changes_ = extent.changes;
  // Outside a call the records are those of the last one, and they stay for the host to read.
  if (scopeDepth_ > 0) CutRecords(extent);
}

void TrackingManager::TellOfEntities(QOR::TrackingDataType type, std::span<const int> oldTags,
                                     std::span<const int> newTags, bool isDirectMap) {
  // Tags of all items run on in one vector, and only the counts tell them apart: old {4, 5} and
  // new {6} add 4, 5, 6 here and the counts 2 and 1 below. GetBrentaMapData must read them in the
  // same order.
  toldTags_.insert(toldTags_.end(), oldTags.begin(), oldTags.end());
  toldTags_.insert(toldTags_.end(), newTags.begin(), newTags.end());
  told_.push_back({type, static_cast<int>(oldTags.size()), static_cast<int>(newTags.size()), isDirectMap});
}

const TrackingManager::Records& TrackingManager::GetBrentaMapData() {
  // Both stores are emptied as they are taken, so a second read makes no record twice.
  const std::vector<int> tags = std::exchange(toldTags_, {});
  auto next = tags.begin();
  for (const Told& told : std::exchange(told_, {})) {
    TrackingData* const data = TrackingData::Create(*this, mapData_, told.type);
    for (int i = 0; i < told.oldCount; ++i) data->AddOldTag(*next++);
    for (int i = 0; i < told.newCount; ++i) data->AddNewTag(*next++);
    data->SetDirectMap(told.isDirectMap);
  }
  return mapData_;
}

TrackingManager::Extent TrackingManager::GetExtent() {
  // What is still pending must become records first, or the size of the map list would leave it
  // out.
  GetBrentaMapData();
  Extent extent{.changes = changes_, .records = {}, .eventsByFeature = {}};
  std::ranges::transform(GetLists(), extent.records.begin(), [](const Records* list) { return list->size(); });
  for (const auto& [identifier, unit] : features_) extent.eventsByFeature[identifier] = unit->events.size();
  return extent;
}

void TrackingManager::CutRecords(const Extent& extent) {
  // Pending items may date from after the extent; as records at the end of the list they are cut
  // with the rest.
  GetBrentaMapData();
  for (std::size_t i = 0; i < extent.records.size(); ++i) {
    Records& list = *GetLists()[i];
    while (list.size() > extent.records[i]) {
      TrackingData* const last = list.back().get();
      // The index must forget the record before pop_back destroys it, or a later search would
      // follow a dangling pointer.
      for (const int tag : last->GetOldTags()) {
        const auto known = byOldTag_.find(tag);
        if (known != byOldTag_.end()) std::erase(known->second, last);
      }
      list.pop_back();
    }
  }
  // Features first seen after the extent go entirely; those known by then lose just their later
  // events.
  std::erase_if(features_, [&](const auto& entry) { return !extent.eventsByFeature.contains(entry.first); });
  for (const auto& [identifier, count] : extent.eventsByFeature) {
    const auto known = features_.find(identifier);
    if (known != features_.end() && known->second->events.size() > count) known->second->events.resize(count);
  }
}

void TrackingManager::RecordObjectChanges() {
  for (const auto& [number, change] : changes_) {
    const auto type = change.type == RollbackAction::Created   ? QOR::TrackingDataTypeCreated
                      : change.type == RollbackAction::Deleted ? QOR::TrackingDataTypeDeleted
                                                               : QOR::TrackingDataTypeChanged;
    TrackingData* const data = TrackingData::CreateQORData(*this, type);
    // A creation has only a new tag, a deletion only an old one, and a change has the same tag on
    // both sides.
    if (change.type != RollbackAction::Created) data->AddOldTag(change.tag);
    if (change.type != RollbackAction::Deleted) data->AddNewTag(change.tag);
  }
}

void TrackingManager::ClearData() {
  // The index by own tag is not emptied here, as each record removes its entry when it is
  // destroyed.
  byOldTag_ = {};  // emptied, it would keep the room of the largest edit, and be slow to empty
  labelData_.clear();
  mapData_.clear();
  told_ = {};
  toldTags_ = {};
  objectData_.clear();
  updateData_.clear();
  features_.clear();
}

// Finds only records whose tag has been asked for, and answers null for any other tag.
TrackingData* TrackingManager::FindTrackingDataFromTag(int tag) const {
  const auto found = byTag_.find(tag);
  return found == byTag_.end() ? nullptr : found->second;
}

// Compares addresses and does not read the entity, so null is simply not found.
bool TrackingManager::IsTrackingData(const Entity* entity) const {
  const auto holds = [entity](const Records& records) {
    return std::any_of(records.begin(), records.end(), [entity](const auto& data) { return data.get() == entity; });
  };
  return holds(labelData_) || holds(mapData_) || holds(objectData_) || holds(updateData_);
}

bool TrackingManager::HasEquivalentData(TrackedEntityMapping& event) {
  GetBrentaMapData();
  // A copy, because IsEquivalent sorts the event's own list while this loop runs.
  const std::vector<int> oldTags = event.oldTags;
  // Candidates come through the old tags alone, so an event that has none is answered with false.
  for (const int tag : oldTags) {
    const auto found = byOldTag_.find(tag);
    if (found == byOldTag_.end()) continue;
    for (TrackingData* const data : found->second) {
      if (data->IsEquivalent(event)) return true;
    }
  }
  return false;
}

int TrackingManager::GetMapDataDeletedTags(std::set<int>& tags) {
  tags.clear();
  for (const auto& data : GetBrentaMapData()) {
    if (data->GetType() == QOR::TrackingDataTypeDeleted)
      tags.insert(data->GetOldTags().begin(), data->GetOldTags().end());
  }
  return static_cast<int>(tags.size());
}

int TrackingManager::GetMapDataTagGroups(std::vector<std::set<int>>& groups) {
  groups.clear();
  for (const auto& data : GetBrentaMapData()) {
    if (data->GetType() != QOR::TrackingDataTypeMerged) continue;
    // A merge of 3 and 4 into 3 gives the group {3, 4}. Groups of different merges that share a
    // tag are not joined.
    std::set<int>& group = groups.emplace_back(data->GetOldTags().begin(), data->GetOldTags().end());
    group.insert(data->GetNewTags().begin(), data->GetNewTags().end());
  }
  return static_cast<int>(groups.size());
}

FeatureTrackingUnit& TrackingManager::FindOrCreateFeatureTracking(int identifier, int feature) {
  std::unique_ptr<FeatureTrackingUnit>& unit = features_[identifier];
  // For a known identifier the unit is returned as it is, and `feature` is not used.
  if (!unit) unit.reset(new FeatureTrackingUnit{identifier, feature, {}});
  return *unit;
}

// Ordered by identifier. The pointers hold until ClearData or a cut removes the units.
std::vector<const FeatureTrackingUnit*> TrackingManager::GetFeatureTracking() const {
  std::vector<const FeatureTrackingUnit*> units;
  for (const auto& [identifier, unit] : features_) units.push_back(unit.get());
  return units;
}

}  // namespace VOVERAD019
