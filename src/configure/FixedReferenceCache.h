#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/Names.h"
#include "interaction/base/RefDefPairHash.h"

namespace VOVERAD019 {

class ConfigureManager;
class Interaction;
class Reference;

// Which pairs do not move, in the first configure algorithm: those that it has decided to fix, and those that a fixed
// relation of one subtype holds. The manager tells which pairs stand and fall together; each such group is decided
// once, and then for as long as the manager lives.
class FixedReferenceCache {
 public:
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

  FixedReferenceCache(Interaction& interaction, ConfigureManager& manager, QOR::RelationSubtype subtype)
      : interaction_(interaction), manager_(manager), subtype_(subtype) {}

  void AddFixedByConfigure(const RefDefPair& pair);  // and all that is fixed with it
  bool IsFixedByConfigure(const RefDefPair& pair) const { return fixedByConfigure_.contains(pair); }
  bool IsFixed(const RefDefPair& pair);
  bool IsFixed(const Reference& reference);

  // What it knows by now.
  PairSet GetFixedRefDefPairs() const;
  std::set<int> GetEntitiesInFixedCache() const;

 private:
  bool ComputeIsFixed(const RefDefPair& pair);
  bool IsFixedByRelation(const RefDefPair& pair) const;

  Interaction& interaction_;
  ConfigureManager& manager_;
  const QOR::RelationSubtype subtype_;
  PairSet fixedByConfigure_;
  LookUpByPair<bool> decisions_;  // by relations; a later group can decide anew
  PairSet foundFixed_;            // by any of them
};

}  // namespace VOVERAD019
