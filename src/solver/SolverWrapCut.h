#pragma once

namespace VOVERAD019 {

class GeometryBase;

// A cut that is kept in shape while its bends change.
class SolverWrapCut {
 public:
  virtual ~SolverWrapCut() = default;

  // Where an entity of the cut lies when the sheet is flat.
  GeometryBase* GetOrMakeGeometryForBXEntityInFlattenedSpace(int entity, GeometryBase* geometry);
  // Of a face of the cut, and of the axis of a bend in the flat sheet. False without one.
  bool GetThicknessFaceAndCopyGeometries(int face, GeometryBase*& geometry, GeometryBase*& copy);
  bool GetBehaviourSetAxisAndCopyForConnector(int connector, GeometryBase*& copy, GeometryBase*& axis);
};

}  // namespace VOVERAD019
