// Faces that have run into others are cut where they meet, if that is wanted. All of the solid takes part. A boss that
// has left its plate becomes a piece of its own. What only touches is no clash, as a boss that is level with the rim.
// What a wall had ended, as a spoke that stands out over its rim, ends there where that wall would go on.
#include <map>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/passing/StandingBeside.h"
#include "toolkit/change/placing/Collapse.h"
#include "toolkit/change/reading/Depths.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/ways/Foreseen.h"
#include "toolkit/change/ways/Ways.h"
#include "toolkit/change/wishes/Parting.h"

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

// Whether a face has gone on past the end of one before which it stands.
bool HasPassedEnds(const Shape& shape) {
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face) && !FindFeetBeside(shape, face).empty()) return true;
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

// Places all along an edge.
std::vector<Vec3> PlacesAlong(const Arc& arc) {
  std::vector<Vec3> places;
  for (int i = 0; i < 8; ++i) places.push_back(arc.curve->Point(arc.within.At(i / 8.0)));
  return places;
}

// Whether some of what is to go had stood where the body still is: it lay beside the way. What only touches the face
// that has passed it lies on the border.
bool LayBeside(const Shape& shape, const Passings& passings, const std::set<int>& going, const Net& body) {
  std::map<int, std::vector<int>> levels;  // by what something had stood on: what lies on its surface now
  const auto levelsOf = [&](int base) -> const std::vector<int>& {
    const auto [known, isNew] = levels.try_emplace(base);
    for (int face = 0; isNew && face < std::ssize(body.faces); ++face)
      if (FacingOf(shape.before.faces[base], body.faces[face]) == Facing::Same) known->second.push_back(face);
    return known->second;
  };
  std::map<int, Box> rooms;
  const auto holds = [&](int face, const Vec3& p) {
    const auto [room, isNew] = rooms.try_emplace(face);
    if (isNew) room->second = BoxOf(PatchOf(body, face)).Grown(kLinear);
    return room->second.Contains(p) && Contains(body, face, p);
  };
  const auto stoodThere = [&](int by, int face, const Net::Fin& fin) {
    const int base = shape.Sides()[fin.edge].Other(face);
    if (base < 0 || going.contains(base) || shape.IsChanged(base)) return false;
    return std::ranges::any_of(PlacesAlong(ArcOf(shape.before, fin)), [&](const Vec3& p) {
      return SideOf(shape.wished.faces[by], p) != 0 &&
             std::ranges::any_of(levelsOf(base), [&](int there) { return holds(there, p); });
    });
  };
  for (const auto& [by, passing] : passings.by)
    for (const int face : passing.all)
      for (const Net::Fin& fin : FinsRound(shape.before.faces[face]))
        if (going.contains(face) && stoodThere(by, face, fin)) return true;
  return false;
}

// Holes and pockets that a side has left behind are no clash: they go first, and then it comes level with what stands
// there. What only lies behind a side that grows stays, and so does what lies beside its way.
bool TouchWithoutPassed(Case& change) {
  const Shape& shape = change.shape;
  const auto hasSunk = [&](const auto& own) {
    const std::optional<Vec3> from = InteriorPoint(PatchOf(shape.before, own.first));
    return from && SideOf(shape.wished.faces[own.first], *from) > 0;
  };
  if (!std::ranges::all_of(change.passings.by, hasSunk) || !HasComeToEdges(shape) || change.clashes.IsForbidden() ||
      !change.clashes.MayTakeOut({}))
    return false;
  std::set<int> passed;
  for (const auto& [by, passing] : change.passings.by) {
    const auto isLevel = [&, &is = shape.wished.faces[by]](int face) {
      return FacingOf(is, shape.before.faces[face]) != Facing::No;
    };
    for (const std::set<int>& part : shape.PartsOf(passing.all))
      if (!std::ranges::all_of(part, isLevel)) passed.insert(part.begin(), part.end());
  }
  if (passed.empty()) return false;
  const std::vector<int> tags = shape.Tags(passed);
  const std::optional<Net> body = ForeseeWithout({tags.begin(), tags.end()}, shape.before, change.task.options);
  // The same may be asked there: it ends, as there are fewer faces each time.
  if (!body || body->faces.size() >= shape.before.faces.size()) return false;
  std::optional<Made> changed = ForeseeChange(change, *body);
  return changed && !LayBeside(shape, change.passings, passed, changed->body) &&
         change.builder.Finish(std::move(*changed), {.taken = {.faces = passed}});
}

}  // namespace

bool CutClashes(Case& change) {
  Shape& shape = change.shape;
  const bool isWanted = change.task.options.repairsDistantClashes;
  if (!shape.ReadSolid() || (!isWanted && !HasComeToEdges(shape) && !HasPassedEnds(shape))) return false;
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
  if (!isWanted && HasRunIntoOthers(shape, placed)) return false;
  if (!isWanted) return change.builder.Cut(placed) || TouchWithoutPassed(change);
  return change.clashes.MayCut() && (DrillAnew(change) || change.builder.Cut(placed) || TouchWithoutPassed(change));
}

}  // namespace toolkit
