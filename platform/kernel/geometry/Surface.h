// Surfaces are values like curves. The normal is Pu x Pv: outward for round surfaces, the axis for a plane.
#pragma once

#include "kernel/geometry/Curve.h"

namespace kernel {

// Position and derivatives at a point of a surface.
struct Jet {
  Vec3 p, u, v, uu, uv, vv;
};

// How fast the parameters change along a tangent.
Uv RateOf(const Jet& jet, const Vec3& tangent);

constexpr Uv kNoGuess{std::numeric_limits<double>::quiet_NaN(), 0};

struct Curvature {
  Vec3 normal, first, second;  // unit directions of the greatest and least curvature
  double k1 = 0, k2 = 0;       // above 0 where the surface bends towards its normal
};

class Surface {
 public:
  explicit Surface(int kind) : class_(kind) {}
  virtual ~Surface();

  int Class() const { return class_; }  // BX_CLASS_...
  virtual Domain Parameters() const = 0;
  virtual void Evaluate(Uv at, int order, Jet& jet) const = 0;  // order 0 to 2
  virtual Vec3 Normal(Uv at) const;                             // by continuity at poles and apexes
  virtual Curvature CurvatureAt(Uv at) const;
  // The parameters of the nearest point. A guess near the answer saves the search for it.
  virtual Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const = 0;
  // Signed distance along the normal, with its gradient. A guess is renewed with the foot; kNoGuess starts one.
  virtual double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const;
  // To the surface as far as it goes: beyond its end the height knows only how far it would run straight on.
  double DistanceTo(const Vec3& p) const;
  // Every place where the distance to a point is stationary; of a whole curve of them, one.
  virtual std::vector<Uv> Feet(const Vec3& p) const;
  // Places where the normal runs along a direction. Of a whole curve of them one, or none when it is a straight
  // line, which runs out of every face.
  virtual std::vector<Uv> Extremes(const Vec3& direction) const;
  // Parameters inside the range where the tangent plane (order 1) or also the curvature (order 2) jumps.
  virtual void Breaks(int order, std::vector<double>& u, std::vector<double>& v) const;
  // Ascending parameters of a grid near enough that nothing hides between its lines.
  virtual void Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const;
  // Normals move along, also under a reflection.
  virtual SurfacePtr Transformed(const Transform&) const = 0;
  virtual Box Bounds(const UvBox& within) const = 0;  // encloses the piece; not always tight

  Vec3 Point(Uv at) const;
  Vec3 NormalOf(const Jet& jet, Uv at) const;  // the same as there, from its derivatives

 protected:
  // Runs from a place to the nearest point next to it, inside the range; false when it does not settle.
  bool Settle(const Vec3& p, Uv& at) const;

 private:
  int class_;
};

template <class Kind>
const Kind* As(const Surface& surface) {
  return As<Kind>(&surface);
}

class Plane final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_plane;
  explicit Plane(const Frame& frame) : Surface(kClass), frame(frame) {}
  Domain Parameters() const override { return {{{-kEndless, kEndless}}, {{-kEndless, kEndless}}}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Vec3 Normal(Uv) const override { return frame.z; }
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override { return {Nearest(p)}; }
  std::vector<Uv> Extremes(const Vec3&) const override { return {}; }
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  const Frame frame;
};

// Cylinder, cone, sphere and torus: u is the angle about frame.z from frame.x.
class Cylinder final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_cyl;
  Cylinder(const Frame& frame, double radius) : Surface(kClass), frame(frame), radius(radius) {}
  Domain Parameters() const override { return {{{0, kTurn}, true}, {{-kEndless, kEndless}}}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Vec3 Normal(Uv at) const override { return frame.Around(at.u); }
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override;
  std::vector<Uv> Extremes(const Vec3&) const override { return {}; }
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  const Frame frame;
  const double radius;
};

// One nappe, from the apex on along the axis.
class Cone final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_cone;
  Cone(const Frame& frame, double radius, double halfAngle);
  Domain Parameters() const override { return {{{0, kTurn}, true}, {{-radius / tan, kEndless}}}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Vec3 Normal(Uv at) const override { return cos * frame.Around(at.u) - sin * frame.z; }
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override;
  std::vector<Uv> Extremes(const Vec3&) const override { return {}; }
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;
  Vec3 Apex() const { return frame.origin - radius / tan * frame.z; }

  const Frame frame;
  const double radius, halfAngle;  // the radius at the origin; above 0 up to a quarter turn
  const double sin, cos, tan;      // of the half angle
};

class Sphere final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_sphere;
  Sphere(const Frame& frame, double radius) : Surface(kClass), frame(frame), radius(radius) {}
  Domain Parameters() const override { return {{{0, kTurn}, true}, {{-kPi / 2, kPi / 2}}}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Vec3 Normal(Uv at) const override { return std::cos(at.v) * frame.Around(at.u) + std::sin(at.v) * frame.z; }
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override;
  std::vector<Uv> Extremes(const Vec3& direction) const override;
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  const Frame frame;
  const double radius;
};

// With a minor radius above the major one only the outer part of the tube, the lemon or apple, is the surface.
class Torus final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_torus;
  Torus(const Frame& frame, double major, double minor) : Surface(kClass), frame(frame), major(major), minor(minor) {}
  Domain Parameters() const override;
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Vec3 Normal(Uv at) const override { return std::cos(at.v) * frame.Around(at.u) + std::sin(at.v) * frame.z; }
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override;
  std::vector<Uv> Extremes(const Vec3& direction) const override;
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  const Frame frame;
  const double major, minor;
};

class BSurface final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_bsurf;
  BSurface(Knots u, Knots v, std::vector<Pole> poles, int form = BX::BsurfForm::Unset);
  Domain Parameters() const override { return {u.Parameters(), v.Parameters()}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  void Breaks(int order, std::vector<double>& u, std::vector<double>& v) const override;
  void Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const override;
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;
  bool IsRational() const { return rational_; }

  const Knots u, v;
  const std::vector<Pole> poles;  // v runs fastest
  const int form;                 // BX::BsurfForm

 private:
  // Points of a grid over the surface, made when the first nearest point is asked for.
  struct Grid {
    // Points that lie together, of which few need be looked at one by one.
    struct Patch {
      size_t row, endRow, column, endColumn;
      Box box;
    };
    template <class F>
    void ForEachOf(const Patch& patch, F&& f) const {
      for (size_t row = patch.row; row < patch.endRow; ++row)
        for (size_t column = patch.column; column < patch.endColumn; ++column) f(row * v.size() + column);
    }

    std::vector<double> u, v;
    std::vector<Vec3> points;  // v runs fastest
    std::vector<Patch> patches;
    double spacing = 0;
  };
  const Grid& Samples() const;

  bool rational_;
  mutable Grid grid_;
};

// The profile moved along a direction: u the profile's parameter, v the distance.
class SweptSurface final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_swept;
  SweptSurface(CurvePtr profile, const Vec3& direction);
  Domain Parameters() const override { return {profile->Parameters(), {{-kEndless, kEndless}}}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override;
  std::vector<Uv> Extremes(const Vec3& direction) const override;
  void Breaks(int order, std::vector<double>& u, std::vector<double>& v) const override;
  void Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const override;
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  const CurvePtr profile;
  const Vec3 direction;
};

// The profile turned about an axis: u the profile's parameter, v the angle.
class SpunSurface final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_spun;
  SpunSurface(CurvePtr profile, const Vec3& location, const Vec3& axis);
  Domain Parameters() const override { return {profile->Parameters(), {{0, kTurn}, true}}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override;
  std::vector<Uv> Extremes(const Vec3& direction) const override;
  void Breaks(int order, std::vector<double>& u, std::vector<double>& v) const override;
  void Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const override;
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  const CurvePtr profile;
  const Frame frame;  // about its z
};

class OffsetSurface final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_offset;
  OffsetSurface(SurfacePtr under, double distance);
  Domain Parameters() const override { return under->Parameters(); }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Vec3 Normal(Uv at) const override { return under->Normal(at); }
  Curvature CurvatureAt(Uv at) const override;
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const override;
  std::vector<Uv> Feet(const Vec3& p) const override;
  std::vector<Uv> Extremes(const Vec3& direction) const override;
  void Breaks(int order, std::vector<double>& u, std::vector<double>& v) const override;
  void Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const override;
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  const SurfacePtr under;
  const double distance;  // along the normal of the surface beneath
};

// The tube round the way of a ball's centre that rolls along two surfaces, at the signed distances radii[i] from
// them: u is the angle from the foot on the first surface towards that on the second, v the spine's parameter.
class BlendSurface final : public Surface {
 public:
  static constexpr int kClass = BX_CLASS_blendsf;
  BlendSurface(SurfacePtr first, SurfacePtr second, double firstRadius, double secondRadius, CurvePtr spine);
  Domain Parameters() const override { return {{{0, kTurn}, true}, spine->Parameters()}; }
  void Evaluate(Uv at, int order, Jet& jet) const override;
  Vec3 Normal(Uv at) const override;
  Curvature CurvatureAt(Uv at) const override;
  Uv Nearest(const Vec3& p, const Uv* guess = nullptr) const override;
  double Height(const Vec3& p, Vec3* gradient = nullptr, Uv* guess = nullptr) const override;
  std::vector<Uv> Extremes(const Vec3& direction) const override;
  void Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const override;
  SurfacePtr Transformed(const Transform&) const override;
  Box Bounds(const UvBox& within) const override;

  // The way of the foot on one of the surfaces and its derivative, at a parameter of the spine.
  void Foot(int side, double v, Vec3 d[2]) const;

  const SurfacePtr surfaces[2];
  const double radii[2];
  const CurvePtr spine;

 private:
  // The circle at one place of the spine: its centre, the direction to the first foot and that a quarter turn on,
  // with their derivatives.
  struct Section {
    double v = std::numeric_limits<double>::quiet_NaN();
    Vec3 centre[2], toFoot[2], onward[2];

    Vec3 Out(double u, int order) const { return std::cos(u) * toFoot[order] + std::sin(u) * onward[order]; }
    Vec3 Along(double u, int order) const { return std::cos(u) * onward[order] - std::sin(u) * toFoot[order]; }
  };
  const Section& At(double v) const;
  double NearestOnSpine(const Vec3& p, const Uv* guess) const;

  void FindFoot(int side, double v, Vec3 d[2]) const;

  FeetAlong feet_[2];
  PlacesAlong rails_[2];  // on free shapes
  mutable Section last_;  // most questions come in a row about one place
};

// Makers answer null when the numbers make no such surface. Swept, spun and offset ones come out as the plainest
// kind: a swept line is a plane, a spun one a cylinder, cone or plane, an offset sphere a sphere.
SurfacePtr MakePlane(const Frame&);
SurfacePtr MakeCylinder(const Frame&, double radius);
SurfacePtr MakeCone(const Frame&, double radius, double halfAngle);
SurfacePtr MakeSphere(const Frame&, double radius);
SurfacePtr MakeTorus(const Frame&, double major, double minor);
SurfacePtr MakeBSurface(Knots u, Knots v, std::vector<Pole> poles, int form = BX::BsurfForm::Unset);
SurfacePtr MakeSwept(CurvePtr profile, const Vec3& direction);
SurfacePtr MakeSpun(CurvePtr profile, const Vec3& location, const Vec3& axis);
SurfacePtr MakeOffset(const SurfacePtr& under, double distance);
// The surface itself when it reaches over the parameters, else one that goes on straight, at most to where it would
// turn its other side out; null when it cannot.
SurfacePtr MakeExtended(const SurfacePtr&, const UvBox& needed);
// Straight lines between points of equal share along two intervals: u is the first curve's parameter, v the share of
// the way from it to the second. The curves must be smooth; they lie on the surface to a tenth of the precision.
SurfacePtr MakeRuled(const Curve& a, const Interval&, const Curve& b, const Interval&);
// The tube of a ball whose centre lies at the signed distances, of equal size, from the surfaces. Of several ways of
// the centre that next to a point is taken. Along a line the tube is a cylinder, round a circle a torus.
SurfacePtr MakeBlend(SurfacePtr a, SurfacePtr b, double radiusA, double radiusB, const Vec3& near, const Box& within);
SurfacePtr MakeBlendAlong(SurfacePtr a, SurfacePtr b, double radiusA, double radiusB, CurvePtr spine);

// Whether faces on two surfaces, which look as these do or one of them the other way, go on into each other where they
// meet. A place tells how a face looks there the less exactly the more it bends.
bool AreSmoothAt(const Vec3& p, const Surface& a, const Surface& b, bool lookAlike);
template <class A, class B>
bool AreSmoothAt(const Vec3& p, const A& a, const B& b) {
  return AreSmoothAt(p, *a.surface, *b.surface, a.forward == b.forward);
}

// Every point of the one lies on the other, which may go on farther.
bool LiesOn(const Surface&, const Surface& other);
enum class Facing { No = 0, Same = 1, Opposed = -1 };
// Whether two surfaces are the same points, and whether their normals agree.
Facing Coincident(const Surface& a, const Surface& b);

}  // namespace kernel
