#include "relations/finder/FoundRelationshipMember.h"

#include "interaction/Instance.h"
#include "relations/finder/FoundRelationship.h"

namespace VOVERAD019 {
namespace {

// The outermost instance counts.
void AppendEffective(const FoundRelationshipMember& member, Instance* seenIn, std::vector<RefDefPair>& pairs) {
  if (!seenIn) seenIn = member.GetMemberInstance();
  const FoundRelationship* const relationship = member.GetMemberRelationship();
  if (!relationship) {
    pairs.push_back({member.GetMemberData()->entity, seenIn});
    return;
  }
  for (const FoundRelationshipMember& nested : relationship->GetMembers()) {
    if (nested.IsEffective()) AppendEffective(nested, seenIn, pairs);
  }
}

}  // namespace

std::vector<RefDefPair> FoundRelationshipMember::GetRefDefPairs() const { return CollectRefDefPairs({this, 1}); }

void FoundRelationshipMember::AppendRefDefPairs(std::vector<RefDefPair>& pairs, Instance* seenIn) const {
  if (!seenIn) seenIn = seen_.instance;
  if (!relationship_) {
    pairs.push_back({seen_.entity, seenIn});
  } else {
    for (const FoundRelationshipMember& member : relationship_->GetMembers()) member.AppendRefDefPairs(pairs, seenIn);
  }
}

std::vector<RefDefPair> FoundRelationshipMember::GetEffectiveRefDefPairs() const {
  std::vector<RefDefPair> pairs;
  AppendEffective(*this, nullptr, pairs);
  return pairs;
}

std::vector<RefDefPair> FoundRelationshipMember::CollectRefDefPairs(std::span<const FoundRelationshipMember> members) {
  std::vector<RefDefPair> pairs;
  pairs.reserve(members.size());
  for (const FoundRelationshipMember& member : members) member.AppendRefDefPairs(pairs, nullptr);
  return pairs;
}

std::vector<Instance*> FoundRelationshipMember::GetInstances() const {
  if (seen_.instance || !relationship_) return {seen_.instance};
  std::vector<Instance*> instances;
  for (const FoundRelationshipMember& member : relationship_->GetMembers()) {
    const std::vector<Instance*> own = member.GetInstances();
    instances.insert(instances.end(), own.begin(), own.end());
  }
  return instances;
}

GeometryData FoundRelationshipMember::GetGeometryData() const {
  if (!relationship_) return GeometryData(seen_);
  const GeometryData& shared = relationship_->GetAuxiliaryGeometry();
  return seen_.instance ? shared.Transform(seen_.instance->GetXform()) : shared;
}

bool FoundRelationshipMember::IsEffective() const {
  if (relationship_ && relationship_->IsMarkedRedundant()) return false;
  return !redundantGroup_ || redundantGroup_->members.front() == *this;
}

bool FoundRelationshipMember::operator<(const FoundRelationshipMember& other) const {
  const auto order = [](const FoundRelationshipMember& member) {
    return member.relationship_ ? member.relationship_->GetCreationOrder() : 0;
  };
  if (!relationship_ != !other.relationship_) return relationship_;
  if (order(*this) != order(other)) return order(*this) < order(other);
  return RefDefPairLessThan()(seen_, other.seen_);
}

}  // namespace VOVERAD019
