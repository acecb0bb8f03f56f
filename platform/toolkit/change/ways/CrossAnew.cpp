// Where one of several bores that cross has changed, each goes through the others as if it had been alone.
#include "toolkit/change/Crossings.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

bool CrossAnew(Case& change) {
  Shape& shape = change.shape;
  if (!HasCrossings(shape) || !shape.ReadSolid()) return false;
  Net whole = shape.wished;
  const auto ends = OpenCrossings(shape, whole);
  if (!ends || !Placement(shape.before, whole, shape.motions, change.task.guide).Run()) return false;
  JoinAcross(shape, *ends, whole);
  const kernel::Box way = shape.WayTo(whole);
  std::optional<Made> cut = CutHollowsOut(std::move(whole), way);
  return cut && change.builder.Finish(std::move(*cut), {});
}

}  // namespace toolkit
