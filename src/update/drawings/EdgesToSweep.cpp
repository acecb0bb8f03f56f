/*
 * Gathers the entities of profiles that an update takes along or lets come off.
 * CollectEdgesToSweep joins the changed edges with the seeds of the user's operation and, where
 * profile bodies may intersect themselves, lets Growth extend them until nothing new turns up.
 * Growth asks relations, loops, connections, offset bases and vertices what is tied to an entity,
 * and puts the answers through the same test again. CollectEdgesToDetach does not grow in this
 * way: it takes the direct neighbours of the changed edges, and the curves these are offset from.
 */
#include "update/drawings/EdgesToSweep.h"

#include <algorithm>
#include <vector>
#include "solver/rules/SolverRules.h"

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/DependentChamferConnection.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/WireChangeWalk.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// found_ is both the result and the mark of what has been seen; waiting_ holds the same entities
// in the order they came. As an entity is queued only when it is new to found_, it is handled
// once, and rings of relations come to an end.
class Growth {
 public:
  Growth(Interaction& interaction, Solver& solver, const std::set<int>& seeds)
      : interaction_(interaction), solver_(solver), kernel_(interaction.GetBXUtils()) {
    for (const int entity : seeds) Add(entity);
  }

  std::set<int> Run() {
    // By index and with a copy of the entity, since Add may enlarge waiting_ inside the loop,
    // which would invalidate iterators and references.
    for (std::size_t i = 0; i < waiting_.size(); ++i) {
      const int entity = waiting_[i];
      // What is no profile entity stays in the result, but pulls nothing in after it.
      if (!interaction_.IsProfileEntity(entity)) continue;
      AddRelated(entity);
      AddConnected(entity);
      int base = 0;
      if (kernel_.OffsetCurveGetBaseEntity(entity, base)) Add(base);
      if (!kernel_.EntityIsEdge(entity)) continue;
      if (!interaction_.GetLoops().empty()) AddOfLoops(entity);
      AddNeighbours(entity);
    }
    return found_;
  }

 private:
  void Add(int entity) {
    if (entity && found_.insert(entity).second) waiting_.push_back(entity);
  }

  void AddRelated(int entity) {
    const Reference* const reference = interaction_.FindInReferenceMap(entity, nullptr);
    if (!reference) return;
    for (const Relation* const relation : GetRelationsWithThoseOfClasses(interaction_, *reference)) {
      // Symmetric and offset relations do not spread the growth here; an offset can still come in
      // by its base curve or its loop.
      if (relation->GetRelationType() == QOR::RelationTypeSymmetric) continue;
      if (relation->GetRelationType() == QOR::RelationTypeOffset) continue;
      int count = 0;
      std::vector<RefDefPair> sides[2];
      if (!relation->GetPairsThatSatisfyRelation(count, sides[0], sides[1], false)) continue;
      for (const auto& side : sides) {
        for (const RefDefPair& pair : side) Add(pair.entity);
      }
    }
    const FoundDataManager& found = interaction_.GetFoundDataManager();
    for (const EquivalenceClass* const equivalenceClass : reference->GetEquivalenceClasses()) {
      for (const auto& [pair, member] : equivalenceClass->GetMembersWithReferences()) {
        // A relaxed membership does not tie the member to its class, so it is passed over.
        if (!found.IsMembershipRelaxed(member, equivalenceClass)) Add(pair.entity);
      }
    }
  }

  void AddOfLoops(int edge) {
    for (const Relation* const relation :
         interaction_.GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(edge)) {
      for (const ReferenceBase* const member : relation->GetReferences()) Add(member->GetEntityTag());
    }
  }

  // Also the chamfer that keeps its distance from one of the edge, with the edges beside it.
  void AddConnected(int entity) {
    const ConfigureConnectionArray& connections = interaction_.GetUpdateManager()->GetConfigureConnections();
    for (const int other : connections.GetAllConnectedEntities({entity}, &interaction_)) Add(other);
    for (ConfigureConnection* const connection :
         connections.GetDependentObjectsOfType(entity, ConfigureConnectionTypeDependentChamfer)) {
      // The cast rests on the type asked for in the query above.
      const ChamferDataUnit& chamfer = static_cast<DependentChamferConnection*>(connection)->GetChamferData();
      Add(chamfer.chamferEntity);
      if (chamfer.offsetConfiguration != ChamferDataUnit::OffsetConfiguration::Second) continue;
      Add(chamfer.offsetPartnerEntity);
      for (const int edge : kernel_.EdgeGetAdjacentEdges(chamfer.offsetPartnerEntity)) Add(edge);
    }
  }

  // Where a vertex can move, all its edges do.
  void AddNeighbours(int edge) {
    for (const int vertex : kernel_.EdgeGetVertices(edge)) {
      const std::vector<int> edges = kernel_.VertexGetOrientedEdges(vertex);
      // Saves asking the solver when there is nothing left to add.
      if (std::ranges::all_of(edges, [this](int other) { return found_.contains(other); })) continue;
      const RefDefPair pair{vertex, nullptr};
      // The rule on tipping points decides alone for a vertex of which the solver has no geometry.
      bool isAble = !solver_.Rules().IsVertexUnableToMoveDueToTippingPointData(vertex);
      if (solver_.FindGeometry(pair, false)) solver_.IsAbleToMove(pair, isAble);
      if (!isAble) continue;
      for (const int other : edges) Add(other);
    }
  }

  Interaction& interaction_;
  Solver& solver_;
  BXUtils& kernel_;
  std::set<int> found_;
  std::vector<int> waiting_;
};

}  // namespace

std::set<int> CollectEdgesToSweep(Interaction& interaction, Solver& solver, const std::set<int>& changedEdges) {
  std::set<int> entities = changedEdges;
  std::vector<RefDefPair> seeds;
  interaction.GetOperationsManager()->GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) entities.insert(seed.entity);
  if (!interaction.GetAllowSelfIntersectingProfileBodies()) return entities;
  return Growth(interaction, solver, entities).Run();
}

std::set<int> CollectEdgesToDetach(Interaction& interaction, const Solver& solver, const std::set<int>& changedEdges) {
  std::set<int> edges = changedEdges;
  // A copy, because the climb below overwrites it.
  for (int edge : changedEdges) {
    // What it still runs smoothly into it may touch in another place now.
    for (const int neighbour : interaction.GetBXUtils().EdgeGetAdjacentEdges(edge)) {
      if (solver.FindGeometry({neighbour, nullptr}, false)) edges.insert(neighbour);
    }
    // Climbs from an offset curve to its base, and on to the base of that: if 7 is offset from 5
    // and 5 from 3, both 5 and 3 are added. It ends where there is no base or the base is in the
    // set already.
    while (interaction.GetBXUtils().OffsetCurveGetBaseEntity(edge, edge) && edges.insert(edge).second) {
    }
  }
  return edges;
}

}  // namespace VOVERAD019
