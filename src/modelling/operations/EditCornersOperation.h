#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class Corner;

// Makes corners of sheet metal anew.
class EditCornersOperation : public Operation {
 public:
  EditCornersOperation(Interaction* interaction, const std::vector<Corner*>& corners);
  ~EditCornersOperation() override;

  QOR::OperationType GetType() const override;
  void ResetConfigure() override;
  void GetSeedData(RefDefPairs& seeds) override;
  void GetSeedCPFs(std::vector<int>& features) override;
  const std::vector<Corner*>& GetCorners() const { return corners_; }

 private:
  void CollectSeeds();

  const std::vector<Corner*> corners_;
  RefDefPairs seeds_;              // thickness faces that the corners shape
  std::vector<int> seedFeatures_;  // that depend on the corners' own, ascending
};

}  // namespace VOVERAD019
