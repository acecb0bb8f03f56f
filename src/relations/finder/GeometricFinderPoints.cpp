/*
 * Tells whether the relationships of a point can reach a given set of entities. Each type is read
 * from the cache, after a search when the seed was not completed for it. Shared centres and edges
 * decide first; symmetry and identity matter only for a point without either.
 */
#include <algorithm>

#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipTypes.h"

namespace VOVERAD019 {
namespace {

constexpr auto kPoint = QOR::GeometricFindGeometryTypePoint;

// Searches for them first, when that was not done.
GeometricFinder::Relationships FindRelationships(GeometricFinder& finder, const RefDefPair& seed,
                                                 const GeometricFinder::Pairs& targets, GeometricFinder::Type type) {
  // A type that is switched off looks to the caller like one that found nothing.
  if (!finder.IsFindEnabled(kPoint, type)) return {};
  if (!finder.IsRefDefPairCompletedForRelationshipType(seed, type)) {
    FindRelationshipTypes types;
    types.set(kIdentical).set(type);
    GeometricFinder::Findings findings = finder.FindRelationshipsFromSeed(seed, &targets, types);
    const bool isClass = FoundRelationship::IsECRelationshipType(type);
    finder.ProcessEquivalenceTypeFoundData(seed, findings, isClass ? type : kIdentical);
    if (!isClass && findings.Has(type)) finder.ProcessFoundData(seed, findings, type);
  }
  return finder.GetFoundData().GetFoundRelationships(seed, type);
}

}  // namespace

bool GeometricFinder::PointRelationshipsMeetSet(const RefDefPair& seed, int partner, const PairSet& pairs) {
  // When points are not wanted at all, nothing here can rule the set out.
  if (!desiredGeometryTypes_.contains(kPoint)) return true;
  const Pairs targets = CollectTargetRefDefPairs(seed);
  const auto isInSet = [&](const RefDefPair& pair) { return pairs.contains(pair); };

  const Relationships centres = FindRelationships(*this, seed, targets, kSameCentre);
  const bool hasSameCentre = !centres.empty() && centres.front()->GetMemberCount() > 1;
  if (hasSameCentre && std::ranges::any_of(centres.front()->GetMemberRefDefPairs(), isInSet)) return true;

  const Relationships edges = FindRelationships(*this, seed, targets, kLiesOnEdge);
  for (const FoundRelationship* const relationship : edges) {
    // The edge of the partner itself is passed over, so that it cannot be what meets the set.
    for (const auto& [lying, edge] : relationship->GetPairsThatSatisfyRelationship())
      if (edge.entity != partner && isInSet(edge)) return true;
  }
  if (hasSameCentre || !edges.empty()) return false;

  // A point that nothing ties leads anywhere.
  if (!FindRelationships(*this, seed, targets, kSymmetric).empty()) return false;
  if (!IsFindEnabled(kPoint, kIdentical)) return false;
  const std::optional<Relationships> identical = CompleteSeedForRelationshipType(seed, nullptr, kIdentical);
  // A failed search counts as a point without ties, so a failure answers yes and not no.
  return !identical || identical->empty() || identical->front()->GetMemberCount() == 1;
}

}  // namespace VOVERAD019
