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
  void GetSeedData(RefDefPairs& seeds) override;
  const std::vector<Corner*>& GetCorners() const { return corners_; }

 private:
  const std::vector<Corner*> corners_;
};

}  // namespace VOVERAD019
