/*
 * Records what happens to tagged entities during a call of the host, and answers questions about
 * those records. The outermost tracking scope sets a rollback mark, and its end turns the changes
 * since that mark into created, changed and deleted records. The records are owned by four lists,
 * while two maps by tag point into them for quick lookup. Feature tracking units are kept apart,
 * by identifier.
 */
#include "update/TrackingManager.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/TrackedEntityMapping.h"
#include "update/FeatureTracking.h"
#include "update/RollbackManager.h"

namespace VOVERAD019 {
namespace {

// The host makes and drops these only for one call, so their coming and going is no news.
bool IsReported(QOR::ObjectType type) {
  // Types not listed are reported, so a new kind of object made for one call has to be added here
  // to stay quiet.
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

TrackingManager::~TrackingManager() { ClearData(); }

void TrackingManager::BeginTrackingScope(bool clearData, bool trackCall) {
  // Scopes nest, and the arguments of inner ones have no effect. For two nested scopes the depth
  // runs 1, 2, 1, 0: the mark is set at the first 1 and read at 0.
  if (++scopeDepth_ > 1) return;
  if (clearData) ClearData();
  if (trackChanges && trackCall) scopeMark_ = BaseOf(interaction_).CreateMark();
}

void TrackingManager::EndTrackingScope() {
  if (--scopeDepth_ > 0 || !scopeMark_) return;
  // The changes must be read before the mark they are counted from is deleted.
  AddChangesAfterMark();
  BaseOf(interaction_).DeleteMark(scopeMark_);
  scopeMark_ = 0;
}

// Changes made so far in this scope are dropped without a record, and counting starts anew. The
// depth stays as it is, and without a mark nothing happens.
void TrackingManager::RestartTrackingMark() {
  if (!scopeMark_) return;
  BaseOf(interaction_).DeleteMark(scopeMark_);
  scopeMark_ = BaseOf(interaction_).CreateMark();
}

void TrackingManager::AddChangesAfterMark() {
  const RollbackManager::Changes changes = BaseOf(interaction_).GetChangesAfterMark(scopeMark_);
  for (const auto& [object, action] : changes) {
    const auto* const tagged = dynamic_cast<const TaggedEntity*>(object);
    // What has no tag cannot be named to the host.
    if (!tagged || !IsReported(tagged->GetType())) continue;
    switch (action->GetActionType()) {
      case RollbackAction::Created:
        TrackingData::CreateQORData(*this, QOR::TrackingDataTypeCreated)->AddNewTag(tagged->GetTag());
        break;
      case RollbackAction::Modified: {
        // A modified entity keeps its tag, so tag 12 is entered as both old and new. A created one
        // has just a new tag, a deleted one just an old tag.
        TrackingData* const data = TrackingData::CreateQORData(*this, QOR::TrackingDataTypeChanged);
        data->AddOldTag(tagged->GetTag());
        data->AddNewTag(tagged->GetTag());
        break;
      }
      case RollbackAction::Deleted:
        TrackingData::CreateQORData(*this, QOR::TrackingDataTypeDeleted)->AddOldTag(tagged->GetTag());
        break;
    }
  }
}

// The maps hold plain pointers into the lists, so they must be emptied together. Pointers and
// references handed out earlier end here too; the scope depth and its mark are left alone.
void TrackingManager::ClearData() {
  byTag_.clear();
  byOldTag_.clear();
  labelData_.clear();
  mapData_.clear();
  objectData_.clear();
  updateData_.clear();
  features_.clear();
}

TrackingData* TrackingManager::FindTrackingDataFromTag(int tag) const {
  const auto found = byTag_.find(tag);
  return found == byTag_.end() ? nullptr : found->second;
}

// Compares addresses alone, walking all four lists.
bool TrackingManager::IsTrackingData(const Entity* entity) const {
  const auto holds = [entity](const Records& records) {
    return std::any_of(records.begin(), records.end(), [entity](const auto& data) { return data.get() == entity; });
  };
  return holds(labelData_) || holds(mapData_) || holds(objectData_) || holds(updateData_);
}

bool TrackingManager::HasEquivalentData(TrackedEntityMapping& event) const {
  // The event is handed on as changeable, so the loop runs over a copy of its tags. An event
  // without old tags has no equivalent.
  const std::vector<int> oldTags = event.oldTags;
  for (const int tag : oldTags) {
    const auto found = byOldTag_.find(tag);
    if (found == byOldTag_.end()) continue;
    for (TrackingData* const data : found->second) {
      if (data->IsEquivalent(event)) return true;
    }
  }
  return false;
}

int TrackingManager::GetMapDataDeletedTags(std::set<int>& tags) const {
  tags.clear();
  for (const auto& data : mapData_) {
    if (data->GetType() == QOR::TrackingDataTypeDeleted)
      tags.insert(data->GetOldTags().begin(), data->GetOldTags().end());
  }
  // Counts distinct tags: deleted records with {3, 5} and {5, 8} give 3.
  return static_cast<int>(tags.size());
}

int TrackingManager::GetMapDataTagGroups(std::vector<std::set<int>>& groups) const {
  groups.clear();
  for (const auto& data : mapData_) {
    if (data->GetType() != QOR::TrackingDataTypeMerged) continue;
    // Each merged record gives one group of its old and new tags: 4 and 6 merged into 4 give {4,
    // 6}. Groups that share a tag are not joined.
    std::set<int>& group = groups.emplace_back(data->GetOldTags().begin(), data->GetOldTags().end());
    group.insert(data->GetNewTags().begin(), data->GetNewTags().end());
  }
  return static_cast<int>(groups.size());
}

FeatureTrackingUnit& TrackingManager::FindOrCreateFeatureTracking(int identifier, int feature) {
  std::unique_ptr<FeatureTrackingUnit>& unit = features_[identifier];
  // The feature is used only when the unit is made; a later call with the same identifier gets the
  // first unit, whatever feature it passes.
  if (!unit) unit.reset(new FeatureTrackingUnit{identifier, feature, {}});
  return *unit;
}

std::vector<const FeatureTrackingUnit*> TrackingManager::GetFeatureTracking() const {
  std::vector<const FeatureTrackingUnit*> units;
  for (const auto& [identifier, unit] : features_) units.push_back(unit.get());
  return units;
}

}  // namespace VOVERAD019
