#pragma once

#include <vector>

#include "geometry/Vec.h"

namespace VOVERAD019 {

class BXUtils;
struct Xform;

// An exact conic, the way the kernel's curves are labelled with it: where it starts, where the tangents of its ends
// meet, where it ends, and rho.
class ConicDef {
 public:
  ConicDef() = default;
  ConicDef(const std::vector<Vec>& points, double rho) { Set(points, rho); }
  // That of an entity's curve; empty when the curve has none.
  explicit ConicDef(int entity, BXUtils* kernel = nullptr);

  // Answers whether they make a usable conic. They are kept all the same.
  bool Set(const std::vector<Vec>& points, double rho);
  void Transform(const Xform& transform);
  void MirrorInPlane(const Vec& planePoint, const Dir& planeNormal);

  const std::vector<Vec>& GetPoints() const { return points_; }
  double GetRho() const { return rho_; }
  bool IsValid() const { return isValid_; }
  bool IsEqual(const ConicDef& other) const;

 private:
  std::vector<Vec> points_;  // three, or none
  double rho_ = 0;
  bool isValid_ = false;  // rho is positive and neighbouring points differ
};

}  // namespace VOVERAD019
