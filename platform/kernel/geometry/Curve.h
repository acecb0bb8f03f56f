// Curves are values: made once, never changed, shared by whoever needs them.
#pragma once

#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <vector>

#include "kernel/bx_tokens.h"
#include "kernel/geometry/Box.h"
#include "kernel/geometry/FeetAlong.h"
#include "kernel/geometry/Frame.h"
#include "kernel/geometry/PlacesAlong.h"
#include "kernel/geometry/Transform.h"

namespace kernel {

class Curve;
class Surface;
using CurvePtr = std::shared_ptr<const Curve>;
using SurfacePtr = std::shared_ptr<const Surface>;

struct CurveSamples {
  std::vector<double> t;
  std::vector<Vec3> points;
};

// A stretch of a curve without a corner. Where one ends it, what is asked there is answered as just before it.
struct SmoothPiece : Interval {
  bool endsInCorner = false;

  double Inside(double t) const { return endsInCorner && t == high ? std::nextafter(high, low) : t; }
};

class Curve {
 public:
  static constexpr int kMaxOrder = 2;

  explicit Curve(int kind) : class_(kind) {}
  virtual ~Curve();

  int Class() const { return class_; }  // BX_CLASS_...
  virtual Range Parameters() const = 0;
  // Position and derivatives into d[0] to d[order]. Past the end of a bounded curve the last piece goes on.
  virtual void Evaluate(double t, int order, Vec3* d) const = 0;
  // The parameter nearest to a point; on a periodic curve within the interval, wherever that begins.
  virtual double Nearest(const Vec3& p, const Interval& within) const;
  // Where the distance to a point is stationary inside the interval, ascending; ends are not among them.
  virtual std::vector<double> Feet(const Vec3& p, const Interval& within) const;
  // Where the curve runs across a direction inside the interval: its extremes in that direction are there.
  virtual std::vector<double> Extremes(const Vec3& direction, const Interval& within) const;
  virtual double ArcLength(const Interval& within) const;
  // Ascending parameters from low to high, near enough to each other that nothing hides between two of them.
  virtual std::vector<double> Steps(const Interval& within) const;
  virtual CurveSamples Samples(const Interval& within) const;  // at the steps
  // Parameters inside the range where the tangent (order 1) or also the curvature (order 2) jumps.
  virtual std::vector<double> Breaks(int order) const;
  // Parameters stay, also under a reflection; only a line's are lengths and grow with the scale.
  virtual CurvePtr Transformed(const Transform&) const = 0;
  // The same points run through backwards, low and high changed places: t becomes -t, or low + high - t on a
  // bounded curve.
  virtual CurvePtr Reversed() const = 0;

  Vec3 Point(double t) const;
  Vec3 Tangent(double t) const;                                // unit
  bool IsLonger(const Interval& within, double length) const;  // costs far less than its length where that is clear
  // The ends of an interval and the breaks between them.
  std::vector<double> Pieces(const Interval& within, int order = 2) const;
  std::vector<SmoothPiece> SmoothPieces(const Interval& within) const;
  double Nearest(const Vec3& p) const { return Nearest(p, Parameters()); }
  Box Bounds(const Interval& within) const;

 private:
  int class_;
};

// The curve as one of its kinds, null when it is another.
template <class Kind, class Base>
const Kind* As(const Base* geometry) {
  return geometry && geometry->Class() == Kind::kClass ? static_cast<const Kind*>(geometry) : nullptr;
}
template <class Kind, class Base>
const Kind* As(const std::shared_ptr<const Base>& geometry) {
  return As<Kind>(geometry.get());
}
template <class Kind>
const Kind* As(const Curve& curve) {
  return As<Kind>(&curve);
}

class Line final : public Curve {
 public:
  static constexpr int kClass = BX_CLASS_line;
  Line(const Vec3& position, const Vec3& direction) : Curve(kClass), position(position), direction(direction) {}
  Range Parameters() const override { return {{-kEndless, kEndless}}; }
  void Evaluate(double t, int order, Vec3* d) const override;
  double Nearest(const Vec3& p, const Interval& within) const override;
  std::vector<double> Feet(const Vec3& p, const Interval& within) const override;
  std::vector<double> Extremes(const Vec3&, const Interval&) const override { return {}; }
  double ArcLength(const Interval& within) const override { return within.Length(); }
  CurvePtr Transformed(const Transform&) const override;
  CurvePtr Reversed() const override;

  const Vec3 position, direction;
};

class Circle final : public Curve {
 public:
  static constexpr int kClass = BX_CLASS_circle;
  Circle(const Frame& frame, double radius) : Curve(kClass), frame(frame), radius(radius) {}
  Range Parameters() const override { return {{0, kTurn}, true}; }
  void Evaluate(double t, int order, Vec3* d) const override;
  double Nearest(const Vec3& p, const Interval& within) const override;
  std::vector<double> Feet(const Vec3& p, const Interval& within) const override;
  std::vector<double> Extremes(const Vec3& direction, const Interval& within) const override;
  double ArcLength(const Interval& within) const override { return radius * within.Length(); }
  CurvePtr Transformed(const Transform&) const override;
  CurvePtr Reversed() const override;

  const Frame frame;
  const double radius;
};

class Ellipse final : public Curve {
 public:
  static constexpr int kClass = BX_CLASS_ellipse;
  Ellipse(const Frame& frame, double major, double minor) : Curve(kClass), frame(frame), major(major), minor(minor) {}
  Range Parameters() const override { return {{0, kTurn}, true}; }
  void Evaluate(double t, int order, Vec3* d) const override;
  double Nearest(const Vec3& p, const Interval& within) const override;
  std::vector<double> Extremes(const Vec3& direction, const Interval& within) const override;
  CurvePtr Transformed(const Transform&) const override;
  CurvePtr Reversed() const override;

  const Frame frame;
  const double major, minor;  // along x and y
};

// Control point of a spline, multiplied by its weight.
struct Pole {
  double x = 0, y = 0, z = 0, w = 1;

  Vec3 Place() const { return {x / w, y / w, z / w}; }
};

inline bool HaveWeights(const std::vector<Pole>& poles) {
  return std::any_of(poles.begin(), poles.end(), [](const Pole& pole) { return pole.w != 1; });
}
bool AreSound(const std::vector<Pole>& poles);  // finite, with weights above 0

// One direction of a spline. All knots are written out, degree + 1 more than there are poles; the shape is that
// between the knots [degree] and [Poles()]. A periodic one has its end knots degree + 1 times like any other.
struct Knots {
  int degree = 0;
  std::vector<double> values;
  bool periodic = false;

  int Poles() const { return static_cast<int>(values.size()) - degree - 1; }
  Range Parameters() const { return {{values[degree], values[Poles()]}, periodic}; }
  bool IsSound() const;
  int Multiplicity(double t) const;
  // The span in which t lies: values[span] <= t < values[span + 1]; the first or last one outside.
  int Span(double t) const;
  // The basis functions that are not zero there and their derivatives: out[k * (degree + 1) + i] is the k-th
  // derivative for pole span - degree + i.
  void Basis(int span, double t, int order, double* out) const;
  std::vector<double> Steps() const;
  // Knots inside the range where the derivative of this order may jump.
  std::vector<double> Joints(int order) const;
  void Reverse();
};

// Ascending steps over the range cut to an interval, which may pass the joint of a periodic curve.
std::vector<double> StepsWithin(const std::vector<double>& steps, const Range& range, const Interval& within);

// One more knot without a change of shape. In a surface a whole row of poles, width long, stands for each one.
void InsertKnot(Knots&, double t, std::vector<Pole>& poles, int width = 1);
// Straight pieces before and behind, so that the range reaches over an interval; false when weights would vanish.
bool ExtendSpline(Knots&, const Interval& needed, std::vector<Pole>& poles, int width = 1);

constexpr int kMaxDegree = 25;

// What the maker of a B-curve says about it; kept for those who ask.
struct BCurveTokens {
  int form = BX::BcurveForm::Unset;
  int knotType = BX::KnotType::Unset;
  int selfIntersection = BX::SelfIntersection::Unset;
  bool hasWeights = false;  // also when all are 1
};

class BCurve final : public Curve {
 public:
  static constexpr int kClass = BX_CLASS_bcurve;
  static constexpr int kMaxOrder = 3;
  BCurve(Knots knots, std::vector<Pole> poles, const BCurveTokens& tokens = {});
  Range Parameters() const override { return knots.Parameters(); }
  void Evaluate(double t, int order, Vec3* d) const override;
  std::vector<double> Steps(const Interval& within) const override;
  CurveSamples Samples(const Interval& within) const override;
  std::vector<double> Breaks(int order) const override;
  CurvePtr Transformed(const Transform&) const override;
  CurvePtr Reversed() const override;
  CurvePtr WithKnot(double t) const;  // the same shape with one knot more; null above multiplicity = degree

  const Knots knots;
  const std::vector<Pole> poles;
  const BCurveTokens tokens;

 private:
  bool rational_;
  const CurveSamples& Whole() const;
  std::vector<double> FindBreaks(int order) const;
  mutable CurveSamples whole_;           // over the whole range, made when first needed
  mutable std::vector<double> corners_;  // with it
};

// Where two surfaces meet. The chart is a B-curve close to it and gives the parameter: its point is pulled onto
// both surfaces within the plane across the chart.
class IntersectionCurve final : public Curve {
 public:
  static constexpr int kClass = BX_CLASS_icurve;
  IntersectionCurve(SurfacePtr a, SurfacePtr b, std::shared_ptr<const BCurve> chart);
  Range Parameters() const override { return chart->Parameters(); }
  void Evaluate(double t, int order, Vec3* d) const override;
  double Nearest(const Vec3& p, const Interval& within) const override;
  std::vector<double> Extremes(const Vec3& direction, const Interval& within) const override;
  std::vector<double> Steps(const Interval& within) const override { return chart->Steps(within); }
  CurvePtr Transformed(const Transform&) const override;
  CurvePtr Reversed() const override;

  const SurfacePtr a, b;
  const std::shared_ptr<const BCurve> chart;

 private:
  void Find(double t, int order, Vec3* d) const;
  using Over = std::array<std::array<double, 2>, 3>;  // with its derivatives
  Over OverAt(double t) const;

  bool touches_ = false;  // all along: the chart is all there is to go by
  // An end where the surfaces only touch. There they may be off by so little that nobody can tell, yet the places that
  // they have in common lie far beside it: the curve comes to run so far over them, from the chart's next knot on.
  struct Crossing {
    double at, way;
    std::array<double, 2> over;
  };
  std::vector<Crossing> crossings_;
  FeetAlong feetA_, feetB_;
  bool isDear_ = false;  // one of the surfaces is itself worked out from others
  PlacesAlong places_;
  // Each place is dear to find, and most are asked for again.
  struct Known {
    double t = std::numeric_limits<double>::quiet_NaN();
    int order = 0;
    std::array<Vec3, 3> d;
  };
  mutable std::vector<Known> known_;  // by a hash of the parameter
};

// Makers answer null when the numbers make no such curve.
CurvePtr MakeLine(const Vec3& position, const Vec3& direction);
CurvePtr MakeCircle(const Frame&, double radius);
CurvePtr MakeEllipse(const Frame&, double major, double minor);
CurvePtr MakeBCurve(Knots, std::vector<Pole>, const BCurveTokens& = {});
CurvePtr MakeIntersectionCurve(SurfacePtr a, SurfacePtr b, CurvePtr chart);
// The cubic through points at ascending parameters with given derivatives there.
std::shared_ptr<const BCurve> MakeHermite(const std::vector<double>& t, const std::vector<Vec3>& points,
                                          const std::vector<Vec3>& derivatives, bool periodic);
// Places for such a cubic, the given ones among them, so that it runs within a tolerance of a function of position and
// derivative; none when the function is not smooth between them. At them its speed may jump: the one before is that
// just before the place.
std::vector<double> HermitePlaces(const std::function<void(double t, Vec3 d[2])>& function,
                                  const std::vector<double>& places, double tolerance);
// The cubic itself.
std::shared_ptr<const BCurve> FitHermite(const std::function<void(double t, Vec3 d[2])>& function,
                                         const std::vector<double>& places, double tolerance, bool periodic);

// The curve itself when it reaches over the interval, else a longer one: B-curves go on straight, intersections follow
// their surfaces. Null when it cannot.
CurvePtr MakeExtended(const CurvePtr&, const Interval& needed);

// The same points, whatever the direction and the parameters.
bool Coincident(const Curve& a, const Curve& b);
bool LiesOn(const Curve&, const Interval&, const Surface&);

// Ascending parameters from low to high, ends included, so that neither the distance between curve and chord, nor
// the turn between neighbours, nor their spacing passes its limit; 0 switches a limit off.
std::vector<double> Polyline(const Curve&, const Interval&, double chord, double turn, double spacing);

}  // namespace kernel
