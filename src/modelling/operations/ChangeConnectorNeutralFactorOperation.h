#pragma once

#include <utility>
#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Changes the neutral factors of bends.
class ChangeConnectorNeutralFactorOperation : public Operation {
 public:
  ChangeConnectorNeutralFactorOperation(Interaction* interaction, const std::vector<int>& connectors,
                                        const std::vector<double>& factors);
  ~ChangeConnectorNeutralFactorOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  const std::vector<std::pair<int, double>>& GetNeutralFactors() const { return factors_; }  // by connector

 private:
  std::vector<std::pair<int, double>> factors_;
};

}  // namespace VOVERAD019
