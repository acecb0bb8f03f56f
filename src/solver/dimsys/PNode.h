#pragma once

#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class Bond;
class GeometryBase;

// A curve's or surface's parameter in one bond, so that it can be held fixed.
class PNode : public Node {
 public:
  // Null for a geometry without parameters and for one that is not the bond's.
  static PNode* Create(DimSys& dimSys, GeometryBase* geometry, Bond* bond);
  ~PNode() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypePNode; }
  bool AddToQuaSen() override;
  std::string ToString() const override;

  void Fix(bool fix);
  bool IsFixed() const;
  bool GetGStatus(DimSysGNodeStatus& status) const;
  std::string GetAbbreviatedStatusString() const;  // five characters
  GeometryBase* GetPNodeGeom() const { return geometry_; }

 private:
  PNode(DimSys& dimSys, GeometryBase* geometry, Bond* bond);

  GeometryBase* geometry_;
  Bond* bond_;
};

}  // namespace VOVERAD019
