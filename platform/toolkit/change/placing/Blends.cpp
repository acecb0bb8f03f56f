/*
 * Moves the round and chamfered faces of a body after the faces they rest on have moved or they
 * were given another size. Each blend is read from the old net as a ball touching its neighbours,
 * and Roll then lays a new surface into the changed net, what lies beneath going first, and notes
 * the motion that led there. Where corners would have to change their form, the blends are turned
 * into recipes instead, grouped from large to small, and PutOn rounds the edges of a net with
 * them. The wishes, the kept lists of neighbours, the motions and a state per face are shared by
 * these steps. Further checks tell whether a place lies beneath a blend and whether one has come
 * to the wrong side.
 */
#include "toolkit/change/placing/Blends.h"

#include <algorithm>
#include <functional>
#include <set>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/placing/Rounding.h"
#include "toolkit/change/placing/Survivors.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/limits.h"
#include "toolkit/relations.h"

namespace toolkit {

using namespace kernel;

namespace {

// What a chamfer rests on, as the change names it, or else its label.
std::vector<int> NamesOfUnders(int chamfer, const KYM_FACE_change_blend_o_s& change) {
  // Names given with the change win over the label. A side of the label without faces gives 0, and
  // FindUnders drops the whole list for a single 0 and goes by edge lengths instead.
  if (change.underCount > 0) return {change.unders, change.unders + change.underCount};
  std::vector<int> names;
  const std::optional<BlendLabel> label = LabelOf(chamfer, KYM::Relation::Chamfer);
  if (!label) return names;
  for (const std::vector<int>& side : label->unders) names.push_back(side.empty() ? 0 : side.front());
  return names;
}

}  // namespace

// Finds the ball that would have left the surface at p, its centre one radius against the surface
// normal. Callers read the kind of blend from the result: radius 0 means there is no ball, and a
// way of length 0 means a ball that lies still, as in a corner.
Ball BallAt(const Surface& surface, const Vec3& p) {
  const Uv at = surface.Nearest(p);
  const Vec3 normal = surface.Normal(at);
  const auto ball = [&](double radius, const Vec3& along, bool isEven = true) {
    return Ball{radius, p - radius * normal, Unit(along), isEven};
  };
  if (const auto* s = As<Cylinder>(surface)) return ball(s->radius, s->frame.z);
  if (const auto* s = As<Sphere>(surface)) return ball(s->radius, {});
  if (const auto* s = As<Torus>(surface)) return ball(s->minor, Cross(s->frame.z, p - s->frame.origin));
  // The spine gives the way here, and the radius is the first of the two, without its sign, since
  // those carry the side on which the ball lies.
  if (const auto* s = As<BlendSurface>(surface)) return ball(std::abs(s->radii[0]), s->spine->Tangent(at.v), false);
  if (As<Plane>(surface) || As<Cone>(surface)) return {};
  // Any other surface that a ball left bends with the ball's radius across its way.
  const Curvature bend = surface.CurvatureAt(at);
  // The stronger bend goes across the way, so the direction of the weaker one is the way itself.
  // With k1 = 0.5 and k2 = 0.1 the ball has radius 2 and rolls along the second direction.
  const bool isFirst = std::abs(bend.k1) >= std::abs(bend.k2);
  const double k = isFirst ? bend.k1 : bend.k2;
  // Nearly flat in both directions: dividing by k would give a huge ball far away, so it counts as
  // no blend.
  if (std::abs(k) < kLinear) return {};
  return {1 / std::abs(k), p + bend.normal / k, isFirst ? bend.second : bend.first};
}

// Collects what rests on the faces, then what rests on that, and so on. The list grows while it is
// walked, so the loop goes by index: an iterator would not outlive push_back. The set keeps blends
// that rest on each other from going round for ever.
std::vector<int> BlendsOn(std::span<const int> faces) {
  BlendFinder finder(kLinear);
  std::vector<int> all(faces.begin(), faces.end());
  std::set<int> known(faces.begin(), faces.end());
  for (std::size_t i = 0; i < all.size(); ++i)
    for (const int blend : finder.RestingOn(all[i]))
      if (known.insert(blend).second) all.push_back(blend);
  // The given faces stand at the front and are left out of the answer.
  return {all.begin() + static_cast<std::ptrdiff_t>(faces.size()), all.end()};
}

// Sorts by falling radius and parts the list where the size changes. Radii 5, 3, 3, 1 give the
// groups {5}, {3, 3}, {1}; equal ones keep their order.
std::vector<std::vector<BlendRecipe>> LargestFirst(std::vector<BlendRecipe> recipes) {
  std::ranges::stable_sort(recipes, std::greater(), &BlendRecipe::radius);
  std::vector<std::vector<BlendRecipe>> groups;
  for (const BlendRecipe& recipe : recipes) {
    // Each is compared with the first of its group and not with the one before it, so many tiny
    // differences cannot add up within one group.
    if (groups.empty() || groups.back().front().radius - recipe.radius > kLinear) groups.emplace_back();
    groups.back().push_back(recipe);
  }
  return groups;
}

// An edge fits when its two faces answer to two different unders, in either order. A face also
// answers to a name in its list from, so a face that took over another is still found. Two faces
// that lead to the same under do not fit.
bool BlendRecipe::LiesBetween(const Net& net, int left, int right) const {
  if (left < 0 || right < 0) return false;
  const auto underAt = [&](int face) {
    const Net::Face& f = net.faces[face];
    return std::ranges::find_if(unders,
                                [&](int under) { return f.tag == under || std::ranges::count(f.from, under) > 0; });
  };
  const auto first = underAt(left), second = underAt(right);
  return first != second && first != unders.end() && second != unders.end();
}

// Assigns each edge to the nearest recipe that fits its two faces, then rounds all of them in one
// run. Recipes without unders are corners and only lend their tags. On false the net is as it was,
// for it is replaced only after the run has succeeded.
bool PutOn(Net& net, std::span<const BlendRecipe> recipes, std::span<const std::vector<BlendRecipe>> later) {
  Rounding rounding(net);
  const Around around(net);
  std::map<int, int> rounds;  // edges at each vertex
  std::vector<int> edges;
  std::set<const BlendRecipe*> found;
  const auto isBetween = [&](const BlendRecipe& recipe, int edge) {
    return recipe.LiesBetween(net, around.sides[edge].left, around.sides[edge].right);
  };
  // Where a blend has left an edge of its own, those that were sharp beside it stay so.
  std::map<const BlendRecipe*, bool> haveOwn;
  const auto hasOwn = [&](const BlendRecipe& recipe) {
    const auto [known, isNew] = haveOwn.emplace(&recipe, false);
    // isNew lets the search run only at the first question about a recipe; later ones get the kept
    // answer. That holds because the net does not change until the end of PutOn.
    for (int i = static_cast<int>(net.edges.size()) - 1; isNew && i >= 0 && !known->second; --i)
      known->second = net.edges[i].tag == 0 && isBetween(recipe, i);
    return known->second;
  };
  // As soon as one untagged edge lies between the faces of the recipe, the tagged ones between
  // them are ruled out for it.
  const auto liesAt = [&](const BlendRecipe& recipe, int edge) {
    return isBetween(recipe, edge) && (net.edges[edge].tag == 0 || !hasOwn(recipe));
  };
  for (int i = 0; i < std::ssize(net.edges); ++i) {
    const Net::Edge& edge = net.edges[i];
    const auto distanceTo = [&](const BlendRecipe& recipe) {
      // Endless is not less than the starting value of least, so a recipe that does not fit cannot
      // become the nearest.
      if (!liesAt(recipe, i)) return kEndless;
      return Distance(recipe.place, edge.curve->Point(edge.curve->Nearest(recipe.place, IntervalOf(edge))));
    };
    const BlendRecipe* nearest = nullptr;
    double least = kEndless;
    for (const BlendRecipe& recipe : recipes)
      if (const double distance = distanceTo(recipe); distance < least) nearest = &recipe, least = distance;
    const auto isNearer = [&](const BlendRecipe& other) { return distanceTo(other) < least; };
    const auto hasNearer = [&](const auto& group) { return std::ranges::any_of(group, isNearer); };
    // An edge is left alone when no recipe fits, or when one from a later group lies strictly
    // nearer: it will be rounded with that one's radius. At equal distance the present group takes
    // it.
    if (!nearest || std::ranges::any_of(later, hasNearer)) continue;
    // Only the first edge may carry the tag of the recipe, or two faces would have the same one.
    // With tag 40 on two edges the first is added with (40, 0) and the second with (0, 40), as a
    // piece of it.
    const bool isFirst = found.insert(nearest).second;
    const int tag = isFirst ? nearest->tag : 0, pieceOf = isFirst ? 0 : nearest->tag;
    if (nearest->surface)
      rounding.Add(i, nearest->surface, nearest->forward, tag, pieceOf);
    else
      rounding.Add(i, nearest->radius, tag, pieceOf);
    edges.push_back(i);
    for (const int vertex : {edge.start, edge.end}) ++rounds[vertex];
  }
  std::vector<int> corners;
  // A recipe for an edge must have left its mark: either an edge was given to it, or an edge that
  // it fits was rounded by another one. If neither is so, the blend would be lost without notice,
  // and the whole attempt fails.
  for (const BlendRecipe& recipe : recipes) {
    const auto isHere = [&](int edge) { return liesAt(recipe, edge); };
    if (recipe.unders.empty())
      corners.push_back(recipe.tag);
    else if (!found.contains(&recipe) && std::ranges::none_of(edges, isHere))
      return false;
  }
  // A corner face needs three rounded edges at a vertex; negative vertices belong to rings without
  // a corner. Tags are handed out from the end of the list, to the vertices in rising order, until
  // none is left.
  for (const auto& [vertex, count] : rounds) {
    if (vertex < 0 || count < 3 || corners.empty()) continue;
    rounding.AddCorner(vertex, corners.back());
    corners.pop_back();
  }
  // Built apart from the input, so that a failed run leaves the caller's net untouched.
  Net round;
  if (!rounding.Run(round)) return false;
  net = std::move(round);
  return true;
}

// Reads the blends as they are, with the same net as before and after. Nothing has moved and no
// radius is wished, so each recipe gets the radius of its own ball.
std::vector<BlendRecipe> RecipesOf(const Net& net, std::span<const int> faces) {
  Net same = net;
  Motions motions;
  Blends blends(net, same, motions);
  for (const int face : faces) blends.Add(face, {});
  std::vector<BlendRecipe> recipes = blends.Recipes();
  BlendFinder finder(kLinear);
  // A face can be round without being a blend. Where the model still knows its tag the finder has
  // the last word; a tag that is no longer live, or not above 0, cannot be asked about, and its
  // recipe stays.
  std::erase_if(recipes, [&](const BlendRecipe& recipe) {
    return recipe.tag > 0 && TheModel().IsLive(recipe.tag) && !finder.Find(recipe.tag);
  });
  return recipes;
}

// The form in the wish matters even though nothing changes: without it FindUnders would look for
// smooth edges only and miss the sharp ones of a chamfer.
std::vector<BlendRecipe> ChamferRecipesOf(const Net& net, std::span<const int> faces) {
  Net same = net;
  Motions motions;
  Blends blends(net, same, motions);
  for (const int face : faces) blends.Add(face, {.form = KYM::CrossSection::Chamfer});
  return blends.ChamferRecipes();
}

// Goes by shape alone: a leaning face between the level and an upright one, with sharp edges to
// both that bend the same way. With a level facing (0, 0, 1), a face towards (0.7, 0, 0.7) leans,
// and one towards (1, 0, 0) is upright.
bool IsChamferOn(const Net& net, const Around& around, int level, int face) {
  int own = -1, across = -1;  // its longest edges, on the level and to another face
  const auto lengthOf = [&](int edge) {
    // No edge yet counts as length 0, so the first real edge takes its place.
    return edge < 0 ? 0 : net.edges[edge].curve->ArcLength(IntervalOf(net.edges[edge]));
  };
  for (const Net::Fin& fin : FinsRound(net.faces[face])) {
    int& longest = around.sides[fin.edge].Other(face) == level ? own : across;
    if (lengthOf(fin.edge) > lengthOf(longest)) longest = fin.edge;
  }
  const int beyond = across < 0 ? -1 : around.sides[across].Other(face);
  if (own < 0 || beyond < 0 || IsSmooth(net, around, own) || IsSmooth(net, around, across)) return false;
  // Normals of all three faces are taken at one point, the start of the edge on the level, which
  // is enough for flat faces.
  const auto isUpright = [&, p = ArcOf(net, {own, true}).Start()](int other) {
    return std::abs(Dot(OutwardAt(net.faces[level], p), OutwardAt(net.faces[other], p))) < kSmooth;
  };
  return !isUpright(face) && isUpright(beyond) && IsConvex(net, around, own) == IsConvex(net, around, across);
}

// Describes each wished blend by radius, neighbours and a place, so that it can be put on again
// after its face is gone. Faces without a ball, as chamfers, are left out, and so is a rolling one
// that does not rest on exactly two faces; StandAlone compares the counts to notice this.
std::vector<BlendRecipe> Blends::Recipes() const {
  std::vector<BlendRecipe> recipes;
  for (const auto& [face, wish] : wishes_) {
    const std::vector<Under>& unders = UndersOf(face);
    if (unders.empty()) continue;
    const Ball ball = BallAt(*before_.faces[face].surface, unders[0].contact);
    if (ball.radius == 0 || (Length(ball.along) > 0 && unders.size() != 2)) continue;
    // The outward normal points to the centre of the ball when the ball lies outside the material,
    // as in a hollow corner that the blend fills.
    const bool isFilled = Dot(NormalOf(face, unders[0].contact), ball.centre - unders[0].contact) > 0;
    const double across = RadiusAcrossTurnedBend(face, true);
    // The wish goes first, then the radius taken over from the other side of a bend turned through
    // the flat, then its own. No wish, 3 across and an own radius of 1 give 3.
    const double radius = wish.radius > 0 ? wish.radius : across > 0 ? across : ball.radius;
    BlendRecipe recipe{before_.faces[face].tag, radius, {}, isFilled, unders[0].contact};
    // A ball that lies still gets no unders. PutOn, Meetings and RunOuts all know a corner by that
    // empty list.
    if (Length(ball.along) > 0)
      for (const Under& under : unders) recipe.unders.push_back(before_.faces[under.face].tag);
    recipes.push_back(recipe);
  }
  return recipes;
}

// A chamfer has no radius, so its recipe carries the surface from the changed net instead, while
// the place and the names come from the old one. Only after Roll does that surface follow a wish.
std::vector<BlendRecipe> Blends::ChamferRecipes() const {
  std::vector<BlendRecipe> recipes;
  for (const auto& [face, wish] : wishes_) {
    if (wish.form != KYM::CrossSection::Chamfer || clearances_.contains(face)) continue;
    const std::vector<Under>& unders = UndersOf(face);
    if (unders.size() != 2) continue;
    // Across a hollow edge the contact on the second face lies above the first one, across an
    // outer edge below it.
    const bool isFilled = HeightOver(before_.faces[unders[0].face], unders[1].contact) > 0;
    recipes.push_back({before_.faces[face].tag,
                       0,
                       {before_.faces[unders[0].face].tag, before_.faces[unders[1].face].tag},
                       isFilled,
                       unders[0].contact,
                       net_.faces[face].surface,
                       net_.faces[face].forward});
  }
  return recipes;
}

// True when each wished face yields a recipe and each sharp edge round it leads to another wished
// blend, a plane or a cylinder. Smooth edges are accepted whatever lies beyond. With no wishes at
// all the answer is no.
bool Blends::StandAlone() const {
  if (wishes_.empty() || Recipes().size() != wishes_.size()) return false;
  return std::ranges::all_of(wishes_, [this](const auto& wish) {
    return std::ranges::all_of(FinsRound(before_.faces[wish.first]), [&](const Net::Fin& fin) {
      const int other = around_.sides[fin.edge].Other(wish.first);
      return Has(other) || IsSmooth(before_, around_, fin.edge) ||
             (other >= 0 && (As<Plane>(before_.faces[other].surface) || As<Cylinder>(before_.faces[other].surface)));
    });
  });
}

// Lists, under the tag of each corner, the edge blends that it joins, largest first, so front and
// back are the extremes. A corner that joins none of the recipes still has an entry, with an empty
// list, which callers must test before using front or back.
std::map<int, std::vector<BlendRecipe>> Blends::Meetings(const std::vector<BlendRecipe>& recipes) const {
  std::map<int, std::vector<BlendRecipe>> meetings;
  const auto find = [&](int tag) { return std::ranges::find(recipes, tag, &BlendRecipe::tag); };
  for (const auto& [face, wish] : wishes_) {
    const auto corner = find(before_.faces[face].tag);
    if (corner == recipes.end() || !corner->unders.empty()) continue;
    std::vector<BlendRecipe>& meeting = meetings[corner->tag];
    for (const Under& under : UndersOf(face)) {
      const auto blend = find(before_.faces[under.face].tag);
      if (blend != recipes.end()) meeting.push_back(*blend);
    }
    std::ranges::stable_sort(meeting, std::greater(), &BlendRecipe::radius);
  }
  return meetings;
}

namespace {

// Of the blends on the same side that a blend rests on, how much the smallest is larger than the blend itself.
double RoomFor(const BlendRecipe& blend, std::span<const BlendRecipe> recipes) {
  // A blend of radius 2 on others of 5 and 3 has room 1, on one of 2 it has 0, and on one of 1 it
  // has -1. With nothing to compare it stays endless, so corners, which have no unders, count
  // neither as resting on an equal nor on a smaller one.
  double room = kEndless;
  for (const BlendRecipe& other : recipes)
    if (std::ranges::count(blend.unders, other.tag) && other.isFilled == blend.isFilled)
      room = std::min(room, other.radius - blend.radius);
  return room;
}
// The ball would lie still.
bool RestsOnEqual(const BlendRecipe& blend, std::span<const BlendRecipe> recipes) {
  return std::abs(RoomFor(blend, recipes)) < kLinear;
}
// The ball has no room there: what it left before runs into the smaller blend, and nothing is left between.
bool RestsOnSmaller(const BlendRecipe& blend, std::span<const BlendRecipe> recipes) {
  return RoomFor(blend, recipes) <= -kLinear;
}

}  // namespace

// Blends that ran into two equal ones, beside each other on one face.
std::vector<Blends::RunOut> Blends::RunOuts(const std::vector<BlendRecipe>& recipes) const {
  // Looks over the sharp edges of each edge blend for neighbours of the same side that share
  // exactly one face with it. When two different ones of equal radius have the same other face,
  // the blend has run out between them.
  std::vector<RunOut> runOuts;
  for (const auto& [face, wish] : wishes_) {
    const auto own = std::ranges::find(recipes, before_.faces[face].tag, &BlendRecipe::tag);
    if (own == recipes.end() || own->unders.empty()) continue;
    std::vector<std::pair<int, const BlendRecipe*>> met;  // with what each rests on besides
    for (const Net::Loop& loop : before_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int other = around_.sides[fin.edge].Other(face);
        if (other < 0 || IsSmooth(before_, around_, fin.edge)) continue;
        const auto blend = std::ranges::find(recipes, before_.faces[other].tag, &BlendRecipe::tag);
        if (blend == recipes.end() || blend->unders.size() != 2 || blend->isFilled != own->isFilled) continue;
        const bool isFirst = std::ranges::count(own->unders, blend->unders[0]);
        // Both faces shared means a piece beside it, none shared means a stranger; neither counts.
        if (isFirst == (std::ranges::count(own->unders, blend->unders[1]) > 0)) continue;
        // The flag serves as index of the face that is not shared. With own unders {10, 20} and
        // {10, 30} on the other, the first is shared, so index 1 gives 30.
        const int under = blend->unders[isFirst];
        // The same blend may be met along several edges; comparing the pointers keeps it from
        // being its own partner.
        const auto isOther = [&](const auto& known) {
          return known.first == under && known.second != &*blend &&
                 std::abs(known.second->radius - blend->radius) < kLinear;
        };
        if (std::ranges::any_of(met, isOther)) runOuts.push_back({*own, *blend, under});
        met.push_back({under, &*blend});
      }
  }
  return runOuts;
}

// Tells whether moving the surfaces is not enough, because new sizes give the places where blends
// meet another layout. As long as nothing is resized, the old corners still fit.
bool Blends::NeedNewCorners() const {
  if (!AreResized()) return false;
  const std::vector<BlendRecipe> recipes = Recipes();
  // One that is as large as the others has a corner with them, and round a larger one these go on.
  const auto isNoSmaller = [](const RunOut& runOut) { return runOut.blend.radius > runOut.others.radius - kLinear; };
  if (std::ranges::any_of(RunOuts(recipes), isNoSmaller)) return true;
  const auto isUnequal = [](const auto& corner) {
    const std::vector<BlendRecipe>& blends = corner.second;
    return !blends.empty() && blends.front().radius - blends.back().radius > kLinear;
  };
  return std::ranges::any_of(Meetings(recipes), isUnequal) ||
         std::ranges::any_of(recipes, [&](const BlendRecipe& recipe) {
           return RestsOnEqual(recipe, recipes) || RestsOnSmaller(recipe, recipes);
         });
}

// Rewrites the recipes for the new sizes and groups them, so that a larger blend is already there
// when a smaller one has to rest on it. An empty result means that some corner cannot be laid out
// this way.
std::vector<std::vector<BlendRecipe>> Blends::RecipesLargestFirst() const {
  // All questions below go to this unchanged copy. Once unders have been cleared in the other
  // list, an edge blend would look like a corner there, and dropped ones would be missing from the
  // comparison.
  const std::vector<BlendRecipe> before = Recipes();
  std::vector<BlendRecipe> recipes = before;
  std::erase_if(recipes, [&](const BlendRecipe& recipe) { return RestsOnSmaller(recipe, before); });
  // The larger blend now goes on, and a small one has to run along it. A blend with tag 7 and
  // radius 5 that ran into two of radius 2 adds a recipe of radius 2 between 7 and the other face,
  // with tag 0.
  for (const auto& [blend, others, under] : RunOuts(before))  // what is missing there has no face yet
    if (blend.radius > others.radius + kLinear)
      recipes.push_back({0, others.radius, {blend.tag, under}, blend.isFilled, others.place});
  // Without unders it is treated as a corner from here on: PutOn uses its tag for a vertex and
  // looks for no edge.
  for (BlendRecipe& recipe : recipes)
    if (RestsOnEqual(recipe, before)) recipe.unders.clear();
  for (const auto& [tag, blends] : Meetings(before)) {
    if (blends.empty()) continue;
    // The find cannot miss: corners have endless room, so none was dropped above, and each is
    // taken out only in its own turn.
    BlendRecipe& corner = *std::ranges::find(recipes, tag, &BlendRecipe::tag);
    // The smallest radius counts. Radii 3, 3, 3 leave a plain corner of 3. With 5, 2, 2 it becomes
    // an edge recipe of radius 2, between the face common to the two small ones and the large
    // blend. With 5, 3, 2 it is removed.
    corner.radius = blends.back().radius;
    if (blends.front().radius - blends.back().radius < kLinear) continue;
    // Unequal sizes are only worked out for three blends; otherwise the caller gets nothing
    // instead of a guess.
    if (blends.size() != 3) return {};
    if (blends[1].radius - blends[2].radius > kLinear) {  // the smallest ends at the others, with no corner between
      // After this the reference corner stands for the next element or the end, hence the jump to
      // the next meeting right away.
      recipes.erase(recipes.begin() + (&corner - recipes.data()));
      continue;
    }
    // The small ones run on along the face that they have in common.
    for (const int under : blends[1].unders)
      if (std::ranges::count(blends[2].unders, under)) corner.unders = {under, blends[0].tag};
  }
  return LargestFirst(std::move(recipes));
}

// Whether two blends rest on each other while nothing asks this one to move: no new size, and
// everything else beneath it is no wished blend and keeps its surface. Such a one can stay and
// give the other a fixed base.
bool Blends::HoldsItsEqual(int face) const {
  const KYM_FACE_change_blend_o_s& wish = wishes_.at(face);
  if (wish.radius > 0 || wish.parameterCount > 0) return false;
  bool hasEqual = false;
  for (const Under& under : UndersOf(face)) {
    const bool isBlend = wishes_.contains(under.face);
    if (isBlend && RestsOn(under.face, face))
      hasEqual = true;
    else if (isBlend || net_.faces[under.face].surface != before_.faces[under.face].surface)
      return false;
  }
  return hasEqual;
}

// The blends that hold their equal must all be marked as done before the first one rolls, since
// RollOver calls itself for what lies beneath and would otherwise go in a circle. With chamfers
// alone, other blends still roll if a chamfer rests on them.
void Blends::Roll(bool areChamfersAlone) {
  for (const auto& [face, wish] : wishes_)
    if (!clearances_.contains(face) && HoldsItsEqual(face)) state_[face] = 2;
  for (const auto& [face, wish] : wishes_)
    if (!areChamfersAlone || IsChamfer(face)) RollOver(face);
}

// Finds blends that nobody asked to resize and that rest on a single moved face, and lets them go
// with it if they belong to a wished one. They have to fill a hollow, and either meet a wished
// blend of the same radius or lie on the surface of one.
void Blends::TakeAlong() {
  const auto ballOf = [&](int face, const Vec3& p) { return BallAt(*before_.faces[face].surface, p); };
  // Collected first and moved afterwards. A face added to the wishes during the search would make
  // its own neighbours count as mates, and the result would depend on the order of the faces.
  std::vector<std::pair<int, int>> along;  // each with the face beneath it
  for (std::size_t i = 0; i < before_.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const auto wish = wishes_.find(face);
    const bool isResized = wish != wishes_.end() && (wish->second.radius > 0 || wish->second.parameterCount > 0);
    if (isResized || before_.faces[i].surface != net_.faces[i].surface || As<Plane>(before_.faces[i].surface)) continue;
    const auto isKnown = [&](const Net::Fin& fin) { return around_.sides[fin.edge].Other(face) >= 0; };
    const auto isRead = [&](const Net::Loop& loop) { return std::ranges::all_of(loop.fins, isKnown); };
    if (!std::ranges::all_of(before_.faces[i].loops, isRead)) continue;
    const std::vector<Under>& unders = UndersOf(face);
    if (unders.size() != 1 || !motions_[unders[0].face]) continue;
    const Ball ball = ballOf(face, unders[0].contact);
    const bool isFilled = Dot(NormalOf(face, unders[0].contact), ball.centre - unders[0].contact) > 0;
    // One that it meets, or of which it was a part, as beyond a corner.
    const auto isMate = [&](const Net::Fin& fin) {
      const int other = around_.sides[fin.edge].Other(face);
      return other >= 0 && wishes_.contains(other) &&
             std::abs(ballOf(other, before_.edges[fin.edge].curve->Point(before_.edges[fin.edge].t0)).radius -
                      ball.radius) < kLinear;
    };
    const auto meetsMate = [&](const Net::Loop& loop) { return std::ranges::any_of(loop.fins, isMate); };
    const auto isPartOf = [&](const auto& other) {
      return Coincident(*before_.faces[other.first].surface, *before_.faces[i].surface) != Facing::No;
    };
    if (ball.radius == 0 || !isFilled) continue;
    if (std::ranges::none_of(before_.faces[i].loops, meetsMate) && std::ranges::none_of(wishes_, isPartOf)) continue;
    along.push_back({face, unders[0].face});
  }
  // The empty wish makes it one of the blends for later steps, and state 2 keeps Roll from moving
  // it a second time.
  for (const auto& [face, under] : along) {
    GoAlong(face, under);
    wishes_[face] = {};
    state_[face] = 2;
  }
}

namespace {

// A ring at the end of a round wall that gets wider or narrower; null when it has no such place.
SurfacePtr RingAbout(const SurfacePtr& ring, const SurfacePtr& wall, const SurfacePtr& widened) {
  // The ring keeps its thickness and its middle circle follows the wall. With major 5, minor 1 and
  // a wall going from 4 to 6, major becomes 7. With major 3 and a wall from 4 to 2 it would be 1,
  // no more than minor, and the ring would close on itself: null.
  const auto* torus = As<Torus>(ring);
  const auto *from = As<Cylinder>(wall), *to = As<Cylinder>(widened);
  if (!torus || !from || !to || !SamePoint(from->frame.origin, to->frame.origin)) return nullptr;
  const double major = torus->major + to->radius - from->radius;
  return major > torus->minor ? MakeTorus(torus->frame, major, torus->minor) : nullptr;
}

}  // namespace

// Moves a blend with the one face beneath it. If that face has no motion but a new surface, only a
// ring on a cylinder that changed its radius can follow; anything else fails with BlendDoesNotFit.
void Blends::GoAlong(int face, int under) {
  const int beneath[] = {under};
  const auto motion = MotionWith(motions_, before_, beneath);
  const SurfacePtr &was = before_.faces[under].surface, &is = net_.faces[under].surface;
  if (!motion) {
    if (is == was) return;
    const SurfacePtr ring = RingAbout(before_.faces[face].surface, was, is);
    Require(ring != nullptr, KYM::Error::BlendDoesNotFit);
    net_.faces[face].surface = ring;
    return;
  }
  net_.faces[face].surface = before_.faces[face].surface->Transformed(*motion);
  motions_[face] = Motion(static_cast<const Transform&>(*motion));
}

// Asks, for the old net and the new one, whether p lies in the wedge between a blend and the faces
// it rests on. In a hollow that wedge is material above those faces, at an outer edge it is what
// was cut away below them, so side turns the signs and one test serves both.
Blends::Beneath Blends::BeneathOf(int face, const Vec3& p, const Survivors& now) const {
  const std::vector<Under>& unders = UndersOf(face);
  if (unders.empty()) return {};
  const bool isFilled =
      HeightOver(before_.faces[unders[0].face],
                 before_.faces[face].surface->Point(before_.faces[face].surface->Nearest(p))) > -kLinear;
  const double side = isFilled ? 1 : -1;
  const auto liesBeneath = [&](const Net& net, int blend, const auto& placeOf) {
    const Net::Face& own = net.faces[blend];
    const auto isWithin = [&](const Under& under) {
      const int base = placeOf(under.face);
      return base >= 0 && side * HeightOver(net.faces[base], p) > -kNear;
    };
    // Counted positive into the wedge. At a filled blend a place with height -0.3 over its surface
    // has depth 0.3.
    const double depth = -side * HeightOver(own, p);
    if (depth < -kNear || !std::ranges::all_of(unders, isWithin)) return false;
    // At a rim that cuts it off it ends a little short of what lies beneath.
    const Patch patch = PatchOf(net, blend);
    // The allowed distance to the rim grows with the depth: a place 0.3 deep may lie up to 0.6
    // from an edge of the patch.
    const auto isNear = [&](const Arc& arc) {
      return Distance(p, arc.curve->Point(arc.curve->Nearest(p, arc.within))) < 2 * depth;
    };
    return HoldingOf(patch, own.surface->Point(own.surface->Nearest(p))) ||
           std::ranges::any_of(patch.loops, [&](const auto& loop) { return std::ranges::any_of(loop, isNear); });
  };
  // A blend that is gone from the new net has nothing beneath it there, so only the old answer can
  // be true.
  const int there = now.FaceOf(face);
  return {liesBeneath(before_, face, [](int under) { return under; }),
          there >= 0 && liesBeneath(now.after, there, [&](int under) { return now.FaceOf(under); }), isFilled};
}

namespace {

// How far from a place at a blend the faces meet that lie beneath it, as planes do there. Endless where they do not.
double ReachToCorner(const std::vector<const Net::Face*>& unders, const Vec3& p) {
  // Divides the greatest distance from the planes by how squarely they meet. Two planes at a right
  // angle, both 2 away, give 2; at 30 degrees the spread is 0.5 and the reach 4. Parallel normals
  // count once, and with fewer than two left there is no corner.
  double height = 0, spread = 1;
  std::vector<Vec3> normals;
  for (const Net::Face* const under : unders) {
    Vec3 normal;
    height = std::max(height, std::abs(under->surface->Height(p, &normal)));
    if (std::ranges::none_of(normals, [&](const Vec3& n) { return Length(Cross(n, normal)) < kSmooth; }))
      normals.push_back(normal);
  }
  if (normals.size() < 2) return kEndless;
  for (std::size_t i = 0; i < normals.size(); ++i)
    for (std::size_t k = 0; k < i; ++k) {
      const Vec3 across = Cross(normals[i], normals[k]);
      if (normals.size() == 2) spread = Length(across);
      // With three or more normals the flattest triple decides. Should they all lie in one plane
      // the spread becomes 0 and the reach endless.
      for (std::size_t m = 0; m < k; ++m) spread = std::min(spread, std::abs(Dot(across, normals[m])));
    }
  return spread > 0 ? height / spread : kEndless;
}

}  // namespace

// A box round everything that may lie beneath the blend, before and now. The edges alone would
// miss the corner where the unders meet, so the box grows by twice the farthest reach. If one of
// the unders is gone from the new net, the new part is left out.
Box Blends::BoxBeneath(int face, const Survivors& now) const {
  Box box;
  const auto add = [&](const Net& net, int blend, const auto& placeOf) {
    std::vector<const Net::Face*> unders;
    for (const Under& under : UndersOf(face)) {
      const int base = placeOf(under.face);
      if (base < 0) return;
      unders.push_back(&net.faces[base]);
    }
    const Patch patch = PatchOf(net, blend);
    Box own;
    double reach = 0;
    for (const std::vector<Arc>& loop : patch.loops)
      for (const Arc& arc : loop) {
        own.Add(BoxOf(*arc.curve, arc.within));
        reach = std::max(reach, ReachToCorner(unders, arc.Start()));
      }
    box.Add(own.Grown(2 * reach));  // they may bend
  };
  add(before_, face, [](int under) { return under; });
  if (const int there = now.FaceOf(face); there >= 0)
    add(now.after, there, [&](int under) { return now.FaceOf(under); });
  return box;
}

// Finds a blend whose boundary has crossed to the other side of a face that it rests on. Gone ones
// are passed over, as are those with a clearance, those turned over on purpose and those whose
// surface is no longer the one laid for them.
std::optional<int> Blends::FindOffItsSide(const Survivors& now, const std::set<int>& turned) const {
  // Those of its boundary farthest below and above a face.
  const auto heightsOver = [](const auto& heightOver, const Net& net, int face) {
    Interval heights;
    for (const Net::Loop& loop : net.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const double height = heightOver(ArcOf(net, fin).Start());
        heights = {std::min(heights.low, height), std::max(heights.high, height)};
      }
    return heights;
  };
  const auto isOff = [&](int face, int there, int under) {
    const int base = now.FaceOf(under);
    const auto before = [&](const Vec3& p) { return HeightOver(before_.faces[under], p); };
    // Its surface may have gone on since.
    const auto after = [&](const Vec3& p) {
      // If the face beneath has vanished, its surface in the changed net stands in, with the sign
      // reversed for one listed as turned.
      return base < 0 ? (turned.contains(under) ? -1 : 1) * HeightOver(net_.faces[under], p)
                      : HeightOver(now.after.faces[base], p);
    };
    const Interval was = heightsOver(before, before_, face), is = heightsOver(after, now.after, there);
    // The side on which it reached farther before is its own. Heights of 0 to 2 mean above, and
    // then a new lowest of -0.5 is off; heights of -2 to 0 mean below, and then a new highest
    // above the tolerance is.
    return was.high > -was.low ? is.low < -kLinear : is.high > kLinear;
  };
  for (const auto& [face, wish] : wishes_) {
    const int there = now.FaceOf(face);
    const bool isMadeAnew = there >= 0 && now.after.faces[there].surface != net_.faces[face].surface;
    const bool isTurnedOver = net_.faces[face].forward != before_.faces[face].forward;
    if (there < 0 || clearances_.contains(face) || isMadeAnew || isTurnedOver) continue;
    if (std::ranges::any_of(UndersOf(face), [&](const Under& under) { return isOff(face, there, under.face); }))
      return face;
  }
  return std::nullopt;
}

// Whether a blend is parted along the way of its ball.
bool Blends::IsStrip(int face) const {
  // Looks for a neighbour on the same surface behind an edge that runs the way the ball rolls.
  // Each part then touches only one of the faces beneath, so it cannot roll by itself, and
  // RollOver refuses it.
  const Surface& surface = *before_.faces[face].surface;
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = around_.sides[fin.edge].Other(face);
      if (other < 0 || other == face || before_.faces[other].surface->Class() != surface.Class()) continue;
      if (Coincident(surface, *before_.faces[other].surface) == Facing::No) continue;
      const Net::Edge& edge = before_.edges[fin.edge];
      const double middle = IntervalOf(edge).Middle();
      if (BallAt(surface, edge.curve->Point(middle)).RollsAlong(edge.curve->Tangent(middle))) return true;
    }
  return false;
}

Vec3 Blends::NormalOf(int face, const Vec3& p) const { return OutwardAt(before_.faces[face], p); }

// Found once, with the form that the wish has at the first call, and then kept. Callers such as
// RollOver hold the reference while entries for other faces are added, so the container has to
// leave its elements in place.
const std::vector<Blends::Under>& Blends::UndersOf(int face) const {
  const auto known = unders_.find(face);
  return known != unders_.end() ? known->second : unders_.emplace(face, FindUnders(face)).first->second;
}

bool Blends::RestsOn(int face, int other) const { return std::ranges::count(UndersOf(face), other, &Under::face) > 0; }

// The faces beside the edges that run the length of the blend; of a corner all that it joins smoothly. A chamfer rests
// on those that are named for it, else on the faces beside its two longest edges.
std::vector<Blends::Under> Blends::FindUnders(int face) const {
  std::vector<Under> unders;
  const auto wish = wishes_.find(face);
  // A face without a wish is read as round, which is how TakeAlong can ask about faces that nobody
  // has named.
  const bool isRound = wish == wishes_.end() || wish->second.form != KYM::CrossSection::Chamfer;
  std::vector<std::pair<double, Under>> found;
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = around_.sides[fin.edge].Other(face);
      const Net::Edge& edge = before_.edges[fin.edge];
      if (other < 0 || other == face || (isRound && !IsSmooth(before_, around_, fin.edge))) continue;
      if (Coincident(*before_.faces[face].surface, *before_.faces[other].surface) != Facing::No) continue;  // its half
      const double middle = IntervalOf(edge).Middle();
      const Vec3 p = edge.curve->Point(middle);
      const Ball ball = BallAt(*before_.faces[face].surface, p);
      if (isRound && !ball.RestsAlong(edge.curve->Tangent(middle))) continue;
      found.push_back({edge.curve->ArcLength(IntervalOf(edge)), {other, p}});
    }
  // Longest first, so the edges along the blend come before short ones at its ends. Lengths within
  // the tolerance count as equal and keep the order of the loops.
  std::stable_sort(found.begin(), found.end(),
                   [](const auto& a, const auto& b) { return a.first > b.first + kLinear; });
  if (!isRound) {
    const std::vector<int> names = NamesOfUnders(before_.faces[face].tag, wish->second);
    // Only names can give a chamfer three faces to rest on, and so make it a cut corner in
    // RollOver; the search by length stops at two.
    if (names.size() >= 2 && std::find(names.begin(), names.end(), 0) == names.end()) return NamedUnders(found, names);
  }
  for (const auto& [length, under] : found) {
    const SurfacePtr& surface = before_.faces[under.face].surface;
    // Several faces of one surface count as one support, represented by the one with the longest
    // edge.
    const bool isKnown = std::any_of(unders.begin(), unders.end(), [&](const Under& known) {
      return Coincident(*before_.faces[known.face].surface, *surface) != Facing::No;
    });
    if (!isKnown && (isRound || unders.size() < 2)) unders.push_back(under);
  }
  return unders;
}

// A face may stand for others of its surface.
std::vector<Blends::Under> Blends::NamedUnders(const std::vector<std::pair<double, Under>>& found,
                                               std::span<const int> names) const {
  // Surfaces are compared, not tags. The result follows the order of the names, takes the longest
  // edge for each, and leaves out a name whose surface does not touch the chamfer.
  std::vector<Under> unders;
  for (const int name : names) {
    const SurfacePtr surface = AsItIs(name).surface;
    const auto under = std::find_if(found.begin(), found.end(), [&](const auto& item) {
      return Coincident(*before_.faces[item.second.face].surface, *surface) != Facing::No;
    });
    if (under != found.end()) unders.push_back(under->second);
  }
  return unders;
}

// Of two that rest on each other and are both resized, one rolls on the other as it was: the one in a hollow, so that
// images of each other come out alike.
bool Blends::RollsFirst(int face, int other) const {
  // Breaks the circle between two blends that rest on each other. Of the two questions, face
  // before other and other before face, exactly one is answered with yes, as equal kinds are told
  // apart by their index. The caller has made sure that other has a wish and lies beneath face.
  const bool areResized = wishes_.at(face).radius > 0 && wishes_.at(other).radius > 0;
  if (!areResized || !RestsOn(other, face)) return false;
  const auto isInHollow = [this](int blend) {
    const Vec3& contact = UndersOf(blend)[0].contact;
    return Dot(NormalOf(blend, contact), contact - BallAt(*before_.faces[blend].surface, contact).centre) < 0;
  };
  return isInHollow(face) != isInHollow(other) ? isInHollow(face) : face < other;
}

// What lies beneath comes first.
void Blends::RollOver(int face) {
  // State 0 is untouched, 1 in progress and 2 done. Done ones return at once, so it does not
  // matter through how many others a blend is reached.
  if (state_[face] == 2) return;
  Require(state_[face] == 0, KYM::Error::BlendDoesNotFit);  // blends that rest on each other
  state_[face] = 1;
  if (const auto clearance = clearances_.find(face); clearance != clearances_.end()) {
    Lay(face, clearance->second);
    state_[face] = 2;
    return;
  }
  const KYM_FACE_change_blend_o_s& wish = wishes_.at(face);
  const std::span parameters(wish.parameters, wish.parameters ? wish.parameterCount : 0);
  // Written as a comparison that must hold, so a radius that is not a number fails as well.
  Require(wish.radius >= 0 && std::isfinite(wish.radius), KYM::Error::BlendDoesNotFit);
  Require(std::all_of(parameters.begin(), parameters.end(), [](double p) { return std::isfinite(p); }),
          KYM::Error::BlendDoesNotFit);
  const std::vector<Under>& unders = UndersOf(face);
  // Their new surfaces must be in the net before this one is laid against them. One that
  // RollsFirst skips here will find this one finished when its turn comes.
  for (const Under& under : unders)
    if (wishes_.contains(under.face) && !RollsFirst(face, under.face)) RollOver(under.face);

  if (wish.form == KYM::CrossSection::Chamfer) {
    if (unders.size() == 3) {
      CutCorner(face, unders);
    } else {
      CutEdge(face, unders);
    }
  } else {
    const Vec3 p = unders.empty() ? Vec3{} : unders[0].contact;
    const Ball ball = unders.empty() ? Ball{} : BallAt(*before_.faces[face].surface, p);
    // Without anything beneath, the empty ball has radius 0 and fails here too.
    Require(ball.radius > 0 && !IsStrip(face), KYM::Error::BlendDoesNotFit);  // strips roll as one
    if (Length(ball.along) == 0) {
      RollCorner(face, wish.radius);
    } else if (unders.size() == 1 && wish.radius == 0) {
      // With one face left beneath it nothing fixes the ball anew, so it can only keep its size
      // and go along. A new radius needs two faces and fails below.
      GoAlong(face, unders[0].face);
    } else {
      Require(unders.size() == 2, KYM::Error::BlendDoesNotFit);
      RollEdge(face, unders, wish.radius > 0 ? wish.radius : ball.radius);
    }
  }
  state_[face] = 2;
}

// The sign that a distance from the face's old surface has over its new one, for the same side of the material.
double Blends::SideOf(int under, double height) const {
  // Heights are measured from the surface and not from the material. Above an unturned face the
  // sign is 1, below it -1; if the face now looks the other way along its surface, both are
  // swapped.
  const bool isTurned = before_.faces[under].forward != net_.faces[under].forward;
  return (height > 0) == isTurned ? -1 : 1;
}

// Whether one of the two flat faces beneath has been turned through the flat to the other side of the other one. Where
// it may have come from the back a bend can also have rolled up.
bool Blends::ChangesSides(int face, bool maybeFromBack) const {
  // Compares where the second plane runs, as seen from the first, before and after their motions.
  // Any other pair of faces, or a blend that is no cylinder, gives no.
  if (!As<Cylinder>(before_.faces[face].surface)) return false;
  const std::vector<Under>& unders = UndersOf(face);
  if (unders.size() != 2) return false;
  const int under = unders[0].face, other = unders[1].face;
  if (!As<Plane>(before_.faces[under].surface) || !As<Plane>(before_.faces[other].surface)) return false;
  const auto turn = [this](int beneath, const Vec3& way) {
    const bool stays = net_.faces[beneath].surface == before_.faces[beneath].surface;
    return stays || !motions_[beneath] ? way : motions_[beneath]->Direction(way);
  };
  const Vec3 normal = NormalOf(under, unders[0].contact), across = NormalOf(other, unders[1].contact);
  // Taking out the part along its normal leaves the direction within the second plane. If nothing
  // is left there is no side to compare.
  const Vec3 chord = unders[1].contact - unders[0].contact, ahead = chord - Dot(chord, across) * across;
  if (Length(ahead) < kLinear) return false;
  const double was = Dot(Unit(ahead), normal), is = Dot(turn(other, Unit(ahead)), turn(under, normal));
  // Both must be clearly off the flat and have different signs. The sum of the two cosines between
  // the normals tells the way: 60 degrees before and after gives 1, through the flat, while 120
  // degrees twice gives -1, round the back.
  return std::min(std::abs(was), std::abs(is)) > kSmooth && (was > 0) != (is > 0) &&
         (maybeFromBack || Dot(across, normal) + Dot(turn(other, across), turn(under, normal)) > -kSmooth);
}

double Blends::RadiusAcrossTurnedBend(int face, bool maybeFromBack) const {
  // When a sheet is bent through the flat, its inner bend becomes the outer one. Of two coaxial
  // bends with radii 1 and 3 that face opposite ways, each takes over the radius of the other. 0
  // means there is no such partner, or that a radius was wished.
  if (wishes_.at(face).radius > 0 || !ChangesSides(face, maybeFromBack)) return 0;
  const auto& own = *As<Cylinder>(before_.faces[face].surface);
  for (const auto& [other, wish] : wishes_) {
    const auto* across = As<Cylinder>(before_.faces[other].surface);
    if (!across || wish.radius > 0 || before_.faces[other].forward == before_.faces[face].forward) continue;
    const bool isCoaxial = Parallel(across->frame.z, own.frame.z) &&
                           Length(Cross(across->frame.origin - own.frame.origin, own.frame.z)) < kLinear;
    if (isCoaxial && ChangesSides(other, maybeFromBack)) return across->radius;
  }
  return 0;
}

// Lays the ball between two faces, at a signed distance from each of their new surfaces. If
// neither has moved and no radius is wished, the old surface stays untouched.
void Blends::RollEdge(int face, const std::vector<Under>& unders, double radius) {
  const auto stays = [this](int face) { return net_.faces[face].surface == before_.faces[face].surface; };
  if (wishes_.at(face).radius == 0 && stays(unders[0].face) && stays(unders[1].face)) return;
  const double across = RadiusAcrossTurnedBend(face, false);
  const bool isTurnedOver = across > 0;  // then the ball lies on the other side of both
  if (isTurnedOver) radius = across;
  const Ball ball = BallAt(*before_.faces[face].surface, unders[0].contact);
  double radii[2];
  Vec3 near = ball.centre;
  Box room = Box::Around(ball.centre, 4 * (ball.radius + radius));
  for (int i = 0; i < 2; ++i) {
    const int under = unders[i].face;
    // With radius 2 and the old centre above an unturned face this is 2; for a bend turned over it
    // is -2, which puts the ball on the other side.
    radii[i] = (isTurnedOver ? -radius : radius) * SideOf(under, before_.faces[under].surface->Height(ball.centre));
  }
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = before_.edges[fin.edge];
      room.Add(edge.curve->Bounds(IntervalOf(edge)));
    }
  const int beneath[] = {unders[0].face, unders[1].face};
  // Two surfaces can hold the ball in several places. The old centre, carried along with both
  // faces, tells which one is meant.
  if (const auto motion = MotionWith(motions_, before_, beneath)) near = motion->Point(near);
  room.Add(near);
  const SurfacePtr &left = net_.faces[unders[0].face].surface, &right = net_.faces[unders[1].face].surface;
  const auto *plane = As<Plane>(left), *other = As<Plane>(right);
  // Between parallel sides, as when a hem is folded flat, the ball would fit anywhere: it stays where it was.
  const bool fitsAnywhere = plane && other && Parallel(plane->frame.z, other->frame.z) &&
                            std::abs(left->Height(ball.centre) - radii[0]) < kLinear &&
                            std::abs(left->Height(other->frame.origin) - 2 * radii[0]) < kLinear;
  // With radius 1 this holds for plates 2 apart with the old centre midway between them.
  const SurfacePtr surface = fitsAnywhere
                                 ? MakeCylinder(Frame(ball.centre, ball.along), radius)
                                 : MakeBlend(left, right, radii[0], radii[1], near, room.Grown(room.Diagonal()));
  Give(face, surface, {unders[0].face, unders[1].face});
  // Has to follow Give, which can set the direction back to the old one.
  if (isTurnedOver) net_.faces[face].forward = !before_.faces[face].forward;
}

// Where three blends meet, the ball rests on all that is beneath them. It fills the corner when it has their radius,
// which it takes over when it gets none. With one face left beneath them all it goes along with that.
void Blends::RollCorner(int face, double radius) {
  // Gathers the faces beneath the meeting blends, offsets three of them by the radius and puts the
  // centre where the offsets cross. The blends it rests on must have been rolled already, since
  // their new radius is read from the changed net.
  const auto* sphere = As<Sphere>(before_.faces[face].surface);
  Require(sphere != nullptr, KYM::Error::BlendDoesNotFit);
  std::vector<int> bases;
  const auto add = [&](int base) {
    // Faces of one surface would give the same offset twice, and no single crossing point.
    for (const int known : bases)
      if (Coincident(*before_.faces[known].surface, *before_.faces[base].surface) != Facing::No) return;
    bases.push_back(base);
  };
  for (const Under& under : UndersOf(face)) {
    // A fillet that stays need not be named.
    const Ball ball = BallAt(*before_.faces[under.face].surface, under.contact);
    const bool isFillet = Length(ball.along) > 0 && std::abs(ball.radius - sphere->radius) < kLinear;
    if (isFillet) {
      // The first fillet sets the radius if none is wished; each further one must agree with it,
      // or the sphere would not go over smoothly into all of them.
      const double beneath = BallAt(*net_.faces[under.face].surface, under.contact).radius;
      if (radius == 0) radius = beneath;
      Require(std::abs(beneath - radius) < kLinear, KYM::Error::BlendDoesNotFit);
    }
    if (!isFillet && !wishes_.contains(under.face)) {
      add(under.face);
      continue;
    }
    for (const Under& base : UndersOf(under.face))
      if (base.face != face) add(base.face);
  }
  if (radius == 0) radius = sphere->radius;
  // A single base cannot fix a centre, but without a change of size none is needed.
  if (bases.size() == 1 && std::abs(radius - sphere->radius) < kLinear) return GoAlong(face, bases[0]);
  // At an open end, where the third one has gone, it stays as far along the edge of the other two.
  const bool isAtOpenEnd =
      bases.size() == 2 && std::ranges::any_of(UndersOf(face), [&](const Under& under) {
        return under.face != bases[0] && under.face != bases[1] && UndersOf(under.face).size() == 1;
      });
  Require(bases.size() >= 3 || isAtOpenEnd, KYM::Error::BlendDoesNotFit);
  SurfacePtr over[3];
  Vec3 near = sphere->frame.origin;
  // The missing third face is replaced by a plane through the old centre, square to the edge of
  // the other two, so the centre can move only across that edge.
  if (isAtOpenEnd) over[2] = MakePlane({near, Cross(NormalOf(bases[0], near), NormalOf(bases[1], near))});
  for (std::size_t i = 0; i < std::min<std::size_t>(bases.size(), 3); ++i) {
    const int base = bases[i];
    // For the planes x = 0, y = 0 and z = 0 and a radius of 2 on their upper sides, the offsets
    // cross at (2, 2, 2). Bases beyond the third are not used for this.
    over[i] = MakeOffset(net_.faces[base].surface,
                         radius * SideOf(base, before_.faces[base].surface->Height(sphere->frame.origin)));
    Require(over[i] != nullptr, KYM::Error::BlendDoesNotFit);
  }
  if (const auto motion = MotionWith(motions_, before_, bases)) near = motion->Point(near);
  const auto centre = TriplePoint(*over[0], *over[1], *over[2], near);
  Require(centre.has_value(), KYM::Error::BlendDoesNotFit);
  Give(face, MakeSphere(sphere->frame.MovedTo(*centre), radius), bases);
}

namespace {

// It turns by more than a half.
bool IsRoll(const Net& net, int face) {
  // Full circles without a vertex are left out: they go round a pipe and do not show how far a
  // bend has turned.
  return std::ranges::any_of(FinsRound(net.faces[face]), [&](const Net::Fin& fin) {
    const Net::Edge& edge = net.edges[fin.edge];
    return As<Circle>(edge.curve) && edge.start >= 0 && IntervalOf(edge).Length() > kPi + kSmooth;
  });
}

}  // namespace

// Stores the new surface and, where it can, the motion that carries the old one there, for later
// blends and edges follow motions_. An old surface carried by a motion is preferred to the newly
// built one, so that surface and motion agree exactly.
void Blends::Give(int face, const SurfacePtr& surface, const std::vector<int>& unders) {
  Require(surface != nullptr, KYM::Error::BlendDoesNotFit);
  Net::Face& target = net_.faces[face];
  const SurfacePtr old = before_.faces[face].surface;
  // Beneath a face that leans a little the ball hardly moves, yet it touches elsewhere.
  const bool isAtRest =
      std::ranges::all_of(unders, [&](int under) { return net_.faces[under].surface == before_.faces[under].surface; });
  // Nothing is assigned to the surface here: other steps compare these pointers to see whether a
  // face has moved.
  if (isAtRest && Coincident(*old, *surface) != Facing::No) {
    target.forward = before_.faces[face].forward;
    return;
  }
  // Often it has only moved: as one of those beneath, as all together, or with the centre of its ball.
  std::vector<std::optional<Motion>> motions;
  // The order matters, as the first motion that fits is taken: each face beneath by itself, the
  // centre of the ball, the shift of a long roll, all faces together, and last the shift of any
  // cylinder.
  for (const int under : unders) motions.push_back(motions_[under]);
  if (const auto* ball = As<Sphere>(old), *moved = As<Sphere>(surface); ball && moved) {
    motions.push_back(Motion(Transform::Translation(moved->frame.origin - ball->frame.origin)));
  }
  std::optional<Motion> across;
  if (const auto* roll = As<Cylinder>(old), *moved = As<Cylinder>(surface); roll && moved) {
    const Vec3 way = moved->frame.origin - roll->frame.origin;
    // A cylinder slides along its own axis unnoticed, so that part is removed. From (3, 0, 5) with
    // the axis along z there remains (3, 0, 0).
    across = Motion(Transform::Translation(way - Dot(way, roll->frame.z) * roll->frame.z));
  }
  if (IsRoll(before_, face)) motions.push_back(across);  // between nearly parallel plates it goes farther than its end
  const std::optional<Motion> withUnders = MotionWith(motions_, before_, unders);
  motions.push_back(withUnders);
  motions.push_back(across);  // as above a cut corner that gets another size
  // What the motion does along the faces beneath may be too small to part the surfaces, yet shows where they touch.
  const auto leadsTo = [&](const Transform& motion) {
    for (const Net::Loop& loop : before_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Vec3 p = before_.edges[fin.edge].curve->Point(before_.edges[fin.edge].t0);
        // The start of each edge must lie as near to the new surface as it did to the old one,
        // within a hundredth of the usual tolerance. Coincident alone would let a slightly wrong
        // motion pass.
        if (std::abs(surface->Height(motion.Point(p))) > std::abs(old->Height(p)) + kLinear / 100) return false;
      }
    return true;
  };
  for (const std::optional<Motion>& motion : motions) {
    if (!motion) continue;
    const SurfacePtr moved = old->Transformed(*motion);
    if (Coincident(*moved, *surface) == Facing::No || !leadsTo(*motion)) continue;
    target.surface = moved;
    target.forward = before_.faces[face].forward;
    motions_[face] = Motion(static_cast<const Transform&>(*motion));
    return;
  }
  // No motion leads there, as after a change of size. The built surface is used, and the motion is
  // only the nearest one known: that of a ring, or else that of the faces beneath, which may be
  // none.
  target.surface = surface;
  const std::optional<Motion> ofRing = MotionOfRing(*old, *surface);
  motions_[face] = ofRing ? ofRing : withUnders;
}

}  // namespace toolkit
