/*
 * A curve given by a base geometry, a distance and a side. It is added to the library after its
 * base, and a solve changes only the distance here. BackupNodeData keeps distance and side before
 * a solve, UpdateFromQuaSen reads the new distance, and RollToInitial puts the kept pair back.
 */
#include "solver/geometry/GOffsetCurve.h"

#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

GOffsetCurve* GOffsetCurve::Create(DimSys& dimSys, GeometryBase* base, double offset, DimSysOffsetCurveSide side,
                                   EntityClass entityClass, const Xform* x) {
  auto* curve = new GOffsetCurve(dimSys, base, {offset, side}, entityClass, x);
  // The base has to know its dependents, since the curve leaves the library with it.
  base->AddDependent(curve);
  return curve;
}

GOffsetCurve::GOffsetCurve(DimSys& dimSys, GeometryBase* base, const Offset& offset, EntityClass entityClass,
                           const Xform* x)
    : GeometryBase(dimSys, x, nullptr), base_(base), entityClass_(entityClass), offset_(offset), backup_(offset) {}

GOffsetCurve::~GOffsetCurve() = default;

bool GOffsetCurve::AddToQuaSen() {
  // A repeated call adds nothing and only tells whether the library has the node.
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  // The base goes in first because the library is given the curve in terms of it.
  base_->AddToQuaSen();
  return SetQuaSenNode(GetDimSys().AddOffsetCurve(this, base_));
}

void GOffsetCurve::BackupNodeData() { backup_ = offset_; }

void GOffsetCurve::UpdateFromQuaSen() {
  // A curve that the library does not have keeps its distance.
  if (DoesQuaSenNodeExist()) offset_.distance = GetDimSys().EnquireOffset(this, offset_.side);
}

void GOffsetCurve::RollToInitial() {
  GeometryBase::RollToInitial();
  offset_ = backup_;
}

std::string GOffsetCurve::ToString() const { return "GOffsetCurve"; }

bool GOffsetCurve::GetGType(DimSysGType& type) const {
  type = DimSysGTypeOffsetCurve;
  return true;
}

bool GOffsetCurve::GetOffsetCurveData(GeometryBase** base, double* offset, DimSysOffsetCurveSide* side,
                                      EntityClass* entityClass) const {
  if (base) *base = base_;
  if (offset) *offset = offset_.distance;
  if (side) *side = offset_.side;
  if (entityClass) *entityClass = entityClass_;
  return true;
}

void GOffsetCurve::ReplaceGeometryData(const GeometryData& data) {
  RefDefPair base;
  // Gives the side a definite value before the data is asked, whatever the node held until now.
  offset_.side = DimSysOffsetCurveSideFirst;
  data.GetOffsetCurveData(offset_.distance, offset_.side, base);
}

bool GOffsetCurve::SetBaseGeometry(GeometryBase* base) {
  base_ = base;
  return true;
}

}  // namespace VOVERAD019
