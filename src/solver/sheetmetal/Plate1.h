#pragma once

#include "solver/sheetmetal/Plate.h"

namespace VOVERAD019 {

// The plate of the first configure algorithm, which hands over its thickness faces.
class Plate1 : public Plate {
 public:
  Plate1(int plate, Solver& solver) : Plate(plate, solver) {}
  ~Plate1() override;

  bool AddToSolver(const PlateFoundData& found, bool isFixed) override;
  bool AddThicknessFace(int face) override;
  void MakeThicknessFaceRigid(int face) override { MakeRigidGroups({face}); }
  GeometryBase* FindThicknessFaceGeometry(int face) const override;
  bool GetThicknessFaceGeometries(int, GeometryBase*&, GeometryBase*&) const override { return false; }

 private:
  void AddFoundThicknessFaces(const PlateFoundData& found);
  // A line in the set of a surface that has no direction of its own; null when the face has no set.
  GeometryBase* MakeUprightLine(int face, GeometryBase& surface);
  void MakeFixedConstruction();
};

}  // namespace VOVERAD019
