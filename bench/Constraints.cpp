#include <deque>
#include <string>

#include "Bench.h"
#include "constraints/qs3x.h"

namespace {

using namespace QS3X160000;

struct Plane {
  double z;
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
    table.plane_normal = [](double out[3], void*) { out[0] = out[1] = 0, out[2] = 1; };
    table.d_type_of_d = [](void*) { return QS3X_QSN3_d_type::Distance; };
    table.value_of_d = [](void* d) { return static_cast<Distance*>(d)->value; };
    table.rigid_d = [](void* d) { return static_cast<Distance*>(d)->isRigid; };
    system.register_frustum(table);
    system.fix(ground.node = system.add_g(&ground));
  }

  Plane& Add(Plane& below, double distance, bool isRigid) {
    Plane& plane = planes.emplace_back(below.z + distance);
    plane.node = system.add_g(&plane);
    system.add_d(&distances.emplace_back(distance, isRigid), below.node, plane.node);
    return plane;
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

double ChainStep(int length) {
  Planes model;
  Plane* last = &model.ground;
  for (int i = 0; i < length; ++i) last = &model.Add(*last, 10, i > 0);
  double value = 10;
  const double seconds = bench::Seconds([&] { model.Step(model.distances.front(), value += 0.5, *last); });
  return seconds;
}

void MoveChains() {
  const double small = ChainStep(250), large = ChainStep(4000);
  bench::Report("step of 4,000 coupled planes / of 250 (1.5th power: 64)", large / small);
}

const bench::Subject groups("constraints: groups", MoveOneGroupOfMany);
const bench::Subject chains("constraints: chains", MoveChains);

}  // namespace
