#pragma once

#include <utility>

#include "common/Refusal.h"
#include "host/Result.h"

namespace VOVERAD019 {

// What has come of a step, handed on by each part of it. It reads like a code of the host: false when all went well.
struct StepOutcome {
  StepOutcome() = default;
  StepOutcome(QOR::ResultType code) : isRefused(code != QOR::ResultTypeSuccess), code(code) {}
  StepOutcome(Refusal why, QOR::ResultType code = QOR::ResultTypeSuccess)
      : isRefused(true), code(code), why(std::move(why)) {}
  explicit operator bool() const { return isRefused; }

  bool isRefused = false;
  QOR::ResultType code = QOR::ResultTypeSuccess;  // for the host, which may read a refusal from the status alone
  Refusal why;                                    // without words the code says enough
};

}  // namespace VOVERAD019
