// Holes that come to the bends of their sheet, or leave them, are cut as if they had always been there. So are those to
// which the bends come.
#include "toolkit/change/judging/Sheets.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/ways/Foreseen.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

bool CutHolesAnew(Case& change) {
  Shape& shape = change.shape;
  if (!shape.IsSolid()) return false;
  std::vector<SheetHole> holes = FindChangedHoles(shape);
  const bool areChanged = !holes.empty();
  if (!areChanged) holes = FindHolesInTheWay(shape, change.passings.All());
  if (holes.empty() || !shape.ReadSolid()) return false;
  std::set<int> walls;  // tags
  for (const SheetHole& hole : holes)
    for (const int wall : hole.walls) walls.insert(shape.before.faces[wall].tag);
  std::optional<Net> body = ForeseeWithout(walls, shape.before, change.task.options);
  if (body) DropOldCorners(*body, shape.Neighbours());
  if (body && !areChanged) {
    const std::optional<Made> changed = ForeseeChange(change, *body);
    body = changed ? std::optional(changed->body) : std::nullopt;
  }
  std::optional<Made> cut = body ? CutAnew(shape, holes, std::move(*body)) : std::nullopt;
  return cut && change.builder.Finish(std::move(*cut), {});
}

}  // namespace toolkit
