/*
 * Builds thin-walled bodies and single faces from their surfaces and edges, then checks what is
 * measured between and on them. One part pairs faces that are offsets of each other and looks at
 * their distance and overlap, or at a relation stored in the body. The other part turns a face's
 * outline into boxes in the parameters of its surface, cut where these start again, with holes
 * kept. Each test opens its interaction before it builds a body.
 */
#include "relations/offsets/OffsetEntityGroup.h"

#include <gtest/gtest.h>

#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "kernel/bx_tokens.h"
#include "kernel/geometries.h"
#include "relations/offsets/NormalisedFaceBoundary.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

constexpr double kPi = std::numbers::pi;
const Vec3 up{0, 0, 1};

// Walls that are 1 thick, about the z axis unless told. Each answers its body.

int MakeBowl() {
  // The flat rim looks up, so the solid lies below it. An edge is used by two faces that run along
  // it in opposite ways: the circle of radius 10 is forward in the rim and reversed in the outer
  // sphere. The inner sphere is added with false because its face looks towards the centre, away
  // from the wall.
  NetBuilder builder(BX::BodyType::Solid);
  builder.Face(kernel::MakePlane(kernel::Frame({}, up)), true, {{builder.Ring({}, 10)}, {builder.Ring({}, 9, false)}});
  builder.Face(kernel::MakeSphere(kernel::Frame({}, up), 10), true, {{builder.Ring({}, 10, false)}});
  builder.Face(kernel::MakeSphere(kernel::Frame({}, up), 9), false, {{builder.Ring({}, 9)}});
  return builder.Commit();
}

int MakeHollowBall() {
  NetBuilder builder(BX::BodyType::Solid);
  // A whole sphere has no edges, hence the empty lists of loops.
  builder.Face(kernel::MakeSphere(kernel::Frame({}, up), 10), true, {});
  builder.Face(kernel::MakeSphere(kernel::Frame({}, up), 9), false, {});
  return builder.Commit();
}

// The lower half of a tube that is bent to a ring.
int MakeGutter() {
  NetBuilder builder(BX::BodyType::Solid);
  // These are the two flat rims, from 24 to 25 and from 15 to 16. They follow from the tube's
  // centre at 20 with radii 5 and 4: 20 + 5, 20 + 4, 20 - 4 and 20 - 5.
  for (const double radius : {25, 16}) {
    builder.Face(kernel::MakePlane(kernel::Frame({}, up)), true,
                 {{builder.Ring({}, radius)}, {builder.Ring({}, radius - 1, false)}});
  }
  builder.Face(kernel::MakeTorus(kernel::Frame({}, up), 20, 5), true,
               {{builder.Ring({}, 25, false)}, {builder.Ring({}, 15)}});
  builder.Face(kernel::MakeTorus(kernel::Frame({}, up), 20, 4), false,
               {{builder.Ring({}, 24)}, {builder.Ring({}, 16, false)}});
  return builder.Commit();
}

// A quarter of such a ring, all round the tube.
int MakeElbow() {
  NetBuilder builder(BX::BodyType::Solid);
  // The directions point out of the elbow at its ends: it leaves (20, 0, 0) towards +y, so the
  // face there looks to -y.
  const kernel::Frame ends[] = {{{20, 0, 0}, {0, -1, 0}}, {{0, 20, 0}, {-1, 0, 0}}};
  const auto round = [&](const kernel::Frame& end, double radius, bool forward) {
    // One edge that goes the full turn closes the loop alone.
    return NetBuilder::Fins{builder.Along(kernel::MakeCircle(end, radius), {0, 2 * kPi}, forward)};
  };
  for (const kernel::Frame& end : ends) {
    builder.Face(kernel::MakePlane(end), true, {round(end, 5, true), round(end, 4, false)});
  }
  builder.Face(kernel::MakeTorus(kernel::Frame({}, up), 20, 5), true,
               {round(ends[0], 5, false), round(ends[1], 5, false)});
  builder.Face(kernel::MakeTorus(kernel::Frame({}, up), 20, 4), false,
               {round(ends[0], 4, true), round(ends[1], 4, true)});
  return builder.Commit();
}

TEST(OffsetEntityGroup, MeasuresWhatRoundWallsShare) {
  const struct {
    const char* what;
    int (*make)();
    // The length, across the offset, that the walls share, taken on the inner one. The ball gives
    // its full circle of radius 9, and the bowl the circle at 45 degrees, halfway from rim to
    // pole: 9 * 2 * pi * cos(pi / 4), about 39.99. The tubes have radius 4, and the gutter has
    // half of the round.
    double overlap;
  } cases[] = {
      {"bowl", MakeBowl, 9 * 2 * kPi * std::cos(kPi / 4)},
      {"ball", MakeHollowBall, 9 * 2 * kPi},
      {"gutter", MakeGutter, 4 * kPi},
      {"elbow", MakeElbow, 4 * 2 * kPi},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const LiveInteraction interaction;
    std::vector<RefDefPair> round;
    for (const int face : QORBody::FromTag(c.make()).GetFaces(QOR::kNewestVersion)) {
      // Leaves out the flat rims and ends, so that the outer and the inner wall remain as the two
      // entries used below.
      if (interaction->GetBXUtils().TopolGetGeometryClass(face) != EntityClass::Plane) round.push_back({face, nullptr});
    }
    const OffsetEntityGroup group(interaction, round);
    OffsetEntityPair pair;
    ASSERT_TRUE(group.IsFoundOffsetEntityPair(round[1].entity, round[0].entity, &pair));
    EXPECT_NEAR(1, pair.offset, 1e-9);
    EXPECT_NEAR(c.overlap, pair.overlap, 1e-6);
  }
}

TEST(OffsetEntityGroup, TakesTheModelsWord) {
  const LiveInteraction interaction;
  // The plate is 20 thick and the pocket 15 deep, so its floor is 5 above the bottom.
  const int plate = MakePlate({.pockets = {{50, 30, 80, 50, 15}}});
  const int top = TopFace(plate), bottom = FaceAt(plate, {50, 30, 0}), floor = FaceAt(plate, {50, 30, 5});
  const std::vector<RefDefPair> level = {{top, nullptr}, {bottom, nullptr}, {floor, nullptr}};
  EXPECT_TRUE(OffsetEntityGroup(interaction, level).IsFoundOffsetEntityPair(floor, bottom));

  ASSERT_TRUE(QORBody::FromTag(plate).MakeOffsetRelations(
      QOR::kNewestVersion, {{.first = {top}, .second = {bottom}, .offset = 20}}, 1e-6, 1e-6));
  // The group is built after the relation was stored. The earlier one, made without it, pairs
  // floor and bottom by their geometry.
  const OffsetEntityGroup group(interaction, level);
  OffsetEntityPair pair;
  ASSERT_TRUE(group.IsFoundOffsetEntityPair(bottom, top, &pair));
  EXPECT_TRUE(pair.isStrong);
  // The floor is 5 from the bottom and the top 20, yet the stored pair is the one that remains.
  EXPECT_EQ(1, group.GetOffsetPairCount()) << "though the floor is nearer";
}

// A piece of a torus that looks outwards, 2 by 1 radians from a corner on.
int MakePatch(double u, double v) {
  NetBuilder builder(BX::BodyType::Sheet);
  // A circle around the ring at a fixed angle of the tube: at height 5 * sin(at), with radius 20 +
  // 5 * cos(at).
  const auto along = [&](double at, bool forward) {
    const kernel::Frame frame({0, 0, 5 * std::sin(at)}, up, {1, 0, 0});
    return builder.Along(kernel::MakeCircle(frame, 20 + 5 * std::cos(at)), {u, u + 2}, forward);
  };
  // A circle around the tube at a fixed angle of the ring. The axis Cross(out, up) makes its angle
  // grow from outwards to upwards, the same way as in along, so the corners of the four edges
  // meet.
  const auto across = [&](double at, bool forward) {
    const Vec3 out{std::cos(at), std::sin(at), 0};
    return builder.Along(kernel::MakeCircle(kernel::Frame(out * 20.0, Cross(out, up), out), 5), {v, v + 1}, forward);
  };
  // Goes round the patch once: up in u, up in v, back in u, back in v.
  builder.Face(kernel::MakeTorus(kernel::Frame({}, up), 20, 5), true,
               {{along(v, true), across(u + 2, true), along(v + 1, false), across(u, false)}});
  return builder.Commit();
}

TEST(FaceBoundaries, AreCutWhereTheirParametersStartAgain) {
  const LiveInteraction interaction;
  GeometryData torus = GeometryData::CreateTorus({}, {0, 0, 1}, 20, 5);
  // Puts the start of u on the x axis, where the circles of the patch start too.
  torus.SetReferenceDirection({1, 0, 0});
  const struct {
    double u, v;
    // A turn ends at about 6.283. From u = 5 the patch reaches 7 and is cut into 5 to 6.283 and 0
    // to 0.717; if v crosses as well, there are four pieces. Starting or ending exactly at the
    // turn cuts nothing.
    std::size_t pieces;
  } cases[] = {{1, 1, 1}, {0, 0, 1}, {5, 1, 2}, {1, 6, 2}, {5, 6, 4}, {2 * kPi - 2, 2 * kPi - 1, 1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.u << ", " << c.v);
    const int face = QORBody::FromTag(MakePatch(c.u, c.v)).GetFaces(QOR::kNewestVersion).front();
    const auto boundary = NormalisedFaceBoundary::Create(face, torus);
    ASSERT_TRUE(boundary);
    // However the patch is cut, the boxes have to add up to 2 * 1, so none is lost or counted
    // twice.
    double area = 0;
    for (const auto& [box, holes] : boundary->GetBoundaryRegions()) {
      area += (box.high.x - box.low.x) * (box.high.y - box.low.y);
    }
    EXPECT_EQ(c.pieces, boundary->GetBoundaryRegions().size());
    EXPECT_NEAR(2, area, 1e-9);
  }
}

// Outlines are known by some of their points only, and those of the two circles stand apart.
TEST(FaceBoundaries, KeepTheHoleOfAThinRing) {
  const LiveInteraction interaction;
  NetBuilder builder(BX::BodyType::Sheet);
  // start turns the frame, and with it the points at which the circle is sampled. With points pi /
  // 16 apart, a chord of the outer circle would dip 10 * (1 - cos(pi / 32)), about 0.048, which is
  // more than the gap of 0.02, and a point of the hole could fall outside.
  const auto round = [&](double radius, double start, bool forward) {
    const kernel::Frame frame({}, up, {std::cos(start), std::sin(start), 0});
    return NetBuilder::Fins{builder.Along(kernel::MakeCircle(frame, radius), {0, 2 * kPi}, forward)};
  };
  builder.Face(kernel::MakePlane(kernel::Frame({}, up)), true, {round(10, kPi / 32, true), round(9.98, 0, false)});
  const int face = QORBody::FromTag(builder.Commit()).GetFaces(QOR::kNewestVersion).front();
  GeometryData plane = GeometryData::CreatePlane({}, {0, 0, 1});
  plane.SetReferenceDirection({1, 0, 0});
  const auto boundary = NormalisedFaceBoundary::Create(face, plane);
  ASSERT_TRUE(boundary);
  ASSERT_EQ(1u, boundary->GetBoundaryRegions().size());
  EXPECT_EQ(1u, boundary->GetBoundaryRegions().front().holes.size());
}

}  // namespace
}  // namespace VOVERAD019
