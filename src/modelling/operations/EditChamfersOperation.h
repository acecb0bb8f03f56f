#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class ChamferDataUnit;

// Gives chamfers other sizes.
class EditChamfersOperation : public Operation {
 public:
  EditChamfersOperation(Interaction* interaction, const std::vector<std::vector<ChamferDataUnit>>& chains);
  ~EditChamfersOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
};

}  // namespace VOVERAD019
