#pragma once

#include <memory>
#include <vector>

#include "geometry/GeometrySubtype.h"
#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class Bond;
class EquivalenceClass;
class GeometryBase;
class Solver;
class TypedBond;

// What stands for all members: a geometry, or what of an entity.
struct EquivalenceClassRepresentative {
  RefDefPair pair;
  GeometrySubtype subtype{};
  GeometryBase* geometry = nullptr;
};

// The bonds that hold an equivalence class together.
class SolverEquivalenceClass {
 public:
  // Null when it cannot be built; the solver then holds the code.
  static std::unique_ptr<SolverEquivalenceClass> Create(Solver& solver, EquivalenceClass& equivalenceClass);
  virtual ~SolverEquivalenceClass() = default;

  bool AddHeadReference();  // binds the present head to the class

  // An entity that has got a geometry of its own, tied to the class.
  void AddMember(GeometryBase* geometry, TypedBond* bond);
  GeometryBase* GetRepresentativeGeometry() const;  // that the members are bound to; may be null
  bool IsConfigured(bool& configured) const;
  const std::vector<Bond*>& GetBonds() const;
  std::vector<Bond*> CollectDrivingBonds();  // when there are some, the class drives from now on
  bool GetRepresentative(EquivalenceClassRepresentative& representative) const;
  bool ComputeSolveStatus(QOR::SolveStatus& status) const;  // false when that cannot be told
};

}  // namespace VOVERAD019
