/*
 * Tells where entities lie, by box or by side of a plane, and joins the classes of one search into
 * symmetries. Each class is tried as the middle one: CollectGroupSymmetryPlanes gives the planes
 * about which it is its own image, and SidesOfPlane sorts the other classes by the senses and
 * mirror pairs recorded in the auxiliary info. A sense is 0 for the middle and 1 or -1 for the two
 * sides. A symmetry is kept only if the member filter leaves it whole.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "relations/FoundRelationshipInformation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/finder/SymmetryFinder.h"

// Where entities lie, and symmetries between the classes that one search has made.

namespace VOVERAD019 {
namespace {

using Member = FoundRelationshipMember;
using PlaneSet = GeometricFinder::SymmetryFinder::PlaneSet;

// Classes of one search, by the side of a plane on which they lie as a whole.
class SidesOfPlane {
 public:
  // Keeps a reference to the groups and pointers into the maps of the info, so both must outlive
  // this object. A plane without entries leaves the pointers null: GetSense then gives none and
  // GetGroups an empty list.
  SidesOfPlane(const GeometricFinder::MemberGroups& groups, const FoundRelationshipAuxInfo& info,
               const SymmetryPlaneDefPair& plane)
      : groups_(groups) {
    const auto senses = info.grouping.symmetricMemberIndices.find(plane);
    const auto pairs = info.grouping.symmetricMemberPairs.find(plane);
    if (senses != info.grouping.symmetricMemberIndices.end()) senses_ = &senses->second;
    if (pairs != info.grouping.symmetricMemberPairs.end()) pairs_ = &pairs->second;
  }

  // None when its members lie on different sides, or when that is not known.
  std::optional<int> GetSense(int group) const {
    std::optional<int> common;
    for (const Member& member : groups_[group]) {
      // One member without a recorded sense is enough for none. An empty class gives none too, as
      // no sense is ever taken.
      if (!senses_ || !senses_->contains(member)) return std::nullopt;
      const int sense = senses_->at(member);
      if (common && *common != sense) return std::nullopt;
      common = sense;
    }
    return common;
  }

  // Those with an image.
  std::vector<int> GetGroups(int sense, int leftOut) const {
    std::vector<int> found;
    for (int group = 0; group < static_cast<int>(groups_.size()); ++group) {
      const bool hasImage = std::ranges::any_of(groups_[group], [this](const Member& member) {
        return pairs_ && std::ranges::any_of(*pairs_, [&member](const auto& pair) {
                 return pair.first == member || pair.second == member;
               });
      });
      // An optional without a value equals no sense, so classes that straddle the plane drop out
      // here.
      if (group != leftOut && hasImage && GetSense(group) == sense) found.push_back(group);
    }
    return found;
  }

  // May be called only after GetGroups has returned a class, since that proves that there are
  // pairs for the plane.
  const std::vector<std::pair<Member, Member>>& GetPairs() const { return *pairs_; }

 private:
  const GeometricFinder::MemberGroups& groups_;
  const std::map<Member, int>* senses_ = nullptr;
  const std::vector<std::pair<Member, Member>>* pairs_ = nullptr;
};

// A class that only shows another one of its type in an instance stands as that one.
Member MakeMember(FoundRelationship* relationship) {
  // The inner relationship must be of the same type and seen through an instance. In other cases
  // the relationship itself becomes the member, without an instance.
  if (relationship->GetMemberCount() == 1) {
    const Member& only = relationship->GetMembers().front();
    const FoundRelationship* const inner = only.GetMemberRelationship();
    if (inner && only.GetMemberInstance() && inner->GetType() == relationship->GetType()) return only;
  }
  return {relationship, nullptr};
}

}  // namespace

bool GeometricFinder::IsRefDefPairGlobal(const RefDefPair& pair) {
  if (!interaction_ || !BaseOf(interaction_)->GetBXUtils().EntityIsValid(pair.entity)) return false;
  return pair.instance || !GetBodyOfEntity(pair.entity).IsNotNull();
}

std::optional<std::pair<Vec, Vec>> GeometricFinder::ComputeBoxOfRefDefPairs(const Pairs& pairs) {
  // The first pair alone is asked whether it is global, and its answer holds for the whole list.
  if (pairs.empty() || IsRefDefPairGlobal(pairs.front())) return std::nullopt;
  std::optional<std::pair<Vec, Vec>> all;
  const auto add = [&all](const Vec& corner) {
    // The first corner starts both ends, so the origin does not slip into the box. Corners (1, 5,
    // 0) and (3, 2, 0) give a low end of (1, 2, 0) and a high end of (3, 5, 0).
    if (!all) all = {corner, corner};
    auto& [low, high] = *all;
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
  };
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  for (const RefDefPair& pair : pairs) {
    AlignedBox box;
    // A face or edge whose box cannot be had falls through to its geometry data, where points
    // alone count. If no pair adds a corner, the result is none.
    if ((kernel.EntityIsFace(pair.entity) || kernel.EntityIsEdge(pair.entity)) &&
        kernel.TopolGetBox(pair.entity, box)) {
      add(box.low);
      add(box.high);
      continue;
    }
    const GeometryData& geometry = cache_->GetOrCreateFoundRelationshipData(pair).GetGeometryData();
    if (geometry.GetType() == QOR::GeometricFindGeometryTypePoint) add(geometry.GetPosition());
  }
  return all;
}

std::vector<int> GeometricFinder::ComputeSensesAboutSymmetryPlanes(const RefDefPair& seed, const Pairs& planes) {
  std::vector<SymmetryPlaneDefPair> definitions;
  // The null instance means that the planes are taken in their own space.
  for (const RefDefPair& plane : planes) definitions.emplace_back(plane, nullptr);
  std::vector<int> senses;
  for (const auto& side : symmetryFinder_->ComputeSensesAboutSymmetryPlanes({seed}, definitions)) {
    senses.push_back(side.sense);
  }
  return senses;
}

// A class amid a plane, with classes on both sides of it, makes one symmetry of all.
std::vector<std::unique_ptr<FoundRelationship>> GeometricFinder::FindSymmetricRelationshipsBetweenFoundRelationships(
    const MemberGroups& groups, const Relationships& relationships, const FoundRelationshipAuxInfo& info) {
  std::vector<std::unique_ptr<FoundRelationship>> found;
  for (int middle = 0; middle < static_cast<int>(groups.size()); ++middle) {
    for (const SymmetryPlaneDefPair& plane : CollectGroupSymmetryPlanes(groups[middle])) {
      const SidesOfPlane sides(groups, info, plane);
      // This also skips a middle class whose sense is not known, because none differs from 0.
      if (sides.GetSense(middle) != 0) continue;
      const std::vector<int> front = sides.GetGroups(1, middle), back = sides.GetGroups(-1, middle);
      // Besides asking for both sides, this makes sure that the mirror pairs exist before GetPairs
      // is used below.
      if (front.empty() || back.empty()) continue;

      FoundRelationshipAuxInfo symmetry;
      symmetry.type = kSymmetric;
      symmetry.refDefPair = plane.first;
      symmetry.flag = true;
      Members members;
      std::map<Member, int> placeOfMember;
      const auto add = [&](int group, int sense) {
        // The place is read before the member is added, so it is the index that the member is
        // about to get. Members and index lists have to grow in step.
        for (const Member& member : groups[group]) placeOfMember[member] = static_cast<int>(members.size());
        members.push_back(MakeMember(relationships[group]));
        // A list starts with the sense, and the places of the partners follow. With one class on
        // each side the lists start as {0}, {1} and {-1}; a pair between front and back makes them
        // {0}, {1, 2} and {-1, 1}.
        symmetry.indexLists.push_back({sense});
        cache_->SetMemberSymmetryValue(members.back(), plane, sense);
      };
      add(middle, 0);
      for (const int group : front) add(group, 1);
      for (const int group : back) add(group, -1);
      for (const auto& [a, b] : sides.GetPairs()) {
        // A pair may touch a class that is left out here. Without this test the map would create
        // an entry with place 0 and tie the partner to the middle class.
        if (!placeOfMember.contains(a) || !placeOfMember.contains(b)) continue;
        symmetry.indexLists[placeOfMember[a]].push_back(placeOfMember[b]);
        symmetry.indexLists[placeOfMember[b]].push_back(placeOfMember[a]);
      }
      const std::optional<MemberGroups> kept = FilterFoundRelationshipMembers(members, kSymmetric, symmetry);
      // A result that is split or has lost members is dropped, since the index lists were made for
      // all of them.
      if (kept && kept->size() == 1 && kept->front().size() == members.size()) {
        found.push_back(FoundRelationship::Create(kSymmetric, kept->front(), &symmetry));
      }
    }
  }
  return found;
}

// The planes about which the group is its own image, in its own space. What the host has regrouped is looked at member
// by member.
std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan> GeometricFinder::CollectGroupSymmetryPlanes(
    const Members& group) const {
  const FoundRelationshipInformation* const information = BaseOf(interaction_)->GetFoundRelationshipInformation();
  const bool isRegrouped = information && information->IsModified();
  PlaneSet planes;
  const auto add = [&](const Member& a, const Member& b) {
    const auto known = cache_->GetFoundRelationshipMemberSymmetryInfo(a, b);
    if (!known) return;
    std::ranges::copy_if(*known, std::inserter(planes, planes.end()),
                         [](const SymmetryPlaneDefPair& plane) { return !plane.second; });
  };
  if (!isRegrouped) {
    // In groups the host has not changed, the first member compared with itself stands for the
    // whole group, which therefore must not be empty.
    add(group.front(), group.front());
    return planes;
  }
  for (auto a = group.begin(); a != group.end(); ++a) {
    // Starting at a compares a member with itself as well, so three members make six comparisons.
    for (auto b = a; b != group.end(); ++b) add(*a, *b);
  }
  return planes;
}

}  // namespace VOVERAD019
