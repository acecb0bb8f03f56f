/*
 * Orders features for making them anew and groups them for removal, both from a graph of which
 * feature rests on which. For the first task the graph is taken apart from its orphans down, so a
 * feature comes out after the last of its parents. For the second, RemoveGroups walks it unchanged
 * from a single root. Features that were not asked for take part as well: the sorted list leaves
 * them out, but a removal group can hold them.
 */
#include "features/FeatureSort.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/FeatureCycles.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {
namespace {

// Features that hang together, each with those it rests on and those that rest on it.
class FeatureGraph {
 public:
  explicit FeatureGraph(Interaction* interaction) : interaction_(*interaction) {}

  // With everything that can be reached from it.
  void Add(int feature) {
    // The node is entered before any recursion, which ends cycles and repeated ways. The reference
    // to it stays good because a std::map does not move its nodes when others are added.
    const auto [node, isNew] = nodes_.try_emplace(feature);
    if (!isNew) return;
    Node& links = node->second;
    FeatureMultipleBodyParameters& siblings = *BaseOf(interaction_).GetFeatureMultipleBodyParameters(feature);

    std::vector<int> unders;
    KYMUtils::AskFeatureUnders(feature, siblings, unders);
    for (const int under : unders) {
      const int below = BaseOf(interaction_).Model()->TopolGetFeature(under);
      // This only brings the feature below into the graph. Links are made in the loop over
      // dependents alone, from a feature to the one that rests on it.
      if (below != 0 && !BaseOf(interaction_).Model()->TopolIsRemainVariational(under)) Add(below);
    }
    const std::vector<int> topologies = KYMUtils::AskFeatureTopolsOfRole(BaseOf(interaction_).GetInterfaceVersion(),
                                                                         feature, KYM::Role::NotVariational, siblings);
    for (const int topology : topologies) {
      std::vector<int> dependents;
      BaseOf(interaction_).EntityGetDependentFeatures(topology, dependents);
      for (const int dependent : dependents) {
        Add(dependent);
        links.children.insert(dependent);
        nodes_.at(dependent).parents.insert(feature);
      }
    }
  }

  bool Has(int feature) const { return nodes_.contains(feature); }
  const std::set<int>& GetChildren(int feature) const { return nodes_.at(feature).children; }
  std::vector<int> GetOrphans() const {
    std::vector<int> orphans;
    for (const auto& [feature, links] : nodes_) {
      if (links.parents.empty()) orphans.push_back(feature);
    }
    return orphans;
  }

  // Appends those that rested on nothing else.
  void Remove(int feature, std::vector<int>& freed) {
    // Taking the children out makes a second call for the same feature do nothing. With D resting
    // on B and C, removing B leaves C among the parents of D, and only removing C frees D.
    for (const int child : std::exchange(nodes_[feature].children, {})) {
      std::set<int>& parents = nodes_[child].parents;
      if (parents.erase(feature) && parents.empty()) freed.push_back(child);
    }
  }

 private:
  struct Node {
    std::set<int> parents, children;
  };

  Interaction& interaction_;
  std::map<int, Node> nodes_;
};

// Goes down one graph from its only root and groups what is to be removed.
class RemoveGroups {
 public:
  RemoveGroups(QOR::Version version, const FeatureGraph& graph, std::set<int>& remaining,
               std::vector<std::vector<int>>& groups)
      : version_(version), graph_(graph), remaining_(remaining), groups_(groups) {}

  // With A above B above C, and only B and C wanted, A is passed through and B opens a group.
  // Append then takes C along and out of remaining_, so C opens none.
  bool Find(int feature) {
    if (remaining_.contains(feature)) {
      groups_.emplace_back();
      return Append(feature);
    }
    return ForChildren(feature, &RemoveGroups::Find);
  }

 private:
  // What goes with one group gets none of its own, whatever other way leads to it.
  bool Append(int feature) {
    remaining_.erase(feature);
    std::vector<int>& group = groups_.back();
    if (std::ranges::find(group, feature) != group.end()) return false;
    // Features of other types get no entry, but the way down goes on through them, so a group can
    // stay empty.
    if (KYMUtils::IsFeatureOfType(version_, feature, KYM::FeatureType::Rigid)) group.push_back(feature);
    return ForChildren(feature, &RemoveGroups::Append);
  }

  // A cycle ends the way down.
  bool ForChildren(int feature, bool (RemoveGroups::*visit)(int)) {
    // path_ holds only the features between the start and this one. Erasing the feature afterwards
    // lets another branch come through it without being taken for a cycle.
    if (!path_.insert(feature).second) return false;
    const bool areDone =
        std::ranges::all_of(graph_.GetChildren(feature), [&](int child) { return (this->*visit)(child); });
    path_.erase(feature);
    return areDone;
  }

  QOR::Version version_;
  const FeatureGraph& graph_;
  std::set<int>& remaining_;
  std::vector<std::vector<int>>& groups_;
  std::set<int> path_;
};

}  // namespace

void FeatureSort::SortFeaturesInRecreateOrder(Interaction* interaction, std::vector<FeatureBodyId>& features) {
  if (features.size() < 2) return;
  std::set<int> wanted;
  FeatureGraph graph(interaction);
  for (const FeatureBodyId& feature : features) {
    wanted.insert(feature.feature);
    graph.Add(feature.feature);
  }
  features.clear();
  std::vector<int> ready = graph.GetOrphans();
  while (!ready.empty()) {
    // Priority decides only among features that are ready together; equal ones keep the order in
    // which they were freed.
    std::stable_sort(ready.begin(), ready.end(), RecreateFeaturePriorityLessThan(*interaction));
    // The exchange gives the loop a list of its own, so Remove can fill ready with the next wave
    // meanwhile.
    for (const int feature : std::exchange(ready, {})) {
      if (wanted.contains(feature)) features.emplace_back(feature);
      graph.Remove(feature, ready);
    }
  }
}

void FeatureSort::SortFeaturesInRecreateOrder(Interaction* interaction, std::vector<int>& features) {
  std::vector<FeatureBodyId> sorted(features.begin(), features.end());
  SortFeaturesInRecreateOrder(interaction, sorted);
  features.clear();
  for (const FeatureBodyId& feature : sorted) features.push_back(feature.feature);
}

bool FeatureSort::GetSortedArrayOfFeaturesAndDependenciesInRemoveOrder(Interaction* interaction,
                                                                       const std::vector<int>& features,
                                                                       std::vector<std::vector<int>>& groups) {
  groups.clear();
  std::vector<FeatureGraph> graphs;
  for (const int feature : features) {
    if (std::ranges::any_of(graphs, [feature](const FeatureGraph& graph) { return graph.Has(feature); })) continue;
    graphs.emplace_back(interaction).Add(feature);
  }
  std::set<int> remaining(features.begin(), features.end());
  return std::ranges::all_of(graphs, [&](const FeatureGraph& graph) {
    const std::vector<int> roots = graph.GetOrphans();
    // A graph with no root or with several gives false, and groups then keeps what earlier graphs
    // added. An empty list of features gives true and no groups.
    return roots.size() == 1 &&
           RemoveGroups(BaseOf(interaction)->GetInterfaceVersion(), graph, remaining, groups).Find(roots.front());
  });
}

}  // namespace VOVERAD019
