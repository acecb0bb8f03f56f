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
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Merges the conditions of the class with those of its offset partners, all under one seed. A
// partner joins only if exactly one of the two sides is held by the selection.
ProfileTippingConditions::Conditions ProfileTippingConditions::CollectForEdgeClass(const RefDefPair& seed,
                                                                                   const EquivalenceClass& identical) {
  Conditions own = CollectFromIdenticalClass(seed, identical);
  for (const RefDefPair& partner : GetOffsetPartners(seed, identical)) {
    const EquivalenceClass* const members = manager_.Relations().RefDefPairGetUsingIdenticalClass(partner);
    if (!members || !tipping_.ShouldGenerateTippingRuleFromSeed(partner)) continue;
    Conditions other = CollectFromIdenticalClass(partner, *members);
    // The partner's conditions are rewritten to tip this seed before they are compared or merged.
    for (TippingCondition& condition : other) condition.seed = seed;
    const auto isHeld = [this](const TippingCondition& condition) {
      return tipping_.IsSupportHeldBySelection(condition);
    };
    // Worked out anew for each partner, since own grows. Once a held partner has been merged, own
    // counts as held, and a further held partner is left out.
    const bool isOwnHeld = std::ranges::any_of(own, isHeld);
    if (isOwnHeld == std::ranges::any_of(other, isHeld)) continue;
    // The side that is not held stays in the list but is not to be attempted, so the held one
    // decides.
    for (TippingCondition& condition : isOwnHeld ? other : own) condition.isToBeAttempted = false;
    std::ranges::move(other, std::back_inserter(own));
    // Reached only after a merge. A partner left out above is not reported as processed here.
    tipping_.AddProcessedClass(partner);
  }
  return own;
}

std::vector<RefDefPair> ProfileTippingConditions::GetOffsetPartners(const RefDefPair& seed,
                                                                    const EquivalenceClass& identical) {
  const Reference* const head = identical.GetHeadReference();
  const Reference* const own = FindReference(seed);
  std::vector<RefDefPair> partners;
  for (const Relation* const relation : manager_.Profiles().ProfileEntityGetIdenticalClassOffsetRelations(seed)) {
    // Asked before the partner is known, so a relation refused here gives no partner at all.
    if (!manager_.Profiles().MarkTippedOffset(*relation)) continue;
    const ReferenceBase* const first = relation->GetReference(0);
    // The relation may name the seed itself or the head of its class, in either place. With the
    // head at 0 the partner is at 1; with the partner at 0, neither comparison matches and 0 is
    // taken.
    partners.push_back(relation->GetReference(first == own || first == head ? 1 : 0)->GetRefDefPair());
  }
  return partners;
}

ProfileTippingConditions::Conditions ProfileTippingConditions::CollectFromIdenticalClass(
    const RefDefPair& seed, const EquivalenceClass& identical) {
  Conditions conditions;
  const Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers(seed);
  Junctions junctions;
  TangentPivots pivots;
  Pairs references;
  bool isCircleOnLine = false;
  // Without a head reference there are no junctions and no tangent pivots, and only the ends of
  // the members are left to give conditions.
  if (const Reference* const head = identical.GetHeadReference()) {
    junctions = BaseOf(interaction_).GetProfileModelUtils().ProfileEdgeGetKnownTJunctions(identical);
    for (const RefDefPair& member : members) {
      std::ranges::copy(GetJunctionsOf(junctions, member.entity), std::back_inserter(references));
    }
    pivots = CollectTangentPivots(head->GetRefDefPair(), true, members);
    for (Pairs& tangents : pivots.related) {
      // The groups are read again below, by isLine and AddOnlyFoundPivot, so they must stay intact
      // here.
      conditions.push_back(TippingCondition::AboutTangents(seed, tangents));
    }
    const auto isLine = [this](const Pairs& tangents) {
      // Only the first of a group is looked at, so a group must not be empty; its members are
      // identical to one another.
      return kernel_.EntityGetGeometryClass(tangents.front().entity) == EntityClass::Line;
    };
    isCircleOnLine = kernel_.EntityGetGeometryClass(head->GetEntityTag()) == EntityClass::Circle &&
                     (std::ranges::any_of(pivots.related, isLine) || std::ranges::any_of(pivots.found, isLine));
  }
  // Starts with the vertices where tangencies meet the class and is shared by all members, so an
  // end covered by one member's tangency is skipped on the others, too.
  std::set<int> met = pivots.vertices;
  for (const RefDefPair& member : members) {
    if (kernel_.EntityIsEdge(member.entity)) {
      AddConditionsAtEnds(seed, member.entity, junctions, isCircleOnLine, met, conditions);
    }
  }
  AddOnlyFoundPivot(seed, pivots, conditions);
  for (TippingCondition& condition : conditions) {
    // Set after the found pivot has been added, so that it gets them as well. Conditions at ends
    // keep the junctions of their own edge, set in AddConditionsAtEnds.
    if (condition.IsAboutTangents()) condition.referenceEntities = references;
  }
  return conditions;
}

void ProfileTippingConditions::AddConditionsAtEnds(const RefDefPair& seed, int edge, const Junctions& junctions,
                                                   bool skipsOpenEnds, std::set<int>& met, Conditions& conditions) {
  const std::vector<int> ends = kernel_.EdgeGetVertices(edge);
  // A closed edge has one vertex twice and no end to turn about.
  if (ends.size() == 2 && ends[0] == ends[1]) return;
  ProfileModelUtils& utils = BaseOf(interaction_).GetProfileModelUtils();
  for (const int vertex : ends) {
    if (!vertex || met.contains(vertex)) continue;
    TippingCondition condition = TippingCondition::AboutNeighbour(seed, vertex);
    // Comes before the Y junction is noted: a vertex that is turned down here does not block the
    // others at its junction.
    if (MovesWithItsEdges(vertex) || (skipsOpenEnds && utils.ProfileVertexIsOpenEnd(vertex))) continue;
    std::vector<int> there;
    // A Y junction is to give one pivot. If vertices 1 and 2 are both reported there, the
    // condition at 1 puts 2 into met, and another member ending at 2 adds none.
    if (utils.ProfileVertexIsAtYJunction(vertex, &there)) met.insert(there.begin(), there.end());
    condition.referenceEntities = GetJunctionsOf(junctions, edge);
    conditions.push_back(std::move(condition));
  }
}

bool ProfileTippingConditions::MovesWithItsEdges(int vertex) {
  std::vector<int> group = kernel_.VertexGetOrientedEdges(vertex);
  group.push_back(vertex);
  Expansion& expansion = manager_.GetExpansion();
  // The vertex and all its edges have to be in one collection, rigid or scalable; then the edge
  // cannot turn against its neighbours there. A group split between collections does not count.
  return expansion.GetRigidCollections().AreEntitiesInSameEntityCollection(group, nullptr) ||
         expansion.GetScalableCollections().AreEntitiesInSameEntityCollection(group, nullptr);
}

ProfileTippingConditions::Pairs ProfileTippingConditions::GetJunctionsOf(const Junctions& junctions, int edge) {
  Pairs pairs;
  // An edge without known junctions gives an empty list; the heads come without an instance.
  if (const auto found = junctions.heads.find(edge); found != junctions.heads.end()) {
    for (const int head : found->second) pairs.push_back({head, nullptr});
  }
  return pairs;
}

}  // namespace VOVERAD019
