// Where one of several bores that cross has changed, each goes through the others as if it had been alone.
#include "toolkit/change/Crossings.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Survivors.h"
#include "toolkit/change/Untangling.h"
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
  const auto isNew = [](const Net::Face& face) { return face.tag == 0 && face.from.empty(); };
  return Untangle(whole, shape.WayTo(whole)) && std::ranges::none_of(whole.faces, isNew) &&
         FindTurned(shape, whole).empty() && change.builder.Finish(std::move(whole), {.isCut = true});
}

}  // namespace toolkit
