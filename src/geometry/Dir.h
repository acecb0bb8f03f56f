#pragma once

#include "geometry/Vec.h"

namespace VOVERAD019 {

// A direction: always of unit length, since it is only made by normalising. It reads as a Vec.
class Dir {
 public:
  Dir() : v_{0, 0, 1} {}
  explicit Dir(const Vec& v) { v.Normalise(*this); }
  Dir(double x, double y, double z) : Dir(Vec{x, y, z}) {}

  double x() const { return v_.x; }
  double y() const { return v_.y; }
  double z() const { return v_.z; }
  operator const Vec&() const { return v_; }

  Dir operator-() const {
    Dir opposite;
    opposite.v_ = v_ * -1.0;
    return opposite;
  }

 private:
  friend struct Vec;

  Vec v_;
};

const Dir& GetXAxisDir();
const Dir& GetYAxisDir();
const Dir& GetZAxisDir();

// Comparisons. Parallel is the same sense or the opposite one, equal is the same sense.
bool AreDirsEqual(const Dir& a, const Dir& b);
bool AreDirsParallel(const Dir& a, const Dir& b);
bool AreDirsPerpendicular(const Dir& a, const Dir& b);
double AngleBetweenUnitDirs(const Dir& a, const Dir& b);

// Answers the sine of the angle between a and b.
double GetUnitCrossProduct(const Dir& a, const Dir& b, Dir& out);
// Perpendicular to both; when they are parallel, some perpendicular of a.
Dir GetNormalDir(const Dir& a, const Dir& b);
// Depends on d alone, so that repeated calls agree.
Dir GetArbitraryPerpendicularDir(const Dir& d);
void GetOrthonormalFrame(const Dir& d, Dir& first, Dir& second);
Dir MirrorDir(const Dir& d, const Dir& planeNormal);

}  // namespace VOVERAD019
