#pragma once

#include <compare>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class FoundRelationData;
class Interaction;

// A face with those that lie at a distance from it or on top of it, and so on from these.
struct RelationFinderCluster {
  int index = 0;                  // from 1, in the order of making
  std::vector<RefDefPair> faces;  // of one instance, in the order of their tags
};

// The clusters of one find. Between faces of one cluster a relation says nothing new, and between two clusters one of
// each type is enough.
class RelationFinderClusterData {
 public:
  explicit RelationFinderClusterData(Interaction* interaction) : interaction_(interaction) {}

  // Which proposals a cluster makes unwanted.
  struct Filters {
    bool shellLike = true;     // cylinders of one wall
    bool clusterFaces = true;  // between faces of one cluster
    bool twoClusters = true;
    bool clusterAndReference = true;
  };
  // The first of a kind is wanted, and remembered. The reason is for a test channel.
  bool IsWantedRelation(const FoundRelationData& relation, const Filters& filters, std::string* reason = nullptr);

  std::vector<int> GetClusterFaces(int face);                                    // none without a cluster
  const RelationFinderCluster* GetClusterForRefDefPair(const RefDefPair& pair);  // null without
  // The clusters of the two ends, either of them null.
  struct ClusterPair {
    const RelationFinderCluster* first = nullptr;
    const RelationFinderCluster* second = nullptr;
  };
  ClusterPair FindRelationClusters(const FoundRelationData& relation);
  // Nulls unless a wanted relation of this type joins the two already.
  ClusterPair HaveRelationBetweenTwoClusters(const FoundRelationData& relation);

 private:
  friend class RelationFinderClusterTester;

  // A relation from a cluster to another one, or to an end that has none.
  struct ClusterRelation {
    QOR::RelationType type{};
    int cluster = 0;
    int otherCluster = 0;
    int entity = 0;
    int instance = 0;
    auto operator<=>(const ClusterRelation&) const = default;
  };

  static bool IsFilteredType(const FoundRelationData& relation);
  static ClusterRelation Describe(const FoundRelationData& relation, const ClusterPair& clusters);
  std::set<int> GetClusterFaceSet(int face) const;
  bool IsShellLike(const FoundRelationData& relation) const;

  Interaction* interaction_;
  std::deque<RelationFinderCluster> clusters_;                                            // stay where they are
  std::map<RefDefPair, const RelationFinderCluster*, RefDefPairLessThan> clusterOfFace_;  // null: it has none
  std::set<ClusterRelation> relations_;                                                   // those that were wanted
};

}  // namespace VOVERAD019
