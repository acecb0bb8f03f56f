#pragma once

#include <map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace VOVERAD019 {

class FoundRelationship;

// What has been collected from the seeds so far, so that a class of many members is not gone through again for each of
// them. It ends with the relationships that it knows.
class SeedWalk {
 public:
  void Add(const std::vector<FoundRelationship*>& relationships);
  bool Knows(const FoundRelationship* relationship) const { return known_.contains(relationship); }
  // Another member of its class may stand for the entity: then all must be looked at again.
  bool MayBeRepresented(int entity) const;

 private:
  std::unordered_set<const FoundRelationship*> known_;
  // Of the classes of identical entities, with the place in the class.
  std::multimap<int, std::pair<const FoundRelationship*, int>> identicalMembers_;
};

}  // namespace VOVERAD019
