/*
 * Solves systems drawn from numbered seeds and checks properties of the outcome instead of stored
 * answers. Each sketch is made and evaluated twice, in its first order and in another one, and the
 * two results are compared with each other and with the undisturbed start. Refusals and differing
 * results are tolerated up to a small share of the runs. A second test turns and shifts whole
 * sketches and expects each part to end where the same motion takes its first result.
 */
#include <gtest/gtest.h>

#include <string>

#include "constraints/Points.h"
#include "constraints/RandomSystem.h"

namespace {

using namespace fake;

// Keeps its own copies of the solved shapes, since the Made that they are read from ends with the
// constructor.
struct Solved {
  Solved(const Sketch& sketch, int order, const std::string& name) {
    const Made made(sketch, order);
    for (int i = 0; i < static_cast<int>(sketch.parts.size()); ++i) shapes.push_back(made.Now(i));
    for (const Bond* link : made.links) {
      const DStatus status = made.app.Status(*link);
      isRefused =
          isRefused || (status != DStatus::Solved && status != DStatus::BetweenFixed && status != DStatus::InOneSet);
    }
    // A refused system need not meet its relations, so they are measured only when no link was
    // refused.
    for (size_t i = 0; i < sketch.links.size() && !isRefused; ++i) {
      EXPECT_LT(Error(sketch.links[i], shapes), 1e-7) << name << ", relation " << i;
    }
    for (const Geometry& shape : shapes) EXPECT_GE(shape.a, 0) << name;
  }

  std::vector<Geometry> shapes;
  bool isRefused = false;
};

// The farthest that a part is from another place and size of it.
double Farthest(const std::vector<Geometry>& shapes, const std::vector<Geometry>& others) {
  double farthest = 0;
  for (size_t i = 0; i < shapes.size(); ++i) {
    // Adds the change of place and of size `a`; directions and `b` do not count. `others` needs at
    // least as many shapes as `shapes`.
    farthest = std::max(farthest, Length(shapes[i].point - others[i].point) + std::abs(shapes[i].a - others[i].a));
  }
  return farthest;
}

// Whatever counts as solved holds, and what has a solution nearby is solved: nearby, and the same whatever was made
// first.
TEST(ConstraintSystems, DrawnAtRandomAreSolvedAndHold) {
  constexpr int kSeeds = 200;
  int refused = 0, ambiguous = 0;
  for (int seed = 0; seed < kSeeds; ++seed) {
    for (const double disturbance : {0.01, 0.1, 0.3}) {
      const double size = seed % 4 < 2 ? 50 : 1000;
      const Sketch sketch = DrawSystem(seed, size, disturbance);
      const std::string name = "system " + std::to_string(seed) + ", disturbed by " + std::to_string(disturbance);
      // The other order runs from 1 to Orders() - 1 and so is never order 0. With 4 parts there
      // are 8 orders, and seed 9 takes 1 + 9 % 7 = 3.
      const Solved first(sketch, 0, name), other(sketch, 1 + seed % (sketch.Orders() - 1), name);
      refused += first.isRefused;
      ambiguous += first.isRefused != other.isRefused || Farthest(first.shapes, other.shapes) > 1e-6 * size;
      if (first.isRefused || disturbance < 0.1) continue;
      std::vector<Geometry> start, drawn;
      for (const auto& part : sketch.parts) start.push_back(part.shape), drawn.push_back(part.drawn);
      EXPECT_LE(Farthest(first.shapes, start), 10 * Farthest(drawn, start)) << name;
    }
  }
  // Of 600 runs at most 5 may be refused and at most 8 may depend on the order.
  EXPECT_LE(refused, kSeeds * 3 / 120);
  EXPECT_LE(ambiguous, kSeeds * 3 / 75);
}

// Wherever a system stands and however it is turned, it is solved in the same way.
TEST(ConstraintSystems, EndAlikeWhereverTheyStand) {
  auto turned = [](const Point& p) {
    // The rows are at right angles and of length 1, so lengths and angles stay: (1, 0, 0) becomes
    // (2/3, 2/3, -1/3).
    return Point{(2 * p.x - p.y + 2 * p.z) / 3, (2 * p.x + 2 * p.y - p.z) / 3, (2 * p.y - p.x + 2 * p.z) / 3};
  };
  auto placed = [&](const Point& p) {
    const Point q = turned(p);
    return Point{q.x + 5000, q.y - 300, q.z + 70};
  };
  for (int seed = 0; seed < 100; ++seed) {
    const Sketch sketch = DrawSystem(seed, 10, 0.1);
    Sketch other = sketch;
    for (auto& part : other.parts) {
      part.shape.point = placed(part.shape.point);
      // A direction is only turned; the shift belongs to points.
      part.shape.direction = turned(part.shape.direction);
    }
    const Made here(sketch, 0), there(other, 0);
    for (int i = 0; i < static_cast<int>(sketch.parts.size()); ++i) {
      const Geometry shape = there.Now(i);
      const Point expected = placed(here.Now(i).point);
      const double apart =
          std::hypot(expected.x - shape.point.x, expected.y - shape.point.y, expected.z - shape.point.z);
      EXPECT_LT(apart + std::abs(here.Now(i).a - shape.a), 1e-6) << "system " << seed << ", part " << i;
    }
  }
}

}  // namespace
