#include "sheetmetal/Corner.h"

#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

bool FaceNormalsWithinRightAngle(int face, int otherFace, double* halfAngle) {
  Dir normal, other;
  BXUtils().FaceGetPlaneData(face, normal);
  BXUtils().FaceGetPlaneData(otherFace, other);
  const double half = AngleBetweenDirs(normal, other) / 2;
  if (halfAngle) *halfAngle = half;
  return half < std::numbers::pi / 4 - AngularTolerance;
}

}  // namespace VOVERAD019
