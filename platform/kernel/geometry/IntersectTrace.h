#pragma once

#include "kernel/geometry/Intersect.h"

namespace kernel {

// Brings points onto two surfaces at once.
class TwoSurfaces {
 public:
  // Over: how far above each surface the points are to lie.
  TwoSurfaces(const Surface& a, const Surface& b, Uv footA = kNoGuess, Uv footB = kNoGuess,
              std::array<double, 2> over = {})
      : a_(&a), b_(&b), over_(over), feet_{footA, footB} {}

  // Runs to the nearest common point, or to that in the plane across a direction. False when there is none near,
  // or when the surfaces touch there.
  bool Pull(Vec3& p, const Vec3* across = nullptr);

  // Normals at the last point pulled.
  const Vec3& NormalA() const { return normals_[0]; }
  const Vec3& NormalB() const { return normals_[1]; }
  const Uv* FootA() const { return &feet_[0]; }
  const Uv* FootB() const { return &feet_[1]; }
  // Whether a common point lies on both, not farther beyond an end of one.
  bool Holds(const Vec3& p, double beyond = kLinear) const;

 private:
  bool PullFromFeet(Vec3& p, const Vec3* across);
  bool Solve(const Vec3& p, const Vec3& start, const Vec3* across, const double (&heights)[2], Vec3& step) const;

  const Surface *a_, *b_;
  std::array<double, 2> over_;
  Vec3 normals_[2];
  Uv feet_[2];
};

// Follows the curves in which two surfaces meet inside a box. For surfaces without a closed form.
void Trace(const SurfacePtr& a, const SurfacePtr& b, const Box& within, std::vector<MeetingPiece>& pieces);

// The curve followed farther at its ends; null when the surfaces part before.
CurvePtr ExtendTraced(const IntersectionCurve& curve, const Interval& needed);

}  // namespace kernel
