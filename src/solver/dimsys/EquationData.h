#pragma once

#include <utility>
#include <vector>

namespace VOVERAD019 {

class Bond;
class DimSysEquationCoefficient;
class Relation;

// A linear equation as the solver is asked for it: the terms and the constant add up to nothing. One that is not rigid
// can have its constant changed between solves. Nothing is owned.
struct EquationDataForBond {
  std::vector<std::pair<Bond*, DimSysEquationCoefficient*>> terms;
  double constant = 0;
  bool isRigid = true;
};

class EquationDataForRelation {
 public:
  EquationDataForRelation() = default;
  EquationDataForRelation(std::vector<std::pair<Relation*, double>> terms, double constant)
      : terms_(std::move(terms)), constant_(constant) {}

  // Without a relation it adds to the constant.
  void AddTerm(Relation* relation, double coefficient) {
    if (relation)
      terms_.emplace_back(relation, coefficient);
    else
      constant_ += coefficient;
  }

  const std::vector<std::pair<Relation*, double>>& GetTerms() const { return terms_; }
  double GetConstant() const { return constant_; }

 private:
  std::vector<std::pair<Relation*, double>> terms_;
  double constant_ = 0;
};

}  // namespace VOVERAD019
