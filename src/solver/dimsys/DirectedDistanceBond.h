#pragma once

#include "solver/dimsys/TypedBond.h"

namespace VOVERAD019 {

// The distance between the first two geometries along the direction of the third.
class DirectedDistanceBond : public TypedBond {
 public:
  enum Alignment : int { NotSpecified = 0, Aligned = 2, AntiAligned = 3 };

  static DirectedDistanceBond* Create(DimSys& dimSys, DimSysDType type, const std::vector<GeometryBase*>& geometries,
                                      double value);
  ~DirectedDistanceBond() override;

  std::string ToString() const override;
  std::string ToStringWithGeometries() const override;

  // Null unless there are three geometries.
  GeometryBase* GetDirectionGeometry() const;
  void SetAlignment(int alignment) { alignment_ = alignment; }

 private:
  using TypedBond::TypedBond;

  int alignment_ = NotSpecified;  // for debug texts alone
};

}  // namespace VOVERAD019
