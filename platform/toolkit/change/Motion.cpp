#include "toolkit/change/Motion.h"

#include <algorithm>
#include <cmath>

namespace toolkit {

using namespace kernel;

bool SameMotion(const Transform& a, const Transform& b) {
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k < 4; ++k)
      if (std::abs(a.m[i][k] - b.m[i][k]) > 1e-12) return false;
  return true;
}

bool IsShift(const Transform& motion) {
  Transform shift;
  for (int i = 0; i < 3; ++i) shift.m[i][3] = motion.m[i][3];
  return SameMotion(shift, motion);
}

namespace {

// A shift without the part that leaves the surface where it is.
Transform AcrossOf(const Transform& motion, const Surface& surface) {
  if (!IsShift(motion)) return motion;
  const Vec3 way = motion.Point({});
  if (const auto* plane = As<Plane>(surface)) return Transform::Translation(Dot(way, plane->frame.z) * plane->frame.z);
  const auto* cylinder = As<Cylinder>(surface);
  return cylinder ? Transform::Translation(way - Dot(way, cylinder->frame.z) * cylinder->frame.z) : motion;
}

}  // namespace

std::optional<Motion> MotionWith(const Motions& motions, const Net& before, std::span<const int> faces) {
  std::vector<Transform> distinct;
  for (const int face : faces) {
    if (!motions[face]) continue;
    const Transform motion = AcrossOf(*motions[face], *before.faces[face].surface);
    const auto isKnown = [&](const Transform& known) { return SameMotion(known, motion); };
    if (std::none_of(distinct.begin(), distinct.end(), isKnown)) distinct.push_back(motion);
  }
  if (distinct.empty()) return std::nullopt;
  Transform all;
  for (const Transform& motion : distinct) all = all.Then(motion);
  return Motion(all, false);
}

}  // namespace toolkit
