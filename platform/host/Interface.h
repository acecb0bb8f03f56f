#pragma once

#include "host/Enums.h"
#include "host/Result.h"

namespace QOR {

// What an entry reads of its first argument. The order binds.
struct EntryHandle {
  int interactionTag = 0;
  bool* checkArguments = nullptr;
  bool keepTrackingData = false;  // what earlier calls changed stays on record; tags handed in are not noted as seen
  bool trackCall = false;         // what this call changes is put on record
};

// The host's side of one interaction. The unit remembers its address and never follows it.
class Interface : public EntryHandle {
 public:
  Interface(int tag, Version version);
  Interface(const Interface&) = delete;
  Interface& operator=(const Interface&) = delete;

  int GetTag() const { return interactionTag; }
  Version GetVersion() const { return version_; }
  bool ChecksArguments() const { return checksArguments_; }

 private:
  Version version_;
  bool checksArguments_;
};

// All interfaces of the process, one for each interaction.
class InterfaceManager {
 public:
  static Interface& Add(int tag, Version version);
  static void Remove(int tag);
  // Null when there is none.
  static Interface* FindInterface(int tag);
  // Never follows the pointer: a body read from a file may carry a dead one.
  static bool IsInterfacePointer(const void* pointer);
  // The version for objects without an interaction.
  static Version GetCurrentVersion() { return kNewestVersion; }

  // Whether the interaction may use an entity or a partition: two that roll one partition back would undo each
  // other.
  static ResultType CheckEntityForInteractionUsage(int tag, int entity);
  static ResultType CheckPartitionForInteractionUsage(int tag, int partition);
  // Whether any interaction has seen the body.
  static bool IsSeenBody(int body);

  // Through the newest of these registration records the manager asks the unit.
  static void AddRecord(void** words);
  static void RemoveRecord(void** words);
  // Whether its host is there.
  static bool HasRecord(void** words);
};

// How deep in calls of the unit the process is: 0 outside, 1 inside a call of the application, more inside a call
// that a callback makes.
class APISupport {
 public:
  static int GetApiLevel() { return level_; }

  // Raises the level for as long as it lives.
  struct Call {
    Call() { ++level_; }
    ~Call() { --level_; }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;
  };

 private:
  static int level_;
};

}  // namespace QOR
