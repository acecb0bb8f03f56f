// What a solve does to curves that can change their shape.

#include "adaptors/kernel/BXUtils.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// A curve whose shape stays moves as the library says. One that stands in for the kernel's has changed all the same.
bool ReadMotion(GNode* node, GeometryChangeForUpdate& change) {
  const auto* const geometry = dynamic_cast<const Geometry*>(node);
  if (geometry && geometry->HasFlaggedSubstituteProperties()) return false;
  const Transition total = node->GetTotalTransitions();
  if (total.kind != Transition::Moved) return false;
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(total.matrix);
  return true;
}

}  // namespace

int Solver::ComputeSplineChange(GNode* node, GeometryChangeForUpdate* change) {
  GeometryChangeForUpdate solved;
  const auto* const geometry = dynamic_cast<const Geometry*>(node);
  DimSysBcurveData shape;
  if (!ReadMotion(node, solved) && dimSys_->GetSplineData(node, shape) == DimSysBsStatusSuccess) {
    BcurveDef now, before;
    DimSysBcurveData own;
    const bool isReplaced = geometry && geometry->HasFlaggedSubstituteProperties();
    const bool isKnown = geometry && geometry->GetBcurveData(own, true) && own.ToBXBcurveData(before, true);
    if (isReplaced || !isKnown || !shape.ToBXBcurveData(now, true) || !(now == before)) {
      BcurveDef curve;  // with what the library does not know of it
      if (geometry) BXUtils().BcurveGetData(geometry->GetGeomTag(), curve);
      shape.ToBXBcurveData(curve, false);
      solved.SetChange(GeometryChangeForUpdate::BcurveChanged);
      solved.SetSolvedBcurveData(curve);
    }
  }
  if (change) *change = solved;
  return solved.GetChange();
}

int Solver::ComputeConicChange(GNode* node, GeometryChangeForUpdate* change) {
  GeometryChangeForUpdate solved;
  const auto* const geometry = dynamic_cast<const Geometry*>(node);
  DimSysConicData shape;
  if (!ReadMotion(node, solved) && dimSys_->GetConicData(node, shape) == DimSysBsStatusSuccess) {
    DimSysConicData own;
    const bool isKnown = geometry && !geometry->HasFlaggedSubstituteProperties() && geometry->GetConicData(own, true);
    if (!isKnown || !ConicDef(shape.points, shape.rho).IsEqual(ConicDef(own.points, own.rho))) {
      solved.SetChange(GeometryChangeForUpdate::ConicChanged);
      solved.SetSolvedConicData(shape.points, shape.rho);
    }
  }
  if (change) *change = solved;
  return solved.GetChange();
}

// The library holds no offsets: the curve follows its base, at the distance that it has.
int Solver::ComputeOffsetCurveChange(GNode* node, GeometryChangeForUpdate* change) {
  GeometryBase* base = nullptr;
  const auto* const geometry = dynamic_cast<const GeometryBase*>(node);
  if (geometry && geometry->GetOffsetCurveData(&base, nullptr, nullptr, nullptr) && base) {
    return GetDimSysTransform(base, change);
  }
  if (change) *change = {};
  return 0;
}

}  // namespace VOVERAD019
