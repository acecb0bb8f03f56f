// Edges of wires that are in a class, and those that offsets tie to them.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/ProfileTippingConditions.h"
#include "configure/algorithm2/TippingRules.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

using OffsetPlace = TippingCondition::OffsetPlace;

ProfileTippingConditions::Conditions ProfileTippingConditions::CollectForEdgeClass(const RefDefPair& seed,
                                                                                   const EquivalenceClass& identical) {
  ConditionsOfClass own = CollectFromIdenticalClass(seed, identical);
  for (const RefDefPair& partner : GetOffsetPartners(seed, identical)) {
    const EquivalenceClass* const members = manager_.Relations().RefDefPairGetUsingIdenticalClass(partner);
    if (!members || !tipping_.ShouldGenerateTippingRuleFromSeed(partner)) continue;
    ConditionsOfClass other = CollectFromIdenticalClass(partner, *members);
    for (TippingCondition& condition : other.conditions) condition.seed = seed;
    const auto [hasOtherInner, hasOwnInner] =
        TippingRules::SetOffsetBlendTypesOfConcentricBlends(other.conditions, own.conditions);
    other.hasInnerOffset = other.hasInnerOffset || hasOtherInner;
    own.hasInnerOffset = own.hasInnerOffset || hasOwnInner;
    const auto isHeld = [this](const TippingCondition& condition) {
      return tipping_.IsSupportHeldBySelection(condition);
    };
    if (std::ranges::any_of(own.conditions, isHeld) == std::ranges::any_of(other.conditions, isHeld)) continue;
    MergePartner(own, std::move(other));
    tipping_.AddProcessedClass(partner);
  }
  return own.conditions;
}

// The side that the edit holds decides. Of two blends or chamfers at a corner it is the outer one.
void ProfileTippingConditions::MergePartner(ConditionsOfClass& own, ConditionsOfClass partner) {
  const auto isHeld = [this](const TippingCondition& condition) {
    return tipping_.IsSupportHeldBySelection(condition);
  };
  if (!own.hasInnerOffset && !partner.hasInnerOffset) {
    Conditions& free = std::ranges::any_of(own.conditions, isHeld) ? partner.conditions : own.conditions;
    for (TippingCondition& condition : free) condition.isToBeAttempted = false;
  }
  std::ranges::move(partner.conditions, std::back_inserter(own.conditions));
  if (!own.hasInnerOffset && !partner.hasInnerOffset) return;
  for (TippingCondition& condition : own.conditions) {
    const OffsetPlace places[] = {condition.offsetBlend, condition.offsetChamfer};
    const bool isInner = std::ranges::count(places, OffsetPlace::First) > 0;
    const bool isOuter = std::ranges::count(places, OffsetPlace::Second) > 0;
    if (isInner || (!isOuter && !isHeld(condition))) condition.isToBeAttempted = false;
  }
}

std::vector<RefDefPair> ProfileTippingConditions::GetOffsetPartners(const RefDefPair& seed,
                                                                    const EquivalenceClass& identical) {
  const Reference* const head = identical.GetHeadReference();
  const Reference* const own = FindReference(seed);
  std::vector<RefDefPair> partners;
  for (const Relation* const relation : manager_.Profiles().ProfileEntityGetIdenticalClassOffsetRelations(seed)) {
    if (!manager_.Profiles().MarkTippedOffset(*relation)) continue;
    const ReferenceBase* const first = relation->GetReference(0);
    partners.push_back(relation->GetReference(first == own || first == head ? 1 : 0)->GetRefDefPair());
  }
  return partners;
}

ProfileTippingConditions::ConditionsOfClass ProfileTippingConditions::CollectFromIdenticalClass(
    const RefDefPair& seed, const EquivalenceClass& identical) {
  ConditionsOfClass collected;
  const Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers(seed);
  Junctions junctions;
  TangentPivots pivots;
  Pairs references;
  bool isCircleOnLine = false;
  if (const Reference* const head = identical.GetHeadReference()) {
    junctions = BaseOf(interaction_).GetProfileModelUtils().ProfileEdgeGetKnownTJunctions(identical);
    for (const RefDefPair& member : members) {
      std::ranges::copy(GetJunctionsOf(junctions, member.entity), std::back_inserter(references));
    }
    pivots = CollectTangentPivots(head->GetRefDefPair(), true, members);
    for (Pairs& tangents : pivots.related) {
      collected.conditions.push_back(TippingCondition::AboutTangents(seed, tangents));
    }
    const auto isLine = [this](const Pairs& tangents) {
      return kernel_.EntityGetGeometryClass(tangents.front().entity) == EntityClass::Line;
    };
    isCircleOnLine = kernel_.EntityGetGeometryClass(head->GetEntityTag()) == EntityClass::Circle &&
                     (std::ranges::any_of(pivots.related, isLine) || std::ranges::any_of(pivots.found, isLine));
  }
  std::set<int> met = pivots.vertices;
  for (const RefDefPair& member : members) {
    if (kernel_.EntityIsEdge(member.entity)) {
      AddConditionsAtEnds(seed, member.entity, junctions, isCircleOnLine, met, collected);
    }
  }
  AddOnlyFoundPivot(seed, pivots, collected.conditions);
  for (TippingCondition& condition : collected.conditions) {
    if (condition.IsAboutTangents()) condition.referenceEntities = references;
  }
  return collected;
}

void ProfileTippingConditions::AddConditionsAtEnds(const RefDefPair& seed, int edge, const Junctions& junctions,
                                                   bool skipsOpenEnds, std::set<int>& met,
                                                   ConditionsOfClass& collected) {
  const std::vector<int> ends = kernel_.EdgeGetVertices(edge);
  if (ends.size() == 2 && ends[0] == ends[1]) return;
  ProfileModelUtils& utils = BaseOf(interaction_).GetProfileModelUtils();
  for (const int vertex : ends) {
    if (!vertex || met.contains(vertex)) continue;
    TippingCondition condition = TippingCondition::AboutNeighbour(seed, vertex);
    ExamineEdgesAt(vertex, edge, condition);
    if (condition.offsetChamfer == OffsetPlace::First) collected.hasInnerOffset = true;
    if (MovesWithItsEdges(vertex) || (skipsOpenEnds && utils.ProfileVertexIsOpenEnd(vertex))) continue;
    std::vector<int> there;
    if (utils.ProfileVertexIsAtYJunction(vertex, &there)) met.insert(there.begin(), there.end());
    condition.referenceEntities = GetJunctionsOf(junctions, edge);
    collected.conditions.push_back(std::move(condition));
  }
}

void ProfileTippingConditions::ExamineEdgesAt(int vertex, int edge, TippingCondition& condition) {
  for (const int other : kernel_.VertexGetOtherEdges(edge, vertex)) {
    if (BaseOf(interaction_).Model()->EntityIsBlend(other)) condition.blend = other;
    ChamferDataUnit::Chains chains;
    BaseOf(interaction_)
        .Model()
        ->EntityIdentifyChamfers({other}, QOR::ChamferIdentifyTypeDependent,
                                 BaseOf(interaction_).GetDefaultEntityIdentifyChamfersOptions(), nullptr, &chains,
                                 nullptr);
    condition.offsetChamfer =
        chains.empty() || chains.front().empty() ? OffsetPlace::None : chains.front().front().offsetConfiguration;
  }
}

bool ProfileTippingConditions::MovesWithItsEdges(int vertex) {
  std::vector<int> group = kernel_.VertexGetOrientedEdges(vertex);
  group.push_back(vertex);
  Expansion& expansion = manager_.GetExpansion();
  return expansion.GetRigidCollections().AreEntitiesInSameEntityCollection(group, nullptr) ||
         expansion.GetScalableCollections().AreEntitiesInSameEntityCollection(group, nullptr);
}

ProfileTippingConditions::Pairs ProfileTippingConditions::GetJunctionsOf(const Junctions& junctions, int edge) {
  Pairs pairs;
  if (const auto found = junctions.heads.find(edge); found != junctions.heads.end()) {
    for (const int head : found->second) pairs.push_back({head, nullptr});
  }
  return pairs;
}

}  // namespace VOVERAD019
