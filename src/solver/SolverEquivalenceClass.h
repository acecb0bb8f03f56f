#pragma once

#include <memory>
#include <vector>

#include "geometry/GeometrySubtype.h"
#include "host/Names.h"
#include "interaction/base/RefDefPair.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class Bond;
class EquivalenceClass;
class GeometryBase;
class Object;
class Solver;
class TypedBond;

// What stands for all members: a geometry, or what of an entity.
struct EquivalenceClassRepresentative {
  RefDefPair pair;
  GeometrySubtype subtype{};
  GeometryBase* geometry = nullptr;
};

// What one equivalence class is in the constraint model: the geometries of its members, and the bonds that hold them to
// the first one. It owns none of them. A class that an edit has taken apart holds together within each group; the bonds
// between the groups are soft, and rules decide about them.
class SolverEquivalenceClass {
 public:
  using Groups = std::vector<std::vector<Object*>>;

  // Null when it cannot be built; the solver then holds the code.
  static std::unique_ptr<SolverEquivalenceClass> Create(Solver& solver, EquivalenceClass& equivalenceClass);

  // For a check: these members alone.
  static std::unique_ptr<SolverEquivalenceClass> CreateOfMembers(Solver& solver, EquivalenceClass& equivalenceClass,
                                                                 const std::vector<Object*>& members);

  // What a class of the type takes of a member: the member's geometry, its centre or its plane. Null when it cannot be
  // made.
  static GeometryBase* ConstructGeometryBySubtype(Solver& solver, QOR::EquivalenceClassType type, Object* member);

  bool AddHeadReference();  // binds the present head to the class

  // An entity that has got a geometry of its own, tied to the class.
  void AddMember(GeometryBase* geometry, TypedBond* bond);
  GeometryBase* GetRepresentativeGeometry() const;  // that the members are bound to; may be null
  bool IsConfigured(bool& configured) const;        // false when that cannot be told
  const std::vector<Bond*>& GetBonds() const { return bonds_; }
  const std::vector<GeometryBase*>& GetMemberGeometries() const { return geometries_; }
  bool GetSoftBonds(std::vector<Bond*>& bonds, Groups& groups) const;  // false for a class that holds together
  bool GetRepresentative(EquivalenceClassRepresentative& representative) const;
  // False when that cannot be told. A class of fixed members holds.
  bool ComputeSolveStatus(bool areMembersFixed, QOR::SolveStatus& status) const;

 private:
  using Geometries = std::vector<GeometryBase*>;

  SolverEquivalenceClass(Solver& solver, EquivalenceClass& equivalenceClass);

  bool Build();
  bool BuildGroups(const Groups& groups);
  std::vector<Object*> ExpandMembers(const std::vector<Object*>& members) const;
  bool FindRepresentative(Object* member);
  bool MakeGeometries(const std::vector<Object*>& members, Geometries& geometries);
  bool ShareIdenticalGeometries(const std::vector<Object*>& members, Geometries& geometries);
  GeometryBase* MakeMemberGeometry(Object* member) const;

  bool BindMembers(const Geometries& geometries);
  bool BindToProjectionPlane(const Geometries& geometries);
  bool BindAll(GeometryBase* anchor, const Geometries& geometries, std::vector<Bond*>& bonds);
  bool Bind(DimSysDType type, GeometryBase* first, GeometryBase* second, std::vector<Bond*>& bonds,
            bool isMinorRadius = false);

  Solver& solver_;
  EquivalenceClass& class_;
  std::vector<Bond*> bonds_;  // all of them
  Geometries geometries_;     // of the members, in their order
  Groups groups_;
  std::vector<Bond*> softBonds_;
  EquivalenceClassRepresentative representative_;
};

}  // namespace VOVERAD019
