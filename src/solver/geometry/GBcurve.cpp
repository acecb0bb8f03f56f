/*
 * Holds a B-curve in the coordinates of its part and trades it with the solver library in those of
 * the assembly. AddToQuaSen hands over the placed curve, and UpdateFromQuaSen brings the solved
 * one back through the inverse transform. RollToInitial returns to the copy that BackupNodeData
 * took, so the backup has to come before the first update.
 */
#include "solver/geometry/GBcurve.h"

#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

GBcurve* GBcurve::Create(DimSys& dimSys, const BcurveDef& definition, const Xform* x, void* quaSenNode) {
  return new GBcurve(dimSys, definition, x, quaSenNode);
}

GBcurve* GBcurve::CreateFromDimSysData(DimSys& dimSys, const DimSysBcurveData& data, const Xform* x) {
  BcurveDef definition;
  data.ToBXBcurveData(definition, false);
  return Create(dimSys, definition, x);
}

GBcurve::GBcurve(DimSys& dimSys, const BcurveDef& definition, const Xform* x, void* quaSenNode)
    : GeometryBase(dimSys, x, quaSenNode), definition_(definition) {}

GBcurve::~GBcurve() = default;

bool GBcurve::AddToQuaSen() {
  // A node that is there already counts as success, and the spline isn't added again.
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  DimSysBcurveData data;
  GetBcurveData(data, true);
  DimSysBsStatus status = DimSysBsStatusSuccess;
  SetQuaSenNode(GetDimSys().AddSpline(this, data, status));
  if (status != DimSysBsStatusSuccess) RemoveFromQuaSen();  // so that it can be tried again
  return DoesQuaSenNodeExist();
}

void GBcurve::BackupNodeData() {
  // Only the first call takes a copy, so after several solves the roll back still leads to the
  // state before the first of them.
  if (!backup_) backup_ = definition_;
}

void GBcurve::UpdateFromQuaSen() {
  DimSysBcurveData data;
  if (!DoesQuaSenNodeExist() || GetDimSys().GetSplineData(this, data) != DimSysBsStatusSuccess) return;
  // The library answers in the assembly. What it is silent about stays as it is in the part.
  if (GetXform()) definition_.Transform(*GetXform());
  // With a shift by 10, a pole at 1 stands at 11 here. If the library answers 12, it ends up at 2;
  // if it says nothing of it, the inverse takes it back to 1.
  data.ToBXBcurveData(definition_, false);
  if (GetXform()) definition_.Transform(GetXform()->Inverse());
}

void GBcurve::RollToInitial() {
  GeometryBase::RollToInitial();
  if (backup_) definition_ = *backup_;
  // Empties the backup, so that the next BackupNodeData can take a new one.
  backup_.reset();
}

std::string GBcurve::ToString() const { return "GBcurve"; }

bool GBcurve::GetGType(DimSysGType& type) const {
  type = DimSysGTypeSplineCurve;
  return true;
}

bool GBcurve::GetBcurveData(DimSysBcurveData& data, bool global) const {
  // Placing is done on a copy; the definition itself must stay in the part.
  BcurveDef placed = definition_;
  if (global && GetXform()) placed.Transform(*GetXform());
  data = DimSysBcurveData(placed);
  return true;
}

void GBcurve::ReplaceGeometryData(const GeometryData& data) {
  if (data.GetBcurveDef()) definition_ = *data.GetBcurveDef();
}

bool GBcurve::EvaluateAtParam(double parameter, int derivatives, std::vector<Vec>& values) const {
  // Without a node the library isn't asked. The values go out as it gives them, with no inverse
  // transform as in UpdateFromQuaSen.
  return DoesQuaSenNodeExist() &&
         GetDimSys().EvaluateSplineAtParameter(this, parameter, derivatives, values) == DimSysBsStatusSuccess;
}

}  // namespace VOVERAD019
