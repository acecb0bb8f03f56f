/*
 * Finds projections, tangents and touching places on lines, circles and ellipses, and keeps a
 * crossing on its side when the curves change. An ellipse is mostly handled by stretching its
 * plane until it becomes a circle, solving there and stretching the result back. An ellipse
 * against a circle is searched numerically, because the stretch would make an ellipse of the
 * circle. The curves are expected to lie in one plane.
 */
#include "update/drawings/DrawnCurves.h"

#include <cmath>
#include <numbers>

#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

Vec Move(const GeometryChangeForUpdate& change, Vec position) {
  if (change.GetChange()) TransformPositionByKernelMatrix(change.GetTransform(), position);
  return position;
}

GeometryData Apply(const GeometryChangeForUpdate& change, const GeometryData& curve) {
  return curve.ApplyGeometryChange(change.GetChange(), change.GetTransform(), change.GetRadius(),
                                   change.GetRadiusMinor());
}

GeometryChangeForUpdate ShiftBy(const Vec& way) {
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(Xform(Rot(), way));
  return change;
}

bool IsMirror(const KernelMatrix& matrix) {
  // The columns of the rotation part. Their triple product is its determinant: 1 for the identity,
  // -1 once one axis is flipped.
  const Vec x(matrix[0], matrix[4], matrix[8]), y(matrix[1], matrix[5], matrix[9]), z(matrix[2], matrix[6], matrix[10]);
  return DotProduct(CrossProduct(x, y), z) < 0;
}

// Stretches along the minor axis by major over minor radius, so radii 4 and 2 give the factor 2.
// The ellipse must have a reference direction and a minor radius other than 0.
Stretched::Stretched(const GeometryData& ellipse)
    : centre_(ellipse.GetPosition()),
      across_(CrossProduct(Vec(ellipse.GetDirection()), Vec(*ellipse.GetReferenceDirection()))),
      axis_(ellipse.GetDirection()),
      radius_(ellipse.GetRadius()),
      factor_(ellipse.GetRadius() / ellipse.GetMinorRadius()) {}

Vec Stretched::To(const Vec& place) const {
  // With factor 2 a place 2 from the centre along across_ moves to 2 + (2 - 1) * 2 = 4, which is
  // the major radius.
  return place + (factor_ - 1) * DotProduct(place - centre_, across_) * across_;
}

Vec Stretched::From(const Vec& place) const {
  // The exact inverse: 4 + (1/2 - 1) * 4 = 2.
  return place + (1 / factor_ - 1) * DotProduct(place - centre_, across_) * across_;
}

Vec Project(const GeometryData& curve, const Vec& position) {
  if (IsEllipse(curve)) {
    const Stretched plane(curve);
    // A place on the ellipse comes back unchanged, which is what LiesOn builds on. For other
    // places the result lies on the ellipse but is in general not the nearest point.
    return plane.From(Project(plane.GetCircle(), plane.To(position)));
  }
  if (IsLine(curve)) return ProjectPointOnLine(position, curve.GetPosition(), curve.GetDirection());
  // The centre itself has no direction to project along, so callers must keep away from it.
  return curve.GetPosition() + curve.GetRadius() * Vec(Dir(position - curve.GetPosition()));
}

bool LiesOn(const GeometryData& curve, const Vec& position) {
  return ArePositionsCoincident(Project(curve, position), position);
}

Vec GetTangent(const GeometryData& curve, const Vec& position) {
  if (IsLine(curve)) return Vec(curve.GetDirection());
  if (IsEllipse(curve)) {
    const Stretched plane(curve);
    const Vec place = plane.To(position);
    // Stretching keeps tangents tangent but not their length, so the tip of the circle's tangent
    // is taken back and the direction measured anew.
    return Vec(Dir(plane.From(place + GetTangent(plane.GetCircle(), place)) - position));
  }
  // Has length 1 only for a position on the circle.
  return CrossProduct(curve.GetDirection(), position - curve.GetPosition()) / curve.GetRadius();
}

namespace {

// Of the places where a circle touches an ellipse the one nearest to another place. From there the centre is seen at a
// right angle, which holds in up to four places.
std::optional<Vec> FindTouchOfEllipse(const GeometryData& ellipse, const GeometryData& circle, const Vec& near) {
  constexpr int kPieces = 64, kHalvings = 60;
  const Vec x(*ellipse.GetReferenceDirection()), y = CrossProduct(Vec(ellipse.GetDirection()), x);
  const double major = ellipse.GetRadius(), minor = ellipse.GetMinorRadius();
  const auto at = [&](double t) { return ellipse.GetPosition() + major * std::cos(t) * x + minor * std::sin(t) * y; };
  const auto lean = [&](double t) {
    // Zero where the line to the circle's centre is square to the ellipse's tangent, that is where
    // the distance to that centre stops growing or shrinking.
    return DotProduct(at(t) - circle.GetPosition(), minor * std::cos(t) * y - major * std::sin(t) * x);
  };
  std::optional<Vec> found;
  for (int i = 0; i < kPieces; ++i) {
    // Pieces start half a piece early, so that zeros on the axes fall inside a piece and not on a
    // border: the first runs from -pi/64 to pi/64, around t = 0.
    double low = 2 * std::numbers::pi * (i - 0.5) / kPieces, high = low + 2 * std::numbers::pi / kPieces;
    const bool isUp = lean(low) < 0;
    if (isUp == (lean(high) < 0)) continue;
    for (int k = 0; k < kHalvings; ++k) {
      const double middle = (low + high) / 2;
      (isUp == (lean(middle) < 0) ? low : high) = middle;
    }
    const Vec place = at((low + high) / 2);
    // A right angle alone is no touch: the place must also lie at the circle's radius.
    if (LiesOn(circle, place) && (!found || (place - near).Length() < (*found - near).Length())) found = place;
  }
  return found;
}

}  // namespace

std::optional<Vec> FindTouch(const GeometryData& one, const GeometryData& other, const Vec& near) {
  // Swapped once so that an ellipse comes first, which halves the cases below.
  if (IsEllipse(other) && !IsEllipse(one)) return FindTouch(other, one, near);
  if (IsEllipse(one) && IsLine(other)) {
    const Stretched plane(one);
    // A stretched line is still a line, but its direction changes and is taken from two stretched
    // points.
    const Vec start = plane.To(other.GetPosition()), end = plane.To(other.GetPosition() + Vec(other.GetDirection()));
    const std::optional<Vec> place =
        FindTouch(plane.GetCircle(), GeometryData::CreateLine(start, Dir(end - start)), plane.To(near));
    return place ? std::optional(plane.From(*place)) : std::nullopt;
  }
  if (IsEllipse(one) && IsCircle(other)) return FindTouchOfEllipse(one, other, near);
  const bool isSecond = IsCircle(other) && (!IsCircle(one) || other.GetRadius() < one.GetRadius());
  const GeometryData &circle = isSecond ? other : one, &beside = isSecond ? one : other;  // the smaller one
  if (!IsCircle(circle) || ArePositionsCoincident(circle.GetPosition(), beside.GetPosition())) {
    return std::nullopt;
  }
  // This works from the smaller circle only. With radius 5 around 0 and radius 2 around 3,
  // projecting 3 onto the large circle gives 5, where they touch. Projecting 0 onto the small one
  // would give 1.
  const Vec place = Project(beside, circle.GetPosition());
  return LiesOn(circle, place) ? std::optional(place) : std::nullopt;
}

Vec KeepCrossing(const GeometryData& circleBefore, const GeometryData& otherBefore, const Vec& placeBefore,
                 const GeometryData& circle, const GeometryData& other, const Vec& place) {
  const auto turn = [](const GeometryData& from, const GeometryData& to, const Vec& at) {
    // The sign tells to which side the other curve crosses the circle.
    return DotProduct(CrossProduct(GetTangent(from, at), GetTangent(to, at)), Vec(from.GetDirection()));
  };
  const double before = turn(circleBefore, otherBefore, placeBefore);
  // If the curves nearly touched before, there is no side to keep.
  if (std::abs(before) < SmoothTolerance || before * turn(circle, other, place) > 0) return place;
  const Vec between = other.GetPosition() - circle.GetPosition();
  const Vec across = IsLine(other) ? Vec(other.GetDirection()) : CrossProduct(Vec(circle.GetDirection()), between);
  // The mirror plane runs through the circle's centre and carries one crossing to the other. For
  // radius 5 around the origin and a line at height 3, (4, 3) becomes (-4, 3). Concentric circles
  // give no such plane, and the place stays.
  return across.IsZero() ? place : place.MirrorInPlane(circle.GetPosition(), Dir(across));
}

}  // namespace VOVERAD019
