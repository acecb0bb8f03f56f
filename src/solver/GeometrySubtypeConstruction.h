#pragma once

#include <memory>
#include <vector>

#include "geometry/GeometrySubtype.h"
#include "solver/SolverConstruction.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class GeometryBase;
class Solver;

// A geometry's centre, axis or plane as a node of its own, with the nodes and bonds that tie it to the geometry. All of
// them belong to the dimension system.
class GeometrySubtypeConstruction : public SolverConstruction {
 public:
  // Null where the geometry has no such part, or the library refused it.
  static std::unique_ptr<GeometrySubtypeConstruction> Create(Solver& solver, GeometryBase* source,
                                                             GeometrySubtype subtype);
  ~GeometrySubtypeConstruction() override;

  bool AddSupports(GNode* node) override;
  bool AddDirectConditions(GNode* node) override;

  GeometryBase* GetSource() const { return source_; }
  GeometrySubtype GetSubtype() const { return subtype_; }
  GeometryBase* GetMainGeometry() const { return main_; }
  const std::vector<GeometryBase*>& GetExtraGeometries() const { return extras_; }

 private:
  GeometrySubtypeConstruction(Solver& solver, GeometryBase* source, GeometrySubtype subtype);

  // Each makes the main geometry, and what else it takes.
  bool ConstructConicCentre();
  bool ConstructAxisLine();
  bool ConstructSphereCentre();
  bool ConstructTorusCentre();
  bool ConstructConeApex();
  bool ConstructCirclePlane();
  bool ConstructTorusPlane();

  template <class Kind, class... Values>
  Kind* Add(const Values&... values);
  bool Tie(GeometryBase* first, DimSysDType type, GeometryBase* second);
  bool Succeeds(bool isTied);

  Solver& solver_;
  GeometryBase* const source_;
  const GeometrySubtype subtype_;
  GeometryBase* main_ = nullptr;
  std::vector<GeometryBase*> extras_;  // in the order of making
};

}  // namespace VOVERAD019
