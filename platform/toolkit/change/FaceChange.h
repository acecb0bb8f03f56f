// The face change, for the edits that are made of it.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "kernel/model/Call.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/tracking.h"

namespace toolkit {

// Refuses what does not work out; then some of the bodies may have changed already.
void ChangeFaces(const Wishes& wishes, double tolerance, const KYM_FACE_change_o_s& options, Tracker& tracker);

// Makes a change, or none of it when it is refused: answers that.
template <class Change>
std::optional<kernel::Refusal> TryChange(Tracker& tracker, const Change& change) {
  try {
    kernel::ChangeScope scope;
    Tracker told = tracker;
    change(told);
    scope.Keep();
    tracker = std::move(told);
    return std::nullopt;
  } catch (const kernel::Refusal& refusal) {
    return refusal;
  }
}

}  // namespace toolkit
