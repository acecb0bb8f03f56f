#include "toolkit/change/Rooms.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/StandingBeside.h"

namespace toolkit {

using namespace kernel;

namespace {

// A plane that bounds a room.
struct Bound {
  Vec3 place, outwards;
  int before = 0;  // the tag of the face with its back to the room, before which something stays
  double HeightOf(const Vec3& p) const { return Dot(p - place, outwards); }
};

// How a face lies beside another one: where its plane bounds the room, and whether the two make a ridge. None where it
// has no plane, or goes on into the other.
struct Neighbour {
  Bound bound;
  bool isRidge;
};
std::optional<Neighbour> NeighbourOf(const Shape& shape, int face, const Net::Fin& fin) {
  const int beside = shape.Sides()[fin.edge].Other(face);
  if (beside < 0 || beside == face) return std::nullopt;
  const Arc arc = ArcOf(shape.before, fin);
  const Vec3 p = arc.curve->Point(arc.within.Middle()), out = OutwardAt(shape.before.faces[beside], p);
  const double rise = Dot(Cross(OutwardAt(shape.before.faces[face], p), out), arc.Tangent(arc.within.Middle()));
  if (std::abs(rise) < kSmooth) return std::nullopt;
  return Neighbour{{p, out}, rise > 0};
}

bool AreSame(const Bound& a, const Bound& b) {
  return SamePoint(a.outwards, b.outwards) && std::abs(a.HeightOf(b.place)) < kLinear;
}
void Add(std::vector<Bound>& bounds, const Bound& bound) {
  if (std::ranges::none_of(bounds, [&](const Bound& known) { return AreSame(known, bound); })) bounds.push_back(bound);
}

// None where two of them are parallel, or all run along one line.
std::optional<Vec3> CornerOf(const Bound& a, const Bound& b, const Bound& c) {
  const Vec3 rows[] = {a.outwards, b.outwards, c.outwards};
  const Vec3 heights{Dot(rows[0], a.place), Dot(rows[1], b.place), Dot(rows[2], c.place)};
  Vec3 p;
  const bool isThere = std::abs(Dot(rows[0], Cross(rows[1], rows[2]))) >= kSmooth && Solve(rows, heights, p);
  return isThere ? std::optional(p) : std::nullopt;
}

// The planes round all that a face went over: its old place and its new one first, then the faces that stand up from
// it. The others end where it grows, and with them it goes as far as there is any body.
std::vector<Bound> BoundsOfWay(const Shape& shape, int face) {
  const Net::Face &was = shape.before.faces[face], &is = shape.wished.faces[face];
  const Vec3 up = OutwardAt(was, {});
  std::vector<Bound> bounds{{was.surface->Point({}), up}, {is.surface->Point({}), -OutwardAt(is, {})}};
  for (const Net::Loop& loop : was.loops)
    for (const Net::Fin& fin : loop.fins) {
      const std::optional<Neighbour> beside = NeighbourOf(shape, face, fin);
      if (!beside) return {};
      if (beside->isRidge) continue;
      if (!As<Plane>(shape.before.faces[shape.Sides()[fin.edge].Other(face)].surface)) return {};
      Add(bounds, {beside->bound.place, -beside->bound.outwards});
    }
  return bounds;
}

// The room between some planes as a hollow, with a face for each that bounds it.
Net RoomBetween(const std::vector<Bound>& bounds) {
  Net room;
  std::vector<std::vector<int>> corners(bounds.size());  // by bound
  for (std::size_t i = 0; i < bounds.size(); ++i)
    for (std::size_t k = i + 1; k < bounds.size(); ++k)
      for (std::size_t l = k + 1; l < bounds.size(); ++l) {
        const std::array planes{i, k, l};
        const std::optional<Vec3> p = CornerOf(bounds[i], bounds[k], bounds[l]);
        if (!p || std::ranges::any_of(bounds, [&](const Bound& bound) { return bound.HeightOf(*p) > kLinear; }))
          continue;
        auto known = std::ranges::find_if(room.vertices, [&](const auto& v) { return SamePoint(v.point, *p); });
        if (known == room.vertices.end()) known = room.vertices.insert(known, {.point = *p});
        const int vertex = static_cast<int>(known - room.vertices.begin());
        for (const std::size_t plane : planes)
          if (std::ranges::count(corners[plane], vertex) == 0) corners[plane].push_back(vertex);
      }
  std::map<std::pair<int, int>, int> edges;  // by their ends, the lower one first
  for (std::size_t i = 0; i < bounds.size(); ++i) {
    std::vector<int>& own = corners[i];
    if (own.size() < 3) continue;
    Vec3 middle;
    for (const int vertex : own) middle += room.vertices[vertex].point / static_cast<double>(own.size());
    const Frame frame(middle, -bounds[i].outwards);
    const auto angleOf = [&](int vertex) {
      const Vec3 p = frame.Local(room.vertices[vertex].point);
      return std::atan2(p.y, p.x);
    };
    std::ranges::sort(own, {}, angleOf);
    Net::Loop loop;
    for (std::size_t k = 0; k < own.size(); ++k) {
      const int from = own[k], to = own[(k + 1) % own.size()];
      const auto [known, isNew] = edges.try_emplace(std::minmax(from, to), static_cast<int>(room.edges.size()));
      if (isNew) {
        const Vec3 start = room.vertices[from].point, way = room.vertices[to].point - start;
        room.edges.push_back(
            {.curve = MakeLine(start, Unit(way)), .t0 = 0, .t1 = Length(way), .start = from, .end = to});
      }
      loop.fins.push_back({known->second, room.edges[known->second].start == from});
    }
    room.faces.push_back({.surface = MakePlane(frame), .loops = {loop}});
    if (bounds[i].before) room.faces.back().from = {bounds[i].before};
  }
  return room;
}

bool HaveSameEdges(const Net::Face& a, const Net::Face& b) {
  const auto edgesOf = [](const Net::Face& face) {
    std::set<int> edges;
    for (const Net::Loop& loop : face.loops)
      for (const Net::Fin& fin : loop.fins) edges.insert(fin.edge);
    return edges;
  };
  return edgesOf(a) == edgesOf(b);
}

// The faces that a growing one can come to over the ends of those beside it. Over a hole it does not come to what lies
// round that, nor the other way.
std::set<int> FacesInReach(const Shape& shape, int face) {
  using Rim = std::pair<int, std::size_t>;  // a face and a loop of it
  std::set<int> reached{face};
  std::set<Rim> seen;
  std::vector<Rim> next;
  const auto add = [&](int at, std::size_t loop) {
    if (seen.insert({at, loop}).second) next.push_back({at, loop});
  };
  for (std::size_t i = 0; i < shape.before.faces[face].loops.size(); ++i) add(face, i);
  while (!next.empty()) {
    const auto [at, rim] = next.back();
    next.pop_back();
    for (const Net::Fin& fin : shape.before.faces[at].loops[rim].fins) {
      const int other = shape.Sides()[fin.edge].Other(at);
      reached.insert(other);
      const std::vector<Net::Loop>& loops = shape.before.faces[other].loops;
      const auto isHere = [&](const Net::Loop& loop) {
        return std::ranges::count(loop.fins, fin.edge, &Net::Fin::edge);
      };
      add(other, std::ranges::find_if(loops, isHere) - loops.begin());
    }
    const Patch patch = PatchOf(shape.before, at);
    const auto isHole = [&](std::size_t loop) { return SweepOf(patch, patch.loops[loop]).IsHole(); };
    for (std::size_t i = 0; i < patch.loops.size() && !isHole(rim); ++i)
      if (!isHole(i)) add(at, i);
  }
  return reached;
}

// Cuts a hollow out of the body. None where that leaves faces where the body had none.
std::optional<Made> Joined(Net net, const Net& room) {
  Append(net, room);
  Box way;
  for (const Net::Vertex& vertex : room.vertices) way.Add(vertex.point);
  return CutHollowsOut(std::move(net), way);
}

bool AreWithin(const Shape& shape, const std::vector<Bound>& bounds, int face) {
  for (const Net::Loop& loop : shape.before.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Vec3 p = ArcOf(shape.before, fin).Start();
      if (std::ranges::any_of(bounds, [&](const Bound& bound) { return bound.HeightOf(p) > kLinear; })) return false;
    }
  return true;
}

bool ReachesBehind(const Shape& shape, int face, const Net::Face& plane) {
  return std::ranges::any_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
    const Arc arc = ArcOf(shape.before, fin);
    return SideOf(plane, arc.Start()) < 0 || SideOf(plane, arc.curve->Point(arc.within.Middle())) < 0;
  });
}

// Whether an edge of a face begins inside a room: what is cut out there takes some of the face along.
bool ReachesInto(const Shape& shape, int face, const std::vector<Bound>& bounds) {
  return std::ranges::any_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
    const Vec3 p = ArcOf(shape.before, fin).Start();
    return std::ranges::all_of(bounds, [&](const Bound& bound) { return bound.HeightOf(p) < -kLinear; });
  });
}

// Faces that went, or got other edges.
std::set<int> TouchedOf(const Shape& shape, const Net& net) {
  std::set<int> touched;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const Net::Face& old = shape.before.faces[i];
    const auto now = std::ranges::find(net.faces, old.tag, &Net::Face::tag);
    if (now == net.faces.end() || !HaveSameEdges(*now, old)) touched.insert(static_cast<int>(i));
  }
  return touched;
}

// What ends the body behind a plane, beyond the foot of something that stands before it. None where that only stands in
// its middle.
std::optional<Bound> EndBehind(const Shape& shape, int face, const Net::Fin& fin, const std::vector<Bound>& grounds) {
  const Net::Face& own = shape.before.faces[face];
  const Arc arc = ArcOf(shape.before, fin);
  const Vec3 foot = arc.curve->Point(arc.within.Middle());
  const Vec3 way = -OutwardAt(shape.before.faces[shape.Sides()[fin.edge].Other(face)], foot);
  const Line line(foot + 100 * kLinear * (way - OutwardAt(own, foot)), way);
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

// The planes round a plane as it would go on behind all that stands before it, loop by loop and in their order.
struct Outline {
  std::vector<std::vector<Bound>> loops;
  bool isOutrun = false;  // something of that stands out past an end
};
// None where others bound it.
std::optional<Outline> OutlineBehind(const Shape& shape, int face) {
  struct Side {
    Net::Fin fin;
    std::optional<Bound> bound;  // none at what only stands before it
  };
  std::vector<std::vector<Side>> sides;
  std::vector<Bound> grounds;
  for (const Net::Loop& loop : shape.before.faces[face].loops) {
    sides.emplace_back();
    for (const Net::Fin& fin : loop.fins) {
      const std::optional<Neighbour> beside = NeighbourOf(shape, face, fin);
      const int other = shape.Sides()[fin.edge].Other(face);
      if (!beside || shape.IsChanged(other) || !As<Plane>(shape.before.faces[other].surface)) return std::nullopt;
      Side& side = sides.back().emplace_back(fin);
      if (beside->isRidge) {
        side.bound = {beside->bound.place, beside->bound.outwards, shape.before.faces[other].tag};
      } else if (IsJoint(shape, face, fin)) {
        grounds.push_back(*(side.bound = {beside->bound.place, -beside->bound.outwards}));
      }
    }
  }
  const auto isOutrunAt = [&](const Bound& end) {
    const Vec3 beyond = end.outwards + OutwardAt(shape.before.faces[face], end.place);
    return IsInMaterial(TheModel(), shape.before.body, end.place + 200 * kLinear * beyond);
  };
  Outline outline;
  const Patch patch = PatchOf(shape.before, face);
  for (std::size_t i = 0; i < sides.size(); ++i) {
    const std::vector<Side>& loop = sides[i];
    if (std::ranges::none_of(loop, [](const Side& side) { return side.bound.has_value(); })) {
      if (SweepOf(patch, patch.loops[i]).IsHole()) continue;
      return std::nullopt;  // the ground of a pocket
    }
    std::vector<Bound> bounds;
    for (const auto& [fin, bound] : loop) {
      const std::optional<Bound> next = bound ? bound : EndBehind(shape, face, fin, grounds);
      outline.isOutrun = outline.isOutrun || (!bound && next && isOutrunAt(*next));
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
      if (SamePoint(room.vertices[cornerAt(i, 0)].point, room.vertices[cornerAt(i + 1, 0)].point)) return std::nullopt;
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
  return outline.loops.empty() || !CheckAll(room) ? std::nullopt : std::optional(std::move(room));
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
  for (const int face : faces) {
    open.faces[face].tag = 0;
    inReach.merge(FacesInReach(shape, face));
    // Another piece of the same side lies behind the same things.
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, face));
    if (inside &&
        std::ranges::any_of(rooms, [&](const Net& room) { return bool(HoldingOf(PatchOf(room, 0), *inside)); }))
      continue;
    const std::optional<Outline> outline = OutlineBehind(shape, face);
    std::optional<Net> room =
        outline ? FilledBetween({was.surface->Point({}), -up}, {is.surface->Point({}), up}, *outline) : std::nullopt;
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
  return filled && std::ranges::all_of(TouchedOf(shape, filled->body), mayTouch) ? std::move(filled) : std::nullopt;
}

std::optional<Made> CutOnward(const Shape& shape, int face) {
  const Net::Face &was = shape.before.faces[face], &is = shape.wished.faces[face];
  if (!As<Plane>(was.surface) || !As<Plane>(is.surface)) return std::nullopt;
  const Vec3 up = OutwardAt(was, {});
  if (Dot(up, OutwardAt(is, {})) < kSmooth) return std::nullopt;
  std::vector<Bound> bounds = BoundsOfWay(shape, face);
  if (bounds.empty()) return std::nullopt;
  const bool isHeld = bounds.size() > 2;
  for (const Foot& foot : FindFeetBeside(shape, face)) {
    const Net::Face& end = shape.before.faces[foot.end];
    if (ReachesBehind(shape, foot.standing, end)) return std::nullopt;  // over another end, where it would be cut
    Add(bounds, {end.surface->Point({}), OutwardAt(end, {}), end.tag});
  }
  if (!AreWithin(shape, bounds, face)) return std::nullopt;
  Box all;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i)
    all.Add(BoxOf(PatchOf(shape.before, static_cast<int>(i))));
  all = all.Grown(0.1 * all.Diagonal());
  for (const Vec3& axis : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, 0, 1}})
    bounds.push_back({all.low, -axis}), bounds.push_back({all.high, axis});

  Net room = RoomBetween(bounds);
  if (room.faces.size() < 4 || Coincident(*room.faces[1].surface, *is.surface) == Facing::No) return std::nullopt;

  const std::set<int> inReach = FacesInReach(shape, face);
  // What a bend beside it goes on into, as the base under the end of a bend, is no step on its way.
  const std::vector<int> beside = shape.FacesBeside(face, nullptr);
  const auto isBehindBend = [&](int other) {
    return std::ranges::any_of(FinsRound(shape.before.faces[other]), [&](const Net::Fin& fin) {
      return IsSmooth(shape.before, shape.Neighbours(), fin.edge) &&
             std::ranges::count(beside, shape.Sides()[fin.edge].Other(other)) > 0;
    });
  };
  const auto mayTouch = [&](int other) {
    const Net::Face& old = shape.before.faces[other];
    // Without a wall to hold it, it would take the place of a lower one beside it, as the top of a boss that of its
    // plate.
    const bool looksAlike = As<Plane>(old.surface) && SamePoint(OutwardAt(old, {}), up);
    return other == face || (inReach.contains(other) && (!looksAlike || (isHeld && !isBehindBend(other))));
  };
  // Most of what must not be touched shows before anything is cut.
  for (int other = 0; other < std::ssize(shape.before.faces); ++other)
    if (ReachesInto(shape, other, bounds) && !mayTouch(other)) return std::nullopt;

  // The face goes from its old place to the new one.
  Net open = shape.before;
  open.faces[face].tag = 0;
  room.faces[1].tag = was.tag, room.faces[1].surface = is.surface, room.faces[1].forward = is.forward;
  std::optional<Made> cut = Joined(std::move(open), room);
  // Others may be parted by it, as a step by a slot. In several pieces it would have cut what only stands near.
  const auto isPiece = [&](const Net::Face& f) { return !f.tag && std::ranges::count(f.from, was.tag) > 0; };
  if (!cut || std::ranges::any_of(cut->body.faces, isPiece)) return std::nullopt;
  // It has to bound something there: a groove does not cut its plate in two.
  const auto isThere = [&](const Net::Face& f) { return FacingOf(f, is) == Facing::Same; };
  if (std::ranges::none_of(cut->body.faces, isThere)) return std::nullopt;
  if (!std::ranges::all_of(TouchedOf(shape, cut->body), mayTouch)) return std::nullopt;
  return cut;
}

}  // namespace toolkit
