// A boss pushed below its plate is a pocket, a shoulder that its shaft outgrows looks the other way: what stands
// between the face that moved and a hole of another one turns its outside in. What else was passed, but for that which
// lies beyond, goes.
#include "kernel/topology/Net.h"
#include "toolkit/change/ways/TakeOut.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// One that goes on smoothly into others would be folded back on them if they turned alone.
bool IsSmoothBeside(const Shape& shape, const std::set<int>& faces, int face) {
  const Around& around = shape.Neighbours();
  return std::ranges::any_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
    return faces.contains(around.sides[fin.edge].Other(face)) && IsSmooth(shape.before, around, fin.edge);
  });
}

// Whether a face has another one all along some of its loops, and only others along the rest, as what is under a
// hexagon head has the shank.
bool IsRingRound(const Shape& shape, int inner, int face) {
  std::set<bool> kinds;
  for (const Net::Loop& loop : shape.before.faces[face].loops) {
    const auto isInner = [&](const Net::Fin& fin) {
      const int other = shape.Sides()[fin.edge].Other(face);
      return other >= 0 && shape.AreHalves(inner, other);
    };
    const auto count = std::ranges::count_if(loop.fins, isInner);
    if (count > 0 && count < std::ssize(loop.fins)) return false;
    kinds.insert(count > 0);
  }
  return kinds.size() == 2;
}

// Whether what bounds a face beside a round one is another round one, and else only what goes past both: a shoulder
// that a flat or a keyway cuts through.
bool AreOfCutShoulder(const Shape& shape, int by, const std::set<int>& bounds) {
  const auto isBeside = [&](int face, int other) {
    const std::vector<int> beside = shape.FacesBeside(face, nullptr);
    return std::ranges::any_of(beside, [&](int one) { return shape.AreHalves(other, one); });
  };
  std::set<int> past, across;
  for (const int face : bounds) (isBeside(face, by) ? past : across).insert(face);
  const auto isRound = [&](int face) { return !As<Plane>(shape.before.faces[face].surface); };
  return isRound(by) && !past.empty() && !across.empty() && isRound(*across.begin()) &&
         std::ranges::all_of(across, [&](int face) { return shape.AreHalves(*across.begin(), face); }) &&
         std::ranges::all_of(past, [&](int face) { return isBeside(face, *across.begin()); });
}

// Of the neighbours that a face has passed, each connected set that stands between it and a hole of another face.
std::vector<std::set<int>> TurningOf(const Shape& shape, int by, const std::set<int>& passed) {
  std::vector<std::set<int>> turning;
  for (const std::set<int>& connected : shape.PartsOf(passed)) {
    std::set<int> bounds = shape.FacesRound(connected);
    std::erase_if(bounds, [&](int face) { return shape.AreHalves(by, face); });
    if (bounds.empty()) continue;
    const int bound = *bounds.begin();
    const bool isRing =
        connected.size() == 1 && (IsRingRound(shape, by, *connected.begin()) || AreOfCutShoulder(shape, by, bounds));
    if (!isRing && !std::ranges::all_of(bounds, [&](int face) { return shape.AreHalves(bound, face); })) continue;
    const bool isHole = bounds.size() > 1 || shape.FillHole(connected, bound);
    const auto isSmooth = [&](int face) { return IsSmoothBeside(shape, connected, face); };
    if (isHole && std::ranges::none_of(bounds, isSmooth)) turning.push_back(connected);
  }
  return turning;
}

bool ReverseThese(Case& change, const std::map<int, std::set<int>>& turning) {
  const Shape& shape = change.shape;
  const Passings& passings = change.passings;
  Passings rests;
  rests.left = passings.left;
  std::set<int> turned;
  for (const auto& [by, passing] : passings.by) {
    const auto found = turning.find(by);
    const std::set<int> own = found == turning.end() ? std::set<int>() : found->second;
    turned.insert(own.begin(), own.end());
    const auto stays = [&](int, int face) { return passing.all.contains(face) && !own.contains(face); };
    Passing rest{.all = ConnectedFaces(shape.before, shape.Sides(), passing.next, stays)};
    std::set_intersection(passing.next.begin(), passing.next.end(), rest.all.begin(), rest.all.end(),
                          std::inserter(rest.next, rest.next.end()));
    std::set_intersection(passing.mutual.begin(), passing.mutual.end(), rest.all.begin(), rest.all.end(),
                          std::inserter(rest.mutual, rest.mutual.end()));
    if (!rest.all.empty()) rests.by[by] = rest;
  }
  if (rests.by.empty()) return change.builder.Place(shape.wished, {.turned = turned});
  return TakeOut(change, rests, turned);
}

}  // namespace

bool Reverse(Case& change) {
  const Shape& shape = change.shape;
  const Passings& passings = change.passings;
  // Where the faces that stay are to grow they close over what was passed, unless that moves, too.
  const bool othersGrow = change.task.options.growingFaces == KYM::GrowingFaces::Fixed;
  const auto movesAlong = [&](int face) { return shape.motions[face].has_value(); };
  std::map<int, std::set<int>> turning;  // by the face that moved
  for (const auto& [by, passing] : passings.by) {
    std::set<int> next;  // also to its other half
    for (const auto& [other, its] : passings.by)
      if (shape.AreHalves(by, other)) next.insert(its.next.begin(), its.next.end());
    for (const std::set<int>& faces : TurningOf(shape, by, next))
      if (!othersGrow || std::ranges::any_of(faces, movesAlong)) turning[by].insert(faces.begin(), faces.end());
  }
  if (turning.empty()) return false;
  if (ReverseThese(change, turning)) return true;
  // What one has passed may go while that of another turns.
  return turning.size() > 1 && std::ranges::any_of(turning, [&](const auto& own) {
           auto others = turning;
           others.erase(own.first);
           return change.search.MayGoOn() && ReverseThese(change, others);
         });
}

}  // namespace toolkit
