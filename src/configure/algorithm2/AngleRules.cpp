#include "configure/algorithm2/AngleRules.h"

#include "configure/algorithm2/ConfigureManager2.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

void AngleRules::DefineRulesForChangedAngles() {
  const OperationsManager::Relations changed = manager_.GetOperationsManager()->GetRelationsToChange();
  if (changed.size() == 1 && (*changed.begin())->GetRelationType() == QOR::RelationTypePlanarAngle) {
    Relation& angle = **changed.begin();
    if (!DefinePlanarAngleRelationRules(angle)) DefineAngleRelationRules(angle);
  } else if (!interaction_.GetProfiles().empty()) {
    for (Relation* const relation : changed) {
      if (relation->GetRelationType() == QOR::RelationTypeAngle) DefineAngleRelationRules(*relation);
    }
  }
}

void AngleRules::RecordRotationPoints() {
  auto& recorded = interaction_.GetUnitAccessData().planarAngleRelationRotationPoints;
  for (const RotationPoint& point : rotationPoints_) {
    const ConfigureRule& rule = manager_.GetRules().GetRules().at(point.rulePosition);
    if (rule.GetConfigureRuleStatus(manager_.GetSolver()) == ConfigureRule::NotAdded) continue;
    recorded.emplace_back(point.position, point.instance ? point.instance->GetTag() : 0);
  }
}

}  // namespace VOVERAD019
