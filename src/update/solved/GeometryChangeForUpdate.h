#pragma once

#include <optional>

#include "geometry/EntityClass.h"
#include "update/solved/CurveChangeData.h"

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
    BcurveChanged = 0x10,
    Combined = 0x100,  // with Moved: the matrix is no rigid motion
    ConicChanged = 0x1000,
    ArcFlipped = 0x2000,  // runs on the other side of its ends
    OffsetCurveChanged = 0x4000,
    Collapsed = 0x8000,  // the edge has no length any more
  };

  // Geometry that takes the place of the old one, which does not move.
  struct Replacement {
    enum class Kind : int { Plane = 1, Surface, Blend };  // a blend gets the radius of the change
    Kind kind = Kind::Plane;
    Vec position;  // of the plane
    Dir normal;
    int surface = 0;
    bool isSameSense = true;
    bool isMergedInto = false;  // the neighbours that lie on the new surface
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

  const std::optional<Replacement>& GetReplacement() const { return replacement_; }
  void SetReplacement(const Replacement& replacement) { replacement_ = replacement; }
  bool UseReplacementForTransform() const { return replacement_.has_value(); }
  // Geometry of the class can be changed by a transform alone, which may scale.
  bool CanUseCombinedTransform(EntityClass entityClass) const;
  // Brings a new radius of the curve into the transform. False when there is none for it.
  bool CombineTransform(UpdateManager& update, int curve);

  // Solved curves. Whoever fills one in also sets its kind.
  const BcurveChangeData& GetBcurveChangedData() const { return curves_.bcurve; }
  const ConicDef& GetConicChangedData() const { return curves_.conic; }
  const OffsetCurveChangeData& GetOffsetCurveChangedData() const { return curves_.offsetCurve; }
  void SetSolvedBcurveData(const BcurveDef& curve) { curves_.bcurve.curve = curve; }
  void SetBcurveEndEntityTransform(int end, const Vec& translation) {
    curves_.bcurve.endTranslations[end] = translation;
  }
  void SetBcurveEndEntityTangentDir(int end, const Dir& tangent) { curves_.bcurve.endTangents[end] = tangent; }
  void SetSolvedConicData(const std::vector<Vec>& points, double rho) { curves_.conic.Set(points, rho); }
  void SetSolvedOffsetCurveData(QOR::OffsetCurveSide side, double distance) {
    curves_.offsetCurve.side = side;
    curves_.offsetCurve.distance = distance;
  }
  void SetRequiredOffsetCurveParameterValues(std::vector<double> values) {
    curves_.offsetCurve.requiredParameters = std::move(values);
  }

  // The same change of something that stands elsewhere: the frame takes the one place to the other.
  void TransformSolvedGeometry(const Xform& frame);
  void ConvertTransformBetweenFrames(const Xform& outer, const Xform& inner);  // inner applies first, outer last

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
  std::optional<Replacement> replacement_;
  CurveChangeData curves_;
};

}  // namespace VOVERAD019
