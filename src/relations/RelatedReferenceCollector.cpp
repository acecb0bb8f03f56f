/*
 * Decides which found relations count, spreads each of their two ends over the faces of its
 * cluster, and holds the results until ApplyTo hands them to the RelationFinderInfo that
 * IsAlreadyRelated asks.
 */
#include "relations/RelatedReferenceCollector.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "relations/RelationFinderInfo.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019 {
namespace {

bool IsCollected(const FoundRelationData& relation) {
  // A coplanar relation goes by its geometry instead of the traits: with a plane at one end and a
  // line at the other it is not collected.
  if (relation.GetType() != QOR::RelationTypeCoPlanar) return TraitsOf(relation.GetType()).isShared;
  const auto isPlane = [](int entity) { return BXUtils().EntityGetGeometryClass(entity) == EntityClass::Plane; };
  return isPlane(relation.GetFromEntity()) && isPlane(relation.GetToEntity());
}

}  // namespace

void RelatedReferenceCollector::Collect(const FoundRelationData& relation, RelationFinderInfo& info) {
  if (!IsCollected(relation)) return;
  for (const RefDefPair& end : {relation.GetFrom(), relation.GetTo()}) {
    std::vector<int> entities = info.GetClusterData().GetClusterFaces(end.entity);
    // An end without cluster faces stands for itself, so each end adds at least one member.
    if (entities.empty()) entities = {end.entity};
    for (const int entity : entities) members.push_back({relation.GetType(), {entity, end.instance}});
  }
}

void RelatedReferenceCollector::ApplyTo(RelationFinderInfo& info) const {
  for (const auto& [type, pair] : members) info.AddMember(type, pair);
}

bool RelatedReferenceCollector::IsAlreadyRelated(const FoundRelationData& relation, const RelationFinderInfo& info,
                                                 bool bothEnds) {
  // With both ends asked for, this type never counts as related.
  const QOR::RelationType type = relation.GetType();
  // Axes that share a plane are reached from either side.
  if (type == QOR::RelationTypeCoPlaxis) return !bothEnds && info.IsMember(type, relation.GetFrom());
  return info.IsMember(type, relation.GetTo()) && (!bothEnds || info.IsMember(type, relation.GetFrom()));
}

}  // namespace VOVERAD019
