// Rules that keep what an edit of a pattern leaves open: its directions, its corners or its spacings.

#include <algorithm>

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/patterns/EntityPatternStarBase.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// The rule names the pattern by its tag and no other entity, and the kind tells what of the
// pattern is held. It is hidden from the outside.
ConfigureRule MakeRule(QOR::RuleType type, const Pattern& pattern, RuleData::PatternRuleType kind) {
  ConfigureRule rule(type, {{pattern.GetTag(), nullptr}}, {}, -1, RuleData::CsysNone, kind);
  rule.isExternallyVisible = false;
  return rule;
}

// Either direction may be absent, so there are between none and two rules.
std::vector<ConfigureRule> KeepDirections(const RectangularPattern& grid) {
  std::vector<ConfigureRule> rules;
  for (const Reference* const direction : {grid.GetXDirection(), grid.GetYDirection()}) {
    if (!direction) continue;
    rules.emplace_back(QOR::RuleTypeDoNotRotate, ConfigureRule::Pairs{direction->GetRefDefPair()});
  }
  return rules;
}

// But for corners that the edit itself moves.
std::vector<ConfigureRule> KeepCorners(const RectangularPattern& grid, const std::set<int>& selected) {
  std::vector<ConfigureRule> rules;
  std::vector<int> corners;
  grid.GetCornerOccurrences(corners);
  // One selected face is enough to leave the whole corner free. Of four corners with one selected,
  // three rules remain, each with its own corner as the occurrence.
  for (const int corner : corners) {
    std::vector<Reference*> faces;
    grid.GetFilteredFacesFromOccurrence(corner, faces);
    const auto isSelected = [&](const Reference* face) { return selected.contains(face->GetEntityTag()); };
    if (std::ranges::any_of(faces, isSelected)) continue;
    rules.push_back(MakeRule(QOR::RuleTypeDoNotMove, grid, RuleData::DoNotMoveOcc));
    rules.back().patternOccurrence = corner;
  }
  return rules;
}

// Asks the star which nodes it has and holds the spacing of each, so a star with both an X and a Y
// node gives two rules.
std::vector<ConfigureRule> KeepSpacings(const Pattern& pattern, const EntityPatternStarBase& star) {
  std::vector<ConfigureRule> rules;
  const auto keep = [&](RuleData::PatternRuleType kind) {
    rules.push_back(MakeRule(QOR::RuleTypeKeepPatternSpacing, pattern, kind));
  };
  if (star.GetXNode()) keep(RuleData::KeepX);
  if (star.GetYNode()) keep(RuleData::KeepY);
  const auto* const circle = dynamic_cast<const CircularPattern*>(&pattern);
  // The axis counts only when neither X nor Y gave a rule, and only for a circle that is not
  // closed.
  if (rules.empty() && star.GetAxisNode() && circle && !circle->IsClosed()) keep(RuleData::KeepAxis);
  return rules;
}

// Round an axis that is dragged by itself, all go along. One that stays would turn the circle, and make it smaller. So
// it is with the axis of another circle that changes alike.
std::vector<ConfigureRule> KeepToDraggedAxis(CircularPattern& circle, const std::set<int>& selected) {
  const auto isSelected = [&](const Reference* reference) { return selected.contains(reference->GetEntityTag()); };
  std::vector<Reference*> axes, faces;
  const Pattern* const holder = circle.GetHoldingPattern();
  // Where the holding pattern lets its members change their spacing, the repetitions of this
  // circle are looked at together with it.
  const bool isOneOfMany = holder && holder->LetsMembersChangeSpacing();
  for (const Pattern* const one : isOneOfMany ? circle.GetRepetitions() : std::vector<Pattern*>{&circle}) {
    one->GetFilteredFaces(faces);
    // A selected face in one of the repetitions means that more than the axis is dragged, and then
    // no rule is made.
    if (std::ranges::any_of(faces, isSelected)) return {};
    one->AppendDefiningReferences(axes);
  }
  const Reference* const axis = circle.GetAxisReference();
  circle.GetFilteredFaces(faces);
  // The selected reference may define another repetition. This circle is still tied to its own
  // axis, as long as it has one and has a face.
  if (!axis || faces.empty() || std::ranges::none_of(axes, isSelected)) return {};
  std::vector<ConfigureRule> rules;
  // A single face is tied to the axis, and not each face of the circle.
  rules.emplace_back(QOR::RuleTypeKeepRigid,
                     ConfigureRule::Pairs{axis->GetRefDefPair(), faces.front()->GetRefDefPair()});
  rules.back().isExternallyVisible = false;
  return rules;
}

}  // namespace

// Each anchor goes two ways with the same rule: demanded of the solver directly, and added to the
// manager within a cluster of its own.
void ConnectedStructures::KeepAnchors() {
  for (const Pairs& anchor : manager_.GetOperationsManager()->GetAnchors()) {
    const ConfigureRule rule = ConfigureRule::CreateDoNotMoveSetRule(anchor);
    manager_.GetSolver()->Rules().Demand(rule);
    manager_.AddNewRuleWithCluster(rule, ConfigureRuleCluster::PatternDirection);
  }
}

// Of a pattern of patterns whose members change their spacing, the child in the centre decides.
void ConnectedStructures::CreatePatternRuleClusters(Pattern& pattern, Pattern* parent) {
  const EntityPatternStarBase* const star = manager_.GetSolver()->Patterns().GetEntityPatternStar(&pattern);
  if (star && pattern.LetsMembersChangeSpacing()) {
    // Goes down first, with this pattern as the parent, so that the spacing of the child is judged
    // within it. The rules of this pattern itself still follow, as there is no return.
    if (Pattern* const child = pattern.GetChildPattern(star->GetCentreOccurrenceNum())) {
      CreatePatternRuleClusters(*child, &pattern);
    }
  }
  const QOR::FacePatternSpacingBehaviourType spacing = pattern.GetSpacingBehaviour(parent);
  // Past this point a missing star implies fixed spacing. Then only the direction clusters can
  // come, since both branches at the end need either a star or a spacing that changes.
  if (!star && spacing != QOR::FacePatternSpacingBehaviourTypeFixed) return;

  // The manager gets each rule before the cluster that refers to it, and an empty list defines no
  // cluster.
  const auto define = [&](ConfigureRuleCluster::ClusterBehaviourClass behaviour,
                          const std::vector<ConfigureRule>& rules) {
    for (const ConfigureRule& rule : rules) manager_.AddNewRule(rule);
    if (!rules.empty()) manager_.DefineRuleCluster({behaviour, rules, {.tag = pattern.GetTag()}});
  };
  // Grid and circle are recognised only when occurrences are rigid. For other patterns both
  // pointers are null, which leaves them just the spacing rules.
  const auto* const grid = pattern.GetRigidOccurrences() ? dynamic_cast<const RectangularPattern*>(&pattern) : nullptr;
  if (grid) define(ConfigureRuleCluster::PatternDirection, KeepDirections(*grid));
  auto* const circle = pattern.GetRigidOccurrences() ? dynamic_cast<CircularPattern*>(&pattern) : nullptr;
  if (circle)
    define(ConfigureRuleCluster::PatternDirection, KeepToDraggedAxis(*circle, manager_.GetSelectedEntityTags()));
  // Corners are held when the spacing may change and no operation is editing it. In other cases
  // with a star, the spacing itself is held instead.
  const bool isSpacingFree = spacing == QOR::FacePatternSpacingBehaviourTypeChange &&
                             !manager_.GetOperationsManager()->IsFacePatternSpacingBeingEdited(&pattern);
  if (grid && isSpacingFree) {
    define(ConfigureRuleCluster::PatternOccurrence, KeepCorners(*grid, manager_.GetSelectedEntityTags()));
  } else if (star) {
    define(ConfigureRuleCluster::PatternSpacing, KeepSpacings(pattern, *star));
  }
}

}  // namespace VOVERAD019
