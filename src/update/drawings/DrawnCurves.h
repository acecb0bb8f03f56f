#pragma once

#include <optional>

#include "solver/geometry/GeometryData.h"
#include "update/solved/GeometryChangeForUpdate.h"

// Curves of drawings, and what a solve does to them. But for the changes they are lines, circles and ellipses in one
// plane.
namespace VOVERAD019 {

inline constexpr int kNewRadii = GeometryChangeForUpdate::RadiusChanged | GeometryChangeForUpdate::MinorRadiusChanged;
inline constexpr int kNewCurve = GeometryChangeForUpdate::BcurveChanged | GeometryChangeForUpdate::ConicChanged;

Vec Move(const GeometryChangeForUpdate& change, Vec position);
GeometryData Apply(const GeometryChangeForUpdate& change, const GeometryData& curve);
GeometryChangeForUpdate ShiftBy(const Vec& way);
bool IsMirror(const KernelMatrix& matrix);  // about its axis a mirrored arc runs the other way

inline bool IsLine(const GeometryData& curve) { return curve.GetEffectiveKind() == DimSysGTypeLine; }
inline bool IsCircle(const GeometryData& curve) { return curve.GetEffectiveKind() == DimSysGTypeCircle; }
inline bool IsEllipse(const GeometryData& curve) { return curve.GetEffectiveKind() == DimSysGTypeEllipse; }

// An ellipse is a circle where its plane is stretched across its reference direction. What lies on it or follows there
// does so here.
class Stretched {
 public:
  explicit Stretched(const GeometryData& ellipse);

  Vec To(const Vec& place) const;
  Vec From(const Vec& place) const;
  GeometryData GetCircle() const { return GeometryData::CreateCircle(centre_, axis_, radius_); }

 private:
  Vec centre_, across_;
  Dir axis_;
  double radius_, factor_;
};

Vec Project(const GeometryData& curve, const Vec& position);
bool LiesOn(const GeometryData& curve, const Vec& position);
Vec GetTangent(const GeometryData& curve, const Vec& position);

// Where a circle or an ellipse touches a line or a circle, beside a place; elsewhere none. All places near it seem to
// lie on both.
std::optional<Vec> FindTouch(const GeometryData& one, const GeometryData& other, const Vec& near);

// A circle crosses a line or another circle twice: into one turns the other left there, and right here. Of a place
// beside one of the crossings, that beside the one where they turn as the two before them did.
Vec KeepCrossing(const GeometryData& circleBefore, const GeometryData& otherBefore, const Vec& placeBefore,
                 const GeometryData& circle, const GeometryData& other, const Vec& place);

}  // namespace VOVERAD019
