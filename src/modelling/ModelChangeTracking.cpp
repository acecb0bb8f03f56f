/*
 * Finds out what a change of the model did to the kernel's partitions and turns it into events for
 * references and into tracking records. GatherPartitionChanges fills concerned_ and changes_ by
 * comparing marks. FindEvents then builds events_, either from the references whose entities are
 * in concerned_ or from toolkit records that the plan follows. The replacement and vertex steps
 * correct or extend events_, so they need it filled first. RecordPartitionChanges and
 * GenerateMapTrackingData write the outcome to the interaction's TrackingManager.
 */
#include <algorithm>
#include <list>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/LostAnchors.h"
#include "interaction/Reference.h"
#include "modelling/ModelChange.h"
#include "update/UpdateManager.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/tracking/FeatureTracking.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

constexpr int kLabelRecords = 50020;  // the class of toolkit records that tell of labels

// Null while the interaction has met no profile.
ProfileSweepManager* GetProfileSweepManager(Interaction& interaction) {
  const UpdateManager* const updateManager = BaseOf(interaction).GetUpdateManager();
  return updateManager ? updateManager->GetProfileSweepManager() : nullptr;
}

TrackingManager& TrackingOf(Interaction& interaction) { return *BaseOf(interaction).GetTrackingManager(); }

// A merge of entities that the caller has deleted is their end.
void MakeDeletionOfExcluded(TrackedEntityMapping& event, const std::set<int>& excluded) {
  // What the merge swallowed: the old tags without the survivor, which is the first new tag. With
  // old tags {4, 6}, new tag {4} and 6 excluded, the event becomes a deletion of {6}. If 6 is not
  // excluded, it stays a merge.
  std::vector<int> gone = event.oldTags;
  std::erase(gone, event.newTags.empty() ? 0 : event.newTags.front());
  if (!std::ranges::all_of(gone, [&](int tag) { return excluded.contains(tag); })) return;
  event.kind = QOR::TrackingDataTypeDeleted;
  event.oldTags = gone;
  event.newTags.clear();
}

}  // namespace

// Stops at the first partition that fails, so after false the lists may hold the changes of some
// partitions only.
bool ModelChange::GatherPartitionChanges() {
  return std::ranges::all_of(marks_.GetMarks(),
                             [this](const auto& mark) { return AskPartitionChanges(mark.first, mark.second); });
}

// Compares the partition at oldMark with its present state, for which it makes a new mark.
// concerned_ takes whatever might touch a reference, changes_ what is to be recorded.
bool ModelChange::AskPartitionChanges(int partition, int oldMark) {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  std::vector<int> created, modified, deleted;
  const int newMark = kernel.PartitionMakePmark(partition, &created, &modified, &deleted, true, true);
  if (!newMark) return false;

  Append(concerned_, modified);
  Append(concerned_, deleted);

  ProfileSweepManager* const sweeps = GetProfileSweepManager(interaction_);
  if (sweeps) sweeps->ProcessTrackingDataEntitiesForProfileEdit(created, modified, deleted, plan_.tracksVertices);
  Append(changes_.created, created);
  Append(changes_.modified, modified);
  Append(changes_.deleted, deleted);

  // Refills the same three lists for one class of entity, so what is wanted from them has to be
  // appended before the next call.
  const auto ask = [&](int kernelClass) {
    return kernel.PmarkAskEntitiesOfClasses(oldMark, {kernelClass}, newMark, &created, &modified, &deleted);
  };
  bool isOk = ask(BX_CLASS_vertex);
  // Modified and deleted vertices concern references even when the plan does not track vertices.
  Append(concerned_, modified);
  Append(concerned_, deleted);
  if (isOk && plan_.tracksVertices) {
    std::vector<int> none;
    if (sweeps) sweeps->ProcessTrackingDataEntitiesForProfileEdit(created, none, deleted, true);
    Append(changes_.created, created);
    Append(changes_.deleted, deleted);
  }
  // Faces are asked for only when the caller gave a place for the answer. A created or deleted
  // face changes the topology, a modified one does not, and |= keeps what an earlier partition has
  // shown.
  if (isOk && plan_.isTopologyChanged && (isOk = ask(BX_CLASS_face))) {
    changes_.isTopologyChanged |= !(created.empty() && deleted.empty());
  }
  isOk = isOk && AskCrowdedReferences(oldMark, newMark) && AskDeletedHoles(oldMark, newMark);
  // Reached after a failed query too, so the new mark does not stay behind. AskDeletedHoles
  // returns to this mark and so has to run before.
  kernel.PmarkDelete(newMark);
  return isOk;
}

// An edge that has grown and was cut back ends as it was, but what was cut off has come into its references' groups.
bool ModelChange::AskCrowdedReferences(int oldMark, int newMark) {
  std::vector<int> groups;
  if (!BaseOf(interaction_)
           .GetBXUtils()
           .PmarkAskEntitiesOfClasses(oldMark, {BX_CLASS_group}, newMark, nullptr, &groups, nullptr)) {
    return false;
  }
  for (const int group : groups) {
    const Reference* const reference = Reference::GetReferenceFromGroup(&interaction_, group);
    // The entity itself may be missing from the kernel's lists; adding it makes
    // GenerateReferenceEvents look at its references.
    if (reference) concerned_.push_back(reference->GetEntityTag());
  }
  return true;
}

// A deleted hole can only be read where it still is: the partition goes there and comes back.
bool ModelChange::AskDeletedHoles(int oldMark, int newMark) {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  std::vector<int> groups;
  if (!kernel.PmarkAskEntitiesOfClasses(oldMark, {BX_CLASS_group}, newMark, nullptr, nullptr, &groups)) return false;
  if (groups.empty()) return true;
  // From here the partition stands in its old state. The loop must not return early, or the
  // partition would be left there.
  if (!kernel.PmarkGoto(oldMark)) return false;
  for (const int group : groups) {
    if (!KYMUtils::IsHole(BaseOf(interaction_).GetInterfaceVersion(), group)) continue;
    DeletedHole hole{group, KYMUtils::AskFeatureIdentifier(group), {}};
    KYMUtils::AskFeatureTopolList(group, *BaseOf(interaction_).GetFeatureMultipleBodyParameters(group), hole.faces);
    changes_.holes.push_back(std::move(hole));
  }
  return kernel.PmarkGoto(newMark);
}

bool ModelChange::FindEvents() {
  if (plan_.findEvents) return plan_.findEvents(*this);
  if (!plan_.followed) return GenerateReferenceEvents();
  GenerateEventsFromTrackingData(*plan_.followed);
  return true;
}

void ModelChange::RecordPartitionChanges() {
  // The caller's flag is raised but not lowered here. AskPartitionChanges sets the inner flag only
  // when the plan's pointer is not null, so the pointer can be followed without a test.
  if (changes_.isTopologyChanged) *plan_.isTopologyChanged = true;
  TrackingManager& tracking = TrackingOf(interaction_);
  for (const DeletedHole& hole : changes_.holes) {
    FeatureTrackingEventUnit::AddFeatureTrackingEventDeleted(tracking, hole.identifier, hole.feature, hole.faces);
  }
  // Deleted holes are recorded above even when trackChanges is off; the entity records below are
  // not.
  if (!tracking.trackChanges) return;
  using enum QOR::TrackingDataType;
  for (const int& entity : changes_.deleted) tracking.TellOfEntities(TrackingDataTypeDeleted, {&entity, 1}, {}, true);
  for (const int& entity : changes_.created) tracking.TellOfEntities(TrackingDataTypeCreated, {}, {&entity, 1}, true);
  for (const int& entity : changes_.modified) tracking.TellOfEntities(TrackingDataTypeChanged, {}, {&entity, 1}, true);
}

// Label records go to label data. Entity records go to map data if the sweep manager lets them
// through, or are told straight from the toolkit's arrays if there is no sweep manager. Records of
// other classes are passed over.
void ModelChange::GenerateKYMTrackingData(const KYM_ENTITY_track_r_s& track) {
  TrackingManager& tracking = TrackingOf(interaction_);
  if (!tracking.trackChanges) return;
  ProfileSweepManager* const sweeps = GetProfileSweepManager(interaction_);
  for (int i = 0; i < track.count; ++i) {
    const KYM_ENTITY_track_record_r_s& r = track.records[i];
    const std::span<const int> old(r.oldEntities, r.oldCount), now(r.newEntities, r.newCount);
    if (r.entityClass == KYM::Track::kEntities && !sweeps) {
      tracking.TellOfEntities(TrackingData::GetTypeFromKYM(r.type), old, now, false);
      continue;
    }
    TrackRecord record{r.type, {old.begin(), old.end()}, {}, {now.begin(), now.end()}};
    if (r.entityClass == kLabelRecords) {
      TrackingData::CreateBrentaLabelData(tracking, {})->AddKYMTrackRecord(record);
    } else if (r.entityClass == KYM::Track::kEntities) {
      if (!sweeps->ProcessTrackingDataEntitiesForProfileEdit(record)) continue;
      TrackingData::CreateBrentaMapData(tracking, {})->AddKYMTrackRecord(record);
    }
  }
}

void ModelChange::GenerateBXTrackingData(const std::vector<TrackRecord>& track) {
  TrackingManager& tracking = TrackingOf(interaction_);
  if (!tracking.trackChanges) return;
  for (const TrackRecord& record : track) TrackingData::CreateBrentaMapData(tracking, {})->AddBXTrackRecord(record);
}

// Records a knit as merges. The pairs (5, 7) and (5, 9) give one event with old tags {5, 7, 9} and
// new tag {5}. All pairs are checked first, so a bad one leaves nothing recorded.
bool ModelChange::GenerateKnitTrackingEvents(const std::vector<std::pair<int, int>>& keptAndMerged) {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  std::map<int, std::vector<int>> mergedInto;
  for (const auto& [kept, merged] : keptAndMerged) {
    // After the knit the kept entity must still exist and the merged one must be gone.
    if (!kernel.EntityIsValid(kept) || kernel.EntityIsValid(merged)) return false;
    mergedInto.try_emplace(kept, std::vector{kept}).first->second.push_back(merged);
  }
  TrackingManager& tracking = TrackingOf(interaction_);
  for (const auto& [kept, all] : mergedInto) {
    TrackedEntityMapping event{QOR::TrackingDataTypeMerged, all, {kept}, {}};
    if (!tracking.HasEquivalentData(event)) TrackingData::CreateBrentaMapData(tracking, {})->SetFromTrackRecord(event);
  }
  return true;
}

// Asks the first reference of each concerned entity what became of it, and lets the answer serve
// all references to that entity. Returns false as soon as a mapping cannot be read. With excluded
// given, merges that swallowed just those entities are told as deletions.
bool ModelChange::GenerateReferenceEvents(const std::set<int>* excluded) {
  // The binary search below needs this order; duplicates do not disturb it.
  std::ranges::sort(concerned_);
  std::vector<Reference*> crowded;
  int last = 0;
  for (const auto& [pair, reference] : shared_.references) {
    // Counts on the references being ordered by entity, so that repeats are neighbours. For
    // entities 3, 3, 8 the second 3 is skipped, as GetTrackedReferences has fetched both
    // references at the first.
    if (std::exchange(last, pair.entity) == pair.entity) continue;  // one of several places
    if (!std::ranges::binary_search(concerned_, pair.entity)) continue;
    const std::vector<Reference*> known = GetTrackedReferences(pair.entity);
    for (Reference* const reference : known) RenewLostAnchor(*reference);
    changed_.insert(changed_.end(), known.begin(), known.end());
    TrackedEntityMapping event;
    if (!known.front()->GetEntityMapping(event)) return false;
    if (excluded && event.kind == QOR::TrackingDataTypeMerged) MakeDeletionOfExcluded(event, *excluded);
    if (event.kind == QOR::TrackingDataType{}) {
      // What merged and parted again is as it was, but for what has come into the group on the way.
      const bool isCrowded = !event.oldTags.empty() && BaseOf(interaction_).GetBXUtils().EntityIsValid(pair.entity);
      if (isCrowded) crowded.insert(crowded.end(), known.begin(), known.end());
      continue;
    }
    event.references = known;
    events_.push_back(std::move(event));
  }
  // Groups are updated after the loop, when all mappings have been read.
  for (Reference* const reference : crowded) reference->UpdateGroupEntity();
  return true;
}

// Puts a replacement in place of the events found so far. If a reference to 12 moves to 30, a
// deletion of {12} and a creation of {30} are erased and one replacement of 12 by 30 is added. An
// entity of zero leaves the events as they are.
void ModelChange::GenerateReplacementEvents(const ByObject<Reference, int>& newEntities) {
  for (const auto& [reference, entity] : newEntities) {
    if (!entity) continue;
    const std::vector<int> oldTags = {reference->GetEntityTag()}, newTags = {entity};
    // The tag lists must match whole: a deletion of {12, 13} stays even though 12 is replaced.
    std::erase_if(events_, [&](const TrackedEntityMapping& event) {
      return (event.kind == QOR::TrackingDataTypeDeleted && event.oldTags == oldTags) ||
             (event.kind == QOR::TrackingDataTypeCreated && event.newTags == newTags);
    });
    events_.push_back({QOR::TrackingDataTypeReplaced, oldTags, newTags, {reference}});
  }
}

// Expects a Replaced record to have an old and a new entity, as the first of each is read without
// a look at the counts. Every reference to the old entity gets an event of its own.
void ModelChange::GenerateReplacementEvents(const KYM_ENTITY_track_r_s& tracking) {
  for (int i = 0; i < tracking.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = tracking.records[i];
    if (record.entityClass != KYM::Track::kEntities || record.type != KYM::Track::Replaced) continue;
    for (Reference* const reference : GetTrackedReferences(record.oldEntities[0])) {
      GenerateReplacementEvents(ByObject<Reference, int>{{reference, record.newEntities[0]}});
    }
  }
}

void ModelChange::GenerateEventsFromTrackingData(const KYM_ENTITY_track_r_s& track) {
  // Shifts the toolkit's types onto the host's, which needs both enums to run in the same order
  // from Deleted on. Were Deleted 10 there and 2 here, the shift would be 8 and type 11 would
  // become 3.
  constexpr int kFirstType = int(KYM::Track::Deleted) - int(QOR::TrackingDataTypeDeleted);
  for (int i = 0; i < track.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = track.records[i];
    if (record.entityClass != KYM::Track::kEntities) continue;
    TrackedEntityMapping event{QOR::TrackingDataType(record.type - kFirstType),
                               {record.oldEntities, record.oldEntities + record.oldCount},
                               {record.newEntities, record.newEntities + record.newCount},
                               {}};
    // A reference may be reached through several tags; the set keeps it once.
    std::set<Reference*, TaggedEntityPtrLessThan> references;
    for (const int tag : event.GetAllTags()) {
      const std::vector<Reference*> known = GetTrackedReferences(tag);
      references.insert(known.begin(), known.end());
    }
    if (references.empty()) continue;
    event.references = {references.begin(), references.end()};
    events_.push_back(std::move(event));
  }
}

// Adds what the events found so far leave out. Creations are added without references. A deletion
// needs a reference and must not be among the old tags already told, or it would be told twice.
void ModelChange::GenerateVertexEvents() {
  std::set<int> told;
  for (const TrackedEntityMapping& event : events_) told.insert(event.oldTags.begin(), event.oldTags.end());
  for (const int entity : changes_.created) events_.push_back({QOR::TrackingDataTypeCreated, {}, {entity}, {}});
  for (const int entity : changes_.deleted) {
    const std::vector<Reference*> references = GetTrackedReferences(entity);
    if (references.empty() || told.contains(entity)) continue;
    events_.push_back({QOR::TrackingDataTypeDeleted, {entity}, {}, references});
  }
}

std::vector<Reference*> ModelChange::GetTrackedReferences(int entity) {
  std::vector<Reference*> references;
  for (const auto& [pair, reference] : shared_.references.EqualRange(entity)) references.push_back(reference);
  return references;
}

// Trims the event in place and answers whether it is worth recording, so a caller that needs the
// full event passes a copy.
bool ModelChange::CheckEventForTracking(TrackedEntityMapping& event) const {
  const bool tellsOfOldTags = event.kind == QOR::TrackingDataTypeDeleted || event.kind == QOR::TrackingDataTypeMerged ||
                              event.kind == QOR::TrackingDataTypeReplaced;
  if (tellsOfOldTags) std::erase_if(event.oldTags, [](int tag) { return GetTrackedReferences(tag).empty(); });
  PruneTrackedEntityMapping(event);
  return event.kind != QOR::TrackingDataType{} && !TrackingOf(interaction_).HasEquivalentData(event);
}

// What the toolkit tells is on record already.
void ModelChange::GenerateMapTrackingData() {
  TrackingManager& tracking = TrackingOf(interaction_);
  // This report depends neither on trackChanges nor on the plan: it takes events_ as they are,
  // unpruned.
  if (tracking.reportUpdateData) {
    for (const TrackedEntityMapping& event : events_) {
      TrackingData::CreateQORUpdateData(tracking, event.kind)->SetFromTrackRecordUnindexed(event);
    }
  }
  if (!tracking.trackChanges || plan_.followed) return;
  const std::vector<TrackedEntityMapping> events = tracking.mergeCallbackData ? ChainEvents() : events_;
  for (const TrackedEntityMapping& event : events) {
    TrackedEntityMapping pruned = event;
    if (!CheckEventForTracking(pruned)) continue;
    // Chained events are recorded in pruned form. The others are recorded whole, and pruning them
    // serves just to decide whether they count.
    TrackingData::CreateBrentaMapData(tracking, {})->SetFromTrackRecord(tracking.mergeCallbackData ? pruned : event);
  }
}

// Of what the kernel told, the first and the last state of each chain of entities.
std::vector<TrackedEntityMapping> ModelChange::ChainEvents() const {
  // A list, because chainOf points to its elements and they must stay in place as more are added.
  std::list<TrackedEntityMapping> chains;  // in the order of their first event
  std::map<int, TrackedEntityMapping*> chainOf;
  const auto claim = [&](const std::vector<int>& tags, TrackedEntityMapping* chain) {
    for (const int tag : tags) chainOf[tag] = chain;
  };
  // Take {1} to {2}, then {2} to {3}. The first event opens a chain that claims 1 and 2. The
  // second finds 2 claimed, so that chain frees its tags, takes in the event and claims the tags
  // it then has.
  for (const TrackedEntityMapping& event : told_) {
    const std::vector<int> tags = event.GetAllTags();
    // An event joins one chain, that of its first claimed tag, even if other tags of it belong
    // elsewhere.
    const auto first = std::ranges::find_if(tags, [&](int tag) { return chainOf.contains(tag); });
    if (first == tags.end()) {
      claim(tags, &chains.emplace_back(event));
      continue;
    }
    TrackedEntityMapping* const chain = chainOf[*first];
    // Freed before Compose, while the chain still knows these tags; one that drops out must no
    // longer lead here.
    for (const int tag : chain->GetAllTags()) chainOf.erase(tag);
    chain->Compose(event);
    claim(chain->GetAllTags(), chain);
    // The end of an entity within a chain is also told by itself.
    if (event.kind == QOR::TrackingDataTypeDeleted) claim(tags, &chains.emplace_back(event));
  }
  // A chain that has lost all its tags to others is left out. Walking the list afterwards keeps
  // the order of first events, which the map by tag does not have.
  std::set<const TrackedEntityMapping*> known;
  for (const auto& [tag, chain] : chainOf) known.insert(chain);
  std::vector<TrackedEntityMapping> events;
  for (const TrackedEntityMapping& chain : chains) {
    if (!known.contains(&chain)) continue;
    events.push_back(chain);
    // The kernel names the new pieces alone, but what was split is one of them.
    if (chain.kind == QOR::TrackingDataTypeSplit) events.back().newTags = chain.GetAllTags();
  }
  return events;
}

}  // namespace VOVERAD019
