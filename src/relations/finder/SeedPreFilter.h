#pragma once

#include "relations/finder/GeometricFinder.h"

namespace VOVERAD019 {

class PossiblePartners;

// Settles many entities at once that something keeps together, as the faces of a rigid feature. Where nothing outside
// stands in a relationship with them, only the classes that each makes by itself are left to be found.
class SeedPreFilter {
 public:
  using Pairs = GeometricFinder::Pairs;
  using PairSet = GeometricFinder::PairSet;

  explicit SeedPreFilter(GeometricFinder& finder) : finder_(finder) {}

  // The others are tied to the selection, and count as little as its own members do.
  void PreFilterSeeds(const PairSet& selection, const PairSet& others);
  // What the selection would be compared with, without both.
  Pairs CollectExternalRefDefPairs(const PairSet& selection, const PairSet& others);

 private:
  using Types = FindRelationshipTypes;

  // Entities of one geometry, as far as the find looks for identical ones.
  std::vector<Pairs> SplitSelectionIntoIdenticalClassGroups(const PairSet& selection);
  bool AreInIdenticalClass(const RefDefPair& a, const RefDefPair& b) const;
  bool HasBlockingExternalRelationship(const RefDefPair& member, PossiblePartners& external,
                                       const PairSet& externalSet);
  bool IsBlocking(const FoundRelationshipAuxInfo& info, const GeometryData& from, const GeometryData& to);
  void PreFilterCompleteSeed(const RefDefPair& seed);
  bool IsUsedByClass(const RefDefPair& seed) const;

  GeometricFinder& finder_;
};

}  // namespace VOVERAD019
