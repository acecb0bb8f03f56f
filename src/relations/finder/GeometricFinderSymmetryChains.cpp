/*
 * Follows symmetries outwards from a start by two routes. FindSymmetryChain collects the symmetry
 * relationships that can be reached from one pair, passing through the classes of copies of their
 * members, and leaves the chain in the cache. FindConnectedSymmetricGroups grows groups of
 * entities from seeds and notes, by plane, which group leads to which. Both complete one pair
 * after another for symmetry through CompleteForSymmetry and share a PossiblePartners between
 * pairs. Relationships already met are remembered, which keeps the walks from going round in
 * circles.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/SymmetryChain.h"
#include "interaction/InteractionBase.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/PossiblePartners.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/RelationshipTypes.h"

// Symmetries lead from one set of entities to its image, and from there to further images.

namespace VOVERAD019 {
namespace {

// The class of the copies of what the member shows in one instance; without any the member's own class.
FoundRelationship* GetClassOfCopies(const FoundRelationshipMember& member) {
  // The result is null when the member has no relationship. Where no identical relationship uses
  // it in that instance, the member's own class is the answer.
  FoundRelationship* const own = member.GetMemberRelationship();
  if (!own || !member.GetMemberInstance()) return own;
  const auto copies = std::ranges::find_if(own->GetUsingRelationships(), [&member](const FoundRelationship::Use& use) {
    return use.first->GetType() == kIdentical && use.second == member.GetMemberInstance();
  });
  return copies == own->GetUsingRelationships().end() ? own : copies->first;
}

std::optional<GeometricFinder::Relationships> CompleteForSymmetry(GeometricFinder& finder, PossiblePartners& partners,
                                                                  const RefDefPair& pair) {
  const GeometricFinder::Pairs targets = partners.Get(pair, FindRelationshipTypes().set(kIdentical).set(kSymmetric));
  return finder.CompleteSeedForRelationshipType(pair, &targets, kSymmetric);
}

// Grows groups of entities from the seeds, each the image of an earlier one about one plane.
class ConnectedGroups {
 public:
  using Pairs = GeometricFinder::Pairs;
  using PairSet = GeometricFinder::PairSet;

  ConnectedGroups(GeometricFinder& finder, const Pairs& seeds, Pairs targets)
      : finder_(finder), targets_(std::move(targets)) {
    // The seeds are group 0, and Run relies on that number.
    AddTo(0, seeds);
  }

  GeometricFinder::SymmetricGroups Run() {
    // The list of groups grows while it is walked, hence the index. A pair is placed once at most,
    // so the walk ends when no new group appears or no target is left.
    for (std::size_t group = 0; group < result_.groups.size() && !targets_.empty(); ++group) {
      const int index = static_cast<int>(group);
      if (index != 0) {
        // Targets in this group or among the seeds are dropped for good, so later groups look for
        // images elsewhere. For the seeds themselves nothing is dropped.
        std::erase_if(targets_, [&](const RefDefPair& target) { return IsIn(target, index) || IsIn(target, 0); });
      }
      for (const auto& [plane, images] : FindImages(index)) AddImages(index, plane, images);
    }
    // The result is moved out, so Run serves for one call.
    return std::move(result_);
  }

 private:
  using Images = std::map<RefDefPair, Pairs, RefDefPairLessThan>;  // by plane

  bool IsIn(const RefDefPair& pair, int group) const {
    const auto found = groupOfPair_.find(pair);
    return found != groupOfPair_.end() && found->second == group;
  }

  void AddTo(int group, const Pairs& pairs) {
    if (group == static_cast<int>(result_.groups.size())) result_.groups.emplace_back();
    for (const RefDefPair& pair : pairs) {
      // The first placement wins: a pair that already has a group stays there.
      if (groupOfPair_.emplace(pair, group).second) result_.groups[group].push_back(pair);
    }
  }

  Images FindImages(int group) {
    PossiblePartners partners(finder_, targets_);
    Images images;
    PairSet seen;
    for (const RefDefPair& pair : result_.groups[group]) {
      // A pair that was on the near side of a symmetry found before needs no search of its own.
      if (seen.contains(pair)) continue;
      const RelationshipFinder* const relationships = finder_.GetRelationshipFinder();
      // The level can differ from pair to pair, so it is set before each completion.
      finder_.SetupFindOptions(relationships ? relationships->GetLevelOne(pair) : GeometricFinder::LevelOne::Off);
      const auto found = CompleteForSymmetry(finder_, partners, pair);
      if (!found || found->empty()) continue;
      const GeometricFinder::Relationships identical = finder_.GetFoundData().GetFoundRelationships(pair, kIdentical);
      for (FoundRelationship* const symmetry : *found) {
        // The set of used symmetries spans all groups. A symmetry gives images to the first group
        // that meets it and is not followed back from the other side.
        if (symmetry->IsSelfSymmetry() || !used_.insert(symmetry).second) continue;
        result_.relationships.push_back(symmetry);
        // When the second member is the seed's class of identical entities, the sides swap: of a
        // pair (a, b), b is then the near one and a its image. Otherwise a is taken as the near
        // one.
        const bool isSecond =
            !identical.empty() && symmetry->GetMembers()[1].GetMemberRelationship() == identical.front();
        Pairs& ofPlane = images[symmetry->GetAuxiliarRefDefPair(0)];
        for (const auto& [a, b] : symmetry->GetPairsThatSatisfyRelationship()) {
          const RefDefPair& own = isSecond ? b : a;
          seen.insert(own);
          // Pairs whose near side lies outside the group add no image, so the list made for the
          // plane can stay empty.
          if (IsIn(own, group)) ofPlane.push_back(isSecond ? a : b);
        }
      }
    }
    return images;
  }

  // They join the group where some of them are, or make a new one. A group that is its own image gets no link.
  void AddImages(int group, const RefDefPair& plane, const Pairs& images) {
    if (images.empty()) return;
    // Starts as the number of a new group and falls to the lowest group that holds an image. With
    // groups 0 to 2 and images in 2 and 1 the target is 1; with none placed it is 3.
    int target = static_cast<int>(result_.groups.size());
    for (const RefDefPair& image : images) {
      const auto placed = groupOfPair_.find(image);
      if (placed != groupOfPair_.end()) target = std::min(target, placed->second);
    }
    if (target == group) return;
    // Images that are in another group stay there, and those without a group join the target.
    AddTo(target, images);
    result_.links[plane].emplace_back(group, target);
  }

  GeometricFinder& finder_;
  Pairs targets_;
  GeometricFinder::SymmetricGroups result_;
  std::map<RefDefPair, int, RefDefPairLessThan> groupOfPair_;
  std::set<const FoundRelationship*> used_;
};

}  // namespace

SymmetryChain* GeometricFinder::FindSymmetryChain(const RefDefPair& pair) {
  const bool isWanted =
      !options_ || options_->GetFindGeometricMirrorsMode() == QOR::FindGeometricMirrorsModeObjectBased;
  if (!isWanted || IgnoreSeed(pair)) return nullptr;
  const FoundRelationshipData& record = cache_->GetOrCreateFoundRelationshipData(pair);
  // The cache answers later calls for an entity whose chain is known.
  if (record.GetSymmetryChain()) return record.GetSymmetryChain();

  // Only what is placed several times has copies that symmetries can lead to.
  const Pairs all = CollectTargetRefDefPairs(pair);
  PossiblePartners partners(*this, all);
  Relationships open = CompleteForSymmetry(*this, partners, pair).value_or(Relationships());
  const Relationships copies = cache_->GetFoundRelationships(pair, kIdentical);
  // The pair must belong to exactly one class of identical entities, which is where the walk
  // starts.
  if (copies.size() != 1) return nullptr;

  Relationships chain;
  // Symmetries and classes share this set. The starting class is in it from the outset, so a
  // member that leads back there is not expanded.
  std::set<const FoundRelationship*> visited{copies.front()};
  // Completions below append to the list, which may move its storage, so it is walked by index.
  for (std::size_t i = 0; i < open.size(); ++i) {
    FoundRelationship* const symmetry = open[i];
    // A symmetry with a side without topology is marked as visited but neither kept nor followed.
    if (symmetry->IsSelfSymmetry() || !visited.insert(symmetry).second || IsSideWithoutTopology(*symmetry)) continue;
    chain.push_back(symmetry);
    for (const FoundRelationshipMember& member : symmetry->GetMembers()) {
      const FoundRelationship* const next = GetClassOfCopies(member);
      if (!next || !visited.insert(next).second) continue;
      for (const RefDefPair& copy : next->GetMemberRefDefPairs()) {
        const std::optional<Relationships> found = CompleteForSymmetry(*this, partners, copy);
        if (found) open.insert(open.end(), found->begin(), found->end());
      }
    }
  }
  // Nothing is stored in this case, so the next call searches again.
  if (chain.empty()) return nullptr;
  cache_->AddSymmetryChain(std::make_unique<SymmetryChain>(chain));
  // The record was taken by reference before the search, and the chain just added is read back
  // through it.
  return record.GetSymmetryChain();
}

// Such as a symmetry of planes that belong to no face.
bool GeometricFinder::IsSideWithoutTopology(const FoundRelationship& symmetry) const {
  const auto pairs = symmetry.GetPairsThatSatisfyRelationship();
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto hasTopology = [&](auto side) {
    return std::ranges::any_of(pairs,
                               [&](const auto& pair) { return kernel.EntityIsFaceEdgeOrVertex((pair.*side).entity); });
  };
  using Pair = std::pair<RefDefPair, RefDefPair>;
  // One face, edge or vertex on each side is enough. A symmetry without any satisfying pairs
  // counts as lacking topology.
  return !hasTopology(&Pair::first) || !hasTopology(&Pair::second);
}

GeometricFinder::SymmetricGroups GeometricFinder::FindConnectedSymmetricGroups(const Pairs& seeds) {
  if (!desiredTypes_[kSymmetric] || seeds.empty()) return {};
  Pairs targets = CollectTargetRefDefPairsOfSeeds(seeds);
  return targets.empty() ? SymmetricGroups() : ConnectedGroups(*this, seeds, std::move(targets)).Run();
}

// Those of the first seed that has any but itself, as far as their geometry is of a kind with the seeds.
GeometricFinder::Pairs GeometricFinder::CollectTargetRefDefPairsOfSeeds(const Pairs& seeds) {
  Pairs targets;
  for (const RefDefPair& seed : seeds) {
    targets = CollectTargetRefDefPairs(seed);
    // A seed whose targets number one or none is passed over. If all are like that, the targets of
    // the last seed remain.
    if (targets.size() > 1) break;
  }
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::set<EntityClass> classes;
  for (const RefDefPair& seed : seeds) classes.insert(kernel.EntityGetGeometryClass(seed.entity));
  std::erase_if(targets, [&](const RefDefPair& target) {
    return !classes.contains(kernel.EntityGetGeometryClass(target.entity));
  });
  const PairSet known(seeds.begin(), seeds.end());
  // Targets that are all seeds offer no image outside the start, so an empty list tells the caller
  // to skip the search.
  const bool areAllSeeds =
      targets.size() <= seeds.size() &&
      std::ranges::all_of(targets, [&known](const RefDefPair& target) { return known.contains(target); });
  return areAllSeeds ? Pairs() : targets;
}

}  // namespace VOVERAD019
