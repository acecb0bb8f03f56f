#pragma once

#include "geometry/Xform.h"

namespace VOVERAD019 {

class Interaction;
class SolutionChangeData;
class UpdateManager;

// What a solve does to one geometry.
class GeometryChangeForUpdate {
 public:
  // Kinds add up.
  enum Kind : int {
    Moved = 1,
    RadiusChanged = 2,
    MinorRadiusChanged = 4,
    HalfAngleChanged = 8,
    Combined = 0x100,     // with Moved: the matrix is no rigid motion
    ArcFlipped = 0x2000,  // runs on the other side of its ends
  };

  int GetChange() const { return change_; }
  void SetChange(int change) { change_ = change; }
  bool IsTransformOnly() const { return change_ == Moved || IsCombinedTransform(); }
  bool IsCombinedTransform() const { return change_ == (Moved | Combined); }
  // Amounts by which the sizes change. The radius also carries that of a half angle.
  double GetRadius() const { return radius_; }
  void SetRadius(double amount) { radius_ = amount; }
  double GetRadiusMinor() const { return minorRadius_; }
  void SetRadiusMinor(double amount) { minorRadius_ = amount; }

  const KernelMatrix& GetTransform() const { return transform_; }
  void SetTransform(const KernelMatrix& transform);
  void SetTransform(const Xform& transform) { SetTransform(transform.ToKernelTransform()); }
  // The kernel's transform, which the update manager makes on first use; without one, what is known already.
  int GetBXTransformTag(UpdateManager* update);
  bool IsBXTransformIdentity(UpdateManager* update);  // for what only moves

  // A new torus, moved and of the changed sizes, in the body of the old one, which stays. 0 when nothing changes or
  // none can be made. The change is recorded where the host wants to see it.
  static int ApplyToTorus(UpdateManager* update, Interaction& interaction, SolutionChangeData& changes,
                          GeometryChangeForUpdate& change, int torus);

 private:
  int change_ = 0;
  double radius_ = 0;
  double minorRadius_ = 0;
  KernelMatrix transform_ = Xform().ToKernelTransform();
  int transformTag_ = 0;  // of this transform, once asked for
  bool isTransformIdentity_ = false;
};

}  // namespace VOVERAD019
