#pragma once

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Is configured to show what an edit would reach, and never solved.
class PreviewConfigureOperation : public Operation {
 public:
  PreviewConfigureOperation(Interaction* interaction, const RefDefPair& seed);
  ~PreviewConfigureOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
};

}  // namespace VOVERAD019
