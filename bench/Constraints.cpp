#include <algorithm>
#include <cmath>
#include <deque>
#include <string>
#include <vector>

#include "Bench.h"
#include "constraints/qs3x.h"

namespace {

using namespace QS3X160000;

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
    table.plane_location = [](double out[3], void* g) { out[0] = out[1] = 0, out[2] = static_cast<Plane*>(g)->z; };
    table.plane_normal = [](double out[3], void* g) {
      const double tilt = static_cast<Plane*>(g)->tilt;
      out[0] = std::sin(tilt), out[1] = 0, out[2] = std::cos(tilt);
    };
    table.d_type_of_d = [](void*) { return QS3X_QSN3_d_type::Distance; };
    table.value_of_d = [](void* d) { return static_cast<Distance*>(d)->value; };
    table.rigid_d = [](void* d) { return static_cast<Distance*>(d)->isRigid; };
    system.register_frustum(table);
    system.fix(ground.node = system.add_g(&ground));
  }

  Plane& Add(Plane& below, double distance, bool isRigid) {
    Plane& plane = planes.emplace_back(below.z + distance);
    plane.node = system.add_g(&plane);
    Join(below, plane, isRigid);
    return plane;
  }
  void Join(Plane& below, Plane& plane, bool isRigid) {
    system.add_d(&distances.emplace_back(plane.z - below.z, isRigid), below.node, plane.node);
  }

  // One step of a drag: a new value, and where the plane went.
  double Step(Distance& driving, double value, const Plane& plane) {
    driving.value = value;
    system.undo_evaluation(QS3X_QSN3_undo_mode::Evaluation);
    QS3X_QSN3_solve_type type;
    system.re_evaluate(false, QS3X_QSN3_evaluate_mode::Standard, &type);
    double m[4][4] = {}, a, b;
    system.transform(plane.node, m, &a, &b);
    return m[2][3];
  }

  QS3X_VRM_dimension_system_manager system{this, 530002};
  Plane ground{0};
  std::deque<Plane> planes;
  std::deque<Distance> distances;
};

void MoveOneGroupOfMany() {
  Planes model;
  constexpr int kGroups = 10'000;
  for (int i = 0; i < kGroups; ++i) model.Add(model.Add(model.ground, 10, false), 5, true);
  Distance& driving = model.distances[kGroups];
  double moved = model.Step(driving, 11, model.planes[kGroups]);

  QS3X_QSN3_frustum_functions ask;
  model.system.ask_frustum(ask);
  const double bare = bench::Seconds([&] {
    for (auto& distance : model.distances) moved += ask.value_of_d(&distance) + ask.rigid_d(&distance);
  });
  double value = 11;
  const double step = bench::Seconds([&] { moved += model.Step(driving, value += 0.5, model.planes[kGroups]); });
  bench::Report("step that moves one group of 10,000 / asking every dimension", moved != 0 ? step / bare : 0);
}

// None when the last plane stays.
double ChainStep(int length) {
  Planes model;
  Plane* last = &model.ground;
  for (int i = 0; i < length; ++i) last = &model.Add(*last, 10, i > 0);
  double value = 10, moved = 0;
  const double seconds = bench::Seconds([&] { moved = model.Step(model.distances.front(), value += 0.5, *last); });
  return moved != 0 ? seconds : NAN;
}

void MoveChains() {
  const double small = ChainStep(250), large = ChainStep(4'000), longest = ChainStep(40'000);
  bench::Report("step of 4,000 coupled planes / of 250 (1.5th power: 64)", large / small);
  bench::Report("step of 40,000 coupled planes / of 4,000 (1.5th power: 32)", longest / large);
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
       std::vector<int> below;
       if (i % side > 0) below.push_back(i - 1);
       if (i >= side) below.push_back(i - side);
       return below;
     }},
};

struct Cost {
  double step, withStatuses;
};

// The first plane is moved from the ground, or turned with it.
Cost CostOf(const Shape& shape, int count, bool isTurned) {
  Planes model;
  const int side = static_cast<int>(std::lround(std::sqrt(count)));
  model.Add(model.ground, 10, false);
  for (int i = 1; i < count; ++i) {
    const auto below = shape.below(i, side);
    Plane& first = model.planes[below.front()];
    Plane& plane = model.Add(first, 10 * (1 + shape.height(i, side)) - first.z, true);
    if (below.size() > 1) model.Join(model.planes[below.back()], plane, true);
  }
  double change = 0;
  auto step = [&] {
    change += 0.01;
    if (isTurned) model.ground.tilt = change;
    model.Step(model.distances.front(), isTurned ? 10 : 10 + change, model.planes.back());
  };
  auto statuses = [&] {
    for (const auto& plane : model.planes) model.system.status(plane.node);
  };
  return {bench::Seconds(step), bench::Seconds([&] { step(), statuses(); })};
}

void GrowTenfold() {
  for (const Shape& shape : kShapes) {
    for (const bool isTurned : {false, true}) {
      const Cost small = CostOf(shape, 1'000, isTurned), large = CostOf(shape, 10'000, isTurned);
      const std::string what = std::string(shape.name) + (isTurned ? " turned" : " moved") + ", 10,000 / 1,000 planes";
      bench::Report((what + ": step").c_str(), large.step / small.step);
      bench::Report((what + ": and statuses").c_str(), large.withStatuses / small.withStatuses);
    }
  }
}

const bench::Subject growth("constraints: growth", GrowTenfold);
const bench::Subject groups("constraints: groups", MoveOneGroupOfMany);
const bench::Subject chains("constraints: chains", MoveChains);

}  // namespace
