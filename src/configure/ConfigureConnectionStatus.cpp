// What connections reach, and what a configure has made of them.

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ObjectCast.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/EntityCollections.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

// Adds to what is already in the set, so results of several connections can be gathered in one.
void Insert(const ConfigureConnection& connection, std::set<int>& entities) {
  const std::vector<int> faces = connection.ConfigureConnectionGetAllFaces();
  entities.insert(faces.begin(), faces.end());
}

// A pure connection carries on from one configured entity to all others.
void InsertActive(const ConfigureConnection& connection, Solver& solver, std::set<int>& active) {
  for (const int entity : connection.ConfigureConnectionGetAllFaces()) {
    // Entities already known as active are not put to the solver again.
    if (!active.contains(entity) && !solver.IsConfigured(RefDefPair{entity, nullptr})) continue;
    // One active entity brings in the whole connection and ends the search. With 4 active, a pure
    // connection of 4 and 5 adds 5 as well, while an impure one adds 5 only if the solver has
    // configured it.
    if (connection.IsPure()) return Insert(connection, active);
    active.insert(entity);
  }
}

void SetRigidity(ReblendConnection& connection, const EntityCollections& collections, Interaction& interaction) {
  for (const int blend : connection.ConfigureConnectionGetAllFaces()) {
    // Stays empty for a blend whose unders are only labelled, so that the tests below then have no
    // unders to go by.
    std::vector<int> entities;
    if (!BaseOf(interaction).Model()->EntityIsBlendUnderLabelledOnly(blend))
      BaseOf(interaction).Model()->EntityGetBlendUnders(blend, entities);
    if (!BaseOf(interaction).Model()->EntityIsBlendLabelledOnly(blend) &&
        collections.AreEntitiesInSameEntityCollection(entities, nullptr)) {
      connection.SetUndersInOneCollection();
    }
    // Added only after the first test, which concerns the unders alone. The second asks whether
    // the blend moves together with them.
    entities.push_back(blend);
    // One such blend is enough for the whole connection, and the flag is not taken back for later
    // blends.
    if (collections.AreEntitiesInSameEntityCollection(entities, nullptr)) connection.SetIsRigid(true);
  }
}

}  // namespace

std::set<int> ConfigureConnectionArray::GetAllConnectedEntities(const std::set<int>& seeds, Interaction* interaction,
                                                                std::set<ConfigureConnection*>* reached) const {
  std::set<int> visited;
  std::set<ConfigureConnection*> followed;
  // Spreads in waves. With connections 1-2 and 2-3 and the seed 1, the first wave finds 2, the
  // next finds 3, and the result is 1, 2 and 3. Seeds are part of the result even when nothing is
  // tied to them.
  for (std::set<int> wave = seeds; !wave.empty();) {
    std::set<int> next;
    for (const int entity : wave) {
      if (!visited.insert(entity).second) continue;
      for (ConfigureConnection* const connection : GetDependentObjects(entity)) {
        // Each connection is handled once. A relaxed one is noted as reached but its entities are
        // not followed, so the spread stops there.
        if (!followed.insert(connection).second || connection->ConfigureConnectionIsRelaxed(*interaction)) continue;
        Insert(*connection, next);
      }
    }
    wave.swap(next);
  }
  // Replaces whatever the caller's set held before.
  if (reached) reached->swap(followed);
  return visited;
}

void ConfigureConnectionArray::SetConfiguredStatusFromSolver(Solver* solver, OperationsManager* operations) {
  // Without a status from the solver the marks of the connections stay as they were.
  if (!solver->GetVRMConfigureStatusIsAvailable() || connections_.empty()) return;

  std::set<int> active;
  std::vector<RefDefPair> seeds;
  operations->GetSeedData(seeds);
  // Seeds count as active without asking the solver, and they must be in place before the
  // connections are walked, since a pure connection builds on what is already active.
  for (const RefDefPair& seed : seeds) active.insert(seed.entity);
  {
    const StageTimer timer(BaseOf(solver->GetInteraction())->GetInfoCollector(), InfoCollectorType::GetActiveEntities);
    for (const ConfigureConnection* const connection : connections_) InsertActive(*connection, *solver, active);
  }

  // What the staged operations change counts, whether the solver has reached it or not.
  Connections changed;
  for (const auto& relations : {operations->GetRelationsToChange(), operations->GetRelationsAdded()}) {
    for (const Relation* const relation : relations) {
      // The lookup may find no connection. A null entry does no harm, as it equals none of the
      // connections compared below.
      changed.push_back(GetConfigureConnectionRepresentingOffsetRelation(relation));
    }
  }
  for (const EquivalenceClass* const equivalenceClass : operations->GetEquivalenceClasses()) {
    changed.push_back(GetConfigureConnectionRepresentingIdenticalEquivalentClass(equivalenceClass));
  }
  for (ConfigureConnection* const connection : connections_) {
    if (connection->ConfigureConnectionIsConfigured(*solver) || std::ranges::count(changed, connection)) {
      // Here the whole connection goes in, pure or not, unlike in InsertActive.
      Insert(*connection, active);
    }
  }
  // Has to come last, since the spread starts from the complete set of active entities.
  MarkConnectionsConnectedToConfiguredEntities(solver, active);
}

void ConfigureConnectionArray::MarkConnectionsConnectedToConfiguredEntities(Solver* solver,
                                                                            const std::set<int>& entities) {
  std::set<ConfigureConnection*> reached;
  GetAllConnectedEntities(entities, solver->GetInteraction(), &reached);
  for (ConfigureConnection* const connection : connections_) {
    // Written for every connection, so a mark from an earlier configure is cleared where it no
    // longer holds.
    connection->SetConnectedToAConfiguredEntity(reached.contains(connection));
  }
}

void ConfigureConnectionArray::SetRigidityFromEntityCollections(const EntityCollections& collections,
                                                                Interaction* interaction) {
  for (ConfigureConnection* const connection : connections_) {
    // Rigidity is set for blends only; other kinds of connection are passed over.
    if (auto* const blend = dynamic_cast<ReblendConnection*>(connection))
      SetRigidity(*blend, collections, *interaction);
  }
}

void ConfigureConnectionArray::GetFoundDataConnectionStatus(const ConfigureFoundData& data, bool& isImpure,
                                                            bool& isConnected) const {
  // Stays null when the data is of another kind or an offset without faces on its first side.
  const ConfigureConnection* connection = nullptr;
  if (data.type == ConfigureFoundDataType::Relation) {
    connection = GetConfigureConnectionRepresentingOffsetRelation(ObjectCast<Relation>(data.object));
  } else if (data.type == ConfigureFoundDataType::EquivalenceClass) {
    connection = GetConfigureConnectionRepresentingIdenticalEquivalentClass(ObjectCast<EquivalenceClass>(data.object));
  } else if (data.type == ConfigureFoundDataType::Offset && !data.offset.side1Faces.empty()) {
    // The first face of the side stands for all of them, and the alignment tells apart offsets
    // that share this face.
    connection =
        GetOffsetConnectionOfFace(data.offset.side1Faces.front(), KYMUtils::GetKYMAlignment(data.offset.alignmentType));
  }
  // Both results are left untouched here, so the caller must give them their starting values. Past
  // this point the connection is known not to be impure.
  if (!connection || connection->GetPurity() == ConfigureConnectionPurityStatusImpure) return;
  isImpure = false;
  isConnected = connection->IsConnectedToAConfiguredEntity();
}

}  // namespace VOVERAD019
