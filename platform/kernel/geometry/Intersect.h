// Where curves and surfaces meet. Answers are exact to rounding; what lies closer than the precision touches.
#pragma once

#include <optional>

#include "kernel/geometry/Surface.h"

namespace kernel {

struct MeetingPiece {
  CurvePtr curve;        // null: the surfaces meet in a point only
  Interval interval;     // finite; a full period of a closed curve
  Vec3 point;            // of the lone point, else the start
  bool touches = false;  // the surfaces do not cross there
};
struct Meeting {
  bool coincident = false;  // one surface lies in the other; there are no pieces then
  std::vector<MeetingPiece> pieces;
};
// Lines, circles and ellipses where the surfaces meet in such, else intersection curves. Pieces come in the order
// of their start's parameters on the first surface. Those that miss the box are left out; of the others at least
// the part within it is answered.
constexpr Box kEverywhere{{-kEndless, -kEndless, -kEndless}, {kEndless, kEndless, kEndless}};
Meeting IntersectSurfaces(const SurfacePtr& a, const SurfacePtr& b, const Box& within = kEverywhere);

// Only those in which one goes on as the other, as a fillet does round a corner: no search is needed for them.
std::vector<MeetingPiece> FindJoints(const Surface& a, const Surface& b, const Box& within);

// The line in which a plane and a cone touch, told by the distance between them from one place to the other: over a
// short way their directions are no more exact than that. Null where they part or cross, and for other surfaces.
CurvePtr TouchingLine(const Surface& a, const Surface& b, const Vec3& from, const Vec3& to);

struct CurveHit {
  double t = 0;
  Uv uv;
  Vec3 point;
  bool touches = false;
};
// Ascending along the curve, ends included. A stretch that lies in the surface gives its two ends, as touching.
std::vector<CurveHit> IntersectCurve(const Curve&, const Interval&, const Surface&);

struct CurvesHit {
  double ta = 0, tb = 0;
  Vec3 point;
  bool overlaps = false;  // end of a stretch that the curves share
};
// Ascending along the first curve.
std::vector<CurvesHit> IntersectCurves(const Curve& a, const Interval&, const Curve& b, const Interval&);

// The point common to three surfaces next to a given one. None when two of them touch there.
std::optional<Vec3> TriplePoint(const Surface& a, const Surface& b, const Surface& c, const Vec3& near);

struct CurvePiece {
  CurvePtr curve;
  Interval interval;
};
// The feet of a curve's points on a surface, in the curve's direction. A curve that lies in the surface is
// answered itself. None when it shrinks to a point.
std::optional<CurvePiece> ProjectCurve(const CurvePtr&, const Interval&, const SurfacePtr&);

}  // namespace kernel
