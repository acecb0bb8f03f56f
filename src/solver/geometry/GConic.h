/*
 * Declares a solver node that owns a conic by value, with an optional copy to roll back to.
 */
#pragma once

#include <optional>

#include "geometry/ConicDef.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

// An exact conic of its own.
class GConic : public GeometryBase {
 public:
  // Doesn't report whether the data makes a usable conic; that shows when AddToQuaSen or
  // GetConicData returns false.
  static GConic* Create(DimSys& dimSys, const DimSysConicData& data, const Xform* x = nullptr);
  ~GConic() override;

  bool AddToQuaSen() override;
  void BackupNodeData() override;
  void UpdateFromQuaSen() override;
  void RollToInitial() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;
  bool GetConicData(DimSysConicData& data, bool global) const override;  // false for an unusable conic
  void ReplaceGeometryData(const GeometryData& data) override;

 private:
  GConic(DimSys& dimSys, const DimSysConicData& data, const Xform* x);

  ConicDef definition_;
  // Empty means that RollToInitial leaves the definition as it is.
  std::optional<ConicDef> backup_;
};

}  // namespace VOVERAD019
