#pragma once

#include <map>

#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

// Kernel geometry that belongs to no face, edge or vertex: construction geometry, and what classes have in common.
class VirtualGeometryUpdate : public UpdatePart {
 public:
  VirtualGeometryUpdate(UpdateManager& update, RunningEdit& edit) : UpdatePart(update, edit) {}

  void VirtualGeometryPropagateTransforms(SolvedChanges& changes);
  StepOutcome Apply(SolvedChanges& changes, StepOutcome soFar);

 private:
  bool TransformVirtualGeom(std::map<int, GeometryChangeForUpdate>& geometries, SolutionChangeData& solution);
};

}  // namespace VOVERAD019
