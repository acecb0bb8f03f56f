#pragma once

#include <utility>

#include "interaction/base/Orderings.h"
#include "solver/sheetmetal/Plate.h"

namespace VOVERAD019 {

class ContourFlange;
class GLine;
class Reference;

// The plate of the second configure algorithm. It finds its thickness faces itself. Each has a copy among the layers,
// so that a rule can make it rigid.
class Plate2 : public Plate {
 public:
  Plate2(int plate, Solver& solver) : Plate(plate, solver) {}
  ~Plate2() override;
  bool AddSupports(GNode* node) override;

  bool AddToSolver(const PlateFoundData& found, bool isFixed) override;
  bool AddThicknessFace(int face) override;
  void MakeThicknessFaceRigid(int face) override;
  void AddConnectorConstruction(Connector& connector) override;
  GeometryBase* FindThicknessFaceGeometry(int face) const override;
  bool GetThicknessFaceGeometries(int face, GeometryBase*& geometry, GeometryBase*& copy) const override;

  GeometryBase* GetThicknessFaceCopy(int face) const;  // null for none
  // Where the layers end, they end at right angles, or through the axis of a bent plate.
  void MakeHealPlaneConstraint(Reference& healPlane);
  // Along the base edge of the flange, and up from its base. None for a plate that stands in no such flange.
  using OrientationLines = std::pair<GLine*, GLine*>;
  const OrientationLines* GetContourFlangeOrientationLines(ContourFlange* flange) const;

 private:
  bool ConstrainLayers() override;
  void ConstrainBentLayersInThicknessEdit();
  void ConstrainLayersChangingRadius();
  bool AddThicknessFaces();
  bool AddThicknessFaceToPlanarPlate(int face);
  bool AddThicknessFaceToCylindricalPlate(int face);
  void AddUprightFrame(int face, EntityClass surface);
  void AddBorderBond(GeometryBase* border, DimSysDType upright);
  bool IsHeldByContourFlange(int face) const;
  void MakeThicknessFaceCopy(int face);
  GeometryBase* MakeStandIn(int face, EntityClass surface);
  void MakeHealPlaneConstraints();
  void MakeContourFlangeOrientationLines();

  std::map<int, GeometryBase*> faceCopies_;
  std::map<int, GeometryBase*> standIns_;  // for faces that are neither planes nor cylinders
  std::set<Reference*> healPlanes_;        // done already
  std::map<ContourFlange*, OrientationLines, TaggedEntityPtrLessThan> orientationLines_;
};

}  // namespace VOVERAD019
