#pragma once

#include <set>
#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class Interaction;
class MirrorManager;
struct SheetMetalRecords;

// Which faces move with what is selected, so that a configure must not hold them to its directions: the seeds, and all
// that the model's structure binds to them. Without seeds there are none.
class OrtholockFaceExcluder {
 public:
  explicit OrtholockFaceExcluder(Interaction& interaction) : interaction_(interaction) {}

  void SetInitialSeeds(const std::vector<RefDefPair>& seeds) { seeds_ = seeds; }
  void SetGeneralCornerData(const SheetMetalRecords& records) { corners_ = &records; }  // they outlive it
  void SetMirrorManager(MirrorManager* mirrors) { mirrors_ = mirrors; }
  void RequestRebuildAndClearExcludedList();

  bool IsExcluded(const RefDefPair& pair);
  int GetExcludedCount() const { return static_cast<int>(excluded_.size()); }

 private:
  void ExpandSeeds();

  Interaction& interaction_;
  const SheetMetalRecords* corners_ = nullptr;
  MirrorManager* mirrors_ = nullptr;
  std::vector<RefDefPair> seeds_;
  std::set<RefDefPair, RefDefPairLessThan> excluded_;
  bool isBuilt_ = false;
};

}  // namespace VOVERAD019
