// Faces that have run into others are cut where they meet, if that is wanted. All of the solid takes part. A boss that
// has left its plate becomes a piece of its own. What only touches is no clash, as a boss that is level with the rim.
// What a wall had ended, as a spoke that stands out over its rim, ends there where that wall would go on.
#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Collapse.h"
#include "toolkit/change/Depths.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Parting.h"
#include "toolkit/change/Survivors.h"
#include "toolkit/change/Untangling.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// Planes that have come to lie within rounding of others lie in them: what is between is too thin to be cut. The net
// has the new surfaces still in their old bounds. False when there are none.
bool AlignPlanes(const Shape& shape, const Net& placed, Net& net, Motions& motions) {
  constexpr double kThin = 5 * kLinear;
  const auto isChanged = [&](std::size_t i) { return shape.IsChanged(i); };
  bool isAny = false;
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    const auto* own = isChanged(i) ? As<Plane>(net.faces[i].surface) : nullptr;
    if (!own || placed.faces[i].loops.empty()) continue;
    const Box box = BoxOf(PatchOf(placed, static_cast<int>(i)));
    for (std::size_t k = 0; k < placed.faces.size(); ++k) {
      const auto* other = isChanged(k) ? nullptr : As<Plane>(net.faces[k].surface);
      if (!other) continue;
      const double apart = std::abs(other->Height(box.Centre())), lean = Length(Cross(own->frame.z, other->frame.z));
      if (apart < kLinear / 10 || apart + lean * box.Diagonal() > kThin) continue;
      if (Dot(own->frame.z, other->frame.z) < 0) net.faces[i].forward = !net.faces[i].forward;
      net.faces[i].surface = net.faces[k].surface;
      motions[i].reset();
      isAny = true;
      break;
    }
  }
  return isAny;
}

// What moves as a whole may turn inside out, as a boss that sinks into its plate, and what stands between a face that
// moved and others. One that moves alone does not, nor what stood on a face that has moved past it. Those that go on
// into others would be folded back on them.
bool MayTurn(const Shape& shape, const Blends& blends, const std::set<int>& faces) {
  const Around& around = shape.Neighbours();
  const auto isFolded = [&](int face, const Net::Fin& fin) {
    const int other = around.sides[fin.edge].Other(face);
    return other >= 0 && !faces.contains(other) && IsSmooth(shape.before, around, fin.edge);
  };
  const auto movesAlone = [&](int face) {
    return std::ranges::none_of(shape.FacesBeside(face, nullptr), [&](int other) {
      return shape.motions[other] && !blends.Has(other) && SameMotion(*shape.motions[face], *shape.motions[other]);
    });
  };
  const auto stoodOn = [&](int face, int base) {
    return shape.IsChanged(base) && !blends.Has(base) && shape.FillHole({face}, base);
  };
  return std::ranges::all_of(faces, [&](int face) {
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      if (std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) { return isFolded(face, fin); })) return false;
    if (shape.motions[face]) return !movesAlone(face);
    for (std::size_t base = 0; base < shape.before.faces.size(); ++base)
      if (stoodOn(face, static_cast<int>(base))) return false;
    return true;
  });
}

// Whether one part of a round wall has turned inside out while another one has not: what a hole has left across of it
// would stand up in that as a boss.
bool TurnsInPart(const Shape& shape, const Net& cut, const std::set<int>& turned) {
  const auto isLeft = [&](int face) {
    return std::ranges::count(cut.faces, shape.before.faces[face].tag, &Net::Face::tag) > 0;
  };
  return std::ranges::any_of(turned, [&](int face) {
    for (int other = 0; other < static_cast<int>(shape.before.faces.size()); ++other)
      if (!turned.contains(other) && shape.AreHalves(face, other) && isLeft(other)) return true;
    return false;
  });
}

// Whether what went round a surface still does, and nothing else. Where two holes that cross come to do so all round,
// one edge becomes two.
bool WindsAsBefore(const Net& before, const Net& placed) {
  for (std::size_t i = 0; i < before.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (As<Plane>(before.faces[i].surface) || IsGone(placed.faces[i])) continue;
    const Patch was = PatchOf(before, face), is = PatchOf(placed, face);
    for (std::size_t k = 0; k < was.loops.size(); ++k)
      if (SweepOf(was, was.loops[k]).Winds() != SweepOf(is, is.loops[k]).Winds()) return false;
  }
  return true;
}

// Whether a face that changed has come to hold edges of others, as a side that is level with a rim does, or one at
// which a fillet ends.
bool HasComeToEdges(const Shape& shape) {
  std::vector<int> changed;
  for (int face = 0; face < static_cast<int>(shape.before.faces.size()); ++face)
    if (shape.IsChanged(face) && As<Plane>(shape.wished.faces[face].surface)) changed.push_back(face);
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    const auto [left, right] = shape.Sides()[i];
    if (left < 0 || right < 0 || shape.IsChanged(left) || shape.IsChanged(right)) continue;
    const Net::Edge& edge = shape.before.edges[i];
    const Interval within = IntervalOf(edge);
    const auto holds = [&](const Net::Face& face) {
      return std::abs(face.surface->Height(edge.curve->Point(within.low))) < kLinear &&
             LiesOn(*edge.curve, within, *face.surface);
    };
    if (std::ranges::any_of(changed, [&](int face) { return holds(shape.wished.faces[face]); })) return true;
  }
  return false;
}

// Whether a changed face has material behind it that is not its own. That is more than touching, and shows without a
// cut.
bool HasRunIntoOthers(const Shape& shape, const Net& placed) {
  constexpr double kBehind = 1e-3;  // of the size of a face
  const Net packed = Packed(placed);
  const Depths depths(packed);
  int face = 0;
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    if (IsGone(placed.faces[i])) continue;
    const int own = face++;
    const std::optional<Vec3> p = shape.IsChanged(i) ? InteriorPoint(PatchOf(packed, own)) : std::nullopt;
    if (p && depths.At(*p - kBehind * depths.BoxOfFace(own).Diagonal() * depths.NormalOf(own, *p)) > 1) return true;
  }
  return false;
}

// Whether all that has happened is that faces became one with others: nothing ran into anything, nor hangs over.
bool OnlyTouches(const Shape& shape, const Net& placed, const Net& cut) {
  constexpr double kSameVolume = 1e-9;
  const double volume = VolumeOf(cut);
  if (std::abs(VolumeOf(Packed(placed)) - volume) > kSameVolume * std::abs(volume)) return false;
  const std::set<int> gone = shape.GoneFrom(cut);
  const auto isLeftInOther = [&](int face) {
    if (IsGone(placed.faces[face])) return true;  // there was nothing left of it to touch
    for (int other = 0; other < static_cast<int>(shape.before.faces.size()); ++other)
      if (!gone.contains(other) && shape.IsOneSurface(face, other)) return true;
    return false;
  };
  return std::ranges::all_of(gone, isLeftInOther) &&
         std::ranges::all_of(cut.faces, [](const Net::Face& face) { return face.tag || !face.from.empty(); });
}

// Whether a bore has got a piece of a round wall for its bottom, as where another one has left it.
bool HasBentBottom(const Net& cut) {
  const Around around(cut);
  const auto isBottom = [&](int face, int wall) {
    const Net::Face &bottom = cut.faces[face], &bore = cut.faces[wall];
    const bool isNew = bottom.tag == 0 && bottom.from.empty();
    return isNew && !As<Plane>(bottom.surface) && As<Cylinder>(bore.surface) && !bore.forward;
  };
  for (int edge = 0; edge < std::ssize(cut.edges); ++edge) {
    const auto [left, right] = around.sides[edge];
    if (left < 0 || right < 0 || (!isBottom(left, right) && !isBottom(right, left))) continue;
    if (!IsConvex(cut, around, edge)) return true;
  }
  return false;
}

}  // namespace

bool CutClashes(Case& change) {
  Shape& shape = change.shape;
  const bool isWanted = change.task.options.repairsDistantClashes;
  if (!shape.ReadSolid() || (!isWanted && !HasComeToEdges(shape))) return false;
  // What has turned inside out takes material away, unless it only follows a side on which it hangs.
  const bool mayTurn = !HangsOnRims(shape.before, shape.motions);
  const auto isPlaced = [&](Net& net, const Motions& motions) {
    Placement placement(shape.before, net, motions, change.task.guide);
    if (placement.Run()) return true;
    if (!placement.turnedEdges.empty() && !mayTurn) return false;
    // What comes level with a rim leaves no edge between them, and no face where that was all there was between.
    return Collapse(placement, net, true) ||
           (placement.lostEdges.empty() && placement.missedVertices.empty() && placement.shrunkEdges.empty());
  };
  Net placed = shape.wished;
  if (!isPlaced(placed, shape.motions)) return false;
  Net aligned = shape.wished;
  Motions motions = shape.motions;
  if (AlignPlanes(shape, placed, aligned, motions)) {
    placed = aligned;
    if (!isPlaced(placed, motions)) return false;
  }
  if (!WindsAsBefore(shape.before, placed) || (!isWanted && HasRunIntoOthers(shape, placed))) return false;
  Net cut = Packed(placed);
  const auto mayBeOne = [&](int face, int other) { return change.task.MayBeOne(face, other); };
  if (!Untangle(cut, shape.WayTo(placed), mayBeOne)) return false;
  if (HasBentBottom(cut)) return false;
  const std::set<int> turned = FindTurned(shape, cut);
  if (!MayTurn(shape, change.task.blends, turned) || TurnsInPart(shape, cut, turned)) return false;
  const bool mayCut = isWanted ? change.clashes.MayCut() : OnlyTouches(shape, placed, cut);
  return mayCut && change.builder.Finish(std::move(cut), {.isCut = true});
}

}  // namespace toolkit
