// A boss whose fillets had ended at a side comes back without them, and they go round it again. So do those of an end
// that has passed a groove. One that finds no place is lost only if that is wanted, or with a face on which it rested.
#include <algorithm>
#include <unordered_map>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Foreseen.h"
#include "toolkit/change/ways/Ways.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

// Finds the faces of a net by the tags under which blends rest on them.
class Footing {
 public:
  explicit Footing(const Net& net) : net(net), around(net) {
    for (const Net::Face& face : net.faces) {
      Add(face.tag, face);
      if (face.tag == 0)
        for (const int tag : face.from) Add(tag, face);
    }
  }

  // Whether the faces on which a blend rested still meet, and as they did: what filled the foot of a boss does not
  // round the mouth of the pocket that it has become.
  bool HasPlaceFor(const BlendRecipe& recipe) const {
    std::vector<const Under*> unders;
    for (const int tag : recipe.unders)
      if (const auto under = unders_.find(tag); under != unders_.end()) unders.push_back(&under->second);
    if (unders.size() < 2) return false;
    // What lies between two of them bounds another one than that with the most edges, too.
    std::iter_swap(unders.begin(), std::ranges::max_element(unders, {}, &Under::edgeCount));
    const auto isPlace = [&](const Net::Fin& fin) {
      const auto [left, right] = around.sides[fin.edge];
      return recipe.LiesBetween(net, left, right) && IsConvex(net, around, fin.edge) != recipe.isFilled;
    };
    return std::any_of(unders.begin() + 1, unders.end(), [&](const Under* under) {
      return std::ranges::any_of(under->faces,
                                 [&](const Net::Face* face) { return std::ranges::any_of(FinsRound(*face), isPlace); });
    });
  }

  const Net& net;
  const Around around;

 private:
  struct Under {
    std::vector<const Net::Face*> faces;
    std::size_t edgeCount = 0;
  };
  void Add(int tag, const Net::Face& face) {
    Under& under = unders_[tag];
    under.faces.push_back(&face);
    for (const Net::Loop& loop : face.loops) under.edgeCount += loop.fins.size();
  }

  std::unordered_map<int, Under> unders_;
};

bool IsIn(const Net& net, int tag) { return std::ranges::count(net.faces, tag, &Net::Face::tag) > 0; }

// Of the faces that were read into a net, those that it does not have any more.
std::vector<int> FindGone(const Net& net) {
  TagNumbers left;
  for (const Net::Face& face : net.faces) left.Add(face.tag);
  std::vector<int> gone;
  std::ranges::copy_if(net.read, std::back_inserter(gone),
                       [&](int tag) { return !left.contains(tag) && TheModel().Find<Face>(tag); });
  return gone;
}

// Whether a fillet between two faces goes all round the end of something that moved: it does so wherever that ends.
bool IsRoundEnd(const Shape& shape, int end, int wall) {
  const std::vector<Net::Loop>& loops = shape.before.faces[end].loops;
  return shape.IsChanged(end) && As<Plane>(shape.before.faces[end].surface) &&
         !As<Plane>(shape.before.faces[wall].surface) && loops.size() == 1 && loops[0].fins.size() == 1;
}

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

// The only face that bounds another one of a net; 0 where there are several.
int OnlyNeighbourOf(const Net& net, int tag) {
  const std::vector<Around::Sides> sides = SidesOf(net);
  std::set<int> beside;
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    if (net.faces[i].tag == tag)
      for (const Net::Loop& loop : net.faces[i].loops)
        for (const Net::Fin& fin : loop.fins) beside.insert(sides[fin.edge].Other(static_cast<int>(i)));
  return beside.size() == 1 && *beside.begin() >= 0 ? net.faces[*beside.begin()].tag : 0;
}

// A face on which a fillet rested may have given way to another one on its surface, or to that round which the end goes
// now.
void FindUnders(Shape& shape, const Footing& footing, BlendRecipe& recipe) {
  const Net& net = footing.net;
  for (int& under : recipe.unders) {
    const int old = IsIn(net, under) ? -1 : shape.Read(under);
    for (std::size_t i = 0; i < net.faces.size() && old >= 0; ++i) {
      if (FacingOf(net.faces[i], shape.wished.faces[old]) != Facing::Same) continue;
      const int given = std::exchange(under, net.faces[i].tag);
      if (footing.HasPlaceFor(recipe)) break;
      under = given;
    }
  }
  for (std::size_t i = 0; i < recipe.unders.size() && recipe.unders.size() == 2; ++i) {
    int &wall = recipe.unders[i], end = recipe.unders[1 - i];
    if (IsIn(net, wall) || !IsIn(net, end) || !IsRoundEnd(shape, shape.Read(end), shape.Read(wall))) continue;
    if (const int now = OnlyNeighbourOf(net, end)) wall = now;
  }
}

// The flat faces that stay beneath some blends, and all that lie at some height over those: what changes may come to
// stand on any of them.
std::set<int> FindLevels(const Shape& shape, const Net& there, const std::vector<BlendRecipe>& recipes) {
  std::set<int> levels;
  for (const BlendRecipe& recipe : recipes)
    for (const int under : recipe.unders) {
      const int face = shape.Find(under);
      if (levels.contains(under) || face < 0 || shape.IsChanged(face)) continue;
      if (!As<Plane>(shape.before.faces[face].surface)) continue;
      for (int other = 0; other < std::ssize(there.faces); ++other)
        if (there.faces[other].tag && As<Plane>(there.faces[other].surface) &&
            AreLevels(shape.before.faces[face], there, other))
          levels.insert({under, there.faces[other].tag});
    }
  return levels;
}

// Whether a blend goes round something that stands on a level, as the mouth of a hole does, also where a wall that
// changes has cut that open. What only breaks the border of a level belongs to that alone.
bool GoesRound(const Shape& shape, int blend, int level) {
  const Net::Face& face = shape.before.faces[level];
  const auto beside = [&, &sides = shape.Sides()](const Net::Fin& fin) { return sides[fin.edge].Other(level); };
  const auto isAtWall = [&](const Net::Fin& fin) {
    return beside(fin) >= 0 && shape.IsChanged(beside(fin)) && !shape.IsChanged(blend);
  };
  for (const Net::Loop& loop : face.loops) {
    const auto own = std::ranges::find(loop.fins, blend, beside);
    if (own == loop.fins.end()) continue;
    std::vector<Net::Fin> fins(own, loop.fins.end());
    fins.insert(fins.end(), loop.fins.begin(), own);
    // From one end of the wall to the other.
    std::ranges::rotate(fins, std::ranges::find_if(fins, isAtWall));
    fins.erase(fins.begin(), std::find_if(fins.rbegin(), fins.rend(), isAtWall).base());
    std::vector<Arc> arcs;
    for (const Net::Fin& fin : fins) arcs.push_back(ArcOf(shape.before, fin));
    const Vec3 end = arcs.back().End(), back = arcs.front().Start() - end;
    const CurvePtr across = Length(back) > kLinear ? MakeLine(end, Unit(back)) : nullptr;
    if (across) arcs.push_back({across.get(), {0, Length(back)}});
    return SweepOf({face.surface.get(), face.forward, {}}, arcs).IsHole();
  }
  return false;
}

// What had broken the edge between one level and something that stood on it, where that stands on another level now.
std::optional<BlendRecipe> OnOtherLevel(Shape& shape, const Footing& footing, const BrokenEdges& broken,
                                        BlendRecipe recipe) {
  const Net& net = footing.net;
  if (recipe.unders.size() != 2 || !broken.levels.contains(recipe.unders[0])) std::ranges::reverse(recipe.unders);
  if (recipe.unders.size() != 2 || !broken.levels.contains(recipe.unders[0])) return std::nullopt;
  int& level = recipe.unders[0];
  const int standing = recipe.unders[1];
  if (!GoesRound(shape, shape.Read(recipe.tag), shape.Read(level))) return std::nullopt;
  const auto didStandOn = [&](int other) {
    const auto isThere = [&](const BlendRecipe& known) {
      return std::ranges::count(known.unders, other) > 0 && std::ranges::count(known.unders, standing) > 0;
    };
    return shape.FacesRound({shape.Read(standing)}).contains(shape.Read(other)) ||
           std::ranges::any_of(broken.recipes, isThere);
  };
  for (const Around::Sides& sides : footing.around.sides) {
    if (sides.left < 0 || sides.right < 0) continue;
    const int left = net.faces[sides.left].tag, right = net.faces[sides.right].tag,
              now = left == standing ? right : left;
    if ((left != standing && right != standing) || !broken.levels.contains(now) || didStandOn(now)) continue;
    const Net::Face &from = shape.before.faces[shape.Read(level)], &to = shape.before.faces[shape.Read(now)];
    const double height = HeightOver(to, ArcOf(shape.before, from.loops[0].fins[0]).Start());
    const Vec3 way = -height * OutwardAt(from, recipe.place);
    level = now, recipe.place += way;
    if (recipe.surface) recipe.surface = recipe.surface->Transformed(Transform::Translation(way));
    return recipe;
  }
  return std::nullopt;
}

// Whether what stood on two levels, with broken edges on both, stands on one alone now, where the other goes round it.
bool IsTakenIn(const Footing& footing, const BrokenEdges& broken, const BlendRecipe& recipe, const BlendRecipe& other) {
  const auto isLevel = [&](int under) { return broken.levels.contains(under); };
  const auto standing = std::ranges::find_if_not(recipe.unders, isLevel);
  return other.tag != recipe.tag && other.radius == recipe.radius && other.isFilled == recipe.isFilled &&
         standing != recipe.unders.end() && std::ranges::count(other.unders, *standing) > 0 &&
         std::ranges::any_of(recipe.unders, isLevel) && std::ranges::any_of(other.unders, isLevel) &&
         footing.HasPlaceFor(other);
}

// Where a broken edge has hollowed something out beneath what stands on its level, a lid closes that: new, and amid the
// level, but it looks down.
std::vector<int> FindLids(const Shape& shape, const Net& body, const std::set<int>& levels) {
  const auto isLid = [&](const Net::Face& face) {
    return !face.tag && std::ranges::any_of(levels, [&](int level) {
      return FacingOf(face, shape.before.faces[shape.Find(level)]) == Facing::Opposed;
    });
  };
  std::vector<int> lids;
  for (int face = 0; face < std::ssize(body.faces); ++face)
    if (isLid(body.faces[face])) lids.push_back(face);
  return lids;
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
// their edges: these may come to meet, also the round edge of a step.
BrokenEdges FindBrokenBeside(Case& change) {
  Shape& shape = change.shape;
  const Blends& blends = change.task.blends;
  const std::set<int> own(blends.Faces().begin(), blends.Faces().end());
  std::set<int> levels = shape.FacesRound(own);
  std::erase_if(levels, [&](int face) {
    return shape.IsChanged(face) || !As<Plane>(shape.before.faces[face].surface) || !shape.FillHole(own, face);
  });
  const std::vector<int> tags = shape.Tags(levels);
  shape.Read(tags);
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
  BrokenEdges broken{RecipesOf(net, fillets), {tags.begin(), tags.end()}};
  std::ranges::move(ChamferRecipesOf(net, chamfers), std::back_inserter(broken.recipes));
  // Where what has moved runs into what stands beneath those, no sharp body helps.
  const auto isReached = [&](const BlendRecipe& recipe) {
    return std::ranges::any_of(recipe.unders, [&](int under) {
      const int standing = shape.Read(under);
      return standing >= 0 && !levels.contains(standing) && RunsInto(change, placed, standing);
    });
  };
  return std::ranges::any_of(broken.recipes, isReached) ? BrokenEdges() : broken;
}

// Which fillets may be lost when they have no place any more: none, those that follow the change, or any. What others
// lose has to be cut. With `Own` some must be.
enum class Losing { None, Own, Any };
bool ReturnLosing(Case& change, Losing losing, BrokenEdges broken = {}) {
  Shape& shape = change.shape;
  const std::set<int> passed = change.passings.All();
  if (change.task.blends.AreResized() || change.task.blends.HoldDistances() || !shape.IsSolid()) return false;
  std::vector<int> fillets;
  BlendFinder finder(kLinear);
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (change.task.blends.Has(face) || (passed.contains(face) && finder.Find(shape.before.faces[i].tag)))
      fillets.push_back(face);
  }
  std::vector<BlendRecipe>& recipes = broken.recipes;
  for (BlendRecipe& recipe : RecipesOf(shape.before, fillets))
    if (std::ranges::count(recipes, recipe.tag, &BlendRecipe::tag) == 0) recipes.push_back(std::move(recipe));
  std::set<int> taken;  // tags
  for (const BlendRecipe& recipe : recipes) taken.insert(recipe.tag);
  // What else the change has come to is none of their business.
  std::vector<int> moved(taken.begin(), taken.end());
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i)
    if (shape.IsChanged(i)) moved.push_back(shape.before.faces[i].tag);
  Net own = change.task.given;
  ExtendShape(own, moved);
  const std::optional<Net> sharp =
      recipes.empty() ? std::nullopt : ForeseeWithout(taken, std::move(own), change.task.options);
  const std::optional<Made> changed = sharp ? ForeseeChange(change, *sharp) : std::nullopt;
  if (!changed) return false;
  Net there = changed->body;
  if (losing != Losing::None) broken.levels = FindLevels(shape, there, recipes);

  const auto hasTurned = [&](int under) {
    const auto face = std::ranges::find(there.faces, under, &Net::Face::tag);
    return face != there.faces.end() && face->forward != shape.wished.faces[shape.Read(under)].forward;
  };
  const auto mayGo = [&](const BlendRecipe& recipe) {
    const bool isOwn = change.task.blends.Has(shape.Read(recipe.tag));
    if (losing == Losing::Own) return isOwn;
    const auto isGone = [&](int under) { return !IsIn(there, under); };
    return losing == Losing::Any || (!isOwn && std::ranges::any_of(recipe.unders, isGone));
  };
  bool hasAnyLeft = false;  // lost, or to another level
  // The smaller ones run round the larger ones.
  for (std::vector<BlendRecipe>& group : LargestFirst(recipes)) {
    const Footing footing(there);
    const auto isLost = [&](const BlendRecipe& recipe) {
      return !recipe.unders.empty() && !footing.HasPlaceFor(recipe);
    };
    std::vector<BlendRecipe> parted;  // that are left on one level, and stand on another one, too
    for (BlendRecipe& recipe : group) {
      // A fillet between faces that have turned their outside in does so, too.
      if (!recipe.unders.empty() && std::ranges::all_of(recipe.unders, hasTurned)) recipe.isFilled = !recipe.isFilled;
      FindUnders(shape, footing, recipe);
      if (const std::optional<BlendRecipe> other = OnOtherLevel(shape, footing, broken, recipe)) {
        hasAnyLeft = true;
        if (footing.HasPlaceFor(recipe))
          parted.push_back(*other), parted.back().tag = 0;
        else
          recipe = *other;
      }
      const auto takesIn = [&](const BlendRecipe& other) { return IsTakenIn(footing, broken, recipe, other); };
      if (isLost(recipe) && !mayGo(recipe) && std::ranges::none_of(group, takesIn)) return false;
    }
    std::ranges::move(parted, std::back_inserter(group));
    hasAnyLeft = std::erase_if(group, isLost) > 0 || hasAnyLeft;
    if (std::ranges::all_of(group, [](const BlendRecipe& recipe) { return recipe.unders.empty(); })) continue;
    if (!PutOn(there, group)) return false;
  }
  if (!hasAnyLeft && losing == Losing::Own) return false;
  shape.Read(FindGone(there));  // their names are asked for
  const Proposal proposal{.taken = {{fillets.begin(), fillets.end()}}};
  if (change.builder.Finish({there, changed->isCut}, proposal)) return true;
  // What stands in the way of a broken edge, as a hole beside a step, cuts off a part of it.
  if (losing != Losing::None || broken.levels.empty()) return false;
  Box way;
  for (int face = 0; face < std::ssize(there.faces); ++face)
    if (taken.contains(there.faces[face].tag)) way.Add(BoxOf(PatchOf(there, face)));
  std::optional<Made> cut = CutWhereFacesMeet(WithAllOthers(std::move(there)), way);
  if (const std::vector<int> lids = cut ? FindLids(shape, cut->body, broken.levels) : std::vector<int>(); !lids.empty())
    cut = ForeseeWithout(lids, *cut, change.task.options);
  return cut && change.builder.Finish(std::move(*cut), proposal);
}

}  // namespace

bool ReturnAllBlends(Case& change, BrokenEdges broken) {
  std::ranges::move(change.task.blends.ChamferRecipes(), std::back_inserter(broken.recipes));
  return ReturnLosing(change, Losing::None, std::move(broken));
}

bool ReturnSharp(Case& change) {
  if (MayGoOver(change.shape, change.task.blends.Recipes(), change.passings.All()))
    return ReturnLosing(change, Losing::None);
  // Nothing is in the way but what breaks the edges of one level.
  if (!change.passings.All().empty()) return false;
  BrokenEdges broken = FindBrokenBeside(change);
  return !broken.levels.empty() && ReturnAllBlends(change, std::move(broken));
}
bool ReturnWithoutOwnFillets(Case& change) {
  return change.task.options.repairsDistantClashes && ReturnLosing(change, Losing::Own);
}
bool ReturnWithoutAnyFillets(Case& change) {
  return change.task.options.repairsDistantClashes && ReturnLosing(change, Losing::Any);
}

}  // namespace toolkit
