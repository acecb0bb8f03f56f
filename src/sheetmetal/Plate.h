#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class EntityGroup;
class GeometryBase;
class Set;

// A plate in the solver.
class Plate : public SolverConstruction {
 public:
  ~Plate() override = default;

  EntityGroup* GetEntityGroup() const;  // that moves the whole plate; may be null
  Set* GetSet() const;                  // of that group
  // What the plate made for itself; null when there is none.
  GeometryBase* GetPlateDirectionGeometry() const;
  GeometryBase* GetConnectorConstructionGeometry(int connector) const;
  // The face, and what it would be as a part of the plate. False for a plate that does not know it.
  bool GetThicknessFaceGeometries(int face, GeometryBase*& geometry, GeometryBase*& copy);
};

}  // namespace VOVERAD019
