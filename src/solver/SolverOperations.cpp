// What the staged operation and the configure tell the solver before and between solves.

#include <algorithm>

#include "host/Enums.h"
#include "host/Result.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/SolverRelationTrial.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/patterns/SolverScaledEntity.h"

namespace VOVERAD019 {

void Solver::SetBondDriving(Bond* bond) {
  if (bond && bond->DoesQuaSenNodeExist()) bondsForBetweenStatusCheck_.insert(bond);
}

void Solver::SetRelationDriving(Relation* relation) {
  const SolverRelation* const known = GetSolverRelation(relation);
  if (!known) return;
  // Of several edges the sum is driven, and some may be fixed.
  if (relation->GetRelationType() == QOR::RelationTypeLength && known->GetBonds().size() > 1) return;
  for (Bond* const bond : known->GetBonds()) {
    SetBondDriving(bond);
    // The others hold the ends across the plane in which the angle is seen. Both may be fixed.
    if (relation->GetRelationType() == QOR::RelationTypePlanarAngle) break;
  }
}

void Solver::SetEquivalenceClassDriving(EquivalenceClass* equivalenceClass) {
  SolverEquivalenceClass* const known = FindSolverEquivalenceClass(equivalenceClass);
  if (!known) return;
  for (Bond* const bond : known->GetBonds()) {
    if (bond->DoesQuaSenNodeExist()) ecBondsForBetweenStatusCheck_.insert(bond);
  }
}

// The library configures without what the operation drives.
bool Solver::RemoveDrivingDimensionsFromQSN() {
  for (Bond* const bond : drivingDimensions_) bond->RemoveFromQuaSen();
  return true;
}

void Solver::SetOperationDrivenRelation(Relation* relation, std::optional<double> value) {
  editedRelations_.insert(relation);
  if (value) editedRelationValues_.emplace_back(relation, *value);
}

bool Solver::IsOperationDrivenRelation(Relation* relation, std::optional<double>* value) const {
  if (value) {
    value->reset();
    for (const auto& [driven, given] : editedRelationValues_) {
      if (driven == relation) *value = given;
    }
  }
  return editedRelations_.contains(relation);
}

bool Solver::SetRelationNonRigid(const Relation* relation) {
  SolverRelation* const known = GetSolverRelation(relation);
  return known && known->SetNonRigid();
}

bool Solver::SetRelationValue(const Relation* relation, double value) {
  SolverRelation* const known = GetSolverRelation(relation);
  return known && known->SetValue(value);
}

// The geometries of the bases are made anew.
void Solver::SetOffsetCurves(const std::set<int>& bases, const std::vector<int>& curves) {
  for (const int base : bases) offsetCurveBaseGeometries_[base] = nullptr;
  solveEntityList_ = curves;
}

bool Solver::SetGeometryAltTopol(int entity, int alternative) {
  const std::vector<Geometry*> geometries = FindGeometries(entity);
  return !geometries.empty() && std::ranges::all_of(geometries, [alternative](Geometry* geometry) {
    if (geometry->GetAltGeomTag()) return false;
    geometry->SetAltFEVTag(alternative);
    return true;
  });
}

// Tries the conditions one after the other, each on top of those that hold. What they have moved stays when they go.
QOR::ResultType Solver::DoSnappingConditions(const std::vector<Object*>& conditions,
                                             std::vector<QOR::SnappingConditionStatus>* statuses) {
  RemoveDrivingDimensionsFromQSN();
  if (statuses) statuses->assign(conditions.size(), QOR::SnappingConditionStatusNotTried);
  const auto setStatus = [statuses](std::size_t index, QOR::SnappingConditionStatus status) {
    if (statuses) (*statuses)[index] = status;
  };

  // The library passes over a bond between geometries that cannot move.
  const auto solve = [this](const Relation* relation) {
    if (SolveSystem(nullptr, false) == SolvedStatus::Solved && !Holds(*GetSolverRelation(relation))) {
      solvedStatus_ = SolvedStatus::BetweenFixed;
    }
    return solvedStatus_ == SolvedStatus::Solved;
  };

  QOR::ResultType result = QOR::ResultTypeSuccess;
  SolverRelationTrial::Trials kept;
  for (std::size_t i = 0; i < conditions.size() && solvedStatus_ == SolvedStatus::Solved; ++i) {
    SolverRelationTrial::Trials trial;
    auto* const relation = dynamic_cast<Relation*>(conditions[i]);
    if (relation) trial.push_back(SolverRelationTrial::Create(*this, *relation, result));
    if (relation && result == QOR::ResultTypeSuccess && solve(relation)) {
      setStatus(i, QOR::SnappingConditionStatusApplied);
      kept.push_back(std::move(trial.front()));
      continue;
    }
    setStatus(i, QOR::SnappingConditionStatusGivenUp);
    SolverRelationTrial::UndoAndDeleteAll(trial);
    if (i > 0) SolveSystem(nullptr, false);
    break;
  }

  for (Bond* const bond : drivingDimensions_) bond->AddToQuaSen();
  SolverRelationTrial::UndoAndDeleteAll(kept);
  return result;
}

}  // namespace VOVERAD019
