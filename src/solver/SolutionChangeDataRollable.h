#pragma once

#include "interaction/base/RollableEntity.h"
#include "solver/SolutionChangeData.h"

namespace VOVERAD019 {

class Interaction;

// The changes of an interaction's last update. They roll with its marks.
class SolutionChangeDataRollable : public RollableEntity {
 public:
  explicit SolutionChangeDataRollable(Interaction* interaction);
  ~SolutionChangeDataRollable() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  bool IsKnown() const { return isKnown_; }  // false until something has been solved
  const SolutionChangeData& GetSolutionChangeData() const { return data_; }
  void SetSolutionChangeData(const SolutionChangeData& data);

 private:
  Interaction* interaction_;  // null in an undo copy
  SolutionChangeData data_;
  bool isKnown_ = false;
};

}  // namespace VOVERAD019
