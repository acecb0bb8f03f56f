/*
 * Collects pairs of entities that lie at one common offset, where each new group must share a pair
 * with those already held. Pairs stay in the order they came, with known_ beside them to drop
 * duplicates.
 */
#include "relations/offsets/OffsetChain.h"

#include <cmath>

#include "geometry/Tolerances.h"

namespace VOVERAD019 {

bool OffsetChain::AddConnectedOffsetPairs(const std::vector<OffsetEntityPair>& pairs, double overlap) {
  if (pairs.empty()) return true;
  const double offset = (IsEmpty() ? pairs : pairs_).front().offset;
  const auto isAtOffset = [offset](const OffsetEntityPair& pair) { return IsEqualLinear(pair.offset, offset); };
  const auto isKnown = [this](const OffsetEntityPair& pair) { return known_.contains(pair); };
  // Both checks come before any change, so a refused call leaves the chain as it was.
  if (!std::ranges::all_of(pairs, isAtOffset)) return false;
  if (!IsEmpty() && std::ranges::none_of(pairs, isKnown)) return false;

  for (const OffsetEntityPair& pair : pairs) {
    if (!known_.insert(pair).second) continue;
    pairs_.push_back(pair);
    isStrong_ = isStrong_ || pair.isStrong;
  }
  // The overlap of this call alone counts. With an offset of 10 and a ratio of 0.5, an overlap of
  // 5 is enough.
  isStrong_ = isStrong_ || !IsLessLinear(overlap, std::abs(offset) * minimumSizeRatio_);
  return true;
}

bool OffsetChain::Merge(const OffsetChain& other) {
  if (!AddConnectedOffsetPairs(other.pairs_)) return false;
  // The other chain may owe its strength to an overlap, which its pairs do not carry.
  isStrong_ = isStrong_ || other.isStrong_;
  return true;
}

std::vector<int> OffsetChain::GetSameSideEntities(int entity) const {
  const auto own = std::ranges::find_if(
      pairs_, [entity](const OffsetEntityPair& pair) { return pair.first == entity || pair.second == entity; });
  std::vector<int> entities;
  if (own == pairs_.end()) return entities;
  // With pairs (1, 2) and (3, 4), entity 4 gives 2 and 4, so the entity itself is included.
  const auto side = own->first == entity ? &OffsetEntityPair::first : &OffsetEntityPair::second;
  for (const OffsetEntityPair& pair : pairs_) entities.push_back(pair.*side);
  return entities;
}

int OffsetChain::FindOffsetPair(const OffsetEntityPair& pair) const {
  const auto isSame = [&](const OffsetEntityPair& other) {
    return !OffsetEntityPairLessThan()(pair, other) && !OffsetEntityPairLessThan()(other, pair);
  };
  const auto found = std::ranges::find_if(pairs_, isSame);
  return found == pairs_.end() ? -1 : static_cast<int>(found - pairs_.begin());
}

}  // namespace VOVERAD019
