/*
 * Supplies the vector and direction arithmetic that relies on unit length. Vec::Normalise is the
 * centre of it: it fills a Dir and returns the former length, so callers get direction and size in
 * one step and can tell a degenerate result by its length. The perpendicular and frame functions
 * build on this, falling back to fixed helper directions when a cross product vanishes.
 */
#include "geometry/Dir.h"

#include <algorithm>

#include "geometry/Tolerances.h"

namespace VOVERAD019 {

const Vec& Vec::Origin() {
  static const Vec origin;
  return origin;
}

bool Vec::IsZero() const { return SquaredLength() < LinearToleranceSquared; }

bool Vec::IsUnitLength() const { return std::abs(Length() - 1) < AngularTolerance; }

double Vec::Normalise(Dir& out) const {
  // The plain length of a very long or very short vector leaves the range of its squares.
  const double largest = std::fmax(std::fmax(std::abs(x), std::abs(y)), std::abs(z));
  constexpr double kSquareSafe = 1e100;
  // A zero vector has no direction, so the z axis stands in and keeps Dir at unit length; the
  // returned 0 tells the caller.
  if (largest == 0) {
    out = GetZAxisDir();
    return 0;
  }
  // Dividing by the largest coordinate first keeps the squares in range. For (3e200, 4e200, 0) the
  // scaled vector is (0.75, 1, 0) with length 1.25, and 5e200 is returned.
  const double scale = largest > kSquareSafe || largest < 1 / kSquareSafe ? largest : 1;
  const Vec scaled = *this / scale;
  const double length = scaled.Length();
  out.v_ = scaled / length;
  return length * scale;
}

Vec Vec::MirrorInPlane(const Vec& planePoint, const Dir& normal) const {
  return *this - 2 * DotProduct(*this - planePoint, normal) * normal;
}

bool AreVectorsEqual(const Vec& a, const Vec& b) {
  Dir aDir, bDir;
  const double aLength = a.Normalise(aDir);
  const double bLength = b.Normalise(bDir);
  // Two vectors of negligible length are equal whatever their directions, which would be mere
  // noise.
  if (IsZeroLinear(aLength) && IsZeroLinear(bLength)) return true;
  return IsEqualLinear(aLength, bLength) && AreDirsEqual(aDir, bDir);
}

const Dir& GetXAxisDir() {
  static const Dir axis(1, 0, 0);
  return axis;
}

const Dir& GetYAxisDir() {
  static const Dir axis(0, 1, 0);
  return axis;
}

const Dir& GetZAxisDir() {
  static const Dir axis;
  return axis;
}

bool AreDirsEqual(const Dir& a, const Dir& b) { return (a - b).SquaredLength() < AngularToleranceSquared; }

bool AreDirsParallel(const Dir& a, const Dir& b) {
  const double cosine = DotProduct(a, b);
  // Near parallel the cosine barely changes with the angle, so this only rejects clear cases; the
  // comparison below decides, with b turned round if it points the other way.
  if (std::abs(cosine) < 1 - AngularTolerance) return false;
  return AreDirsEqual(a, cosine > 0 ? b : -b);
}

bool AreDirsPerpendicular(const Dir& a, const Dir& b) { return std::abs(DotProduct(a, b)) < AngularTolerance; }

// Rounding can push the product slightly beyond 1, where acos gives NaN.
double AngleBetweenUnitDirs(const Dir& a, const Dir& b) { return std::acos(std::clamp(DotProduct(a, b), -1.0, 1.0)); }

double GetUnitCrossProduct(const Dir& a, const Dir& b, Dir& out) {
  // Twice the cross product, with less cancellation when a and b are nearly parallel.
  return CrossProduct(a + b, b - a).Normalise(out) / 2;
}

Dir GetNormalDir(const Dir& a, const Dir& b) {
  Dir normal;
  // Below this sine the cross product is too short to give a reliable direction.
  return GetUnitCrossProduct(a, b, normal) < AngularTolerance ? GetArbitraryPerpendicularDir(a) : normal;
}

Dir GetArbitraryPerpendicularDir(const Dir& d) {
  // Two directions that no model has, far from each other: d is parallel to one of them at most.
  static const Dir first(1.1198765432198765, 0.22298765432198767, 0.33339876543219876);
  static const Dir second(0.11987654321987655, -1.2229876543219877, -0.33339876543219876);
  Dir perpendicular;
  if (CrossProduct(d, first).Normalise(perpendicular) > AngularTolerance) return perpendicular;
  return Dir(CrossProduct(d, second));
}

void GetOrthonormalFrame(const Dir& d, Dir& first, Dir& second) {
  // The copy allows first or second to be the same object as d. In the order axis, first, second
  // the frame is right-handed.
  const Dir axis = d;
  first = GetArbitraryPerpendicularDir(axis);
  second = Dir(CrossProduct(axis, first));
}

// A direction has no position, so the plane's normal is enough; normalising again removes rounding
// drift.
Dir MirrorDir(const Dir& d, const Dir& planeNormal) { return Dir(d - 2 * DotProduct(d, planeNormal) * planeNormal); }

}  // namespace VOVERAD019
