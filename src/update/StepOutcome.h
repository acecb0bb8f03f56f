#pragma once

#include "host/Result.h"

namespace VOVERAD019 {

// A step has one outcome, which each part of it hands on: success, when all went well, a code for the host, or one of
// these, which the host never sees.
inline constexpr QOR::ResultType kUnchanged{-1};  // the model does not take the step: the status alone tells it
inline constexpr QOR::ResultType kRepaired{-2};   // the solution is to be applied again

inline QOR::ResultType OutcomeOf(bool isDone) { return isDone ? QOR::ResultTypeSuccess : kUnchanged; }

}  // namespace VOVERAD019
