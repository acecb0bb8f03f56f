#pragma once

#include "solver/dimsys/TypedBond.h"

namespace VOVERAD019 {

class EqualParameterConstraint;

// The first geometry of a type, or null.
GeometryBase* FindGNodeOfGType(const std::vector<GeometryBase*>& geometries, DimSysGType type);

// Keeps the place where a smoothness condition on a spline acts at a help point: that lies on the spline, and the
// condition has its parameter.
struct HelpPointConstruction {
  TypedBond* coincidentBond = nullptr;
  EqualParameterConstraint* equalParameter = nullptr;  // both or neither

  static HelpPointConstruction Make(TypedBond& condition, GeometryBase* spline, GeometryBase* helpPoint);
  void AppendTo(std::vector<Bond*>& bonds) const;
};

// A spline has a circle's curvature.
class EqualCurvatureBond : public TypedBond {
 public:
  // Null without a spline or without a circle.
  static EqualCurvatureBond* Create(DimSys& dimSys, const std::vector<GeometryBase*>& geometries,
                                    GeometryBase* helpPoint = nullptr);
  ~EqualCurvatureBond() override;

  std::string ToString() const override;

  // The caller adds them with the bond.
  std::vector<Bond*> GetConstructionBonds() const;

 private:
  using TypedBond::TypedBond;

  HelpPointConstruction helpPoint_;
};

}  // namespace VOVERAD019
