/*
 * Intersects the surfaces under the two faces and keeps at most one of the resulting curves. The
 * constructor deletes the curves it does not keep, and the destructor deletes the kept one.
 */
#include "features/chamfers/UndersIntersectionCurve.h"

#include <limits>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"

namespace VOVERAD019 {

UndersIntersectionCurve::UndersIntersectionCurve(BXUtils& kernel, int face, std::pair<int, int> unders)
    : kernel_(kernel) {
  SurfaceIntersections meetings;
  kernel.SurfacesIntersect(kernel.EntityGetGeometry(unders.first), kernel.EntityGetGeometry(unders.second), meetings);
  Vec middle;
  Dir normal;
  if (meetings.curves.size() > 1) kernel.FaceGetMidPointAndNormal(face, middle, normal);
  double nearest = std::numeric_limits<double>::infinity();
  for (const SurfaceIntersections::Curve& meeting : meetings.curves) {
    double distance = 0;
    // A single curve is taken unmeasured. Of several at distances 5, 2 and 3, the first is kept,
    // then deleted for the second, and the third is deleted at once. A curve that cannot be
    // measured is dropped, so curve_ may stay 0.
    const bool isBetter = meetings.curves.size() == 1 ||
                          (kernel.CurveRangeLocalVector(meeting.curve, middle, distance) && distance < nearest);
    if (isBetter) {
      if (curve_) kernel.EntityDelete(curve_);
      curve_ = meeting.curve;
      nearest = distance;
    } else {
      kernel.EntityDelete(meeting.curve);
    }
  }
}

UndersIntersectionCurve::~UndersIntersectionCurve() {
  if (curve_) AnswerScope::TidyUp([this] { kernel_.EntityDelete(curve_); });
}

}  // namespace VOVERAD019
