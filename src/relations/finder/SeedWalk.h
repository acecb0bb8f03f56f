#pragma once

#include <map>
#include <utility>
#include <vector>

#include "common/TagSet.h"
#include "relations/finder/FoundRelationship.h"

namespace VOVERAD019 {

// What has been collected from the seeds so far, so that a class of many members is not gone through again for each of
// them. It ends with the relationships that it knows.
class SeedWalk {
 public:
  void Add(const std::vector<FoundRelationship*>& relationships);
  bool Knows(const FoundRelationship* relationship) const { return known_.contains(relationship->GetIdentifier()); }
  // Another member of its class may stand for the entity: then all must be looked at again.
  bool MayBeRepresented(int entity) const;

 private:
  TagSet known_;  // by their identifiers
  // Of the classes of several identical entities, with the place in the class.
  std::multimap<int, std::pair<const FoundRelationship*, int>> identicalMembers_;
};

}  // namespace VOVERAD019
