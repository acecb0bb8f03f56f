// Help data, which tells where on a curve or surface a relation acts: from the relation to its bond, and back as
// solved.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

bool SolverRelation::SetHelpData(TypedBond& bond, const std::vector<GeometryBase*>& geometries) const {
  const QOR::RelationType type = relation_.GetRelationType();
  const bool isSmoothness = type == QOR::RelationTypeEqualDirection || type == QOR::RelationTypeEqualCurvature;
  QOR::ResultType result{};
  if (isSmoothness && !relation_.HasRequiredCurveHelpData(&result) && result != QOR::ResultTypeSuccess) {
    solver_.SetSolveResult(result);
    return false;
  }

  BXUtils bx;
  HelpDataMap helpData;
  const Relation::References& references = relation_.GetReferences();
  for (std::size_t i = 0; i < references.size() && i < geometries.size(); ++i) {
    const HelpData* const stated = relation_.GetReferenceHelpData(references[i]);
    if (!stated) continue;
    HelpData& help = helpData[geometries[i]] = *stated;
    const int entity = references[i]->GetEntityTag();
    if (help.type == QOR::ReferenceHelpDataTypeParameter || help.type == QOR::ReferenceHelpDataTypeFixedParameter) {
      help.ConvertEllipseParameterToSolver(entity, *geometries[i]);
    }
    // A point that shows the place on a B-curve is a parameter to the library.
    Vec position;
    double parameter = 0;
    if (isSmoothness && help.helpPoint && bx.EntityGetGeometryClass(entity) == EntityClass::Bcurve &&
        relation_.EvaluateReferenceHelpPoint(references[i], position) &&
        bx.CurveParameteriseVector(bx.EdgeGetCurve(entity), position, &parameter)) {
      help.type = relation_.IsHelpPointAtCurveEnd() ? QOR::ReferenceHelpDataTypeFixedParameter
                                                    : QOR::ReferenceHelpDataTypeParameter;
      help.values = {parameter};
    }
  }
  if (!helpData.empty()) bond.SetHelpData(helpData, false);
  return true;
}

void SolverRelation::ReadBackHelpData() const {
  const auto* const bond = bonds_.empty() ? nullptr : dynamic_cast<const TypedBond*>(bonds_.front());
  if (!bond || !bond->DoesQuaSenNodeExist()) return;
  const DimSys& dimSys = solver_.GetDimSys();
  for (int i = 0; i < std::min(2, relation_.GetNumReferences()); ++i) {
    ReferenceBase* const reference = relation_.GetReference(i);
    const HelpData* const known = relation_.GetReferenceHelpData(reference);
    GeometryBase* const geometry = bond->GetGeom(i);
    if (!known || !geometry) continue;
    HelpData solved = *known;
    if (known->type == QOR::ReferenceHelpDataTypePosition) {
      solved.SetHelpPoint(dimSys.GetHelpPoint(bond, geometry));
    } else if (known->type == QOR::ReferenceHelpDataTypeParameter ||
               known->type == QOR::ReferenceHelpDataTypeFixedParameter) {
      // A free curve that keeps its height has a line in its place, and touches where it did.
      if (!dynamic_cast<const Geometry*>(geometry)) continue;
      solved.values = GetSolvedParameters(*bond, *geometry);
    } else {
      continue;
    }
    // That measures the relation, perhaps on a model that has not moved yet.
    const double value = relation_.GetValue();
    relation_.SetReferenceHelpData(reference, solved);
    relation_.SetValue(value);
  }
}

// The bond knows how an ellipse's parameter was turned into the library's.
std::vector<double> SolverRelation::GetSolvedParameters(const TypedBond& bond, GeometryBase& geometry) const {
  const DimSys& dimSys = solver_.GetDimSys();
  DimSysGType type{};
  if (geometry.GetGType(type) && !DimSysUtils::IsCurveType(type)) {
    const UV solved = dimSys.GetHelpParameters(&bond, &geometry);
    return {solved.u, solved.v};
  }
  double parameter = dimSys.GetHelpParameter(&bond, &geometry);
  HelpData given;
  if (bond.GetHelpData(&geometry, given)) given.ConvertEllipseParameterFromSolver(parameter);
  return {parameter};
}

// Values stay, but for a free one, which follows the model: others that the solve may change are driven. A relation
// without a bond is passed over, and one that the solve has done without keeps what it was told.
void Solver::ReadBackRelationsAfterSolve() {
  for (const auto& [key, solverRelation] : solverRelations_) {
    Relation& relation = solverRelation->GetRelation();
    const bool isFree = !relation.GetIsValueConstrained() && !IsOperationDrivenRelation(&relation);
    double measured = 0;
    bool isMeasured = false;
    if (isFree) relation.MeasureRelationValueAndValidate(measured, isMeasured);
    const double value = relation.GetValue();
    const double reached = isMeasured ? measured : relation.GetReachedValue(value);
    bool isSolved = false;
    const auto isHeld = [&] { return solverRelation->IsConfigured(isSolved) && isSolved; };
    if (reached != value && (isMeasured || isHeld())) relation.SetValue(reached);
    if (!relation.IsLoopOffsetRelation() && !solverRelation->IsValueReadBackAfterSolve()) {
      solverRelation->ReadBackHelpData();
    }
  }
}

}  // namespace VOVERAD019
