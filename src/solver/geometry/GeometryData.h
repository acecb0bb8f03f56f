#pragma once

#include <memory>
#include <optional>

#include "common/CopyOnWrite.h"
#include "geometry/EntityClass.h"
#include "geometry/GeometrySubtype.h"
#include "geometry/Xform.h"
#include "host/Names.h"
#include "interaction/base/RefDefPair.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class ConicDef;
struct BcurveDef;

// The analytic geometry of one entity, by value: read from the kernel once, then compared, moved and mirrored without
// it. What is seen in an instance is where the instance puts it.
class GeometryData {
 public:
  GeometryData() = default;  // no geometry
  explicit GeometryData(const RefDefPair& pair) { SetGeometryData(pair, GeometrySubtype::Whole); }
  // False without a geometry of a known kind, or of one that does not have the subtype.
  bool SetGeometryData(RefDefPair pair, GeometrySubtype subtype);

  // Geometry of no entity.
  static GeometryData CreatePoint(const Vec& position);
  static GeometryData CreateLine(const Vec& position, const Dir& direction);
  static GeometryData CreatePlane(const Vec& position, const Dir& normal);
  static GeometryData CreatePlane(const Dir& normal, double distance);
  static GeometryData CreateCircle(const Vec& centre, const Dir& axis, double radius);
  static GeometryData CreateCylinder(const Vec& position, const Dir& axis, double radius);
  static GeometryData CreateCone(const Vec& position, const Dir& axis, double radius, double halfAngle);
  static GeometryData CreateSphere(const Vec& centre, const Dir& direction, double radius);
  static GeometryData CreateTorus(const Vec& centre, const Dir& axis, double majorRadius, double minorRadius);

  const RefDefPair& GetRefDefPair() const { return pair_; }
  const Vec& GetPosition() const { return position_; }
  const Dir& GetDirection() const { return direction_; }  // of a line or an axis, normal of a surface's plane
  Dir GetOrientedNormal() const { return faceSense_ < 0 ? -direction_ : direction_; }  // as the face looks
  int GetFaceSense() const { return faceSense_; }  // 1, -1 against its surface, 0 for no planar face
  double GetRadius() const { return radius_; }     // the major one; of a cone that at the position
  void SetRadius(double radius) { radius_ = radius; }
  double GetMinorRadius() const { return minorRadius_; }
  double GetHalfAngle() const { return halfAngle_; }
  const BcurveDef* GetBcurveDef() const { return rare_->bcurve.get(); }  // null but for a B-curve
  const ConicDef* GetConicDef() const { return rare_->conic.get(); }     // null but for a conic
  bool GetOffsetCurveData(double& offset, DimSysOffsetCurveSide& side, RefDefPair& base) const;
  bool GetConeApex(Vec& apex) const;

  // The major direction of an ellipse, the x direction of a plane; null when there is none.
  const Dir* GetReferenceDirection() const { return rare_->referenceDirection ? &*rare_->referenceDirection : nullptr; }
  bool SetReferenceDirection(const Dir& direction);  // only a perpendicular one
  bool CalculateReferenceDirection();                // of a plane, from the kernel, in the assembly

  // Both count the subtype: the axis of a circle is a line. The kind says it in the solver's words.
  QOR::GeometricFindGeometryType GetType() const;
  DimSysGType GetEffectiveKind() const;
  GeometrySubtype GetSubType() const { return subtype_; }
  bool SetSubType(GeometrySubtype subtype);  // false, and no change, when the geometry has none
  bool HasAxis() const;
  bool HasCentre() const;

  // Equal as point sets, within the tolerances. Free-form curves never are.
  static bool AreGeometriesIdentical(const GeometryData& a, const GeometryData& b);

  // Changed copies. A mirror image belongs to no entity.
  GeometryData Transform(const Xform& x) const;
  GeometryData Mirror(const GeometryData& plane) const;
  enum Change : int { Moved = 1, RadiusChanged = 2, MinorRadiusChanged = 4 };
  GeometryData ApplyGeometryChange(int changes, const KernelMatrix& matrix, double radiusChange,
                                   double minorRadiusChange) const;

 private:
  struct Kind;

  GeometryData(EntityClass entityClass, const Vec& position, const Dir& direction);
  void SetKind(const Kind& kind);
  bool SetNone();

  RefDefPair pair_;
  Vec position_;
  Dir direction_{1, 0, 0};
  double radius_ = 0.1;
  double minorRadius_ = 0;
  double halfAngle_ = 0;
  int faceSense_ = 0;
  DimSysGType kind_ = DimSysGTypeCylinder;
  QOR::GeometricFindGeometryType type_ = kNoGeometry;  // of the whole
  GeometrySubtype subtype_ = GeometrySubtype::Whole;

  // What few kinds have.
  struct Rare {
    std::optional<Dir> referenceDirection;
    double offset = 0;  // of an offset curve: from its ultimate base
    DimSysOffsetCurveSide offsetSide = DimSysOffsetCurveSideFirst;
    int offsetBase = 0;
    std::shared_ptr<const ConicDef> conic;
    std::shared_ptr<const BcurveDef> bcurve;
  };
  CopyOnWrite<Rare> rare_;

  static constexpr QOR::GeometricFindGeometryType kNoGeometry{12};
};

}  // namespace VOVERAD019
