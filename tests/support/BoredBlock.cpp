/*
 * Builds a solid block, 40 by 40 by 20, with a round bore down its middle axis. Each corner gives
 * a radius in x and a height in z, from the top down, and each pair of neighbours becomes one face
 * of the bore. A y other than 0 makes that face a rounding. At least one corner is needed.
 */
#include "support/BoredBlock.h"

#include "kernel/bx.h"
#include "kernel/geometries.h"

using namespace kernel;

int MakeBored(const Generator& corners) {
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 low[] = {{-20, -20, 0}, {20, -20, 0}, {20, 20, 0}, {-20, 20, 0}};
  std::vector<Vec3> high(std::begin(low), std::end(low)), base(std::rbegin(low), std::rend(low));
  for (Vec3& p : high) p.z = 20;
  const std::size_t bottom = builder.net.faces.size();
  builder.Polygon(base);
  const std::size_t top = builder.net.faces.size();
  builder.Polygon(high);
  for (int i = 0; i < 4; ++i) {
    const Vec3 wall[] = {low[i], low[(i + 1) % 4], high[(i + 1) % 4], high[i]};
    builder.Polygon(wall);
  }
  const Vec3 up{0, 0, 1};
  const auto ring = [&](const Vec3& corner, bool forward) {
    return NetBuilder::Fins{builder.Ring({0, 0, corner.z}, corner.x, forward)};
  };
  builder.net.faces[top].loops.push_back({.fins = ring(corners[0], false)});
  for (std::size_t i = 1; i < corners.size(); ++i) {
    const Vec3 &a = corners[i - 1], &b = corners[i];
    std::vector<NetBuilder::Fins> loops = {ring(a, true)};
    if (b.x > 0) loops.push_back(ring(b, false));
    if (b.y != 0) {
      // Round from the wall to the floor, or from the top to the wall.
      const double r = std::abs(b.y);
      const bool isFloor = b.y > 0;
      const Vec3 centre{0, 0, isFloor ? a.z : b.z};
      builder.Face(MakeTorus(Frame(centre, up), isFloor ? b.x : a.x, r), !isFloor, loops);
    } else if (a.z == b.z) {
      const bool narrows = b.x < a.x;
      // The outer ring has to come first. From radius 8 to 5 that is the ring of a, from 5 to 8
      // the ring of b.
      if (!narrows) std::reverse(loops.begin(), loops.end());
      builder.Face(MakePlane(Frame({0, 0, a.z}, up)), narrows, loops);
    } else if (a.x == b.x) {
      builder.Face(MakeCylinder(Frame({0, 0, b.z}, up), a.x), false, loops);
    } else {
      const double slope = (a.x - b.x) / (a.z - b.z);
      const Frame frame({0, 0, a.z}, slope > 0 ? up : -up);
      Net::Face& face = builder.Face(MakeCone(frame, a.x, std::atan(std::abs(slope))), false, loops);
      // At radius 0 the cone ends in its tip, which has no ring, so a loop of a single vertex
      // closes it.
      if (b.x > 0) continue;
      face.loops.push_back({.vertex = static_cast<int>(builder.net.vertices.size())});
      builder.net.vertices.push_back({.point = {0, 0, b.z}});
    }
  }
  const Vec3& last = corners.back();
  // A bore that ends above z = 0 is blind and leaves the bottom whole.
  if (last.z == 0) builder.net.faces[bottom].loops.push_back({.fins = ring(last, true)});
  return builder.Commit();
}
