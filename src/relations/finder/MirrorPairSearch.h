#pragma once

#include "relations/finder/SymmetryFinder.h"

namespace VOVERAD019 {

// Finds which members of a group are mirror images of each other, or of themselves, about the declared planes.
class MirrorPairSearch {
 public:
  using Member = FoundRelationshipMember;
  using Type = QOR::GeometricFindRelationshipType;
  using PlaneSet = GeometricFinder::SymmetryFinder::PlaneSet;

  MirrorPairSearch(GeometricFinder& finder, const GeometricFinder::Members& members, Type type)
      : finder_(finder), members_(members), type_(type) {}

  bool Run();  // false when the host has stopped it

  std::vector<GeometricFinder::SymmetricMembersInfo> symmetries;
  std::map<SymmetryPlaneDefPair, std::vector<std::pair<Member, Member>>, SymmetryPlaneDefPairLessThan> memberPairs;
  PlaneSet usedPlanes;  // about which two different members are images

 private:
  // An entity of a member, as it lies about one plane.
  struct Entry {
    int member;
    GeometricFinder::SymmetryFinder::Side side;
  };
  using Bucket = std::vector<Entry>;  // at one distance
  using Planes = std::vector<SymmetryPlaneDefPair>;

  // All planes as the members see them; none when that differs from member to member.
  std::optional<Planes> GetSharedPlanes() const;
  std::vector<Bucket> SortByDistance(std::vector<Entry> entries) const;
  bool CanHaveImages(const Bucket& bucket) const;
  bool SearchBuckets(const Planes& planes);
  bool SearchPair(int i, int j);
  // None when the host has stopped it.
  std::optional<Planes> FindPlanesBetween(const Member& a, const Member& b, const PlaneSet& excluded);
  std::optional<Planes> FindPlanesBetweenEntities(const RefDefPair& a, const RefDefPair& b, const PlaneSet& excluded);
  std::optional<Planes> FindPlanesBetweenClasses(const Member& a, const Member& b, const PlaneSet& excluded);

  GeometricFinder& finder_;
  const GeometricFinder::Members& members_;
  const Type type_;
  bool allowsOwnImages_ = false;
  bool pairsOnPlane_ = false;  // planes of the assembly may tie two members that both lie on them
  PlaneSet excluded_;
  Planes sortedPlanes_;  // all, when the members see them alike
};

}  // namespace VOVERAD019
