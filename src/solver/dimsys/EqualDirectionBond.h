#pragma once

#include "solver/dimsys/EqualCurvatureBond.h"

namespace VOVERAD019 {

class Geometry;

// A spline has a line's or a circle's direction.
class EqualDirectionBond : public TypedBond {
 public:
  // At a vertex of a circle the bond is made to a tangent line there, which two bonds keep in place. Null without a
  // spline, without a line or circle, or when that line cannot be made.
  static EqualDirectionBond* Create(DimSys& dimSys, const std::vector<GeometryBase*>& geometries,
                                    Geometry* helpPoint = nullptr, Geometry* circleVertex = nullptr);
  ~EqualDirectionBond() override;

  std::string ToString() const override;
  using TypedBond::SetHelpData;
  // With a tangent line the circle's help data goes to the tangent bond.
  void SetHelpData(const HelpDataMap& helpData, bool clearFirst) override;

  // The caller adds them with the bond.
  std::vector<Bond*> GetConstructionBonds() const;

 private:
  using TypedBond::TypedBond;

  HelpPointConstruction helpPoint_;
  TypedBond* tangentBond_ = nullptr;         // circle and tangent line
  TypedBond* lineCoincidentBond_ = nullptr;  // circle's vertex and tangent line
};

}  // namespace VOVERAD019
