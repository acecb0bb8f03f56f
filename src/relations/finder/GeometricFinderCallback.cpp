/*
 * Shows the host the groups of members that are about to become relationships and takes over its
 * changes. The groups are turned into units the host can read, the callback is run with the tags
 * of the interaction and of the information object, and the units that come back are turned into
 * members again through a map. A running count in the auxiliary info keeps the indices told to the
 * host going from one call to the next.
 */
#include <algorithm>

#include "common/Stopwatch.h"
#include "diagnostics/InfoCollector.h"
#include "interaction/Interaction.h"
#include "relations/FindQuestion.h"
#include "relations/FoundRelationshipInformation.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinder.h"

// The host sees the groups of members before relationships are made of them, and may form others.

namespace VOVERAD019 {
namespace {

using Symmetries = std::vector<GeometricFinder::SymmetricMembersInfo>;

// A member that is its own image counts only beside two that are images of one another.
Symmetries SelectSymmetries(const Symmetries& symmetries, GeometricFinder::Type type) {
  if (type == QOR::GeometricFindRelationshipTypeSymmetric) return symmetries;
  // Pairs come first, then the self-images that share a plane with one. From (A, B, P), (C, C, P)
  // and (D, D, Q) the first two remain, as no pair has the plane Q.
  Symmetries selected;
  const auto isPair = [](const auto& symmetry) { return symmetry.first != symmetry.second; };
  std::ranges::copy_if(symmetries, std::back_inserter(selected), isPair);
  const Symmetries pairs = selected;
  std::ranges::copy_if(symmetries, std::back_inserter(selected), [&](const auto& symmetry) {
    return !isPair(symmetry) &&
           std::ranges::any_of(pairs, [&](const auto& pair) { return pair.plane == symmetry.plane; });
  });
  return selected;
}

// The planes about which the host no longer wants members to be their own image.
std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan> FindRejectedPlanes(const Symmetries& told,
                                                                                const Symmetries& answered) {
  std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan> planes;
  // Equal counts are taken to mean that nothing was removed; the entries are not compared.
  if (told.size() == answered.size()) return planes;
  for (const auto& symmetry : told) {
    // If (A, A, P) and (A, B, P) were told and (A, B, P) came back, P is rejected. A missing pair
    // of different members rejects no plane.
    if (symmetry.first == symmetry.second && !std::ranges::count(answered, symmetry)) planes.insert(symmetry.plane);
  }
  return planes;
}

}  // namespace

bool GeometricFinder::ApplyFoundRelationshipsCallback(MemberGroups& groups, Type type, FoundRelationshipAuxInfo& info,
                                                      const std::vector<SymmetricMembersInfo>& symmetries) {
  // A reference, so the new count stays in info for the next call that uses it.
  int& announced = info.grouping.announcedCount;
  // Here the host is not asked. The groups still count as announced, so that later indices do not
  // overlap with them.
  if (type == QOR::GeometricFindRelationshipTypeSymmetric && info.flag) {
    announced += static_cast<int>(groups.size());
    return false;
  }
  using UnitLessThan = decltype([](const RelationshipMemberDataUnit& a, const RelationshipMemberDataUnit& b) {
    return std::tuple(a.index, a.instance, a.type) < std::tuple(b.index, b.instance, b.type);
  });
  // The way back from a unit to its member. Units that agree in index, instance and type count as
  // the same one.
  std::map<RelationshipMemberDataUnit, FoundRelationshipMember, UnitLessThan> members;
  FoundRelationshipInformation::Question question;
  question.type = type;
  question.symmetries = SelectSymmetries(symmetries, type);
  // Continues the numbering of the cache, where an identifier is the number found before: with 12
  // found and 3 announced, the first group here is told as 15.
  question.firstIndex = static_cast<int>(GetFoundRelationships().size()) + announced;
  for (const Members& group : groups) {
    std::vector<RelationshipMemberDataUnit>& units = question.groupings.emplace_back();
    for (const FoundRelationshipMember& member : group) {
      members.emplace(units.emplace_back(member), member);
    }
  }
  if (type == QOR::GeometricFindRelationshipTypeCoplaxis) {
    question.auxiliaryPairs = info.refDefPairSet;
    // Without a geometry the question keeps its default plane.
    if (info.geometry) {
      question.planePosition = info.geometry->GetPosition();
      question.planeNormal = info.geometry->GetDirection();
    }
  } else if (type == QOR::GeometricFindRelationshipTypeSymmetric) {
    question.auxiliaryPairs = {info.refDefPair};
  }

  FoundRelationshipInformation& information = *interaction_->CreateFoundRelationshipInformation();
  information.SetQuestion(*this, question);
  information.SetInCallback(true);
  // Started outside the block, so the time includes setting up and ending the FindQuestion, which
  // lives just as long as the host's call.
  const Stopwatch stopwatch;
  {
    const FindQuestion asked(*interaction_);
    options_->GetFoundRelationshipCallback()(interaction_->GetTag(), information.GetTag());
  }
  interaction_->GetInfoCollector().IncrementFoundRelationshipsCallbacksTime(stopwatch.TimeElapsedSeconds());
  information.SetInCallback(false);

  // Counted before any return below, since the indices were told whether or not the host changes
  // something.
  announced += static_cast<int>(information.GetRelationshipIndices().size());
  if (!question.symmetries.empty()) {
    // Done even if the groupings are unmodified, as the host can drop symmetries alone.
    info.RemoveDegenerateSymmetryData(FindRejectedPlanes(question.symmetries, information.GetSymmetryInfoData()));
  }
  if (!information.IsModified()) return false;
  // Keeps the old groups for the case below in which the host answers with none.
  const MemberGroups proposed = std::exchange(groups, {});
  for (const auto& units : information.GetMemberGroupings()) {
    Members& group = groups.emplace_back();
    for (const RelationshipMemberDataUnit& unit : units) {
      const auto member = members.find(unit);
      // A unit that was not in the question has no member and is left out.
      if (member != members.end()) group.push_back(member->second);
    }
  }
  if (!groups.empty()) return true;
  // No groupings at all splits everything up: {A, B, C} and {D} become {A}, {B}, {C} and {D}. The
  // answer is still true, as the groups have been rebuilt.
  for (const Members& group : proposed) {
    for (const FoundRelationshipMember& member : group) groups.push_back({member});
  }
  return true;
}

}  // namespace VOVERAD019
