/*
 * Turns rules on geometries into the library's records and passes them on, one as a plain rule,
 * several as a composite. A rule node is made either from geometries and types directly or around
 * bonds, whose geometries it then borrows. The status queries ask the library and fall back to
 * unknown while the node is outside it.
 */
#include "solver/nodes/RuleNode.h"

#include <algorithm>

#include "host/Enums.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {

RuleNode* RuleNode::Create(DimSys& dimSys, const std::vector<std::vector<GNode*>>& nodes,
                           const std::vector<DimSysRuleType>& types, const std::vector<Vec>& directions,
                           double c1Priority) {
  return new RuleNode(dimSys, nodes, types, directions, c1Priority);
}

RuleNode* RuleNode::Create(DimSys& dimSys, Bond* bond) { return Create(dimSys, std::vector{bond}); }

RuleNode* RuleNode::Create(DimSys& dimSys, const std::vector<Bond*>& bonds) {
  if (bonds.empty()) return nullptr;
  std::vector<std::vector<GNode*>> nodes;
  for (const Bond* bond : bonds) nodes.push_back(bond->GetGNodes());
  // A bond's rule is that its geometries do not move, with a zero direction and priority 0. The
  // type list is as long as the bond list, so for two bonds or more the node is composite before
  // the first AddBond, and that call keeps them all.
  auto* rule = new RuleNode(dimSys, nodes, std::vector(bonds.size(), DimSysRuleTypeDoNotMove),
                            std::vector<Vec>(bonds.size()), 0);
  for (Bond* bond : bonds) rule->AddBond(bond);
  return rule;
}

RuleNode::RuleNode(DimSys& dimSys, const std::vector<std::vector<GNode*>>& nodes,
                   const std::vector<DimSysRuleType>& types, const std::vector<Vec>& directions, double c1Priority)
    : Node(dimSys), nodes_(nodes), types_(types), directions_(directions), c1Priority_(c1Priority) {}

RuleNode::~RuleNode() = default;

bool RuleNode::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  if (types_.empty()) return false;
  // Without its bonds it would hold the geometries themselves.
  if (!bonds_.empty() && std::ranges::none_of(bonds_, &Bond::DoesQuaSenNodeExist)) return false;
  std::vector<DimSysRuleData> rules;
  // The three lists are read by the same index and must be equally long. Building a record also
  // adds its geometries, so they are in the library before the rule.
  for (std::size_t i = 0; i < types_.size(); ++i)
    rules.push_back(GetDimSysRuleData(nodes_[i], types_[i], directions_[i]));
  return SetQuaSenNode(IsCompositeRuleNode() ? GetDimSys().AddCompositeRule(this, rules, c1Priority_)
                                             : GetDimSys().AddRule(this, rules[0], c1Priority_));
}

bool RuleNode::IsConfigured() {
  // One group that is configured throughout is enough. An empty group counts as configured, while
  // a node without groups does not.
  return std::ranges::any_of(nodes_, [](const std::vector<GNode*>& group) {
    return std::ranges::all_of(group, [](GNode* node) { return node->IsConfigured(); });
  });
}

std::string RuleNode::ToString() const {
  return types_.empty() ? "" : DimSysUtils::DimSysTypeToString(types_[0], false);
}

void RuleNode::AddBond(Bond* bond) {
  if (!IsCompositeRuleNode()) bonds_.clear();
  bonds_.push_back(bond);
  bond->SetOwningRuleNode(this);
}

void RuleNode::SetC1Priority(double c1Priority) {
  // The library is told first, so during the call GetC1Priority still gives the old priority.
  if (DoesQuaSenNodeExist()) GetDimSys().UpdateRuleOrder(this, c1Priority);
  c1Priority_ = c1Priority;
}

DimSysRuleStatus RuleNode::GetImposedStatus() const {
  return DoesQuaSenNodeExist() ? GetDimSys().GetRuleStatus(this) : DimSysRuleStatusUnknown;
}

DimSysDNodeStatus RuleNode::GetDStatus() const {
  return DoesQuaSenNodeExist() ? GetDimSys().GetRuleDStatus(this) : DimSysDNodeStatusUnknown;
}

std::string RuleNode::GetAbbreviatedStatusString() const {
  constexpr const char* texts[] = {"UNK  ", "IMP ", "NI_OV", "NI_RD"};
  // The status is the index, so the texts must follow the order of the enum's values, starting
  // from 0.
  return texts[GetImposedStatus()];
}

bool RuleNode::UpdateInputStatus(QOR::SolveStatus& status) const {
  if (DimSysUtils::UpdateSolveStatusFromDStatus(GetDStatus(), status)) return true;
  status = QOR::SolveStatusNotSolved;
  return false;
}

DimSysRuleData RuleNode::GetDimSysRuleData(const std::vector<GNode*>& nodes, DimSysRuleType type,
                                           const Vec& direction) {
  DimSysRuleData rule;
  rule.type = type;
  for (GNode* node : nodes) node->AddToQuaSen();
  // The record has room for three geometries; further ones are added to the library but not named
  // in the rule.
  std::copy_n(nodes.begin(), std::min<std::size_t>(nodes.size(), 3), rule.nodes);
  if (type == DimSysRuleTypeRelativeAngle) rule.axis = direction;
  if (type == DimSysRuleTypeTranslate) rule.translateDirection = direction;
  return rule;
}

}  // namespace VOVERAD019
