#pragma once

#include <vector>

namespace VOVERAD019 {

class DimSys;
class GeometryBase;
class RuleData;
class TypedBond;

// Ties geometries to the fixed X, Y and Z directions where rules ask for it.
class HardOrthoLockingConstruction {
 public:
  void GenerateFixedBaseAxisLines(DimSys& dimSys);
  // The bond between the first geometry and the axis line along the rule's direction, added already. Null when the rule
  // is of another kind or runs along no axis.
  TypedBond* CreateOrthoLockingBond(const RuleData& rule, const std::vector<GeometryBase*>& geometries);

 private:
  std::vector<GeometryBase*> fixedBaseAxisLines_;  // X, Y, Z, or none
};

}  // namespace VOVERAD019
