#pragma once

#include <vector>

#include "modelling/EntityChangeDataUnit.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Gives entities the shapes that the host has worked out, and lets the rest follow.
class ChangeAndEvaluateOperation : public Operation {
 public:
  ChangeAndEvaluateOperation(Interaction* interaction, const std::vector<EntityChangeDataUnit>& changes);

  QOR::OperationType GetType() const override;
  bool AddLateSolverData(Solver& solver) override;
  void GetSeedData(RefDefPairs& seeds) override;
  void GetImpureOperationSeeds(std::set<int>& entities) override;

  const std::vector<EntityChangeDataUnit>& GetEntityChanges() const { return changes_; }
  bool IsEntityBeingChanged(int entity) const;

 private:
  const std::vector<EntityChangeDataUnit> changes_;
};

}  // namespace VOVERAD019
