#pragma once

#include "geometry/Dir.h"
#include "solver/dimsys/TypedBond.h"

namespace VOVERAD019 {

// The angle that turns the first geometry into the second about the direction of the third.
class PlanarAngleBond : public TypedBond {
 public:
  // The construction holds the first two perpendicular to the third. Its bonds are the caller's to add.
  static PlanarAngleBond* Create(DimSys& dimSys, DimSysDType type, const std::vector<GeometryBase*>& geometries,
                                 double value, bool withConstruction, void* quaSenNode = nullptr);
  ~PlanarAngleBond() override;

  std::string ToString() const override;

  // Null unless there are three geometries.
  GeometryBase* GetPlaneGeometry() const;
  const std::vector<TypedBond*>& GetConstructionBonds() const { return constructionBonds_; }

  // In [0, 2 pi). Of geometries, by their normals, directions or axes; 0 when that cannot be said.
  static double CalculateAngle(const std::vector<GeometryBase*>& geometries);
  static double CalculateAngle(const Dir& a, const Dir& b, const Dir& normal);

 private:
  using TypedBond::TypedBond;

  std::vector<TypedBond*> constructionBonds_;
};

}  // namespace VOVERAD019
