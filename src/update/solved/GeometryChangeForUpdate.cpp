/*
 * Describes what a solve does to one geometry and turns it into what the kernel takes: a single
 * transform where the shape allows it, or a new torus. A mask of kinds says which of the matrix,
 * the size amounts and the curve data count. The kernel's transform is made from the matrix on
 * demand and kept by its tag, so a new matrix must come in through SetTransform, which forgets
 * that tag.
 */
#include "update/solved/GeometryChangeForUpdate.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "solver/SolutionChangeData.h"
#include "solver/dimsys/Transitions.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

void GeometryChangeForUpdate::SetTransform(const KernelMatrix& transform) {
  transform_ = transform;
  transformTag_ = 0;
}

int GeometryChangeForUpdate::GetBXTransformTag(UpdateManager* update) {
  if (transformTag_ || !update) return transformTag_;
  transformTag_ = update->GetOrCreateBXTransform(transform_);
  KernelMatrix matrix{};
  // The test is exact and holds only for a plain move: Moved with RadiusChanged gives 3 and is
  // never an identity. The answer is worked out along with the tag, so the kind must be set before
  // the first request.
  isTransformIdentity_ = change_ == Moved && BXUtils().TransfGetMatrix(transformTag_, matrix) &&
                         matrix == Xform::Identity().ToKernelTransform();
  return transformTag_;
}

bool GeometryChangeForUpdate::IsBXTransformIdentity(UpdateManager* update) {
  GetBXTransformTag(update);
  return isTransformIdentity_;
}

bool GeometryChangeForUpdate::CanUseCombinedTransform(EntityClass entityClass) const {
  if (replacement_ || change_ == BcurveChanged || change_ == ConicChanged || change_ & OffsetCurveChanged) return false;
  // An equal scale changes both radii by one factor, so it cannot give a torus or an ellipse a new
  // size in just one of them. It also keeps angles, which rules out a new half angle of a cone.
  if (entityClass == EntityClass::Torus || entityClass == EntityClass::Ellipse) {
    return !(change_ & (RadiusChanged | MinorRadiusChanged));
  }
  return entityClass != EntityClass::Cone || !(change_ & HalfAngleChanged);
}

// The radius changes about the centre, before the curve moves.
bool GeometryChangeForUpdate::CombineTransform(UpdateManager& update, int curve) {
  BXUtils kernel;
  if (!CanUseCombinedTransform(kernel.EntityGetGeometryClass(curve))) return false;
  if (change_ & RadiusChanged) {
    KernelMatrix matrix;
    // The scaling is made only to read its matrix and is then deleted. It has to come before the
    // move: with a factor of 1.2 applied last, a shift of 5 would become 6.
    const int scaling = kernel.TransfCreateEqualScale(curve, radius_);
    if (!scaling || !kernel.TransfGetMatrix(scaling, matrix)) return false;
    kernel.EntityDelete(scaling);
    SetTransform(change_ & Moved ? Compose(matrix, transform_) : matrix);
  }
  // No change at all succeeds without a transform. Otherwise success depends on the kernel's
  // transform being made.
  return !change_ || GetBXTransformTag(&update);
}

void GeometryChangeForUpdate::TransformSolvedGeometry(const Xform& frame) {
  if (change_ == BcurveChanged) curves_.bcurve.curve.Transform(frame);
  if (change_ == ConicChanged) curves_.conic.Transform(frame);
}

void GeometryChangeForUpdate::ConvertTransformBetweenFrames(const Xform& outer, const Xform& inner) {
  // With inner shifting by -10 along x and outer by 10, a rotation about the origin becomes one
  // about x = 10. Unchanged geometry keeps its matrix, because the two frames need not cancel out.
  if (change_) SetTransform(Compose(Compose(inner.ToKernelTransform(), transform_), outer.ToKernelTransform()));
}

int GeometryChangeForUpdate::ApplyToTorus(UpdateManager* update, Interaction& interaction, SolutionChangeData& changes,
                                          GeometryChangeForUpdate& change, int torus) {
  const bool isMoved = change.change_ & Moved;
  const bool isRadiusChanged = change.change_ & RadiusChanged;
  const bool isMinorRadiusChanged = change.change_ & MinorRadiusChanged;
  if (!isMoved && !isRadiusChanged && !isMinorRadiusChanged) return 0;

  const int transform = isMoved ? change.GetBXTransformTag(update) : 0;
  const bool isRecorded = BaseOf(interaction).GetPreviewMode() != QOR::PreviewModeOff ||
                          BaseOf(interaction).GetSolutionDataMode() == QOR::SolutionDataModeOn;
  // Recording comes before the torus is made, so the change is noted even if the creation then
  // gives 0.
  if (isRecorded) {
    if (transform) changes.AddEntityTransform(torus, change.transform_);
    if (isRadiusChanged) changes.AddEntityMajorRadiusChange(torus, change.radius_);
    if (isMinorRadiusChanged) changes.AddEntityMinorRadiusChange(torus, change.minorRadius_);
  }

  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  GeometryDefinition shape;
  kernel.EntityGetGeometryDefinition(torus, shape);
  // Amounts are added to the sizes read from the old torus, and only where their kind is set:
  // radius 20 with an amount of 3 gives 23, while an unflagged minor radius of 5 stays 5.
  const double radius = shape.radius + (isRadiusChanged ? change.radius_ : 0);
  const double minorRadius = shape.minorRadius + (isMinorRadiusChanged ? change.minorRadius_ : 0);
  const QORBody body = BaseOf(interaction).EntityGetParentBody(torus);
  bool sense = false;
  return kernel.TorusCreateFromTorus(torus, radius, minorRadius, transform, sense, &body);
}

}  // namespace VOVERAD019
