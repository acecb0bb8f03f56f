#pragma once

#include <optional>
#include <vector>

#include "toolkit/change/Blends.h"
#include "toolkit/change/Survivors.h"

namespace toolkit {

// A face that has sunk and runs on past a sharp end that it still has: it cuts what lies beside it, as one bend would
// the next. One that has risen would fill the corner between them. Where it runs on into its own bend, that has gone
// along, and nothing is cut.
std::optional<int> FindCuttingBeyondItsEnd(const Shape& shape, const Blends& blends, const Survivors& now);

// Where a round face goes over into a plane now, as a fillet does: the plane, and the way on from there. None where the
// face itself had reached farther.
struct SmoothEnd {
  int plane;
  kernel::Vec3 place, onward;
  bool IsPassedBy(const kernel::Vec3& p) const { return kernel::Dot(p - place, onward) > 10 * kernel::kLinear; }
};
std::vector<SmoothEnd> SmoothEndsOf(const Shape& shape, int face);

// A round corner that runs on past such an end, though the plane is still there: it cuts what lies behind that.
std::optional<int> FindCornerPastItsEnd(const Shape& shape, const Blends& blends, const Survivors& now);

}  // namespace toolkit
