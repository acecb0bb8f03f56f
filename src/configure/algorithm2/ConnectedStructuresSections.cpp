// Sections: what the cut has left hangs on its plane and on the faces that were cut.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionClusterData.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

using Clusters = std::vector<SectionClusterData>;

// Makes one cluster for each entity that is left, per section and cut instance. A section with 2
// instances that leave 3 entities each gives 6.
Clusters GetClustersOfPlane(const std::vector<Section*>& sections) {
  Clusters clusters;
  for (Section* const section : sections) {
    for (Instance* const instance : section->GetCutInstances()) {
      for (const int entity : section->GetSectionEntitiesOfCutInstance(instance).entities) {
        clusters.emplace_back(section, instance, entity);
      }
    }
  }
  return clusters;
}

// All remains of the face in one section share the cut instance that comes with them. A section
// where nothing remains adds nothing.
Clusters GetClustersOfSource(const RefDefPair& face, const std::vector<Section*>& sections) {
  Clusters clusters;
  for (Section* const section : sections) {
    const Section::Remains remains = section->GetSectionEntitiesFromSource(face);
    for (const int entity : remains.entities) clusters.emplace_back(section, remains.cutInstance, entity);
  }
  return clusters;
}

}  // namespace

// The kind of entity decides how its clusters are found: a face as the source of a cut, an edge,
// vertex or point as what a cut left, a plane as the one that cuts. Others leave the list empty,
// which counts as success. False comes only from a refusal in AddSectionClusters.
bool ConnectedStructures::AddConnectedSectionData(const RefDefPair& pair, RigidTies* ties) {
  if (interaction_.GetSections().empty()) return true;
  const int entity = pair.entity;
  const EntityClass shape = kernel_.EntityGetGeometryClass(entity);
  Clusters clusters;
  std::vector<Section*> sections;
  if (kernel_.EntityIsFace(entity)) {
    if (interaction_.IsASourceEntityForSection(entity, &sections)) clusters = GetClustersOfSource(pair, sections);
  } else if (kernel_.EntityIsEdge(entity) || kernel_.EntityIsVertex(entity) || shape == EntityClass::Point) {
    const auto& all = interaction_.GetSections();
    const auto section =
        std::ranges::find_if(all, [&](const Section* each) { return each->DoesReferToSections(pair); });
    // The first section that refers to the pair is taken, so this branch gives at most one
    // cluster.
    if (section != all.end()) {
      // The instance of the pair leads to the cut one when it is known, otherwise the entity
      // itself has to.
      Instance* const cut =
          pair.instance ? (*section)->GetCutInstance(pair.instance) : (*section)->GetCutInstance(entity);
      if (cut) clusters = {SectionClusterData(*section, cut, entity)};
    }
  } else if (shape == EntityClass::Plane && interaction_.GetSectionsUsingRefDefPair(pair, sections)) {
    clusters = GetClustersOfPlane(sections);
  }
  return AddSectionClusters(clusters, ties);
}

// Free-form edges of the cut move as one with what they were cut from, and with the plane.
bool ConnectedStructures::AddSectionClusters(const std::vector<SectionClusterData>& clusters, RigidTies* ties) {
  for (const SectionClusterData& cluster : clusters) {
    const Pairs held = ties ? manager_.GetSolver()->Sheetmetal().GetPairsHeldWithSection(cluster) : Pairs();
    // When ties are asked for, a cluster that holds nothing is passed over before the solver hears
    // of it. Without ties, held is empty too, and the cluster goes on.
    if (ties && held.empty()) continue;
    bool isAdded = false;
    // A refusal ends the loop, so later clusters are not tried.
    if (!AddSectionCluster(cluster, isAdded)) return false;
    if (!isAdded || !ties) continue;
    ties->areOneBody = true;
    ties->pairs.insert(ties->pairs.end(), held.begin(), held.end());
  }
  return true;
}

// False when the solver refuses it, which is then the result of the configure.
bool ConnectedStructures::AddSectionCluster(const SectionClusterData& cluster, bool& isAdded) {
  // The first answer for a cluster is remembered, so that the solver and the graph do not get it
  // twice.
  if (const auto known = sectionClusters_.find(cluster); known != sectionClusters_.end()) {
    isAdded = known->second;
    return true;
  }
  const int entity = cluster.GetEntity();
  bool isRefused = false;
  // Only an impure entity, or a seed or offset of one, is put to the solver. Others are remembered
  // as not added, which is no refusal.
  if (manager_.Purity().QueryEntityImpurity(entity) || manager_.IsInitialSeedOrOffsetOfSeed(entity, false, true)) {
    const ConfigureFoundData data = {.type = ConfigureFoundDataType::SectionCluster, .sectionCluster = cluster};
    isAdded = manager_.AddFoundDataToSolver(data);
    // Not being added counts as a refusal only if the result of the configure is no longer
    // success. In the milder case the graph still gets the cluster.
    isRefused = !isAdded && manager_.GetConfigureResult() != QOR::ResultTypeSuccess;
    if (!isRefused) manager_.GetBehaviourGraph().AddSectionCluster(cluster);
  }
  sectionClusters_[cluster] = isAdded;
  return !isRefused;
}

}  // namespace VOVERAD019
