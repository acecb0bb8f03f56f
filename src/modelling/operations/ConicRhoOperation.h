#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Changes the fullness of conic edges and blends.
class ConicRhoOperation : public Operation {
 public:
  ConicRhoOperation(Interaction* interaction, const std::vector<int>& conics);
  ~ConicRhoOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  const std::vector<int>& GetConics() const { return conics_; }
  const std::vector<double>& GetRhos() const { return rhos_; }  // one for each

 private:
  const std::vector<int> conics_;
  std::vector<double> rhos_;
};

}  // namespace VOVERAD019
