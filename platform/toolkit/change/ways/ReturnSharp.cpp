// A boss whose fillets had ended at a side comes back without them, and they go round it again. So do those of an end
// that has passed a groove. One that finds no place is lost only if that is wanted, or with a face on which it rested.
#include <algorithm>

#include "toolkit/change/ways/Fates.h"
#include "toolkit/change/ways/Returning.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether one of some fillets may go over to another face on the surface on which it rests, beyond what was passed, or
// round an end.
bool MayGoOver(const Shape& shape, const std::vector<BlendRecipe>& recipes, const std::set<int>& passed) {
  std::set<int> beside;
  for (const int face : passed)
    for (const int other : shape.FacesBeside(face, nullptr)) beside.insert(other);
  const auto find = [&](int tag) {
    const auto face = std::ranges::find(shape.before.faces, tag, &Net::Face::tag);
    return face == shape.before.faces.end() ? -1 : static_cast<int>(face - shape.before.faces.begin());
  };
  const auto goesOn = [&](int under) {
    const int face = find(under);
    return beside.contains(face) &&
           std::ranges::any_of(beside, [&](int other) { return other != face && shape.IsOneSurface(face, other); });
  };
  const auto isRoundEnd = [&](int end, int wall) { return beside.contains(wall) && IsRoundEnd(shape, end, wall); };
  return std::ranges::any_of(recipes, [&](const BlendRecipe& recipe) {
    if (std::ranges::any_of(recipe.unders, goesOn)) return true;
    if (recipe.unders.size() != 2) return false;
    const int first = find(recipe.unders[0]), second = find(recipe.unders[1]);
    return first >= 0 && second >= 0 && (isRoundEnd(first, second) || isRoundEnd(second, first));
  });
}

bool Finish(Case& change, std::optional<Returned> returned) {
  return returned && change.builder.Finish(std::move(returned->made), returned->proposal);
}

}  // namespace

bool ReturnSharp(Case& change) {
  return MayGoOver(change.shape, change.task.blends.Recipes(), change.passings.All()) &&
         Finish(change, ReturnBlends(change, Losing::None));
}
bool ReturnWithoutOwnFillets(Case& change) {
  if (!change.task.options.repairsDistantClashes) return false;
  std::optional<Returned> returned = ReturnBlends(change, Losing::Own);
  return returned && !returned->haveAllStayed && Finish(change, std::move(returned));
}
bool ReturnWithoutAnyFillets(Case& change) {
  return change.task.options.repairsDistantClashes && Finish(change, ReturnBlends(change, Losing::Any));
}

}  // namespace toolkit
