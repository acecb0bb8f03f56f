#include "toolkit/change/passing/StandingBeside.h"

#include <algorithm>
#include <map>
#include <set>

#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether the faces at an edge stand up from each other.
bool IsInner(const Shape& shape, int edge) {
  const Around& around = shape.Neighbours();
  return !IsSmooth(shape.before, around, edge) && !IsConvex(shape.before, around, edge);
}

// What a plane rises from, or comes down to but not past it.
class Grounds {
 public:
  Grounds(const Shape& shape, int face) : shape_(shape), was_(shape.before.faces[face]), is_(shape.wished.faces[face]) {
    for (const Net::Fin& fin : FinsRound(was_))
      if (IsInner(shape, fin.edge)) feet_.insert(shape.Sides()[fin.edge].Other(face));
  }
  bool Have(int ground) const { return !shape_.IsChanged(ground) && (IsBeneath(ground) || feet_.contains(ground)); }

 private:
  bool IsBeneath(int ground) const {
    const Net::Face& other = shape_.before.faces[ground];
    return As<Plane>(other.surface) && SamePoint(OutwardAt(was_, {}), OutwardAt(other, {})) &&
           SideOf(other, is_.surface->Point({})) > 0;
  }

  const Shape& shape_;
  const Net::Face &was_, &is_;
  std::set<int> feet_;
};

// Whether both faces at an edge stand on the ground of a plane where it ends.
bool EndsOnGround(const Shape& shape, const Grounds& grounds, int edge) {
  const auto [left, right] = shape.Sides()[edge];
  const auto standsOn = [&](int vertex, int side, int ground) {
    return std::ranges::any_of(shape.Neighbours().edges[vertex], [&](int foot) {
      const Around::Sides& sides = shape.Sides()[foot];
      return (sides == Around::Sides{side, ground} || sides == Around::Sides{ground, side}) && IsInner(shape, foot);
    });
  };
  const auto isOnGround = [&, left = left, right = right](int vertex) {
    return vertex >= 0 && std::ranges::any_of(shape.Neighbours().faces[vertex], [&](int ground) {
             return standsOn(vertex, left, ground) && standsOn(vertex, right, ground) && grounds.Have(ground);
           });
  };
  return isOnGround(shape.before.edges[edge].start) || isOnGround(shape.before.edges[edge].end);
}

// Whether a plane ends at a neighbour, or stands before it with all that it has.
bool IsEnd(const Shape& shape, int face, const Net::Fin& fin) {
  const int end = shape.Sides()[fin.edge].Other(face);
  if (end < 0 || shape.IsChanged(end) || !As<Plane>(shape.before.faces[end].surface)) return false;
  return !IsInner(shape, fin.edge) ? IsConvex(shape.before, shape.Neighbours(), fin.edge)
                                   : std::ranges::all_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& own) {
                                       return SideOf(shape.before.faces[end], ArcOf(shape.before, own).Start()) >= 0;
                                     });
}

// Whether some of an edge lies between the old place of a plane and the new one, farther out or in.
bool IsPassed(const Shape& shape, int face, int edge, bool isOutwards) {
  const Net::Edge& own = shape.before.edges[edge];
  const int side = isOutwards ? 1 : -1;
  bool hasLeft = false, isAhead = false;
  for (const double share : {0.0, 0.5, 1.0}) {
    const Vec3 p = own.curve->Point(IntervalOf(own).At(share));
    hasLeft = hasLeft || side * SideOf(shape.before.faces[face], p) > 0;
    isAhead = isAhead || side * SideOf(shape.wished.faces[face], p) < 0;
  }
  return hasLeft && isAhead;
}

}  // namespace

bool IsJoint(const Shape& shape, int face, const Net::Fin& fin) {
  const Net::Face &own = shape.before.faces[face], &end = shape.before.faces[shape.Sides()[fin.edge].Other(face)];
  if (std::ranges::any_of(FinsRound(end),
                          [&](const Net::Fin& other) { return SideOf(own, ArcOf(shape.before, other).Start()) < 0; }))
    return true;
  const Arc arc = ArcOf(shape.before, fin);
  const Vec3 p = arc.curve->Point(arc.within.Middle()), inwards = -OutwardAt(own, p);
  return !LeavesAhead(Nearby::Of(shape.before.body), Line(p + kBeside * inwards, inwards));
}

std::vector<Foot> FindFeetBeside(const Shape& shape, int face) {
  const Net::Face& own = shape.before.faces[face];
  if (!As<Plane>(own.surface) || !As<Plane>(shape.wished.faces[face].surface)) return {};
  std::map<std::pair<int, bool>, Net::Fin> ends;  // and whether the plane stands before them; with an edge there
  for (const Net::Fin& fin : FinsRound(own))
    if (IsEnd(shape, face, fin)) ends.try_emplace({shape.Sides()[fin.edge].Other(face), IsInner(shape, fin.edge)}, fin);
  // What changes has nothing to do with it.
  const auto isClear = [&](int standing) {
    return standing >= 0 && !shape.IsChanged(standing) &&
           std::ranges::none_of(shape.FacesBeside(standing, nullptr),
                                [&](int beside) { return shape.IsChanged(beside); });
  };
  const auto placeAt = [&](const Net::Edge& edge, int end, int standing, bool isBefore) {
    const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle());
    const Vec3 way = OutwardAt(shape.before.faces[end], p) - OutwardAt(shape.before.faces[standing], p);
    return p + (isBefore ? -100 : 100) * kLinear * way;
  };
  // Some of the plane may go on past its end, and bound what stands there: nothing of that lies between.
  const auto isBoundOf = [&](int standing, const Vec3& p) {
    return Dot(OutwardAt(own, p), OutwardAt(shape.before.faces[standing], p)) < kSmooth &&
           HoldingOf(PatchOf(shape.before, face), own.surface->Point(own.surface->Nearest(p)));
  };
  if (ends.empty()) return {};
  const Grounds grounds(shape, face);
  std::vector<Foot> feet;
  for (const auto& [place, fin] : ends) {
    const auto [end, isBefore] = place;
    std::vector<Foot> there;
    for (const auto& [edge, isForward] : FinsRound(shape.before.faces[end])) {
      const int standing = shape.Sides()[edge].Other(end);
      if (!IsPassed(shape, face, edge, isBefore) || IsInner(shape, edge) == isBefore ||
          !EndsOnGround(shape, grounds, edge) || !isClear(standing))
        continue;
      const Vec3 p = placeAt(shape.before.edges[edge], end, standing, isBefore);
      if (isBefore || !isBoundOf(standing, p)) there.push_back({end, standing, p, !isBefore});
    }
    if (!there.empty() && (!isBefore || IsJoint(shape, face, fin))) feet.insert(feet.end(), there.begin(), there.end());
  }
  return feet;
}

}  // namespace toolkit
