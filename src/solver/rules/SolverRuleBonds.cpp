// Bonds that the solver has made already and that the library may now let go.

#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/nodes/RuleNode.h"
#include "solver/rules/SolverRule.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"

namespace VOVERAD019 {
namespace {

// What the update tells the host afterwards. The first rule of each object counts.
OverdefiningRelationsAndECs& GetRelaxRules(Interaction& interaction) {
  if (!BaseOf(interaction).GetUpdateManager()) interaction.CreateUpdateManager();
  return BaseOf(interaction).GetUpdateManager()->GetOverdefiningRelationsAndECs();
}

}  // namespace

void SolverRule::WrapBonds(const std::vector<Bond*>& bonds) {
  RuleNode* const node = RuleNode::Create(solver_.GetDimSys(), bonds);
  if (node && node->AddToQuaSen()) ruleNode_ = node;
}

bool SolverRule::RelaxOffsetValue() {
  const auto bonds = solver_.GetOffsetRelationEndBonds(data_.offsetRelation);
  const auto known = bonds.find(data_.bondEndRdps);
  if (known != bonds.end()) WrapBonds({known->second});
  return ruleNode_;
}

// Each group but the first is tied to that one, by as many bonds as the others.
bool SolverRule::RelaxEquivalenceClass() {
  const SoftRuleData& soft = data_.softRuleData;
  std::vector<Bond*> bonds;
  std::vector<std::vector<Object*>> groups;
  const bool isKnown = solver_.GetBondInformationForSoftEC(soft.equivalenceClass, bonds, groups);
  if (!isKnown || soft.bondGroupIndex == 0 || soft.bondGroupIndex >= groups.size()) return false;
  const std::size_t count = bonds.size() / (groups.size() - 1);
  const auto first = bonds.begin() + static_cast<std::ptrdiff_t>((soft.bondGroupIndex - 1) * count);
  WrapBonds({first, first + static_cast<std::ptrdiff_t>(count)});
  auto& rules = GetRelaxRules(*solver_.GetInteraction()).memberRules[soft.equivalenceClass];
  for (Object* const object : groups[soft.bondGroupIndex]) rules.emplace(object, this);
  return true;
}

// The value of an offset may have rules of its own.
bool SolverRule::RelaxRelation() {
  Relation* const relation = data_.softRuleData.relation;
  const SolverRelation* const solved = solver_.GetSolverRelation(relation);
  const bool hasValueRules =
      relation->GetRelationType() == QOR::RelationTypeOffset && relation->GetIsValueConstrained();
  std::vector<Bond*> bonds;
  for (Bond* const bond : solved ? solved->GetBonds() : std::list<Bond*>()) {
    if (!hasValueRules || !bond->GetOwningRuleNode()) bonds.push_back(bond);
  }
  WrapBonds(bonds);
  GetRelaxRules(*solver_.GetInteraction()).relationRules.emplace(relation, this);
  return true;
}

}  // namespace VOVERAD019
