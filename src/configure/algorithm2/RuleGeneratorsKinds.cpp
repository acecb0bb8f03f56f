// Rules about blends, patterns and points, and rules that stand for several.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/HandleRules.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "solver/Solver.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {

// Makes rules for blends, pattern spacings and owned points, and joins existing rules into
// composites. What concerns points runs from KeepOwnedPoints through KeepRadiusAbout and
// KeepLineAbout to AddHiddenRules, which hides the rules from outside and clusters those that are
// new. The sets spacedPatterns_ and keptPoints_ remember what has had its turn, so that patterns
// and points reached through several pairs are handled once. GenerateCompositeRule works on
// positions in the manager's list and needs its members in the solver already.
void RuleGenerators::AddHiddenRules(std::vector<ConfigureRule> rules, int behaviourClass) {
  // The predicate does the work as it goes: it hides the rule, then adds it, and drops it from the
  // list if the manager had it already. Of three rules with one known, two go into the cluster.
  std::erase_if(rules, [this](ConfigureRule& rule) {
    rule.isExternallyVisible = false;
    return !manager_.AddNewRule(rule).isNew;
  });
  if (rules.empty()) return;
  manager_.DefineRuleCluster({static_cast<ConfigureRuleCluster::ClusterBehaviourClass>(behaviourClass), rules});
}

// What rolls on a face that keeps its place decides how deep the rule lies.
void RuleGenerators::MakeBlendBehaviourClusters(int blend) {
  // The blend must have an entry in this table, since at throws for one that is missing.
  const BlendRadiusChangeRuleData& data = manager_.TestGetBlendRadiusChangeRuleData().at(blend);
  const RefDefPair pair{blend, nullptr};
  const auto defineFor = [this](const ConfigureRule& rule, int face) {
    manager_.DefineRuleCluster({ConfigureRuleCluster::BlendRadiusBehaviour, {rule}, {.tag = face}});
  };
  if (!data.blends.empty()) {
    ConfigureRule rule(QOR::RuleTypeDoNotMove, {pair});
    rule.isHardRule = data.isHardRule;
    manager_.AddNewRule(rule);
    // A hard rule gets no cluster, as the loop then runs over an empty list. A soft one goes into
    // a cluster for each blend listed, all with the same rule.
    for (const int face : data.isHardRule ? std::vector<int>() : data.blends) defineFor(rule, face);
  }
  // Independent of the part above, so a blend can get both rules. This one holds just the axis,
  // and has its cluster even when the other rule is hard.
  if (data.axisEntity) {
    ConfigureRule rule(QOR::RuleTypeDoNotMove, {pair});
    rule.SetRefDefGeometrySubType(pair, GeometrySubtype::Axis);
    manager_.AddNewRule(rule);
    defineFor(rule, data.axisEntity);
  }
}

// Once for a pattern whose first occurrence is reached.
void RuleGenerators::KeepPatternSpacings(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) {
    const Reference* const reference = FindReference({pair.entity, nullptr});
    if (!reference || manager_.IsEntityOnBodyWithCoordinateSystem(pair.entity)) continue;
    for (const PatternPosition& position :
         manager_.Structures().GetPatternPositionsOfEntity(pair.entity, true).positions) {
      Pattern* const pattern = position.pattern;
      // The insertion comes last on purpose: a pattern reached first through a copy is not marked,
      // and still gets its clusters when its master occurrence comes along.
      if (!position.IsMasterOccurrence() || !pattern->GetRigidOccurrences() || !spacedPatterns_.insert(pattern).second)
        continue;
      manager_.Structures().CreatePatternRuleClusters(*pattern, nullptr);
    }
  }
}

// Points that an entity owns: a circle follows its centre, an edge its middle. The end of a slot keeps its radius
// there.

void RuleGenerators::KeepOwnedPoints(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) {
    const bool isPoint = kernel_.EntityGetGeometryClass(pair.entity) == EntityClass::Point &&
                         kernel_.GeometryIsSupported(pair.entity, true);
    const Reference* const reference = isPoint ? FindReference(pair) : nullptr;
    if (!reference) continue;
    const std::vector<CentrePoint*> centres = OwnedPointsOf<CentrePoint>(*reference);
    const std::vector<CoincidentPoint*> coincident = OwnedPointsOf<CoincidentPoint>(*reference);
    // A point that is the one centre of something is handled here even if it was kept before. The
    // inner test keeps such a point from falling through to the coincident points.
    if (centres.size() == 1 && centres.front()->GetGeometryReference() == reference) {
      if (keptPoints_.insert(centres.front()).second) KeepRadiusAbout(*centres.front());
    } else if (!coincident.empty() && keptPoints_.insert(coincident.front()).second) {
      const CoincidentPoint& point = *coincident.front();
      const bool isMiddle = point.GetCoincidentPointType() == QOR::CoincidentPointTypeMidPoint;
      const int owner = point.GetOwnerEntityReference()->GetEntityTag();
      const std::optional<SmoothArc> end = FindRoundEnd(owner);
      // The middle of a round end with parallel sides keeps the radius of the arc. KeepLineAbout
      // then does nothing for it, because the owner is not a line.
      if (isMiddle && end && end->areParallel) KeepRadiusAbout(point);
      if (isMiddle) KeepLineAbout(point);
      AddHiddenRules(MakeHandleRules(point),
                     isMiddle ? ConfigureRuleCluster::MidPointBehaviour : ConfigureRuleCluster::ExtremePointBehaviour);
    }
  }
}

// One that is dragged by its middle shifts. Else its ends could go apart about that. The lines beside it, or behind a
// round corner, shift too, unless they meet again: those would take the whole drawing along.
void RuleGenerators::KeepLineAbout(const OwnedGeometry& middle) {
  const RefDefPair line = middle.GetOwnerEntityReference()->GetRefDefPair();
  const auto isOf = [this](int edge, EntityClass shape) { return kernel_.EntityGetGeometryClass(edge) == shape; };
  if (!isOf(line.entity, EntityClass::Line) ||
      !manager_.IsEntityRigidlySelected(middle.GetGeometryReference()->GetRefDefPair())) {
    return;
  }
  Pairs ends, beside;
  std::set<int> corners;
  bool canShift = true, meetAgain = false;
  for (const int vertex : kernel_.EdgeGetVertices(line.entity)) {
    ends.push_back({vertex, line.instance});
    for (int next : vertex ? kernel_.VertexGetOtherEdges(line.entity, vertex) : std::vector<int>()) {
      if (const std::optional<SmoothArc> corner = FindRoundCorner(next)) {
        next = corner->sides[corner->sides[0] == line.entity ? 1 : 0];
      } else if (isOf(next, EntityClass::Circle) && !FindSmoothNeighbour(line.entity, vertex)) {
        canShift = false;  // an arc would have to bend
      }
      if (!isOf(next, EntityClass::Line)) continue;
      beside.push_back({next, line.instance});
      // A vertex met twice means that the lines beside share it. For side AB of a triangle the
      // neighbours BC and CA both bring C, so they are left alone; in a rectangle ABCD the
      // neighbours BC and DA have four different vertices and shift along.
      for (const int corner : kernel_.EdgeGetVertices(next)) meetAgain |= !corners.insert(corner).second;
    }
  }
  // The direction is kept in any case, but the distance between the ends only where no arc would
  // have to bend for it.
  std::vector<ConfigureRule> rules = {{QOR::RuleTypeDoNotRotate, {line}}};
  if (canShift) rules.emplace_back(QOR::RuleTypeKeepDistance, ends);
  AddHiddenRules(rules, ConfigureRuleCluster::MidPointBehaviour);
  for (const RefDefPair& next : meetAgain ? Pairs() : beside) {
    // A call for each line gives it a cluster of its own, apart from the rules of the dragged
    // line.
    AddHiddenRules({{QOR::RuleTypeDoNotRotate, {next}}}, ConfigureRuleCluster::MidPointBehaviour);
  }
}

// The rule goes on the owner and not on the point, so a circle dragged by its centre keeps its
// size. A point that is not rigidly selected gets none.
void RuleGenerators::KeepRadiusAbout(const OwnedGeometry& point) {
  if (!manager_.IsEntityRigidlySelected(point.GetGeometryReference()->GetRefDefPair())) return;
  AddHiddenRules({{QOR::RuleTypeKeepRadius, {point.GetOwnerEntityReference()->GetRefDefPair()}}},
                 ConfigureRuleCluster::CentrePointKeepRadius);
}

// Returns the position of the new composite, or -1. It is all or nothing: one member whose entity
// is not configured, or whose rule the solver does not have, stops it before anything is added. A
// composite that the manager has already gives -1 too.
int RuleGenerators::GenerateCompositeRule(const std::vector<int>& members) {
  Solver& solver = *manager_.GetSolver();
  Pairs pairs;
  std::set<int> seen;
  for (const int member : members) {
    // A position that is listed twice brings its pair once: 3, 5, 3 gives two pairs.
    if (!seen.insert(member).second) continue;
    const ConfigureRule& rule = manager_.GetRules().GetRules().at(member);
    bool isConfigured = false;
    solver.IsConfigured(rule.GetRefDefPair(), isConfigured);
    if (!isConfigured || !solver.Rules().FindSolverRule(rule)) return -1;
    pairs.push_back(rule.GetRefDefPair());
  }
  const auto added = manager_.AddNewRule(ConfigureRule::CreateDualConditionTippingCompositeRule(pairs, members));
  return added.isNew ? added.position : -1;
}

}  // namespace VOVERAD019
