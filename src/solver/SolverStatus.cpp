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
  // The flags only go from false to true, so the order in which nodes are added does not matter.
  // One status may raise several flags at once, and Summary does the ranking.
  bool isOverDefined = false, isNotConsistent = false, isNotChanged = false, isCollapsed = false, isUnexpected = false;

  // Takes the status of a geometry node. The range test relies on the library's order of
  // enumerators: what lies from NotConsistent to NotConsistentUnknown is one finding here. A value
  // above UnderDefined is unexpected, and alone it makes the summary NotSolved.
  void Add(DimSysGNodeStatus status) {
    isOverDefined |= status == DimSysGNodeStatusOverDefined;
    isNotConsistent |= status >= DimSysGNodeStatusNotConsistent && status <= DimSysGNodeStatusNotConsistentUnknown;
    isNotChanged |= status == DimSysGNodeStatusNotChanged;
    isUnexpected |= status > DimSysGNodeStatusUnderDefined;
  }
  // The same for dimension nodes, whose enumeration has an order of its own: here the last
  // expected value is Solved. NotChanged does not arise from these, ValueCollapsed does not arise
  // from geometry nodes.
  void Add(DimSysDNodeStatus status) {
    isOverDefined |= status == DimSysDNodeStatusOverDefined;
    isNotConsistent |= status >= DimSysDNodeStatusNotConsistent && status <= DimSysDNodeStatusNotConsistentUnknown;
    isCollapsed |= status == DimSysDNodeStatusCollapsed;
    isUnexpected |= status > DimSysDNodeStatusSolved;
  }

  // The order of the tests is the ranking. With one over-defined bond and one geometry that has
  // not changed, the answer is OverDefined. Without a finding, also when nothing was added, it is
  // Solved.
  SolvedStatus Summary() const {
    if (isOverDefined) return SolvedStatus::OverDefined;
    if (isNotConsistent) return SolvedStatus::NotConsistent;
    if (isNotChanged) return SolvedStatus::NotChanged;
    if (isCollapsed) return SolvedStatus::ValueCollapsed;
    return isUnexpected ? SolvedStatus::NotSolved : SolvedStatus::Solved;
  }
};

// Both ends lie in one set, or both are fixed; in either case solving cannot change what the bond
// measures.
bool CannotMoveEnds(DimSysDNodeStatus status) {
  return status == DimSysDNodeStatusWithinSet || status == DimSysDNodeStatusBetweenFixed;
}

// The set of a geometry that a value could scale against another set.
const Set* FindSetForScaling(const DimSys& dimSys, const GeometryBase* geometry) {
  const GeometryBase* const partner = geometry->GetCoiGeomForScaling();
  // The geometry needs a set of its own, and both it and its partner need one in the library. Null
  // makes ValueTiesRigidSetToScalable drop the whole bond.
  const bool counts = geometry->GetSet() && partner && dimSys.GetSetOfG(geometry) && dimSys.GetSetOfG(partner);
  return counts ? geometry->GetSet() : nullptr;
}

// Looks for a value whose ends lie in exactly two sets, of which one is rigid and the other is
// not. A bond with a single end that FindSetForScaling turns down does not count.
bool ValueTiesRigidSetToScalable(const DimSys& dimSys, const Bond* bond) {
  DimSysDType type = DimSysDTypeCoincident;
  bond->GetDType(type);
  if (!DimSysUtils::DimSysDTypeIsValueType(type)) return false;
  // Equal sets fall together, so a value within one set gives a size of 1 and is no contradiction.
  std::set<const Set*, NodePtrLessThan> sets;
  for (const GeometryBase* const geometry : bond->GetGeoms()) {
    const Set* const set = FindSetForScaling(dimSys, geometry);
    if (!set) return false;
    sets.insert(set);
  }
  // With two entries the first and the last are the two sets, so comparing them compares both.
  return sets.size() == 2 && (*sets.begin())->IsRigid() != (*sets.rbegin())->IsRigid();
}

}  // namespace

void Solver::CalculateDimSysStatus() {
  const DimSys& library = *dimSys_;
  Findings findings;
  // If the library says that all holds, no node is asked. The findings stay empty, the summary is
  // Solved, and CheckSolution still has its say.
  if (!library.DoAllHold()) {
    for (const GNode* const node : library.ListGNodes()) findings.Add(library.GetStatus(node));
    for (const Bond* const bond : library.ListDNodes()) findings.Add(library.GetDimensionStatus(bond));
    for (const Bond* const bond : library.ListRNodes()) findings.Add(library.GetDimensionStatus(bond));
    for (const VNode* const node : library.ListVNodes()) findings.Add(library.GetVariableStatus(node));
    for (const LinearEquation* const node : library.ListENodes()) findings.Add(library.GetEquationStatus(node));
    for (const PNode* const node : library.ListPNodes()) findings.Add(library.GetStatus(node));
    // Rule nodes carry their status themselves; for the others the library is asked.
    for (const RuleNode* const node : library.ListRuleNodes()) findings.Add(node->GetDStatus());
  }
  solvedStatus_ = findings.Summary();
  // CheckSolution runs only on a summary of Solved, so it can lower a success but cannot hide a
  // finding of the nodes.
  if (solvedStatus_ == SolvedStatus::Solved) solvedStatus_ = CheckSolution();
}

// A system without contradictions can still fail to do what was asked.
SolvedStatus Solver::CheckSolution() {
  // The checks below return at the first failure, so their order decides which status is seen when
  // several fail.
  if (!CheckStatusOfBetweenBonds()) return SolvedStatus::BetweenFixed;
  // The library passes over a bond between geometries that cannot move. What is asked for has to hold.
  for (const auto& [equivalenceClass, solverClass] : solverEquivalenceClasses_) {
    const std::vector<Bond*>& bonds = solverClass->GetBonds();
    const auto isBroken = [this](const Bond* bond) { return !IsNodeSatisfied(bond); };
    // A class without bonds passes, as does one with a member that can move. For the rest one bond
    // that does not hold is enough.
    if (!bonds.empty() && AreAllMembersFixed(equivalenceClass) && std::ranges::any_of(bonds, isBroken)) {
      return SolvedStatus::BetweenFixed;
    }
  }
  // A relation without a solver relation passes, since there are no nodes to test. With one, it
  // must not align what stands across, and each of its held nodes must be satisfied.
  const auto holds = [this](const Relation* relation) {
    const SolverRelation* const asked = GetSolverRelation(relation);
    return !asked || (!relation->AlignsWhatStandsAcross() && Holds(*asked));
  };
  // Without an interaction there are no operations to ask, and a temporary solver leaves this
  // check out.
  if (interaction_ && !IsTemporarySolver() &&
      !std::ranges::all_of(interaction_->GetOperationsManager()->GetRelationsMeant(), holds)) {
    return SolvedStatus::BetweenFixed;
  }
  if (!CheckScalableSetRigidity()) return SolvedStatus::OverDefined;
  for (const auto& [relation, solverRelation] : solverRelations_) {
    const bool isLength = relation->GetRelationType() == QOR::RelationTypeLength;
    if (isLength && solverRelation->HasCollapsedLengthTerm()) return SolvedStatus::ValueCollapsed;
  }
  // A null relation puts the question to the staged operation as a whole. Without a staged
  // operation nothing breaks and the answer is Solved.
  return OperationBreaks(nullptr) ? SolvedStatus::OverDefined : SolvedStatus::Solved;
}

// Bonds that are to drive something must not lie between geometries that cannot move. Those of classes may, where they
// hold there.
bool Solver::CheckStatusOfBetweenBonds() const {
  const auto isFine = [this](const Bond* bond, bool isOfClass) {
    const DimSysDNodeStatus status = bond->GetDStatus();
    if (!CannotMoveEnds(status)) return true;
    // A bond that is an R node may hold in either status, another one only between fixed ends. So
    // a D node within one set fails here even if its value happens to be right.
    const bool canHold = bond->GetDimSysNodeType() == DimSysNodeTypeRNode || status == DimSysDNodeStatusBetweenFixed;
    return isOfClass && canHold && IsNodeSatisfied(bond);
  };
  // For the bonds of the first list it is enough to lie between ends that cannot move;
  // satisfaction is not asked. For those of classes it is.
  return std::ranges::all_of(bondsForBetweenStatusCheck_, [&](const Bond* bond) { return isFine(bond, false); }) &&
         std::ranges::all_of(ecBondsForBetweenStatusCheck_, [&](const Bond* bond) { return isFine(bond, true); });
}

// No value can hold between a set that scales and one that does not.
bool Solver::CheckScalableSetRigidity() const {
  // An interaction without profiles passes at once. Without an interaction the check goes on.
  if (interaction_ && interaction_->GetProfiles().empty()) return true;
  // Looking for a scalable set first spares the walk over the bonds when there is none.
  const bool hasScalableSet = std::ranges::any_of(dimSys_->ListGNodes(), [](const GNode* node) {
    DimSysGType type{};
    return node->GetGType(type) && type == DimSysGTypeScalableSet;
  });
  const auto isContradiction = [this](const Bond* bond) { return ValueTiesRigidSetToScalable(*dimSys_, bond); };
  return !hasScalableSet || (std::ranges::none_of(dimSys_->ListDNodes(), isContradiction) &&
                             std::ranges::none_of(dimSys_->ListRNodes(), isContradiction));
}

// A member that is no Reference, whose membership is relaxed, or that lacks a fixed relation makes
// the answer false.
bool Solver::AreAllMembersFixed(const EquivalenceClass* equivalenceClass) const {
  return std::ranges::all_of(equivalenceClass->GetMembers(), [&](const Object* member) {
    const auto* const reference = dynamic_cast<const Reference*>(member);
    return reference && !interaction_->GetFoundDataManager().IsMembershipRelaxed(member, equivalenceClass) &&
           interaction_->EntityHasRelationOfType(reference->GetEntityTag(), QOR::RelationTypeFixed);
  });
}

// Measures the D, R and E nodes against the tolerances instead of reading their statuses.
// Variables, P nodes and rule nodes are not looked at.
bool Solver::CheckAllConstraintsSatisfied() {
  const auto holds = [this](const Node* node) { return IsNodeSatisfied(node); };
  return std::ranges::all_of(dimSys_->ListDNodes(), holds) && std::ranges::all_of(dimSys_->ListRNodes(), holds) &&
         std::ranges::all_of(dimSys_->ListENodes(), holds);
}

// A relation that holds no nodes counts as holding.
bool Solver::Holds(const SolverRelation& relation) const {
  return std::ranges::all_of(relation.GetHeldNodes(), [this](const Node* node) { return IsNodeSatisfied(node); });
}

// The status is set before the lookup, so a dimension without a solver dimension gives false
// together with NotSolved. The overloads for patterns and rules below do the same.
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
  // A rule without pairs is not looked up and counts as unknown.
  const SolverRule* const known = data.GetRefDefPairs().empty() ? nullptr : rules_->FindSolverRule(data);
  return known && known->ComputeSolveStatus(status);
}

// The staged operation knows of relations that it changes without their bonds.
bool Solver::AskOperation(Relation* relation, int& status) {
  // False leaves the question open: there is no interaction, no operation is set, or CheckRelation
  // gives no answer.
  return interaction_ && interaction_->IsOperationSet() &&
         interaction_->GetOperationsManager()->CheckRelation(*this, status, relation);
}

bool Solver::OperationBreaks(Relation* relation) {
  int status = QOR::SolveStatusNotSolved;
  // The status starts as NotSolved, so an operation that answers without writing a status counts
  // as breaking. One that does not answer breaks nothing.
  return AskOperation(relation, status) && status == QOR::SolveStatusNotSolved;
}

bool Solver::ComputeSolveStatus(Relation* relation, QOR::SolveStatus& status) {
  status = QOR::SolveStatusNotSolved;
  const SolverRelation* const known = GetSolverRelation(relation);
  const bool isKnown = known && known->ComputeSolveStatus(status);
  // A definite status from the relation's own nodes wins. The operation is asked only when the
  // relation is unknown or its status is Unset.
  if (isKnown && status != QOR::SolveStatusUnset) return true;
  int answer = QOR::SolveStatusNotSolved;
  // The operation may write a status even where the relation is unknown. The return value then
  // still says false, since it tells only of the solver relation.
  if (AskOperation(relation, answer)) status = static_cast<QOR::SolveStatus>(answer);
  return isKnown;
}

// A class whose head is fixed does not hold when a relation of the head does not.
bool Solver::ComputeSolveStatus(EquivalenceClass* equivalenceClass, QOR::SolveStatus& status) {
  const SolverEquivalenceClass* const known = FindSolverEquivalenceClass(equivalenceClass);
  const bool isKnown = known && known->ComputeSolveStatus(AreAllMembersFixed(equivalenceClass), status);
  // As with relations, a definite status of the class itself ends the search. Unset goes on to the
  // relations of the head.
  if (isKnown && status != QOR::SolveStatusUnset) return true;

  const Reference* const head = equivalenceClass->GetHeadReference();
  const Geometry* const geometry = head ? FindGeometry(head->GetRefDefPair(), false) : nullptr;
  // Without a head, without a geometry for it, or with a head that can move, the result from the
  // class stands.
  if (!geometry || !geometry->IsFixed()) return isKnown;
  // A relation that is unknown or cannot tell its status is not held against the class. Unset is
  // settled by the staged operation.
  const auto isBroken = [this](Relation* relation) {
    QOR::SolveStatus found = QOR::SolveStatusNotSolved;
    const SolverRelation* const solverRelation = GetSolverRelation(relation);
    if (!solverRelation || !solverRelation->ComputeSolveStatus(found)) return false;
    return found == QOR::SolveStatusNotSolved || (found == QOR::SolveStatusUnset && OperationBreaks(relation));
  };
  if (std::ranges::none_of(head->GetRelations(), isBroken)) return isKnown;
  // One broken relation is an answer in itself, so the result is true even for a class that the
  // solver does not know.
  status = QOR::SolveStatusNotSolved;
  return true;
}

}  // namespace VOVERAD019
