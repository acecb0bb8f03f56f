// Which of the relations that hold are worth keeping.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/LookAlikes.h"
#include "relations/RelatedReferenceCollector.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {
namespace {

using FilterMode = RelationFinder::FilterMode;

// A level starts from the first end: when that is fixed it leads nowhere. Within, both have to be.
template <class Question>
bool IsHeld(const FoundRelationData& relation, FilterMode mode, Question isFixed) {
  return isFixed(relation.GetFrom()) && (mode == FilterMode::Level || isFixed(relation.GetTo()));
}

bool IsAboutAxes(const FoundRelationData& relation) {
  return relation.GetType() == QOR::RelationTypeConcentric || relation.GetType() == QOR::RelationTypeCoPlaxis;
}

// Known already, or without effect on what can move.
bool IsSettled(const FoundRelationData& relation, RelationFinderInfo& info, FilterMode mode, bool collects,
               const GeometricFindOptions& options) {
  if (info.GetFoundRelations().LookUp(relation)) return true;
  if (IsHeld(relation, mode, [&info](const RefDefPair& end) { return info.IsFixed(end); })) return true;
  const bool areAxesHeld =
      IsAboutAxes(relation) && IsHeld(relation, mode, [&info](const RefDefPair& end) { return info.IsAxisFixed(end); });
  const bool isConnected = relation.GetType() == QOR::RelationTypeCoPlaxis && options.GetFindConnectedCoplaxis();
  return areAxesHeld || (collects && !isConnected &&
                         RelatedReferenceCollector::IsAlreadyRelated(relation, info, mode == FilterMode::Within));
}

// A sheet that laps over another one stays when that gets thicker.
bool IsLeftByLayer(const FoundRelationData& relation, const RelationFinderInfo& info,
                   const OperationsManager& operations) {
  const auto leaves = [&](const RefDefPair& layer, const RefDefPair& other) {
    return operations.MovesLayer(layer.entity) && info.IsFixed(other);
  };
  return leaves(relation.GetFrom(), relation.GetTo()) || leaves(relation.GetTo(), relation.GetFrom());
}

// A conical corner between two flat walls keeps its own thickness. Where one of them gets another, it cannot go on
// touching it and hold that, too: the change of faces shifts it. No other face that touches a wall is shifted.
bool IsLeftByWall(Interaction& interaction, const FoundRelationData& relation) {
  const OperationsManager& operations = *BaseOf(interaction).GetOperationsManager();
  const auto leaves = [&](int wall, int corner) {
    BXUtils kernel;
    QOROffsetData offset;
    return operations.IsShellThicknessSeed(wall) && !operations.IsShellThicknessSeed(corner) &&
           kernel.EntityGetGeometryClass(wall) == EntityClass::Plane &&
           kernel.EntityGetGeometryClass(corner) == EntityClass::Cone &&
           BaseOf(interaction).Model()->FaceGetOpposedOffsetData(corner, offset);
  };
  const int from = relation.GetFromEntity(), to = relation.GetToEntity();
  return leaves(from, to) || leaves(to, from);
}

// Whether an edit leaves a relation out for what stands at its ends: where it replaces one, in other images of them,
// and in the plane of a section.
bool IsLeftOutByEdit(Interaction& interaction, const FoundRelationData& relation, const RelationFinderInfo& info) {
  const bool isInPlane = relation.GetType() == QOR::RelationTypeCoPlanar;
  if (const ConfigureManagerBase* const manager = info.GetConfigureManager()) {
    const auto isLeftOut = [&](int entity) {
      // All that a section shows lies in its plane. Where else it lies, its faces do.
      const bool isShownThere = isInPlane && !interaction.GetSourceEntities(entity).empty();
      return isShownThere || IsOnlyPlaneOfSection(interaction, entity) || manager->IsBeingReplaced(entity) ||
             manager->IsDependentOffsetOfEntityBeingReplaced(entity);
    };
    if (manager->AreImages(relation.GetFrom().instance, relation.GetTo().instance) ||
        isLeftOut(relation.GetFromEntity()) || isLeftOut(relation.GetToEntity())) {
      return true;
    }
  }
  if (relation.GetType() == QOR::RelationTypeTangent && IsLeftByWall(interaction, relation)) return true;
  return isInPlane && IsLeftByLayer(relation, info, *BaseOf(interaction).GetOperationsManager());
}

bool HasChamfer(const FoundRelationData& relation, RelationFinderInfo& info) {
  const auto isChamfer = [&info](int face) { return info.FaceIsChamfer(face) || info.FaceClusterHasChamfer(face); };
  return isChamfer(relation.GetFromEntity()) || isChamfer(relation.GetToEntity());
}

// Whether a relation of edges says what the same one of their faces says. These hold it alone: rims keep their axis
// where the plane that ends them is turned, and a hole that is dragged out of a wall leaves it.
bool IsKnownFromFaces(const FoundRelationData& relation, RelationFinderInfo& info,
                      const GeometricFindOptions& options) {
  const QOR::RelationType type = relation.GetType();
  const bool isInPlane = type == QOR::RelationTypeCoPlanar;
  if (!info.GetConfigureManager() || !(isInPlane || type == QOR::RelationTypeConcentric)) return false;
  if (relation.GetFrom().instance != relation.GetTo().instance) return false;
  BXUtils kernel;
  const int from = relation.GetFromEntity(), to = relation.GetToEntity();
  const int fromOwner = GetOwnerOfPlace(kernel, from, type, to), toOwner = GetOwnerOfPlace(kernel, to, type, from);
  return (fromOwner != from || toOwner != to) &&
         options.IsRelationWanted(isInPlane ? QOR::FindRelationTypeCoPlanar : QOR::FindRelationTypeConcentric,
                                  kernel.EntityGetGeometryClass(fromOwner), kernel.EntityGetGeometryClass(toOwner),
                                  info.GetLevel());
}

// Whether two entities share a plane or an axis, or touch, and are not tied by it.
bool OnlyLooksRelated(Interaction& interaction, const FoundRelationData& relation) {
  const int from = relation.GetFromEntity(), to = relation.GetToEntity();
  const auto isEither = [&](const auto& is) { return is(interaction, from, to) || is(interaction, to, from); };
  const auto onlyLooksTied = [](Interaction& interaction, int entity, int other) {
    return OnlyLooksTied(interaction, entity, {other});
  };
  switch (relation.GetType()) {
    case QOR::RelationTypeCoPlanar:
      return isEither(onlyLooksTied) || isEither(LiesInPlaneByChance);
    case QOR::RelationTypeConcentric:
      return isEither(onlyLooksTied) || AreEqualBlends(interaction, {from, to});
    case QOR::RelationTypeCoPlaxis:
      return isEither(onlyLooksTied);
    case QOR::RelationTypeTangent:
      return isEither(OnlyLooksTangent);
    default:
      return false;
  }
}

}  // namespace

RelationFinder::Verdict RelationFinder::FilterFoundRelation(FoundRelationData& relation, RelationFinderInfo& info,
                                                            FilterMode mode, const FilterAides& aides) {
  const GeometricFindOptions& options = *BaseOf(interaction_)->GetGeometricFindOptions();
  const bool isBlendCheck = mode == FilterMode::BlendCheck;
  if (!isBlendCheck && IsSettled(relation, info, mode, aides.collector, options)) return Verdict::Unwanted;
  if (IsLeftOutByEdit(*interaction_, relation, info) || relation.HasExcludedRPFFace() ||
      !relation.IsWantedForPlates()) {
    return Verdict::Unwanted;
  }
  if (IsKnownFromFaces(relation, info, options) || OnlyLooksRelated(*interaction_, relation)) return Verdict::Unwanted;
  const bool yieldsToSymmetry = options.GetPreferSymmetry() && relation.GetType() != QOR::RelationTypeSymmetric &&
                                aides.symmetric &&
                                aides.symmetric->HasSymmetricRelation(relation.GetFrom(), relation.GetTo());
  if (yieldsToSymmetry) return Verdict::Unwanted;
  if (HasChamfer(relation, info)) return Verdict::HeldByFeature;

  const RelationFinderClusterData::Filters filters{.twoClusters = !isBlendCheck, .clusterAndReference = !isBlendCheck};
  if (!info.GetClusterData().IsWantedRelation(relation, filters) || !relation.IsWantedForFacePatterns() ||
      relation.IsBetweenRigidEntities(info)) {
    return Verdict::Unwanted;
  }
  const auto isRemadeByHost = [this](int entity) {
    return BaseOf(interaction_)->Model()->TopolHasAssociatedNonVariationalComplexFeature(entity);
  };
  const bool isHeldByFeature =
      mode != FilterMode::Within && (isRemadeByHost(relation.GetToEntity()) ||
                                     (!info.GetConfigureManager() && isRemadeByHost(relation.GetFromEntity())));
  if (isHeldByFeature || (mode == FilterMode::Level && IsBlendRelationToSkip(relation, info, *aides.blends))) {
    return Verdict::HeldByFeature;
  }
  if (relation.GetType() == QOR::RelationTypeTangent && relation.IsBetweenCoincidentGeometry()) {
    return Verdict::Unwanted;
  }
  if (!relation.SetWanted(true, true)) return Verdict::Unwanted;
  if (aides.collector) aides.collector->Collect(relation, info);
  if (!isBlendCheck) info.AddAcceptedEntities(relation);
  return Verdict::Wanted;
}

// Blends.

bool RelationFinder::IsGeneralSurfaceFace(int entity) {
  BXUtils kernel;
  if (!kernel.EntityIsFace(entity)) return false;
  const EntityClass geometry = kernel.TopolGetGeometryClass(entity);
  return geometry != EntityClass::Plane && geometry != EntityClass::Cylinder && geometry != EntityClass::Cone &&
         geometry != EntityClass::ForeignSurface;
}

// A round face may be a blend that only follows. It counts when it has relations of its own to other than blends.
bool RelationFinder::IsBlendRelationToSkip(const FoundRelationData& relation, RelationFinderInfo& info,
                                           BlendSearch& search) {
  const int face = relation.GetToEntity();
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!kernel.EntityIsFace(face)) return false;
  if (IsGeneralSurfaceFace(face)) return BaseOf(interaction_)->Model()->EntityIsBlend(face);

  const bool comesAlong = kernel.TopolGetGeometryClass(face) == EntityClass::Cylinder && relation.MayBringBlendAlong();
  ConfigureManagerBase* const manager = info.GetConfigureManager();
  double radius = 0;
  if (!comesAlong || info.IsAcceptedEntity(face) || (manager && !manager->IsReblendPure(face, nullptr)) ||
      !BaseOf(interaction_)->Model()->EntityGetBlendRadius(face, radius)) {
    return false;
  }
  FoundRelationDataArray found(interaction_);
  FindRelationsOfBlend(face, info, search, found);
  return !HasWantedNonBlendRelation(found, radius, info);
}

bool RelationFinder::HasWantedNonBlendRelation(FoundRelationDataArray& found, double blendRadius,
                                               RelationFinderInfo& info) {
  const auto isOtherBlend = [&](int face) {
    double radius = 0;
    return BaseOf(interaction_)->Model()->EntityGetBlendRadius(face, radius) && !IsEqualLinear(radius, blendRadius);
  };
  // Not so the other side of a wall, bent with the same centre.
  const auto isOtherCylinder = [&](int face) {
    GeometryDefinition definition;
    if (BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(face, definition) != EntityClass::Cylinder ||
        IsEqualLinear(definition.radius, blendRadius)) {
      return false;
    }
    const std::vector<int> cluster = info.GetClusterData().GetClusterFaces(face);
    return cluster.size() != 2 || isOtherBlend(cluster[0] == face ? cluster[1] : cluster[0]);
  };
  found.RemoveDuplicates();
  if (BaseOf(interaction_)->GetGeometricFindOptions()->GetPreferSymmetry()) found.BuildSymmetricRelationIndex();
  const auto counts = [&](const FoundRelationData& relation) {
    const int face = relation.GetToEntity();
    double radius = 0;
    return !BaseOf(interaction_)->Model()->EntityGetBlendRadius(face, radius) ||
           (relation.GetType() == QOR::RelationTypeConcentric && isOtherCylinder(face));
  };
  // Among many equal blends few relations count, and that costs far less to ask. But a host that accepts relations
  // itself is told of all.
  const bool isHostAsked = BaseOf(interaction_)->GetGeometricFindOptions()->GetFindAcceptRelationCallback();
  const bool hasAny = std::ranges::any_of(found, [&](FoundRelationData& relation) {
    if (!isHostAsked && !counts(relation)) return false;
    return FilterFoundRelation(relation, info, FilterMode::BlendCheck, {&found, nullptr}) == Verdict::Wanted &&
           (!isHostAsked || counts(relation));
  });
  found.ClearSymmetricRelationIndex();
  return hasAny;
}

}  // namespace VOVERAD019
