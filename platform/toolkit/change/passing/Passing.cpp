#include "toolkit/change/passing/Passing.h"

#include <algorithm>
#include <array>
#include <functional>
#include <utility>

#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/passing/RoomBounds.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr std::array kSharesOfRing{0.1, 0.45, 0.8};

// Whether something holds at all points of a face's boundary; rings have three.
template <class Holds>
bool HoldAllPoints(const Net& net, int face, const Holds& holds) {
  return std::ranges::all_of(FinsRound(net.faces[face]), [&](const Net::Fin& fin) {
    const Net::Edge& edge = net.edges[fin.edge];
    if (edge.start >= 0) return holds(fin.edge, edge.start, 0.0) && holds(fin.edge, edge.end, 0.0);
    return std::ranges::all_of(kSharesOfRing, [&](double share) { return holds(fin.edge, -1, share); });
  });
}
Vec3 PointAt(const Net& net, int edge, int vertex, double share) {
  if (vertex >= 0) return net.vertices[vertex].point;
  return net.edges[edge].curve->Point(IntervalOf(net.edges[edge]).At(share));
}

// Where a place of a face has gone with its surface, but not along it: there the face ends where others bound it.
Vec3 PlaceNow(const Shape& shape, int face, const Vec3& p) {
  if (!shape.IsChanged(face)) return p;
  const Surface& surface = *shape.wished.faces[face].surface;
  const std::optional<Motion> motion = MotionWith(shape.motions, shape.before, std::array{face});
  return surface.Point(surface.Nearest(motion ? motion->Point(p) : p));
}

// How a face went that moved.
struct Course {
  Course(const Shape& shape, int by)
      : was(*shape.before.faces[by].surface),
        is(*shape.wished.faces[by].surface),
        side(shape.before.faces[by].forward == shape.wished.faces[by].forward ? 1 : -1) {}

  // Whether a place has come to the other side of it, or to lie on it. What lay on it before went along; else it holds
  // the face where it is.
  bool HasPassed(const Vec3& old, const Vec3& now) const {
    const double before = was.Height(old), after = side * is.Height(now);
    return std::abs(after) < kLinear || (!LiesOnOld(old) && (before > 0) != (after > 0));
  }
  bool LiesOnOld(const Vec3& p) const { return std::abs(was.Height(p)) < kLinear; }

  const Surface &was, &is;
  const double side;  // the new surface may look back
};

// Whether what was not read of a face's boundary has been passed: nothing has moved that. Most faces tell so that they
// need not be read.
bool IsRestPassed(const Shape& shape, int tag, const Course& way) {
  const Model& model = TheModel();
  const TagSet& known = shape.KnownTags();
  const auto isPassed = [&](const Vec3& p) { return way.HasPassed(p, p); };
  for (const int loop : Items(model, kLoops, model.Get<Face>(tag))) {
    if (known->contains(loop)) continue;
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
      const Edge& edge = model.Get<Edge>(model.Get<Fin>(fin).edge);
      const auto isAt = [&](double share) {
        return isPassed(CurveOf(model, edge)->Point(Interval{edge.t0, edge.t1}.At(share)));
      };
      const int vertex = edge.ends[0].vertex;
      if (vertex ? !isPassed(PointOf(model, vertex)) : !std::ranges::all_of(kSharesOfRing, isAt)) return false;
    }
  }
  return true;
}

// Whether what was read of a face's boundary has been passed, and not only lay on the one that moved.
struct Told {
  bool isPassed = false, isAway = false;
};
Told TellPassed(const Shape& shape, int face, int by, const Net& placed) {
  const Course way(shape, by);
  Told told;
  told.isPassed = HoldAllPoints(shape.before, face, [&](int edge, int vertex, double share) {
    const bool isKnown =
        vertex >= 0 ? vertex < static_cast<int>(placed.vertices.size()) : edge < static_cast<int>(placed.edges.size());
    const Vec3 old = PointAt(shape.before, edge, vertex, share);
    told.isAway |= !way.LiesOnOld(old);
    return way.HasPassed(old, isKnown ? PointAt(placed, edge, vertex, share) : old);
  });
  return told;
}

// All of the face's boundary has been passed.
bool IsPassed(Shape& shape, int face, int by, const Net& placed) {
  const auto [isPassed, isTold] = TellPassed(shape, face, by, placed);
  if (isPassed && !shape.before.faces[face].whole) {
    shape.Read(shape.before.faces[face].tag);  // what was read does not tell all
    return IsPassed(shape, face, by, placed);
  }
  if (!isPassed || !isTold) return false;
  // A round surface may still cut through the middle, or go round that, as the end of a shaft with a key.
  const Course way(shape, by);
  if (As<Plane>(way.is)) return true;
  const auto isBehind = [&](const Vec3& p) {
    return (way.was.Height(p) > 0) == (way.side * way.is.Height(PlaceNow(shape, face, p)) > 0);
  };
  const Patch patch = PatchOf(shape.before, face);
  const std::optional<Vec3> middle = InteriorPoint(patch);
  return (!middle || !isBehind(*middle)) &&
         std::ranges::none_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& fin) {
           if (shape.Sides()[fin.edge].Other(face) != by || IsSmooth(shape.before, shape.Neighbours(), fin.edge))
             return false;
           const Arc arc = ArcOf(shape.before, fin);
           const Vec3 p = arc.curve->Point(arc.within.Middle());
           return isBehind(p + kBeside * Cross(patch.NormalAt(p), arc.Tangent(arc.within.Middle())));
         });
}

// Where a side ends at a round wall: a line on both.
struct SideEnd {
  int wall, side;
  Vec3 place;
};

// Of a round wall or a side. A flat lies within the round, and ends nowhere else.
std::optional<SideEnd> SideEndAt(const Shape& shape, int face, const Net::Fin& fin) {
  const Net& net = shape.before;
  const int other = shape.Sides()[fin.edge].Other(face);
  if (other < 0 || net.edges[fin.edge].curve->Class() != BX_CLASS_line) return std::nullopt;
  const bool isSide = As<Plane>(net.faces[face].surface);
  const int wall = isSide ? other : face, side = isSide ? face : other;
  if (!As<Cylinder>(net.faces[wall].surface) || !As<Plane>(net.faces[side].surface)) return std::nullopt;
  const bool isFlat = IsConvex(net, shape.Neighbours(), fin.edge) == net.faces[wall].forward;
  if (isFlat || IsSmooth(net, shape.Neighbours(), fin.edge)) return std::nullopt;
  return SideEnd{wall, side, PointAt(net, fin.edge, -1, 0.5)};
}

// Whether two sides had met within the round wall at which they end, and meet behind it now.
bool HasLostCorner(const Shape& shape, const SideEnd& one, const SideEnd& other) {
  const auto isBefore = [&](const SideEnd& end, const SideEnd& beside) {
    return SideOf(shape.before.faces[beside.side], end.place) > 0;
  };
  if (isBefore(one, other) != isBefore(other, one)) return false;  // nothing of a corner lies between them
  // From the axis.
  const auto cornerIn = [&](const Net& net) -> std::optional<Vec3> {
    const auto* round = As<Cylinder>(net.faces[one.wall].surface);
    const auto *a = As<Plane>(net.faces[one.side].surface), *b = As<Plane>(net.faces[other.side].surface);
    if (!round || !a || !b) return std::nullopt;
    // Where a side leans, the corner is within the wall at one height, and behind it at another.
    if (std::max(std::abs(Dot(a->frame.z, round->frame.z)), std::abs(Dot(b->frame.z, round->frame.z))) > kSmooth)
      return std::nullopt;
    const Vec3& axis = round->frame.origin;
    const auto corner = CornerOf({a->frame.origin, a->frame.z}, {b->frame.origin, b->frame.z}, {axis, round->frame.z});
    return corner ? std::optional(*corner - axis) : std::nullopt;
  };
  const std::optional<Vec3> was = cornerIn(shape.before), is = cornerIn(shape.wished);
  if (!was || !is) return false;
  const auto isBehind = [&](const SideEnd& end) {
    const Vec3& normal = As<Plane>(shape.wished.faces[end.side].surface)->frame.z;
    const Vec3& axis = As<Cylinder>(shape.before.faces[end.wall].surface)->frame.origin;
    return Dot(*is - Dot(*is, normal) * normal, end.place - axis) < 0;
  };
  return Length(*was) < As<Cylinder>(shape.before.faces[one.wall].surface)->radius &&
         Length(*is) >= As<Cylinder>(shape.wished.faces[one.wall].surface)->radius && isBehind(one) && isBehind(other);
}

}  // namespace

std::set<int> Passings::All() const {
  std::set<int> all;
  for (const auto& [face, passing] : by) all.insert(passing.all.begin(), passing.all.end());
  return all;
}

bool PassesRound(Shape& shape, const Net& placed) {
  const int faces = static_cast<int>(placed.faces.size());
  for (int by = 0; by < faces; ++by) {
    if (!shape.IsChanged(by)) continue;
    for (const int face : shape.FacesBeside(by, nullptr)) {
      const Net::Face& f = shape.before.faces[face];
      const bool isStill = f.surface == shape.wished.faces[face].surface && f.surface->Class() == BX_CLASS_torus;
      if (isStill && IsPassed(shape, face, by, placed)) return true;
    }
  }
  return false;
}

bool HasLostCutCorner(Shape& shape) {
  std::set<int> walls;
  for (int face = 0, count = static_cast<int>(shape.before.faces.size()); face < count; ++face) {
    if (!shape.IsChanged(face)) continue;
    if (As<Cylinder>(shape.before.faces[face].surface)) walls.insert(face);
    for (const Net::Fin& fin : FinsRound(shape.before.faces[face]))
      if (const std::optional<SideEnd> end = SideEndAt(shape, face, fin)) walls.insert(end->wall);
  }
  return std::ranges::any_of(walls, [&](int wall) {
    shape.Read(shape.before.faces[wall].tag);
    return std::ranges::any_of(shape.before.faces[wall].loops, [&](const Net::Loop& loop) {
      // One edge of the wall leads from side to side, past the corner.
      for (std::size_t i = 0, count = loop.fins.size(); i < count; ++i) {
        const std::optional<SideEnd> one = SideEndAt(shape, wall, loop.fins[i]);
        const std::optional<SideEnd> other = SideEndAt(shape, wall, loop.fins[(i + 2) % count]);
        if (one && other && one->side != other->side && HasLostCorner(shape, *one, *other)) return true;
      }
      return false;
    });
  });
}

namespace {

// Of a body: whether a face runs on smoothly into one across a line.
bool RunsInto(int face, const FaceAcross& across) {
  const Arc line = ArcOf(TheModel(), across.edge);
  return line.curve && line.curve->Class() == BX_CLASS_line &&
         AreSmoothAt(line.curve->Point(line.within.Middle()), AsItIs(face), AsItIs(across.face));
}

// Whether a round face turns by a half, from one side of a slot to the other.
bool IsRoundEndAt(int side, int face) {
  const Vec3 out = OutwardAt(AsItIs(side), {});
  return As<Cylinder>(AsItIs(face).surface) && std::ranges::any_of(FacesAcross(face), [&](const FaceAcross& across) {
           const Target other = AsItIs(across.face);
           return As<Plane>(other.surface) && Dot(OutwardAt(other, {}), out) < kSmooth - 1 && RunsInto(face, across);
         });
}

}  // namespace

bool LeavesRoundEnd(const Shape& shape, int by, int side) {
  if (side < 0 || shape.IsChanged(side) || !As<Plane>(shape.before.faces[side].surface)) return false;
  const Net::Face &was = shape.before.faces[by], &is = shape.wished.faces[by];
  const int own = shape.before.faces[side].tag;
  // Loops that no changed face touches, as those of thousands of holes, were not read. Where they were, each edge is
  // asked by itself.
  return std::ranges::any_of(FinsRound(shape.before.faces[side]), [&](const Net::Fin& fin) {
    const Arc line = ArcOf(shape.before, fin);
    const Vec3 p = line.curve->Point(line.within.Middle());
    const bool isLeft = SideOf(was, p) > 0 && SideOf(is, p) < 0;
    if (!isLeft || std::abs(Dot(line.Tangent(line.within.low), OutwardAt(was, p))) >= kSmooth) return false;
    const int edge = shape.before.edges[fin.edge].tag;
    if (edge == 0) return false;
    for (const int across : FinsOn(TheModel(), TheModel().Get<Edge>(edge))) {
      const int face = FaceOf(TheModel(), TheModel().Get<Fin>(across)), end = shape.Find(face);
      const bool isStill = end < 0 || !shape.IsChanged(end);
      if (face != own && isStill && RunsInto(own, {face, edge}) && IsRoundEndAt(own, face)) return true;
    }
    return false;
  });
}

std::set<int> OpposedTo(const Shape& shape, int by, const std::set<int>& faces) {
  constexpr double kOpposed = -0.5;  // cosine between faces that look at each other
  std::set<int> opposed;
  for (const int face : faces) {
    const bool isOpposed = HoldAllPoints(shape.before, face, [&](int edge, int vertex, double share) {
      const Vec3 p = PointAt(shape.before, edge, vertex, share);
      return Dot(OutwardAt(shape.before.faces[face], p), OutwardAt(shape.wished.faces[by], p)) < kOpposed;
    });
    if (isOpposed) opposed.insert(face);
  }
  return opposed;
}

namespace {

// The faces that stand in one that was not read whole, as far as they reach into a box.
void ReadStandingIn(Shape& shape, int face, const Box& box) {
  const Model& model = TheModel();
  const int base = shape.before.faces[face].tag;
  const TagSet read = shape.KnownTags();
  for (const int edge : EdgesNear(base, box)) {
    if (read->contains(edge)) continue;
    for (const int fin : FinsOn(model, model.Get<Edge>(edge)))
      if (const int tag = FaceOf(model, model.Get<Fin>(fin)); tag != base) shape.Read(tag);
  }
}

// Round all that a face went through. A box along its own axes tells, so that it does not matter how the body lies; the
// other one is quick to ask.
class Room {
 public:
  explicit Room(const Surface& surface) {
    Frame axes;
    if (const auto* plane = As<Plane>(surface)) axes = plane->frame;
    if (const auto* cylinder = As<Cylinder>(surface)) axes = cylinder->frame;
    if (const auto* cone = As<Cone>(surface)) axes = cone->frame;
    const Vec3* const rows[] = {&axes.x, &axes.y, &axes.z};
    for (int i = 0; i < 3; ++i)
      toAxes_.m[i][0] = rows[i]->x, toAxes_.m[i][1] = rows[i]->y, toAxes_.m[i][2] = rows[i]->z;
  }

  void Add(const Vec3& p) { box_.Add(p), own_.Add(toAxes_.Point(p)); }
  void Add(const Curve& curve, const Interval& within) {
    box_.Add(curve.Bounds(within)), own_.Add(curve.Transformed(toAxes_)->Bounds(within));
  }
  void Grow(double by) { box_ = box_.Grown(by), own_ = own_.Grown(by); }

  const Box& Rough() const { return box_; }
  bool Meets(const Curve& curve, const Interval& within) const {
    return box_.Meets(curve.Bounds(within)) && own_.Meets(curve.Transformed(toAxes_)->Bounds(within));
  }
  // Of some faces of a body, by ascending tags, those that have an edge in it.
  std::vector<int> MetOf(int body, const std::vector<int>& faces) const {
    if (faces.empty()) return {};
    const Model& model = TheModel();
    std::set<int> met;
    for (const int edge : Nearby::Of(body).Edges(box_))
      for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
        const int face = FaceOf(model, model.Get<Fin>(fin));
        if (met.contains(face) || !std::ranges::binary_search(faces, face)) continue;
        const Arc arc = ArcOf(model, edge);
        if (arc.curve && Meets(*arc.curve, arc.within)) met.insert(face);
      }
    return {met.begin(), met.end()};
  }

 private:
  Transform toAxes_;
  Box box_, own_;
};

// From a changed face over its neighbours, those behind a blend among them, and over what stands in them where it went.
Passing FindPassedBy(Shape& shape, int by, const Blends& blends, bool isFar, const Net& placed) {
  Passing passing;
  Room swept(*shape.before.faces[by].surface);
  const auto sweep = [&](int face) {
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins)
        for (const Net* net : {&std::as_const(shape.before), &placed}) {
          if (fin.edge >= std::ssize(net->edges)) continue;  // read since
          const Net::Edge& edge = net->edges[fin.edge];
          if (edge.curve) swept.Add(*edge.curve, IntervalOf(edge));
          for (const int vertex : {edge.start, edge.end})
            if (vertex >= 0) swept.Add(net->vertices[vertex].point);
        }
  };
  sweep(by);
  std::vector<int> next = shape.FacesBeside(by, nullptr);
  const std::set<int> neighbours(next.begin(), next.end());
  for (const int face : neighbours) {
    if (!blends.Has(face)) continue;
    sweep(face);
    for (const int other : shape.FacesBeside(face, nullptr)) next.push_back(other);
  }
  swept.Grow(kLinear);
  const std::set<int> bounds(next.begin(), next.end());
  std::set<int> reached = bounds;  // with those beside them
  const auto isRestPassed = [&, way = Course(shape, by)](int tag) { return IsRestPassed(shape, tag, way); };
  if (isFar) {
    std::vector<int> far = FacesNear(shape.before.body, swept.Rough());
    std::erase_if(far, std::not_fn(isRestPassed));
    far = swept.MetOf(shape.before.body, far);
    shape.Read(far);
    for (const int tag : far) next.push_back(shape.Read(tag));
  }
  // Reading costs as much as all that was read before: those that have to tell more are read at once.
  std::vector<int> untold;
  for (const int face : next)
    if (face >= 0 && !shape.before.faces[face].whole && TellPassed(shape, face, by, placed).isPassed)
      untold.push_back(shape.before.faces[face].tag);
  shape.Read(untold);

  // Whether one has gone through a face that has passed it: so it has through all others in the same plane.
  std::vector<std::pair<int, bool>> planes;
  const auto hasGoneThrough = [&](int face) {
    const Surface& surface = *shape.before.faces[face].surface;
    if (!As<Plane>(surface) || shape.IsChanged(face)) return IsPassed(shape, by, face, placed);
    const auto known = std::ranges::find_if(planes, [&](const auto& plane) {
      return Coincident(*shape.before.faces[plane.first].surface, surface) != Facing::No;
    });
    if (known != planes.end()) return known->second;
    return planes.emplace_back(face, IsPassed(shape, by, face, placed)).second;
  };
  std::set<int> seen{by};
  while (!next.empty()) {
    const int face = next.back();
    next.pop_back();
    if (face < 0 || !seen.insert(face).second) continue;
    if (!reached.contains(face) && !isRestPassed(shape.before.faces[face].tag)) continue;
    const bool isPassed = !shape.IsOneSurface(face, by) && IsPassed(shape, face, by, placed);
    if (isPassed) {
      shape.Read(shape.before.faces[face].tag);
      passing.all.insert(face);
      if (neighbours.contains(face)) passing.next.insert(face);
      if (hasGoneThrough(face)) passing.mutual.insert(face);
    } else if (!bounds.contains(face)) {
      continue;
    } else if (!shape.before.faces[face].whole) {
      ReadStandingIn(shape, face, swept.Rough());
    }
    // What it stood in it has passed only there.
    const bool isAllPassed = isPassed && !shape.CommonLoopsOf(seen, face).haveHole;
    const auto isInRoom = [&](const Net::Edge& edge) { return swept.Meets(*edge.curve, IntervalOf(edge)); };
    for (const int other : shape.FacesBeside(face, isAllPassed ? nullptr : &swept.Rough(), isInRoom)) {
      next.push_back(other);
      if (bounds.contains(face)) reached.insert(other);
    }
  }
  return passing;
}

}  // namespace

Passings FindPassed(Shape& shape, const Blends& blends, bool isFar, const Net& placed) {
  Passings passings;
  for (int by = 0; by < static_cast<int>(placed.faces.size()); ++by) {
    if (!shape.IsChanged(by)) continue;
    const auto hasLeftThrough = [&](int face) { return !shape.IsChanged(face) && IsPassed(shape, by, face, placed); };
    if (std::ranges::any_of(shape.FacesBeside(by, nullptr), hasLeftThrough)) passings.left.insert(by);
    if (Passing passing = FindPassedBy(shape, by, blends, isFar, placed); !passing.all.empty())
      passings.by[by] = std::move(passing);
  }
  return passings;
}

}  // namespace toolkit
