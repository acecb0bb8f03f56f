#pragma once

namespace VOVERAD019 {

// What a variable is multiplied by in an equation. One that is not constant is asked whenever the library evaluates.
class DimSysEquationCoefficient {
 public:
  virtual ~DimSysEquationCoefficient() = default;

  virtual double GetValue() const = 0;
  virtual bool IsConstant() const = 0;
};

class EquationCoefficientConstDoubleValue : public DimSysEquationCoefficient {
 public:
  explicit EquationCoefficientConstDoubleValue(double value) : value_(value) {}

  double GetValue() const override { return value_; }
  bool IsConstant() const override { return true; }

 private:
  double value_;
};

}  // namespace VOVERAD019
