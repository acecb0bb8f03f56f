#include "adaptors/kernel/BXUtils.h"
#include "geometry/ConicDef.h"
#include "geometry/Xform.h"

// Values that ask the kernel.

namespace VOVERAD019 {

Xform::Xform(int kernelTransform) {
  KernelMatrix matrix;
  if (BXUtils().TransfGetMatrix(kernelTransform, matrix)) SetFromKernelTransform(matrix);
}

bool Xform::CreateReflection(Xform& out, const Vec& planePoint, const Dir& planeNormal) {
  BXUtils kernel;
  const KernelTag transf = kernel.TransfCreateReflection(planePoint, planeNormal);
  if (!transf) return false;
  out = Xform(transf);
  kernel.EntityDelete(transf);
  return true;
}

Xform Xform::Mirror(const Vec& planePoint, const Dir& planeNormal) const {
  Xform mirror;
  CreateReflection(mirror, planePoint, planeNormal);
  return Xform(mirror, Xform(*this, mirror.Inverse()));
}

ConicDef::ConicDef(int entity, BXUtils* kernel) {
  BXUtils own;
  BXUtils& asked = kernel ? *kernel : own;
  std::vector<Vec> points;
  double rho = 0;
  if (asked.ConicGetData(asked.EntityGetGeometry(entity), points, rho)) Set(points, rho);
}

}  // namespace VOVERAD019
