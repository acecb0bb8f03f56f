#pragma once

#include <array>
#include <cassert>
#include <vector>

#include "constraints/shape.h"
#include "kernel/tolerances.h"

namespace QS3X160000 {

constexpr double kLinearTolerance = kernel::kLinear;
constexpr double kAngularTolerance = kernel::kAngular;

// One equation: what it is off by.
template <class T>
struct RowOf {
  T error;
  bool isAngle = false;
  bool isValue = false;  // it imposes the value of the dimension; the others hold what the dimension implies
};

template <class T>
class RowsOf {
 public:
  static constexpr int kMost = 10;

  void Add(T const& error, bool isAngle = false, bool isValue = false) {
    assert(count_ < kMost);
    rows_[count_++] = {error, isAngle, isValue};
  }
  const RowOf<T>* begin() const { return rows_.data(); }
  const RowOf<T>* end() const { return rows_.data() + count_; }
  const RowOf<T>& operator[](int i) const { return rows_[i]; }
  int Count() const { return count_; }

 private:
  std::array<RowOf<T>, kMost> rows_;
  int count_ = 0;
};

// What holds between the shapes of up to four ends.
enum class Form {
  None,  // nothing can be said between these shapes
  Coincident,
  Concentric,
  Parallel,
  Perpendicular,
  Distance,          // between surfaces
  DirectedDistance,  // a, b; along the direction of the third
  OffsetInPlane,     // lines or circles; b beside a, by a number (third) in a plane (fourth)
  Angle,
  PlanarAngle,     // from a to b, about the direction of the third
  Pipe,            // the end of a round torus goes on smoothly into a cylinder, a sphere or another torus
  TouchAcross,     // cylinders and cones: where one line stands upright on both
  TouchAlongLine,  // cylinders and cones, side by side
  TouchOnRing,     // a torus or circle: where it comes nearest to the other
  FirstSize,
  SecondSize,
  EqualSize,
  Midpoint,        // a, b, the middle
  AsFarFromBoth,   // a, b, the middle of an arc between them
  ArcLength,       // from a to b, on a circle (third) and the way that it turns
  Symmetric,       // a, b, the mirror
  AroundSpine,     // a circle is a cross-section of a torus
  WithSpine,       // a circle is the centre circle of a torus
  Image,           // b is a, carried by the third
  Unturned,        // a keeps the direction of b; a set all of them
  Unshifted,       // a keeps the place of b
  ShiftedAlong,    // a keeps it but for the direction of the third
  Touch,           // a point lies on a curve or surface, where its parameters say
  TangentAt,       // two curves or surfaces touch, where their parameters say
  DistanceAt,      // from there
  DirectionAt,     // the tangent there is parallel to the other
  CurvatureAt,     // as much bent there as the other, a circle
  EqualParameter,  // of two places
  LinearPattern,   // b is a, moved by a number of spacings (third) along a direction (fourth)
  CircularPattern  // the same, turned about an axis
};

// A dimension as one evaluation sees it: its formula, and which branch of it, fixed by the shapes at the start.
struct Relation {
  Form form = Form::None;
  double value = 0;
  bool imposesValue = true;
  bool isMeasured = false;  // asked what its value is, and holds nothing

  // Distance and tangency.
  int probe = 0;             // the end that is measured from the surface of the other
  double side = 1;           // where it lies: outside or on the normal's side (1), or inside (-1)
  bool isSideGiven = false;  // by the application: it must not change
  double outward = 1;        // whether it counts with its near side (1) or with its far side (-1)
  bool nested = false;       // their axes or centres coincide, and stay so
  bool parallel = false;     // their directions are parallel, and stay so
  double across[2] = {};     // of a line that changes sides: its way from the other one, along that one's x and y
  double turn = 0;           // of a circle: which way it turns beside a line (1 or -1); 0 when it is about that
  bool isNumber = false;     // the value is the number of the third end
  bool isInPlane = false;    // and the fourth is the plane to measure in
  bool isOfWalls = false;    // a circle counts as the wall through it
  bool isInJoint = false;    // they touch where the third end lies, which is on both

  // A place on the first or second end, told by parameters: those are the numbers of a further end.
  int parameters[2] = {};
  // Control points of the first or second end that stand where further ends stand; the curve follows them.
  int pulled = 0;
  int firstPull = 0;
  std::vector<int> pulls;  // which control points

  int multiplier = 0;   // pattern: how many spacings
  double sense = 1;     // pattern, and what runs along a line of a surface: -1 when the second points the other way
  bool second[2] = {};  // equal size: of which ends the second size counts
};

// What an application says of an end besides its shape.
struct EndOptions {
  QS3X_QSN3_half_space halfSpace = QS3X_QSN3_half_space::NotGiven;
  bool second = false;  // equal radius: the minor radius
};

// The relation that a type of dimension makes between these shapes. Form None: there is none.
Relation Relate(QS3X_QSN3_d_type type, double value, bool isRigid, const Shape* shapes, int count,
                const EndOptions* options);
// Whether the relation is to places that parameters tell.
bool TouchesAtPlaces(QS3X_QSN3_d_type type, QS3X_QSN3_g_type a, QS3X_QSN3_g_type b);
// The relation that the value of an equal-distance node makes between the first two shapes, measured in the third.
Relation RelateEqualDistance(const Shape* shapes, bool isInPlane, const EndOptions* options);

// The way across two lines ends where they are parallel: from there on, the distance between those is meant. False when
// there is nothing to change.
bool AlignLines(Relation& relation, const Shape& a, const Shape& b);
// Round shapes about the same centre or axis touch all round only with the same radius. Otherwise they touch on one
// side: the given one, or else the smaller one inside, unless it is the surface from which is measured. False when
// there is nothing to change.
bool TouchOnOneSide(Relation& relation, const Shape& a, const Shape& b);

// Makes two curves touch in a point that lies on both and is their third shape, or a plane and a cylinder in a point or
// a line. Without it all three would hold each other twice, and none would know which way to turn or slide. False when
// they do not touch there now.
bool TouchInJoint(Relation& relation, const Shape* shapes);

// The place that parameters tell on the first or second end.
Vec PlaceOn(const Relation& relation, const Shape* shapes, int end);

template <class T>
void Evaluate(const Relation& relation, const ShapeOf<T>* shapes, RowsOf<T>& rows);

extern template void Evaluate(const Relation&, const ShapeOf<double>*, RowsOf<double>&);
extern template void Evaluate(const Relation&, const ShapeOf<Dual<16>>*, RowsOf<Dual<16>>&);
extern template void Evaluate(const Relation&, const ShapeOf<Dual<32>>*, RowsOf<Dual<32>>&);
extern template void Evaluate(const Relation&, const ShapeOf<Dual<64>>*, RowsOf<Dual<64>>&);

}  // namespace QS3X160000
