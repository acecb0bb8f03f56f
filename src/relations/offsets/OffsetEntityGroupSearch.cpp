/*
 * Finds the offset pairs of a group by sorting its members into layers by distance and comparing
 * boundaries from each layer outwards. Pairs the model names for faces go in first, because a
 * strong pair blocks whatever the geometric comparison finds later. Each match is offered to both
 * members, which separately keep their best partners. A last pass then drops ambiguous and
 * one-sided choices, and it must stay last because it removes the sign of edge offsets that the
 * earlier steps depend on.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"
#include "interaction/InteractionBase.h"
#include "relations/offsets/NormalisedEntityBoundary.h"
#include "relations/offsets/OffsetEntityGroup.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<OffsetEntityPair>;

// True for an empty list, where the first element is never read. Edge offsets still carry their
// sign here, so 3 and -3 count as different.
bool IsAtOneOffset(const Pairs& pairs) {
  return std::ranges::all_of(
      pairs, [&pairs](const OffsetEntityPair& pair) { return IsEqualLinear(pair.offset, pairs.front().offset); });
}

// Keeps the nearest partners, unless the model has named them. Of faces as far on either side, material counts before a
// gap. Edges as far on either side both stay: then neither is meant.
void UpdateBestCandidate(Pairs& pairs, const OffsetEntityPair& pair, bool isEdge) {
  if (!pairs.empty()) {
    const OffsetEntityPair& best = pairs.front();
    const bool isAsNear = IsEqualLinear(std::abs(pair.offset), std::abs(best.offset));
    const bool isOtherFaceSide = !isEdge && (pair.offset > 0) != (best.offset > 0);
    // A face holding a partner at 5 turns down one at -5, while one holding -5 gives it up for 5.
    // An edge keeps both 3 and -3, and KeepMutualPartners then clears its list.
    const bool isWorse = isAsNear ? isOtherFaceSide && pair.offset < 0 : std::abs(pair.offset) > std::abs(best.offset);
    if (best.isStrong || isWorse) return;
    // Partners as near on the same side are collected, since one entity may face several.
    if (!isAsNear || isOtherFaceSide) pairs.clear();
  }
  pairs.push_back(pair);
}

}  // namespace

// From the nearest members on, each looks for partners at the next distance that has any.
void OffsetEntityGroup::IdentifyOffsetPairs() {
  std::map<double, std::vector<Member*>, DoubleLessThan> byDistance;
  for (auto& [entity, member] : members_) byDistance[member.distance].push_back(&member);
  // Members in a single layer have no distance between them, so the pair count stays 0.
  if (byDistance.size() < 2) return;
  IncludeToolkitOffsetFaces();
  for (auto& [entity, member] : members_) {
    // A skipped member keeps a null boundary and can be paired only through the model.
    if (!ShouldSkipBoundary(entity)) member.boundary = NormalisedEntityBoundary::Create(entity, base_);
  }
  for (auto& [distance, members] : byDistance) {
    // AddPartners uses the boundaries without a check, so members lacking one must leave the
    // layers. A layer emptied by this stays and is simply passed over.
    std::erase_if(members, [](const Member* member) { return !member->boundary; });
  }
  for (auto near = byDistance.begin(); near != byDistance.end(); ++near) {
    const GeometryData shared = ComputeReferenceGeometryForOverlap(near->first);
    for (Member* const member : near->second) {
      // Only layers further out are tried, as matches are written to both members. With layers at
      // 0, 5 and 12, a member at 0 that meets a partner at 5 stops there; otherwise it goes on to
      // 12.
      auto far = std::next(near);
      while (far != byDistance.end() && !AddPartners(*member, far->second, shared)) ++far;
    }
  }
  KeepMutualPartners();
}

bool OffsetEntityGroup::AddPartners(Member& member, const std::vector<Member*>& candidates,
                                    const GeometryData& shared) {
  bool hasPartner = false;
  for (Member* const other : candidates) {
    // Two faces that look the same way have neither material nor a gap between them.
    if (!IsEdgeGroup() && member.isAligned == other->isAligned) continue;
    const NormalisedEntityBoundary* const boundary = other->boundary.get();
    const double overlap = member.boundary->ComputeOverlap({&boundary, 1}, shared);
    // Entities that merely touch at their borders have no overlap beyond the tolerance and are no
    // partners.
    if (!IsLessLinear(0, overlap)) continue;
    // Set even if both lists then refuse the pair: whatever stands opposite ends the search
    // outwards, as it hides what lies behind.
    hasPartner = true;
    UpdateBestCandidate(member.pairs, {member.entity, other->entity, GetSignedOffset(member, *other), overlap},
                        IsEdgeGroup());
    UpdateBestCandidate(other->pairs, {other->entity, member.entity, GetSignedOffset(*other, member), overlap},
                        IsEdgeGroup());
  }
  return hasPartner;
}

// Between faces the same from both: positive through material. From an edge positive away from the base.
double OffsetEntityGroup::GetSignedOffset(const Member& member, const Member& partner) const {
  const double away = partner.distance - member.distance;
  if (IsEdgeGroup()) return away;
  // The one nearer the base decides. For planes at 0 and 10, if the lower looks away from the
  // upper, against the base, there is material between them and both get 10; if it looks towards
  // the upper, both get -10.
  return (away > 0 ? member : partner).isAligned ? -std::abs(away) : std::abs(away);
}

void OffsetEntityGroup::IncludeToolkitOffsetFaces() {
  if (IsEdgeGroup()) return;
  for (auto& [entity, member] : members_) {
    std::vector<QOROffsetData> offsets;
    BaseOf(interaction_)->Model()->FaceGetOffsetData(entity, offsets);
    std::set<int> partners;
    // Several records may name the same face; the set keeps it from being paired twice.
    for (const QOROffsetData& offset : offsets) {
      const std::vector<int>& side = offset.GetSideAcross(entity);
      partners.insert(side.begin(), side.end());
    }
    for (const int other : partners) {
      const Member* const partner = FindMember(other);
      // Faces outside the group, or at the same distance, cannot form a pair here.
      if (!partner || IsEqualLinear(partner->distance, member.distance)) continue;
      member.pairs.push_back({entity, other, GetSignedOffset(member, *partner), 0, true});
    }
    // If the model names partners at 5 and at 8, none is kept, and the member is left to the
    // comparison of boundaries.
    if (!IsAtOneOffset(member.pairs)) member.pairs.clear();
  }
}

// Faces of plates are held by their plates, and sheets have no other side.
bool OffsetEntityGroup::ShouldSkipBoundary(int entity) const {
  if (IsEdgeGroup()) return false;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!kernel.EntityIsFace(entity) || BaseOf(interaction_)->Model()->FaceIsLayerFace(entity) ||
      kernel.FaceHasSameShellOnBothSides(entity)) {
    return true;
  }
  std::vector<int> features;
  // Only thickness faces with dependent features need the closer look below; if the features
  // cannot be had, the boundary is used.
  if (!BaseOf(interaction_)->Model()->FaceIsThicknessFace(entity) ||
      !BaseOf(interaction_)->EntityGetDependentComplexFeatures(entity, features)) {
    return false;
  }
  return std::ranges::any_of(features, [this](int feature) {
    FeatureMultipleBodyParameters* const parameters = BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature);
    // A single feature that has bend faces is enough to skip the face. Features without such
    // parameters do not count.
    return parameters &&
           !KYMUtils::GetBendFeatureFaces(BaseOf(interaction_)->GetInterfaceVersion(), feature, *parameters).empty();
  });
}

void OffsetEntityGroup::KeepMutualPartners() {
  for (auto& [entity, member] : members_) {
    // Comes before the choices are collected, so that a member with an ambiguous choice also loses
    // its place in the lists of its partners.
    if (!IsAtOneOffset(member.pairs)) member.pairs.clear();
  }
  std::set<std::pair<int, int>> candidates;
  for (const auto& [entity, member] : members_) {
    for (const OffsetEntityPair& pair : member.pairs) candidates.emplace(entity, pair.second);
  }
  int count = 0;
  for (auto& [entity, member] : members_) {
    std::erase_if(member.pairs, [&candidates](const OffsetEntityPair& pair) {
      // A choice stays only if it is returned. If A has chosen B at 5 but B has the nearer C at 2,
      // the entry of A goes.
      return !candidates.contains({pair.second, pair.first});
    });
    for (OffsetEntityPair& pair : member.pairs) {
      // The sign has served its purpose; FindSideOfOffsetPartner works the side out again from the
      // distances.
      if (IsEdgeGroup()) pair.offset = std::abs(pair.offset);
    }
    count += static_cast<int>(member.pairs.size());
  }
  // Each remaining pair is in the lists of both its members and was counted twice.
  pairCount_ = count / 2;
}

}  // namespace VOVERAD019
