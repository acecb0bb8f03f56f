/*
 * Turns angle relations that are about to change into rules saying what holds still while the ends
 * turn. A single planar angle is first tried as sheet metal, where the bends next to it are held;
 * failing that, and for general angles, an axis is worked out and the ends are held about it or
 * about points near it. Rules go to the manager one by one and are then grouped into clusters.
 * Positions of rotation points are kept with the index of their rule, so that RecordRotationPoints
 * can later report those the solver took up.
 */
#include "configure/algorithm2/AngleRules.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/HeldByHost.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// The sheet metal way is tried when a planar angle is the one relation that changes, with the
// general way as its fallback. Among several changed relations, those of type RelationTypeAngle
// get rules here and others are passed over.
void AngleRules::DefineRulesForChangedAngles() {
  const OperationsManager::Relations changed = manager_.GetOperationsManager()->GetRelationsToChange();
  if (changed.size() == 1 && (*changed.begin())->GetRelationType() == QOR::RelationTypePlanarAngle) {
    Relation& angle = **changed.begin();
    if (!DefinePlanarAngleRelationRules(angle)) DefineAngleRelationRules(angle);
  } else {
    for (Relation* const relation : changed) {
      if (relation->GetRelationType() == QOR::RelationTypeAngle) DefineAngleRelationRules(*relation);
    }
  }
}

// Needs the solver's outcome, since points whose rule was not added are left out. A point without
// an instance is recorded with tag 0.
void AngleRules::RecordRotationPoints() {
  auto& recorded = interaction_.GetUnitAccessData().planarAngleRelationRotationPoints;
  for (const RotationPoint& point : rotationPoints_) {
    const ConfigureRule& rule = manager_.GetRules().GetRules().at(point.rulePosition);
    if (rule.GetConfigureRuleStatus(manager_.GetSolver()) == ConfigureRule::NotAdded) continue;
    recorded.emplace_back(point.position, point.instance ? point.instance->GetTag() : 0);
  }
}

// Sheet metal: the bends beside the angle stay, and the plates turn about them.
bool AngleRules::DefinePlanarAngleRelationRules(Relation& relation) {
  const auto [first, second] = DetermineConnectorsToFixForPlanarAngleRelation(relation);
  if (!first.connector || !second.connector) {
    // HoldLineOfPlate may add a rule of its own, yet the result is still false, so the caller goes
    // on to DefineAngleRelationRules as well.
    HoldLineOfPlate(relation);
    return false;
  }
  // A bend that joins both plates comes back as both first and second, and must be listed once to
  // get a single rule.
  std::vector<int> connectors = {first.connector};
  if (second.connector != first.connector) connectors.push_back(second.connector);
  for (const int connector : connectors) manager_.SheetMetal().AddConnectedSheetMetalJoint(connector);
  // Puts the nearer bend first in the cluster: with distances 5 and 2 the second connector leads.
  // A shared bend has distance 0 on both sides and stays as it is.
  if (second.distance < first.distance) std::ranges::reverse(connectors);
  std::vector<ConfigureRule> rules;
  for (const int connector : connectors) {
    rules.push_back(ConfigureRule::CreateDoNotMoveConnectorRule(connector));
    manager_.AddNewRule(rules.back());
  }
  manager_.DefineRuleCluster({ConfigureRuleCluster::RelationEndDataMoving, rules});
  return true;
}

// Two border faces of one plate turn about the line that the angle is seen along.
void AngleRules::HoldLineOfPlate(Relation& relation) {
  if (relation.GetNumReferences() < 3) return;
  const int faces[] = {relation.GetReference(0)->GetEntityTag(), relation.GetReference(1)->GetEntityTag()};
  const RefDefPair line = relation.GetReference(2)->GetRefDefPair();
  // The third reference must be a true line, as it is held as the axis. Two thickness faces of
  // different plates fail here too, since holding one line would not describe how they turn.
  const bool isOfPlate =
      std::ranges::all_of(faces, [this](int face) { return interaction_.Model()->FaceIsThicknessFace(face); }) &&
      interaction_.Model()->FaceGetPlate(faces[0]) == interaction_.Model()->FaceGetPlate(faces[1]) &&
      kernel_.EntityGetGeometryClass(line.entity) == EntityClass::Line;
  if (!isOfPlate) return;
  const ConfigureRule rule(QOR::RuleTypeDoNotMove, {line});
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::PlanarAngleAxis, {rule}});
}

// Tries in order: one axis for both ends, if it is common and matters elsewhere in the model; then
// separate points for each end; and for profile edges the axis after all. Faces that don't reach
// the axis get no rotation rule. The coincidence rules come first and stand even when no axis is
// found.
void AngleRules::DefineAngleRelationRules(Relation& relation) {
  if (relation.GetNumReferences() == 3) DefineAngleEndCoincidenceRules(relation);
  const std::optional<Axis> axis = GetIntersectionAxisForAngleRelation(relation);
  if (!axis) return;
  const bool isOfProfile = interaction_.EntityIsProfileEdge(relation.GetReference(0)->GetEntityTag());
  if (axis->isCommon && IsIntersectionSignificantForGlobalAxis(relation, *axis)) {
    CreateAngleIntersectionAxisRules(relation, *axis);
  } else if (!isOfProfile && !DoEndsReach(relation, *axis)) {
    return;
  } else if (const auto pivots = FindRotationPointsForAngleRelationEnds(relation, *axis)) {
    for (const auto& [end, points] : *pivots) CreateAngleEndRotationPointRules(relation, *end, points);
  } else if (isOfProfile) {
    CreateAngleIntersectionAxisRules(relation, *axis);
  }
}

// What lies in the plane of an end, and was given to move with it, stays there.
void AngleRules::DefineAngleEndCoincidenceRules(Relation& relation) {
  // Reads the plane where the instance places it, so that ends and supports of different instances
  // can be compared. False means that the entity is not planar.
  const auto getPlane = [this](const ReferenceBase& reference, GeometryDefinition& plane) {
    const Xform placement = reference.GetInstance() ? reference.GetInstance()->GetXform() : Xform();
    return kernel_.EntityGetGeometryDefinition(reference.GetEntityTag(), plane, &placement) == EntityClass::Plane;
  };
  for (int i = 0; i < 2; ++i) {
    const ReferenceBase* const end = relation.GetReference(i);
    const Relation::EndData* const data = relation.GetEndData(end);
    GeometryDefinition plane;
    if (!data || !getPlane(*end, plane)) continue;
    for (const auto& [support, behaviour] : data->supports) {
      GeometryDefinition other;
      // With the end in the plane z = 0, a support in z = 0 gets a rule, while one in z = 5 is
      // skipped. The end itself can be among its supports and would otherwise be paired with
      // itself.
      if (!support || support == end || !getPlane(*support, other) ||
          !ArePlanesCoincident(plane.position, plane.axis, other.position, other.axis)) {
        continue;
      }
      ConfigureRule rule(QOR::RuleTypeKeepCoincident, {end->GetRefDefPair(), support->GetRefDefPair()});
      rule.isExternallyVisible = false;
      manager_.AddNewRuleWithCluster(rule, ConfigureRuleCluster::PlanarAngleEndKeepCoi);
    }
  }
}

namespace {

// Common start of the axis rule and the point rules. The caller must add the rotation details,
// which tell the two kinds apart.
ConfigureRule MakeRotationRule(const std::vector<RefDefPair>& pairs) {
  ConfigureRule rule(QOR::RuleTypeDoNotMove, pairs);
  rule.internalRuleType = RuleData::PlanarAngle;
  rule.isExternallyVisible = false;
  return rule;
}

}  // namespace

void AngleRules::CreateAngleIntersectionAxisRules(Relation& relation, const Axis& axis) {
  const Pairs ends = {relation.GetReference(0)->GetRefDefPair(), relation.GetReference(1)->GetRefDefPair()};
  // Both ends go into one rule, so they share the axis. The details are set before the rule is
  // added, and the cluster gets that same rule.
  ConfigureRule rule = MakeRotationRule(ends);
  rule.SetPlanarAngleGlobalRotationDetails(axis.position, axis.direction, relation.GetTag());
  rule.SetIsPlanarAngleGlobalRotation(true);
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::PlanarAngleAxis, {rule}});
  if (interaction_.EntityIsProfileEdge(ends.front().entity)) KeepRotationRigid(relation, ends, rule);
}

void AngleRules::CreateAngleEndRotationPointRules(Relation& relation, const ReferenceBase& end, const Pivots& pivots) {
  std::vector<Vec> positions;
  std::set<int> entities;
  for (const PivotVertexData& pivot : pivots) {
    positions.push_back(pivot.position);
    // The set merges what several pivots name: further entities {7, 9} and {9} give two rules, for
    // 7 and 9.
    entities.insert(pivot.furtherEntities.begin(), pivot.furtherEntities.end());
  }
  ConfigureRule rotation = MakeRotationRule({end.GetRefDefPair()});
  rotation.SetPlanarAngleLocalRotationDetails(positions, relation.GetTag());
  // The position in the manager's list is kept, because RecordRotationPoints looks the rule up by
  // it.
  const int rulePosition = manager_.AddNewRule(rotation).position;
  std::vector<ConfigureRule> rules = {rotation};
  for (const int entity : entities) {
    ConfigureRule rule(QOR::RuleTypeDoNotMove, {{entity, nullptr}});
    rule.isExternallyVisible = false;
    rule.SetRefDefGeometrySubType({entity, nullptr}, GeometrySubtype::Axis);
    manager_.AddNewRule(rule);
    rules.push_back(rule);
  }
  manager_.DefineRuleCluster({ConfigureRuleCluster::RelationEndDataMoving, rules});
  if (interaction_.EntityIsProfileEdge(end.GetEntityTag()))
    KeepRotationRigid(relation, {end.GetRefDefPair()}, rotation);
  // One entry for each position; those of one end all point to the same rule.
  for (const Vec& position : positions) rotationPoints_.push_back({position, end.GetInstance(), rulePosition});
}

// Edges of a wire take the point about which they turn along, unless the host holds them.
void AngleRules::KeepRotationRigid(const Relation& relation, Pairs pairs, const ConfigureRule& rotation) {
  // `pairs` is a copy, so the caller's list stays whole. If the host holds all of them, no rule is
  // made.
  std::erase_if(pairs, [this](const RefDefPair& pair) { return IsHeldByHost(interaction_, pair.entity); });
  if (pairs.empty()) return;
  ConfigureRule rule(QOR::RuleTypeKeepRigid, pairs);
  rule.internalRuleType = RuleData::PlanarAngleRigid;
  rule.isExternallyVisible = false;
  rule.SetPlanarAngleRigidRuleDetails(relation.GetTag(), rotation);
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::AngleEndKeepRigid, {rule}});
}

}  // namespace VOVERAD019
