/*
 * Opens the single steps of a GeometricFinder, its offset groups and chains, and its cache to
 * direct calls. The class holds no data: all state lives in the finder, cache or group that is
 * passed in, so calls on the same object build on each other and their order matters. Methods that
 * take Options set the finder up with them, TestCompleteSeed just when the pointer is not null;
 * the others work with the setup that the finder already has. Relationship types are passed as
 * sets and become masks on the way in.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/LiesOnFinder.h"
#include "relations/finder/OffsetFinder.h"
#include "relations/finder/SymmetryFinder.h"
#include "relations/offsets/FaceParameterisation.h"
#include "relations/offsets/OffsetChain.h"
#include "relations/offsets/OffsetEntityGroup.h"

namespace VOVERAD019 {

// Also of the parts of its work, and of its memory.
class GeometricFinderTester {
 public:
  using Finder = GeometricFinder;
  using Cache = GeometricFinderCache;
  using Type = GeometricFinder::Type;
  using Types = std::set<Type>;
  using Pairs = GeometricFinder::Pairs;
  using Relationships = GeometricFinder::Relationships;
  using Options = GeometricFindOptions;

  // The setup of a find.
  static void TestSetupFindOptions(Finder& finder, bool findsLevelOne, const Options& options);
  // Returned by reference, so a caller who wants to compare the types before and after a new setup
  // has to copy the set first.
  static const std::set<QOR::GeometricFindGeometryType>& TestGetDesiredGeometryTypes(const Finder& finder) {
    return finder.GetDesiredGeometryTypes();
  }
  // Turned from a mask into a set, which can be compared directly with the types that a caller
  // lists.
  static Types TestGetDesiredRelationshipTypes(const Finder& finder) {
    return GetTypes(finder.GetDesiredRelationshipTypes());
  }
  static const Options* TestGetGeometricFindOptions(const Finder& finder) { return finder.GetGeometricFindOptions(); }
  // Whether it leaves out all that the options exclude.
  static bool TestIsSetOfEntitiesToExcludeInSyncWithOriginalData(const Finder& finder);

  // Seeds and candidates.
  static bool TestCompleteSeed(Finder& finder, const RefDefPair& seed, bool findsLevelOne, const Options* options);
  // The optional is passed on as it is: no value and an empty list are different answers, and a
  // caller should check for the value first. The targets are a pointer, so a call can do without
  // them.
  static std::optional<Relationships> TestCompleteSeedForRelationshipType(Finder& finder, const RefDefPair& pair,
                                                                          const Pairs* targets, Type type) {
    return finder.CompleteSeedForRelationshipType(pair, targets, type);
  }
  // The types asked for come with the call and go to the finder as a mask. No options are set up
  // here, so whatever the search takes from them must be in place already.
  static Finder::Findings TestFindRelationshipsFromSeed(Finder& finder, const RefDefPair& seed, const Pairs* targets,
                                                        const Types& types) {
    return finder.FindRelationshipsFromSeed(seed, targets, GetMask(types));
  }
  // Initialises the finder first, so the targets are collected under the given options and not
  // under those of an earlier find. Calling this in the middle of a find therefore starts that
  // find over.
  static Pairs TestCollectTargetRefDefPairs(Finder& finder, const RefDefPair& seed, const Options& options) {
    finder.Initialise(true, &options);
    return finder.CollectTargetRefDefPairs(seed);
  }
  // Of the pair just the entity counts; two pairs that differ in anything else get the same
  // answer. The same holds for TestIgnoreEntity.
  static bool TestFilterEntity(Finder& finder, const RefDefPair& pair) { return finder.FilterEntity(pair.entity); }
  static bool TestIgnoreEntity(Finder& finder, const RefDefPair& pair) { return finder.IgnoreEntity(pair.entity); }
  // Whether these are all; false for a pair of which nothing was asked yet.
  static bool TestIsRefDefPairCompletedForRelationshipTypes(Finder& finder, const RefDefPair& pair, const Types& types);

  // What holds between two entities.
  static Finder::Matches TestFindBestMatchingRelationshipsBetween(Finder& finder, const RefDefPair& a,
                                                                  const RefDefPair& b, const Types& types);
  // Gives directions rather than a yes or no, so the caller judges by what the list holds.
  static std::vector<Dir> TestCheckSameProjection(Finder& finder, const RefDefPair& a, const RefDefPair& b);
  static bool TestCheckLiesOnCurve(Finder& finder, const RefDefPair& point, const RefDefPair& curve);
  // Whether both answers are the expected ones.
  static bool TestCheckLiesOnEdge(Finder& finder, const RefDefPair& point, const RefDefPair& curve, bool isOnCurve,
                                  bool isWithinEdge);
  static std::vector<Vec> TestFindTangentPointBetweenCurveGeometries(Finder& finder, const RefDefPair& a,
                                                                     const RefDefPair& b);
  // Takes the vertex by its number, as TestEdgesAreConnected takes its edges, and not as a
  // RefDefPair.
  static std::vector<int> TestCollectNeighbourEdgesAtVertex(Finder& finder, int vertex) {
    return finder.CollectNeighbourEdgesAtVertex(vertex);
  }
  // Returns whether other is among the edges connected to edge, and replaces the content of
  // connected with the full list.
  static bool TestEdgesAreConnected(Finder& finder, int edge, int other, std::vector<int>& connected);

  // Symmetry. Each find begins anew.
  using PlaneSet = Finder::SymmetryFinder::PlaneSet;
  // The order of from and to is kept through the whole call, in the setup of the finder as well as
  // in the search.
  static std::vector<std::pair<RefDefPair, bool>> TestFindSymmetryInSameSpace(Finder& finder, const RefDefPair& from,
                                                                              const RefDefPair& to,
                                                                              const Options& options);
  // The excluded planes and geometricOnly go to the symmetry finder unchanged; neither is applied
  // to the result afterwards.
  static std::vector<SymmetryPlaneDefPair> TestFindSymmetryInAnySpace(Finder& finder, const RefDefPair& from,
                                                                      const RefDefPair& to, bool geometricOnly,
                                                                      const PlaneSet& excluded, const Options& options);
  // Whether groups and links are the expected ones.
  static bool TestFindConnectedSymmetricGroups(Finder& finder, const Pairs& seeds,
                                               const Finder::SymmetricGroups& expected, Relationships& relationships);
  // Both info and symmetries are passed as references that the finder can write to, so they carry
  // results besides the returned groups. The optional has to be checked before the groups are
  // read.
  static std::optional<Finder::MemberGroups> TestGroupFoundRelationshipMembersBySymmetry(
      Finder& finder, const Finder::Members& members, Type type, FoundRelationshipAuxInfo& info,
      std::vector<Finder::SymmetricMembersInfo>& symmetries) {
    return finder.GroupFoundRelationshipMembersBySymmetry(members, type, info, symmetries);
  }

  // Offsets.
  static Finder::OffsetFinder& TestGetOffsetFinder(Finder& finder) { return finder.GetOffsetFinder(); }
  // Whether it has these chains and no others, each under all of its pairs.
  static bool TestCheckFoundOffsetChains(const Finder::OffsetFinder& finder,
                                         const std::set<const OffsetChain*>& chains);
  // Refers to the group's own geometry and must not be used after the group is gone.
  static const GeometryData& TestGetBaseGeometry(const OffsetEntityGroup& group) { return group.base_; }
  // The set is ordered by OffsetEntityPairLessThan, so this ordering, and not operator==, decides
  // which pairs count as the same.
  static std::set<OffsetEntityPair, OffsetEntityPairLessThan> TestGetAllOffsetPairs(const OffsetEntityGroup& group);
  static const NormalisedEntityBoundary* TestGetNormalisedEntityBoundary(const OffsetEntityGroup& group, int entity);
  // The two numbers are entities, not distances; their distances are looked up in the group.
  static GeometryData TestComputeReferenceGeometryForOverlap(const OffsetEntityGroup& group, int near, int far);
  static double TestComputeEffectiveOverlapOnEntity(const OffsetEntityGroup& group, int entity) {
    // The entity must be a member of the group, because the member that is found is dereferenced
    // at once.
    return group.ComputeEffectiveOverlapOnEntity(*group.FindMember(entity));
  }
  // Goes to a free function and needs no finder, so a boundary can be parameterised without any
  // setup.
  static FaceLoops TestParameteriseFaceBoundary(int face, const GeometryData& surface) {
    return ParameteriseFaceBoundary(face, surface);
  }

  // Its memory.
  static void TestAddFoundRelationship(Cache& cache, std::unique_ptr<FoundRelationship> relationship) {
    // The cache takes over the relationship, and the caller's pointer is empty after the move. Who
    // wants to compare it later has to keep the raw pointer beforehand.
    cache.AddFoundRelationship(std::move(relationship));
  }
  // Takes ownership in the same way, but enters the relationship as rejected instead of found.
  static void TestAddRejectedRelationship(Cache& cache, std::unique_ptr<FoundRelationship> relationship) {
    cache.AddRejectedRelationship(std::move(relationship));
  }
  // Null when the cache has no record of the pair. The record is not const, so changes made
  // through it reach the cache.
  static FoundRelationshipData* TestGetFoundRelationshipData(Cache& cache, const RefDefPair& pair) {
    return cache.GetFoundRelationshipData(pair);
  }
  static Types TestGetCompletedRelationshipTypes(const FoundRelationshipData& data) {
    return GetTypes(data.GetCompletedRelationshipTypes());
  }
  static OffsetEntityGroup* TestGetOffsetEntityGroup(const FoundRelationshipData& data) {
    return data.GetOffsetEntityGroup();
  }
  // Marks one type at a time. TestIsRefDefPairCompletedForRelationshipTypes compares the whole
  // set, so after marking two types for a pair it has to be asked for both.
  static void TestSetRefDefPairCompletedForRelationshipType(Cache& cache, const RefDefPair& pair, Type type) {
    cache.SetRefDefPairCompletedForRelationshipType(pair, type);
  }
  // Needs a cache that it may change, unlike the methods below, which take it as const. The call
  // can therefore affect what they answer afterwards.
  static Relationships TestMarkAndClearUnprocessedFoundRelationshipsForRedundantData(Cache& cache) {
    return cache.TakeUnprocessedFoundRelationships();
  }
  static bool TestIsRefDefPairCompletedForCoplaxisDir(const Cache& cache, const RefDefPair& pair,
                                                      const RefDefPair& partner);
  static const auto& TestGetOffsetEntityGroups(const Cache& cache) { return cache.GetOffsetEntityGroups(); }
  static const auto& TestGetFoundSymmetryChains(const Cache& cache) { return cache.GetFoundSymmetryChains(); }
  // The only class of the type; null for none or several, and for a type that is none of classes.
  static FoundRelationship* TestGetFoundEquivalenceClass(const Cache& cache, const RefDefPair& pair, Type type);
  static Relationships TestGetFoundRelations(const Cache& cache, const RefDefPair& pair, Type type);  // no classes
  // Covers the whole cache instead of one pair; the arguments decide between the two overloads.
  // The flag chooses whether redundant relationships are left out.
  static Relationships TestGetFoundRelations(const Cache& cache, bool withoutRedundant) {
    return withoutRedundant ? cache.GetFoundRelationshipsNotRedundant() : cache.GetFoundRelationships();
  }
  static Pairs TestGetFoundRefDefPairs(const Cache& cache);
  static bool TestIsCleared(const Cache& cache) { return cache.IsCleared(); }

 private:
  // Shared by the methods above and those in the source file, so that sets and masks are converted
  // in one way everywhere.
  static FindRelationshipTypes GetMask(const Types& types);
  static Types GetTypes(const FindRelationshipTypes& mask);
};

}  // namespace VOVERAD019
