#pragma once

#include <list>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "geometry/EntityClass.h"
#include "geometry/GeometrySubtype.h"
#include "geometry/Vec.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "solver/dimsys/DimSysEnums.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class Bond;
class EntityGroup;
class GeometryBase;
class LinearEquation;
class ReferenceBase;
class Relation;
class Solver;

// What one relation is in the constraint model: bonds, rigid groups, an equation, or a relationship for which the
// library will choose the bonds. It owns none of them.
class SolverRelation {
 public:
  using EntityPairs = std::vector<std::pair<RefDefPair, RefDefPair>>;
  using OffsetBonds = std::map<RefDefPairPairLessThan::Key, Bond*, RefDefPairPairLessThan>;
  using ReferenceList = std::vector<std::pair<ReferenceBase*, GeometrySubtype>>;
  using BondLabels = std::map<Bond*, std::string, NodePtrLessThan>;

  // Null when it cannot be built. Further entities may be symmetric besides the references.
  static std::unique_ptr<SolverRelation> Create(Solver& solver, Relation& relation, bool asRigidGroups,
                                                const EntityPairs* symmetricPairs);

  Relation& GetRelation() const { return relation_; }
  bool IsRigid() const;
  const std::list<Bond*>& GetBonds() const { return bonds_; }  // the main one first
  const std::list<EntityGroup*>& GetEntityGroups() const { return entityGroups_; }
  const OffsetBonds& GetOffsetDistanceBonds() const { return offsetDistanceBonds_; }
  const EntityPairs& GetAdditionalSymmetricEntityPairs() const { return symmetricPairs_; }
  void SetAdditionalSymmetricEntityPairs(const EntityPairs& pairs) { symmetricPairs_ = pairs; }
  void AddBond(Bond* bond) { bonds_.push_back(bond); }
  void AddBondLabels(BondLabels& labels) const;

  double GetValue() const;
  bool SetValue(double value);
  bool SetNonRigid();

  // False when that cannot be told.
  bool IsConfigured(bool& configured) const;
  bool ComputeSolveStatus(QOR::SolveStatus& status) const;
  bool HasCollapsedLengthTerm() const;
  bool IsValueReadBackAfterSolve() const;

 private:
  SolverRelation(Solver& solver, Relation& relation, bool asRigidGroups);

  // Building, a source file for each family.
  bool Build();
  bool AddReferenceBonds();
  bool AddBondForReferences(const ReferenceList& references);
  bool MakeBonds(const std::vector<GeometryBase*>& geometries, DimSysDType type, double value);
  GeometryBase* GetHelpPointGeometry(const std::vector<GeometryBase*>& geometries, EntityClass geometryClass) const;
  bool AddProfileRelationBonds();
  bool AddSimilarBonds();
  bool AddTangentAtEdgeBonds();
  bool AddCoplanarBonds();
  bool AddCoplaxisBonds();
  bool AddEquivalenceClassBonds();
  bool AddLengthBonds();
  bool AddEntityGroups();
  bool AddLoopOffsetBonds();
  void IndexOffsetDistanceBonds();

  Solver& solver_;
  Relation& relation_;
  const bool asRigidGroups_;
  std::list<Bond*> bonds_;
  OffsetBonds offsetDistanceBonds_;
  LinearEquation* lengthEquation_ = nullptr;
  std::list<EntityGroup*> entityGroups_;
  EntityPairs symmetricPairs_;
};

}  // namespace VOVERAD019
