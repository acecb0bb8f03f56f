/*
 * Tells whether any of a set of changed faces lies on different sides of a place before and after
 * the change. The constructor sorts the faces into stacks of parallel planes, two grids of round
 * faces and a rest, and HaveGoneBy then searches the stacks, looks up the grids and tests the rest
 * one by one. The old place is held against the old surfaces and the new place against the wished
 * ones.
 */
#include "toolkit/change/passing/Passers.h"

#include <algorithm>

namespace toolkit {

using namespace kernel;

// A cylinder has no ends, so it is cut to half the room's diagonal either way from the room's
// centre, which covers the room however the axis leans.
Box EnclosedBy(const Surface& surface, const Box& room) {
  const Domain all = surface.Parameters();
  if (As<Sphere>(surface) || As<Torus>(surface)) return surface.Bounds({all.u, all.v});
  const auto* cylinder = As<Cylinder>(surface);
  if (!cylinder) return {};
  const double middle = Dot(room.Centre() - cylinder->frame.origin, cylinder->frame.z), reach = room.Diagonal() / 2;
  return surface.Bounds({all.u, {middle - reach, middle + reach}});
}

namespace {

double CellSizeFor(const Shape& shape, const std::set<int>& faces, const Box& room) {
  std::vector<double> sizes;
  for (const int face : faces)
    if (const Box box = EnclosedBy(*shape.before.faces[face].surface, room); !box.IsEmpty())
      sizes.push_back(box.Common(room).Diagonal());
  return BoxGrid::CellSizeFor(sizes);
}

}  // namespace

Passers::Passers(const Shape& shape, const std::set<int>& faces, const Box& room)
    : shape_(shape), were_(CellSizeFor(shape, faces, room)), are_(were_) {
  for (const int face : faces)
    if (!AddPlane(face) && !AddRound(face, room)) others_.push_back(face);
  // HaveGoneBy searches the heights by halves, which needs them ascending.
  for (Stack& stack : stacks_) std::ranges::sort(stack.heights);
}

bool Passers::AddPlane(int face) {
  const auto *was = As<Plane>(shape_.before.faces[face].surface), *is = As<Plane>(shape_.wished.faces[face].surface);
  const auto isAlong = [&](const Vec3& normal) { return Length(was->frame.z - normal) < kAngular; };
  if (!was || !is || !isAlong(is->frame.z)) return false;
  const double shift = was->Height(is->frame.origin);
  auto stack = std::ranges::find_if(
      stacks_, [&](const Stack& known) { return isAlong(known.normal) && std::abs(shift - known.shift) < kLinear; });
  if (stack == stacks_.end()) stack = stacks_.insert(stack, {was->frame.z, shift, {}});
  // Measured along the stack's normal rather than the plane's own, so that all heights in it
  // compare.
  stack->heights.push_back(Dot(was->frame.origin, stack->normal));
  return true;
}

// Those on one surface count once: hundreds of ribs may end there.
bool Passers::AddRound(int face, const Box& room) {
  const SurfacePtr &was = shape_.before.faces[face].surface, &is = shape_.wished.faces[face].surface;
  Box before = EnclosedBy(*was, room), now = EnclosedBy(*is, room);
  if (before.IsEmpty() || now.IsEmpty()) return false;
  before = before.Common(room), now = now.Common(room);
  const auto isSame = [&](int other) {
    return Coincident(*was, *shape_.before.faces[other].surface) == Facing::Same &&
           Coincident(*is, *shape_.wished.faces[other].surface) == Facing::Same;
  };
  // A face on the same surface has a box round this centre too, so one look there finds it.
  if (std::ranges::any_of(were_.Meeting({before.Centre(), before.Centre()}), isSame)) return true;
  were_.Put(face, before), are_.Put(face, now);
  return true;
}

bool Passers::HasGoneBy(int face, const Vec3& from, const Vec3& to) const {
  return (SideOf(*shape_.before.faces[face].surface, from) < 0) != (SideOf(*shape_.wished.faces[face].surface, to) < 0);
}

bool Passers::HaveGoneBy(const Vec3& from, const Vec3& to) const {
  // With heights 0 and 10 and a shift of 3, going from 5 to 14 compares 5 with 11: the plane at 10
  // was passed. Going to 12 compares 5 with 9, and none was.
  const auto isBetween = [&](const Stack& stack) {
    const auto firstAbove = [&](double height) { return std::ranges::upper_bound(stack.heights, height + kLinear); };
    return firstAbove(Dot(from, stack.normal)) != firstAbove(Dot(to, stack.normal) - stack.shift);
  };
  const auto hasGoneBy = [&](int face) { return HasGoneBy(face, from, to); };
  return std::ranges::any_of(stacks_, isBetween) || std::ranges::any_of(others_, hasGoneBy) ||
         std::ranges::any_of(were_.Meeting({from, from}), hasGoneBy) ||
         std::ranges::any_of(are_.Meeting({to, to}), hasGoneBy);
}

}  // namespace toolkit
