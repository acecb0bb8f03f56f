#pragma once

#include <cstddef>
#include <map>
#include <set>
#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

// Entities that belong together, in collections that share none: what is added joins the collections that it touches.
class EntityCollections {
 public:
  using Pairs = std::vector<RefDefPair>;

  void AddCollection(const Pairs& pairs);
  // A collection that went into another one is empty, so that indices hold.
  const std::vector<Pairs>& GetData() const { return collections_; }

  // Of one pair alone the first answers false.
  bool AreRefDefPairsInSameEntityCollection(const Pairs& pairs) const;
  bool AreRefDefPairsInSameEntityCollection(const RefDefPair& a, const RefDefPair& b) const;
  bool AreEntitiesInSameEntityCollection(const std::vector<int>& entities, Instance* instance) const;
  bool AreEntitiesInSameEntityCollection(int a, int b, Instance* instance) const;
  const Pairs* IsRefDefPairInEntityCollection(const RefDefPair& pair) const;  // its collection, otherwise null

  void SetCollectionIndexProcessedForOrtholocking(int index) { processed_.insert(index); }
  bool IsCollectionIndexProcessedForOrtholocking(int index) const { return processed_.contains(index); }

 private:
  std::vector<Pairs> collections_;
  std::map<RefDefPair, std::size_t, RefDefPairLessThan> indices_;
  std::set<int> processed_;
};

}  // namespace VOVERAD019
