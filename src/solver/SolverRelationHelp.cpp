// Help data, which tells where on a curve or surface a relation acts, goes from the relation to its bond.

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GeometryBase.h"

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

}  // namespace VOVERAD019
