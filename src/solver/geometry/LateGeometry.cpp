/*
 * Lets a node be used before its entity exists. While provisional_ is set, questions about the
 * shape go to that node; SetEntityTag clears it, and from then on Geometry answers from the bound
 * entity. SwapEntityTag works only after that, and both keep the type the node had, so what was
 * built on it still fits.
 */
#include "solver/geometry/LateGeometry.h"

#include "adaptors/kernel/BXUtils.h"
#include "solver/geometry/GCylinder.h"

namespace VOVERAD019 {

LateGeometry* LateGeometry::CreateLateCylinder(DimSys& dimSys, const Vec& position, const Dir& axis, double radius) {
  return new LateGeometry(dimSys, GCylinder::Create(dimSys, position, axis, radius));
}

LateGeometry::LateGeometry(DimSys& dimSys, GeometryBase* provisional)
    : Geometry(dimSys, {}, nullptr), provisional_(provisional) {}

LateGeometry::~LateGeometry() = default;

bool LateGeometry::IsOfType(int entity, const GeometryBase& node) const {
  DimSysGType type, wanted;
  // The two types are compared only after both calls have succeeded, as neither has a value
  // before.
  return ConvertClassToGType(BXUtils().EntityGetGeometryClass(entity), &type) && node.GetGType(wanted) &&
         type == wanted;
}

bool LateGeometry::SetEntityTag(int entity) {
  // Binds once: a second call finds no provisional node and gives false.
  if (!provisional_ || !DoesQuaSenNodeExist() || !IsOfType(entity, *provisional_)) return false;
  provisional_ = nullptr;
  SetEntity(entity);
  return true;
}

bool LateGeometry::SwapEntityTag(int entity) {
  // With provisional_ null, GetGType of this node tells the type of the present entity, and the
  // new one has to match it. The same entity again gives false.
  if (provisional_ || !DoesQuaSenNodeExist() || entity == GetEntityTag() || !IsOfType(entity, *this)) return false;
  SetEntity(entity);
  return true;
}

// Goes straight to GeometryBase in both states, past Geometry.
bool LateGeometry::AddToQuaSen() { return GeometryBase::AddToQuaSen(); }

std::string LateGeometry::ToString() const {
  return "Late: " + (provisional_ ? provisional_->ToString() : Geometry::ToString());
}

void LateGeometry::AddUser(DimSysGNodeUser* user) {
  // Once there is an entity, the user is dropped without a word.
  if (provisional_) Geometry::AddUser(user);
}

// Without an entity Geometry has nothing to take supports from, so the general way of GeometryBase
// is used.
bool LateGeometry::AddSupports() { return provisional_ ? GeometryBase::AddSupports() : Geometry::AddSupports(); }

bool LateGeometry::AddDirectConditions() {
  return provisional_ ? GeometryBase::AddDirectConditions() : Geometry::AddDirectConditions();
}

bool LateGeometry::GetGType(DimSysGType& type) const {
  return provisional_ ? provisional_->GetGType(type) : Geometry::GetGType(type);
}

bool LateGeometry::GetLocation(Vec& location, bool global) const {
  return provisional_ ? provisional_->GetLocation(location, global) : Geometry::GetLocation(location, global);
}

bool LateGeometry::GetDirection(Dir& direction, bool global) const {
  return provisional_ ? provisional_->GetDirection(direction, global) : Geometry::GetDirection(direction, global);
}

bool LateGeometry::GetAxis(Dir& axis, bool global) const {
  return provisional_ ? provisional_->GetAxis(axis, global) : Geometry::GetAxis(axis, global);
}

bool LateGeometry::GetNormal(Dir& normal, bool global) const {
  return provisional_ ? provisional_->GetNormal(normal, global) : Geometry::GetNormal(normal, global);
}

bool LateGeometry::GetRadius(double& radius) const {
  return provisional_ ? provisional_->GetRadius(radius) : Geometry::GetRadius(radius);
}

bool LateGeometry::GetConeData(Vec& position, Dir& axis, double& radius, double& halfAngle, bool global) const {
  return provisional_ ? provisional_->GetConeData(position, axis, radius, halfAngle, global)
                      : Geometry::GetConeData(position, axis, radius, halfAngle, global);
}

bool LateGeometry::GetTorusData(Vec& centre, Dir& axis, double& majorRadius, double& minorRadius, bool global) const {
  return provisional_ ? provisional_->GetTorusData(centre, axis, majorRadius, minorRadius, global)
                      : Geometry::GetTorusData(centre, axis, majorRadius, minorRadius, global);
}

bool LateGeometry::GetEllipseData(Vec& centre, Dir& axis, Dir& majorDirection, double& majorRadius, double& minorRadius,
                                  bool global) const {
  return provisional_ ? provisional_->GetEllipseData(centre, axis, majorDirection, majorRadius, minorRadius, global)
                      : Geometry::GetEllipseData(centre, axis, majorDirection, majorRadius, minorRadius, global);
}

// 0 stands for no geometry, as the provisional node's own is not handed out.
int LateGeometry::GetGeomTag() const { return provisional_ ? 0 : Geometry::GetGeomTag(); }

}  // namespace VOVERAD019
