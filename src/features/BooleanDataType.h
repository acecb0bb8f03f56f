#pragma once

#include <optional>

namespace VOVERAD019 {

// An answer that is kept once it is known.
using BooleanDataType = std::optional<bool>;

}  // namespace VOVERAD019
