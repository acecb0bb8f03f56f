#include "toolkit/change/StandingBeside.h"

#include <algorithm>

#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether the faces at an edge stand up from each other.
bool IsInner(const Shape& shape, int edge) {
  const Around& around = shape.Neighbours();
  return !IsSmooth(shape.before, around, edge) && !IsConvex(shape.before, around, edge);
}

// Whether a plane rises from another face, or comes down to it but not past it.
bool IsGroundOf(const Shape& shape, int face, int ground) {
  const Net::Face &was = shape.before.faces[face], &is = shape.wished.faces[face], &other = shape.before.faces[ground];
  const auto isFoot = [&](const Net::Fin& fin) {
    return shape.Sides()[fin.edge].Other(face) == ground && IsInner(shape, fin.edge);
  };
  const bool isBeneath = As<Plane>(other.surface) && SamePoint(OutwardAt(was, {}), OutwardAt(other, {})) &&
                         SideOf(other, is.surface->Point({})) > 0;
  return !shape.IsChanged(ground) && (isBeneath || std::ranges::any_of(FinsRound(was), isFoot));
}

// Whether both faces at an edge stand on the ground of a plane where it ends.
bool EndsOnGround(const Shape& shape, int face, int edge) {
  const auto [left, right] = shape.Sides()[edge];
  const auto standsOn = [&](int vertex, int side, int ground) {
    return std::ranges::any_of(shape.Neighbours().edges[vertex], [&](int foot) {
      const Around::Sides& sides = shape.Sides()[foot];
      return (sides == Around::Sides{side, ground} || sides == Around::Sides{ground, side}) && IsInner(shape, foot);
    });
  };
  const auto isOnGround = [&, left = left, right = right](int vertex) {
    return vertex >= 0 && std::ranges::any_of(shape.Neighbours().faces[vertex], [&](int ground) {
             return standsOn(vertex, left, ground) && standsOn(vertex, right, ground) &&
                    IsGroundOf(shape, face, ground);
           });
  };
  return isOnGround(shape.before.edges[edge].start) || isOnGround(shape.before.edges[edge].end);
}

// Whether a neighbour ends a plane, so that nothing of that lies before it.
bool IsEnd(const Shape& shape, int face, const Net::Fin& fin) {
  const int end = shape.Sides()[fin.edge].Other(face);
  return end >= 0 && !shape.IsChanged(end) && As<Plane>(shape.before.faces[end].surface) &&
         IsConvex(shape.before, shape.Neighbours(), fin.edge) &&
         std::ranges::all_of(FinsRound(shape.before.faces[face]), [&](const Net::Fin& own) {
           return SideOf(shape.before.faces[end], ArcOf(shape.before, own).Start()) <= 0;
         });
}

// Whether some of an edge lies between the old place of a plane and the new one.
bool IsPassed(const Shape& shape, int face, int edge) {
  const Net::Edge& own = shape.before.edges[edge];
  bool hasLeft = false, isAhead = false;
  for (const double share : {0.0, 0.5, 1.0}) {
    const Vec3 p = own.curve->Point(IntervalOf(own).At(share));
    hasLeft = hasLeft || SideOf(shape.before.faces[face], p) < 0;
    isAhead = isAhead || SideOf(shape.wished.faces[face], p) > 0;
  }
  return hasLeft && isAhead;
}

}  // namespace

std::vector<Foot> FindFeetBeside(const Shape& shape, int face) {
  if (!As<Plane>(shape.before.faces[face].surface) || !As<Plane>(shape.wished.faces[face].surface)) return {};
  std::set<int> ends;
  for (const Net::Fin& fin : FinsRound(shape.before.faces[face]))
    if (IsEnd(shape, face, fin)) ends.insert(shape.Sides()[fin.edge].Other(face));
  // What changes has nothing to do with it.
  const auto isClear = [&](int standing) {
    return standing >= 0 && !shape.IsChanged(standing) &&
           std::ranges::none_of(shape.FacesBeside(standing, nullptr),
                                [&](int beside) { return shape.IsChanged(beside); });
  };
  std::vector<Foot> feet;
  for (const int end : ends)
    for (const Net::Fin& fin : FinsRound(shape.before.faces[end])) {
      const int standing = shape.Sides()[fin.edge].Other(end);
      if (IsPassed(shape, face, fin.edge) && IsInner(shape, fin.edge) && EndsOnGround(shape, face, fin.edge) &&
          isClear(standing))
        feet.push_back({fin.edge, end, standing});
    }
  return feet;
}

}  // namespace toolkit
