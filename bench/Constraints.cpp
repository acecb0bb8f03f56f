/*
 * Measures steps of a dimension system made of parallel planes with distances between them. Planes
 * owns the planes and distances and gives the system pointers to them; the system reads positions
 * and values back through the registered functions. A step changes one value or the tilt of the
 * ground, evaluates again and asks where a plane went. One subject compares a step in a model of
 * many separate groups with merely asking for every value, the other compares 10,000 planes with
 * 1,000 in three arrangements.
 */
#include <algorithm>
#include <cmath>
#include <deque>
#include <string>
#include <vector>

#include "Bench.h"
#include "constraints/qs3x.h"

namespace {

using namespace QS3X160000;

// What the functions of the frustum answer from: `z` is the place at the start and is not changed
// by a step, `tilt` turns the normal from z towards x, in radians.
struct Plane {
  double z;
  double tilt = 0;
  QS3X_g_node* node = nullptr;
};
struct Distance {
  double value;
  int isRigid;
};

// Parallel planes with distances between them.
class Planes {
 public:
  Planes() {
    QS3X_QSN3_frustum_functions table;
    table.g_type_of_g = [](void*) { return QS3X_QSN3_g_type::Plane; };
    // The pointer is the one passed to add_g, and so always a Plane; for dimensions it is the
    // Distance passed to add_d.
    table.plane_location = [](double out[3], void* g) { out[0] = out[1] = 0, out[2] = static_cast<Plane*>(g)->z; };
    table.plane_normal = [](double out[3], void* g) {
      const double tilt = static_cast<Plane*>(g)->tilt;
      out[0] = std::sin(tilt), out[1] = 0, out[2] = std::cos(tilt);
    };
    table.d_type_of_d = [](void*) { return QS3X_QSN3_d_type::Distance; };
    table.value_of_d = [](void* d) { return static_cast<Distance*>(d)->value; };
    table.rigid_d = [](void* d) { return static_cast<Distance*>(d)->isRigid; };
    system.register_frustum(table);
    // The ground is fixed, so that a new distance moves the planes and not the ground.
    system.fix(ground.node = system.add_g(&ground));
  }

  Plane& Add(Plane& below, double distance, bool isRigid) {
    Plane& plane = planes.emplace_back(below.z + distance);
    plane.node = system.add_g(&plane);
    Join(below, plane, isRigid);
    return plane;
  }
  void Join(Plane& below, Plane& plane, bool isRigid) {
    // The value is taken from the two positions, so every distance holds when it is added, also
    // one that closes a loop.
    system.add_d(&distances.emplace_back(plane.z - below.z, isRigid), below.node, plane.node);
  }

  // One step of a drag: a new value, and where the plane went.
  double Step(Distance& driving, double value, const Plane& plane) {
    driving.value = value;
    // Takes the evaluation before back, so that the steps do not build on each other.
    system.undo_evaluation(QS3X_QSN3_undo_mode::Evaluation);
    QS3X_QSN3_solve_type type;
    system.re_evaluate(false, QS3X_QSN3_evaluate_mode::Standard, &type);
    double m[4][4] = {}, a, b;
    system.transform(plane.node, m, &a, &b);
    return m[2][3];
  }

  QS3X_VRM_dimension_system_manager system{this, 530002};
  Plane ground{0};
  // The system and the callers keep pointers and references to the elements. A deque leaves them
  // valid when more are added at its end; a vector would not.
  std::deque<Plane> planes;
  std::deque<Distance> distances;
};

// A step that moves one group, or as much as a question to each dimension.
double MoveOneGroupOfMany(bool isStep) {
  Planes model;
  constexpr int kGroups = 10'000;
  // A group is a plane 10 above the ground and a rigid one 5 above that. Its free distance has an
  // even index, so distances[10,000] drives group 5,000, whose lower plane is planes[10,000].
  for (int i = 0; i < kGroups; ++i) model.Add(model.Add(model.ground, 10, false), 5, true);
  Distance& driving = model.distances[kGroups];
  // One step before the clock starts keeps the first evaluation of the whole model out of the
  // time.
  double value = 11, moved = model.Step(driving, value, model.planes[kGroups]);
  QS3X_QSN3_frustum_functions ask;
  model.system.ask_frustum(ask);
  const double seconds = bench::Seconds([&] {
    if (isStep) {
      moved += model.Step(driving, value += 0.5, model.planes[kGroups]);
    } else {
      for (auto& distance : model.distances) moved += ask.value_of_d(&distance) + ask.rigid_d(&distance);
    }
  });
  // Using the sum keeps the work from being dropped as unused, and a model in which nothing moved
  // gives no number.
  return moved != 0 ? seconds : NAN;
}

// Many planes with distances between them.
struct Shape {
  const char* name;
  double (*height)(int i, int side);           // in steps
  std::vector<int> (*below)(int i, int side);  // to which planes it has a distance
};
const Shape kShapes[] = {
    {"chain", [](int i, int) { return i * 1.0; }, [](int i, int) { return std::vector{i - 1}; }},
    {"star", [](int i, int) { return i % 10 * 1.0; }, [](int, int) { return std::vector{0}; }},
    {"grid", [](int i, int side) { return i / side + i % side * 1.0; },
     [](int i, int side) {
       // Plane 0 would have none, but the caller starts at 1, where at least one of the two tests
       // holds.
       std::vector<int> below;
       if (i % side > 0) below.push_back(i - 1);
       if (i >= side) below.push_back(i - side);
       return below;
     }},
};

// The first plane is moved from the ground, or turned with it. Then each is asked how it is held.
double TimeStep(const Shape& shape, int count, bool isTurned) {
  Planes model;
  const int side = static_cast<int>(std::lround(std::sqrt(count)));
  model.Add(model.ground, 10, false);
  for (int i = 1; i < count; ++i) {
    const auto below = shape.below(i, side);
    Plane& first = model.planes[below.front()];
    // Plane i belongs at 10 * (1 + height). In a grid with a side of 100, plane 101 has height 2
    // and goes to 30, while its neighbours 100 and 1 are both at 20, so that both distances are
    // 10.
    Plane& plane = model.Add(first, 10 * (1 + shape.height(i, side)) - first.z, true);
    if (below.size() > 1) model.Join(model.planes[below.back()], plane, true);
  }
  double change = 0;
  return bench::Seconds([&] {
    // Grows with each run, so that no step repeats the values of the one before.
    change += 0.01;
    if (isTurned) model.ground.tilt = change;
    model.Step(model.distances.front(), isTurned ? 10 : 10 + change, model.planes.back());
    for (const auto& plane : model.planes) model.system.status(plane.node);
  });
}

void GrowTenfold() {
  for (const Shape& shape : kShapes) {
    for (const bool isTurned : {false, true}) {
      const std::string what = std::string(shape.name) + (isTurned ? " turned" : " moved") + ", 10,000 / 1,000 planes";
      bench::ReportGrowth(
          what + ": and statuses", [&](int planes) { return TimeStep(shape, planes, isTurned); }, 10'000, 1'000, 25);
    }
  }
}

const bench::Subject growth("constraints: growth", GrowTenfold);
const bench::Subject groups("constraints: groups", [] {
  // The size is a bool here: the large one is the step, the small one the questions.
  bench::ReportGrowth("step that moves one group of 10,000 / asking every dimension", MoveOneGroupOfMany, true, false,
                      3);
});
}  // namespace
