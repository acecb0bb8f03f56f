#pragma once

#include <cmath>
#include <deque>
#include <functional>
#include <numbers>
#include <vector>

#include "constraints/qs3x.h"

// A small application of the constraint library: it keeps the geometry, answers the callbacks and applies the motions.
namespace fake {

using namespace QS3X160000;
using GType = QS3X_QSN3_g_type;
using DType = QS3X_QSN3_d_type;
using GStatus = QS3X_QSN3_g_node_status;
using DStatus = QS3X_QSN3_d_node_status;
using HalfSpace = QS3X_QSN3_half_space;

constexpr double kClose = 1e-9, kDegree = std::numbers::pi / 180;

struct Point {
  double x = 0, y = 0, z = 0;
};

struct Geometry {
  GType type = GType::Point;
  Point point, direction, major;
  double a = 0, b = 0;  // radii; a cone's half angle and radius; the number of a pattern or an equal-distance node
  Point at;             // a relative transform: the initial shift
  QS3X_g_node* node = nullptr;
  bool standsForOthers = false;
  int reads = 0;
};

struct Bond {
  DType type = DType::Distance;
  double value = 0;
  bool isRigid = true;
  std::vector<Geometry*> ends;
  std::vector<HalfSpace> sides;
  Geometry* reference = nullptr;  // of a directed distance or a planar angle
  Geometry* cannotDrive = nullptr;
  bool isMinor[2] = {};  // equal radius
  int multiplier = 0;    // pattern
  bool places = false;   // relative transform
  double help = NAN;     // a parameter on the end that has them
  QS3X_d_node* d = nullptr;
  QS3X_r_node* r = nullptr;
};

// How a geometry moved in the last evaluation.
struct Move {
  int change = 0;
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  double a = 0, b = 0;

  Point Shift() const { return {m[0][3], m[1][3], m[2][3]}; }
  bool IsTranslation() const;  // exactly
  Point operator()(const Point& p) const { return Apply(p, 1); }
  Point Apply(const Point& p, double w) const;
};

class App {
 public:
  App();
  ~App();

  Geometry& Add(Geometry geometry);
  Geometry& AddPoint(const Point& at) { return Add({.type = GType::Point, .point = at}); }
  Geometry& AddLine(const Point& at, const Point& along) {
    return Add({.type = GType::Line, .point = at, .direction = along});
  }
  Geometry& AddPlane(const Point& at, const Point& normal) {
    return Add({.type = GType::Plane, .point = at, .direction = normal});
  }
  Geometry& AddPlane(double z) { return AddPlane({0, 0, z}, {0, 0, 1}); }
  Geometry& AddSet(const std::vector<Geometry*>& members);
  // A cubic through no inner knots, held by points where there are any.
  Geometry& AddSpline(const std::vector<Point>& controls, const std::vector<Geometry*>& holders = {});
  Geometry& Fixed(Geometry& geometry);

  Bond& Add(Bond bond);
  Bond& AddDistance(Geometry& a, Geometry& b, double value, bool isRigid = true);

  void Evaluate(bool full = false);
  Move MoveOf(const Geometry& geometry) const;
  GStatus Status(const Geometry& geometry) const { return system.status(geometry.node); }
  DStatus Status(const Bond& bond) const { return bond.d ? system.status(bond.d) : system.status(bond.r); }
  void Apply();     // takes all motions over into the geometry
  void RollBack();  // puts the geometry back to where it was before the first Apply

  // The dimensions that let the set be driven; the last one has a value to change.
  std::vector<Bond*> DriveAlong(Geometry& set, const Point& direction);

  std::function<bool(int)> goOn;  // by abort code; the checks of configure count from 100
  std::function<bool(Geometry&)> addSupports;
  std::function<QS3X_rule_node*()> nextRule;
  std::deque<Geometry> geometries;
  std::deque<Bond> bonds;
  std::vector<void*> deleted;
  std::vector<Bond*> made;  // by the library

 private:
  std::deque<Geometry> backup_;

 public:
  // These end first: they tell of their nodes.
  QS3X_VRM_dimension_system_manager system;
  QS3X_JXM_system_manager maker;
};

}  // namespace fake
