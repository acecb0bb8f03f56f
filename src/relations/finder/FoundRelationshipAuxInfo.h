#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "geometry/Dir.h"
#include "host/Enums.h"
#include "interaction/base/Orderings.h"
#include "relations/finder/FoundRelationshipMember.h"

namespace VOVERAD019 {

// A plane, and the instance in which the symmetry about it is seen.
using SymmetryPlaneDefPair = SymmetryPlaneDefPairLessThan::Key;

// What is to be said of a relationship besides its members. Each type uses a few of these fields.
struct FoundRelationshipAuxInfo {
  using Type = QOR::GeometricFindRelationshipType;

  Type type = QOR::GeometricFindRelationshipTypeMax;  // none
  int index = -1;                                     // lies on plane, lies on axis: which code; coplaxis: which plane
  std::set<RefDefPair, RefDefPairLessThan> refDefPairSet;  // coplaxis: what the plane is made from
  std::shared_ptr<const GeometryData> geometry;            // coplaxis: the plane; tangent: the geometry touched
  RefDefPair refDefPair;                                   // symmetric: the plane
  bool flag = false;  // symmetric: among the members; lies on edge or curve: the first member is the edge or curve
  double value = 0;   // offset: the distance
  Dir direction;      // same projection
  std::map<RefDefPair, Vec, RefDefPairLessThan> touchPositionMap;  // tangencies: where, by the second of two entities
  std::map<RefDefPair, double, RefDefPairLessThan> parameterMap;   // lies on edge or curve: where, by the first one
  // Symmetric among the members: for each member its sense and the indices of its partners.
  std::vector<std::vector<int>> indexLists;
  // Entities of the first and of the second member between which the relationship holds.
  std::vector<std::pair<RefDefPair, RefDefPair>> satisfyingPairs;

  // The tables of one grouping of members. A copy starts without them.
  struct Grouping {
    std::map<SymmetryPlaneDefPair, std::map<FoundRelationshipMember, int>, SymmetryPlaneDefPairLessThan>
        symmetricMemberIndices;
    std::map<SymmetryPlaneDefPair, std::vector<std::pair<FoundRelationshipMember, FoundRelationshipMember>>,
             SymmetryPlaneDefPairLessThan>
        symmetricMemberPairs;
    std::map<FoundRelationshipMember, std::set<int>> memberIndexSets;  // why members were set aside
    int announcedCount = 0;  // relationships of which the host knows, and which are not made yet

    Grouping() = default;
    Grouping(const Grouping&) {}
    Grouping& operator=(const Grouping&) { return *this; }
  };
  Grouping grouping;

  // Whether both describe the same relationship between the same members.
  bool operator==(const FoundRelationshipAuxInfo& other) const;

  void AddMemberIndex(const FoundRelationshipMember& member, int index);
  // The first index of a member stays.
  void AddSymmetricMemberIndex(const FoundRelationshipMember& member, int index, const SymmetryPlaneDefPair& plane);
  // Forgets, for these planes, the members that are their own image.
  void RemoveDegenerateSymmetryData(const std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan>& planes);
};

}  // namespace VOVERAD019
