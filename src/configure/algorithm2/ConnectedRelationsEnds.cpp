// Ends of relations that lean on others: they stay where those stay, and follow them where they move.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// An end of a relation stays when what supports it does, or when nothing better can be found.
void ConnectedRelations::AddConnectedRelationEndData(const RefDefPair& pair) {
  Reference* const reference = FindReference(pair);
  if (!reference || reference->GetRelations().empty()) return;
  if (AreRelationsOfReferenceOnOneCoordinateSystemBody(*reference)) return;
  // Filled in by the call in the switch, and read only in the default branch, where the end is
  // free to move.
  bool hasOwnRelation = false;
  switch (manager_.DetermineSupportingReferenceBehaviour(reference, &hasOwnRelation)) {
    case QOR::RelationEndBehaviourTypeFixed:
      // A fixed end is reported to the solver as found data. A potentially fixed one only gets
      // rules, through HoldRelationEnd.
      manager_.AddFoundDataToSolver(
          {.type = ConfigureFoundDataType::FixedEntity, .entity = pair.entity, .instance = pair.instance});
      break;
    case QOR::RelationEndBehaviourTypePotentiallyFixed:
      HoldRelationEnd(*reference);
      break;
    default: {
      const ConfigureOptions& options = *BaseOf(interaction_).GetConfigureOptions();
      const bool isPreferred = options.GetRuleBehaviour(QOR::ConfigureRuleBehaviourTypeDirectedDistance);
      if (hasOwnRelation && isPreferred) AddRulesOfMovingRelationEnd(*reference);
    }
  }
}

void ConnectedRelations::HoldRelationEnd(Reference& reference) {
  OperationsManager& operations = *manager_.GetOperationsManager();
  const RefDefPair pair = reference.GetRefDefPair();
  // Faces that may tip in an adaptive lift get no rule at all, neither against moving nor against
  // turning.
  if (operations.GetAdaptiveLiftPotentialTippingFaces().contains(pair)) return;
  std::vector<ConfigureRule> rules = {ConfigureRule(QOR::RuleTypeDoNotMove, {pair})};

  const bool hasWires =
      !BaseOf(interaction_).GetProfiles().empty() || !BaseOf(interaction_).GetThreeDSketches().empty();
  // Without profiles or 3D sketches the list stays empty, so isTurned is false and only the rule
  // against moving is made.
  const std::vector<Relation*> relations = hasWires ? reference.GetRelations() : std::vector<Relation*>();
  const bool isTurned = std::ranges::any_of(relations, [&](const Relation* relation) {
    const bool isAngle = relation->GetRelationType() == QOR::RelationTypeAngle ||
                         relation->GetRelationType() == QOR::RelationTypePlanarAngle;
    return isAngle && relation->HasEndData(&reference) &&
           (operations.IsRelationBeingChanged(relation) || operations.IsRelationOrEquivalenceClassBeingAdded(relation));
  });
  // An angle that is being changed or added could be met by turning this end, which the rule
  // against moving alone does not name.
  if (isTurned) rules.emplace_back(QOR::RuleTypeDoNotRotate, ConfigureRule::Pairs{pair});
  for (const ConfigureRule& rule : rules) manager_.AddNewRule(rule);
  // The rules are added one by one first and then grouped, so the cluster holds one rule, or two
  // if an angle is involved.
  manager_.DefineRuleCluster({ConfigureRuleCluster::RelationEndData, rules});
}

namespace {

struct DirectedDistances {
  std::vector<const Relation*> relations;
  Dir direction;
};

// Those along a given direction that the edit changes. None when they go different ways.
DirectedDistances GetChangedDirectedDistances(const Reference& reference, const OperationsManager& operations) {
  DirectedDistances changed;
  for (const Relation* const relation : reference.CollectRelationsOfType(QOR::RelationTypeDirectedDistance)) {
    // The third reference gives the direction, so a distance without one is passed over. Unchanged
    // distances drop out here too, before directions are compared: a changed one along X and an
    // unchanged one along Y still give X.
    if (relation->GetNumReferences() != 3 || !operations.IsRelationBeingChanged(relation)) continue;
    GeometryDefinition along;
    BXUtils().EntityGetGeometryDefinition(relation->GetReference(2)->GetEntityTag(), along);
    if (changed.relations.empty()) changed.direction = along.axis;
    // The first changed distance sets the direction for all. Two along X are both kept, whereas
    // one along X and one along Y give an empty result, and the end then gets no rules.
    if (!AreDirsParallel(along.axis, changed.direction)) return {};
    changed.relations.push_back(relation);
  }
  return changed;
}

bool IsPoint(const ReferenceBase& reference) {
  return BXUtils().EntityGetGeometryClass(reference.GetEntityTag()) == EntityClass::Point;
}

bool IsFixedPoint(const Relation& relation, const ReferenceBase& end) {
  const Relation::EndData* const data = relation.GetEndData(&end);
  // One fixed support is enough. A reference without end data, or one that is not a point, does
  // not count.
  return data && IsPoint(end) && std::ranges::any_of(data->supports, [](const auto& support) {
           return support.second == QOR::RelationEndBehaviourTypeFixed;
         });
}

}  // namespace

// A distance that is changed along a direction moves the end along it, with the plate or the face that it leans on.
void ConnectedRelations::AddRulesOfMovingRelationEnd(Reference& reference) {
  const int entity = reference.GetEntityTag();
  const bool isLayerFace = BaseOf(interaction_).Model()->FaceIsLayerFace(entity);
  // A thickness face that is not a layer face gets no rules. For a layer face the connected sheet
  // metal is brought in first, as its plate takes part in the rules.
  if (!isLayerFace && BaseOf(interaction_).Model()->FaceIsThicknessFace(entity)) return;
  if (isLayerFace) manager_.SheetMetal().AddConnectedSheetMetalData(reference.GetRefDefPair());

  const int plate = isLayerFace ? BaseOf(interaction_).Model()->FaceGetPlate(entity) : 0;
  // Without a layer face there is no plate to move, and the rules go in as a preference cluster.
  const auto behaviour =
      isLayerFace ? ConfigureRuleCluster::RelationEndDataMoving : ConfigureRuleCluster::RelationEndDataMovingPreference;
  const DirectedDistances changed = GetChangedDirectedDistances(reference, *manager_.GetOperationsManager());
  for (const Relation* const relation : changed.relations) {
    const std::vector<ConfigureRule> rules = MakeMovingEndRules(*relation, reference, changed.direction, plate);
    for (const ConfigureRule& rule : rules) manager_.AddNewRule(rule);
    if (!rules.empty()) manager_.DefineRuleCluster({behaviour, rules});
  }
}

std::vector<ConfigureRule> ConnectedRelations::MakeMovingEndRules(const Relation& relation, Reference& support,
                                                                  const Dir& direction, int plate) const {
  const std::vector<ReferenceBase*> ends = relation.IsReferenceAMovingSupport(&support);
  // There must be exactly one end that moves with the support. With none there is nothing to
  // shift, and with two the distance would not change by moving the support.
  if (ends.size() != 1) return {};
  const ReferenceBase& end = *ends.front();
  // The ends are references 0 and 1, and 2 is the direction: if the moving end is 0 the other is
  // 1, otherwise it is 0.
  const ReferenceBase& other = *relation.GetReference(relation.GetReference(0) == &end ? 1 : 0);
  std::vector<ConfigureRule> rules;
  if (IsFixedPoint(relation, other)) {
    // Holding the far point makes the change of distance show at the moving end. This rule can be
    // the only one returned, if the end is neither a point nor the centre of a face.
    rules.emplace_back(QOR::RuleTypeDoNotMove, ConfigureRule::Pairs{other.GetRefDefPair()});
  }
  const bool isCentreOfFace =
      !plate && &end == &support && relation.GetRelationSubtype(&end) == QOR::RelationSubtypeCentre;
  if (!IsPoint(end) && !isCentreOfFace) return rules;

  ConfigureRule::Pairs pairs = {end.GetRefDefPair()};
  // The plate goes in front of the end, so plate 7 and point 12 give the pairs 7, 12; without a
  // plate the end stands alone.
  if (plate) pairs.insert(pairs.begin(), {plate, nullptr});
  // A reference into the vector, valid only as long as nothing more is appended to it.
  ConfigureRule& moved = rules.emplace_back(QOR::RuleTypeTranslateInDir, pairs, Vec(direction));
  moved.isExternallyVisible = false;
  // The pair names the whole face, so the subtype narrows the rule to its centre, which is what
  // the relation measures from.
  if (isCentreOfFace && !IsPoint(end)) moved.SetRefDefGeometrySubType(end.GetRefDefPair(), GeometrySubtype::Centre);
  return rules;
}

}  // namespace VOVERAD019
