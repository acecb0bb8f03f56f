// What the library says of its nodes, made into one status for the whole system and one for each object.

#include <algorithm>

#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "solver/Solver.h"
#include "solver/SolverDimension.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/PNode.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/Set.h"
#include "solver/nodes/VNode.h"
#include "solver/patterns/EntityPatternStarBase.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/rules/SolverRule.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// The gravest finding counts. A status that the library never gives is none of these, and no success either.
struct Findings {
  bool isOverDefined = false, isNotConsistent = false, isNotChanged = false, isCollapsed = false, isUnexpected = false;

  void Add(DimSysGNodeStatus status) {
    isOverDefined |= status == DimSysGNodeStatusOverDefined;
    isNotConsistent |= status >= DimSysGNodeStatusNotConsistent && status <= DimSysGNodeStatusNotConsistentUnknown;
    isNotChanged |= status == DimSysGNodeStatusNotChanged;
    isUnexpected |= status > DimSysGNodeStatusUnderDefined;
  }
  void Add(DimSysDNodeStatus status) {
    isOverDefined |= status == DimSysDNodeStatusOverDefined;
    isNotConsistent |= status >= DimSysDNodeStatusNotConsistent && status <= DimSysDNodeStatusNotConsistentUnknown;
    isCollapsed |= status == DimSysDNodeStatusCollapsed;
    isUnexpected |= status > DimSysDNodeStatusSolved;
  }

  SolvedStatus Summary() const {
    if (isOverDefined) return SolvedStatus::OverDefined;
    if (isNotConsistent) return SolvedStatus::NotConsistent;
    if (isNotChanged) return SolvedStatus::NotChanged;
    if (isCollapsed) return SolvedStatus::ValueCollapsed;
    return isUnexpected ? SolvedStatus::NotSolved : SolvedStatus::Solved;
  }
};

template <class List, class Nodes, class Ask>
void Refresh(List& list, const Nodes& nodes, Findings& findings, Ask ask) {
  list.clear();
  for (auto* const node : nodes) {
    list.emplace_back(node, ask(node));
    findings.Add(list.back().second);
  }
}

bool CannotMoveEnds(DimSysDNodeStatus status) {
  return status == DimSysDNodeStatusWithinSet || status == DimSysDNodeStatusBetweenFixed;
}

// The set of a geometry that a value could scale against another set.
const Set* FindSetForScaling(const DimSys& dimSys, const GeometryBase* geometry) {
  const GeometryBase* const partner = geometry->GetCoiGeomForScaling();
  const bool counts = geometry->GetSet() && partner && dimSys.GetSetOfG(geometry) && dimSys.GetSetOfG(partner);
  return counts ? geometry->GetSet() : nullptr;
}

bool ValueTiesRigidSetToScalable(const DimSys& dimSys, const Bond* bond) {
  DimSysDType type = DimSysDTypeCoincident;
  bond->GetDType(type);
  if (!DimSysUtils::DimSysDTypeIsValueType(type)) return false;
  std::set<const Set*, NodePtrLessThan> sets;
  for (const GeometryBase* const geometry : bond->GetGeoms()) {
    const Set* const set = FindSetForScaling(dimSys, geometry);
    if (!set) return false;
    sets.insert(set);
  }
  return sets.size() == 2 && (*sets.begin())->IsRigid() != (*sets.rbegin())->IsRigid();
}

}  // namespace

void Solver::CalculateDimSysStatus() {
  const DimSys& library = *dimSys_;
  auto& lists = nodeStatuses_;
  Findings findings;
  // Where nothing has failed, a status only says how free a geometry is. That is dear to ask of thousands, and nobody
  // here wants to know.
  int failures = 0;
  library.GetOverdefinedRegions(failures);
  const auto unlessSolved = [&](const auto& ask) { return failures > 0 ? ask() : DimSysGNodeStatusUnknown; };
  const auto ofGeometry = [&](const auto* node) { return unlessSolved([&] { return library.GetStatus(node); }); };
  const auto ofDimension = [&](const Bond* bond) { return library.GetDimensionStatus(bond); };
  Refresh(lists.geometries, library.ListGNodes(), findings, ofGeometry);
  Refresh(lists.dimensions, library.ListDNodes(), findings, ofDimension);
  Refresh(lists.unaryDimensions, library.ListRNodes(), findings, ofDimension);
  Refresh(lists.variables, library.ListVNodes(), findings,
          [&](const VNode* node) { return unlessSolved([&] { return library.GetVariableStatus(node); }); });
  Refresh(lists.equations, library.ListENodes(), findings,
          [&](const LinearEquation* node) { return library.GetEquationStatus(node); });
  Refresh(lists.parameters, library.ListPNodes(), findings, ofGeometry);
  Refresh(lists.rules, library.ListRuleNodes(), findings, [](const RuleNode* node) { return node->GetDStatus(); });

  solvedStatus_ = findings.Summary();
  if (solvedStatus_ == SolvedStatus::Solved) solvedStatus_ = CheckSolution();
}

// A system without contradictions can still fail to do what was asked.
SolvedStatus Solver::CheckSolution() {
  if (!CheckStatusOfBetweenBonds()) return SolvedStatus::BetweenFixed;
  // The library passes over a bond between geometries that cannot move. What is asked for has to hold.
  for (const auto& [equivalenceClass, solverClass] : solverEquivalenceClasses_) {
    const std::vector<Bond*>& bonds = solverClass->GetBonds();
    const auto isBroken = [this](const Bond* bond) { return !IsNodeSatisfied(bond); };
    if (!bonds.empty() && AreAllMembersFixed(equivalenceClass) && std::ranges::any_of(bonds, isBroken)) {
      return SolvedStatus::BetweenFixed;
    }
  }
  const auto holds = [this](const Relation* relation) {
    const SolverRelation* const asked = GetSolverRelation(relation);
    return !asked ||
           std::ranges::all_of(asked->GetHeldNodes(), [this](const Node* node) { return IsNodeSatisfied(node); });
  };
  if (interaction_ && !IsTemporarySolver() &&
      !std::ranges::all_of(interaction_->GetOperationsManager()->GetRelationsMeant(), holds)) {
    return SolvedStatus::BetweenFixed;
  }
  if (!CheckScalableSetRigidity()) return SolvedStatus::OverDefined;
  for (const auto& [relation, solverRelation] : solverRelations_) {
    const bool isLength = relation->GetRelationType() == QOR::RelationTypeLength;
    if (isLength && solverRelation->HasCollapsedLengthTerm()) return SolvedStatus::ValueCollapsed;
  }
  return OperationBreaks(nullptr) ? SolvedStatus::OverDefined : SolvedStatus::Solved;
}

// Bonds that are to drive something must not lie between geometries that cannot move.
bool Solver::CheckStatusOfBetweenBonds() const {
  if (bondsForBetweenStatusCheck_.empty() && ecBondsForBetweenStatusCheck_.empty()) return true;
  const auto isFine = [&](const auto& entry, bool withinSetIsFine) {
    const auto& [bond, status] = entry;
    if (!CannotMoveEnds(status)) return true;
    if (bondsForBetweenStatusCheck_.contains(bond)) return false;
    return !ecBondsForBetweenStatusCheck_.contains(bond) ||
           ((withinSetIsFine || status == DimSysDNodeStatusBetweenFixed) && IsNodeSatisfied(bond));
  };
  return std::ranges::all_of(nodeStatuses_.dimensions, [&](const auto& entry) { return isFine(entry, false); }) &&
         std::ranges::all_of(nodeStatuses_.unaryDimensions, [&](const auto& entry) { return isFine(entry, true); });
}

// No value can hold between a set that scales and one that does not.
bool Solver::CheckScalableSetRigidity() const {
  if (interaction_ && interaction_->GetProfiles().empty()) return true;
  const bool hasScalableSet = std::ranges::any_of(nodeStatuses_.geometries, [](const auto& entry) {
    DimSysGType type{};
    return entry.first->GetGType(type) && type == DimSysGTypeScalableSet;
  });
  const auto isContradiction = [this](const auto& entry) { return ValueTiesRigidSetToScalable(*dimSys_, entry.first); };
  return !hasScalableSet || (std::ranges::none_of(nodeStatuses_.dimensions, isContradiction) &&
                             std::ranges::none_of(nodeStatuses_.unaryDimensions, isContradiction));
}

bool Solver::AreAllMembersFixed(const EquivalenceClass* equivalenceClass) const {
  return std::ranges::all_of(equivalenceClass->GetMembers(), [&](const Object* member) {
    const auto* const reference = dynamic_cast<const Reference*>(member);
    return reference && !interaction_->GetFoundDataManager().IsMembershipRelaxed(member, equivalenceClass) &&
           interaction_->EntityHasRelationOfType(reference->GetEntityTag(), QOR::RelationTypeFixed);
  });
}

bool Solver::CheckAllConstraintsSatisfied() {
  const auto holds = [this](const Node* node) { return IsNodeSatisfied(node); };
  return std::ranges::all_of(dimSys_->ListDNodes(), holds) && std::ranges::all_of(dimSys_->ListRNodes(), holds) &&
         std::ranges::all_of(dimSys_->ListENodes(), holds);
}

bool Solver::ComputeSolveStatus(Dimension* dimension, QOR::SolveStatus& status) {
  status = QOR::SolveStatusNotSolved;
  const SolverDimension* const known = GetSolverDimension(dimension);
  return known && known->ComputeSolveStatus(status);
}

bool Solver::ComputeSolveStatus(Pattern* pattern, QOR::SolveStatus& status) {
  status = QOR::SolveStatusNotSolved;
  EntityPatternStarBase* const star = patterns_->GetEntityPatternStar(pattern);
  return star && star->ComputeSolveStatus(status);
}

bool Solver::ComputeSolveStatus(Rule* rule, QOR::SolveStatus& status) {
  status = QOR::SolveStatusNotSolved;
  const RuleData data(*rule);
  const SolverRule* const known = data.GetRefDefPairs().empty() ? nullptr : rules_->FindSolverRule(data);
  return known && known->ComputeSolveStatus(status);
}

// The staged operation knows of relations that it changes without their bonds.
bool Solver::AskOperation(Relation* relation, int& status) {
  return interaction_ && interaction_->IsOperationSet() &&
         interaction_->GetOperationsManager()->CheckRelation(*this, status, relation);
}

bool Solver::OperationBreaks(Relation* relation) {
  int status = QOR::SolveStatusNotSolved;
  return AskOperation(relation, status) && status == QOR::SolveStatusNotSolved;
}

bool Solver::ComputeSolveStatus(Relation* relation, QOR::SolveStatus& status) {
  status = QOR::SolveStatusNotSolved;
  const SolverRelation* const known = GetSolverRelation(relation);
  const bool isKnown = known && known->ComputeSolveStatus(status);
  if (isKnown && status != QOR::SolveStatusUnset) return true;
  int answer = QOR::SolveStatusNotSolved;
  if (AskOperation(relation, answer)) status = static_cast<QOR::SolveStatus>(answer);
  return isKnown;
}

// A class whose head is fixed does not hold when a relation of the head does not.
bool Solver::ComputeSolveStatus(EquivalenceClass* equivalenceClass, QOR::SolveStatus& status) {
  const SolverEquivalenceClass* const known = FindSolverEquivalenceClass(equivalenceClass);
  const bool isKnown = known && known->ComputeSolveStatus(AreAllMembersFixed(equivalenceClass), status);
  if (isKnown && status != QOR::SolveStatusUnset) return true;

  const Reference* const head = equivalenceClass->GetHeadReference();
  const Geometry* const geometry = head ? FindGeometry(head->GetRefDefPair(), false) : nullptr;
  if (!geometry || !geometry->IsFixed()) return isKnown;
  const auto isBroken = [this](Relation* relation) {
    QOR::SolveStatus found = QOR::SolveStatusNotSolved;
    const SolverRelation* const solverRelation = GetSolverRelation(relation);
    if (!solverRelation || !solverRelation->ComputeSolveStatus(found)) return false;
    return found == QOR::SolveStatusNotSolved || (found == QOR::SolveStatusUnset && OperationBreaks(relation));
  };
  if (std::ranges::none_of(head->GetRelations(), isBroken)) return isKnown;
  status = QOR::SolveStatusNotSolved;
  return true;
}

}  // namespace VOVERAD019
