#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {

class BXUtils;
class Interaction;

// Finds slots: two flat sides that run smoothly into the same two round ends, which are cylinders or cones. It
// remembers every slot, and numbers them as they are found.
class SlotdogFinder {
 public:
  using Tags = std::vector<int>;

  explicit SlotdogFinder(Interaction& interaction);

  std::vector<Slotdog> FindSlotdogs(int face);  // that the face is a part of

 private:
  friend class SlotdogFinderTester;

  using Ends = std::pair<int, int>;  // the smaller tag first
  // Four faces around a slot: an end, a side, the other end, the other side.
  struct Ring {
    int end0, side0, end1, side1;
  };

  std::vector<Ring> FindRings(int face);
  void ExtendRing(Tags& faces, int fin, std::vector<Ring>& rings);
  bool CanFollow(const Tags& faces, int next);
  int GetFinAcross(int fin);  // 0 unless the edge is straight and smooth
  bool AreEndsOfSlot(int first, int second);

  const std::optional<Slotdog>& GetOrMakeSlotdog(const Ends& ends);
  std::optional<Slotdog> MakeSlotdog(const Ring& ring);

  BXUtils& kernel_;
  std::map<int, std::vector<Ends>> endsOfFaces_;  // of all slots through a face that was asked about
  std::map<Ends, std::optional<Slotdog>> slots_;  // nothing between ends that make none
  std::map<int, int> finsAcross_;
  int count_ = 0;
};

}  // namespace VOVERAD019
