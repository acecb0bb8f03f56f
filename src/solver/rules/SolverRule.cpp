/*
 * Turns one rule into something the constraint model keeps, and later tells whether it holds. A
 * hard rule becomes a bond or fixed geometry at once. A soft rule is first gathered as components,
 * each with nodes, a type and a direction, and these go into a single node, unless a step has
 * wrapped existing bonds in a node already. The components last for one build, while the node, the
 * status and the list of composites stay for updates and solve queries. A composite enters itself
 * with the rules of its members, which may then answer through it.
 */
#include "solver/rules/SolverRule.h"

#include <algorithm>
#include "solver/rules/SolverRules.h"

#include "configure/ConfigureRule.h"
#include "host/Enums.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

// Null without an interaction or when the build fails. A soft rule whose node the library declines
// still comes back, with no node and the status NotBuilt, so a caller has to look at GetRuleNode
// to know whether it was taken.
std::unique_ptr<SolverRule> SolverRule::Create(Solver& solver, const RuleData& rule, double priority) {
  if (!solver.GetInteraction()) return nullptr;
  std::unique_ptr<SolverRule> made(new SolverRule(solver, rule));
  const bool isBuilt = rule.isHardRule ? made->BuildHardRule() : made->BuildSoftRule(priority);
  return isBuilt ? std::move(made) : nullptr;
}

SolverRule::~SolverRule() = default;

void SolverRule::Update(RuleUpdateBehaviour behaviour, double priority) {
  if (behaviour == RuleUpdateBehaviour::Rebuild) Rebuild(priority);
  if (behaviour == RuleUpdateBehaviour::SetPriority && ruleNode_) ruleNode_->SetC1Priority(priority);
}

void SolverRule::Rebuild(double priority) {
  // Hard rules, and soft ones that were declined, have no node and are not tried again here.
  if (!ruleNode_) return;
  RemoveFromQuaSen();
  BuildSoftRule(priority);
}

void SolverRule::RemoveFromQuaSen() {
  // The pointer is cleared first, so a second call does nothing, and BuildSoftRule finds no old
  // node, which would keep it from making a new one.
  if (RuleNode* const node = std::exchange(ruleNode_, nullptr)) node->RemoveFromQuaSen();
}

// Building.

bool SolverRule::BuildHardRule() {
  switch (data_.internalRuleType) {
    case RuleData::Standard:
      return data_.IsDoNotMoveRule() ? FixGeometries() : MakeOrthoLockingBond();
    case RuleData::KeepCurveHeight:
      return MakeKeptValueBond(MakeHeightLockingConstruction(), DimSysDTypeDistance);
    case RuleData::KeepCylinderHeight:
      return MakeKeptValueBond(MakeStretchyHeightConstruction(), DimSysDTypeDistance);
    case RuleData::ScaleCylinder:
      return MakeKeptValueBond(MakeStretchyScalingConstruction(), DimSysDTypeAngle);
    default:
      return true;
  }
}

bool SolverRule::BuildSoftRule(double priority) {
  components_.clear();
  const bool isBuilt = ReclassifyStandardRule() && AddComponents();
  // Sets may be united later, and the rule is built again then.
  for (const Component& component : components_) {
    for (GNode* const node : component.nodes) {
      if (auto* const set = dynamic_cast<Set*>(node)) solver_.Rules().AddSetRuleData(set, data_);
    }
  }
  // The relaxing steps set the node themselves by wrapping bonds, and it must not be replaced
  // here.
  if (isBuilt && !ruleNode_) MakeRuleNode(priority);
  components_.clear();
  status_ = ruleNode_ ? ConfigureRule::Built : ConfigureRule::NotBuilt;
  if (ruleNode_ && data_.internalRuleType == RuleData::DualConditionTippingComposite) JoinRulesOfMembers();
  return isBuilt;
}

bool SolverRule::AddComponents() {
  switch (data_.internalRuleType) {
    case RuleData::Standard:
    case RuleData::AutoRelaxHardOrtholocking:
      return AddStandard();
    case RuleData::SolverLineOrAxisWithPlane:
      return AddCoincidentWithLineOrAxis();
    case RuleData::SolverPlate:
      return AddCoincidentWithPlate();
    case RuleData::KeepCurveHeight:
      return AddKeepCurveHeight();
    case RuleData::KeepProfileVertexRigidToEdge:
      return AddProfileVertexRigidToEdge();
    case RuleData::KeepRigidFeatureUnder:
      return AddRigidFeatureOnUnder();
    case RuleData::DNMRigidFeatureUnder:
      return AddUnderOfRigidFeature();
    case RuleData::KeepThicknessFaceRigidToPlate:
      return AddThicknessFacesRigidToPlate();
    case RuleData::KeepThicknessFaceRigidToConnector:
      return AddThicknessFaceRigidToConnector();
    case RuleData::KeepWrapCutRigidToConnector:
      return AddWrapCutRigidToConnector();
    case RuleData::DNMEntityForVertexTipping:
      return AddVertexTipping();
    case RuleData::DualConditionTippingComposite:
      return AddDualConditionTipping();
    case RuleData::DNMAxisLockingComposite:
      return AddEachMember(false);
    case RuleData::DoNotMoveGroup:
      return AddEachMember(true);
    case RuleData::DoNotMoveConnector:
      return AddConnector();
    case RuleData::DNRGeneralCornerRowConnectorPlane:
      return AddGeneralCornerPlane();
    case RuleData::ConicControlPoint:
      return AddConicControlPoint();
    case RuleData::PlanarAngle:
      return AddPlanarAngle();
    case RuleData::PlanarAngleRigid:
      return AddRigidPlanarAngle();
    case RuleData::KeepEllipseShape:
      return AddEllipseShape();
    case RuleData::KeepEntityDistance:
      return AddBendEndCapDistance();
    case RuleData::SlotdogKeepConnectorsParallel:
      return AddParallelSlotEnds();
    case RuleData::SelfSymmetryForSameProjection:
      return AddSelfSymmetry();
    case RuleData::OffsetRelationValue:
      return RelaxOffsetValue();
    case RuleData::SoftEquivalenceClass:
      return RelaxEquivalenceClass();
    case RuleData::SoftRelation:
      return RelaxRelation();
    case RuleData::KeepCylinderHeight:
    case RuleData::ScaleCylinder:
      return false;  // these are always hard
  }
  return false;
}

void SolverRule::MakeRuleNode(double priority) {
  // The three lists run in parallel: entry i of each belongs to component i.
  std::vector<std::vector<GNode*>> nodes;
  std::vector<DimSysRuleType> types;
  std::vector<Vec> directions;
  for (const Component& component : components_) {
    nodes.push_back(component.nodes);
    types.push_back(component.type);
    directions.push_back(component.direction);
  }
  // RelaxEquivalenceClass and RelaxRelation can succeed without a node and leave no components;
  // then there is nothing to make.
  if (types.empty()) return;
  RuleNode* const node = RuleNode::Create(solver_.GetDimSys(), nodes, types, directions, priority);
  if (node->AddToQuaSen()) ruleNode_ = node;
}

// The library takes the composite in their place.
void SolverRule::JoinRulesOfMembers() {
  for (const auto& [pair, subtype] : data_.refDefPairs) {
    SolverRule* const member = solver_.Rules().FindSolverRule(RuleData(QOR::RuleTypeDoNotMove, {pair}));
    if (!member) continue;
    // A rebuild of the composite comes through here again, and the search keeps it from being
    // listed twice.
    std::vector<SolverRule*>& composites = member->usingCompositeRules_;
    if (std::ranges::find(composites, this) == composites.end()) composites.push_back(this);
  }
}

// A rule holds when its node does, or one of the composites that speak for it. Unset is the status of what holds.
bool SolverRule::ComputeSolveStatus(QOR::SolveStatus& status) const {
  // Under the second algorithm a node is asked only once it has been configured; until then the
  // composites and the hard bond are left to answer.
  const bool isAsked =
      ruleNode_ && (solver_.GetConfigureAlgorithm() != QOR::ConfigureAlgorithm2 || ruleNode_->IsConfigured());
  status = QOR::SolveStatusUnset;
  if (isAsked && ruleNode_->UpdateInputStatus(status)) return true;

  status = QOR::SolveStatusNotSolved;
  bool isKnown = false;
  for (const SolverRule* const composite : usingCompositeRules_) {
    QOR::SolveStatus answer = QOR::SolveStatusNotSolved;
    if (!composite->ComputeSolveStatus(answer)) continue;
    isKnown = true;
    // Unset wins over every other answer, and NotSolved gives way to whatever comes. The answers
    // NotSolved and then Unset give Unset, and a later NotSolved does not change that.
    if (status == QOR::SolveStatusNotSolved || answer == QOR::SolveStatusUnset) status = answer;
  }
  // The bond is the last to be asked, and only if no composite could answer.
  if (isKnown || !hardRuleBond_) return isKnown;
  status = QOR::SolveStatusUnset;
  return hardRuleBond_->UpdateInputStatus(status);
}

}  // namespace VOVERAD019
