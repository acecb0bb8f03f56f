// Ortho-locking: the directions to which faces stay square, and the faces that have been seen to.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureOptions.h"
#include "configure/OrtholockFaceExcluder.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/ResizedBlends.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {

// Once for a configure.
void ConfigureManagerBase::CalculateOrthoLockingDirections() {
  // The local directions serve as the mark that this has run. The map of plane directions could
  // not, because it stays empty when there are no principle planes to read.
  if (!localXYZDirections_.empty()) return;
  localXYZDirections_ = {Dir(0, 0, 1), Dir(1, 0, 0), Dir(0, 1, 0)};

  for (const Reference* const plane : BaseOf(interaction_)->GetConfigureOptions()->GetPrinciplePlanes()) {
    // The map is kept by body and knows no instances, so only planes seen in their own part are
    // entered.
    if (plane->GetInstance()) continue;
    const int entity = plane->GetEntityTag();
    GeometryDefinition definition;
    BXUtils().EntityGetGeometryDefinition(entity, definition);
    principlePlaneDirections_[BaseOf(interaction_)->EntityGetParentBody(entity)].push_back(definition.axis);
  }
}

// For principle planes, only those on the same body as the entity count. An empty list means that
// FindOrthoLock finds nothing to lock.
std::vector<Dir> ConfigureManagerBase::CollectOrthoLockingDirections(QOR::OrthoLockingMode mode,
                                                                     const RefDefPair& pair) const {
  switch (mode) {
    case QOR::OrthoLockingModePrinciplePlanes: {
      if (principlePlaneDirections_.empty()) return {};
      const auto found = principlePlaneDirections_.find(BaseOf(interaction_)->EntityGetParentBody(pair.entity));
      return found == principlePlaneDirections_.end() ? std::vector<Dir>() : found->second;
    }
    // Both modes give the same list here. They differ in GetLockDirections, where only the first
    // lets resized ends and profiles bring their own directions.
    case QOR::OrthoLockingModeLocalXYZ:
    case QOR::OrthoLockingModeLocalXYZRelationshipBased:
      return localXYZDirections_;
    default:
      return {};
  }
}

// What a profile consists of stays square within its plane, and a slot that gets wider to itself, however it lies.
std::vector<Dir> ConfigureManagerBase::GetLockDirections(const RefDefPair& pair) const {
  const QOR::OrthoLockingMode mode = BaseOf(interaction_)->GetConfigureOptions()->GetOrthoLockingMode();
  if (mode == QOR::OrthoLockingModeLocalXYZ && IsSideOfResizedEnd(*this, pair.entity)) {
    // Both directions lie within the face and so are square to its normal. FindOrthoLock therefore
    // counts two and keeps the face from turning, unless its rule is redundant.
    const Dir across = BXUtils().FaceGetPlaneNormal(pair.entity), along = GetPerpendicularDir(across);
    return {along, GetNormalDir(across, along)};
  }
  Profile* profile = nullptr;
  // The profile is looked up only in local XYZ mode. Past this test it has been found and can be
  // read.
  if (mode != QOR::OrthoLockingModeLocalXYZ || !BaseOf(interaction_)->IsProfileEntity(pair.entity, &profile)) {
    return CollectOrthoLockingDirections(mode, pair);
  }
  Vec position;
  Dir normal, xDirection;
  profile->GetPlaneDefinition(position, normal, xDirection);
  // With normal (0, 0, 1) and x direction (1, 0, 0), a profile line along x is square to the
  // normal and to the third direction, so it must not turn. A line slanted within the plane is
  // square to the normal alone.
  return {normal, xDirection, GetNormalDir(normal, xDirection)};
}

// What is square to two directions must not turn. What is square to one may only turn about it.
std::optional<ConfigureManagerBase::OrthoLock> ConfigureManagerBase::FindOrthoLock(const RefDefPair& pair) const {
  GeometryDefinition geometry;
  const EntityClass kind = BXUtils().EntityGetGeometryDefinition(pair.entity, geometry);
  // An ellipse is judged by its reference direction, which lies in its plane, and not by its axis.
  const Dir own = kind == EntityClass::Ellipse ? geometry.refDirection : geometry.axis;
  std::vector<Dir> square = GetLockDirections(pair);
  // With the local directions, a plane whose normal is (0, 0, 1) keeps x and y, so it gets a lock
  // against turning. One with its normal along (1, 1, 0) keeps only z and may turn about that. One
  // along (1, 1, 1) keeps none and gets no lock.
  std::erase_if(square, [&](const Dir& direction) { return !AreDirsPerpendicular(own, direction); });

  const bool isSketchLine = kind == EntityClass::Line && BaseOf(interaction_)->IsSketchEntity(pair.entity);
  if (square.size() == 1 && (kind == EntityClass::Plane || isSketchLine)) {
    return OrthoLock{QOR::RuleTypeRelativeAngle, square.front(), own};
  }
  // The redundant faces are listed without an instance, so they say nothing of a pair that has
  // one.
  const bool isRedundant = !pair.instance && redundantRuleFaces_.contains(pair.entity);
  if (square.size() == 2 && !isRedundant) return OrthoLock{QOR::RuleTypeDoNotRotate, {}, own};
  return std::nullopt;
}

// Parts that are only placed turn as a whole. Their auxiliary bodies show the axes about which they could.
bool ConfigureManagerBase::CanDirectionBeLocked(const RefDefPair& pair, bool alsoEllipses) {
  const int entity = pair.entity;
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
  const bool isPositioned =
      behaviour == QOR::ReferenceBehaviourPositioning && !GetCoordinateSystemsOnAuxiliaryBodyOfEntity(entity).empty();
  // A pair with an instance goes on only if its part is positioned, and one without only if it is
  // not. So the same entity is not locked both in its part and in an instance.
  if (pair.instance ? !isPositioned : isPositioned || IsEntityOnBodyWithCoordinateSystem(entity)) return false;

  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!kernel.EntityIsFace(entity) && !BaseOf(interaction_)->EntityIsProfileOrSketchEdge(entity)) return false;
  const EntityClass kind = kernel.EntityGetGeometryClass(entity);
  // A closed ellipse has no two different ends: no vertices, or {5, 5}, make it whole, while {5,
  // 6} is an arc and is refused.
  const auto isWhole = [&] {
    const std::vector<int> ends = kernel.EdgeGetVertices(entity);
    return ends.size() != 2 || ends[0] == ends[1];
  };
  const bool hasAxis = kind == EntityClass::Plane || kind == EntityClass::Cylinder || kind == EntityClass::Cone ||
                       kind == EntityClass::Line || (alsoEllipses && kind == EntityClass::Ellipse && isWhole());
  // Pairs that CollectOrthoLockedEntities has entered are refused, which keeps a face from being
  // locked twice.
  return hasAxis && !orthoLockedPairs_.contains(pair) && IsFreeOfContourFlanges(entity);
}

// Only thickness faces at the ends of an open flange, which the edit leaves as it is.
bool ConfigureManagerBase::IsFreeOfContourFlanges(int face) {
  if (BaseOf(interaction_)->GetContourFlanges().empty()) return true;
  const auto* const positions =
      GetContourFlangePlatePositionsOfPlate(BaseOf(interaction_)->Model()->FaceGetPlate(face));
  // A plate without flange positions is free. Otherwise every position has to pass, so one that
  // fails is enough to refuse the face.
  return !positions || std::ranges::all_of(*positions, [&](const FlangePosition& position) {
    // Of five columns, 0 and 4 are at an end, and 1 to 3 are not. With one or two columns each is
    // at an end.
    const bool isAtEnd = position.column < 1 || position.column >= position.flange->GetColumnCount() - 1;
    return GetContourFlangeEditType(position.flange) == QOR::ContourFlangeEditType{} && position.flange->GetIsOpen() &&
           isAtEnd && BaseOf(interaction_)->Model()->FaceIsThicknessFace(face) && !GetContourFlangeStructure(face);
  });
}

void ConfigureManagerBase::CollectOrthoLockedEntities(const RefDefPair& pair) {
  const int entity = pair.entity;
  if (!BXUtils().EntityIsFace(entity)) {
    orthoLockedPairs_.insert(pair);
  } else if (IsInitialSeedOrOffsetOfSeed(entity, true, false) ||
             !BaseOf(interaction_)->Model()->FaceIsLayerFace(entity)) {
    // Such a face stands for itself: a seed that is a layer face does not enter the other layers
    // of its plate. Thickness faces are not entered, so CanDirectionBeLocked does not refuse them
    // on this account.
    if (!BaseOf(interaction_)->Model()->FaceIsThicknessFace(entity)) orthoLockedPairs_.insert(pair);
  } else {
    // The layer faces of a plate are entered together, under the same instance, so that one lock
    // does for all of them.
    for (const int face :
         KYMUtils::AskPlateLayerFaces(GetVersion(), BaseOf(interaction_)->Model()->FaceGetPlate(entity))) {
      orthoLockedPairs_.insert({face, pair.instance});
    }
  }
}

bool ConfigureManagerBase::IsExcludedFromOrtholock(const RefDefPair& pair) {
  return ortholockFaceExcluder_->IsExcluded(pair);
}

// A seed counts in every instance of its part.
void ConfigureManagerBase::InitialiseOrtholockExcluderSeeds(const Pairs& seeds) {
  Pairs ofPart;
  for (const RefDefPair& seed : seeds) ofPart.push_back({seed.entity, nullptr});
  // The instance is dropped first because CompleteForInstances adds instances only to pairs
  // without one. With instances A and B of a part, a seed of entity 12 in A becomes 12 alone, 12
  // in A and 12 in B. A second seed of 12 in B adds nothing, since repeated pairs are left out.
  ortholockFaceExcluder_->SetInitialSeeds(CompleteForInstances(ofPart));
}

}  // namespace VOVERAD019
