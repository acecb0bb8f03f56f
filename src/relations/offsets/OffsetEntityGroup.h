#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class Interaction;

// Faces or edges of one kind that may be offsets of each other, and the pairs of them that are.
class OffsetEntityGroup {
 public:
  OffsetEntityGroup(Interaction* interaction, const std::vector<RefDefPair>& members);
  ~OffsetEntityGroup();
  OffsetEntityGroup(const OffsetEntityGroup&) = delete;
  OffsetEntityGroup& operator=(const OffsetEntityGroup&) = delete;

  const std::vector<RefDefPair>& GetAllMemberEntities() const;
  int GetOffsetPairCount() const;
};

}  // namespace VOVERAD019
