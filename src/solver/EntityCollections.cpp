/*
 * Sorts pairs of entity and instance into collections that do not overlap, and answers whether
 * pairs belong together. AddCollection keeps two structures in step: the lists themselves, and a
 * map from each pair to the index of its list, which makes a question a matter of lookups. Lists
 * that are joined leave an empty one behind, so an index once given out stays valid.
 */
#include "solver/EntityCollections.h"

#include <algorithm>
#include <utility>

namespace VOVERAD019 {

void EntityCollections::AddCollection(const Pairs& pairs) {
  std::set<size_t> touched;
  for (const RefDefPair& pair : pairs) {
    if (const auto known = indices_.find(pair); known != indices_.end()) touched.insert(known->second);
  }
  if (touched.empty()) {
    // The size before push_back is the index that the new collection is about to get, so the map
    // has to be filled first.
    for (const RefDefPair& pair : pairs) indices_[pair] = collections_.size();
    collections_.push_back(pairs);
    return;
  }

  // The lowest index takes in the others: when 1 and 4 are touched, the members of 4 go to the end
  // of 1. Extracting it from the set keeps the loop below from emptying the target itself.
  const size_t target = touched.extract(touched.begin()).value();
  const auto add = [&](const RefDefPair& pair) {
    collections_[target].push_back(pair);
    indices_[pair] = target;
  };
  for (const size_t index : touched) std::ranges::for_each(std::exchange(collections_[index], {}), add);
  for (const RefDefPair& pair : pairs) {
    // Since add records the pair at once, one that is given twice enters only once.
    if (!indices_.contains(pair)) add(pair);
  }
}

bool EntityCollections::AreRefDefPairsInSameEntityCollection(const Pairs& pairs) const {
  // Comparing with the first pair is enough, as a pair lies in one collection. The first is
  // compared with itself too, so an unknown one gives false.
  return pairs.size() > 1 && std::ranges::all_of(pairs, [&](const RefDefPair& pair) {
           return AreRefDefPairsInSameEntityCollection(pairs.front(), pair);
         });
}

bool EntityCollections::AreRefDefPairsInSameEntityCollection(const RefDefPair& a, const RefDefPair& b) const {
  const auto first = indices_.find(a), second = indices_.find(b);
  return first != indices_.end() && second != indices_.end() && first->second == second->second;
}

bool EntityCollections::AreEntitiesInSameEntityCollection(const std::vector<int>& entities, Instance* instance) const {
  Pairs pairs;
  for (const int entity : entities) pairs.push_back({entity, instance});
  return AreRefDefPairsInSameEntityCollection(pairs);
}

bool EntityCollections::AreEntitiesInSameEntityCollection(int a, int b, Instance* instance) const {
  return AreRefDefPairsInSameEntityCollection({a, instance}, {b, instance});
}

const EntityCollections::Pairs* EntityCollections::IsRefDefPairInEntityCollection(const RefDefPair& pair) const {
  const auto index = indices_.find(pair);
  // Points into the vector of collections, so it must not be kept across AddCollection, which may
  // move them.
  return index == indices_.end() ? nullptr : &collections_[index->second];
}

}  // namespace VOVERAD019
