/*
 * Finds out how far a flat face can be shifted before the shape beside it changes, and returns
 * that first part of the way as a Halt. Both searches measure heights along the face's own normal
 * from its old plane, and spread from the face over neighbours that move alike in that plane, so
 * that a ledge beside one counts for the whole group. FindStep looks for a parallel face that is
 * left behind, in the plane or across a ledge. FindEndOfLedge looks for the lowest ledge that
 * leads to faces without a target. Both need the face itself to be among the targets.
 */
#include "toolkit/change/wishes/Ledges.h"

#include <algorithm>

#include "kernel/topology/Walk.h"
#include "toolkit/change/reading/Motion.h"

namespace toolkit {

using namespace kernel;

namespace {

struct Flat {
  Vec3 position, normal;  // outwards
};

// None when the surface is missing or is not a plane. The z axis is turned round where the face
// runs against its surface, so normals of two faces can be compared directly.
std::optional<Flat> FlatOf(const Target& target) {
  const auto* const plane = target.surface ? As<Plane>(target.surface) : nullptr;
  if (!plane) return std::nullopt;
  return Flat{plane->frame.origin, target.forward ? plane->frame.z : -plane->frame.z};
}

// On both sides of each edge of a face.
std::vector<int> LoopsAlong(int face) {
  const Model& model = TheModel();
  // The face's own loops come out too, and a loop comes again for each further edge that it
  // shares. Callers skip the faces that they have already gathered.
  std::vector<int> loops;
  for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
      for (const int side : FinsOn(model, model.Get<Edge>(model.Get<Fin>(fin).edge)))
        loops.push_back(model.Get<Fin>(side).loop);
  return loops;
}

}  // namespace

std::optional<Halt> FindStep(int face, const std::map<int, Target>& targets) {
  const Model& model = TheModel();
  const std::optional<Flat> own = FlatOf(AsItIs(face));
  const std::optional<Transform>& way = targets.at(face).motion;
  if (!own || !way || !IsShift(*way)) return std::nullopt;
  const Vec3 shift = way->Point({});
  // Sideways parts of the shift drop out: (3, 0, 5) along a normal of z gives 5. A face that moves
  // inwards gives a negative number.
  const double whole = Dot(shift, own->normal);
  const auto heightOf = [&](const Vec3& p) { return Dot(p - own->position, own->normal); };
  // Where a face that looks the same way comes to lie.
  const auto goalOf = [&](int other) -> std::optional<double> {
    // A face without a target is taken as it stands, so its goal is its present height.
    const auto target = targets.find(other);
    const std::optional<Flat> flat = FlatOf(target == targets.end() ? AsItIs(other) : target->second);
    return flat && SamePoint(flat->normal, own->normal) ? std::optional(heightOf(flat->position)) : std::nullopt;
  };
  // Nothing of a ledge may lie beyond its end.
  const auto endOf = [&](const Loop& ledge) -> std::optional<double> {
    // The end is the goal of a face across the ledge that does not come to lie level with the
    // moving one. The corners of the loop have to stay between 0 and that end: with an end of 2, a
    // corner at 3 or at -1 rules the ledge out.
    std::optional<double> end;
    double low = 0, high = 0;
    for (const int fin : FinsIn(model, ledge)) {
      const int edge = model.Get<Fin>(fin).edge;
      const double height = heightOf(ArcOf(model, edge).Start());
      low = std::min(low, height), high = std::max(high, height);
      for (const int side : FinsOn(model, model.Get<Edge>(edge))) {
        const int other = FaceOf(model, model.Get<Fin>(side));
        const auto goal = other == ledge.face ? std::nullopt : goalOf(other);
        if (goal && std::abs(*goal - whole) > kLinear) end = goal;
      }
    }
    const bool isWithin = end && low > std::min(0.0, *end) - kLinear && high < std::max(0.0, *end) + kLinear;
    return isWithin ? end : std::nullopt;
  };

  // Those that move alike in one plane go together.
  std::optional<double> start;
  std::vector<int> together{face};
  for (std::size_t i = 0; i < together.size(); ++i)
    for (const int loop : LoopsAlong(together[i])) {
      const Loop& beside = model.Get<Loop>(loop);
      if (std::ranges::count(together, beside.face)) continue;
      const std::optional<Flat> flat = FlatOf(AsItIs(beside.face));
      // Planes that share an edge and a normal are one plane, so heights need no comparison here.
      if (flat && SamePoint(flat->normal, own->normal)) {
        const std::optional<double> goal = goalOf(beside.face);
        if (!goal) return std::nullopt;
        if (std::abs(*goal - whole) < kLinear) {
          together.push_back(beside.face);
        } else {
          // This replaces an end found at a ledge, and from then on ledges are no longer asked.
          start = goal;
        }
        continue;
      }
      // For a move of 5, a ledge that ends at 2 gives a halt at 2, while ends at -2 or 7 are
      // passed over.
      const std::optional<double> end = start ? std::nullopt : endOf(beside);
      if (end && *end * whole > 0 && std::abs(*end) < std::abs(whole) - kLinear) start = end;
    }
  if (!start) return std::nullopt;
  return Halt{Transform::Translation(std::abs(*start) > kLinear ? *start * own->normal : Vec3()), {}};
}

std::optional<Halt> FindEndOfLedge(int face, const std::map<int, Target>& targets) {
  const Model& model = TheModel();
  const std::optional<Flat> own = FlatOf(AsItIs(face));
  const std::optional<Transform>& way = targets.at(face).motion;
  if (!own || !way || !IsShift(*way)) return std::nullopt;
  const double whole = Dot(way->Point({}), own->normal);
  const auto heightOf = [&](const Vec3& p) { return Dot(p - own->position, own->normal); };
  const auto otherSideOf = [&](int edge, int side) {
    for (const int fin : FinsOn(model, model.Get<Edge>(edge)))
      if (const int other = FaceOf(model, model.Get<Fin>(fin)); other != side) return other;
    return 0;
  };
  // One tolerance short, which take adds again, so that a ledge just as high as the move still
  // counts.
  double end = whole - kLinear;
  std::set<int> over;
  // A ledge is a strip as wide everywhere.
  const auto take = [&](const Loop& ledge) {
    std::set<int> beyond;
    double high = 0;
    for (const int fin : FinsIn(model, ledge))
      high = std::max(high, heightOf(ArcOf(model, model.Get<Fin>(fin).edge).Start()));
    // A neighbour in the plane itself has height 0 and drops out here. So does any ledge when the
    // face moves inwards, since the end is then negative.
    if (high < kLinear || high > end + kLinear) return;
    for (const int fin : FinsIn(model, ledge)) {
      const int edge = model.Get<Fin>(fin).edge;
      const Arc arc = ArcOf(model, edge);
      const double from = heightOf(arc.Start()), to = heightOf(arc.End());
      const auto isAt = [](double height, double place) { return std::abs(height - place) < kLinear; };
      if ((!isAt(from, 0) && !isAt(from, high)) || (!isAt(to, 0) && !isAt(to, high))) return;
      if (isAt(from, high) && isAt(to, high)) beyond.insert(otherSideOf(edge, ledge.face));
    }
    // The faces beyond are judged by their present height, which a target of their own could
    // change.
    if (beyond.empty() || std::ranges::any_of(beyond, [&](int other) { return targets.contains(other); })) return;
    // The lowest ledge wins, and ledges of equal height share the halt. For a move of 10 with
    // ledges at 6, 4 and 4, the faces over the first are dropped and those over the other two are
    // kept.
    if (high < end - kLinear) over.clear();
    end = high;
    over.merge(beyond);
  };
  const auto movesAlike = [&](int other, const Flat& flat) {
    const auto target = targets.find(other);
    const bool isShifted = target != targets.end() && target->second.motion && IsShift(*target->second.motion);
    // The shifts may differ sideways; the normal and the height gained must agree.
    return isShifted && SamePoint(flat.normal, own->normal) &&
           std::abs(Dot(target->second.motion->Point({}), own->normal) - whole) < kLinear;
  };
  std::vector<int> together{face};  // in one plane
  // The list grows while it is walked, hence an index instead of iterators.
  for (std::size_t i = 0; i < together.size(); ++i)
    for (const int loop : LoopsAlong(together[i])) {
      const Loop& beside = model.Get<Loop>(loop);
      if (std::ranges::count(together, beside.face)) continue;
      const std::optional<Flat> flat = FlatOf(AsItIs(beside.face));
      if (flat && movesAlike(beside.face, *flat)) {
        together.push_back(beside.face);
      } else if (flat && !targets.contains(beside.face)) {
        take(beside);
      }
    }
  if (over.empty()) return std::nullopt;
  return Halt{Transform::Translation(end * own->normal), over};
}

}  // namespace toolkit
