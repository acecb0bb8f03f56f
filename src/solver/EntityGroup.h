#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/RefDefBehaviourPair.h"
#include "solver/SolverConstruction.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class Bond;
class GeometryBase;
class GNode;
class Interaction;
class QORPart;
class Reference;
class Set;
class Solver;

// Entities that move as one. Each instance in which it has members has a set in the part's own coordinates, and when
// the members lie in instances there is one in the assembly, tied to the others through the stars of the parts. The
// geometries belong to the dimension system.
class EntityGroup : public SolverConstruction {
 public:
  using Members = std::vector<RefDefBehaviourPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Geometries = std::set<GeometryBase*, NodePtrLessThan>;

  // Null when the members do not go together. A group that the library has refused comes back with the code.
  static std::unique_ptr<EntityGroup> CreateEntityGroup(Interaction* interaction, Solver& solver,
                                                        const Members& members, bool isScalable,
                                                        GeometryBase* construction, QOR::ResultType* result);
  // Around one geometry that stands for no entity and moves with no other; else null.
  static std::unique_ptr<EntityGroup> CreateConstructionGeometryRigidEntityGroup(Solver& solver,
                                                                                 GeometryBase* geometry);
  ~EntityGroup() override;

  bool AddSupports(GNode* node) override;
  bool AddDirectConditions(GNode*) override { return true; }

  const Members& GetMembers() const { return members_; }
  const PairSet& GetRefDefPairs() const;
  std::vector<RefDefPair> GetRefDefPairList() const;  // in the order of the members
  Set* GetBodyLevelSet(Instance* instance) const;
  Set* GetBodyLevelSetForEnt(int entity) const;  // of the first member with that entity
  Set* GetSetOutsideInstances() const;           // also of free geometry alone, which has no body
  Set* GetGlobalSet() const;                     // null without instances
  Set* GetDragSet() const;                       // the one in the assembly, otherwise the first of a part
  std::vector<Set*> GetSets() const;
  Geometries GetGeometries() const;
  const std::vector<GeometryBase*>& GetConstructionGeoms() const { return constructions_; }

  // False when that cannot be told.
  bool IsAbleToMove(bool& able, bool* configured = nullptr) const;
  bool IsConfigured(bool& configured) const;
  bool ComputeSolveStatus(Interaction* interaction, QOR::SolveStatus& status) const;
  std::vector<Bond*> GetRTConsToCheckForSolveStatusComputation(Interaction* interaction) const;

  bool HasCalledAddSupports() const { return hasCalledAddSupports_; }
  void TestClearHasCalledAddSupports() { hasCalledAddSupports_ = false; }

 private:
  friend class SolverTester;

  EntityGroup(Solver& solver, const Members& members);

  // Building. The common part is null when the members lie in instances.
  bool Validate(Interaction* interaction, QORPart& commonPart);
  void MakeGlobalSet();
  Set* MakeBodyLevelSet(Interaction* interaction, Instance* instance, const QORPart& part, bool isScalable);
  Set* MergeSets(std::set<Set*, NodePtrLessThan>& sets, const std::map<int, GeometryBase*>& ofKind,
                 const std::map<int, GeometryBase*>& ofOtherKind, bool isScalable);
  void AddScalingCopy(int entity, Set& result, Set& other);
  void TieToGlobalSet(const RefDefBehaviourPair& member, const QORPart& part, Set& bodyLevelSet);
  void AddConstruction(GeometryBase* geometry, Set& set);
  void AddMembers(Interaction* interaction, bool isScalable, GeometryBase* construction);
  QORPart PartOf(Interaction* interaction, const RefDefPair& member) const;
  bool IsPositioning(const QORPart& part) const;

  Solver& solver_;
  const Members members_;
  std::map<int, Instance*> instances_;      // by entity, of its first member
  Set* globalSet_ = nullptr;                // while it is being built
  GeometryBase* globalGeometry_ = nullptr;  // names the set in the assembly
  // Each names the set of the instance's part.
  std::map<Instance*, GeometryBase*, TaggedEntityPtrLessThan> bodyLevelGeometries_;
  std::map<Instance*, std::pair<GeometryBase*, GeometryBase*>, TaggedEntityPtrLessThan> orientations_;
  std::map<QORBody, QOR::ReferenceBehaviour> behaviours_;
  std::vector<GeometryBase*> constructions_;  // in the order of making
  bool hasCalledAddSupports_ = false;
  mutable std::optional<PairSet> pairs_;  // made at the first question
};

}  // namespace VOVERAD019
