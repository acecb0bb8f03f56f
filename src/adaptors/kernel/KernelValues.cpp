/*
 * Reads transforms, conics, offset curves and curve descriptors out of the kernel, and turns a
 * held descriptor back into a kernel curve. The constructors report no failure: where the kernel
 * gives no data, the members that it would have filled are not set here. Those that take a BXUtils
 * use the caller's, or one of their own when it is null.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/CurveDescriptor.h"

// Values that ask the kernel.

namespace VOVERAD019 {

Xform::Xform(int kernelTransform) {
  KernelMatrix matrix;
  if (BXUtils().TransfGetMatrix(kernelTransform, matrix)) SetFromKernelTransform(matrix);
}

// The kernel's transform is only a go-between: its matrix is read into out, then the entity is
// deleted so that none piles up. When none is made, out keeps its old value.
bool Xform::CreateReflection(Xform& out, const Vec& planePoint, const Dir& planeNormal) {
  BXUtils kernel;
  const KernelTag transf = kernel.TransfCreateReflection(planePoint, planeNormal);
  if (!transf) return false;
  out = Xform(transf);
  kernel.EntityDelete(transf);
  return true;
}

Xform Xform::Mirror(const Vec& planePoint, const Dir& planeNormal) const {
  Xform reflection;
  CreateReflection(reflection, planePoint, planeNormal);
  // With a reflection on either side, the two changes of handedness cancel, so a rotation comes
  // out as a rotation.
  return Xform(Xform(reflection, *this), reflection.Inverse());
}

ConicDef::ConicDef(int entity, BXUtils* kernel) {
  BXUtils own;
  BXUtils& asked = kernel ? *kernel : own;
  std::vector<Vec> points;
  double rho = 0;
  if (asked.ConicGetData(asked.EntityGetGeometry(entity), points, rho)) Set(points, rho);
}

OffsetCurveDefinition::OffsetCurveDefinition(int entity) {
  BXUtils kernel;
  int base = 0;
  if (!kernel.OffsetCurveGetUltimateBase(entity, base, &offset, &side)) return;
  const int geometry = kernel.EntityGetGeometry(base);
  baseClass = kernel.EntityGetGeometryClass(base);
  if (baseClass == EntityClass::Ellipse) kernel.EllipseGetDefinition(geometry, ellipse);
  if (baseClass == EntityClass::Bcurve) kernel.BcurveGetData(geometry, bcurve);
  if (baseClass == EntityClass::Conic) kernel.ConicAppendData(geometry, conic);
}

// A curve of another kind leaves the definition as it was built, and CreateCurve then answers 0.
CurveDescriptor::CurveDescriptor(int entity) {
  BXUtils kernel;
  const EntityClass kind = kernel.EntityGetGeometryClass(entity);
  if (kind == EntityClass::Bcurve) {
    kernel.BcurveGetData(kernel.EntityGetGeometry(entity), definition_.emplace<BcurveDef>());
  } else if (kind == EntityClass::Conic) {
    definition_ = ConicDef(entity, &kernel);
  } else if (kind == EntityClass::OffsetCurve) {
    definition_ = OffsetCurveDefinition(entity);
  }
}

int CurveDescriptor::CreateCurve(const QORBody& body, int partition, BXUtils* kernel) const {
  BXUtils own;
  BXUtils& maker = kernel ? *kernel : own;
  // It has a name so that it lives until the return; a temporary would be gone before the curve is
  // made.
  const CurrentPartitionSwitch current(partition);
  if (const auto* const curve = std::get_if<BcurveDef>(&definition_)) return maker.BcurveCreate(*curve, &body);
  if (const auto* const curve = std::get_if<ConicDef>(&definition_)) return maker.ConicCreate(*curve, &body);
  // Offset curves end here too: they are described, but not made anew.
  return 0;
}

}  // namespace VOVERAD019
