// Which entities get a rule of a kind.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {

// A cone can move along its axis and look the same. One that belongs to a feature or a slot is held by that.
bool RuleGenerators::ShouldGenerateSlidePreventionRule(const RefDefPair& pair) {
  const int face = pair.entity;
  if (pair.instance || !slidePrevention_.insert(face).second || !kernel_.EntityIsFace(face)) return false;
  if (kernel_.EntityGetGeometryClass(face) != EntityClass::Cone) return false;
  if (manager_.IsEntityOnBodyWithCoordinateSystem(face) || manager_.IsRefDefPairSelected(pair) ||
      manager_.IsBeingReplaced(face) || manager_.TestGetRedundantRuleFaces().contains(face) ||
      manager_.HasRelationOfTypeToDrag(face, QOR::RelationTypeHalfAngle)) {
    return false;
  }
  std::vector<int> unders;
  const int feature = interaction_.Model()->TopolGetRigidFeature(face);
  if (feature) KYMUtils::AskFeatureUnders(feature, *interaction_.GetFeatureMultipleBodyParameters(feature), unders);
  std::vector<Slotdog> slots;
  return unders.empty() && !interaction_.FaceFindSlotdogs(face, slots);
}

}  // namespace VOVERAD019
