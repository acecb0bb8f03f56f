#pragma once

#include <utility>
#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Changes the neutral factors of bends.
class ChangeConnectorNeutralFactorOperation : public Operation {
 public:
  // One factor for each connector.
  ChangeConnectorNeutralFactorOperation(Interaction* interaction, const std::vector<int>& connectors,
                                        const std::vector<double>& factors);

  QOR::OperationType GetType() const override;
  void ResetConfigure() override;
  bool Reset() override;
  void GetSeedData(RefDefPairs& seeds) override;
  void GetSeedCPFs(std::vector<int>& features) override;
  const std::vector<std::pair<int, double>>& GetNeutralFactors() const { return factors_; }  // by connector

 private:
  std::vector<std::pair<int, double>> factors_;
  std::vector<int> features_;  // that the connectors belong to
};

}  // namespace VOVERAD019
