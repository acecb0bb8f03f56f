/*
 * Builds test solids edge by edge: a wall face stands on each segment of an outline and its holes,
 * and a front face at y = 0 and a rear face at y = width close them off. The walls come first,
 * because they fill the lists of edges that the two end faces then take as loops, the outline
 * before the holes. Committing the builder comes last.
 */
#pragma once

#include <cmath>
#include <numbers>
#include <vector>

#include "kernel/geometry/Curve.h"
#include "support/Kernel.h"

// A solid along y from an outline in x and z, counter-clockwise seen from the front. An arc about a centre leads to the
// next corner where `turn` is not 0: 1 for a round outer edge, -1 for a filled corner. Holes run clockwise.
struct ProfileCorner {
  double x, z;
  int turn = 0;
  double centreX = 0, centreZ = 0;
};

inline int MakeRoundedProfile(const std::vector<ProfileCorner>& outline, double width,
                              const std::vector<std::vector<ProfileCorner>>& holes = {}) {
  using kernel::Frame;
  const Vec3 along{0, 1, 0};
  const Vec3 back = width * along;
  const auto at = [](const ProfileCorner& c) { return Vec3{c.x, 0, c.z}; };
  // The axis points against y so that the angle on the circle grows from x towards z, just as
  // atan2 measures it in a segment.
  const auto circle = [&](const ProfileCorner& c) { return Frame({c.centreX, 0, c.centreZ}, -along, {1, 0, 0}); };
  const auto radius = [](const ProfileCorner& c) { return std::hypot(c.x - c.centreX, c.z - c.centreZ); };
  NetBuilder builder(BX::BodyType::Solid);

  const auto segment = [&](const ProfileCorner& from, const ProfileCorner& to, const Vec3& place) {
    if (from.turn == 0) return builder.Straight(at(from) + place, at(to) + place);
    const auto angle = [&](const ProfileCorner& c) { return std::atan2(c.z - from.centreZ, c.x - from.centreX); };
    // The range has to rise, so a filled corner is measured from its end to its start and its edge
    // is used backwards. From (16, 12) to (16, -12) about the origin, low is 0.64 and high is
    // -0.64, which becomes 5.64.
    double low = angle(from.turn > 0 ? from : to);
    double high = angle(from.turn > 0 ? to : from);
    if (low < -1e-9) low += 2 * std::numbers::pi;
    while (high < low) high += 2 * std::numbers::pi;
    const Frame frame = circle(from);
    return builder.Along(kernel::MakeCircle(frame.MovedTo(frame.origin + place), radius(from)), {low, high},
                         from.turn > 0);
  };
  const auto reversed = [](kernel::Net::Fin fin) { return kernel::Net::Fin{fin.edge, !fin.forward}; };

  std::vector<NetBuilder::Fins> front, rear;
  const auto addWalls = [&](const std::vector<ProfileCorner>& corners) {
    front.emplace_back();
    rear.emplace_back();
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const ProfileCorner &from = corners[i], &to = corners[(i + 1) % corners.size()];
      const Vec3 a = at(from), b = at(to);
      front.back().push_back(segment(from, to, {}));
      // Seen from behind the outline runs the other way, so each edge is reversed and put before
      // the earlier ones.
      rear.back().insert(rear.back().begin(), reversed(segment(from, to, back)));
      const NetBuilder::Fins loop = {builder.Straight(a, a + back), segment(from, to, back),
                                     builder.Straight(b + back, b), reversed(segment(from, to, {}))};
      builder.Face(from.turn == 0 ? kernel::MakePlane(Frame(a, Cross(along, b - a) / Distance(a, b)))
                                  : kernel::MakeCylinder(circle(from), radius(from)),
                   from.turn >= 0, {loop});
    }
  };
  addWalls(outline);
  for (const auto& hole : holes) addWalls(hole);
  builder.Face(kernel::MakePlane(Frame(at(outline[0]), -along)), true, front);
  builder.Face(kernel::MakePlane(Frame(at(outline[0]) + back, along)), true, rear);
  return builder.Commit();
}

// Upright from z = -40 to 0 about the z axis, of radius 20, with a flat at x = 16.
inline int MakeFlattenedBar() {
  // Both corners lie hypot(16, 12) = 20 from the axis, and the rotation takes y = 40 to z = -40.
  const int body = MakeRoundedProfile({{16, -12}, {16, 12, 1, 0, 0}}, 40);
  MoveBody(body, kernel::Transform::Rotation({}, {1, 0, 0}, -std::numbers::pi / 2));
  return body;
}
