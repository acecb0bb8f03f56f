#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "interaction/base/RefDefPair.h"
#include "relations/offsets/OffsetEntityPair.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

class FoundRelationship;
class Interaction;
class NormalisedEntityBoundary;

// Faces or edges of one kind that may be offsets of each other, such as parallel planes, and the pairs of them that
// are: each other's nearest partners, face to face. All pairs of an entity stand at one distance on one side.
class OffsetEntityGroup {
 public:
  OffsetEntityGroup(Interaction* interaction, const std::vector<RefDefPair>& members);
  ~OffsetEntityGroup();
  OffsetEntityGroup(const OffsetEntityGroup&) = delete;
  OffsetEntityGroup& operator=(const OffsetEntityGroup&) = delete;

  const std::vector<RefDefPair>& GetAllMemberEntities() const { return entities_; }
  int GetOffsetPairCount() const { return pairCount_; }
  // In either order. The pair is written as it was found.
  bool IsFoundOffsetEntityPair(int a, int b, OffsetEntityPair* pair = nullptr) const;
  const std::vector<OffsetEntityPair>& GetOffsetPairsOfEntity(int entity) const;  // the entity first
  // The distance of an edge has a sign: the side on which the partners lie, as the edge runs.
  std::vector<OffsetEntityPair> GetOffsetPairsAtDistance(int entity, double distance) const;
  std::vector<OffsetEntityPair> GetOffsetPairsBetweenIdenticalClasses(const FoundRelationship& a,
                                                                      const FoundRelationship& b) const;
  int FindSideOfOffsetPartner(int entity, int partner) const;  // 1 or -1, that sign; 1 for a face

  // All pairs that hang together with those of an entity, which stands on the first side, and the largest part of one
  // entity that its partners cover.
  struct ConnectedPairs {
    std::vector<OffsetEntityPair> pairs;
    double overlap = 0;
  };
  ConnectedPairs GetConnectedSameValueOffsetPairs(int entity) const;

  // Which pairs the finder has dealt with.
  bool IsOffsetPairProcessed(const OffsetEntityPair& pair) const { return processed_.contains(pair); }
  void SetOffsetPairAsProcessed(const OffsetEntityPair& pair) { processed_.insert(pair); }

 private:
  friend class GeometricFinderTester;

  struct Member {
    int entity = 0;
    double distance = 0;                                 // from the base
    bool isAligned = false;                              // looks, or runs, as the base does
    std::unique_ptr<NormalisedEntityBoundary> boundary;  // null for what only the model can pair
    // While the group is searched their offsets tell the side too.
    std::vector<OffsetEntityPair> pairs;
  };

  bool IsEdgeGroup() const;
  const Member* FindMember(int entity) const;

  // The geometry from which the members are measured, and on which they are laid over each other.
  std::optional<GeometryData> ComputeBaseGeometry() const;
  std::optional<GeometryData> ComputeBaseCurve(const GeometryData& first) const;
  GeometryData ComputeBaseCone(const GeometryData& first) const;
  double ComputeDistanceFromBase(const GeometryData& geometry) const;
  GeometryData ComputeReferenceGeometryForOverlap(double distance) const;
  bool IsEntityDirectionAlignedWithBase(const GeometryData& geometry) const;

  // From members to pairs.
  void IdentifyOffsetPairs();
  void IncludeToolkitOffsetFaces();
  bool ShouldSkipBoundary(int entity) const;
  bool AddPartners(Member& member, const std::vector<Member*>& candidates, const GeometryData& shared);
  double GetSignedOffset(const Member& member, const Member& partner) const;
  void KeepMutualPartners();
  double ComputeEffectiveOverlapOnEntity(const Member& member) const;

  Interaction* const interaction_;
  const std::vector<RefDefPair> entities_;
  GeometryData base_;
  std::map<int, Member> members_;  // none without a base
  int pairCount_ = 0;
  std::set<OffsetEntityPair, OffsetEntityPairLessThan> processed_;
};

}  // namespace VOVERAD019
