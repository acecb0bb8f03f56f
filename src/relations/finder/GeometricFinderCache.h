#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "interaction/base/RefDefPairHash.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/FoundRelationshipData.h"

namespace VOVERAD019 {

// What a search found that an earlier one did not.
struct MissedRelationshipDataUnit {
  QOR::GeometricFindRelationshipType type = QOR::GeometricFindRelationshipTypeMax;
  std::set<RefDefPair, RefDefPairLessThan> members;
  std::vector<RefDefPair> auxiliaryRefDefPairs;  // of a symmetry or a coplaxis
};

// The memory of one geometric finder: it owns all that was found or rejected, and knows which searches are complete.
class GeometricFinderCache {
 public:
  using Type = QOR::GeometricFindRelationshipType;
  using Pairs = std::vector<RefDefPair>;
  using Relationships = std::vector<FoundRelationship*>;

  explicit GeometricFinderCache(Interaction* interaction);
  ~GeometricFinderCache();
  GeometricFinderCache(const GeometricFinderCache&) = delete;
  GeometricFinderCache& operator=(const GeometricFinderCache&) = delete;

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }
  void Clear();
  bool IsCleared() const;
  void ClearFoundObjects();  // forgets what was made from relationships, not the relationships

  // The record of an entity; null when nothing was asked of it yet.
  FoundRelationshipData* GetFoundRelationshipData(const RefDefPair& pair);
  const FoundRelationshipData* GetFoundRelationshipData(const RefDefPair& pair) const;
  FoundRelationshipData& GetOrCreateFoundRelationshipData(const RefDefPair& pair);

  // Relationships, in the order of finding. Adding takes them over, and answers them.
  Relationships AddFoundRelationships(std::vector<std::unique_ptr<FoundRelationship>> relationships);
  FoundRelationship* AddFoundRelationship(std::unique_ptr<FoundRelationship> relationship);
  void AddRejectedRelationship(std::unique_ptr<FoundRelationship> relationship);
  const Relationships& GetFoundRelationships() const { return foundRelationships_; }
  Relationships GetFoundRelationships(const RefDefPair& pair) const;
  Relationships GetFoundRelationships(const RefDefPair& pair, Type type) const;
  Relationships GetFoundRelationshipsNotRedundant() const;

  // Those that nobody has looked at for redundancy yet.
  Relationships TakeUnprocessedFoundRelationships();
  void MarkAndClearUnprocessedFoundRelationshipsForRedundantData();

  // Complete searches. What is complete in an instance is so for the bare entity, unless placement matters.
  void SetRefDefPairCompletedForRelationshipType(const RefDefPair& pair, Type type,
                                                 GeometrySubtype subtype = GeometrySubtype::Whole);
  void SetRefDefPairsCompletedForRelationshipType(const Pairs& pairs, Type type,
                                                  GeometrySubtype subtype = GeometrySubtype::Whole);
  void SetRefDefPairsCompletedForSameProjectionDir(const Pairs& pairs, const Dir& direction);
  void SetRefDefPairsCompletedForSymmetryWith(const Pairs& pairs, const RefDefPair& partner);
  void AddCompletedCoplaxisDirs(const Pairs& pairs, const GeometryData& plane, const Pairs& targets);
  bool IsRefDefPairCompleted(const RefDefPair& pair) const;
  bool IsRefDefPairCompletedForRelationshipType(const RefDefPair& pair, Type type) const;
  bool IsRefDefPairGeometrySubtypeCompletedForRelationshipType(const RefDefPair& pair, GeometrySubtype subtype,
                                                               Type type) const;
  bool IsRefDefPairCompletedForSameProjectionDir(const RefDefPair& pair, const Dir& direction) const;
  bool IsRefDefPairCompletedForCoplaxisDir(const RefDefPair& pair, const RefDefPair& other) const;

  // Planes about which two members are symmetric, in either order; the first answer stays. None is an answer too.
  void AddFoundRelationshipMemberSymmetryInfo(const FoundRelationshipMember& a, const FoundRelationshipMember& b,
                                              const std::vector<SymmetryPlaneDefPair>& planes);
  std::optional<std::vector<SymmetryPlaneDefPair>> GetFoundRelationshipMemberSymmetryInfo(
      const FoundRelationshipMember& a, const FoundRelationshipMember& b) const;
  void SetMemberSymmetryValue(const FoundRelationshipMember& member, const SymmetryPlaneDefPair& plane, int sense);

  // The groups and chains of an entity are in its record.
  void AddOffsetEntityGroup(std::unique_ptr<OffsetEntityGroup> group);
  const std::vector<std::unique_ptr<OffsetEntityGroup>>& GetOffsetEntityGroups() const { return offsetEntityGroups_; }
  void AddSymmetryChain(std::unique_ptr<SymmetryChain> chain);
  const std::vector<std::unique_ptr<SymmetryChain>>& GetFoundSymmetryChains() const { return symmetryChains_; }

  // The two directions of the first profile, in which projections can be the same; none without profiles.
  const std::vector<Dir>& GetProfileDirections();

  // What this search found for the seeds and the old one did not cover.
  std::vector<MissedRelationshipDataUnit> FindMissedRelationships(const GeometricFinderCache& old,
                                                                  const Pairs& seeds) const;

 private:
  friend class GeometricFinderTester;

  struct MemberSymmetryInfo {
    std::map<FoundRelationshipMember, std::vector<SymmetryPlaneDefPair>> partners;
    std::map<SymmetryPlaneDefPair, int, SymmetryPlaneDefPairLessThan> senses;
  };

  Interaction* interaction_;
  std::vector<std::unique_ptr<FoundRelationship>> ownedRelationships_;
  Relationships foundRelationships_;  // the same, each at the index that is its identifier
  Relationships unprocessedRelationships_;
  std::vector<std::unique_ptr<FoundRelationship>> rejectedRelationships_;
  LookUpByPair<FoundRelationshipData> records_;
  decltype(records_)::value_type* lastRecord_ = nullptr;  // many questions about one entity follow each other
  std::map<FoundRelationshipMember, MemberSymmetryInfo> memberSymmetries_;
  std::vector<std::unique_ptr<OffsetEntityGroup>> offsetEntityGroups_;
  std::vector<std::unique_ptr<SymmetryChain>> symmetryChains_;
  std::optional<std::vector<Dir>> profileDirections_;
};

}  // namespace VOVERAD019
