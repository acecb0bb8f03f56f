/*
 * Sorts a proposed relation by the clusters that its two sides belong to, and keeps the wanted
 * ones in the set of the cluster data. Creating and looking up both go through the same
 * description of a relation together with its clusters, so equality means the same in both. The
 * tester has no state of its own: what it inserts stays in the data it was given.
 */
#pragma once

#include "relations/FoundRelationData.h"
#include "relations/RelationFinderClusterData.h"

namespace VOVERAD019 {

// Asks the clusters of one find.
class RelationFinderClusterTester {
 public:
  using Data = RelationFinderClusterData;
  using Relation = FoundRelationData;

  explicit RelationFinderClusterTester(Data& data) : data_(data) {}

  // Where a proposal stands. Just one of these holds.
  bool IsBetweenClusterFaces(const Relation& relation) {
    const Data::ClusterPair clusters = data_.FindRelationClusters(relation);
    // Two sides without a cluster compare equal as well, so the first must be tested for null.
    return clusters.first && clusters.first == clusters.second;
  }
  bool IsBetweenTwoClusters(const Relation& relation) {
    const Data::ClusterPair clusters = data_.FindRelationClusters(relation);
    return clusters.first && clusters.second && clusters.first != clusters.second;
  }
  bool IsBetweenOneClusterAndReference(const Relation& relation) {
    const Data::ClusterPair clusters = data_.FindRelationClusters(relation);
    // The negations turn the pointers into truth values, so this holds when exactly one side has a
    // cluster, whichever side it is.
    return !clusters.first != !clusters.second;
  }
  bool IsBetweenOther(const Relation& relation) {
    const Data::ClusterPair clusters = data_.FindRelationClusters(relation);
    return !clusters.first && !clusters.second;
  }
  static bool IsRelationTypeValid(const Relation& relation) { return Data::IsFilteredType(relation); }
  bool IsShellLike(const Relation& relation) { return data_.IsShellLike(relation); }

  // Those that were wanted.
  bool AttemptToCreateRelationObject(const Relation& relation) {  // false when there is an equal one
    // The set refuses an equal description, and second tells whether this one went in.
    return data_.relations_.insert(Data::Describe(relation, data_.FindRelationClusters(relation))).second;
  }
  bool DoesRelationExistBetweenTwoClusters(const Relation& relation) {
    // The kind is tested first, so an equal relation of another kind does not count.
    return IsBetweenTwoClusters(relation) && HasEqual(relation);
  }
  bool DoesRelationExistBetweenClusterAndRefernece(const Relation& relation) {
    return IsBetweenOneClusterAndReference(relation) && HasEqual(relation);
  }
  const auto& GetRelationArray() const { return data_.relations_; }
  int GetRelationArraySize() const { return static_cast<int>(data_.relations_.size()); }
  auto GetRelationData(const Relation& relation) {
    // Builds the description without storing it.
    return Data::Describe(relation, data_.FindRelationClusters(relation));
  }
  const RelationFinderCluster* CreateClusterObject(const RefDefPair& face) {  // null for a face that stands alone
    return data_.GetClusterForRefDefPair(face);
  }

 private:
  bool HasEqual(const Relation& relation) { return data_.relations_.contains(GetRelationData(relation)); }

  // Not owned, and must outlive the tester.
  Data& data_;
};

}  // namespace VOVERAD019
