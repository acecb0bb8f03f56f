#pragma once

#include <functional>

#include "constraints/component.h"

namespace QS3X160000 {

// False when the application wants the solve to end.
using GoOn = std::function<bool()>;

// Steps from where the bodies of a component stand to where its conditions hold. Numbers alone: whether the answer
// serves, others judge.
class Newton {
 public:
  using State = Component::State;
  using Freedom = Component::Freedom;

  Newton(Component& component, const GoOn& goOn) : component_(component), goOn_(goOn) {}

  State Go(Freedom freedom);
  // What no small step mends, since all that could move moves across it, a larger step to the side may: goes there as
  // far as the errors want. False when there is no such side.
  bool LeaveDeadCentre(Freedom freedom);

  bool hasChosenSide = false;  // no small step would do, and rounding has chosen a side

 private:
  Component& component_;
  const GoOn& goOn_;
};

}  // namespace QS3X160000
