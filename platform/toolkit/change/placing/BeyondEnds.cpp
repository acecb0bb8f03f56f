#include "toolkit/change/placing/BeyondEnds.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

namespace {

template <class Test>
bool HasCorner(const Net& net, int face, const Test& test) {
  return std::ranges::any_of(FinsRound(net.faces[face]),
                             [&](const Net::Fin& fin) { return test(ArcOf(net, fin).Start()); });
}

// A face that has moved, and is still there.
class Moved {
 public:
  Moved(const Shape& shape, const Blends& blends, const Survivors& now, int face)
      : shape_(shape), blends_(blends), now_(now), face_(face), was_(shape.before.faces[face]) {}

  // The plane that ends it at a sharp edge, as before; -1 for none.
  int EndAt(const Net::Fin& fin) const {
    const int end = shape_.Neighbours().sides[fin.edge].Other(face_), edge = now_.EdgeOf(fin.edge);
    if (end < 0 || shape_.IsChanged(end) || !As<Plane>(shape_.before.faces[end].surface)) return -1;
    const bool isStillThere = edge >= 0 && !now_.IsGone(end) && now_.sides[edge].Other(There()) == now_.FaceOf(end);
    if (!isStillThere || IsSmoothAt(fin.edge)) return -1;
    // What looks round the whole face comes last: thousands of holes may end at it.
    return IsBottom(end) || OpensAt(fin.edge) ? -1 : end;
  }

  // Whether it has come beyond that end and is missing where something was.
  bool CutsBeyond(int end) const {
    const auto isBeyond = [&](const Vec3& p) { return HeightOver(shape_.before.faces[end], p) > kLinear; };
    const auto isCut = [&](const Vec3& p) {
      return isBeyond(p) && HasLeftIts(p) && !IsLedThere(p) && !IsAtFillet(p) && !IsOnBendOf(end, p) && !IsOwn(p);
    };
    return !HasCorner(shape_.before, face_, isBeyond) && !HasRingBeyond(end) && HasCorner(now_.after, There(), isCut);
  }

 private:
  // A ring has no corner to ask: it may begin anywhere.
  bool HasRingBeyond(int end) const {
    const Net::Face& plane = shape_.before.faces[end];
    return std::ranges::any_of(FinsRound(was_), [&](const Net::Fin& fin) {
      if (shape_.before.edges[fin.edge].start >= 0) return false;
      const Arc ring = ArcOf(shape_.before, fin);
      const std::vector<double> farthest = ring.curve->Extremes(OutwardAt(plane, ring.Start()), ring.within);
      return std::ranges::any_of(farthest, [&](double t) { return HeightOver(plane, ring.curve->Point(t)) > kLinear; });
    });
  }

  int There() const { return now_.FaceOf(face_); }
  bool IsSmoothAt(int edge) const { return IsSmooth(shape_.before, shape_.Neighbours(), edge); }

  // The bottom of a drilling that it runs through does not end it, be it a wall or a bottom itself.
  bool IsBottom(int end) const {
    const auto isBored = [&](int wall) {
      return As<Cylinder>(shape_.before.faces[wall].surface) && !shape_.before.faces[wall].forward;
    };
    const auto closesBores = [&](int face, int other) {
      return std::ranges::all_of(shape_.FacesBeside(face, nullptr),
                                 [&](int wall) { return wall == other || isBored(wall); });
    };
    return closesBores(end, face_) && (As<Cylinder>(was_.surface) || closesBores(face_, end));
  }

  // What a hole has opened in does not end it: where that is higher it goes on.
  bool OpensAt(int edge) const {
    return As<Cylinder>(was_.surface) && !was_.forward && IsConvex(shape_.before, shape_.Neighbours(), edge) &&
           !shape_.FacesMovedWith(face_).empty();
  }

  bool HasLeftIts(const Vec3& p) const {
    const double height = HeightOver(was_, p);
    return height < -kLinear || (height > kLinear && !As<Plane>(was_.surface));
  }

  // Whether one of its edges ends at a place, and is such a one.
  template <class Test>
  bool HasEdgeAt(const Vec3& p, const Test& test) const {
    return std::ranges::any_of(FinsRound(now_.after.faces[There()]), [&](const Net::Fin& fin) {
      const Arc arc = ArcOf(now_.after, fin);
      return (SamePoint(arc.Start(), p) || SamePoint(arc.End(), p)) && test(fin.edge);
    });
  }

  // Its own bend has gone along, and what goes another way takes the end of the face with it.
  bool IsLedThere(const Vec3& p) const {
    return HasEdgeAt(p, [&](int edge) {
      const int old = now_.OldEdge(edge), other = old < 0 ? -1 : shape_.Neighbours().sides[old].Other(face_);
      return other >= 0 && shape_.IsChanged(other) && (IsSmoothAt(old) || !GoesAlong(other));
    });
  }
  bool GoesAlong(int other) const {
    const std::optional<Motion>&own = shape_.motions[face_], &its = shape_.motions[other];
    return own && its && SameMotion(*own, *its);
  }

  // Whose end it cuts off, too.
  bool IsAtFillet(const Vec3& p) const {
    return HasEdgeAt(p, [&](int edge) {
      const int other = now_.sides[edge].Other(There());
      return other >= 0 && blends_.Has(shape_.Find(now_.after.faces[other].tag));
    });
  }

  // Where its end goes on round a bend, it may end there, too.
  bool IsOnBendOf(int end, const Vec3& p) const {
    return std::ranges::any_of(FinsRound(shape_.before.faces[end]), [&](const Net::Fin& fin) {
      const int bend = shape_.Neighbours().sides[fin.edge].Other(end);
      return bend >= 0 && std::abs(shape_.wished.faces[bend].surface->Height(p)) < kLinear && IsSmoothAt(fin.edge);
    });
  }

  // Where an end leans, the face comes to places beyond it without running on. What it has become one with keeps its
  // place.
  bool IsOwn(const Vec3& p) const {
    for (int other = 0; other < std::ssize(shape_.before.faces); ++other) {
      if (!shape_.IsOneSurface(face_, other)) continue;
      const Patch patch = PatchOf(shape_.before, other);
      if (HoldingOf(patch, patch.surface->Point(patch.surface->Nearest(p)))) return true;
    }
    return false;
  }

  const Shape& shape_;
  const Blends& blends_;
  const Survivors& now_;
  const int face_;
  const Net::Face& was_;
};

}  // namespace

std::optional<int> FindCuttingBeyondItsEnd(const Shape& shape, const Blends& blends, const Survivors& now) {
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    if (!shape.IsChanged(face) || now.IsGone(face)) continue;
    const Moved moved(shape, blends, now, face);
    for (const Net::Fin& fin : FinsRound(shape.before.faces[face]))
      if (const int end = moved.EndAt(fin); end >= 0 && moved.CutsBeyond(end)) return face;
  }
  return std::nullopt;
}

namespace {

// An edge can go beyond it between its ends, or all round.
bool ReachesPast(const EndAtPlane& end, const Arc& arc) {
  const auto isPast = [&](double t) { return end.IsPassedBy(arc.curve->Point(t)); };
  return end.IsPassedBy(arc.Start()) || end.IsPassedBy(arc.End()) ||
         std::ranges::any_of(arc.curve->Extremes(end.onward, arc.within), isPast);
}

// Where a round face goes over into a plane now, as a fillet does.
std::vector<EndAtPlane> SmoothEndsOf(const Shape& shape, int face) {
  const Net& net = shape.before;
  const auto* round = As<Cylinder>(shape.wished.faces[face].surface);
  std::vector<EndAtPlane> ends;
  if (!round || !As<Cylinder>(net.faces[face].surface)) return ends;
  std::set<int> asked;  // it touches each plane along one line, of which notches may leave hundreds of pieces
  for (const Net::Fin& fin : FinsRound(net.faces[face])) {
    if (net.edges[fin.edge].curve->Class() != BX_CLASS_line) continue;
    const int side = shape.Sides()[fin.edge].Other(face);
    const auto* plane = side < 0 ? nullptr : As<Plane>(shape.wished.faces[side].surface);
    if (!plane || !asked.insert(side).second || !IsSmooth(net, shape.Neighbours(), fin.edge)) continue;
    const Arc line = ArcOf(net, fin);
    const Vec3 p = line.Start();
    EndAtPlane end{side, p, Cross(line.Tangent(line.within.low), OutwardAt(net.faces[face], p))};
    if (std::ranges::any_of(FinsRound(net.faces[face]),
                            [&](const Net::Fin& other) { return ReachesPast(end, ArcOf(net, other)); }))
      continue;
    // Both may have moved since.
    const Frame& axis = round->frame;
    const Vec3 middle = axis.origin + Dot(p - axis.origin, axis.z) * axis.z;
    const double height = plane->Height(middle);
    if (std::abs(std::abs(height) - round->radius) > kNear) continue;
    const Vec3 across = Unit(Cross(axis.z, plane->frame.z));
    end.place = plane->Point(plane->Nearest(middle));
    end.onward = Dot(across, end.onward) > 0 ? across : -across;
    ends.push_back(end);
  }
  return ends;
}

// Where a bevel breaks the edge of a plane that stays.
std::vector<EndAtPlane> SharpEndsOf(const Shape& shape, int face) {
  const Net& net = shape.before;
  std::vector<EndAtPlane> ends;
  std::set<int> asked;
  for (const Net::Fin& fin : FinsRound(net.faces[face])) {
    const int side = shape.Sides()[fin.edge].Other(face);
    const auto* plane = side < 0 || shape.IsChanged(side) ? nullptr : As<Plane>(net.faces[side].surface);
    if (!plane || !asked.insert(side).second) continue;
    const Vec3 p = ArcOf(net, fin).Start(), up = OutwardAt(net.faces[side], p);
    if (Dot(up, OutwardAt(net.faces[face], p)) < kSmooth || IsSmooth(net, shape.Neighbours(), fin.edge) ||
        !IsConvex(net, shape.Neighbours(), fin.edge))
      continue;
    const EndAtPlane end{side, p, up};
    if (!HasCorner(net, face, [&](const Vec3& corner) { return end.IsPassedBy(corner); })) ends.push_back(end);
  }
  return ends;
}

}  // namespace

const std::vector<EndAtPlane>& EndsAtPlanes::Of(int face) {
  const auto [ends, isNew] = known_.try_emplace(face);
  if (isNew) ends->second = IsBevel(shape_.before.faces[face]) ? SharpEndsOf(shape_, face) : SmoothEndsOf(shape_, face);
  return ends->second;
}

bool GoesOver(const Net& net, const Around::Sides& sides, int edge, int bevel, const EndAtPlane& end) {
  constexpr double kSteep = 0.5;
  const Arc arc = ArcOf(net, {edge, sides.left == bevel});
  const double middle = arc.within.Middle();
  const Vec3 p = arc.curve->Point(middle), out = Cross(arc.Tangent(middle), OutwardAt(net.faces[bevel], p));
  return Dot(out, end.onward) > -kSmooth &&
         std::abs(Dot(OutwardAt(net.faces[sides.Other(bevel)], p), end.onward)) < kSteep;
}

namespace {

// It may have come off and back on another edge.
bool HasStayed(const Shape& shape, const Survivors& now, int face) {
  return !now.IsGone(face) && now.after.faces[now.FaceOf(face)].surface == shape.before.faces[face].surface;
}

// Whether an edge of a ring goes on over the end of that, and not round to it from the other side.
bool GoesOverEnd(const Torus& ring, const EndAtPlane& end, const Arc& arc) {
  const Vec3 out = end.place - ring.frame.origin;
  const auto goesOnward = [&](const CurveHit& hit) {
    const double way = Dot(arc.curve->Tangent(hit.t), end.onward);
    const bool isEnd = SamePoint(hit.point, arc.curve->Point(way > 0 ? arc.within.high : arc.within.low));
    return Dot(hit.point - ring.frame.origin, out) > 0 && std::abs(way) > kSmooth && !isEnd;
  };
  return std::ranges::any_of(IntersectCurve(*arc.curve, arc.within, *MakePlane({end.place, end.onward})), goesOnward);
}

// Whether the round rim of a corner runs on past the circle at which it goes over into the rim of a side: its surface
// comes round there again.
bool RunsRoundPastItsEnd(const Shape& shape, const Survivors& now, int face) {
  const Net& net = shape.before;
  const auto* ring = As<Torus>(net.faces[face].surface);
  if (!ring || shape.IsChanged(face)) return false;
  return std::ranges::any_of(FinsRound(net.faces[face]), [&](const Net::Fin& fin) {
    const int rim = shape.Sides()[fin.edge].Other(face);
    if (rim < 0 || shape.IsChanged(rim) || !HasStayed(shape, now, rim) || !As<Cylinder>(net.faces[rim].surface) ||
        !IsSmooth(net, shape.Neighbours(), fin.edge))
      return false;
    const Arc arc = ArcOf(net, fin);
    const Vec3 p = arc.Start();
    const EndAtPlane end{rim, p, Cross(arc.Tangent(arc.within.low), OutwardAt(net.faces[face], p))};
    const auto isPast = [&](const Vec3& corner) { return end.IsPassedBy(corner); };
    if (HasCorner(net, face, isPast) || !HasCorner(now.after, now.FaceOf(face), isPast)) return false;
    return std::ranges::any_of(FinsRound(now.after.faces[now.FaceOf(face)]),
                               [&](const Net::Fin& edge) { return GoesOverEnd(*ring, end, ArcOf(now.after, edge)); });
  });
}

}  // namespace

std::optional<int> FindCornerPastItsEnd(const Shape& shape, const Blends& blends, const Survivors& now) {
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    if (!HasStayed(shape, now, face) || blends.Has(face)) continue;
    if (RunsRoundPastItsEnd(shape, now, face)) return face;
    for (const EndAtPlane& end : SmoothEndsOf(shape, face)) {
      const Frame& axis = As<Cylinder>(shape.before.faces[face].surface)->frame;
      const auto aside = [&](const Vec3& p) { return p - axis.origin - Dot(p - axis.origin, axis.z) * axis.z; };
      // What lies nearer to its other end belongs to that, whose side may have come to lean.
      const auto isPastEnd = [&](const Vec3& corner) {
        const auto isNearer = [&](const Vec3& old) {
          return Distance(aside(corner), aside(old)) < Distance(aside(corner), aside(end.place)) - kLinear;
        };
        return end.IsPassedBy(corner) && !HasCorner(shape.before, face, isNearer);
      };
      if (!shape.IsChanged(end.plane) && !now.IsGone(end.plane) && HasCorner(now.after, now.FaceOf(face), isPastEnd))
        return face;
    }
  }
  return std::nullopt;
}

std::optional<int> FindBevelPastItsEnd(const Shape& shape, const Blends& blends, const Survivors& now) {
  EndsAtPlanes ends(shape);
  for (int wall = 0; wall < std::ssize(shape.before.faces); ++wall) {
    if (!shape.IsChanged(wall) || now.IsGone(wall) || blends.Has(wall)) continue;
    const auto stoodOn = [&](int bevel) { return std::ranges::count(shape.FacesBeside(wall, nullptr), bevel) > 0; };
    for (const Net::Fin& fin : FinsRound(now.after.faces[now.FaceOf(wall)])) {
      const int other = now.sides[fin.edge].Other(now.FaceOf(wall));
      const int bevel = other < 0 ? -1 : shape.Find(now.after.faces[other].tag);
      if (bevel < 0 || !IsBevel(shape.before.faces[bevel]) || !HasStayed(shape, now, bevel)) continue;
      const Arc arc = ArcOf(now.after, fin);
      const auto runsPast = [&](const EndAtPlane& end) {
        return !now.IsGone(end.plane) && !end.IsBefore(arc.Start()) && !end.IsBefore(arc.End()) &&
               ReachesPast(end, arc) && GoesOver(now.after, now.sides[fin.edge], fin.edge, other, end);
      };
      if (std::ranges::any_of(ends.Of(bevel), runsPast) && stoodOn(bevel)) return bevel;
    }
  }
  return std::nullopt;
}

}  // namespace toolkit
