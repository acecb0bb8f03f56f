/*
 * Thins out relations between groups of offset or coincident faces, so that one relation stands
 * for many alike. A relation comes in through IsWantedRelation, which finds the cluster of each
 * end, building it on first need, and then decides by whether the ends have none, the same one or
 * different ones. Accepted relations that involve a cluster are reduced to a key and stored, and a
 * later one with the same key is refused. The answer therefore depends on the order of asking, and
 * clusters and keys last as long as the object.
 */
#include "relations/RelationFinderClusterData.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundRelationData.h"
#include "relations/GeometricFindOptions.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019 {

bool RelationFinderClusterData::IsFilteredType(const FoundRelationData& relation) {
  return TraitsOf(relation.GetType()).isOneForClusters || relation.IsTangentBetweenAdjacentFaces();
}

// This is not a pure question: a relation accepted at the end is stored, and asking for it again
// gives false.
bool RelationFinderClusterData::IsWantedRelation(const FoundRelationData& relation, const Filters& filters,
                                                 std::string* reason) {
  const auto because = [reason](const char* text) {
    if (reason) *reason = text;
  };
  // Clears what the caller's string held, since some paths below return without giving a reason.
  because("");
  if (!IsFilteredType(relation)) {
    because("Not filtering for Relation type");
    return true;
  }
  const ClusterPair clusters = FindRelationClusters(relation);
  if (!clusters.first && !clusters.second) {
    const bool isShellLike = filters.shellLike && IsShellLike(relation);
    because(isShellLike ? "Shell Like Concentric" : "No Clusters");
    return !isShellLike;
  }
  // Comparing pointers is enough, because all faces of a cluster are mapped to the same object.
  if (clusters.first == clusters.second) {
    if (filters.clusterFaces) because("Between Cluster Faces");
    return !filters.clusterFaces;
  }
  const bool areTwo = clusters.first && clusters.second;
  // With its filter off, a relation passes without being stored, so a mere check does not use up
  // the place of a later proposal.
  if (!(areTwo ? filters.twoClusters : filters.clusterAndReference)) return true;
  because(areTwo ? "Between Two Clusters" : "Between Cluster and Reference");
  // The reason is set for the first relation of a kind as well, so only the returned value tells
  // whether it was refused.
  return relations_.insert(Describe(relation, clusters)).second;
}

// At least one end must have a cluster. The order of the ends does not matter: relations from
// cluster 3 to 1 and from 1 to 3 both give {type, 1, 3}.
RelationFinderClusterData::ClusterRelation RelationFinderClusterData::Describe(const FoundRelationData& relation,
                                                                               const ClusterPair& clusters) {
  const QOR::RelationType type = relation.GetType();
  if (clusters.first && clusters.second) {
    const auto [first, second] = std::minmax(clusters.first->index, clusters.second->index);
    return {type, first, second};
  }
  const RefDefPair& reference = clusters.first ? relation.GetTo() : relation.GetFrom();
  const int cluster = (clusters.first ? clusters.first : clusters.second)->index;
  // Cluster numbers start at 1, so 0 marks the missing second cluster. Cluster 2 with face 40
  // outside any instance gives {type, 2, 0, 40, 0}.
  return {type, cluster, 0, reference.entity, reference.instance ? reference.instance->GetId() : 0};
}

RelationFinderClusterData::ClusterPair RelationFinderClusterData::FindRelationClusters(
    const FoundRelationData& relation) {
  return {GetClusterForRefDefPair(relation.GetFrom()), GetClusterForRefDefPair(relation.GetTo())};
}

// Looks up without storing, though it may build clusters. Only relations that passed with the
// filter for two clusters on can be found.
RelationFinderClusterData::ClusterPair RelationFinderClusterData::HaveRelationBetweenTwoClusters(
    const FoundRelationData& relation) {
  const ClusterPair clusters = FindRelationClusters(relation);
  const bool areTwo = clusters.first && clusters.second && clusters.first != clusters.second;
  return areTwo && relations_.contains(Describe(relation, clusters)) ? clusters : ClusterPair();
}

// Clusters.

std::vector<int> RelationFinderClusterData::GetClusterFaces(int face) {
  std::vector<int> faces;
  if (const RelationFinderCluster* const cluster = GetClusterForRefDefPair({face, nullptr})) {
    std::ranges::transform(cluster->faces, std::back_inserter(faces), &RefDefPair::entity);
  }
  return faces;
}

const RelationFinderCluster* RelationFinderClusterData::GetClusterForRefDefPair(const RefDefPair& pair) {
  if (!interaction_->GetBXUtils().EntityIsFace(pair.entity)) return nullptr;
  // The null goes in first and stays if no cluster comes about, so the toolkit is not asked again
  // for a lone face.
  const auto [known, isNew] = clusterOfFace_.try_emplace(pair, nullptr);
  if (!isNew) return known->second;
  const std::set<int> faces = GetClusterFaceSet(pair.entity);
  if (faces.size() < 2) return nullptr;
  RelationFinderCluster& cluster = clusters_.emplace_back();
  cluster.index = static_cast<int>(clusters_.size());
  // Set apart from the loop, because the face asked for may be missing from the set.
  known->second = &cluster;
  for (const int face : faces) {
    // Each member takes over the instance of the face asked for, so the same faces in another
    // instance form a cluster of their own.
    cluster.faces.push_back({face, pair.instance});
    clusterOfFace_[cluster.faces.back()] = &cluster;
  }
  return &cluster;
}

// The face itself is among them only when the toolkit says so. Faces that the staged edit of a wall moves apart do not
// keep their distance.
std::set<int> RelationFinderClusterData::GetClusterFaceSet(int face) const {
  const OperationsManager& operations = *interaction_->GetOperationsManager();
  const QOR::OperationType type = interaction_->GetOperationType();
  const bool changesThickness =
      type == QOR::OperationTypeDragShellThickness || type == QOR::OperationTypeChangeSheetMetalThickness;

  std::set<int> faces, visited;
  std::vector<int> frontier = {face};
  while (!frontier.empty()) {
    const int next = frontier.back();
    frontier.pop_back();
    // Related faces usually name each other, so without this test the walk would not end. If 10
    // leads to 12, and 12 to 10 and 14, the result is 10, 12 and 14.
    if (!visited.insert(next).second) continue;
    const bool keepsDistance = !changesThickness || !operations.HasOffsetData(next);
    const std::vector<int> related =
        KYMUtils::FindOffsetOrCoincidentFaces(interaction_->GetInterfaceVersion(), next, keepsDistance, true);
    faces.insert(related.begin(), related.end());
    frontier.insert(frontier.end(), related.begin(), related.end());
  }
  return faces;
}

// Two round faces of one wall share their axis anyway, and so do the edges round them.
bool RelationFinderClusterData::IsShellLike(const FoundRelationData& relation) const {
  const int from = relation.GetFromEntity(), to = relation.GetToEntity();
  const bool isAskedFor = relation.GetType() == QOR::RelationTypeConcentric &&
                          interaction_->GetGeometricFindOptions()->GetShellLikeMode() ==
                              QOR::ShellLikeModeIgnoreShellLikeConcentricCylinders &&
                          relation.GetFrom().instance == relation.GetTo().instance &&
                          interaction_->EntityGetParentBody(from) == interaction_->EntityGetParentBody(to);
  if (!isAskedFor) return false;
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto roundFacesOf = [&kernel](int entity) {
    // An edge is judged by the faces that meet at it. An end without any cylinder leaves an empty
    // list, and the relation is then not shell-like.
    std::vector<int> faces = kernel.EntityIsEdge(entity) ? kernel.EdgeGetFaces(entity) : std::vector{entity};
    std::erase_if(faces, [&kernel](int face) {
      return !kernel.EntityIsFace(face) || kernel.TopolGetGeometryClass(face) != EntityClass::Cylinder;
    });
    return faces;
  };
  const std::vector<int> others = roundFacesOf(to);
  // One matching pair is enough, whichever faces of the two ends it joins.
  return std::ranges::any_of(roundFacesOf(from), [&](int face) {
    return std::ranges::any_of(others, [&](int other) {
      Interaction::TagGroups groups;
      return interaction_->AreFacesShellLike(face, other, false, groups);
    });
  });
}

}  // namespace VOVERAD019
