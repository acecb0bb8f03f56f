#include "toolkit/change/reading/Motion.h"

#include <algorithm>
#include <cmath>

namespace toolkit {

using namespace kernel;

bool SameMotion(const Transform& a, const Transform& b) {
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k < 4; ++k)
      if (std::abs(a.m[i][k] - b.m[i][k]) > (k == 3 ? kLinear : kAngular)) return false;
  return true;
}

bool IsShift(const Transform& motion) {
  Transform shift;
  for (int i = 0; i < 3; ++i) shift.m[i][3] = motion.m[i][3];
  return SameMotion(shift, motion);
}

namespace {

// The least motion between two planes: about the line in which they meet.
Transform LeastBetween(const Plane& from, const Plane& to) {
  const Vec3 turn = Cross(from.frame.z, to.frame.z);
  const double angle = std::atan2(Length(turn), Dot(from.frame.z, to.frame.z));
  const double height = from.Height(to.frame.origin);
  if (angle < kAngular) return Transform::Translation(height * from.frame.z);
  // From a place on the new plane down to the line.
  const Vec3 down = Unit(Cross(to.frame.z, turn));
  const double slope = Dot(down, from.frame.z);
  return Transform::Rotation(to.frame.origin - height / slope * down, Unit(turn), angle);
}

// A motion without the part that leaves the surface where it is.
Transform AcrossOf(const Transform& motion, const SurfacePtr& surface) {
  if (const auto* plane = As<Plane>(surface)) {
    if (IsShift(motion)) return Transform::Translation(Dot(motion.Point({}), plane->frame.z) * plane->frame.z);
    const SurfacePtr moved = surface->Transformed(motion);
    const Plane& to = *As<Plane>(moved);
    const bool isTurnedOver = Parallel(plane->frame.z, to.frame.z) && Dot(plane->frame.z, to.frame.z) < 0;
    return isTurnedOver ? motion : LeastBetween(*plane, to);  // then they do not meet
  }
  const auto* cylinder = As<Cylinder>(surface);
  if (!cylinder || !IsShift(motion)) return motion;
  const Vec3 way = motion.Point({});
  return Transform::Translation(way - Dot(way, cylinder->frame.z) * cylinder->frame.z);
}

}  // namespace

std::optional<Motion> MotionWith(const Motions& motions, const Net& before, std::span<const int> faces) {
  std::vector<Transform> distinct;
  for (const int face : faces) {
    if (!motions[face]) continue;
    const Transform motion = AcrossOf(*motions[face], before.faces[face].surface);
    const auto isKnown = [&](const Transform& known) { return SameMotion(known, motion); };
    if (std::none_of(distinct.begin(), distinct.end(), isKnown)) distinct.push_back(motion);
  }
  if (distinct.empty()) return std::nullopt;
  Transform all;
  for (const Transform& motion : distinct) all = all.Then(motion);
  return Motion(all, false);
}

std::optional<Transform> CommonMotion(const SurfacePtr& a, const Transform& motionOfA, const SurfacePtr& b,
                                      const Transform& motionOfB) {
  if (SameMotion(motionOfA, motionOfB)) return motionOfA;
  if (!IsShift(motionOfA) || !IsShift(motionOfB)) {
    // One may have turned on the other, as a flange does on the plane in which it ends.
    const auto leadsTo = [](const SurfacePtr& surface, const Transform& motion, const Transform& own) {
      return Coincident(*surface->Transformed(motion), *surface->Transformed(own)) != Facing::No;
    };
    if (leadsTo(b, motionOfA, motionOfB)) return motionOfA;
    return leadsTo(a, motionOfB, motionOfA) ? std::optional(motionOfB) : std::nullopt;
  }
  const Transform acrossA = AcrossOf(motionOfA, a), acrossB = AcrossOf(motionOfB, b);
  // A short way hardly leaves a face that hardly leans, as one that was written with few decimals. But an edge between
  // the two has to lie on both afterwards.
  const auto leads = [](const Transform& motion, const SurfacePtr& surface, const Transform& across) {
    return Distance(AcrossOf(motion, surface).Point({}), across.Point({})) < kLinear / 100;
  };
  const auto isCommon = [&](const Transform& both) { return leads(both, a, acrossA) && leads(both, b, acrossB); };
  const Transform both = SameMotion(acrossA, acrossB) ? acrossA : acrossA.Then(acrossB);
  if (isCommon(both)) return both;
  // Where they lie askew, as the fillets beside a cut corner, one slides along itself until the other is right, too.
  const auto slide = [](const SurfacePtr& sliding, const Transform& across, const SurfacePtr& other,
                        const Transform& acrossOther) -> std::optional<Transform> {
    const auto* cylinder = As<Cylinder>(sliding);
    if (!cylinder) return std::nullopt;
    const Vec3 way = AcrossOf(Transform::Translation(cylinder->frame.z), other).Point({});
    const Vec3 lacking = acrossOther.Point({}) - AcrossOf(across, other).Point({});
    if (Length(way) < kSmooth) return std::nullopt;
    return across.Then(Transform::Translation(Dot(lacking, way) / Dot(way, way) * cylinder->frame.z));
  };
  for (const auto& slid : {slide(a, acrossA, b, acrossB), slide(b, acrossB, a, acrossA)})
    if (slid && isCommon(*slid)) return slid;
  return std::nullopt;
}

std::optional<Motion> MotionOfRing(const Surface& from, const Surface& to) {
  const auto *ring = As<Torus>(from), *resized = As<Torus>(to);
  if (!ring || !resized || !Parallel(ring->frame.z, resized->frame.z)) return std::nullopt;
  return Motion(Transform::Translation(resized->frame.origin - ring->frame.origin), false);
}

}  // namespace toolkit
