// What solver and rules say of the entities in the graph.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "host/EnumNames.h"
#include "interaction/Interaction.h"
#include "relations/EquivalenceClass.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// About which something tips.
const std::vector<TippingPointData>& GetPivots(const BehaviourGraph& graph, int entity) {
  // Static, because the function returns a reference: an entity that is not a vertex gets this one
  // empty list, which outlives the call.
  static const std::vector<TippingPointData> none;
  const bool isVertex = graph.GetInteraction().GetBXUtils().EntityIsVertex(entity);
  return isVertex ? graph.GetManager().GetSolver()->Rules().GetTippingPointDataForVertex(entity) : none;
}

// Folds a success flag and an out value into one optional, so that callers can tell a plain no
// from a question that got no answer.
std::optional<bool> AnswerOf(bool isAnswered, bool answer) { return isAnswered ? std::optional(answer) : std::nullopt; }

}  // namespace

std::optional<bool> BehaviourGraph::IsConfigured(const RefDefPair& pair) const {
  // A vertex with tipping data counts as configured before the solver is asked, so its answer
  // cannot be nullopt.
  if (!GetPivots(*this, pair.entity).empty()) return true;
  bool isConfigured = false;
  const bool isAnswered = manager_.GetSolver()->IsConfigured(pair, isConfigured);
  return AnswerOf(isAnswered, isConfigured);
}

std::optional<bool> BehaviourGraph::IsAbleToMove(const RefDefPair& pair) const {
  bool isAble = false;
  if (!manager_.GetSolver()->IsAbleToMove(pair, isAble)) return std::nullopt;
  // The group can only add a yes: when it gives no answer, that counts as no, and the pivots are
  // asked next.
  if (isAble || IsEntityGroupAbleToMove(pair).value_or(false)) return true;
  const std::vector<TippingPointData>& pivots = GetPivots(*this, pair.entity);
  // Only the last pivot decides. Without pivots the answer is a definite false, since the solver
  // did answer for the pair itself.
  return !pivots.empty() && SolverRules::IsTippingPointAbleToMove(pivots.back());
}

std::optional<bool> BehaviourGraph::IsPlateAbleToMove(int plate) const {
  bool isAble = false;
  const bool isAnswered = manager_.GetSolver()->IsAbleToMove(plate, isAble, nullptr);
  return AnswerOf(isAnswered, isAble);
}

std::optional<bool> BehaviourGraph::IsEntityGroupAbleToMove(const RefDefPair& pair) const {
  bool isInGroup = false;
  bool isAble = false;
  const bool isAnswered = manager_.GetSolver()->IsEntityGroupAbleToMove(pair, isInGroup, isAble, nullptr);
  // A pair that is in no group gives false, not nullopt, as long as the solver answered.
  return AnswerOf(isAnswered, isInGroup && isAble);
}

bool BehaviourGraph::IsFixed(const RefDefPair& pair) const {
  Solver& solver = *manager_.GetSolver();
  bool isAble = false;
  // The returned success flag is not used here. As isAble starts as false, a call that leaves it
  // alone makes the pair count as fixed.
  solver.IsAbleToMove(pair, isAble);
  if (!isAble) return true;
  BXUtils& kernel = GetInteraction().GetBXUtils();
  // From here on the solver can move the pair. Only a point can still be fixed, through a vertex
  // identical to it that tipping data holds; other geometry is reported as free.
  if (kernel.EntityGetGeometryClass(pair.entity) != EntityClass::Point) return false;
  const EquivalenceClass* const identical =
      manager_.Relations().RefDefPairGetUsingIdenticalClass({pair.entity, nullptr});
  // Without an identical class the list is empty, any_of gives false and the point is free.
  const Pairs members = identical ? identical->GetAllReferences(true) : Pairs();
  return std::ranges::any_of(members, [&](const RefDefPair& member) {
    return kernel.EntityIsVertex(member.entity) &&
           solver.Rules().IsVertexUnableToMoveDueToTippingPointData(member.entity);
  });
}

// A vertex moves with its two edges, though no group names it.
BehaviourGraph::Pairs BehaviourGraph::GetRigidlyConnectedRefDefPairs(const RefDefPair& pair) const {
  BXUtils& kernel = GetInteraction().GetBXUtils();
  const auto& groupsByPair = manager_.GetSolver()->GetEntityGroups();
  std::vector<const EntityGroup*> groups;
  // Groups listed under the pair itself come first. Only a vertex without an entry of its own
  // takes the way over its edges.
  if (const auto own = groupsByPair.find(pair); own != groupsByPair.end()) {
    groups.assign(own->second.begin(), own->second.end());
  } else if (kernel.EntityIsVertex(pair.entity)) {
    const std::vector<int> edges = kernel.VertexGetOrientedEdges(pair.entity);
    if (edges.size() != 2) return {};
    const auto first = groupsByPair.find({edges[0], nullptr});
    const auto second = groupsByPair.find({edges[1], nullptr});
    if (first == groupsByPair.end() || second == groupsByPair.end()) return {};
    // Keeps the groups that hold both edges, since only those carry the vertex along: with edges
    // in {A, B} and {B, C}, only B is left.
    std::ranges::copy_if(first->second, std::back_inserter(groups),
                         [&](const EntityGroup* group) { return std::ranges::count(second->second, group) > 0; });
  }

  Pairs connected;
  // Shared by all the groups, so a vertex is also added when its two edges come from different
  // groups, and it is not added again by a later one.
  std::set<RefDefPair, RefDefPairLessThan> seen;
  for (const EntityGroup* const group : groups) {
    std::vector<int> vertices;
    for (const RefDefPair& member : group->GetRefDefPairList()) {
      connected.push_back(member);
      seen.insert(member);
      if (!kernel.EntityIsEdge(member.entity)) continue;
      for (const int vertex : kernel.EdgeGetVertices(member.entity)) {
        // Zero entries are no vertices and must not reach the kernel call below.
        if (vertex) vertices.push_back(vertex);
      }
    }
    // Runs after the member loop, because both edges of a vertex must be in seen before it can be
    // judged. With edges a and b meeting at v, v is collected twice but added once; the far end of
    // a is left out unless its other edge is in seen too.
    for (const int vertex : vertices) {
      const std::vector<int> edges = kernel.VertexGetOrientedEdges(vertex);
      const bool isBetween =
          edges.size() > 1 && seen.contains({edges[0], nullptr}) && seen.contains({edges[1], nullptr});
      if (isBetween && seen.insert({vertex, nullptr}).second) connected.push_back({vertex, nullptr});
    }
  }
  // The groups of a pair can name the pair itself, but the result lists only what moves with it.
  std::erase(connected, pair);
  return connected;
}

DimSysRuleStatus BehaviourGraph::FindRuleStatusByIndex(int rulePosition) const {
  // The position counts in the manager's whole rule array; at() throws when it is out of range.
  return manager_.GetRules().GetRules().at(rulePosition).GetRuleImposedStatus(manager_.GetSolver());
}

std::string BehaviourGraph::DebugGetRuleString(int rulePosition) const {
  const ConfigureRule& rule = manager_.GetRules().GetRules().at(rulePosition);
  return "Rule " + std::to_string(rulePosition) + "\n" + QOR::RuleTypeToString(rule.type) + "\n(" +
         DimSysUtils::DimSysTypeToString(FindRuleStatusByIndex(rulePosition), true) + ")";
}

}  // namespace VOVERAD019
