#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

struct EntityChangeDataUnit;

// Gives entities the shapes that the host has worked out, and lets the rest follow.
class ChangeAndEvaluateOperation : public Operation {
 public:
  ChangeAndEvaluateOperation(Interaction* interaction, const std::vector<EntityChangeDataUnit>& changes);
  ~ChangeAndEvaluateOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  const std::vector<EntityChangeDataUnit>& GetEntityChanges() const;
  bool IsEntityBeingChanged(int entity) const;
};

}  // namespace VOVERAD019
