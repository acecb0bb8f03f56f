/*
 * Holds a conic as points and rho in the coordinates of its part, and trades it with the solver
 * library in those of the assembly. GetConicData places the points on the way out, and
 * UpdateFromQuaSen takes them back by the inverse transform.
 */
#include "solver/geometry/GConic.h"

#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

GConic* GConic::Create(DimSys& dimSys, const DimSysConicData& data, const Xform* x) {
  return new GConic(dimSys, data, x);
}

GConic::GConic(DimSys& dimSys, const DimSysConicData& data, const Xform* x)
    : GeometryBase(dimSys, x, nullptr), definition_(data.points, data.rho) {}

GConic::~GConic() = default;

bool GConic::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  DimSysConicData data;
  DimSysBsStatus status;
  // An unusable conic stops at GetConicData, and the library never sees it.
  return GetConicData(data, true) && SetQuaSenNode(GetDimSys().AddConic(this, data, status));
}

void GConic::BackupNodeData() {
  // Later calls keep the first copy, until RollToInitial uses it up.
  if (!backup_) backup_ = definition_;
}

void GConic::UpdateFromQuaSen() {
  DimSysConicData data;
  if (!DoesQuaSenNodeExist() || GetDimSys().GetConicData(this, data) != DimSysBsStatusSuccess) return;
  // Only the points are taken back: with a shift by 10, a solved 12 is stored as 2. Rho is a ratio
  // and the same in both places.
  if (GetXform())
    for (Vec& point : data.points) point = GetXform()->Inverse() * point;
  definition_.Set(data.points, data.rho);
}

void GConic::RollToInitial() {
  GeometryBase::RollToInitial();
  if (backup_) definition_ = *backup_;
  backup_.reset();
}

std::string GConic::ToString() const { return "GConic"; }

bool GConic::GetGType(DimSysGType& type) const {
  type = DimSysGTypeConic;
  return true;
}

bool GConic::GetConicData(DimSysConicData& data, bool global) const {
  // Checked before anything is written, so the caller's data stays as it was on failure.
  if (!definition_.IsValid()) return false;
  data.rho = definition_.GetRho();
  data.points = definition_.GetPoints();
  for (Vec& point : data.points) point = Placed(point, global);
  return true;
}

void GConic::ReplaceGeometryData(const GeometryData& data) {
  if (data.GetConicDef()) definition_ = *data.GetConicDef();
}

}  // namespace VOVERAD019
