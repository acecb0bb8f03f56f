// What breaks the edges of a level goes along with what comes to stand on another one, as the mouth of a hole.
#include <algorithm>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Foreseen.h"
#include "toolkit/change/ways/Returning.h"

namespace toolkit {

using namespace kernel;

namespace {

// Where a broken edge has hollowed something out beneath what stands on its level, a lid closes that: new, and amid the
// level, but it looks down.
std::vector<int> FindLids(const Net& body, const std::vector<BlendRecipe>& blends) {
  const auto isLevel = [&](const Net::Face& face) {
    return As<Plane>(face.surface) && std::ranges::any_of(blends, [&](const BlendRecipe& blend) {
             return std::ranges::count(blend.unders, face.tag) > 0;
           });
  };
  std::vector<int> levels, lids;
  for (int face = 0; face < std::ssize(body.faces); ++face)
    if (body.faces[face].tag && isLevel(body.faces[face])) levels.push_back(face);
  for (int face = 0; face < std::ssize(body.faces); ++face)
    if (!body.faces[face].tag && std::ranges::any_of(levels, [&](int level) {
          return FacingOf(body.faces[face], body.faces[level]) == Facing::Opposed;
        }))
      lids.push_back(face);
  return lids;
}

// What stands in the way of a broken edge, as a hole beside a step, cuts off a part of it.
std::optional<Made> CutBlends(const Case& change, Net body, const std::vector<BlendRecipe>& blends) {
  Box way;
  for (int face = 0; face < std::ssize(body.faces); ++face)
    if (std::ranges::count(blends, body.faces[face].tag, &BlendRecipe::tag)) way.Add(BoxOf(PatchOf(body, face)));
  std::optional<Made> cut = CutWhereFacesMeet(WithAllOthers(std::move(body)), way);
  const std::vector<int> lids = cut ? FindLids(cut->body, blends) : std::vector<int>();
  return lids.empty() ? cut : ForeseeWithout(lids, *cut, change.task.options);
}

// Whether a face that has changed meets an edge of one that has not. Blends that follow do not count.
bool RunsInto(const Case& change, const Net& placed, int still) {
  const Shape& shape = change.shape;
  return std::ranges::any_of(FinsRound(shape.before.faces[still]), [&](const Net::Fin& fin) {
    const Arc arc = ArcOf(shape.before, fin);
    const Box box = BoxOf(*arc.curve, arc.within);
    for (int face = 0; face < std::ssize(placed.faces); ++face) {
      if (!shape.IsChanged(face) || change.task.blends.Has(face) || placed.faces[face].loops.empty()) continue;
      const Box room = BoxOf(PatchOf(placed, face));
      const auto isThere = [&](const CurveHit& hit) { return room.Contains(hit.point); };
      if (box.Meets(room) &&
          std::ranges::any_of(IntersectCurve(*arc.curve, arc.within, *placed.faces[face].surface), isThere))
        return true;
    }
    return false;
  });
}

// The levels in which blends that follow a change go round something, as the mouth of a hole, with what else breaks
// their edges: these may come to meet, also the round edge of a step. None where there are no such levels.
std::optional<std::vector<BlendRecipe>> FindBrokenBeside(Case& change) {
  Shape& shape = change.shape;
  const Blends& blends = change.task.blends;
  const std::set<int> own(blends.Faces().begin(), blends.Faces().end());
  std::set<int> levels = shape.FacesRound(own);
  std::erase_if(levels, [&](int face) {
    return shape.IsChanged(face) || !As<Plane>(shape.before.faces[face].surface) || !shape.FillHole(own, face);
  });
  if (levels.empty()) return std::nullopt;
  shape.Read(shape.Tags(levels));
  Net placed = shape.wished;
  Placement(shape.before, placed, shape.motions, change.task.guide).Run();
  const Box way = shape.WayTo(placed);
  const Net& net = shape.before;
  std::vector<int> fillets, chamfers;
  for (const int level : levels)
    for (const int beside : shape.FacesBeside(level, &way)) {
      if (blends.Has(beside) || shape.IsChanged(beside)) continue;
      (IsChamferOn(net, shape.Neighbours(), level, beside) ? chamfers : fillets).push_back(beside);
    }
  std::vector<BlendRecipe> broken = RecipesOf(net, fillets);
  std::ranges::move(ChamferRecipesOf(net, chamfers), std::back_inserter(broken));
  // Where what has moved runs into what stands beneath those, no sharp body helps.
  const auto isReached = [&](const BlendRecipe& recipe) {
    return std::ranges::any_of(recipe.unders, [&](int under) {
      const int standing = shape.Read(under);
      return standing >= 0 && !levels.contains(standing) && RunsInto(change, placed, standing);
    });
  };
  return std::ranges::any_of(broken, isReached) ? std::nullopt : std::optional(broken);
}

}  // namespace

bool ReturnWithBroken(Case& change, std::vector<BlendRecipe> broken) {
  std::ranges::move(change.task.blends.ChamferRecipes(), std::back_inserter(broken));
  std::optional<Returned> returned = ReturnBlends(change, Losing::None, broken);
  if (!returned) return false;
  if (change.builder.Finish(returned->made, returned->proposal)) return true;
  std::optional<Made> cut = CutBlends(change, std::move(returned->made.body), returned->blends);
  return cut && change.builder.Finish(std::move(*cut), returned->proposal);
}

bool ReturnOnLevels(Case& change) {
  if (!change.passings.All().empty()) return false;  // more is in the way than what breaks the edges of one level
  std::optional<std::vector<BlendRecipe>> broken = FindBrokenBeside(change);
  return broken && ReturnWithBroken(change, std::move(*broken));
}

}  // namespace toolkit
