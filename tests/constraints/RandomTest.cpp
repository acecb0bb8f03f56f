#include <gtest/gtest.h>

#include "constraints/RandomSystem.h"

namespace {

using namespace fake;

// Whatever counts as solved holds, and what has a solution nearby is solved.
TEST(ConstraintSystems, DrawnAtRandomAreSolvedAndHold) {
  constexpr int kCount = 400;
  int refused = 0;
  for (int seed = 0; seed < kCount; ++seed) {
    const double size = seed % 4 < 2 ? 10 : 1000;
    const Sketch sketch = DrawSystem(seed, size, seed % 2 == 0 ? 0.01 : 0.1);
    const Made made(sketch, seed % sketch.Orders());
    std::vector<Geometry> shapes;
    for (int i = 0; i < static_cast<int>(sketch.parts.size()); ++i) shapes.push_back(made.Now(i));
    bool isRefused = false;
    for (size_t i = 0; i < sketch.links.size(); ++i) {
      const DStatus status = made.app.Status(*made.links[i]);
      isRefused = isRefused || (status != DStatus::Solved && status != DStatus::BetweenFixed);
    }
    refused += isRefused;
    for (size_t i = 0; i < sketch.links.size() && !isRefused; ++i) {
      EXPECT_LT(Error(sketch.links[i], shapes), 1e-7) << "system " << seed << ", relation " << i;
    }
    for (const Geometry& shape : shapes) EXPECT_GE(shape.a, 0) << "system " << seed;
  }
  EXPECT_LE(refused, kCount / 200);
}

// Wherever a system stands and however it is turned, it is solved in the same way.
TEST(ConstraintSystems, EndAlikeWhereverTheyStand) {
  auto turned = [](const Point& p) {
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
      part.shape.direction = turned(part.shape.direction);
    }
    const Made here(sketch, 0), there(other, 0);
    for (int i = 0; i < static_cast<int>(sketch.parts.size()); ++i) {
      const Geometry shape = there.Now(i);
      const Point expected = placed(here.Now(i).point);
      const double apart =
          std::hypot(expected.x - shape.point.x, expected.y - shape.point.y, expected.z - shape.point.z);
      EXPECT_LT(apart + std::abs(here.Now(i).a - shape.a), 1e-8) << "system " << seed << ", part " << i;
    }
  }
}

}  // namespace
