// Which entities get a rule of a kind.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureOptions.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/ReblendChainArray.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {

// Answers, for one entity at a time, whether it qualifies for a rule on its size, its direction,
// its sliding or its axis, and adds no rule itself. A test gives up at the first reason against,
// asking the manager about the edit and the kernel about the shape. Two sets carry state between
// calls: internalFreedom_ is just read here, while slidePrevention_ is written by its own test, so
// the order and number of those calls matter. The axis tests go from an entity to the class that
// shares its axis, and IsTurning tells them whether the edit turns something.
bool RuleGenerators::ShouldGenerateInternalFreedomRule(const RefDefPair& pair) {
  const int entity = pair.entity;
  if (internalFreedom_.contains(entity) || !manager_.CanSizeBeLocked(pair)) return false;
  // A blend in a reblend chain stays in the running only with axis locking on and a valid
  // configuration for it. With AxisLockingModeOff it is turned down before validity is asked.
  if (manager_.GetReblendChainData().ContainsTagAsBlend(entity)) {
    const bool isLocking = interaction_.GetConfigureOptions()->GetAxisLockingMode() != QOR::AxisLockingModeOff;
    if (!isLocking || !manager_.IsBlendUnderConfigurationValid(entity, nullptr)) return false;
  }
  if (manager_.GetEntityRecordFlag(entity, nullptr, nullptr, nullptr)) return false;
  const bool isPoint = interaction_.EntityIsProfileOrSketchEdge(entity) && kernel_.EdgeGetZeroLengthPoint(entity);
  if (isPoint || manager_.ShouldAddProfileArcHeightConstruction(entity)) return false;
  const auto radii = manager_.TestGetEntitiesWithImpliedRadiusCache().IsRadiusConstrained(entity);
  const bool isEllipse = kernel_.EntityGetGeometryClass(entity) == EntityClass::Ellipse;
  // An ellipse has two radii, so it is settled only when both flags are set: isConstrained true
  // with isMinorConstrained false still gives true, where a cylinder with isConstrained true gives
  // false.
  return !radii.isConstrained || (isEllipse && !radii.isMinorConstrained);
}

bool RuleGenerators::ShouldGenerateCantedRule(const RefDefPair& pair) {
  const int entity = pair.entity;
  // The ends of a relation that the edit drives may keep their directions, but not the faces that it lists itself.
  const bool isListed = manager_.IsInitialSeedEntity(entity) && manager_.GetOperationsManager()->EditsListedFaces();
  if (!manager_.CanDirectionBeLocked(pair, true) || isListed || manager_.IsRefDefPairSelected(pair) ||
      manager_.IsEffectivelySelectedOrScaled(pair)) {
    return false;
  }
  std::vector<WrapCut*> wrapCuts;
  if (kernel_.EntityIsFace(entity) && interaction_.FaceIsWrapCutFace(entity, wrapCuts)) return false;
  if (interaction_.EntityIsProfileOrSketchEdge(entity) && kernel_.EdgeGetZeroLengthPoint(entity)) return false;
  const bool isOfChamfer = manager_.IsChamfer(entity) || manager_.IsInOffsetRelationWithChamfer(entity);
  // A chamfer, or what is offset from one, gets the rule only if the purity manager reports it
  // impure. Anything else that came this far gets it without that question.
  return !isOfChamfer || manager_.Purity().QueryEntityImpurity(entity);
}

// A cone can move along its axis and look the same. One that belongs to a feature or a slot is held by that.
bool RuleGenerators::ShouldGenerateSlidePreventionRule(const RefDefPair& pair) {
  const int face = pair.entity;
  // The face is entered before its shape is looked at, so a second call returns false even where
  // the first returned true. Pairs with an instance drop out earlier and leave no mark in the set.
  if (pair.instance || !slidePrevention_.insert(face).second || !kernel_.EntityIsFace(face)) return false;
  if (kernel_.EntityGetGeometryClass(face) != EntityClass::Cone) return false;
  // A bevel would open or close instead, and be another one where the top of its boss is dragged.
  if (!BaseOf(interaction_).GetConfigureOptions()->GetLockConeHalfAngle() && !manager_.IsDrafted(face)) return false;
  if (manager_.GoesWithRim(face) || manager_.IsEntityOnBodyWithCoordinateSystem(face) ||
      manager_.IsRefDefPairSelected(pair) || manager_.IsBeingReplaced(face) ||
      manager_.TestGetRedundantRuleFaces().contains(face) ||
      manager_.HasRelationOfTypeToDrag(face, QOR::RelationTypeHalfAngle)) {
    return false;
  }
  std::vector<int> unders;
  const int feature = interaction_.Model()->TopolGetRigidFeature(face);
  // Without a rigid feature the list stays empty and the slot test alone decides. One entry in it
  // is enough to rule the cone out.
  if (feature) KYMUtils::AskFeatureUnders(feature, *interaction_.GetFeatureMultipleBodyParameters(feature), unders);
  std::vector<Slotdog> slots;
  return unders.empty() && !interaction_.FaceFindSlotdogs(face, slots);
}

// Axes stay where something turns about one of them.

bool RuleGenerators::IsTurning() const {
  const OperationsManager& operations = *manager_.GetOperationsManager();
  const auto isAngle = [](const Relation* relation) {
    return relation->GetRelationType() == QOR::RelationTypeAngle ||
           relation->GetRelationType() == QOR::RelationTypePlanarAngle;
  };
  switch (operations.GetFirstOperationType()) {
    case QOR::OperationTypeDragRotate:
    // An edit of a class counts as turning, whatever the type of that class.
    case QOR::OperationTypeEquivalenceClass:
      return true;
    case QOR::OperationTypeRelation: {
      const auto changed = operations.GetRelationsToChange();
      const auto added = operations.GetRelationsAdded();
      // Changed relations go before added ones, and the first of the set speaks for the rest: a
      // changed distance beside an added angle gives false. With neither changed nor added
      // relations the answer is true.
      if (!changed.empty()) return isAngle(*changed.begin());
      return added.empty() || isAngle(*added.begin());
    }
    default:
      return false;
  }
}

// A cylinder on the rotate axis passes whatever the operation is. Anything else needs an edit that
// turns and a same-axis class that passes EquivalenceClassAxisIsLockable.
bool RuleGenerators::EntityAxisIsLockable(int entity) {
  const bool isCylinder = kernel_.EntityGetGeometryClass(entity) == EntityClass::Cylinder;
  if (isCylinder && manager_.EntityIsOnRotateAxis(entity)) return true;
  const Reference* const reference = IsTurning() ? FindReference({entity, nullptr}) : nullptr;
  const EquivalenceClass* const axis = reference ? GetSameAxisEquivalenceClass(*reference) : nullptr;
  // The type is checked again because GetSameAxisEquivalenceClass may hand back an identical class
  // that has no same-axis parent.
  return axis && axis->GetClassType() == QOR::EquivalenceClassTypeSameAxis && EquivalenceClassAxisIsLockable(*axis);
}

// Holes and pins that lie on one axis, one of them round all about.
bool RuleGenerators::EquivalenceClassAxisIsLockable(const EquivalenceClass& equivalenceClass) {
  const Pairs members = equivalenceClass.GetAllReferences(true);
  const auto isCylinderFace = [this](const RefDefPair& pair) {
    return kernel_.EntityIsFace(pair.entity) && !interaction_.IsProfileOrSketchEntity(pair.entity) &&
           kernel_.EntityGetGeometryClass(pair.entity) == EntityClass::Cylinder;
  };
  // The members share one axis, so the first that is off the rotate axis ends this search, and the
  // count below decides.
  for (const RefDefPair& member : members) {
    if (!manager_.EntityIsOnRotateAxis(member.entity)) break;
    if (isCylinderFace(member)) return true;
  }
  const auto isWhole = [&](const RefDefPair& pair) {
    return isCylinderFace(pair) && kernel_.FaceGetPeriodicity(pair.entity).first;
  };
  // A full cylinder and a half-round one pass. Two half-round ones fail for want of a whole one,
  // and a full cylinder with nothing but a line on its axis fails the count, which must be at
  // least 2.
  return std::ranges::any_of(members, isWhole) && std::ranges::count_if(members, isCylinderFace) > 1;
}

}  // namespace VOVERAD019
