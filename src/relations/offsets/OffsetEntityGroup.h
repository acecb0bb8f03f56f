#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class FoundRelationship;
class Interaction;
struct OffsetEntityPair;

// Faces or edges of one kind that may be offsets of each other, and the pairs of them that are.
class OffsetEntityGroup {
 public:
  OffsetEntityGroup(Interaction* interaction, const std::vector<RefDefPair>& members);
  ~OffsetEntityGroup();
  OffsetEntityGroup(const OffsetEntityGroup&) = delete;
  OffsetEntityGroup& operator=(const OffsetEntityGroup&) = delete;

  const std::vector<RefDefPair>& GetAllMemberEntities() const;
  int GetOffsetPairCount() const;
  std::vector<std::vector<OffsetEntityPair>> GetOffsetPairsOfEntity(int entity) const;  // a list for each distance
  std::vector<OffsetEntityPair> GetOffsetPairsBetweenIdenticalClasses(const FoundRelationship& a,
                                                                      const FoundRelationship& b) const;
  bool IsOffsetPairProcessed(const OffsetEntityPair& pair) const;
  void SetOffsetPairAsProcessed(const OffsetEntityPair& pair);
  // In either order. The pair is written as it was found.
  bool IsFoundOffsetEntityPair(int a, int b, OffsetEntityPair* pair = nullptr) const;
};

}  // namespace VOVERAD019
