// Planes that rise over what stands before them.
#include <algorithm>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/building/Rooms.h"
#include "toolkit/change/passing/RoomBounds.h"
#include "toolkit/change/passing/StandingBeside.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// What ends the body behind a plane, beyond the foot of something that stands before it. None where that only stands in
// its middle.
std::optional<Bound> EndBehind(const Shape& shape, int face, const Net::Fin& fin, const std::vector<Bound>& grounds) {
  const Net::Face& own = shape.before.faces[face];
  const Arc arc = ArcOf(shape.before, fin);
  const Vec3 foot = arc.curve->Point(arc.within.Middle());
  const Vec3 way = -OutwardAt(shape.before.faces[shape.Sides()[fin.edge].Other(face)], foot);
  const Line line(foot + kBeside * (way - OutwardAt(own, foot)), way);
  std::optional<Bound> nearest;
  double least = kEndless;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const Patch patch = PatchOf(shape.before, static_cast<int>(i));
    for (const CurveHit& hit : IntersectCurve(line, {0, least}, *patch.surface)) {
      if (hit.t >= least || !HoldingOf(patch, hit.point)) continue;
      least = hit.t;
      nearest = Bound{hit.point, patch.NormalAt(hit.point), shape.before.faces[i].tag};
    }
  }
  const auto isBefore = [&](const Bound& ground) { return nearest && ground.HeightOf(nearest->place) > kLinear; };
  const auto isCrossed = [&](const Net::Fin& other) {
    const Arc rim = ArcOf(shape.before, other);
    return other.edge != fin.edge && !IntersectCurves(Line(foot, way), {0, least}, *rim.curve, rim.within).empty();
  };
  return std::ranges::any_of(grounds, isBefore) || std::ranges::any_of(FinsRound(own), isCrossed) ? std::nullopt
                                                                                                  : nearest;
}

// What bounds a plane at an edge.
struct Side {
  Net::Fin fin;
  std::optional<Bound> bound;  // none at what only stands before it
  bool mayHide = false;        // its body may go on behind what stands there
};

// Where two ends of its body meet, as both go on: in a corner, or halfway where one is the other. None where they lead
// elsewhere, or into the open.
std::optional<Vec3> MeetingOf(const Shape& shape, int face, const Side& last, const Side& next) {
  const Arc before = ArcOf(shape.before, last.fin), after = ArcOf(shape.before, next.fin);
  const Vec3 from = before.End(), to = after.Start(), up = OutwardAt(shape.before.faces[face], from);
  const Bound &end = *last.bound, &other = *next.bound;
  const std::optional<Vec3> p =
      AreSame(end, other) ? std::optional(0.5 * (from + to)) : CornerOf(end, other, {from, up});
  if (!p || Dot(*p - from, from - before.Start()) < 0 || Dot(to - *p, after.End() - to) < 0) return std::nullopt;
  const Vec3 inside = *p - kBeside * (end.outwards + other.outwards + up);
  return IsInMaterial(TheModel(), shape.before.body, inside) ? p : std::nullopt;
}

// Takes out of a loop what hides ends that meet behind it, as a pillar that stands partly beside the plane. Answers
// where they do.
std::vector<Bound> LookBehind(const Shape& shape, int face, std::vector<Side>& loop) {
  std::vector<Bound> meetings;
  std::ranges::rotate(loop, std::ranges::find(loop, false, &Side::mayHide));
  for (std::size_t i = 0; i < loop.size(); ++i) {
    const auto first = loop.begin() + static_cast<std::ptrdiff_t>(i) + 1;
    const auto last = std::find_if(first, loop.end(), [](const Side& side) { return !side.mayHide; });
    const Side &end = loop[i], &other = last == loop.end() ? loop.front() : *last;
    const auto isEnd = [](const Side& side) { return side.bound && side.bound->before; };
    const std::optional<Vec3> meeting =
        first != last && isEnd(end) && isEnd(other) ? MeetingOf(shape, face, end, other) : std::nullopt;
    if (!meeting) continue;
    meetings.push_back({*meeting, end.bound->outwards});
    loop.erase(first, last);
  }
  return meetings;
}

// Whether a neighbour goes on past both ends of an edge: what stands before a plane there is what its body stands on,
// as the plate beneath a lug.
bool GoesOnPastEnds(const Shape& shape, int neighbour, const Net::Fin& fin) {
  const Arc arc = ArcOf(shape.before, fin);
  const Patch patch = PatchOf(shape.before, neighbour);
  const Vec3 beyond = kBeside * Unit(arc.End() - arc.Start());
  return HoldingOf(patch, arc.Start() - beyond) && HoldingOf(patch, arc.End() + beyond);
}

// The planes round a plane, loop by loop and in their order, as it would go on behind all that stands before it.
struct Outline {
  std::vector<std::vector<Bound>> loops;
  bool isOutrun = false;  // something of that stands out past an end
};
// It ends before some faces. None where others than planes bound it.
std::optional<Outline> OutlineOf(const Shape& shape, int face, const std::set<int>& ends) {
  const auto isBoundByPlane = [&](const Side& side) {
    return !side.bound || As<Plane>(shape.before.faces[shape.Sides()[side.fin.edge].Other(face)].surface);
  };
  std::vector<std::vector<Side>> sides;
  std::vector<Bound> grounds;
  for (const Net::Loop& loop : shape.before.faces[face].loops) {
    sides.emplace_back();
    for (const Net::Fin& fin : loop.fins) {
      const std::optional<Neighbour> beside = NeighbourOf(shape, face, fin);
      const int other = shape.Sides()[fin.edge].Other(face);
      if (!beside || shape.IsChanged(other)) return std::nullopt;
      Side& side = sides.back().emplace_back(fin);
      if (beside->isRidge) {
        side.bound = {beside->bound.place, beside->bound.outwards, shape.before.faces[other].tag};
      } else {
        side.mayHide = !ends.contains(other) && !GoesOnPastEnds(shape, other, fin);
        if (!side.mayHide || IsJoint(shape, face, fin))
          grounds.push_back(*(side.bound = {beside->bound.place, -beside->bound.outwards}));
      }
      if (!side.mayHide && !isBoundByPlane(side)) return std::nullopt;
    }
  }
  const auto isOutrunAt = [&](const Bound& end) {
    const Vec3 beyond = end.outwards + OutwardAt(shape.before.faces[face], end.place);
    return IsInMaterial(TheModel(), shape.before.body, end.place + 200 * kLinear * beyond);
  };
  Outline outline;
  const Patch patch = PatchOf(shape.before, face);
  for (std::size_t i = 0; i < sides.size(); ++i) {
    std::vector<Side>& loop = sides[i];
    if (std::ranges::none_of(loop, [](const Side& side) { return side.bound.has_value(); })) {
      if (SweepOf(patch, patch.loops[i]).IsHole()) continue;
      return std::nullopt;  // the ground of a pocket
    }
    if (std::ranges::any_of(LookBehind(shape, face, loop), isOutrunAt)) outline.isOutrun = true;
    std::vector<Bound> bounds;
    for (const Side& side : loop) {
      if (!isBoundByPlane(side)) return std::nullopt;
      const std::optional<Bound> next = side.bound ? side.bound : EndBehind(shape, face, side.fin, grounds);
      outline.isOutrun = outline.isOutrun || (!side.bound && next && isOutrunAt(*next));
      if (next && (bounds.empty() || !AreSame(bounds.back(), *next))) bounds.push_back(*next);
    }
    while (bounds.size() > 1 && AreSame(bounds.front(), bounds.back())) bounds.pop_back();
    if (!bounds.empty()) outline.loops.push_back(std::move(bounds));
  }
  return outline;
}

// What fills the room between two planes within such an outline. Its first face lies in the first plane, the next one
// in the other. None where the outline does not close.
std::optional<Net> FilledBetween(const Bound& floor, const Bound& top, const Outline& outline) {
  Net room;
  room.faces.resize(2);
  const auto addEdge = [&](int from, int to) {
    const Vec3 start = room.vertices[from].point, way = room.vertices[to].point - start;
    room.edges.push_back({.curve = MakeLine(start, Unit(way)), .t0 = 0, .t1 = Length(way), .start = from, .end = to});
    return static_cast<int>(room.edges.size()) - 1;
  };
  const auto setPlane = [&](Net::Face& face, const Bound& bound) {
    face.surface = MakePlane(Frame(bound.place, bound.outwards));
  };
  setPlane(room.faces[0], floor), setPlane(room.faces[1], top);
  for (const std::vector<Bound>& bounds : outline.loops) {
    const int count = static_cast<int>(bounds.size()), first = static_cast<int>(room.vertices.size());
    for (int i = 0; i < count; ++i)  // where each begins, below and above
      for (const Bound& level : {floor, top}) {
        const std::optional<Vec3> corner = CornerOf(bounds[(i + count - 1) % count], bounds[i], level);
        if (!corner) return std::nullopt;
        room.vertices.push_back({.point = *corner});
      }
    const auto cornerAt = [&](int i, int level) { return first + 2 * (i % count) + level; };
    const int edge = static_cast<int>(room.edges.size());
    for (int i = 0; i < count; ++i) {
      addEdge(cornerAt(i, 0), cornerAt(i + 1, 0)), addEdge(cornerAt(i, 1), cornerAt(i + 1, 1));
      addEdge(cornerAt(i, 0), cornerAt(i, 1));
    }
    Net::Loop below, above;
    for (int i = 0; i < count; ++i) {
      const int own = edge + 3 * i, next = edge + 3 * ((i + 1) % count);
      below.fins.insert(below.fins.begin(), {own, false}), above.fins.push_back({own + 1, true});
      Net::Face side{.loops = {{.fins = {{own, true}, {next + 2, true}, {own + 1, false}, {own + 2, false}}}}};
      setPlane(side, bounds[i]);
      if (bounds[i].before) side.from = {bounds[i].before};
      room.faces.push_back(std::move(side));
    }
    room.faces[0].loops.push_back(std::move(below)), room.faces[1].loops.push_back(std::move(above));
  }
  // Between sides that lean nothing may be left of an edge.
  const bool hasAllEdges = std::ranges::all_of(room.edges, [](const Net::Edge& edge) { return edge.curve != nullptr; });
  return outline.loops.empty() || !hasAllEdges || !CheckAll(room) ? std::nullopt : std::optional(std::move(room));
}

// The walls of what stands before some planes of one side, each block for itself: its faces meet in ridges.
std::set<int> BlocksBefore(const Shape& shape, const std::set<int>& planes) {
  const Net::Face& side = shape.before.faces[*planes.begin()];
  const auto standsBefore = [&](int face) {
    return std::ranges::none_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
      return SideOf(side, ArcOf(shape.before, fin).Start()) < 0;
    });
  };
  std::set<int> walls;
  for (const int plane : planes)
    for (const Net::Fin& fin : FinsRound(shape.before.faces[plane]))
      if (!IsConvex(shape.before, shape.Neighbours(), fin.edge)) walls.insert(shape.Sides()[fin.edge].Other(plane));
  return ConnectedFaces(shape.before, shape.Sides(), walls, [&](int edge, int face) {
    return edge < 0 || (IsConvex(shape.before, shape.Neighbours(), edge) && standsBefore(face));
  });
}

// Whether a new face lies over a hole of another one, or a part of that.
bool IsLid(const Shape& shape, const Net::Face& face) {
  const auto isHoleAt = [&](int level, int edge) {
    if (level < 0 || FacingOf(shape.before.faces[level], face) != Facing::Opposed) return false;
    const Patch patch = PatchOf(shape.before, level);
    for (std::size_t i = 0; i < patch.loops.size(); ++i)
      if (std::ranges::count(shape.before.faces[level].loops[i].fins, edge, &Net::Fin::edge))
        return SweepOf(patch, patch.loops[i]).IsHole();
    return false;
  };
  return !face.tag && std::ranges::any_of(FinsRound(face), [&](const Net::Fin& fin) {
    if (fin.edge >= std::ssize(shape.before.edges)) return false;
    const auto [left, right] = shape.Sides()[fin.edge];
    return isHoleAt(left, fin.edge) || isHoleAt(right, fin.edge);
  });
}

}  // namespace

std::optional<Made> FillOnward(const Shape& shape, const std::vector<int>& faces, const Filling& filling) {
  const Net::Face &was = shape.before.faces[faces[0]], &is = shape.wished.faces[faces[0]];
  if (!As<Plane>(was.surface) || !As<Plane>(is.surface) || !SamePoint(OutwardAt(was, {}), OutwardAt(is, {})) ||
      SideOf(was, is.surface->Point({})) <= 0)
    return std::nullopt;
  const Vec3 up = OutwardAt(was, {});
  Net open = shape.before;
  std::vector<Net> rooms;
  std::set<int> inReach;
  Box way;
  bool isAnyOutrun = false;
  const auto isIn = [&](const Net& room, int piece) {
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, piece));
    return inside && HoldingOf(PatchOf(room, 0), *inside);
  };
  // Other pieces of the side that do not go along.
  const auto findStayingIn = [&](const Net& room) {
    std::set<int> staying;
    for (int piece = 0; piece < std::ssize(shape.before.faces); ++piece)
      if (!shape.IsChanged(piece) && FacingOf(shape.before.faces[piece], was) == Facing::Same && isIn(room, piece))
        staying.insert(piece);
    return staying;
  };
  const Bound floor{was.surface->Point({}), -up}, top{is.surface->Point({}), up};
  for (const int face : faces) {
    open.faces[face].tag = 0;
    inReach.merge(FacesInReach(shape, face));
    // Another piece of the same side lies behind the same things.
    if (std::ranges::any_of(rooms, [&](const Net& room) { return isIn(room, face); })) continue;
    std::optional<Outline> outline;
    std::optional<Net> room;
    const auto fillUpTo = [&](const std::set<int>& ends) {
      outline = OutlineOf(shape, face, ends);
      room = outline ? FilledBetween(floor, top, *outline) : std::nullopt;
      return room ? findStayingIn(*room) : std::set<int>();
    };
    if (const std::set<int> staying = fillUpTo({}); !staying.empty()) {
      const bool isApart = fillUpTo(BlocksBefore(shape, staying)).empty() && room;
      const std::vector<int> round = shape.FacesBeside(face, nullptr);
      if (!isApart) fillUpTo({round.begin(), round.end()});
    }
    if (!room) return std::nullopt;
    isAnyOutrun = isAnyOutrun || outline->isOutrun;
    room->faces[1].surface = is.surface, room->faces[1].forward = is.forward;
    room->faces[1].tag = shape.before.faces[face].tag;
    for (const Net::Vertex& vertex : room->vertices) way.Add(vertex.point);
    Append(open, *room);
    rooms.push_back(std::move(*room));
  }
  if (filling.isOutrun && !isAnyOutrun) return std::nullopt;
  // What it comes to stand before only touches it.
  const auto mayTouch = [&](int other) {
    const auto isFlush = [&](const Net::Face& side) {
      return Coincident(*side.surface, *shape.before.faces[other].surface) != Facing::No;
    };
    return filling.mayClash || inReach.contains(other) ||
           std::ranges::any_of(rooms, [&](const Net& room) { return std::ranges::any_of(room.faces, isFlush); });
  };
  std::optional<Made> filled = CutWhereFacesMeet(std::move(open), way);
  if (!filled || !std::ranges::all_of(TouchedOf(shape, filled->body), mayTouch)) return std::nullopt;
  const auto isLid = [&](const Net::Face& face) { return IsLid(shape, face); };
  return filling.mayClash || std::ranges::none_of(filled->body.faces, isLid) ? std::move(filled) : std::nullopt;
}

}  // namespace toolkit
