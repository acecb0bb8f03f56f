#pragma once

#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

// The node of an entity that the model does not have yet. A provisional node answers for it until it is made.
class LateGeometry : public Geometry {
 public:
  static LateGeometry* CreateLateCylinder(DimSys& dimSys, const Vec& position, const Dir& axis, double radius);
  ~LateGeometry() override;

  // Binds the node to its entity; later moves it to another. False, and no change, for one of another type, and for a
  // node that is not in the library.
  bool SetEntityTag(int entity);
  bool SwapEntityTag(int entity);

  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;
  void AddUser(DimSysGNodeUser* user) override;  // only while there is no entity
  bool AddSupports() override;
  bool AddDirectConditions() override;
  bool GetLocation(Vec& location, bool global) const override;
  bool GetDirection(Dir& direction, bool global) const override;
  bool GetAxis(Dir& axis, bool global) const override;
  bool GetNormal(Dir& normal, bool global) const override;
  bool GetRadius(double& radius) const override;
  bool GetConeData(Vec& position, Dir& axis, double& radius, double& halfAngle, bool global) const override;
  bool GetTorusData(Vec& centre, Dir& axis, double& majorRadius, double& minorRadius, bool global) const override;
  bool GetEllipseData(Vec& centre, Dir& axis, Dir& majorDirection, double& majorRadius, double& minorRadius,
                      bool global) const override;
  int GetGeomTag() const override;

 private:
  LateGeometry(DimSys& dimSys, GeometryBase* provisional);

  bool IsOfType(int entity, const GeometryBase& node) const;

  GeometryBase* provisional_;  // the dimension system's; null once there is an entity
};

}  // namespace VOVERAD019
