#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "host/Array.h"
#include "host/Record.h"

namespace QOR {

// How a body is named in a snapshot.
struct SnapshotEntityData {
  QOR_FIELD(int, body, Body)
  QOR_FIELD(int, bodyId, BodyId)
  QOR_FIELD(int, bodyIndex, BodyIndex)
  QOR_FIELD(bool, isVirtualGeomPart, IsVirtualGeomPart)
};

using SnapshotEntityDataArray = Array<SnapshotEntityData>;

// The partitions that a journal was recorded in, each with the one that takes its place now.
class ReplayPartitionPairArray {
 public:
  void Add(int recorded, int current) { pairs_.emplace_back(recorded, current); }
  // An empty list stands for the kernel's current partition; any other refuses what it does not hold.
  bool GetPartitionToUse(int recorded, int& partition) const;

 private:
  std::vector<std::pair<int, int>> pairs_;
};

// An interaction as a text, with the bodies that the text names.
class SnapshotRepresentation {
 public:
  const char* GetCharRep() const { return charRep_.c_str(); }
  void SetCharRep(const char* text) { charRep_ = text ? text : ""; }

  QOR_FIELD(bool, isJournalling, IsJournalling)
  QOR_FIELD(SnapshotEntityDataArray, entityData, EntityData)
  QOR_FIELD(ReplayPartitionPairArray*, replayPartitionPairs, ReplayPartitionPairs)  // may be null

 private:
  std::string charRep_;
};

// What a replayed journal knows of bodies: each earlier one with its alternates as they were loaded, the last of
// them being the current one. It rolls with the interaction's marks.
class JournalReplay {
 public:
  using AlternatesOfBodies = std::map<int, std::vector<int>>;

  static const AlternatesOfBodies& GetBodyToAllAleternateBodyInLoadOrderMap() { return alternates_; }
  static void SetBodyToAllAlternateBodyInLoadOrderMap(const AlternatesOfBodies& map) { alternates_ = map; }

  // Mark 0 says that nothing rolls back.
  static void CreateMark(int mark);
  static void RollToMark(int mark);

 private:
  static const AlternatesOfBodies& AtMark(int mark);

  static AlternatesOfBodies alternates_;
  static std::map<int, AlternatesOfBodies> atMarks_;  // from each of these marks on; later marks have higher numbers
  static int newestMark_;
};

}  // namespace QOR
