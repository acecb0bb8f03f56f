#pragma once

namespace VOVERAD019 {

class GeometryBase;

// A cut that is kept in shape while its bends change.
class SolverWrapCut {
 public:
  virtual ~SolverWrapCut() = default;

  // Where an entity of the cut lies when the sheet is flat.
  GeometryBase* GetOrMakeGeometryForBXEntityInFlattenedSpace(int entity, GeometryBase* geometry);
};

}  // namespace VOVERAD019
