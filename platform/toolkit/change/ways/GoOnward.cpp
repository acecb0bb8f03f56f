// A single face may sink on past the ends of those beside it. What stood on its way goes.
#include "toolkit/change/Rooms.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

bool GoOnward(Case& change) {
  Shape& shape = change.shape;
  int moved = -1;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    if (!shape.IsChanged(i)) continue;
    if (moved >= 0) return false;
    moved = static_cast<int>(i);
  }
  const int growing = change.task.options.growingFaces;
  const bool mayGrow = growing != KYM::GrowingFaces::None && growing != KYM::GrowingFaces::Fail;
  if (!mayGrow || !change.task.blends.IsEmpty() || moved < 0 || !shape.ReadSolid()) return false;
  std::optional<Net> cut = CutOnward(shape, moved);
  if (!cut) return false;
  const std::set<int> gone = shape.GoneFrom(*cut);
  return change.clashes.MayTakeOut(shape.Tags(gone)) && change.builder.Finish(std::move(*cut), {.isCut = true});
}

}  // namespace toolkit
