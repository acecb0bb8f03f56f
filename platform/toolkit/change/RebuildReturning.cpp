// What stood out over a side and comes to lie within it again: holes that it had cut open, and bosses.
#include <algorithm>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Contents.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Parting.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/Untangling.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

// The closed curve in which the faces beside an edge meet now, in the sense of the edge. None where they leave each
// other, or meet beyond what ends the round face.
std::optional<Net::Edge> RingFor(const Shape& shape, int index, const Around& around) {
  const auto [left, right] = around.sides[index];
  Net::Edge ring = shape.before.edges[index];
  if (left < 0 || right < 0 || !ring.curve) return std::nullopt;
  const auto isAsItWas = [&](int face) { return !shape.IsChanged(face); };
  if (ring.start < 0 && isAsItWas(left) && isAsItWas(right)) return ring;

  const double middle = IntervalOf(ring).Middle();
  const Vec3 old = ring.curve->Point(middle), along = (ring.forward ? 1 : -1) * ring.curve->Tangent(middle);
  Vec3 place = old, way = along;
  for (const int face : {left, right})
    if (shape.motions[face] && !isAsItWas(face))
      place = shape.motions[face]->Point(old), way = shape.motions[face]->Direction(along);
  double least = kEndless;
  for (const MeetingPiece& piece :
       IntersectSurfaces(shape.wished.faces[left].surface, shape.wished.faces[right].surface).pieces) {
    const auto& [low, high] = piece.interval;
    if (!piece.curve || !SamePoint(piece.curve->Point(low), piece.curve->Point(high))) continue;
    const double distance = Distance(place, piece.curve->Point(piece.curve->Nearest(place)));
    if (distance >= least) continue;
    least = distance;
    ring.curve = piece.curve, ring.t0 = low, ring.t1 = high;
  }
  if (least == kEndless) return std::nullopt;

  const double t = ring.curve->Nearest(place);
  const Vec3 p = ring.curve->Point(t);
  // At the ends of the edge, and where a round face ends all round.
  std::vector<int> ends;
  for (const int vertex : {ring.start, ring.end})
    if (vertex >= 0) ends.insert(ends.end(), around.faces[vertex].begin(), around.faces[vertex].end());
  for (const int face : {left, right})
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      if (loop.fins.size() == 1 && !As<Plane>(shape.wished.faces[face].surface))
        ends.push_back(around.sides[loop.fins[0].edge].Other(face));
  for (const int end : ends) {
    if (end < 0 || end == left || end == right || !As<Plane>(shape.wished.faces[end].surface)) continue;
    if (HeightOver(shape.before.faces[end], old) * HeightOver(shape.wished.faces[end], p) < 0) return std::nullopt;
  }
  const auto sense = [&](const Net& net, const Vec3& at, const Vec3& direction) {
    return Dot(Cross(OutwardAt(net.faces[left], at), OutwardAt(net.faces[right], at)), direction);
  };
  const Vec3 next = ring.curve->Tangent(t);
  // The normals of faces that go on into each other tell nothing.
  ring.forward = IsSmooth(shape.before, around, index)
                     ? Dot(way, next) > 0
                     : sense(shape.before, old, along) * sense(shape.wished, p, next) > 0;
  ring.start = ring.end = -1;
  return ring;
}

// A round face has two ends. What it passes on its way between them, or would meet beyond, shows when the faces are
// cut.
void DropRingsBetweenEnds(Net& net, const Around& around, const std::set<int>& opened, const std::vector<int>& rings) {
  const auto loopOf = [&](int face, int ring) {
    return std::ranges::find_if(net.faces[face].loops,
                                [&](const Net::Loop& loop) { return !loop.fins.empty() && loop.fins[0].edge == ring; });
  };
  std::set<int> beside;
  for (const int ring : rings) beside.insert({around.sides[ring].left, around.sides[ring].right});
  for (const int face : beside) {
    std::vector<Net::Loop>& loops = net.faces[face].loops;
    const Patch patch = PatchOf(net, face);
    auto ends = std::ranges::count_if(
        patch.loops, [&](const std::vector<Arc>& loop) { return !loop.empty() && SweepOf(patch, loop).Winds(); });
    std::vector<int> needless, beyond;  // those beyond the others only where there are still too many
    for (const int ring : rings) {
      const auto loop = loopOf(face, ring);
      if (loop == loops.end() || opened.contains(around.sides[ring].Other(face)) == opened.contains(face)) continue;
      Patch without = patch;
      without.loops.erase(without.loops.begin() + (loop - loops.begin()));
      const Vec3 p = net.edges[ring].curve->Point(net.edges[ring].t0);
      (HoldingOf(without, p).place == Holding::In ? needless : beyond).push_back(ring);
    }
    needless.insert(needless.end(), beyond.begin(), beyond.end());
    for (auto ring = needless.begin(); ring != needless.end() && ends > 2; ++ring, --ends)
      for (const int side : {face, around.sides[*ring].Other(face)}) net.faces[side].loops.erase(loopOf(side, *ring));
  }
}

bool HasSeveralAreas(const Net& net, int face) {
  return std::ranges::count_if(SweepsOf(PatchOf(net, face)), &Sweep::IsOuter) > 1;
}

// Puts the faces of such holes back into a body that has closed without them.
bool AddRounds(const Shape& shape, Net& closed, const std::set<int>& opened) {
  for (const int face : opened) {
    Net::Face& round = closed.faces[face];
    round = shape.wished.faces[face];
    std::erase_if(round.loops, [](const Net::Loop& loop) { return loop.vertex < 0; });  // the tip of a cone stays
    PlaceTip(closed, face);
  }
  const Around& around = shape.Neighbours();
  const auto isPiece = [&](int face) {
    return !opened.contains(face) &&
           std::ranges::any_of(opened, [&](int other) { return shape.IsOneSurface(face, other); });
  };
  std::vector<int> rings;
  for (std::size_t i = 0; i < around.sides.size(); ++i) {
    const auto [left, right] = around.sides[i];
    const int index = static_cast<int>(i);
    if ((!opened.contains(left) && !opened.contains(right)) || left < 0 || right < 0) continue;
    if (isPiece(left) || isPiece(right)) continue;
    const std::optional<Net::Edge> ring = RingFor(shape, index, around);
    if (!ring) continue;
    if (IsGone(closed.faces[left]) || IsGone(closed.faces[right])) return false;
    // Several pieces of one rim become one ring.
    const Vec3 p = ring->curve->Point(ring->t0);
    const auto isSame = [&](int known) {
      const Curve& curve = *closed.edges[known].curve;
      const auto& sides = around.sides[known];
      return sides.left == left && sides.right == right && SamePoint(p, curve.Point(curve.Nearest(p)));
    };
    if (std::ranges::any_of(rings, isSame)) continue;
    rings.push_back(index);
    closed.edges[i] = *ring;
    closed.faces[left].loops.push_back({.fins = {{index, true}}});
    closed.faces[right].loops.push_back({.fins = {{index, false}}});
  }
  DropRingsBetweenEnds(closed, around, opened, rings);
  // What was one level top of two bosses is one for each.
  std::set<int> tops;
  for (const int ring : rings)
    for (const int face : {around.sides[ring].left, around.sides[ring].right})
      if (As<Plane>(closed.faces[face].surface) && HasSeveralAreas(closed, face)) tops.insert(face);
  for (const int face : tops) PartLoops(closed, face);
  return !rings.empty();
}

// Where what moved has met a side that stays, from vertices on that have no place any more. False when no fillet ended
// there.
bool AddEnds(const Shape& shape, const Blends& blends, std::set<int> open, std::set<int>& edges) {
  const Around& around = shape.Neighbours();
  const auto hasMoved = [&](int face) { return blends.Has(face) || shape.motions[face]; };
  const auto isEnd = [&](int edge) {
    const auto [left, right] = around.sides[edge];
    if (left < 0 || right < 0 || hasMoved(left) == hasMoved(right)) return false;
    return IsConvex(shape.before, around, edge) && !IsSmooth(shape.before, around, edge);
  };
  bool isAnyFillet = false;
  for (std::size_t count = 0; count != open.size();) {
    count = open.size();
    for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
      const Net::Edge& edge = shape.before.edges[i];
      const int index = static_cast<int>(i);
      if (edge.start < 0 || (!open.contains(edge.start) && !open.contains(edge.end)) || !isEnd(index)) continue;
      edges.insert(index);
      open.insert({edge.start, edge.end});
      isAnyFillet = isAnyFillet || blends.Has(around.sides[i].left) || blends.Has(around.sides[i].right);
    }
  }
  return isAnyFillet;
}

// Whether the faces on which a blend rested still meet, and as they did: what filled the foot of a boss does not round
// the mouth of the pocket that it has become.
bool HasPlace(const Net& net, const Around& around, const BlendRecipe& recipe) {
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const auto [left, right] = around.sides[i];
    if (!recipe.LiesBetween(net, left, right)) continue;
    if (IsConvex(net, around, static_cast<int>(i)) != recipe.isFilled) return true;
  }
  return false;
}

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
void FindUnders(Shape& shape, const Net& net, const Around& around, BlendRecipe& recipe) {
  for (int& under : recipe.unders) {
    const int old = IsIn(net, under) ? -1 : shape.Read(under);
    for (std::size_t i = 0; i < net.faces.size() && old >= 0; ++i) {
      if (FacingOf(net.faces[i], shape.wished.faces[old]) != Facing::Same) continue;
      const int given = std::exchange(under, net.faces[i].tag);
      if (HasPlace(net, around, recipe)) break;
      under = given;
    }
  }
  for (std::size_t i = 0; i < recipe.unders.size() && recipe.unders.size() == 2; ++i) {
    int &wall = recipe.unders[i], end = recipe.unders[1 - i];
    if (IsIn(net, wall) || !IsIn(net, end) || !IsRoundEnd(shape, shape.Read(end), shape.Read(wall))) continue;
    if (const int now = OnlyNeighbourOf(net, end)) wall = now;
  }
}

// Where a round face ends at planes, of which any has moved, or it has left them. They may still meet it, though they
// would meet each other before that: the corner that it had cut off is whole again.
std::set<int> CornersOfCutSides(const Shape& shape) {
  std::map<int, std::set<int>> corners;  // by round face
  std::set<int> moved;
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    const auto [left, right] = shape.Sides()[i];
    const Net::Edge& edge = shape.before.edges[i];
    if (left < 0 || right < 0 || edge.start < 0 || edge.curve->Class() != BX_CLASS_line) continue;
    const bool isPlane = As<Plane>(shape.before.faces[left].surface);
    if (isPlane == bool(As<Plane>(shape.before.faces[right].surface))) continue;
    if (IsSmooth(shape.before, shape.Neighbours(), static_cast<int>(i))) continue;  // a fillet cuts nothing off
    const int round = isPlane ? right : left;
    corners[round].insert({edge.start, edge.end});
    if (shape.IsChanged(left) != shape.IsChanged(right)) moved.insert(round);
  }
  std::set<int> all;
  for (const int round : moved) all.merge(corners[round]);
  return all;
}

}  // namespace

bool Rebuild::TryWithRounds(Net net, const Attempt& attempt) {
  return AddRounds(shape_, net, attempt.opened) &&
         (Accept(net, attempt) || TryWay([&] { return CutTouching(net, attempt); }));
}

// Where such a hole touches a side they share a vertex, which only cutting them finds. All of the solid takes part.
bool Rebuild::CutTouching(const Net& closed, const Attempt& attempt) {
  const Body& body = TheModel().Get<Body>(shape_.before.body);
  const std::vector<int> faces = TagsOf(TheModel(), kFaces, body);
  if (!std::exchange(attempt.mayCut, false) || body.type != BX::BodyType::Solid) return false;
  Box way;
  for (const int face : attempt.opened) way.Add(BoxOf(PatchOf(closed, face)));
  Net cut = Packed(closed);
  std::set<int> rest(faces.begin(), faces.end());
  for (const Net::Face& face : shape_.before.faces) rest.erase(face.tag);
  for (const Net::Face& face : cut.faces)
    if (!face.whole) rest.insert(face.tag);
  ExtendShape(cut, std::vector<int>(rest.begin(), rest.end()));
  const auto isLeft = [&](int face) {
    return std::ranges::any_of(cut.faces, [&](const Net::Face& f) { return f.tag == shape_.before.faces[face].tag; });
  };
  if (!Untangle(cut, way) || !std::ranges::all_of(attempt.opened, isLeft)) return false;
  const auto hasMoved = [&](int face) { return shape_.IsChanged(face); };
  return std::ranges::all_of(TurnedIn(cut), hasMoved) && Accept(std::move(cut), {.waived = kCut});
}

// A hole that does not meet the side any more closes all round, and so does the side.
bool Rebuild::CloseRounds(const Placement& faults) {
  std::set<int> ends(faults.missedVertices.begin(), faults.missedVertices.end());
  for (const int edge : faults.lostEdges) ends.insert({shape_.before.edges[edge].start, shape_.before.edges[edge].end});
  if (ends.empty() && faults.EdgesAmiss().empty()) ends = CornersOfCutSides(shape_);
  const auto isOpen = [&](int edge) {
    return ends.contains(shape_.before.edges[edge].start) && ends.contains(shape_.before.edges[edge].end);
  };
  const auto isBoundByOpen = [&](int face) {
    const auto isOpenLoop = [&](const Net::Loop& loop) {
      return !loop.fins.empty() && std::ranges::all_of(loop.fins, [&](const auto& fin) { return isOpen(fin.edge); });
    };
    return std::ranges::any_of(shape_.before.faces[face].loops, isOpenLoop);
  };
  std::set<int> beside;
  for (const Around around(shape_.before); const int vertex : ends)
    if (vertex >= 0) beside.insert(around.faces[vertex].begin(), around.faces[vertex].end());
  const auto isRound = [&](int face) { return !As<Plane>(shape_.before.faces[face].surface) && isBoundByOpen(face); };
  if (std::ranges::none_of(beside, isRound)) return false;
  for (const int face : beside) shape_.Read(shape_.before.faces[face].tag);

  const Around around(shape_.before);
  std::map<int, bool> closes;  // by open edge
  const auto doesClose = [&](int edge) {
    const auto [known, isNew] = closes.try_emplace(edge);
    if (isNew) known->second = RingFor(shape_, edge, around).has_value();
    return known->second;
  };
  // Faces that have left others there, with those that they go on to. Fillets only left their place.
  const auto hasLeft = [&](int face, const std::set<int>& except = {}) {
    int left = 0;
    for (const Net::Loop& loop : shape_.before.faces[face].loops)
      for (const auto& [edge, forward] : loop.fins) {
        const int beyond = around.sides[edge].Other(face);
        if (beyond < 0 || !isOpen(edge) || doesClose(edge)) continue;
        if (IsSmooth(shape_.before, around, edge)) return false;
        left += !except.contains(beyond);
      }
    return left > 0 && isBoundByOpen(face);
  };
  std::vector<std::set<int>> holes;
  std::set<int> all;
  for (const int first : beside) {
    if (!isRound(first) || all.contains(first) || !hasLeft(first)) continue;
    const auto belongs = [&](int edge, int face) {
      return edge < 0 || (isOpen(edge) && doesClose(edge) && hasLeft(face));
    };
    holes.push_back(ConnectedFaces(shape_.before, around.sides, {first}, belongs));
    // What bounds nothing else goes along, as the top of a boss, also if the hole that the boss has left had cut it.
    std::set<int> bounded = holes.back();
    for (const int face : holes.back())
      for (const Net::Loop& loop : shape_.before.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          if (isOpen(fin.edge) && !doesClose(fin.edge)) bounded.insert(around.sides[fin.edge].Other(face));
    for (const int face : shape_.FacesRound(holes.back())) {
      const bool isWhole = shape_.before.faces[face].whole;
      if (isWhole && std::ranges::includes(bounded, shape_.FacesRound({face})) && !hasLeft(face))
        holes.back().insert(face);
    }
    all.insert(holes.back().begin(), holes.back().end());
  }
  return std::ranges::any_of(holes, [&](const std::set<int>& hole) {
    Attempt attempt{.taken = {hole}, .waived = Names | Material, .mayCut = true};
    // What a corner had cut into several pieces is one again, and of an underside nothing is left.
    for (const int face : hole)
      if (std::ranges::none_of(attempt.opened, [&](int other) { return shape_.IsOneSurface(face, other); }))
        attempt.opened.insert(face);
    for (const int face : shape_.FacesRound(hole))
      if (As<Plane>(shape_.before.faces[face].surface) && beside.contains(face) && hasLeft(face, hole))
        attempt.taken.faces.insert(face);
    return Close(attempt);
  });
}

// A hole that had come out beside a boss ends under that all round: the top has lost it, and the underside the boss.
bool Rebuild::CloseBeneath(const std::set<int>& undersides) {
  Attempt attempt{.waived = Names | Material};
  const Around around(shape_.before);
  for (const int underside : undersides) {
    const Net::Face& f = shape_.before.faces[underside];
    for (const Net::Fin& own : f.loops[0].fins) {
      const int corner = StartOf(shape_.before, own);
      if (corner < 0) return false;
      attempt.taken.vertices.insert(corner);
      for (const int edge : around.edges[corner]) {
        const auto [left, right] = around.sides[edge];
        if (left < 0 || right < 0) continue;
        const auto isLevel = [&](int face) { return Coincident(*shape_.before.faces[face].surface, *f.surface); };
        if ((isLevel(left) == Facing::No) == (isLevel(right) == Facing::No)) return false;
        const int level = isLevel(left) == Facing::No ? right : left, wall = around.sides[edge].Other(level);
        const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape_.before, wall));
        if (!inside) return false;
        const bool isBelow = HeightOver(f, *inside) > 0;
        if (isBelow != (level == underside)) attempt.taken.edges.insert(edge);
      }
    }
  }
  return Close(attempt);
}

// The underside of a boss that stood out over a side lies in the plane of the face on which the boss stands. Once the
// side is beyond the boss nothing is left of it, nor of the ends that fillets had at the side.
bool Rebuild::CloseUndersides(const Placement& faults) {
  std::set<int> ends(faults.missedVertices.begin(), faults.missedVertices.end());
  for (const int edge : faults.EdgesAmiss())
    ends.insert({shape_.before.edges[edge].start, shape_.before.edges[edge].end});
  const auto isUnderside = [&](int face) {
    const Net::Face& f = shape_.before.faces[face];
    if (!As<Plane>(f.surface) || f.surface != shape_.wished.faces[face].surface || f.loops.size() != 1) return false;
    const auto isTop = [&](const Net::Face& top) { return FacingOf(f, top) == Facing::Opposed; };
    const auto isOpen = [&](const Net::Fin& fin) { return ends.contains(StartOf(shape_.before, fin)); };
    return std::ranges::all_of(f.loops[0].fins, isOpen) && std::ranges::any_of(shape_.before.faces, isTop);
  };
  Attempt attempt{.waived = Names | Material};
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (isUnderside(static_cast<int>(i))) attempt.taken.faces.insert(static_cast<int>(i));
  if (!attempt.taken.faces.empty()) {
    shape_.ReadAround(faults.EdgesAmiss());
    if (Close(attempt) || CloseBeneath(attempt.taken.faces)) return true;
  }
  if (!options_.repairsDistantClashes || !AddEnds(shape_, blends_, ends, attempt.taken.edges)) return false;
  attempt.TakePlaceless(shape_, faults);
  return Close(attempt);
}

// The same change of the body without some of its fillets. Chamfers follow there as they would here.
std::optional<Net> Rebuild::ChangeSharp(Net sharp) {
  Motions motions(sharp.faces.size());
  std::vector<int> places(sharp.faces.size());  // in the shape, by face; what was not read there has not changed
  for (std::size_t i = 0; i < sharp.faces.size(); ++i) {
    places[i] = shape_.Find(sharp.faces[i].tag);
    if (places[i] >= 0 && !blends_.Has(places[i])) motions[i] = shape_.motions[places[i]];
  }
  PartFromRims(sharp, motions);
  Rebuild change(sharp, options_);
  for (std::size_t i = 0; i < places.size(); ++i) {
    const int face = static_cast<int>(i), old = places[i];
    if (old < 0) continue;
    if (blends_.Has(old)) {
      change.SetBlend(face, blends_.WishOf(old));
    } else if (shape_.IsChanged(old)) {
      change.SetSurface(face, shape_.wished.faces[old].surface, shape_.wished.faces[old].forward);
      if (motions[i]) change.SetMotion(face, *motions[i]);
    }
  }
  return change.Foresee();
}

// A boss whose fillets had ended at a side comes back without them, and they go round it again. So do those of an end
// that has passed a groove. One that finds no place is lost only if that is wanted, or with a face on which it rested.
bool Rebuild::ReturnSharp(const std::set<int>& passed, Losing losing) {
  if (losing == Losing::None && !MayGoOver(shape_, blends_.Recipes(), passed)) return false;
  if (blends_.AreResized() || blends_.HoldDistances() || !shape_.IsSolid()) return false;
  std::vector<int> fillets;
  BlendFinder finder(kLinear);
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (blends_.Has(face) || (passed.contains(face) && finder.Find(shape_.before.faces[i].tag)))
      fillets.push_back(face);
  }
  std::vector<BlendRecipe> recipes = RecipesOf(shape_.before, fillets);
  std::set<int> taken;  // tags
  for (const BlendRecipe& recipe : recipes) taken.insert(recipe.tag);
  // What else the change has come to is none of their business.
  std::vector<int> moved(taken.begin(), taken.end());
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (shape_.IsChanged(i)) moved.push_back(shape_.before.faces[i].tag);
  Net own = given_;
  ExtendShape(own, moved);
  const std::optional<Net> sharp = recipes.empty() ? std::nullopt : Without(taken, std::move(own));
  std::optional<Net> there = sharp ? ChangeSharp(*sharp) : std::nullopt;
  if (!there) return false;

  const auto hasTurned = [&](int under) {
    const auto face = std::ranges::find(there->faces, under, &Net::Face::tag);
    return face != there->faces.end() && face->forward != shape_.wished.faces[shape_.Read(under)].forward;
  };
  const auto mayGo = [&](const BlendRecipe& recipe) {
    const bool isOwn = blends_.Has(shape_.Read(recipe.tag));
    if (losing == Losing::Own) return isOwn;
    const auto isGone = [&](int under) { return !IsIn(*there, under); };
    return losing == Losing::Any || (!isOwn && std::ranges::any_of(recipe.unders, isGone));
  };
  bool isAnyLost = false;
  // The smaller ones run round the larger ones.
  for (std::vector<BlendRecipe>& group : LargestFirst(std::move(recipes))) {
    const Around around(*there);
    const auto isLost = [&](const BlendRecipe& recipe) {
      return !recipe.unders.empty() && !HasPlace(*there, around, recipe);
    };
    for (BlendRecipe& recipe : group) {
      // A fillet between faces that have turned their outside in does so, too.
      if (!recipe.unders.empty() && std::ranges::all_of(recipe.unders, hasTurned)) recipe.isFilled = !recipe.isFilled;
      FindUnders(shape_, *there, around, recipe);
      if (isLost(recipe) && !mayGo(recipe)) return false;
    }
    isAnyLost = std::erase_if(group, isLost) > 0 || isAnyLost;
    if (std::ranges::all_of(group, [](const BlendRecipe& recipe) { return recipe.unders.empty(); })) continue;
    if (!PutOn(*there, group)) return false;
  }
  if (!isAnyLost && losing == Losing::Own) return false;
  shape_.Read(FindGone(*there));  // their names are asked for
  return Accept(std::move(*there), {.waived = kCut});
}

}  // namespace toolkit
