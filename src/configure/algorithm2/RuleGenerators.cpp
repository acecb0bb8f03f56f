/*
 * Turns the pairs of an expansion into rules that keep sizes, directions, axes and spacings from
 * changing. Each entry point first checks a configure option or whether there is anything to keep,
 * then filters the pairs and hands over to the manager or to a helper for that kind. Entities
 * already dealt with are remembered in sets, so that later expansions do not repeat their rules.
 */
#include "configure/algorithm2/RuleGenerators.h"

#include <algorithm>

#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

void RuleGenerators::GenerateInternalFreedomRules(const Pairs& pairs) {
  if (!BaseOf(interaction_).GetConfigureOptions()->IsAnySizeLocked()) return;
  for (const RefDefPair& pair : pairs) {
    // Has to run before the entity is put into internalFreedom_ below, as it does nothing for
    // entities that are already in there.
    KeepSizeOfAlike(pair);
    if (!ShouldGenerateInternalFreedomRule(pair)) continue;
    // Noted by entity alone, without the instance, and even if MakeSizeRules then returns no
    // rules.
    internalFreedom_.insert(pair.entity);
    for (const ConfigureRule& rule : manager_.MakeSizeRules(pair)) {
      manager_.AddNewRuleWithCluster(rule, ConfigureRuleCluster::SizeLocking);
    }
  }
}

// Drawn arcs that are to be as round as each other are locked, too, as long as nobody tells how round.
void RuleGenerators::KeepSizeOfAlike(const RefDefPair& pair) {
  const bool isLocked = BaseOf(interaction_).GetConfigureOptions()->GetLockCircleRadius();
  // Each condition has to hold: radius locking is on, the entity belongs to a profile, was not
  // noted before, has its size left to those alike, and can be locked.
  if (!isLocked || !BaseOf(interaction_).IsProfileEntity(pair.entity) || internalFreedom_.contains(pair.entity) ||
      !manager_.IsSizeLeftToAlike(pair.entity) || !manager_.CanSizeBeLocked(pair)) {
    return;
  }
  internalFreedom_.insert(pair.entity);
  AddHiddenRules({{QOR::RuleTypeKeepRadius, {pair}}}, ConfigureRuleCluster::SizeLocking);
}

void RuleGenerators::GenerateCantedRules(const Pairs& pairs) {
  const QOR::OrthoLockingMode mode = BaseOf(interaction_).GetConfigureOptions()->GetOrthoLockingMode();
  // The relationship based mode locks directions in any case; other modes do so only while the
  // manager generates behaviour rules, and Off never does.
  const bool isWanted = mode == QOR::OrthoLockingModeLocalXYZRelationshipBased ||
                        (mode != QOR::OrthoLockingModeOff && manager_.GeneratesBehaviourRules());
  if (isWanted && !pairs.empty()) LockDirections(pairs);
}

void RuleGenerators::GenerateBlendRadiusBehaviourRules(int blend) {
  const bool isChanged = manager_.TestGetBlendRadiusChangeRuleData().contains(blend);
  // The insert runs only for a changed blend. One that is met unchanged is not noted, so it can
  // still get its clusters when it has changed by a later call; after that, insert returns false
  // and nothing is made twice.
  if (isChanged && blendsWithRules_.insert(blend).second) MakeBlendBehaviourClusters(blend);
}

void RuleGenerators::GenerateSlidePreventionRules(const Pairs& pairs) {
  if (BaseOf(interaction_).GetConfigureOptions()->GetOrthoLockingMode() == QOR::OrthoLockingModeOff) return;
  for (const RefDefPair& pair : pairs) {
    if (!ShouldGenerateSlidePreventionRule(pair)) continue;
    AddHiddenRules({{QOR::RuleTypeDoNotSlide, {pair}}}, ConfigureRuleCluster::ConeSlidePrevention);
  }
}

void RuleGenerators::GenerateCoplaxisMemberRules(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) {
    // Entities of profiles and sketches are ruled out before any reference is looked up.
    const Reference* const reference =
        BaseOf(interaction_).IsProfileOrSketchEntity(pair.entity) ? nullptr : FindReference(pair);
    if (!reference) continue;
    for (const Relation* const relation : reference->CollectRelationsOfType(QOR::RelationTypeCoincident)) {
      for (const ReferenceBase* const other : relation->GetReferences()) {
        // A reference can have several coincident relations, and each other member with a coplaxis
        // plane is handled, so one pair may be kept in more than one plane.
        if (other != reference && other->GetCoplaxisPlaneCount() > 0) KeepInCoplaxisPlane(pair, *other);
      }
    }
  }
}

void RuleGenerators::GenerateAxisLockingRules(const Pairs& pairs) {
  if (BaseOf(interaction_).GetConfigureOptions()->GetAxisLockingMode() == QOR::AxisLockingModeOff) return;
  for (const RefDefPair& pair : pairs) {
    const bool isOpen =
        !pair.instance && !BaseOf(interaction_).IsProfileOrSketchEntity(pair.entity) && FindReference(pair);
    // The axis is asked about only for pairs without an instance that have a reference and lie
    // outside profiles and sketches.
    if (isOpen && EntityAxisIsLockable(pair.entity)) LockAxis(pair);
  }
}

void RuleGenerators::GenerateFacePatternSpacingRules(const Pairs& pairs) {
  if (!BaseOf(interaction_).GetPatterns().empty() && !pairs.empty()) KeepPatternSpacings(pairs);
}

void RuleGenerators::GenerateOwnedGeometryRules(const Pairs& pairs) {
  // Either kind of point is enough; with neither, the pairs are not walked at all.
  const bool hasPoints =
      !BaseOf(interaction_).GetCentrePoints().empty() || !BaseOf(interaction_).GetCoincidentPoints().empty();
  if (hasPoints && !pairs.empty()) KeepOwnedPoints(pairs);
}

}  // namespace VOVERAD019
