/*
 * Decides which blends are pure and makes relationships redundant that tie such blends only. An
 * entity is first filtered by shape and blend radius, then completed as a seed, and every
 * relationship found for it must fit a pure blend. The verdict is cached for each entity, but an
 * entity recorded as a member of a relevant relationship no longer passes as pure, whatever the
 * cache says. Marking must therefore come before recording, and the redundancy data must be
 * updated before redundancy is read.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"

// A blend face, or a circle of a profile, is pure when it is related to nothing but blends of its radius. Such
// relationships say only that somebody rounded several edges at once.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;

// Types that a blend shares with whatever it touches or resembles.
bool IsAboutNeighbours(Type type) {
  return type == QOR::GeometricFindRelationshipTypeTangentAtEdge ||
         type == QOR::GeometricFindRelationshipTypeSameShape || type == QOR::GeometricFindRelationshipTypeOffset;
}

// A symmetry of something with itself counts too if its first member is a coplaxis. The radius of
// the blends doesn't matter for either.
bool IsAboutCoplaxis(const FoundRelationship& relationship) {
  if (relationship.GetType() == QOR::GeometricFindRelationshipTypeCoplaxis) return true;
  if (relationship.GetType() != QOR::GeometricFindRelationshipTypeSymmetric || !relationship.IsSelfSymmetry()) {
    return false;
  }
  const FoundRelationship* const first = relationship.GetMembers().front().GetMemberRelationship();
  return first && first->GetType() == QOR::GeometricFindRelationshipTypeCoplaxis;
}

}  // namespace

// Only looks up a verdict and never starts a search. An entity that hasn't been checked yet is
// therefore not known as pure.
bool RelationshipFinder::IsKnownPureBlend(int entity) const {
  const auto known = rollable_.pureBlends.find(entity);
  return known != rollable_.pureBlends.end() && known->second && !rollable_.currentEntities.contains(entity);
}

bool RelationshipFinder::IsEntityPureBlend(int entity) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const EntityClass shape = kernel.EntityGetGeometryClass(entity);
  // Faces qualify only as cylinders, and edges only as circles of a profile. A blend face of
  // another shape is never pure.
  const bool isCandidate = kernel.EntityIsFace(entity) ? shape == EntityClass::Cylinder
                                                       : kernel.EntityIsEdge(entity) && shape == EntityClass::Circle &&
                                                             interaction_->IsProfileEntity(entity);
  if (!isCandidate || rollable_.currentEntities.contains(entity)) return false;

  double radius = 0;
  ConfigureManagerBase* const configure = GetConfigureManager();
  // The radius comes from the same source as the answer: the configure manager if there is one,
  // otherwise the model.
  const bool isBlend = configure ? configure->IsReblendPure(entity, &radius)
                                 : interaction_->Model()->EntityGetBlendRadius(entity, radius);
  // The check that may start a search comes last, so that it's spared for sharp blends and for
  // entities that are no blends.
  return isBlend && !interaction_->BlendIsSharp(entity) && CheckPureBlend(entity, radius);
}

// The configure manager has the first word. Without one, the instances of the interaction are
// compared by part, and an entity without a part has none.
std::vector<Instance*> RelationshipFinder::GetInstancesOfEntity(int entity) const {
  const QORPart part(interaction_, entity);
  if (const ConfigureManagerBase* const configure = GetConfigureManager()) return configure->GetInstancesOfPart(part);
  std::vector<Instance*> instances;
  if (part.IsNull()) return instances;
  std::ranges::copy_if(interaction_->GetInstances(), std::back_inserter(instances),
                       [&part](const Instance* instance) { return instance->GetQORPart() == part; });
  return instances;
}

bool RelationshipFinder::CheckPureBlend(int entity, double radius) {
  // The verdict is kept by entity alone. The radius plays no part in the lookup, so a known entity
  // isn't tested again with another one.
  if (const auto known = rollable_.pureBlends.find(entity); known != rollable_.pureBlends.end()) return known->second;

  const auto isPureIn = [&](Instance* instance) {
    const RefDefPair pair{entity, instance};
    // Same shape and tangency at an edge are skipped while this seed is completed. The former set
    // is put back afterwards, not cleared, because the caller may have skipped types of its own.
    const FindRelationshipTypes skipped = rollable_.skippedTypes;
    rollable_.skippedTypes.set(QOR::GeometricFindRelationshipTypeSameShape);
    rollable_.skippedTypes.set(QOR::GeometricFindRelationshipTypeTangentAtEdge);
    // The order counts: the seed is completed, then the redundancy data is updated, and only then
    // are the relationships judged, as redundant ones pass.
    geometricFinder_->CompleteSeed(pair, GetLevelOne(pair));
    UpdateRedundantData();
    rollable_.skippedTypes = skipped;
    return std::ranges::all_of(GetFoundRelationships(pair), [&](const FoundRelationship* relationship) {
      return IsRelationshipConsistentWithPureBlend(*relationship, entity, radius);
    });
  };
  // The entity is tried without an instance first, then in each instance. The first failure ends
  // it, so the remaining instances aren't searched.
  const bool isPure = isPureIn(nullptr) && std::ranges::all_of(GetInstancesOfEntity(entity), isPureIn);
  // A failed search says nothing about the blend. It answers false without caching, so that a
  // later call can try again.
  if (geometricFinder_->GetResult() != QOR::ResultTypeSuccess) return false;
  rollable_.pureBlends[entity] = isPure;
  return isPure;
}

bool RelationshipFinder::IsRelationshipConsistentWithPureBlend(const FoundRelationship& relationship, int entity,
                                                               double radius) {
  const Type type = relationship.GetType();
  if (type == QOR::GeometricFindRelationshipTypeTangentAtEdge) return true;
  const bool isEdge = BaseOf(interaction_)->GetBXUtils().EntityIsEdge(entity);
  // Stands before the redundancy test on purpose: a symmetry that rests on relationships of the
  // edge's ends rules out a pure blend even if it is redundant itself.
  if (type == QOR::GeometricFindRelationshipTypeSymmetric && isEdge && IsSymmetryTiedByVertices(entity, relationship)) {
    return false;
  }
  if (relationship.IsRedundant()) return true;
  const Pairs members = relationship.GetEffectiveMemberRefDefPairs();
  // With fewer than two effective members the blend isn't tied to anything else.
  if (members.size() < 2) return true;

  // For these types the radii may differ. Blends of radius 2 and 5 on a common axis are
  // consistent, while the same pair in a relationship such as SameDirection is not.
  const bool isRadiusFree = IsAboutCoplaxis(relationship) || type == QOR::GeometricFindRelationshipTypeIdentical ||
                            type == QOR::GeometricFindRelationshipTypeOffset;
  ConfigureManagerBase* const configure = GetConfigureManager();
  const auto isBlendOfRadius = [&](int other) {
    if (!interaction_->Model()->EntityIsBlend(other) || (configure && !configure->IsReblendPure(other, nullptr)))
      return false;
    // A blend already recorded as a member of a relevant relationship no longer counts, just as in
    // IsEntityPureBlend.
    if (rollable_.currentEntities.contains(other)) return false;
    double otherRadius = 0;
    return isRadiusFree ||
           (interaction_->Model()->EntityGetBlendRadius(other, otherRadius) && IsEqualLinear(otherRadius, radius));
  };
  // Blends that the operation itself makes anew are tied to one another only.
  const bool isMarked = configure && configure->IsOperationSuppliedEntity(entity);
  return std::ranges::all_of(members, [&](const RefDefPair& member) {
    if (member.entity == entity) return true;
    // Same shape is let through without the blend test, but its members still have to agree on the
    // line below. If the entity is supplied by the operation, each other member must be as well,
    // and the reverse.
    if (type != QOR::GeometricFindRelationshipTypeSameShape && !isBlendOfRadius(member.entity)) return false;
    return !configure || configure->IsOperationSuppliedEntity(member.entity) == isMarked;
  });
}

// Whether the ends of the edge have relationships of their own that the symmetry rests on.
bool RelationshipFinder::IsSymmetryTiedByVertices(int edge, const FoundRelationship& symmetry) {
  // The ends are completed and the redundancy data updated first, since the answer depends on
  // which of the used relationships are redundant by then. One that isn't is enough.
  for (const int vertex : BaseOf(interaction_)->GetBXUtils().EdgeGetVertices(edge)) {
    const RefDefPair pair{vertex, nullptr};
    geometricFinder_->CompleteSeed(pair, GetLevelOne(pair));
  }
  UpdateRedundantData();
  return std::ranges::any_of(symmetry.GetUsedRelationships(),
                             [](const FoundRelationship* used) { return !used->IsRedundant(); });
}

// What ties pure blends only is redundant. The members of the others belong to the find from here on.
void RelationshipFinder::MarkPureBlendRelationships(Relationships relationships) {
  // Relationships recorded by an earlier call are left out, so their members aren't judged again.
  // The list is a copy, and the caller's stays whole.
  std::erase_if(relationships, [this](const FoundRelationship* relationship) {
    return configureWalks_.recorded.contains(relationship->GetIdentifier());
  });
  // All marking in this pass is done before anything is recorded. Recording a member would stop it
  // from passing as pure, and the outcome would then depend on the order of the relationships.
  for (FoundRelationship* const relationship : relationships) {
    if (IsAboutNeighbours(relationship->GetType()) || relationship->IsRedundant()) continue;
    if (AreAllMembersPureBlends(*relationship)) relationship->SetAsRedundant();
  }
  for (const FoundRelationship* const relationship : relationships) {
    if (!IsAboutNeighbours(relationship->GetType())) RecordMemberEntities(*relationship);
  }
  // Neighbour types come last, when the members of the others are already recorded. They aren't
  // made redundant themselves; only relationships nested in them are, if pure blends are all they
  // tie.
  for (const FoundRelationship* const relationship : relationships) {
    if (!IsAboutNeighbours(relationship->GetType()) || relationship->IsRedundant()) continue;
    for (const FoundRelationshipMember& member : relationship->GetEffectiveMembers()) {
      FoundRelationship* const nested = member.GetMemberRelationship();
      if (nested && AreAllMembersPureBlends(*nested)) nested->SetAsRedundant();
    }
    RecordMemberEntities(*relationship);
  }
}

// Goes down through nested relationships to the entities at the bottom, and stops at the first
// that isn't pure. This may start a search for each entity not checked before.
bool RelationshipFinder::AreAllMembersPureBlends(const FoundRelationship& relationship) {
  return std::ranges::all_of(relationship.GetMembers(), [this](const FoundRelationshipMember& member) {
    const FoundRelationship* const nested = member.GetMemberRelationship();
    return nested ? AreAllMembersPureBlends(*nested) : IsEntityPureBlend(member.GetMemberData()->entity);
  });
}

// Redundant relationships leave no trace, so their members can still pass as pure. For others the
// identifier is kept too, which makes the next marking skip them.
void RelationshipFinder::RecordMemberEntities(const FoundRelationship& relationship) {
  if (relationship.IsRedundant()) return;
  configureWalks_.recorded.insert(relationship.GetIdentifier());
  BaseOf(interaction_)->ObjectModified(interaction_);
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  for (const RefDefPair& pair : relationship.GetMemberRefDefPairs()) {
    // Members of other kinds than face, edge and vertex are not recorded.
    if (kernel.EntityIsFace(pair.entity) || kernel.EntityIsEdge(pair.entity) || kernel.EntityIsVertex(pair.entity)) {
      rollable_.currentEntities.insert(pair.entity);
    }
  }
}

}  // namespace VOVERAD019
