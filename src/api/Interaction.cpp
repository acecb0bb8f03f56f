/*
 * Carries out the host's calls that make, load, update, compare, check and forget interactions.
 * What makes one first asks SessionIsReady, and what reads one from a file or snapshot also holds
 * a KeptPartition while it does so. Calls on an existing interaction reach it by handle, interface
 * or tag, many of them through an EntryScope that can refuse. The host gets tags and codes, not
 * pointers; a tag of 0 means that there is no interaction to name.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/XMLData.h"
#include "host/Journal.h"
#include "host/Operations.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/Model.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019::Implementation {
namespace {

// Whatever makes an interaction asks this first. A code that the host brings along counts as a refusal.
bool SessionIsReady(ResultType& result) {
  // The first failure stands: a code that came in keeps both questions from being asked, and a
  // missing precision hides that rollback is off. So the host must hand in a success code to get
  // anything made.
  BXUtils kernel;
  if (result == ResultTypeSuccess && !kernel.SessionGetPrecision()) result = ResultTypeNoPrecision;
  if (result == ResultTypeSuccess && !kernel.SessionIsRollbackOn()) result = ResultTypeRollbackOff;
  return result == ResultTypeSuccess;
}

// A file that the host does not name is one that is not there.
std::string PathOf(const char* file) { return file ? file : ""; }

// What is wrong with an item, as the interaction numbers it, and as the host is told.
constexpr struct {
  // Both ends belong to the range and no two rows overlap, so the order of rows does not matter.
  // Type 29 gives a corner with the second issue, 28 a corner with the first. There is no row for
  // 14, for anything below 8 or above 37; CheckItems fails on those.
  int first, last;
  CheckItemType item;
  CheckResultIssueType issue;
} kIssues[] = {
    {8, 12, CheckItemTypePlate, CheckResultIssueTypeFirst},
    {13, 13, CheckItemTypeComplexFeature, CheckResultIssueTypeFirst},
    {15, 17, CheckItemTypeComplexFeature, CheckResultIssueTypeFirst},
    {18, 25, CheckItemTypeWrapCut, CheckResultIssueTypeFirst},
    {26, 28, CheckItemTypeCorner, CheckResultIssueTypeFirst},
    {29, 29, CheckItemTypeCorner, CheckResultIssueTypeSecond},
    {30, 30, CheckItemTypeRelation, CheckResultIssueTypeSecond},
    {31, 31, CheckItemTypeRelation, CheckResultIssueTypeFirst},
    {32, 33, CheckItemTypeEquivalenceClass, CheckResultIssueTypeSecond},
    {34, 34, CheckItemTypeEquivalenceClass, CheckResultIssueTypeFirst},
    {35, 37, CheckItemTypeLoop, CheckResultIssueTypeSecond},
};

// What a file or snapshot brings lies in partitions of its own, and the last one is current after that was read. What
// the host makes next belongs where it was working.
struct KeptPartition {
  // Runs on each way out of the caller, failures included. A partition of 0 means that none was
  // current, and then there is nothing to go back to.
  ~KeptPartition() {
    if (partition) BXUtils().PartitionSetCurrent(partition);
  }
  // Read when the object is made, so it has to be declared before the call that loads anything.
  const int partition = BXUtils().SessionGetCurrentPartition();
};

}  // namespace

int CreateInteraction(Version version, ResultType& result) {
  if (!SessionIsReady(result)) return 0;
  // Refused before anything is made, so there is nothing to take back. The newest version itself
  // is accepted.
  if (version > kNewestVersion) {
    result = ResultTypeVersionTooNew;
    return 0;
  }
  // The pointer is not kept here: later calls find the interaction by its tag, and
  // DestroyInteraction ends it.
  auto* const interaction = new Interaction(version);
  const int tag = interaction->GetTag();
  if (!tag) {  // nobody could name it
    interaction->Destroy();
    result = ResultTypeFailed;
  }
  return tag;
}

int DebugCreateFromFile(Version version, const char* file, ResultType& result) {
  if (!SessionIsReady(result)) return 0;
  const KeptPartition kept;
  const Interaction* const interaction = Interaction::CreateFromFile(version, PathOf(file), result);
  // The code decides, not the pointer: with any failure the host gets 0.
  return result == ResultTypeSuccess ? TagOf(interaction) : 0;
}

void DebugCreateMultipleFromFile(Version version, const char* file, Array<int>& tags, ResultType& result) {
  if (!SessionIsReady(result)) return;
  const KeptPartition kept;
  std::vector<Interaction*> interactions;
  Interaction::CreateMultipleFromFile(version, PathOf(file), interactions, result);
  // After a failure the host's array is left untouched.
  if (result == ResultTypeSuccess) AppendToHost(TagsOf(interactions), &tags);
}

void DebugSaveToFile(EntryHandle& handle, const char* file, ResultType& result) {
  const EntryScope entry(handle, result);
  // Saving is tried only when the scope has found the interaction, and a failed save is the one
  // thing refused here.
  if (entry && !entry->SaveToFile(PathOf(file))) entry.Refuse(ResultTypeNotFound);
}

bool GetSnapshot(Interface& iface, SnapshotRepresentation& snapshot, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  return interaction && interaction->GetSnapshotRepresentation(snapshot);
}

// The host learns which bodies the snapshot has brought.
int CreateInteractionFromSnapshot(Version version, SnapshotRepresentation& snapshot, ResultType& result) {
  if (!SessionIsReady(result)) return 0;
  const KeptPartition kept;
  SnapshotXMLIO io("Interaction", snapshot.isJournalling, false);
  if (!io.LoadNodeFromString(snapshot.GetCharRep(), "Interaction")) return 0;
  constexpr bool entersInteraction = true;
  const Interaction* const interaction =
      XMLData().CreateInteractionFromXML(version, io, entersInteraction, snapshot.replayPartitionPairs, nullptr);
  // The entity data goes back into the same snapshot that was read, and only once an interaction
  // has come out of it.
  if (interaction) io.ToSnapshotEntityDataArray(snapshot);
  return TagOf(interaction);
}

// Without a scope: the record of changes goes with the interaction.
void DestroyInteraction(EntryHandle& handle) {
  // A handle that leads to no interaction of this unit is passed over in silence, as there is no
  // result to tell it with.
  Interaction* const interaction = TagManager::FindThisUnitInteraction(handle.interactionTag);
  if (!interaction) return;
  StaticData::SetCodePositionReached(CodePositionEntry);
  // The tracking manager belongs to the interaction, so it is asked first. When it answers true,
  // the interaction is not destroyed here.
  if (!interaction->GetTrackingManager()->EndInteractionAfterCall()) interaction->Destroy();
}

// These two forget interactions, alive as they are: the unit that made them is going.
void ClearInteraction(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return;
  if (!TagManager::RemoveThisUnitInteraction(entry)) entry.Refuse(ResultTypeFailed);
  // Done even when the removal above was refused.
  Model::ClearScopeData();
}

void ClearInteractions() {
  TagManager::ClearThisUnitInteractions();
  Model::ClearScopeData();
}

UpdateStatus Update(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  // Neither a staged interaction nor a call from within a callback gets as far as the update. The
  // status alone says so; no code is set on this line.
  if (!entry || entry.IsStaged() || entry.IsCalledBack()) return UpdateStatusFailed;
  const UpdateStatus status = entry->Update();
  if (status == UpdateStatusFailed) entry.Refuse(ResultTypeFailed);
  return status;
}

bool DebugCompareWithTolerance(EntryHandle& handle, int otherInteraction, double tolerance, InteractionCompareType type,
                               std::string* error, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return false;
  // The second interaction is looked up by its tag alone and gets no scope of its own.
  Interaction* const other = TagManager::FindInteractionFromTag(otherInteraction);
  if (!other) {
    entry.Refuse(ResultTypeFailed);
    return false;
  }
  const bool areEqual = entry->Compare(*other, type, &result, tolerance);
  // The text lies in static data, so it is fetched right after the comparison that it belongs to.
  // The host may pass null when it does not want it.
  if (error) *error = StaticData::GetComparisonError();
  return areEqual;
}

bool DebugCompare(EntryHandle& handle, int otherInteraction, InteractionCompareType type, std::string* error,
                  ResultType& result) {
  // A tolerance of 0 is what sets this apart from the call above.
  return DebugCompareWithTolerance(handle, otherInteraction, 0, type, error, result);
}

bool InteractionCompare(int firstInteraction, int secondInteraction, InteractionCompareType type, ResultType& result) {
  Interaction* const first = TagManager::FindInteractionFromTag(firstInteraction);
  Interaction* const second = TagManager::FindInteractionFromTag(secondInteraction);
  if (!first || !second) {
    result = ResultTypeNotFound;
    return false;
  }
  // Compare must come first, because it is given the result to write to and the code is read only
  // afterwards. Interactions that compare as equal still give false when the code is not a
  // success.
  return first->Compare(*second, type, &result, 0) && result == ResultTypeSuccess;
}

int GetNextEntityId(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry->GetNextEntityId() : 0;
}

bool ComputeChangeableEntities(EntryHandle& handle, int number, void* pointer, Array<int>* entities,
                               ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return false;
  if (number || pointer) {  // kept for later versions of the interface
    entry.Refuse(ResultTypeNotFound);
    return false;
  }
  // From within a callback the answer is false, with no refusal from here.
  if (entry.IsCalledBack()) return false;
  if (entry.IsStaged()) {
    // A staged interaction gets no further in either case; the two questions only settle which
    // refusals the host sees.
    if (entry->ConfigureHasBeenAttempted()) entry.Refuse(ResultTypeConfigureAttempted);
    if (entry->OperationStarted()) entry.Refuse(ResultTypeAlreadyStarted);
    return false;
  }

  std::vector<RefDefPair> changeable;
  {
    // The block ends both measurements right after the computation, so that turning the pairs into
    // tags is not counted.
    const ProfiledCall profile(*entry, InfocollectorMainFunctions::ComputeChangeableEntities);
    const StageTimer stage(entry->GetInfoCollector(), InfoCollectorType::ComputeChangeableEntities);
    result = entry->ComputeChangeableEntities(changeable);
  }
  std::vector<int> tags;
  // The host gets just the entity of each pair; the rest of the pair stays inside.
  for (const RefDefPair& pair : changeable) tags.push_back(pair.entity);
  ToHost(tags, entities);
  // True means that at least one entity was found; the code in result is separate from that.
  return !tags.empty();
}

bool CheckItems(EntryHandle& handle, const Array<int>& items, const Array<CheckItemType>& kinds, int,
                CheckResult* checkResult, ResultType& result) {
  const EntryScope entry(handle, result);
  // The items are noted as seen before they are looked up below.
  entry.See(items);
  if (!entry) return false;
  std::map<CheckItemType, std::vector<int>> entities;
  std::map<CheckItemType, std::vector<Object*>> objects;
  // Sorts the items by kind into kernel entities and objects, which CheckItems then takes apart
  // from each other.
  if (!entry->FindItemsToCheck(FromHost(items), FromHost(kinds), entities, objects, result)) {
    entry.Refuse(ResultTypeConflict);
  }
  // Stops at any code other than success, whether the lookup has set it or it was there before.
  if (result) return false;

  std::vector<int> tags;
  std::vector<InvalidityType> types;
  const std::uint64_t count = entry->CheckItems(entities, objects, tags, types);
  // The loop below reads both lists by the same index up to count, so all three numbers must
  // agree.
  if (tags.size() != count || types.size() != count) {
    entry.Refuse(ResultTypeFailed);
    return false;
  }
  // Without a place for the details the host still learns whether everything is in order.
  if (!checkResult) return count == 0;
  checkResult->issueDataArray.RemoveAll();
  for (std::size_t i = 0; i < count; ++i) {
    const auto* const issue =
        std::ranges::find_if(kIssues, [&](const auto& row) { return row.first <= types[i] && types[i] <= row.last; });
    if (issue == std::end(kIssues)) {
      entry.Refuse(ResultTypeFailed);
      // Issues added so far stay in the list. The answer is false all the same, since count is not
      // 0 inside this loop.
      break;
    }
    checkResult->issueDataArray.Add({tags[i], issue->item, issue->issue});
  }
  return count == 0;
}

int GetInteractionPartitions(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const std::vector<int> partitions = entry->GetPartitions();
  AppendToHost(partitions, tags);
  // Overwrites whatever code was there once the partitions have been handed over.
  result = ResultTypeSuccess;
  return static_cast<int>(partitions.size());
}

int GetQORPartition(Interface& iface, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return 0;
  const int partition = interaction->GetQORPartition(true);
  // Here 0 means no partition, and the code is set anew either way.
  result = partition ? ResultTypeSuccess : ResultTypeOutOfRange;
  return partition;
}

void InteractionInstallInterface(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (entry) entry->InterfaceSetOnReferences();
}

bool IsSurfaceExtensionCallbackSet(Interface& iface, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  return interaction && interaction->SurfaceExtensionCallbackIsSet();
}

bool IsRPFRemoveRecreateCallbacksSet(Interface& iface, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  return interaction && interaction->RPFRemoveRecreateCallbacksAreSet();
}

}  // namespace VOVERAD019::Implementation
