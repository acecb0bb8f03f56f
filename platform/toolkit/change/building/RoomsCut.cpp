// Planes that sink over what stood on their way.
#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/Rooms.h"
#include "toolkit/change/passing/RoomBounds.h"
#include "toolkit/change/passing/StandingBeside.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

void Add(std::vector<Bound>& bounds, const Bound& bound) {
  if (std::ranges::none_of(bounds, [&](const Bound& known) { return AreSame(known, bound); })) bounds.push_back(bound);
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

}  // namespace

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
