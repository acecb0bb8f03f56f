/*
 * Drives the parts of a GeometricFinder one at a time, each with the state that the part needs:
 * options and sub-finders for a seed, the two ends for a coplaxis comparison, a new Initialise for
 * symmetry. Entities come in as RefDefPair and are turned into GeometryData before the geometric
 * checks. Sets of types are converted to and from the bit mask that the finder works with. Several
 * methods do not hand back the finder's answer but compare it with an expected one, and the last
 * group reads the cache without changing it.
 */
#include "testers/GeometricFinderTester.h"

#include <algorithm>

#include "relations/GeometricFindOptions.h"
#include "relations/finder/CoplaxisFinder.h"
#include "relations/finder/GeometricFinderBodies.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/TangentAtEdgeFinder.h"
#include "relations/offsets/NormalisedEntityBoundary.h"

namespace VOVERAD019 {

// Sets one bit for each type, with the type's number as its position; an empty set gives a mask
// without bits. GetTypes goes the other way.
FindRelationshipTypes GeometricFinderTester::GetMask(const Types& types) {
  FindRelationshipTypes mask;
  for (const Type type : types) mask.set(type);
  return mask;
}

GeometricFinderTester::Types GeometricFinderTester::GetTypes(const FindRelationshipTypes& mask) {
  Types types;
  // The upper bound is exclusive: GeometricFindRelationshipTypeMax is the end of the range and not
  // a type of its own.
  for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
    if (mask[type]) types.insert(Type{type});
  }
  return types;
}

// The setup of a find.

void GeometricFinderTester::TestSetupFindOptions(Finder& finder, bool findsLevelOne, const Options& options) {
  // The finder keeps the address and not a copy, so the options must live as long as the finder
  // works with them.
  finder.options_ = &options;
  // Emptied before the setup, so that the level of an earlier find is not there when the new one
  // is chosen.
  finder.levelOne_.reset();
  finder.SetupFindOptions(findsLevelOne ? Finder::LevelOne::On : Finder::LevelOne::Off);
  // The sub-finders hold state of their own and are reset here one by one, two of them with the
  // new options. Without this they would go into the next find with what the last one left.
  finder.GetCoplaxisFinder().Initialise();
  finder.GetSymmetryFinder().Initialise(options);
  finder.GetTangentAtEdgeFinder().Clear();
  finder.GetOffsetFinder().Initialise(options);
}

bool GeometricFinderTester::TestIsSetOfEntitiesToExcludeInSyncWithOriginalData(const Finder& finder) {
  if (!finder.options_) return false;
  std::set<int> excluded;
  finder.options_->GetExcludedEntityTags(excluded);
  // The check goes one way. With 3 and 5 excluded, ignored entities 3, 5 and 8 pass, as the finder
  // may ignore more than the options ask for, but 3 alone fails. Excluding nothing passes too.
  return std::ranges::all_of(excluded,
                             [&finder](int entity) { return finder.scope_->ignoredEntities.contains(entity); });
}

// Seeds and candidates.

bool GeometricFinderTester::TestCompleteSeed(Finder& finder, const RefDefPair& seed, bool findsLevelOne,
                                             const Options* options) {
  // Null options mean that the finder keeps its present setup, so a second seed can be completed
  // within the same find.
  if (options) TestSetupFindOptions(finder, findsLevelOne, *options);
  // An ignored entity counts as completed, and CompleteSeed is not called for it.
  return finder.IgnoreEntity(seed.entity) ||
         finder.CompleteSeed(seed, findsLevelOne ? Finder::LevelOne::On : Finder::LevelOne::Off);
}

bool GeometricFinderTester::TestIsRefDefPairCompletedForRelationshipTypes(Finder& finder, const RefDefPair& pair,
                                                                          const Types& types) {
  const FoundRelationshipData* const data = finder.GetFoundData().GetFoundRelationshipData(pair);
  // The sets must be equal, so a further completed type gives false just as a lacking one does:
  // asked for types A and B, a pair completed for A, B and C fails.
  return data && data->GetCompletedRelationshipTypes() == GetMask(types);
}

// What holds between two entities.

GeometricFinder::Matches GeometricFinderTester::TestFindBestMatchingRelationshipsBetween(Finder& finder,
                                                                                         const RefDefPair& a,
                                                                                         const RefDefPair& b,
                                                                                         const Types& types) {
  // The coplaxis finder is told both ends, with what the cache has on each, before the comparison
  // runs. For other types this is left out, and the finder keeps the ends it had.
  if (types.contains(QOR::GeometricFindRelationshipTypeCoplaxis)) {
    finder.GetCoplaxisFinder().SetupFrom(a, finder.GetFoundData().GetFoundRelationshipData(a));
    finder.GetCoplaxisFinder().SetupTo(b, finder.GetFoundData().GetFoundRelationshipData(b));
  }
  return finder.FindBestMatchingRelationshipsBetween(GeometryData(a), GeometryData(b), GetMask(types));
}

std::vector<Dir> GeometricFinderTester::TestCheckSameProjection(Finder& finder, const RefDefPair& a,
                                                                const RefDefPair& b) {
  return finder.CheckSameProjection(GeometryData(a), GeometryData(b));
}

bool GeometricFinderTester::TestCheckLiesOnCurve(Finder& finder, const RefDefPair& point, const RefDefPair& curve) {
  const GeometryData centre(point), line(curve);
  // The types are checked first, so the lies-on finder sees nothing but a point-like geometry and
  // a curve; any other combination is false without asking it.
  return IsPointLikeGeometryType(centre.GetType()) && IsCurveGeometryType(line.GetType()) &&
         finder.GetLiesOnFinder().CheckLiesOnCurve(centre, line).isOnCurve;
}

bool GeometricFinderTester::TestCheckLiesOnEdge(Finder& finder, const RefDefPair& point, const RefDefPair& curve,
                                                bool isOnCurve, bool isWithinEdge) {
  const auto found = finder.GetLiesOnFinder().CheckLiesOnEdge(GeometryData(point), GeometryData(curve));
  // True means that the expectation is met, not that the point lies on the edge. For a point on
  // the curve but beyond the end of the edge, the caller passes true and false.
  return found.isOnCurve == isOnCurve && found.isWithinEdge == isWithinEdge;
}

std::vector<Vec> GeometricFinderTester::TestFindTangentPointBetweenCurveGeometries(Finder& finder, const RefDefPair& a,
                                                                                   const RefDefPair& b) {
  const GeometryData first(a), second(b);
  const bool areCurves = IsCurveGeometryType(first.GetType()) && IsCurveGeometryType(second.GetType());
  // A pair in which either side is not a curve gives an empty list, the same answer as for curves
  // where no point is found.
  return areCurves ? finder.FindTangentPointBetweenCurveGeometries(first, second) : std::vector<Vec>();
}

bool GeometricFinderTester::TestEdgesAreConnected(Finder& finder, int edge, int other, std::vector<int>& connected) {
  // The caller gets the whole list, whatever it held before, and so can look at the other
  // connected edges even when the result is false.
  connected = finder.EdgesAreConnected(edge);
  return std::ranges::count(connected, other) > 0;
}

// Symmetry.

std::vector<std::pair<RefDefPair, bool>> GeometricFinderTester::TestFindSymmetryInSameSpace(Finder& finder,
                                                                                            const RefDefPair& from,
                                                                                            const RefDefPair& to,
                                                                                            const Options& options) {
  // Comes before the cache is read, because the records handed to the symmetry finder below must
  // belong to the find that starts here.
  finder.Initialise(true, &options);
  const Cache& cache = finder.GetFoundData();
  finder.GetSymmetryFinder().SetupFromAndToGeometries(from, cache.GetFoundRelationshipData(from), to,
                                                      cache.GetFoundRelationshipData(to));
  return finder.GetSymmetryFinder().FindSymmetryInSameSpace(GeometryData(from), GeometryData(to));
}

std::vector<SymmetryPlaneDefPair> GeometricFinderTester::TestFindSymmetryInAnySpace(
    Finder& finder, const RefDefPair& from, const RefDefPair& to, bool geometricOnly, const PlaneSet& excluded,
    const Options& options) {
  // Only the start of the find is prepared; unlike in the same-space search, the two ends are not
  // set up beforehand.
  finder.Initialise(true, &options);
  return finder.GetSymmetryFinder().FindSymmetryInAnySpace(GeometryData(from), GeometryData(to), geometricOnly,
                                                           excluded);
}

bool GeometricFinderTester::TestFindConnectedSymmetricGroups(Finder& finder, const Pairs& seeds,
                                                             const Finder::SymmetricGroups& expected,
                                                             Relationships& relationships) {
  const Finder::SymmetricGroups found = finder.FindConnectedSymmetricGroups(seeds);
  // Handed out before the comparison and not part of it, so the caller can inspect the
  // relationships even when groups or links differ.
  relationships = found.relationships;
  return found.groups == expected.groups && found.links == expected.links;
}

// Offsets.

bool GeometricFinderTester::TestCheckFoundOffsetChains(const Finder::OffsetFinder& finder,
                                                       const std::set<const OffsetChain*>& chains) {
  std::set<const OffsetChain*> found;
  // A chain can be stored under several pairs, and the set counts it once.
  for (const auto& [pair, chain] : finder.chains_) found.insert(chain.get());
  // Equal sets are not enough, since a chain with pairs P and Q that is stored under P alone would
  // pass. So each pair of each chain is looked up again and must lead back to that very chain.
  return found == chains && std::ranges::all_of(found, [&finder](const OffsetChain* chain) {
           return std::ranges::all_of(chain->GetOffsetEntityPairs(), [&](const OffsetEntityPair& pair) {
             return finder.GetFoundOffsetChain(pair) == chain;
           });
         });
}

std::set<OffsetEntityPair, OffsetEntityPairLessThan> GeometricFinderTester::TestGetAllOffsetPairs(
    const OffsetEntityGroup& group) {
  std::set<OffsetEntityPair, OffsetEntityPairLessThan> pairs;
  // A pair that several members of the group hold appears once in the result.
  for (const auto& [entity, member] : group.members_) pairs.insert(member.pairs.begin(), member.pairs.end());
  return pairs;
}

const NormalisedEntityBoundary* GeometricFinderTester::TestGetNormalisedEntityBoundary(const OffsetEntityGroup& group,
                                                                                       int entity) {
  const OffsetEntityGroup::Member* const member = group.FindMember(entity);
  // Null has two meanings here: the entity is not in the group, or it is a member without a
  // boundary. The boundary stays with the group.
  return member ? member->boundary.get() : nullptr;
}

// Arcs are laid over each other halfway.
GeometryData GeometricFinderTester::TestComputeReferenceGeometryForOverlap(const OffsetEntityGroup& group, int near,
                                                                           int far) {
  // Both entities must be members of the group.
  const double distances[] = {group.FindMember(near)->distance, group.FindMember(far)->distance};
  // With distances 2 and 6, an edge group is asked for the reference geometry at 4, and any other
  // group at 2, the smaller one.
  return group.ComputeReferenceGeometryForOverlap(group.IsEdgeGroup() ? (distances[0] + distances[1]) / 2
                                                                      : std::ranges::min(distances));
}

// Its memory.

bool GeometricFinderTester::TestIsRefDefPairCompletedForCoplaxisDir(const Cache& cache, const RefDefPair& pair,
                                                                    const RefDefPair& partner) {
  const FoundRelationshipData* const data = cache.GetFoundRelationshipData(pair);
  // A pair without a record in the cache has completed nothing, so the answer is false.
  return data && data->IsCoplaxisCompletedWith(partner);
}

FoundRelationship* GeometricFinderTester::TestGetFoundEquivalenceClass(const Cache& cache, const RefDefPair& pair,
                                                                       Type type) {
  if (!FoundRelationship::IsECRelationshipType(type)) return nullptr;
  const Relationships found = cache.GetFoundRelationships(pair, type);
  // A single class is returned. Two or more give null like none, so a caller who must tell these
  // cases apart has to ask the cache itself.
  return found.size() == 1 ? found.front() : nullptr;
}

GeometricFinderTester::Relationships GeometricFinderTester::TestGetFoundRelations(const Cache& cache,
                                                                                  const RefDefPair& pair, Type type) {
  // The counterpart of the method above: types of equivalence classes are turned away with an
  // empty list, and for the rest all that was found is returned.
  return FoundRelationship::IsECRelationshipType(type) ? Relationships() : cache.GetFoundRelationships(pair, type);
}

GeometricFinderTester::Pairs GeometricFinderTester::TestGetFoundRefDefPairs(const Cache& cache) {
  Pairs pairs;
  for (const auto& [pair, record] : cache.records_) pairs.push_back(pair);
  // Sorted, so that the result can be compared with an expected list without relying on the order
  // in which records_ is walked.
  std::ranges::sort(pairs, RefDefPairLessThan());
  return pairs;
}

}  // namespace VOVERAD019
