#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Gives blends another radius.
class BlendRadiusOperation : public Operation {
 public:
  BlendRadiusOperation(Interaction* interaction, const std::vector<int>& blends, const double* radius);
  ~BlendRadiusOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  const std::vector<int>& GetBlends() const { return blends_; }

 private:
  const std::vector<int> blends_;
};

}  // namespace VOVERAD019
