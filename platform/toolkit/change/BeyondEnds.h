#pragma once

#include <optional>

#include "toolkit/change/Blends.h"
#include "toolkit/change/Survivors.h"

namespace toolkit {

// A face that has sunk and runs on past a sharp end that it still has: it cuts what lies beside it, as one bend would
// the next. One that has risen would fill the corner between them. Where it runs on into its own bend, that has gone
// along, and nothing is cut.
std::optional<int> FindCuttingBeyondItsEnd(const Shape& shape, const Blends& blends, const Survivors& now);

}  // namespace toolkit
