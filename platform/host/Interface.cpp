/*
 * Keeps two lists for the whole process: the interfaces by tag, and the tables of the hosts.
 * Questions about partitions and bodies go through the newest table to the unit, once for each
 * interface until the answer is settled. Without a table, no interaction counts as using or having
 * seen anything.
 */
#include "host/Interface.h"

#include <algorithm>
#include <map>
#include <memory>
#include <vector>

#include "host/Array.h"
#include "host/StaticData.h"
#include "host/slots/Body.h"
#include "host/slots/Interaction.h"
#include "kernel/bx.h"

namespace QOR {
namespace {

// Held by pointer so that an interface keeps its address while the map changes; handles store that
// address.
std::map<int, std::unique_ptr<Interface>> interfaces;
std::vector<void**> records;  // of all hosts, the newest last

template <class Entry>
auto Find(const Entry& entry) {
  // Callers must test for null before they call.
  return records.empty() ? nullptr : entry.Get(records.back());
}

// A question of the manager's own must not end what the call under way has on record.
EntryHandle QuestionOf(const Interface& interface) {
  // Copies just the base part, so the flags set below leave the interface's own untouched.
  EntryHandle handle = interface;
  handle.keepTrackingData = true;
  handle.trackCall = false;
  return handle;
}

bool Uses(const Interface& interface, int partition) {
  const auto getPartitions = Find(slot::GetInteractionPartitions);
  EntryHandle handle = QuestionOf(interface);
  ResultType result = ResultTypeSuccess;
  Array<int> partitions;
  if (getPartitions) getPartitions(handle, &partitions, result);
  return std::find(partitions.begin(), partitions.end(), partition) != partitions.end();
}

}  // namespace

Interface::Interface(int tag, Version version)
    : version_(version), checksArguments_(StaticData::GetCheckArgumentsDefault()) {
  interactionTag = tag;
  // Points into the object itself, so a copied interface would refer to the original's flag.
  checkArguments = &checksArguments_;
}

Interface& InterfaceManager::Add(int tag, Version version) {
  // An interface already under this tag is destroyed, and pointers to it with it.
  return *(interfaces[tag] = std::make_unique<Interface>(tag, version));
}

void InterfaceManager::Remove(int tag) { interfaces.erase(tag); }

Interface* InterfaceManager::FindInterface(int tag) {
  const auto found = interfaces.find(tag);
  return found == interfaces.end() ? nullptr : found->second.get();
}

bool InterfaceManager::IsInterfacePointer(const void* pointer) {
  return std::any_of(interfaces.begin(), interfaces.end(),
                     [pointer](const auto& entry) { return entry.second.get() == pointer; });
}

ResultType InterfaceManager::CheckEntityForInteractionUsage(int tag, int entity) {
  int partition = 0;
  if (BX_ENTITY_ask_partition(entity, &partition) != 0) return ResultTypeNotFound;
  return CheckPartitionForInteractionUsage(tag, partition);
}

ResultType InterfaceManager::CheckPartitionForInteractionUsage(int tag, int partition) {
  if (StaticData::GetAllowMultipleInteractions()) return ResultTypeSuccess;
  // If interaction 1 alone uses partition 7, asking for 2 gives PartitionsDiffer, while asking for
  // 1 succeeds.
  for (const auto& [otherTag, interface] : interfaces) {
    if (otherTag != tag && Uses(*interface, partition)) return ResultTypePartitionsDiffer;
  }
  return ResultTypeSuccess;
}

bool InterfaceManager::IsSeenBody(int body) {
  const auto isSeen = Find(slot::IsSeenBody);
  return isSeen && std::any_of(interfaces.begin(), interfaces.end(), [&](const auto& entry) {
           EntryHandle handle = QuestionOf(*entry.second);
           ResultType result = ResultTypeSuccess;
           return isSeen(handle, body, result) && result == ResultTypeSuccess;
         });
}

void InterfaceManager::AddRecord(void** words) {
  records.push_back(words);
  // A host in a global object may have been there before its unit was loaded. Then the unit's own objects go first when
  // the program ends, and the handles must find no record any more.
  static const struct Ending {
    // Built after `records` and so destroyed before it: the vector is still alive here.
    ~Ending() { records.clear(); }
  } ending;
}
// The newest of the remaining tables answers from now on.
void InterfaceManager::RemoveRecord(void** words) { std::erase(records, words); }
bool InterfaceManager::HasRecord(void** words) { return std::ranges::count(records, words) > 0; }

// Changed by Call objects alone, so it also falls back when an exception leaves an entry.
int APISupport::level_ = 0;

}  // namespace QOR
