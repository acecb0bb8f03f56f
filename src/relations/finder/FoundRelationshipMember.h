#pragma once

#include <memory>
#include <span>
#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class FoundRelationship;
class GeometryData;
struct RedundantGroup;

// One member of a found relationship: an entity, or another found relationship, each as it is seen in an instance.
class FoundRelationshipMember {
 public:
  FoundRelationshipMember() = default;
  FoundRelationshipMember(const RefDefPair& pair) : seen_(pair) {}
  // Without an instance the relationship counts where it was found.
  FoundRelationshipMember(FoundRelationship* relationship, Instance* instance)
      : seen_{0, instance}, relationship_(relationship) {}

  bool IsRefDefPairMember() const { return !relationship_; }
  const RefDefPair* GetMemberData() const { return relationship_ ? nullptr : &seen_; }  // null for a relationship
  FoundRelationship* GetMemberRelationship() const { return relationship_; }            // null for an entity
  Instance* GetMemberInstance() const { return seen_.instance; }

  // All entities that it stands for, those of nested relationships too, in order. Effective ones are not redundant.
  std::vector<RefDefPair> GetRefDefPairs() const;
  std::vector<RefDefPair> GetEffectiveRefDefPairs() const;
  static std::vector<RefDefPair> CollectRefDefPairs(std::span<const FoundRelationshipMember> members);
  // Null stands for an entity without instance.
  std::vector<Instance*> GetInstances() const;
  // What its entities share, for example the plane; in the instance.
  GeometryData GetGeometryData() const;

  // The members that one of them stands for; null when it stands alone.
  const std::shared_ptr<const RedundantGroup>& GetRedundantGroup() const { return redundantGroup_; }
  void SetRedundantGroup(std::shared_ptr<const RedundantGroup> group) { redundantGroup_ = std::move(group); }
  bool IsEffective() const;

  // The group does not count. Relationships come first, in the order in which they were made.
  bool operator==(const FoundRelationshipMember& other) const {
    return seen_ == other.seen_ && relationship_ == other.relationship_;
  }
  bool operator<(const FoundRelationshipMember& other) const;

 private:
  void AppendRefDefPairs(std::vector<RefDefPair>& pairs, Instance* seenIn) const;

  RefDefPair seen_;
  FoundRelationship* relationship_ = nullptr;
  std::shared_ptr<const RedundantGroup> redundantGroup_;
};

// Members of one relationship that something else ties together already. The first one stands for all.
struct RedundantGroup {
  std::vector<FoundRelationshipMember> members;
};

}  // namespace VOVERAD019
