#pragma once

#include <utility>
#include <vector>

#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class DimSysEquationCoefficient;
class VNode;

// The terms and the constant add up to nothing.
class LinearEquation : public Node {
 public:
  using Terms = std::vector<std::pair<VNode*, DimSysEquationCoefficient*>>;

  static LinearEquation* Create(DimSys& dimSys, const Terms& terms, double constant, bool isConstantFixed);
  ~LinearEquation() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeENode; }
  bool AddToQuaSen() override;

  double GetConstantValue() const { return constant_; }
  void SetConstantValue(double constant);  // nothing when it is fixed
  int GetNumTerms() const { return static_cast<int>(terms_.size()); }
  // Also for values below zero.
  bool HasVNodeValueBelowTolerance() const;

 private:
  friend class SolverTester;

  LinearEquation(DimSys& dimSys, const Terms& terms, double constant, bool isConstantFixed);

  const Terms terms_;
  double constant_;
  const bool isConstantFixed_;  // the library has it and does not ask
};

}  // namespace VOVERAD019
