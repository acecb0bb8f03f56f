/*
 * Decides which types of relationships are worth testing, first for a seed and then for the seed
 * with one target, before their geometry is compared in full. SetSeed has to come first, as
 * SetTarget starts from the record and the types it leaves behind. Both use
 * FilterRelationshipTypesForRefDefPair, which masks the request by what is desired, supported and
 * not yet completed, and asks CanApply about the types that remain. For another target, SetTarget
 * then removes what the two geometries rule out and what both records have searched already.
 */
#include "relations/finder/RelationshipTypeSelector.h"

#include <bit>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "geometry/BcurveDef.h"
#include "interaction/Interaction.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using GeometryType = QOR::GeometricFindGeometryType;

// Built from IsECRelationshipType, so a type which that test accepts is included without a list to
// maintain here. Coplaxis is included whatever the test says.
const FindRelationshipTypes kTypesOfClasses = [] {
  FindRelationshipTypes types;
  for (int t = 0; t < QOR::GeometricFindRelationshipTypeMax; ++t) {
    types[t] = FoundRelationship::IsECRelationshipType(Type{t}) || t == QOR::GeometricFindRelationshipTypeCoplaxis;
  }
  return types;
}();

bool IsFreeFormCurve(GeometryType type) {
  return type == QOR::GeometricFindGeometryTypeBCurve || type == QOR::GeometricFindGeometryTypeConic ||
         type == QOR::GeometricFindGeometryTypeOffsetCurve;
}

// A curve of degree one consists of straight pieces. The type is tested first, as the definition
// is wanted only of a B-curve.
bool IsPolyline(const GeometryData& geometry) {
  return geometry.GetType() == QOR::GeometricFindGeometryTypeBCurve && geometry.GetBcurveDef()->degree == 1;
}

// Rules out tangency where it cannot occur. As soon as one of the two is a line, the other must be
// neither line nor polyline: line and circle pass, line and polyline do not. Without a line, only
// plane with plane is ruled out, so two polylines pass.
bool CanTouch(const GeometryData& a, const GeometryData& b) {
  const bool isLine[] = {a.GetType() == QOR::GeometricFindGeometryTypeLine,
                         b.GetType() == QOR::GeometricFindGeometryTypeLine};
  if (isLine[0] || isLine[1]) return !(isLine[0] || IsPolyline(a)) || !(isLine[1] || IsPolyline(b));
  return a.GetType() != QOR::GeometricFindGeometryTypePlane || b.GetType() != QOR::GeometricFindGeometryTypePlane;
}

// Both were searched as one thing, an axis, say, and not as the other: nothing new can come of them.
bool AreSearchedAlike(const FoundRelationshipData& a, const FoundRelationshipData& b, const auto& isSearchedAsFirst,
                      const auto& isSearchedAsSecond) {
  // Needs each record to be searched in exactly one of the two ways, and both in the same one.
  // Axis done for both and centre for neither gives true. Axis for one and centre for the other
  // gives false, and so does a record with both or neither done.
  return isSearchedAsFirst(a) != isSearchedAsSecond(a) && isSearchedAsFirst(b) != isSearchedAsSecond(b) &&
         isSearchedAsFirst(a) == isSearchedAsFirst(b);
}

}  // namespace

// A caller that has the record at hand passes it and saves the lookup. With null it is looked up,
// and made if need be.
FindRelationshipTypes GeometricFinder::FilterRelationshipTypesForRefDefPair(const FindRelationshipTypes& requested,
                                                                            const RefDefPair& pair,
                                                                            const FoundRelationshipData* record) {
  if (!record) record = &cache_->GetOrCreateFoundRelationshipData(pair);
  const GeometryType geometry = record->GetGeometryData().GetType();
  // Such a value is no index into levels_, so it has to leave before the table is read.
  if (geometry >= QOR::GeometricFindGeometryTypeMax) return {};

  // What classes are made of is wanted with them.
  FindRelationshipTypes types = desiredTypes_ | kTypesOfClasses;
  types &= requested & levels_[geometry].supported & ~record->GetCompletedRelationshipTypes();
  // Clearing the lowest set bit visits just the types that are set: 10100 in binary gives type 2,
  // then type 4. The types must fit an unsigned long, since to_ulong throws when a higher bit is
  // set.
  for (unsigned long left = types.to_ulong(); left != 0; left &= left - 1) {  // most pairs have few left
    const int type = std::countr_zero(left);
    types[type] = CanApply(Type{type}, geometry, pair);
  }
  return types;
}

// Holds the conditions that depend on the interaction or on settings, which a mask per geometry
// type cannot express. A type without a case of its own applies.
bool GeometricFinder::CanApply(Type type, GeometryType geometry, const RefDefPair& pair) {
  const bool isPointOrLine =
      geometry == QOR::GeometricFindGeometryTypeLine || geometry == QOR::GeometricFindGeometryTypePoint;
  const bool isRound =
      geometry == QOR::GeometricFindGeometryTypeCircle || geometry == QOR::GeometricFindGeometryTypeEllipse;
  switch (type) {
    case QOR::GeometricFindRelationshipTypePerpendicular:
      // A circle or ellipse of a profile is left out, while other geometry passes without a look
      // at the profile.
      return !isRound || !interaction_->IsProfileEntity(pair.entity);
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
      return !(isRound || isPointOrLine) || !interaction_->IsProfileEntity(pair.entity);
    case QOR::GeometricFindRelationshipTypeSymmetric:
      return IsFindEnabled(geometry, type);
    case QOR::GeometricFindRelationshipTypeTangentAtEdge:
      // If the entity has been searched without its instance, the search is not repeated for the
      // instance. Otherwise the conditions for tangency hold here too.
      if (pair.instance && IsRefDefPairCompletedForRelationshipType({pair.entity, nullptr}, type)) return false;
      [[fallthrough]];
    case QOR::GeometricFindRelationshipTypeTangent:
      return IsFindEnabled(geometry, type) && !(isPointOrLine && interaction_->IsSketchEntity(pair.entity));
    case QOR::GeometricFindRelationshipTypeOffset: {
      if (!IsFindEnabled(geometry, type)) return false;
      const EntityClass entityClass = interaction_->GetBXUtils().EntityGetClass(pair.entity);
      const bool isCurve =
          entityClass == EntityClass::Edge || entityClass == EntityClass::Line || entityClass == EntityClass::Circle;
      // For edges, lines and circles an offset needs a profile in the interaction. Other classes,
      // such as faces, pass without one.
      return !isCurve || !interaction_->GetProfiles().empty();
    }
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      return !interaction_->GetProfiles().empty() || !interaction_->GetThreeDSketches().empty();
    default:
      return true;
  }
}

// Does not add the types of classes, as the filter above does. So a seed can keep a class type for
// itself that it does not look for in others.
FindRelationshipTypes GeometricFinder::FilterDesiredRelationshipTypes(const FindRelationshipTypes& types) const {
  return types & desiredTypes_;
}

// Leaves two sets: seedTypes_ for the seed with itself, and the narrower targetTypes_ for others.
// It can return true with nothing left for others, and SetTarget then accepts only the seed. The
// pointer to the record is kept while records of targets are made, so the cache must not move its
// records.
bool GeometricFinder::RelationshipTypeSelector::SetSeed(const RefDefPair& seed) {
  seed_ = seed;
  seedRecord_ = &finder_.cache_->GetOrCreateFoundRelationshipData(seed);
  seedTypes_ = finder_.FilterRelationshipTypesForRefDefPair(requested_, seed, seedRecord_);
  if (seedTypes_[QOR::GeometricFindRelationshipTypeTangentAtEdge] && IsPlacedByCoordinateSystem(seed.entity)) {
    seedTypes_.reset(QOR::GeometricFindRelationshipTypeTangentAtEdge);
  }

  targetTypes_ = finder_.FilterDesiredRelationshipTypes(seedTypes_);
  const GeometryType geometry = seedRecord_->GetGeometryData().GetType();
  const auto keepIf = [&](Type type, bool isKept) { targetTypes_[type] = targetTypes_[type] && isKept; };
  if (targetTypes_.any()) {
    // Free-form curves are not compared with others for identity, but seedTypes_ keeps the type,
    // so the seed can still form its own class.
    keepIf(QOR::GeometricFindRelationshipTypeIdentical,
           finder_.IsFindEnabled(geometry, QOR::GeometricFindRelationshipTypeIdentical) && !IsFreeFormCurve(geometry));
    keepIf(QOR::GeometricFindRelationshipTypeSameShape,
           finder_.IsFindEnabled(geometry, QOR::GeometricFindRelationshipTypeSameShape));
    keepIf(QOR::GeometricFindRelationshipTypeOffset, !seedRecord_->GetOffsetEntityGroup());
  }
  return seedTypes_.any();
}

// With a configure manager its answer counts, and the interaction is asked only if there is none.
// Without a relationship finder the answer is no.
bool GeometricFinder::RelationshipTypeSelector::IsPlacedByCoordinateSystem(int entity) const {
  const ConfigureManagerBase* const manager =
      finder_.relationshipFinder_ ? finder_.relationshipFinder_->GetConfigureManager() : nullptr;
  if (!finder_.relationshipFinder_) return false;
  return manager ? manager->IsEntityOnBodyWithCoordinateSystem(entity)
                 : finder_.interaction_->IsEntityInBodyWithBodyCoordinateSystem(entity);
}

// The seed as its own target takes over seedTypes_ unchanged, without the tests between two
// geometries. After false, the record may still be that of an earlier target or null, so
// GetTargetRecord is meant for after a true.
bool GeometricFinder::RelationshipTypeSelector::SetTarget(const RefDefPair& target) {
  if (target == seed_) {
    targetRecord_ = seedRecord_;
    pairTypes_ = seedTypes_;
    return pairTypes_.any();
  }
  // Emptied before the early return, so that no types of the last target remain.
  pairTypes_.reset();
  if (targetTypes_.none()) return false;

  targetRecord_ = &finder_.cache_->GetOrCreateFoundRelationshipData(target);
  pairTypes_ = finder_.FilterRelationshipTypesForRefDefPair(targetTypes_, target, targetRecord_);
  if (pairTypes_.none()) return false;
  // A geometry type outside the table has come back without types and left above, so the index is
  // valid here.
  pairTypes_ &= finder_.levels_[targetRecord_->GetGeometryData().GetType()].found;
  RemoveTypesThatNeedOtherGeometry();
  RemoveLiesOnTypesThatAreComplete();
  return pairTypes_.any();
}

void GeometricFinder::RelationshipTypeSelector::RemoveTypesThatNeedOtherGeometry() {
  const GeometryData& a = seedRecord_->GetGeometryData();
  const GeometryData& b = targetRecord_->GetGeometryData();
  if (!CanTouch(a, b)) {
    pairTypes_.reset(QOR::GeometricFindRelationshipTypeTangent);
    pairTypes_.reset(QOR::GeometricFindRelationshipTypeTangentAtEdge);
  }
  if (a.GetType() != b.GetType()) pairTypes_.reset(QOR::GeometricFindRelationshipTypeSymmetric);
  if (targetRecord_->GetOffsetEntityGroup()) pairTypes_.reset(QOR::GeometricFindRelationshipTypeOffset);

  // One side has to be like a point and one a curve, in either order. A point and a plane lose
  // both types.
  const bool isPointAndCurve = (IsPointLikeGeometryType(a.GetType()) || IsPointLikeGeometryType(b.GetType())) &&
                               (IsCurveGeometryType(a.GetType()) || IsCurveGeometryType(b.GetType()));
  if (!isPointAndCurve) {
    pairTypes_.reset(QOR::GeometricFindRelationshipTypeLiesOnEdge);
    pairTypes_.reset(QOR::GeometricFindRelationshipTypeLiesOnCurve);
  }
}

void GeometricFinder::RelationshipTypeSelector::RemoveLiesOnTypesThatAreComplete() {
  // The test holds if the type is completed for every subtype given. For planes the second way
  // therefore needs centre and axis both done.
  const auto isSearchedAs = [](Type type, auto... subtypes) {
    return [=](const FoundRelationshipData& record) {
      return (record.IsRelationshipTypeCompleted(type, subtypes) && ...);
    };
  };
  constexpr Type kOnAxis = QOR::GeometricFindRelationshipTypeLiesOnAxis;
  constexpr Type kOnPlane = QOR::GeometricFindRelationshipTypeLiesOnPlane;
  if (pairTypes_[kOnAxis] &&
      AreSearchedAlike(*seedRecord_, *targetRecord_, isSearchedAs(kOnAxis, GeometrySubtype::Axis),
                       isSearchedAs(kOnAxis, GeometrySubtype::Centre))) {
    pairTypes_.reset(kOnAxis);
  }
  if (pairTypes_[kOnPlane] &&
      AreSearchedAlike(*seedRecord_, *targetRecord_, isSearchedAs(kOnPlane, GeometrySubtype::Plane),
                       isSearchedAs(kOnPlane, GeometrySubtype::Centre, GeometrySubtype::Axis))) {
    pairTypes_.reset(kOnPlane);
  }
}

}  // namespace VOVERAD019
