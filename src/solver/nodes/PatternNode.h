#pragma once

#include <optional>

#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {

class GeometryBase;

// The spacing of a pattern along a direction or about an axis.
class PatternNode : public GNode {
 public:
  static PatternNode* Create(DimSys& dimSys, DimSysPatternType type, GeometryBase* geometry, double spacing,
                             bool isReversed = false);
  ~PatternNode() override;

  bool AddToQuaSen() override;
  void BackupNodeData() override;
  void UpdateFromQuaSen() override;
  void RollToInitial() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;

  DimSysPatternType GetPatternType() const { return type_; }
  double GetInitialSpacing() const { return spacing_; }
  bool IsReversed() const { return isReversed_; }  // steps go against the geometry's direction
  double GetValue() const;                         // the library's, 0 outside it

 private:
  PatternNode(DimSys& dimSys, DimSysPatternType type, GeometryBase* geometry, double spacing, bool isReversed);

  const DimSysPatternType type_;
  GeometryBase* geometry_;
  double spacing_;
  const bool isReversed_;
  std::optional<double> backup_;
};

}  // namespace VOVERAD019
