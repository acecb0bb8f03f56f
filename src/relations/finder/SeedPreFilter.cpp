/*
 * Settles seeds ahead of the full search when nothing outside the given sets can relate to them.
 * PreFilterSeeds collects the outside pairs and, if there are none, completes both sets at once.
 * Otherwise it groups the selection by identical geometry, looks in each group for a member with a
 * blocking relationship to the outside, and completes the groups that have none. To complete a
 * seed here is to enter its types as done in its record and, where they are needed, to make its
 * classes of one member.
 */
#include "relations/finder/SeedPreFilter.h"

#include <algorithm>

#include "diagnostics/StageTimer.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/finder/CoplaxisFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/NearbyPairs.h"
#include "relations/finder/PossiblePartners.h"
#include "relations/finder/RelationQuery.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/RelationshipTypeSelector.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/finder/SymmetryFinder.h"
#include "relations/finder/TangentAtEdgeFinder.h"

namespace VOVERAD019 {
namespace {

using Pairs = GeometricFinder::Pairs;
using PairSet = GeometricFinder::PairSet;
using Type = QOR::GeometricFindRelationshipType;

// Classes of one member, each made of the finer one.
class OwnClasses {
 public:
  // Keeps references to both, so it must not outlive the seed.
  OwnClasses(GeometricFinder& finder, const RefDefPair& seed) : finder_(finder), seed_(seed) {}

  // The order matters, as each step looks up what an earlier one made. For a line, the identical
  // class holds the seed, the same axis class holds the identical one, and the same direction
  // class holds the same axis one. Where the finer class does not exist, no coarser one is made
  // from it.
  void Make(const FindRelationshipTypes& types) {
    if (types[kIdentical]) MakeOf({seed_}, kIdentical);
    for (const Type type : {kSamePlane, kSameAxis, QOR::GeometricFindRelationshipTypeSameCentre,
                            QOR::GeometricFindRelationshipTypeSameShape}) {
      if (types[type]) MakeOf(GetOnly({kIdentical}), type);
    }
    if (types[kSameDirection]) MakeOf(GetOnly({kSameAxis, kSamePlane}), kSameDirection);
  }

 private:
  void MakeOf(const GeometricFinder::Members& members, Type type) {
    if (!members.empty()) finder_.CreateFoundRelationships(members, type);
  }

  // Those of the types that the seed has exactly one of.
  GeometricFinder::Members GetOnly(std::initializer_list<Type> types) const {
    GeometricFinder::Members members;
    for (const Type type : types) {
      const GeometricFinder::Relationships found = finder_.GetRelationshipsOfType(seed_, type);
      // With none there is nothing to build on, and with several no single one to choose.
      if (found.size() == 1) members.emplace_back(found.front(), nullptr);
    }
    return members;
  }

  GeometricFinder& finder_;
  const RefDefPair& seed_;
};

}  // namespace

// One member with relationships of its own leaves all that are identical to it to the full search.
void SeedPreFilter::PreFilterSeeds(const PairSet& selection, const PairSet& others) {
  const Pairs external = CollectExternalRefDefPairs(selection, others);
  // Nothing outside is left to relate to, so the others are completed along with the selection.
  // Further down only members of the selection are.
  if (external.empty()) {
    for (const PairSet* const seeds : {&selection, &others}) {
      for (const RefDefPair& seed : *seeds) PreFilterCompleteSeed(seed);
    }
    return;
  }
  const PairSet externalSet(external.begin(), external.end());
  PossiblePartners partners(finder_, external);
  // Completing waits until all groups are judged, because it enters completed types in the records
  // that the selector reads.
  PairSet settled;
  for (const Pairs& group : SplitSelectionIntoIdenticalClassGroups(selection)) {
    const bool isBlocked = std::ranges::any_of(group, [&](const RefDefPair& member) {
      return HasBlockingExternalRelationship(member, partners, externalSet);
    });
    if (!isBlocked) settled.insert(group.begin(), group.end());
  }
  for (const RefDefPair& seed : settled) PreFilterCompleteSeed(seed);
}

// All members lie in one space, so that the first with any candidates tells for all.
Pairs SeedPreFilter::CollectExternalRefDefPairs(const PairSet& selection, const PairSet& others) {
  for (const RefDefPair& member : selection) {
    const Pairs targets = finder_.CollectTargetRefDefPairs(member);
    PairSet candidates(targets.begin(), targets.end());
    // A member may be among its own targets, which says nothing about the outside, so it is taken
    // out before the test for empty.
    candidates.erase(member);
    if (candidates.empty()) continue;
    // An empty rest is an answer here and does not lead on to the next member. Candidates A, B, X
    // with A and B selected leave X.
    std::erase_if(candidates,
                  [&](const RefDefPair& pair) { return selection.contains(pair) || others.contains(pair); });
    return {candidates.begin(), candidates.end()};
  }
  return {};
}

// The first pair without a group opens one and takes in the near pairs that are identical to it.
// If A and C are identical, A, B, C give the groups A, C and B. Ignored seeds are in no group, and
// if identity is not desired, each pair is a group of its own.
std::vector<Pairs> SeedPreFilter::SplitSelectionIntoIdenticalClassGroups(const PairSet& selection) {
  const StageTimer timer(BaseOf(finder_.GetInteraction())->GetInfoCollector(),
                         InfoCollectorType::SplitSelectionIntoICGroups);
  Pairs pairs;
  std::ranges::copy_if(selection, std::back_inserter(pairs),
                       [this](const RefDefPair& pair) { return !finder_.IgnoreSeed(pair); });
  // GetNear is asked by index, so pairs must keep its order from here on.
  const NearbyPairs nearby(finder_.GetFoundData(), pairs, kIdentical);
  const bool looksForIdentical = finder_.GetDesiredRelationshipTypes()[kIdentical];
  std::vector<Pairs> groups;
  PairSet grouped;
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    const RefDefPair& first = pairs[i];
    if (!grouped.insert(first).second) continue;
    Pairs& group = groups.emplace_back(Pairs{first});
    if (!looksForIdentical) continue;
    for (const RefDefPair& other : nearby.GetNear(static_cast<int>(i))) {
      if (grouped.contains(other) || !AreInIdenticalClass(first, other)) continue;
      grouped.insert(other);
      group.push_back(other);
    }
  }
  return groups;
}

bool SeedPreFilter::AreInIdenticalClass(const RefDefPair& a, const RefDefPair& b) const {
  const GeometryData& first = finder_.GetFoundData().GetOrCreateFoundRelationshipData(a).GetGeometryData();
  const GeometryData& second = finder_.GetFoundData().GetOrCreateFoundRelationshipData(b).GetGeometryData();
  // Tests the range of the type before IsFindEnabled is asked about it. Only then is the geometry
  // compared.
  return first.GetType() < QOR::GeometricFindGeometryTypeMax && finder_.IsFindEnabled(first.GetType(), kIdentical) &&
         CompareGeometryData(first, second).isIdentical;
}

// Stops at the first relationship that blocks. Tangency at edges is left out of the loop and
// looked at last, as its partners come from a finder of their own.
bool SeedPreFilter::HasBlockingExternalRelationship(const RefDefPair& member, PossiblePartners& external,
                                                    const PairSet& externalSet) {
  GeometricFinder::RelationshipTypeSelector selector(finder_, Types().set());
  if (!selector.SetSeed(member)) return false;
  // With the member as its own target the selector gives the types of the seed itself. They are
  // read now because the loop overwrites them with each target.
  selector.SetTarget(member);
  const bool isTangentAtEdgeWanted = selector.GetPairTypes()[kTangentAtEdge];

  const FoundRelationshipData& from = selector.GetSeedRecord();
  for (const RefDefPair& target : external.Get(member, Types(selector.GetTargetTypes()).reset(kTangentAtEdge))) {
    if (target == member || !selector.SetTarget(target)) continue;
    const Types types = Types(selector.GetPairTypes()).reset(kTangentAtEdge);
    if (types.none()) continue;
    const FoundRelationshipData& to = selector.GetTargetRecord();
    if (types[QOR::GeometricFindRelationshipTypeCoplaxis]) {
      // These finders hold the pair they work on, so both have to be set up before the matching
      // below.
      finder_.GetCoplaxisFinder().SetupFrom(member, &from);
      finder_.GetCoplaxisFinder().SetupTo(target, &to);
    }
    if (types[QOR::GeometricFindRelationshipTypeSymmetric]) {
      finder_.GetSymmetryFinder().SetupFromAndToGeometries(member, &from, target, &to);
    }
    const GeometricFinder::Matches matches =
        finder_.FindBestMatchingRelationshipsBetween(from.GetGeometryData(), to.GetGeometryData(), types);
    // A match that forms a class blocks at once, while the others depend on their details.
    if (matches.classes.any()) return true;
    for (const FoundRelationshipAuxInfo& info : matches.others) {
      if (IsBlocking(info, from.GetGeometryData(), to.GetGeometryData())) return true;
    }
  }
  if (!isTangentAtEdgeWanted) return false;
  RelationshipFinder* const relationships = finder_.GetRelationshipFinder();
  return std::ranges::any_of(
      finder_.GetTangentAtEdgeFinder().GetTangentAtEdgeRefDefPairs(member), [&](const RefDefPair& partner) {
        // A partner among the seeds does not block, and neither does one that is a pure blend.
        return externalSet.contains(partner) && !(relationships && relationships->IsEntityPureBlend(partner.entity));
      });
}

// A geometry that only matches by its extension does not count for what needs the entities themselves.
bool SeedPreFilter::IsBlocking(const FoundRelationshipAuxInfo& info, const GeometryData& from, const GeometryData& to) {
  // A type without a case of its own blocks as soon as it matches.
  switch (info.type) {
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      return info.index >= 0;
    case QOR::GeometricFindRelationshipTypeSymmetric:
      return info.flag || !info.refDefPairSet.empty();
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
      return !info.refDefPairSet.empty();
    case QOR::GeometricFindRelationshipTypeTangent: {
      // Entities that touch settle it. Without them tangency counts only if there is neither a
      // profile nor a 3D sketch, the contact is valid and the query says yes. The query comes
      // last, after the test that there is one.
      if (!info.refDefPairSet.empty()) return true;
      const InteractionBase& interaction = *BaseOf(finder_.GetInteraction());
      return interaction.GetProfiles().empty() && interaction.GetThreeDSketches().empty() &&
             finder_.IsTangentContactValid(from, to) && finder_.GetRelationQuery() &&
             finder_.GetRelationQuery()->DoTangentIsSatisfiedQuery(from, to) == true;
    }
    default:
      return true;
  }
}

void SeedPreFilter::PreFilterCompleteSeed(const RefDefPair& seed) {
  const StageTimer timer(BaseOf(finder_.GetInteraction())->GetInfoCollector(),
                         InfoCollectorType::PreFilterCompleteSeed);
  if (finder_.IgnoreSeed(seed)) return;
  const Types types = finder_.DetermineFindRelationshipTypesFromSeed(seed);
  GeometricFinder::RelationshipTypeSelector selector(finder_, types);
  // Has to run before the types are entered as completed: the selector leaves out completed types,
  // so afterwards no classes would be made.
  selector.SetSeed(seed);
  selector.SetTarget(seed);
  finder_.GetFoundData().GetOrCreateFoundRelationshipData(seed).AddCompletedRelationshipTypes(types);
  // Classes of one member are made only if there are instances or the seed's reference is in a
  // class already. Otherwise the entry in the record is enough.
  if (!BaseOf(finder_.GetInteraction())->GetInstances().empty() || IsUsedByClass(seed)) {
    OwnClasses(finder_, seed).Make(selector.GetPairTypes());
  }
}

// A seed without a reference belongs to no class. One class, at index 0, is enough for a yes.
bool SeedPreFilter::IsUsedByClass(const RefDefPair& seed) const {
  const Reference* const reference = BaseOf(finder_.GetInteraction())->FindInReferenceMap(seed, false);
  return reference && reference->GetEquivalenceClass(0);
}

}  // namespace VOVERAD019
