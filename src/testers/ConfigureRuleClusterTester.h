/*
 * Exposes how rule clusters are built and ordered, with one comparison for each criterion so that
 * a test can see which of them decides. The comparisons reduce two clusters to plain values, such
 * as a depth, a number for the rule type or a list of integers, and hand these to a shared
 * three-way compare. Those for relation ends and for symmetry first look at the behaviour class
 * and answer 0 when it is not theirs.
 */
#pragma once

#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "configure/behaviour/OrderedRuleCluster.h"

namespace VOVERAD019 {

// Of clusters as the graph orders them. Comparisons answer -1 when the first one comes first, 1 for the second and 0
// when they do not decide.
class ConfigureRuleClusterTester {
 public:
  using Cluster = OrderedRuleCluster;
  using BehaviourClass = ConfigureRuleCluster::ClusterBehaviourClass;

  static std::unique_ptr<Cluster> TestCreateCluster(BehaviourGraph& graph, BehaviourClass behaviour,
                                                    std::vector<ConfigureRule> rules) {
    return Cluster::Create(graph, {behaviour, std::move(rules)});
  }
  static bool TestEquiventTo(const Cluster& a, const Cluster& b) { return a.EquivalentTo(b); }
  static int TestGetRuleCreationOrderID(const Cluster& cluster) { return cluster.GetRuleCreationOrder(); }
  // Entry 2 of the tie-break holds the IDs and entry 4 the tags, so these two getters depend on
  // the order in which GetTieBreak lists its parts.
  static std::vector<int> TestGetClusterIDs(const Cluster& cluster) { return cluster.GetTieBreak()[2]; }
  static std::vector<int> TestGetClusterTags(const Cluster& cluster) { return cluster.GetTieBreak()[4]; }
  // The order keeps the status negated, so that a higher one sorts first: status 2 stands there as
  // -2 and is turned back here. The order must not be empty.
  static int TestGetRelationEndDataBehaviourStatus(const Cluster& cluster) { return -GetRelationEndOrder(cluster)[0]; }
  static void TestSetClusterDepth(Cluster& cluster, int depth) { cluster.depth_ = depth; }
  static void TestResetCachedData(Cluster& cluster) { cluster.ResetCachedDataOnNextRule(); }

  static int TestRuleTypeToInt(QOR::RuleType type) { return Cluster::RuleTypeToInt(type); }
  static bool TestIsASymmetricAboutB(Interaction& interaction, int a, int b) {
    return Cluster::IsASymmetricAboutB(interaction, a, b);
  }
  // ComesFirst is asked both ways round; when neither list comes before the other the answer is 0.
  static int TestCompareIntSets(const std::vector<int>& a, const std::vector<int>& b) {
    return Cluster::ComesFirst(a, b) ? -1 : Cluster::ComesFirst(b, a) ? 1 : 0;
  }
  static int TestClusterArrayCompareBehaviourClass(BehaviourClass a, BehaviourClass b) { return Compare(a, b); }
  static int TestClusterArrayCompareRuleType(QOR::RuleType a, QOR::RuleType b) {
    return Compare(Cluster::RuleTypeToInt(a), Cluster::RuleTypeToInt(b));
  }
  static int TestClusterArrayCompareDepth(const Cluster& a, const Cluster& b) {
    // The arguments are swapped so that the deeper cluster comes first: depths 3 for a and 1 for b
    // give Compare(1, 3), which is -1.
    return Compare(b.GetClusterDepth(), a.GetClusterDepth());
  }
  static int TestClusterArrayCompareRelationEndData(const Cluster& a, const Cluster& b) {
    // The class of a alone is looked at, so b should be of the same class for the answer to mean
    // anything.
    return a.GetCluster().GetBehaviourClass() == ConfigureRuleCluster::RelationEndData
               ? Compare(GetRelationEndOrder(a), GetRelationEndOrder(b))
               : 0;
  }
  static int TestClusterArrayCompareSpecialCase01a(Interaction& interaction, const Cluster& a, const Cluster& b) {
    if (a.GetCluster().GetBehaviourClass() != ConfigureRuleCluster::Ortholocking) return 0;
    // The first rule stands for its whole cluster, so neither cluster may be without rules.
    const int first = a.GetCluster().GetRules().front().GetBXEntity();
    const int second = b.GetCluster().GetRules().front().GetBXEntity();
    // False sorts before true. If second is symmetric about first but not the other way round,
    // this is Compare(true, false), so the answer is 1 and b comes first. Symmetry both ways, or
    // neither way, gives 0.
    return Compare(Cluster::IsASymmetricAboutB(interaction, second, first),
                   Cluster::IsASymmetricAboutB(interaction, first, second));
  }
  static int TestClusterArrayCompareNodeID(const Cluster& a, const Cluster& b) {
    return TestCompareIntSets(TestGetClusterIDs(a), TestGetClusterIDs(b));
  }
  static int TestClusterArrayCompareTags(const Cluster& a, const Cluster& b) {
    return TestCompareIntSets(TestGetClusterTags(a), TestGetClusterTags(b));
  }

 private:
  // Needs nothing but operator<, so it serves numbers, enumerators and vectors alike. Vectors
  // compare element by element: {-2, 5} comes before {-1, 0}.
  template <class Value>
  static int Compare(const Value& a, const Value& b) {
    return a < b ? -1 : b < a ? 1 : 0;
  }
  static std::vector<int> GetRelationEndOrder(const Cluster& cluster) {
    std::vector<int> order;
    cluster.AppendRelationEndOrder(order);
    return order;
  }
};

}  // namespace VOVERAD019
