#pragma once

namespace VOVERAD019 {

class GeometryBase;
class TypedBond;

// The bonds that hold an equivalence class together.
class SolverEquivalenceClass {
 public:
  virtual ~SolverEquivalenceClass() = default;

  // An entity that has got a geometry of its own, tied to the class.
  void AddMember(GeometryBase* geometry, TypedBond* bond);
  GeometryBase* GetRepresentativeGeometry() const;  // that the members are bound to; may be null
  bool IsConfigured(bool& configured) const;
};

}  // namespace VOVERAD019
