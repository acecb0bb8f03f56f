/*
 * Takes a seed from the choice of its types to finished relationships. CompleteSeed leaves out
 * what is already completed, has FindRelationshipsFromSeed compare the seed with each target for
 * all remaining types at once, and then processes the findings type by type.
 * CompleteSeedForRelationshipType does the same for a single type, and CompleteSeedAmong gives it
 * only nearby targets. They share the cache, where a completion mark set on one way shortens the
 * others. An empty optional stands for a failure, an empty list for nothing found.
 */
#include <algorithm>

#include "diagnostics/StageTimer.h"
#include "interaction/InteractionBase.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/CoplaxisFinder.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/NearbyPairs.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/RelationshipTypeSelector.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/finder/SymmetryFinder.h"

// The way of one seed: which types are still wanted, what stands in them with the seed, and relationships for it.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;

// What rests on other types comes after them.
constexpr struct {
  // CompleteSeed goes through these rows only, so a type without a row would never be processed
  // there.
  Type type;
  // Used for timing the step, not for choosing what it does.
  InfoCollectorType stage;
} kProcessingOrder[] = {
    {QOR::GeometricFindRelationshipTypeIdentical, InfoCollectorType::ProcessIdentical},
    {QOR::GeometricFindRelationshipTypeSameAxis, InfoCollectorType::ProcessSameAxis},
    {QOR::GeometricFindRelationshipTypeSamePlane, InfoCollectorType::ProcessSamePlane},
    {QOR::GeometricFindRelationshipTypeSameCentre, InfoCollectorType::ProcessSameCentre},
    {QOR::GeometricFindRelationshipTypeSameShape, InfoCollectorType::ProcessSameShape},
    {QOR::GeometricFindRelationshipTypeSameDirection, InfoCollectorType::ProcessSameDirection},
    {QOR::GeometricFindRelationshipTypeLiesOnPlane, InfoCollectorType::ProcessLiesOnPlane},
    {QOR::GeometricFindRelationshipTypeLiesOnAxis, InfoCollectorType::ProcessLiesOnAxis},
    {QOR::GeometricFindRelationshipTypeCoplaxis, InfoCollectorType::ProcessCoplaxis},
    {QOR::GeometricFindRelationshipTypeSameProjection, InfoCollectorType::ProcessSameProjection},
    {QOR::GeometricFindRelationshipTypeSymmetric, InfoCollectorType::ProcessSymmetric},
    {QOR::GeometricFindRelationshipTypeLiesOnCurve, InfoCollectorType::ProcessLiesOnCurve},
    {QOR::GeometricFindRelationshipTypeLiesOnEdge, InfoCollectorType::ProcessLiesOnEdge},
    {QOR::GeometricFindRelationshipTypePerpendicular, InfoCollectorType::ProcessPerpendicular},
    {QOR::GeometricFindRelationshipTypeTangent, InfoCollectorType::ProcessTangent},
    {QOR::GeometricFindRelationshipTypeTangentAtEdge, InfoCollectorType::ProcessTangentAtEdge},
    {QOR::GeometricFindRelationshipTypeOffset, InfoCollectorType::ProcessOffset},
};

// What must be found together with a type to make its relationships; none for a type that is made for seeds only.
FindRelationshipTypes GetTypesToFind(Type type) {
  FindRelationshipTypes types;
  // For identical itself both calls set the same type, which leaves one.
  types.set(QOR::GeometricFindRelationshipTypeIdentical).set(type);
  switch (type) {
    case QOR::GeometricFindRelationshipTypeSameDirection:
      return types.set(QOR::GeometricFindRelationshipTypeSamePlane).set(QOR::GeometricFindRelationshipTypeSameAxis);
    case QOR::GeometricFindRelationshipTypePerpendicular:
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
    case QOR::GeometricFindRelationshipTypeCoplaxis:
    case QOR::GeometricFindRelationshipTypeTangent:
    case QOR::GeometricFindRelationshipTypeSameProjection:
      // With an empty set CompleteSeedForRelationshipType returns an empty list without a search,
      // unless the pair was completed for the type before.
      return {};
    default:
      return types;
  }
}

void Merge(FoundRelationshipAuxInfo& info, const FoundRelationshipAuxInfo& other) {
  // The set and the maps keep the entry they already have when a key occurs twice, whereas the
  // satisfying pairs are appended with their repeats.
  info.refDefPairSet.insert(other.refDefPairSet.begin(), other.refDefPairSet.end());
  info.satisfyingPairs.insert(info.satisfyingPairs.end(), other.satisfyingPairs.begin(), other.satisfyingPairs.end());
  info.touchPositionMap.insert(other.touchPositionMap.begin(), other.touchPositionMap.end());
  info.parameterMap.insert(other.parameterMap.begin(), other.parameterMap.end());
}

void Add(GeometricFinder::Findings& findings, FoundRelationshipAuxInfo info, const RefDefPair& target) {
  const auto [first, last] = findings.others.equal_range(info.type);
  // Equal infos describe the same relationship, so their targets gather in one finding and are
  // later processed together. A different code or plane starts a finding of its own.
  const auto same = std::find_if(first, last, [&info](const auto& finding) { return finding.second.info == info; });
  if (same == last) {
    // Copied first, because the info is moved from in the same call that needs its type as the
    // key.
    const Type type = info.type;
    findings.others.emplace_hint(last, type, GeometricFinder::Finding{std::move(info), {target}});
  } else {
    Merge(same->second.info, info);
    same->second.targets.push_back(target);
  }
}

// The class of the target, when the seed lies on its plane or axis: each other member tells the same.
const FoundRelationship* GetCarrier(const FoundRelationshipAuxInfo& info, const FoundRelationshipData& target) {
  // From 2 on, the codes say that the plane belongs to the target, as in GetSides; for an axis it
  // is code 1. Without a complete class there is no carrier, and the target is then not skipped.
  if (info.type == QOR::GeometricFindRelationshipTypeLiesOnPlane && info.index >= 2) {
    return target.GetCompleteClass(kSamePlane);
  }
  if (info.type == QOR::GeometricFindRelationshipTypeLiesOnAxis && info.index == 1) {
    return target.GetCompleteClass(kSameAxis);
  }
  return nullptr;
}

FindRelationshipTypes GetTypesFound(const GeometricFinder::Findings& findings) {
  FindRelationshipTypes types;
  for (std::size_t type = 0; type < findings.classes.size(); ++type) types[type] = !findings.classes[type].empty();
  for (const auto& [type, finding] : findings.others) types.set(type);
  return types;
}

// Whether the search has met nothing but the seed itself.
bool IsAlone(const RefDefPair& seed, const GeometricFinder::Findings& findings) {
  const auto isItself = [&seed](const GeometricFinder::Pairs& targets) {
    return targets.size() == 1 && targets.front() == seed;
  };
  // A search without any class does not count as alone, nor does a seed seen through an instance.
  // For those, CompleteSeed processes each type in full.
  const bool isAny = std::ranges::any_of(findings.classes, [](const auto& pairs) { return !pairs.empty(); });
  return isAny && !seed.instance &&
         std::ranges::all_of(findings.classes, [&](const auto& pairs) { return pairs.empty() || isItself(pairs); }) &&
         std::ranges::all_of(findings.others, [&](const auto& entry) {
           // A finding such as lies on plane ends it as well, since it is no equivalence type.
           return FoundRelationship::IsECRelationshipType(entry.first) && isItself(entry.second.targets);
         });
}

// What lies in the plane of a flat face was found for all in that plane, with the first of them.
bool IsPlaneSearched(const GeometricFinderCache& cache, const FoundRelationshipData& seed,
                     const FindRelationshipTypes& types) {
  if (types[kIdentical] || types[kSamePlane]) return false;  // who is in it is not known yet
  // Only flat faces can rely on an earlier search in their plane; other geometry goes on to its
  // own.
  if (seed.GetGeometryData().GetType() != QOR::GeometricFindGeometryTypePlane) return false;
  return std::ranges::any_of(seed.GetFoundRelationships(kSamePlane), [&](const FoundRelationship* plane) {
    return std::ranges::any_of(plane->GetMembers(), [&](const FoundRelationshipMember& member) {
      return std::ranges::any_of(member.GetRefDefPairs(), [&](const RefDefPair& pair) {
        // One completed pair is enough, whichever member of the plane it comes from.
        return cache.IsRefDefPairCompletedForRelationshipType(pair, kLiesOnPlane);
      });
    });
  });
}

}  // namespace

FindRelationshipTypes GeometricFinder::DetermineFindRelationshipTypesFromSeed(const RefDefPair& seed) {
  if (IsRefDefPairCompleted(seed)) return {};
  FindRelationshipTypes types;
  types.set();
  // Starts from all types and takes away those that the finder skips for this seed.
  if (relationshipFinder_) types &= ~relationshipFinder_->GetSkippedRelationshipTypes(seed);

  constexpr Type kCoplaxis = QOR::GeometricFindRelationshipTypeCoplaxis;
  if (types[kCoplaxis] && options_ && !options_->GetFindConnectedCoplaxis()) {
    // Without the option for connected planes, one plane that is not redundant settles the seed. A
    // seed that has none yet passes, as the test holds for an empty list, and is still searched.
    types[kCoplaxis] = std::ranges::all_of(cache_->GetFoundRelationships(seed, kCoplaxis),
                                           [](const FoundRelationship* plane) { return plane->IsRedundant(); });
  }
  return types;
}

bool GeometricFinder::CompleteSeed(const RefDefPair& seed, LevelOne levelOne, const Pairs* targets) {
  // Has to come first, because the choice of types below reads the options.
  SetupFindOptions(levelOne);
  // Without an interaction there is nothing to complete, which counts as success.
  if (!interaction_) return true;
  InfoCollector& collector = BaseOf(interaction_)->GetInfoCollector();

  FindRelationshipTypes types;
  {
    // The inner block ends this timer before the next stage starts; the findings below are timed
    // in the same way.
    const StageTimer timer(collector, InfoCollectorType::DetermineFindRelationshipTypesFromSeed);
    types = DetermineFindRelationshipTypesFromSeed(seed) &
            ~cache_->GetOrCreateFoundRelationshipData(seed).GetCompletedRelationshipTypes();
  }
  if (types[kLiesOnPlane] && IsPlaneSearched(*cache_, cache_->GetOrCreateFoundRelationshipData(seed), types)) {
    // Marked and not just left out, so that later calls see it as done. If it was the last type
    // wanted, the seed ends here without a search.
    cache_->SetRefDefPairCompletedForRelationshipType(seed, kLiesOnPlane);
    types.reset(kLiesOnPlane);
  }
  if (types.none()) return true;

  Findings findings;
  {
    const StageTimer timer(collector, InfoCollectorType::FindRelationshipsFromSeed);
    findings = FindRelationshipsFromSeed(seed, targets, types);
  }
  const StageTimer timer(collector, InfoCollectorType::ProcessFoundData);
  // Both are taken before the processing, which can change the findings: coplaxis, for example,
  // adds targets to its planes.
  const bool isAlone = IsAlone(seed, findings);
  const FindRelationshipTypes found = GetTypesFound(findings);
  FoundRelationshipData& record = cache_->GetOrCreateFoundRelationshipData(seed);
  // Stops at the first failure; the types after it are then not processed and can be tried again
  // later.
  return std::ranges::all_of(kProcessingOrder, [&](const auto& step) {
    if (!types[step.type]) return true;
    // A seed that met nothing else has no equivalents to widen to, so a type without a finding
    // needs only a mark on its own record. Types that were found for the seed itself still go
    // through the processing.
    if (isAlone && !found[step.type]) {
      record.AddCompletedRelationshipTypes(FindRelationshipTypes().set(step.type));
      return true;
    }
    const StageTimer stepTimer(collector, step.stage);
    return FoundRelationship::IsECRelationshipType(step.type)
               ? ProcessEquivalenceTypeFoundData(seed, findings, step.type)
               : ProcessFoundData(seed, findings, step.type);
  });
}

GeometricFinder::Findings GeometricFinder::FindRelationshipsFromSeed(const RefDefPair& seed, const Pairs* targets,
                                                                     const FindRelationshipTypes& requested) {
  Findings findings;
  RelationshipTypeSelector selector(*this, requested);
  // A seed that the selector does not accept gives empty findings, not a failure.
  if (!selector.SetSeed(seed)) return findings;

  // Without a type to look for in others a seed still stands for itself.
  Pairs collected;
  if (selector.GetTargetTypes().none()) {
    // A given list is respected: if the seed is not in it, not even the seed is compared with
    // itself.
    if (!targets || std::ranges::find(*targets, seed) != targets->end()) collected = {seed};
    targets = &collected;
  } else if (!targets) {
    collected = CollectTargetRefDefPairs(seed, selector.GetTargetTypes());
    targets = &collected;
  }
  const FoundRelationshipData& from = selector.GetSeedRecord();
  const bool isPlaneTold = IsPlaneTold(from);
  // Keyed by class and code, as one plane can carry both the centre of the seed with code 2 and
  // its axis with code 3. It lives across all targets of this search.
  std::set<std::pair<const FoundRelationship*, int>> carriers;
  for (const RefDefPair& target : *targets) {
    if (!selector.SetTarget(target)) continue;
    const FoundRelationshipData& to = selector.GetTargetRecord();
    FindRelationshipTypes types = selector.GetPairTypes();
    // Not compared here: each target that is wanted for this type is listed as it is, and the
    // choice is left to the processing.
    if (target != seed && types[kTangentAtEdge]) {
      findings.classes[kTangentAtEdge].push_back(target);
      types.reset(kTangentAtEdge);
    }
    // Their faces tell it. Of what lies in the plane only a part is listed, which would make classes without the rest.
    if (types[kLiesOnPlane] && isPlaneTold && (!HasPlane(to.GetGeometryData()) || IsPlaneTold(to))) {
      types.reset(kLiesOnPlane);
    }
    if (types.none()) continue;
    if (target != seed && types[QOR::GeometricFindRelationshipTypeCoplaxis]) {
      // These finders hold one pair at a time, so they are set up anew for each target, before the
      // comparison. The seed against itself needs neither.
      coplaxisFinder_->SetupFrom(seed, &from);
      coplaxisFinder_->SetupTo(target, &to);
    }
    if (target != seed && types[QOR::GeometricFindRelationshipTypeSymmetric]) {
      symmetryFinder_->SetupFromAndToGeometries(seed, &from, target, &to);
    }
    Matches matches = FindBestMatchingRelationshipsBetween(from.GetGeometryData(), to.GetGeometryData(), types);
    for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
      // One target can join several classes, for example same axis and same direction.
      if (matches.classes[type]) findings.classes[type].push_back(target);
    }
    for (FoundRelationshipAuxInfo& info : matches.others) {
      const FoundRelationship* const carrier = GetCarrier(info, to);
      // Of 50 targets in one complete plane that carries the seed, only the first is added for
      // each code; the others come back when FindRelationshipsOfType completes the class of that
      // target.
      if (carrier && !carriers.emplace(carrier, info.index).second) continue;
      Add(findings, std::move(info), target);
    }
  }
  return findings;
}

std::optional<GeometricFinder::Relationships> GeometricFinder::CompleteSeedForRelationshipType(const RefDefPair& pair,
                                                                                               const Pairs* targets,
                                                                                               Type type) {
  // Symmetric has a second way to be done, without a mark: when no image of the pair is left to
  // search.
  const bool isCompleted = IsRefDefPairCompletedForRelationshipType(pair, type) ||
                           (type == QOR::GeometricFindRelationshipTypeSymmetric && AreAllImagesSearched(pair));
  if (!isCompleted) {
    const FindRelationshipTypes types = GetTypesToFind(type);
    if (types.none()) return Relationships();
    Findings findings = FindRelationshipsFromSeed(pair, targets, types);
    const bool isClass = FoundRelationship::IsECRelationshipType(type);
    // Another type needs the identical class first, as its processing speaks for all members of
    // that class. When the type is itself an equivalence, it is processed directly.
    if (!ProcessEquivalenceTypeFoundData(pair, findings,
                                         isClass ? type : QOR::GeometricFindRelationshipTypeIdentical)) {
      return std::nullopt;
    }
    if (!isClass && findings.Has(type) && !ProcessFoundData(pair, findings, type)) return std::nullopt;
  }
  return GetRelationshipsOfType(pair, type);
}

// Its class has been found as the image of another one, about each plane.
bool GeometricFinder::AreAllImagesSearched(const RefDefPair& pair) {
  // The identical class must be completed before an empty list of images means anything; until
  // then it could just be unknown.
  return IsRefDefPairCompletedForRelationshipType(pair, QOR::GeometricFindRelationshipTypeIdentical) &&
         symmetryFinder_->GetImages(pair).empty();
}

// For the type by which they are sorted.
std::optional<GeometricFinder::Relationships> GeometricFinder::CompleteSeedAmong(const NearbyPairs& pairs, int index) {
  const RefDefPair& pair = pairs.GetPairs()[index];
  const Type type = pairs.GetType();
  // Checked first, so that a completed pair does not cost a search for its neighbours.
  if (IsRefDefPairCompletedForRelationshipType(pair, type)) return GetRelationshipsOfType(pair, type);
  // A large class would be listed once for each of its members.
  const bool looksForOthers = FilterDesiredRelationshipTypes(GetTypesToFind(type)).any();
  if (!looksForOthers && type == QOR::GeometricFindRelationshipTypeIdentical) return CompleteAlone(pair);
  // When the options leave no type to look for, the pair is its own only target; otherwise just
  // those near it are compared, not the whole list.
  const Pairs targets = looksForOthers ? pairs.GetNear(index) : Pairs{pair};
  return CompleteSeedForRelationshipType(pair, &targets, type);
}

// Identical to nothing else, it makes a class by itself, unless its geometry makes none.
std::optional<GeometricFinder::Relationships> GeometricFinder::CompleteAlone(const RefDefPair& pair) {
  const FoundRelationshipData& record = cache_->GetOrCreateFoundRelationshipData(pair);
  const GeometryData& geometry = record.GetGeometryData();
  const bool makesClass =
      FilterRelationshipTypesForRefDefPair(FindRelationshipTypes().set(kIdentical), pair, &record).any() &&
      CompareGeometryData(geometry, geometry).isIdentical;
  if (!makesClass) {
    // Marked although no class was made, so the pair is not tried again and the list returned can
    // be empty.
    cache_->SetRefDefPairCompletedForRelationshipType(pair, kIdentical);
  } else if (!CreateEquivalenceRelationships({pair}, kIdentical)) {
    return std::nullopt;
  }
  return GetRelationshipsOfType(pair, kIdentical);
}

}  // namespace VOVERAD019
