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

}  // namespace
