// Rules that keep faces square to chosen directions, and axes where they are.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphPlate.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "solver/geometry/GeometryData.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"

namespace VOVERAD019 {

// What moves as one body is locked as one: first by what must hold, then by the rest.
void RuleGenerators::LockDirections(const Pairs& pairs) {
  const QOR::OrthoLockingMode mode = interaction_.GetConfigureOptions()->GetOrthoLockingMode();
  // The directions are worked out before any pair is processed, since FindOrthoLock is asked for a
  // lock from then on.
  manager_.CalculateOrthoLockingDirections();
  // Holds the pairs that are done with in this call. One that the hard pass puts off is not
  // entered, so the pass for all the rest still finds it.
  std::set<RefDefPair, RefDefPairLessThan> processed;
  EntityCollections& collections = manager_.GetExpansion().GetRigidCollections();
  const auto process = [&](const Pairs& members, OrthoLocking which) {
    for (const RefDefPair& pair : members) {
      if (!processed.contains(pair) && ProcessRDPForOrthoLocking(pair, which)) processed.insert(pair);
    }
  };
  // With principle planes the collections are left out and the pairs go straight to the last step.
  // The count is taken once, so collections that are added during the walk are not visited.
  const int count = mode == QOR::OrthoLockingModePrinciplePlanes ? 0 : static_cast<int>(collections.GetData().size());
  for (int i = 0; i < count; ++i) {
    const Pairs members = collections.GetData()[i];
    if (collections.IsCollectionIndexProcessedForOrtholocking(i) || manager_.AreAllEntitiesPure(members)) continue;
    // Take a collection with one pair whose lock is hard and one that is excluded. This pass adds
    // the hard rule and puts the other off, and the next adds the soft one, so hard rules come
    // first in the collection.
    if (mode == QOR::OrthoLockingModeLocalXYZRelationshipBased) process(members, OrthoLocking::HardOnly);
    process(members, OrthoLocking::All);
    collections.SetCollectionIndexProcessedForOrtholocking(i);
  }
  // Serves the pairs that no collection covered or whose collection was skipped. Those done above
  // are passed over.
  process(pairs, OrthoLocking::All);
}

// The result says whether the pair is done with, not whether a rule came of it. False comes back
// just for a soft lock in the hard pass; a pair without a lock is done at once and still goes to
// CollectOrthoLockedEntities.
bool RuleGenerators::ProcessRDPForOrthoLocking(const RefDefPair& pair, OrthoLocking which) {
  const QOR::OrthoLockingMode mode = interaction_.GetConfigureOptions()->GetOrthoLockingMode();
  const auto lock = ShouldGenerateCantedRule(pair) ? manager_.FindOrthoLock(pair) : std::nullopt;
  if (lock) {
    const bool isHard =
        mode == QOR::OrthoLockingModeLocalXYZRelationshipBased && !manager_.IsExcludedFromOrtholock(pair);
    if (which == OrthoLocking::HardOnly && !isHard) return false;
    const bool isWhole = lock->type == QOR::RuleTypeDoNotRotate;
    // The question also records the direction for the plate, so it must be asked once for a pair,
    // and only when a rule would follow.
    if (!IsLockedWithItsPlate(pair.entity, lock->own)) {
      AddOrtholockingRule(isHard, pair, lock->type, isHard && isWhole ? Vec(lock->own) : lock->direction);
    }
  }
  manager_.CollectOrthoLockedEntities(pair);
  return true;
}

// Asks and records in one. The first rigid thickness face to bring a direction gets false, so that
// its rule is added, and a later one with a parallel direction is covered by that rule. Directions
// along x, x and y on one plate give false, true and false.
bool RuleGenerators::IsLockedWithItsPlate(int thicknessFace, const Dir& direction) {
  const EntityClass kind = kernel_.EntityGetGeometryClass(thicknessFace);
  if (kind != EntityClass::Plane && kind != EntityClass::Cylinder) return false;
  const int plate = interaction_.Model()->FaceGetPlate(thicknessFace);
  const auto* const known = static_cast<const BehaviourGraphPlate*>(
      plate ? manager_.GetBehaviourGraph().FindObject(plate, BehaviourGraphObjectType::Plate) : nullptr);
  // Returning here, before the map is touched, keeps faces that are not rigid with their plate
  // from claiming a direction for it.
  if (!known || !known->IsRigidThicknessFace(thicknessFace)) return false;
  std::vector<Dir>& locked = lockedPlateDirections_[plate];
  if (std::ranges::any_of(locked, [&](const Dir& known) { return AreDirsParallel(known, direction); })) return true;
  locked.push_back(direction);
  return false;
}

// A hard rule is part of the structure, unless the host lets it go for this edit.
void RuleGenerators::AddOrtholockingRule(bool isHard, const RefDefPair& pair, QOR::RuleType type,
                                         const Vec& direction) {
  ConfigureRule rule(type, {pair}, direction);
  if (!isHard) {
    manager_.AddNewRuleWithCluster(rule, ConfigureRuleCluster::Ortholocking);
    return;
  }
  // Set before the update manager is asked, because the rule itself is what it looks up.
  rule.isHardRule = true;
  UpdateManager* const update = manager_.GetUpdateManager();
  // A hard rule that is being relaxed is replaced by its auto-relax form in a soft cluster. It
  // returns before the face is listed among the hard ones, so that list names faces whose rule
  // stays hard.
  if (update && update->GetOverdefiningRelationsAndECs().IsRuleBeingAutoRelaxed(rule)) {
    manager_.AddNewRuleWithCluster(ConfigureRule::CreateAutoRelaxHardOrtholockingRule(pair, type, &direction),
                                   ConfigureRuleCluster::SoftRelationsAndECs);
    return;
  }
  manager_.AddNewRule(rule);
  interaction_.GetUnitAccessData().hardOrtholockedFaces.push_back(pair.entity);
}

// Axes.

void RuleGenerators::LockAxis(const RefDefPair& pair) {
  Reference* const reference = FindReference(pair);
  EquivalenceClass* const members = GetSameAxisEquivalenceClass(*reference);
  RefDefPair target = pair;
  if (members) {
    // A class is held through its head, so one rule does for its members. Without a head there is
    // nothing to hold and no rule is made.
    Reference* const head = members->GetOrMakeHeadReference();
    if (!head) return;
    manager_.Relations().AddEquivalenceClassData(head, members);
    target = head->GetRefDefPair();
  }
  if (!target.entity) return;
  ConfigureRule rule(QOR::RuleTypeDoNotMove, {target});
  const bool isOfAxis = members && members->GetClassType() == QOR::EquivalenceClassTypeSameAxis;
  // The head of a same-axis class is used as it is. A lone entity, or the head of an identical
  // class, needs the subtype, or the rule would hold more than its axis.
  if (!isOfAxis) rule.SetRefDefGeometrySubType(target, GeometrySubtype::Axis);
  // The cluster goes by the pair that came in, not by the head that took its place in the rule.
  manager_.AddNewRuleWithCluster(rule, manager_.EntityIsOnRotateAxis(pair.entity)
                                           ? ConfigureRuleCluster::AxisLockingRotationAxis
                                           : ConfigureRuleCluster::AxisLockingHotdog);
}

// Identical entities share the axis of the class that theirs is in.
EquivalenceClass* RuleGenerators::GetSameAxisEquivalenceClass(const Reference& reference) {
  const std::vector<EquivalenceClass*> classes = reference.GetEquivalenceClasses();
  // With no class, or with several, there is no single one to choose, and the entity is treated as
  // standing alone.
  if (classes.size() != 1) return nullptr;
  EquivalenceClass* const own = classes.front();
  if (own->GetClassType() == QOR::EquivalenceClassTypeSameAxis) return own;
  if (!own->IsIdenticalClass()) return nullptr;
  for (EquivalenceClass* const parent : EquivalenceClassMemberAnalyser::GetParents(own)) {
    if (parent->GetClassType() == QOR::EquivalenceClassTypeSameAxis) return parent;
  }
  // No parent shares an axis, so the identical class itself is returned. Callers have to look at
  // its type before they take it for a class of axes.
  return own;
}

// The plane member must lie in at least one coplaxis plane, and the first is the one used. A pair
// along x, beside members along x, along y and at 45 degrees, gets two rules, since the slanted
// one is passed over.
void RuleGenerators::KeepInCoplaxisPlane(const RefDefPair& pair, const ReferenceBase& planeMember) {
  const Dir direction = GeometryData(pair).GetDirection();
  for (const ReferenceBase* const member : planeMember.GetCoplaxisPlanes().front()->GetMemberReferences()) {
    const Dir other = GeometryData(member->GetRefDefPair()).GetDirection();
    if (!AreDirsParallel(other, direction) && !AreDirsPerpendicular(other, direction)) continue;
    manager_.AddNewRuleWithCluster({QOR::RuleTypeRelativeAngle, {pair}, other}, ConfigureRuleCluster::CoplaxisMember);
  }
}

}  // namespace VOVERAD019
