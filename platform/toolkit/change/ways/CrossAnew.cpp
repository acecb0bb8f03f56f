// Where one of several drillings that run through each other has changed, or goes, all are drilled anew, each as if it
// had been alone.
#include "kernel/topology/Net.h"
#include "toolkit/change/Crossings.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

bool CrossAnew(Case& change) {
  Shape& shape = change.shape;
  if (!Crossings(shape, change.task.removed).AreAny() || !shape.ReadSolid()) return false;
  Net whole = shape.wished;
  Crossings crossings(shape, change.task.removed);
  if (!crossings.Open(whole) || !Placement(shape.before, whole, shape.motions, change.task.guide).Run()) return false;
  crossings.Join(whole);
  kernel::Box way = shape.WayTo(whole);
  way.Add(crossings.Way());
  // Where one goes, another that had ended in it keeps the lid that it got.
  whole = Packed(std::move(whole));
  std::optional<Made> cut =
      change.task.removed.empty() ? CutHollowsOut(std::move(whole), way) : CutWhereFacesMeet(std::move(whole), way);
  if (!cut) return false;
  crossings.NameAgain(cut->body);
  return change.builder.Finish(std::move(*cut), {});
}

}  // namespace toolkit
