#pragma once

#include "update/RunningEdit.h"

namespace VOVERAD019 {

// What the parts of an update work with. Each part is a subject of its own, and lives for one way from a solution to
// the changed model.
class UpdatePart {
 public:
  UpdatePart(const UpdatePart&) = delete;
  UpdatePart& operator=(const UpdatePart&) = delete;

 protected:
  UpdatePart(UpdateManager& update, RunningEdit& edit)
      : update_(update), edit_(edit), interaction_(&edit.interaction), solver_(edit.solver.get()) {}

  UpdateManager& update_;  // for what others ask of it, too
  RunningEdit& edit_;
  Interaction* const interaction_;
  Solver* const solver_;
};

}  // namespace VOVERAD019
