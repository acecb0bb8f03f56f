// Linear equations between values of the model, and the variables that they are about.

#include "common/Lists.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/dimsys/EquationData.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/VNode.h"

namespace VOVERAD019 {

// Values that cannot change have no variable, and are left out.
LinearEquation* Solver::AddEquation(const EquationDataForBond& equation) {
  LinearEquation::Terms terms;
  for (const auto& [bond, coefficient] : equation.terms) {
    // A null bond, or one whose type is not a value type, adds no term: of three terms whose
    // second bond is a coincidence, the first and third remain.
    VNode* const value = bond ? FindOrMakeVnodeForBond(bond) : nullptr;
    if (value) terms.emplace_back(value, coefficient);
  }
  LinearEquation* const made = LinearEquation::Create(*dimSys_, terms, equation.constant, equation.isRigid);
  AddEquation(made);
  return made;
}

LinearEquation* Solver::AddEquation(const EquationDataForRelation& equation) {
  LinearEquation::Terms terms;
  for (const auto& [relation, factor] : equation.GetTerms()) {
    VNode* const value = GetVNodeForRelation(relation, true);
    if (value) terms.emplace_back(value, MakeSimpleEquationCoefficient(factor));
  }
  LinearEquation* const made = LinearEquation::Create(*dimSys_, terms, equation.GetConstant(), true);
  AddEquation(made);
  return made;
}

// One that the library refuses is kept too.
void Solver::AddEquation(LinearEquation* equation) {
  if (!equation) return;
  equation->AddToQuaSen();
  linearEquations_.push_back(equation);
}

// The first value among the relation's bonds.
VNode* Solver::GetVNodeForRelation(Relation* relation, bool make) {
  const auto known = relationVNodes_.find(relation);
  // Only a search that succeeds is stored, so a relation without a value is searched again at the
  // next call with make set.
  if (known != relationVNodes_.end()) return known->second;
  const SolverRelation* const solved = make ? GetSolverRelation(relation) : nullptr;
  if (!solved) return nullptr;
  for (Bond* const bond : solved->GetBonds()) {
    if (VNode* const value = FindOrMakeVnodeForBond(bond)) return relationVNodes_[relation] = value;
  }
  return nullptr;
}

bool Solver::GetVariableRelationValue(Relation* relation, double& value) const {
  const auto known = relationVNodes_.find(relation);
  // Never makes a variable: the relation has an answer only after GetVNodeForRelation has found
  // one, and until then the value is left untouched.
  return known != relationVNodes_.end() && known->second->GetValue(value);
}

DimSysEquationCoefficient* Solver::MakeSimpleEquationCoefficient(double value) {
  AddEquationCoefficient(std::make_unique<EquationCoefficientConstDoubleValue>(value));
  // The solver owns the coefficient. The raw pointer stays good when the vector grows, because
  // growing moves the unique pointers and not what they point to.
  return equationCoefficients_.back().get();
}

void Solver::AddEquationCoefficient(std::unique_ptr<DimSysEquationCoefficient> coefficient) {
  equationCoefficients_.push_back(std::move(coefficient));
}

// A value that a variable stands for can change.
VNode* Solver::FindOrMakeVnodeForBond(Bond* bond, int* made, bool alwaysNew) {
  // With alwaysNew the map is neither read nor written, so a variable stored earlier for the bond
  // stays the one that later calls find.
  if (VNode* const known = alwaysNew ? nullptr : FindOrNull(bondVNodes_, bond)) return known;
  DimSysDType type{};
  if (!bond->GetDType(type) || !DimSysUtils::DimSysDTypeIsValueType(type)) return nullptr;
  // Counts up from what the caller passed in, and only for a new variable, so one counter can run
  // through several calls.
  if (made) ++*made;
  VNode* const variable = VNode::Create(*dimSys_, bond);
  variable->AddToQuaSen();
  bond->SetRigid(false);
  if (!alwaysNew) bondVNodes_[bond] = variable;
  return variable;
}

}  // namespace VOVERAD019
