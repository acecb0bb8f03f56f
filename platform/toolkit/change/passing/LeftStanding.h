#pragma once

#include <optional>

#include "toolkit/change/placing/Survivors.h"

namespace toolkit {

// A face that has moved past the one across from it until all that it bounded was gone, where that one now ends what
// had stood on it: a boss would take the place of its plate. A shaft goes on where its collar was, and so does one that
// is as thick beyond the neck that a groove leaves of it. None where no face has.
std::optional<int> FindLeftStanding(const Shape& shape, const Survivors& now);

}  // namespace toolkit
