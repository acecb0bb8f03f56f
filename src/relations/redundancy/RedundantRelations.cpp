// What relations tie, those that hold and those that the staged edit changes, and what the find has found so far.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureOptions.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/finder/SymmetryFinder.h"
#include "relations/redundancy/RedundantConditionFinder.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

using Pairs = RedundantConditionFinder::Pairs;
using Subsets = RedundantConditionFinder::Subsets;
using Found = RedundantConditionFinder::Found;
using Type = RedundantConditionType;

// Angles become perpendicular conditions and distances become offset ones. A relation that is
// neither gets no ends from CollectRelationEndRefDefPairs.
bool IsAngle(const Relation& relation) {
  return relation.GetRelationType() == QOR::RelationTypeAngle ||
         relation.GetRelationType() == QOR::RelationTypePlanarAngle;
}

bool IsDistance(const Relation& relation) {
  return relation.GetRelationType() == QOR::RelationTypeDistance ||
         relation.GetRelationType() == QOR::RelationTypeDirectedDistance;
}

// The side of a relationship between two that holds the entity; kNone when neither can be told.
int FindSideOfPair(GeometricFinder& finder, const RefDefPair& pair, const FoundRelationship& relationship) {
  // The pair is matched through its first identical relationship, not by searching the sides for
  // it. Side 1 is tried first, so it wins if both sides hold that relationship. Callers must have
  // checked that there are two members.
  const auto identical = finder.GetFoundData().GetFoundRelationships(pair, kIdentical);
  for (const int side : {1, 0}) {
    const FoundRelationship* const member = relationship.GetMembers()[side].GetMemberRelationship();
    if (!identical.empty() && member == identical.front()) return side;
  }
  return RedundantCondition::kNone;
}

// Searches the listed pairs themselves, for when FindSideOfPair cannot tell. Side 0 wins if both
// hold the pair, and both sides must exist.
int FindSideWithPair(const RefDefPair& pair, const Subsets& sides) {
  for (const int side : {0, 1}) {
    if (std::ranges::find(sides[side], pair) != sides[side].end()) return side;
  }
  return RedundantCondition::kNone;
}

// Keeps the order of first arrival, which CollectRelationEndRefDefPairs relies on to put moving
// supports ahead of fixed ones.
void AddOnce(Pairs& pairs, const RefDefPair& pair) {
  if (std::ranges::find(pairs, pair) == pairs.end()) pairs.push_back(pair);
}

}  // namespace

// Fixed entities.

// All that is fixed is one condition. Who asks later finds itself in it, or joins it.
void RedundantConditionFinder::FindRedundantConditionsOfFixedEntities(const RefDefPair& pair, Type type, Found& found) {
  // The shared condition can still grow with later calls, so no answer given here is the last
  // word.
  found.isFinal = false;
  const bool isAxis = type == Type::FixedAxis;
  // A reference to the member pointer, so that the assignment further down is remembered for the
  // next call. Axis and full fixing are kept as two separate conditions.
  RedundantCondition*& shared = isAxis ? fixedAxis_ : fixed_;
  if (shared && shared->IsRefDefPairInRedundantCondition(pair)) return;
  const Pairs members = GetFixedRefDefPairs(pair, isAxis ? QOR::RelationSubtypeAxis : QOR::RelationSubtypeBoundary);
  if (members.empty()) return;
  if (shared) {
    for (const RefDefPair& member : members) {
      // A new condition is handed over through found, but one that grows is already out there.
      // Each member that is really new must therefore be registered with the manager here, or a
      // lookup by that member would miss the condition.
      if (shared->AddSingleRefDefPairSubsets({member})) {
        manager_.AddRedundantConditionForRefDefPair(member, *shared);
      }
    }
    return;
  }
  found.made.push_back(std::make_unique<RedundantCondition>(type, members));
  // The pointer does not own the condition; found.made does, until its content is taken over. The
  // condition has to stay alive as long as this finder may be asked again.
  shared = found.made.back().get();
  // A fixed axis settles only relationships about axis, direction and plane, whereas a fully fixed
  // entity settles every type.
  if (isAxis) {
    for (const auto relationship :
         {QOR::GeometricFindRelationshipTypeSameAxis, QOR::GeometricFindRelationshipTypeSameDirection,
          QOR::GeometricFindRelationshipTypePerpendicular, QOR::GeometricFindRelationshipTypeCoplaxis}) {
      shared->SetValidForType(relationship);
    }
  } else {
    shared->SetValidForAllTypes();
  }
}

// All that is fixed with the pair; none when it is not.
Pairs RedundantConditionFinder::GetFixedRefDefPairs(const RefDefPair& pair, QOR::RelationSubtype subtype) {
  const bool isAxis = subtype == QOR::RelationSubtypeAxis;
  if (BaseOf(interaction_).GetConfigureOptions()->GetConfigureAlgorithm() != QOR::ConfigureAlgorithm1) {
    return GetFixedRefDefPairsFromRelations(pair, subtype);
  }
  // A running configure has the sole say: an empty list from it means that the pair is not fixed,
  // and the relations are not consulted.
  if (ConfigureManagerBase* const manager = GetConfigureManager()) {
    Pairs fixed;
    if (isAxis && manager->IsRefDefPairAxisFixed(pair)) manager->GetFixedAxisRefDefPairs(fixed);
    if (!isAxis && manager->IsRefDefPairFixed(pair)) manager->GetFixedRefDefPairs(fixed);
    return fixed;
  }
  // What the last configure held counts as long as its edit lasts.
  if (const UpdateManager* const updates = BaseOf(interaction_).GetUpdateManager()) {
    const auto& fixed = isAxis ? updates->GetFixedRefDefPairs() : updates->GetFixedBoundaryRefDefPairs();
    // There are three outcomes: a pair held as fixed brings the whole set, one that was processed
    // and found not fixed brings nothing, and one unknown to both falls through to the relations.
    if (fixed.contains(pair)) return {fixed.begin(), fixed.end()};
    if (updates->GetNotFixedReferencesProcessedByConfigureManager().contains(pair)) return {};
  }
  return GetFixedRefDefPairsFromRelations(pair, subtype);
}

Pairs RedundantConditionFinder::GetFixedRefDefPairsFromRelations(const RefDefPair& pair, QOR::RelationSubtype subtype) {
  const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(pair, false);
  if (!reference) return {};
  const FoundDataManager& data = BaseOf(interaction_).GetFoundDataManager();
  Pairs fixed;
  for (const Relation* const relation : reference->CollectRelationsOfType(QOR::RelationTypeFixed)) {
    // A relaxed membership of the pair itself rules out the whole relation, while a relaxed
    // membership of another member leaves out only that member. With a, b and c fixed together and
    // c relaxed, asking for a gives a and b, and asking for c gives nothing.
    if (relation->GetRelationSubtype(reference) != subtype || data.IsMembershipRelaxed(reference, relation)) continue;
    for (const ReferenceBase* const member : relation->GetReferences()) {
      if (!data.IsMembershipRelaxed(member, relation)) fixed.push_back(member->GetRefDefPair());
    }
  }
  return fixed;
}

// Relationships found so far.

void RedundantConditionFinder::FindRedundantConditionsOfOffsetRelationships(const RefDefPair& pair, Found& found) {
  if (!finder_.GetDesiredRelationshipTypes()[kOffset]) return;
  const auto offsets = finder_.CompleteSeedForRelationshipType(pair, nullptr, kOffset);
  for (const FoundRelationship* const offset : offsets.value_or(GeometricFinder::Relationships())) {
    // A condition is made of two sides here, and FindSideOfPair reads members 0 and 1 unchecked.
    if (offset->GetMemberCount() != 2) continue;
    const Subsets sides{offset->GetMembers()[0].GetRefDefPairs(), offset->GetMembers()[1].GetRefDefPairs()};
    // Side 0 is preferred when the side of the pair cannot be told.
    const int preferred = std::max(0, FindSideOfPair(finder_, pair, *offset));
    // The condition is itself read from an offset relationship, so it must not serve to explain
    // offsets.
    found.Add(Type::OffsetRelationship, sides, preferred).SetUnvalidForType(kOffset);
  }
}

// There are none but about declared planes. An analysed structure tells of its symmetries by itself.
void RedundantConditionFinder::FindRedundantConditionsOfSymmetricRelationships(const RefDefPair& pair, Found& found) {
  if (!finder_.GetDesiredRelationshipTypes()[kSymmetric] || !finder_.GetSymmetryFinder().HasSymmetryPlanes()) return;
  if (manager_.GetFirstRedundantConditionOfTypeForRefDefPair(pair, Type::StructureObject)) {
    // The structure answers for the pair now, but the question is left open for a later call.
    found.isFinal = false;
    return;
  }
  const RelationshipFinder& relationships = *finder_.GetRelationshipFinder();
  const QOR::GeometricFindGeometryType geometry =
      finder_.GetFoundData().GetOrCreateFoundRelationshipData(pair).GetGeometryData().GetType();
  // The range test comes first because the find level is looked up by geometry type. At level one
  // a pair that is not a seed is completed only against the seeds.
  const bool onlyWithSeeds =
      geometry < QOR::GeometricFindGeometryTypeMax && !relationships.IsRefDefPairSeed(pair) &&
      finder_.GetGeometricFindOptions()->GetFindLevel(kSymmetric, geometry) == QOR::GeometricFindLevelOne;
  const Pairs seeds = onlyWithSeeds ? relationships.GetOperationSeedData() : Pairs();
  const auto symmetries = finder_.CompleteSeedForRelationshipType(pair, onlyWithSeeds ? &seeds : nullptr, kSymmetric);
  for (const FoundRelationship* const symmetry : symmetries.value_or(GeometricFinder::Relationships())) {
    if (symmetry->IsSelfSymmetry() || symmetry->GetSymmetryChain() || symmetry->GetMemberCount() != 2) continue;
    int preferred = FindSideOfPair(finder_, pair, *symmetry);
    // Tested before the sides are collected, to save that work for a known side. An untold side is
    // not in the set, because entries are made only after the fallback below.
    if (reportedSymmetries_.contains({symmetry, preferred})) continue;
    const Subsets sides{symmetry->GetMembers()[0].GetRefDefPairs(), symmetry->GetMembers()[1].GetRefDefPairs()};
    if (preferred == RedundantCondition::kNone) preferred = std::max(0, FindSideWithPair(pair, sides));
    // The key includes the side, so one symmetry can be reported twice, once in favour of each
    // side. Two pairs on side 1 give one condition; a further pair on side 0 gives a second one
    // that prefers side 0.
    if (!reportedSymmetries_.emplace(symmetry, preferred).second) continue;
    found.Add(Type::SymmetricRelationship, sides, preferred).SetUnvalidForType(kSymmetric);
  }
}

// Relations that the staged edit changes.

void RedundantConditionFinder::FindRedundantConditionsOfRelationsToChange(Found& found) {
  // The result does not depend on a pair, so the first call reports all the relations and later
  // calls add nothing.
  if (areRelationsToChangeDone_) return;
  areRelationsToChangeDone_ = true;
  std::vector<Relation*> offsets;
  for (Relation* const relation : BaseOf(interaction_).GetOperationsManager()->GetRelationsToChange()) {
    if (relation->GetNumReferences() < 2) continue;
    // Plain offsets wait until all are known, since they matter only in combination. A loop offset
    // goes on, but has no ends as it is neither an angle nor a distance, and is dropped below.
    if (relation->GetRelationType() == QOR::RelationTypeOffset && !relation->IsLoopOffsetRelation()) {
      offsets.push_back(relation);
    }
    const Subsets ends = CollectRelationEndRefDefPairs(*relation);
    // An end with nothing to tie is left out of the list, so any size but two means that one side
    // is missing.
    if (ends.size() != 2) continue;
    found.made.push_back(std::make_unique<RedundantCondition>(
        Type::RelationToChange, IsAngle(*relation) ? QOR::GeometricFindRelationshipTypePerpendicular : kOffset, ends));
    if (IsDistance(*relation)) found.made.back()->SetFromDistanceRelation();
  }
  FindOffsetsThatShareReference(offsets, found);
}

// Their other ends are offsets of each other.
void RedundantConditionFinder::FindOffsetsThatShareReference(const std::vector<Relation*>& relations, Found& found) {
  std::map<ReferenceBase*, std::vector<Relation*>, TaggedEntityPtrLessThan> byReference;
  for (Relation* const relation : relations) {
    // Each relation is filed under both of its ends. Offsets a-b and b-c put two relations under b
    // and one each under a and c, so only b is treated below, and its far ends a and c form the
    // condition.
    for (const int end : {0, 1}) byReference[relation->GetReference(end)].push_back(relation);
  }
  for (const auto& [reference, sharing] : byReference) {
    if (sharing.size() < 2) continue;
    Subsets farEnds;
    for (const Relation* const relation : sharing) {
      const ReferenceBase* const far = relation->GetReference(relation->GetReference(0) == reference ? 1 : 0);
      EquivalenceClass* shared = nullptr;
      // The head of an equivalence class brings all references of its class, so the whole class is
      // tied; any other reference stands for itself.
      farEnds.push_back(far->IsEquivalenceClassHeadReference(&shared) ? shared->GetAllReferences()
                                                                      : Pairs{far->GetRefDefPair()});
    }
    found.made.push_back(std::make_unique<RedundantCondition>(Type::RelationToChange, kOffset, farEnds));
  }
}

// For each end what moves with it.
Subsets RedundantConditionFinder::CollectRelationEndRefDefPairs(const Relation& relation) {
  Subsets ends;
  if (!IsAngle(relation) && !IsDistance(relation)) return ends;
  for (const int i : {0, 1}) {
    const ReferenceBase& reference = *relation.GetReference(i);
    if (!reference.IsFEVGReference()) continue;
    Pairs end;
    if (const Relation::EndData* const data = relation.GetEndData(&reference)) {
      // Two passes put the moving supports before the fixed ones. Supports with any other
      // behaviour are left out.
      for (const auto behaviour : {QOR::RelationEndBehaviourTypeMoving, QOR::RelationEndBehaviourTypeFixed}) {
        for (const auto& [support, supportBehaviour] : data->supports) {
          if (supportBehaviour == behaviour) AddOnce(end, support->GetRefDefPair());
        }
      }
    }
    for (const RefDefPair& pair : GetProfileEntitiesAtEnd(reference)) AddOnce(end, pair);
    if (!end.empty()) ends.push_back(std::move(end));
  }
  return ends;
}

// A point stands for the curves that it lies on.
Pairs RedundantConditionFinder::GetProfileEntitiesAtEnd(const ReferenceBase& end) {
  if (!BaseOf(interaction_).IsProfileEntity(end.GetEntityTag())) return {};
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  const EntityClass entityClass = kernel.EntityGetClass(end.GetEntityTag());
  // A curve or other entity with extent stands for itself; only points and vertices go on to be
  // replaced.
  if (entityClass != EntityClass::Point && entityClass != EntityClass::Vertex) return {end.GetRefDefPair()};
  Pairs pairs;
  for (const Relation* const coincident : end.CollectRelationsOfType(QOR::RelationTypeCoincident)) {
    if (coincident->GetNumReferences() < 2) continue;
    const ReferenceBase* const far = coincident->GetReference(coincident->GetReference(0) == &end ? 1 : 0);
    // The point has to lie on the boundary of the other entity. Other kinds of coincidence, such
    // as with an axis, do not count.
    if (far->IsFEVGReference() && coincident->GetRelationSubtype(far) == QOR::RelationSubtypeBoundary) {
      pairs.push_back(far->GetRefDefPair());
    }
  }
  // A vertex also has edges of its own, which need no relation to be found. A point without
  // coincident relations yields an empty list.
  if (entityClass == EntityClass::Vertex) {
    for (const int edge : kernel.VertexGetOrientedEdges(end.GetEntityTag())) pairs.push_back({edge, nullptr});
  }
  return pairs;
}

}  // namespace VOVERAD019
