/*
 * Ties a geometry to one of the fixed axis lines of the dimension system, parallel or
 * perpendicular, as the rule asks. The lines are fetched into a list that later calls search by
 * direction, so they must be generated before a bond is asked for; with an empty list no rule
 * finds its axis and the answer is null.
 */
#include "solver/rules/HardOrthoLockingConstruction.h"

#include <algorithm>

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "relations/records/RuleData.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

void HardOrthoLockingConstruction::GenerateFixedBaseAxisLines(DimSys& dimSys) {
  fixedBaseAxisLines_ = dimSys.GenerateFixedBaseAxisLines();
}

TypedBond* HardOrthoLockingConstruction::CreateOrthoLockingBond(const RuleData& rule,
                                                                const std::vector<GeometryBase*>& geometries) {
  const bool keepsDirection = rule.GetType() == QOR::RuleTypeDoNotRotate;
  if (!keepsDirection && rule.GetType() != QOR::RuleTypeRelativeAngle) return nullptr;
  const auto axis = std::ranges::find_if(fixedBaseAxisLines_, [&rule](const GeometryBase* line) {
    Dir direction;
    return line->GetDirection(direction, true) && AreVecsParallel(direction, rule.GetTranslateDirOrAxis());
  });
  if (axis == fixedBaseAxisLines_.end()) return nullptr;

  // The vector must hold at least one geometry by now; those after the first are not looked at.
  GeometryBase* locked = geometries.front();
  TypedBond* bond = TypedBond::Create(locked->GetDimSys(),
                                      keepsDirection ? DimSysDTypeParallel : DimSysDTypePerpendicular, locked, *axis);
  if (bond) bond->AddToQuaSen();
  return bond;
}

}  // namespace VOVERAD019
