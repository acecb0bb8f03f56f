#pragma once

#include <array>
#include <list>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "geometry/EntityClass.h"
#include "geometry/GeometrySubtype.h"
#include "geometry/Vec.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

class Bond;
class EntityGroup;
class EquivalenceClass;
class GeometryBase;
class LinearEquation;
class Node;
class Object;
class Reference;
class ReferenceBase;
class Relation;
class TypedBond;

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
  std::vector<Node*> GetHeldNodes() const;
  bool HasCollapsedLengthTerm() const;
  bool IsValueReadBackAfterSolve() const;
  void ReadBackHelpData() const;  // into the relation

 private:
  SolverRelation(Solver& solver, Relation& relation, bool asRigidGroups);

  bool Build();
  std::vector<ReferenceBase*> GetActiveReferences() const;
  bool IsRelaxed(const ReferenceBase* reference) const;

  // The common way. [SolverRelationBonds.cpp, SolverRelationHinge.cpp]
  bool AddReferenceBonds();
  bool AddOffsetBonds();
  bool AddBondForReferences(const ReferenceList& references);
  bool AddBondBetween(const std::vector<GeometryBase*>& geometries);  // of the relation's kind, with its value
  ReferenceList ListReferences() const;
  GeometrySubtype GetSubtype(const ReferenceBase* reference) const;
  std::vector<GeometryBase*> GetReferenceGeometries(const ReferenceList& references);
  GeometryBase* GetReferenceGeometry(ReferenceBase* reference, GeometrySubtype subtype);
  bool MakeBonds(const std::vector<GeometryBase*>& geometries, DimSysDType type, double value);
  std::vector<Bond*> CreateBonds(const std::vector<GeometryBase*>& geometries, DimSysDType type, double value);
  // That opens; null unless its ends have one direction.
  GeometryBase* MakeHinge(const std::vector<GeometryBase*>& geometries, double angle);
  void TurnAboutCommonLine(const std::vector<GeometryBase*>& geometries, double angle);
  bool IsAngleToChange(const Dir& first, const Dir& second, double angle) const;
  Bond* CreateDirectedDistance(const std::vector<GeometryBase*>& geometries, double value);
  Bond* CreateSmoothnessBond(const std::vector<GeometryBase*>& geometries, DimSysDType type,
                             std::vector<Bond*>& others);
  GeometryBase* GetHelpPointGeometry(EntityClass shape) const;
  void SetHalfSpaces(TypedBond& bond) const;

  // Help data on its way to the bond. [SolverRelationHelp.cpp]
  bool SetHelpData(TypedBond& bond, const std::vector<GeometryBase*>& geometries) const;
  std::vector<double> GetSolvedParameters(const TypedBond& bond, GeometryBase& geometry) const;

  // Profiles, and faces that the library ties by itself. [SolverRelationProfiles.cpp]
  bool IsBetweenProfiles() const;
  EntityClass GetShape(int index) const;  // of a reference
  GeometryBase* GetPart(const ReferenceBase* reference, GeometrySubtype subtype);
  bool AddRelationship(const std::vector<GeometryBase*>& geometries, JXMRelationshipType type);
  bool AddSimilarBonds();
  bool AddCoplanarBonds();
  bool AddCoplaxisBonds();

  // [SolverRelationTangency.cpp]
  bool AddTangentAtEdgeBonds();
  bool AddTangencyOf(const ReferenceList& references, const Solver::PairMap& mapping);
  Solver::TangencyEnd FindTangencyEnd(int edge, int other, std::optional<Vec>& position);
  GeometryBase* MakeTangentOfConic(int edge, int other);  // null when it does not move as a whole

  // What holds besides the references. [SolverRelationClasses.cpp]
  void ResolveEquivalenceClassReferences(ReferenceList& references) const;
  bool AddBoundaryReferenceBonds();
  std::set<const Reference*, TaggedEntityPtrLessThan> GetEndsOfRelaxedEdges() const;
  bool AddEquivalenceClassBonds(const ReferenceList& references);
  bool AddSymmetricPairBonds();

  // Members of the two classes that a relation lies between. [SolverRelationMembers.cpp]
  using Classes = std::vector<EquivalenceClass*>;
  void ResolveClassMembers(ReferenceList& references) const;
  bool IsOnlyInRelation(const ReferenceBase* member, const EquivalenceClass* members) const;
  bool IsHeldByClass(const Reference* member, const EquivalenceClass* members) const;
  std::pair<Reference*, Reference*> FindHeldPair(const Classes& classes) const;
  bool AddRelaxedMemberBonds(const Classes& classes, const ReferenceList& references);
  void CollectRelaxedMemberGeometries(const Classes& classes, int side,
                                      std::array<std::vector<GeometryBase*>, 2>& geometries);
  bool AddSymmetricMemberBonds(const Classes& classes);
  bool AddPreFindSymmetricMemberBonds(const Classes& classes);

  // Edges of profiles. [SolverRelationLengths.cpp]
  bool AddLengthBonds();
  Bond* CreateLengthBond(int edge);
  bool TieToCurve(int edge, const std::vector<GeometryBase*>& ends);
  void TieNeighbours(int edge);
  void KeepEndSquare(int edge);
  Bond* CreateArcLengthBond(int edge);
  bool AddLengthEquation();
  bool AddEqualLengthBonds();

  // Rigid groups and loops. [SolverRelationGroups.cpp]
  bool AddEntityGroups();
  std::vector<RefDefBehaviourPair> CollectScalableMembers() const;
  void AddPairGroup(const RefDefPair& first, const RefDefPair& second);
  bool AddLoopOffsetBonds();
  bool AddLoopEdgeOffset(const std::pair<Reference*, Reference*>& edges, const std::pair<bool, bool>& senses);
  void IndexOffsetDistanceBonds();

  // [SolverRelationStatus.cpp]
  GeometryBase* FindReferenceGeometry(ReferenceBase* reference, bool anyOwner) const;
  bool IsAnyFixedConfigured(bool& configured) const;
  bool HasBetweenFixedEnd() const;
  bool ComputeStatusOfFixed(QOR::SolveStatus& status) const;
  bool ComputeStatusOfGroups(QOR::SolveStatus& status) const;
  bool ComputeStatusOfBonds(QOR::SolveStatus& status) const;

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
