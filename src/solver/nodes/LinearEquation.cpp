/*
 * Hands a sum of variables times coefficients, plus a constant, to the library. The equation has
 * to exist there before its terms can be added one by one.
 */
#include "solver/nodes/LinearEquation.h"

#include <algorithm>

#include "geometry/Tolerances.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/nodes/VNode.h"

namespace VOVERAD019 {

LinearEquation* LinearEquation::Create(DimSys& dimSys, const Terms& terms, double constant, bool isConstantFixed) {
  return new LinearEquation(dimSys, terms, constant, isConstantFixed);
}

LinearEquation::LinearEquation(DimSys& dimSys, const Terms& terms, double constant, bool isConstantFixed)
    : Node(dimSys), terms_(terms), constant_(constant), isConstantFixed_(isConstantFixed) {}

LinearEquation::~LinearEquation() = default;

bool LinearEquation::AddToQuaSen() {
  // One that was refused is tried again.
  if (DoesQuaSenNodeExist()) return true;
  // A fixed constant is handed over by address, a free one as null. An equation without terms is
  // refused.
  if (terms_.empty() || !SetQuaSenNode(GetDimSys().AddEquation(this, isConstantFixed_ ? &constant_ : nullptr)))
    return false;
  for (const auto& [variable, coefficient] : terms_) {
    // The variable goes in before the term that refers to it.
    variable->AddToQuaSen();
    // A constant coefficient goes as a plain number, any other as the node itself.
    if (coefficient->IsConstant())
      GetDimSys().AddVariableToEquation(coefficient->GetValue(), this, variable);
    else
      GetDimSys().AddVariableToEquation(coefficient, this, variable);
  }
  return true;
}

void LinearEquation::SetConstantValue(double constant) {
  if (!isConstantFixed_) constant_ = constant;
}

bool LinearEquation::HasVNodeValueBelowTolerance() const {
  // Variables that have no value yet do not count.
  return std::ranges::any_of(terms_, [](const auto& term) {
    double value;
    return term.first->GetValue(value) && value < LinearTolerance;
  });
}

}  // namespace VOVERAD019
