/*
 * Checks the search for copies of a sample set of faces, mostly through the fixture's Find, which
 * also makes sure that the searched body is left unchanged. Several bodies are built here face by
 * face with a NetBuilder, so that copies differ from the sample in a known respect, such as depth,
 * spacing, a turn or a mirror image. FacesOf picks the faces of a pocket by points on them. The
 * records that come back are compared by count, by number of transforms and, where it matters, by
 * order and by the place a transform leads to.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "HostedOptions.h"
#include "diagnostics/UnitAccess.h"
#include "host/Features.h"
#include "host/StaticData.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "kernel/bx.h"
#include "kernel/geometries.h"
#include "kernel/geometry/Intersect.h"
#include "support/CutBlocks.h"
#include "support/Turned.h"

using namespace QOR;
using VOVERAD019::UnitAccess;

namespace {

using Outline = std::vector<std::array<double, 2>>;  // counter-clockwise

// The outline is given about its own origin; Place turns it by the angle and then moves that
// origin to x, y. The depth counts down from kTop.
struct Pocket {
  double x, y, depth, angle;  // centre; in degrees
  Outline outline;
};

constexpr double kTop = 20;

std::vector<Vec3> Place(const Pocket& pocket, double height) {
  const double angle = pocket.angle * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
  std::vector<Vec3> corners;
  // The corner (10, -5) of a pocket at (100, 40) turned by 90 degrees lands at (100 + 5, 40 + 10)
  // = (105, 50).
  for (const auto& [x, y] : pocket.outline) {
    corners.push_back({pocket.x + c * x - s * y, pocket.y + s * x + c * y, height});
  }
  return corners;
}

// A plate 200 x 200 x 20 with pockets in its top.
int MakePocketed(const std::vector<Pocket>& pockets) {
  // Faces run counter-clockwise as seen from outside the material. Pockets must lie inside the
  // plate and apart from one another, since each becomes a hole of its own in the one top face.
  NetBuilder builder(BX::BodyType::Solid);
  const auto loop = [&](const std::vector<Vec3>& corners) {
    NetBuilder::Fins fins;
    for (std::size_t i = 0; i < corners.size(); ++i) {
      fins.push_back(builder.Straight(corners[i], corners[(i + 1) % corners.size()]));
    }
    return fins;
  };
  const auto addWalls = [&](const std::vector<Vec3>& low, const std::vector<Vec3>& high) {
    for (std::size_t i = 0; i < low.size(); ++i) {
      const std::size_t next = (i + 1) % low.size();
      // With low below high and both counter-clockwise from above, these walls look outwards. The
      // pockets pass their rim as low and their floor as high, which turns the walls to look into
      // the hollow.
      builder.Polygon(std::array{low[i], low[next], high[next], high[i]});
    }
  };
  const std::vector<Vec3> low = {{0, 0, 0}, {200, 0, 0}, {200, 200, 0}, {0, 200, 0}};
  std::vector<Vec3> high = low;
  for (Vec3& corner : high) corner.z = kTop;
  // Reversed, so that the bottom looks down.
  builder.Polygon(std::vector(low.rbegin(), low.rend()));
  addWalls(low, high);
  std::vector<NetBuilder::Fins> loops = {loop(high)};
  for (const Pocket& pocket : pockets) {
    const std::vector<Vec3> floor = Place(pocket, kTop - pocket.depth), rim = Place(pocket, kTop);
    builder.Polygon(floor);
    addWalls(rim, floor);
    // The rim runs against the outer loop, as a hole in the top has to.
    loops.push_back(loop(std::vector(rim.rbegin(), rim.rend())));
  }
  builder.Face(kernel::MakePlane(kernel::Frame({0, 0, kTop}, {0, 0, 1}, {1, 0, 0})), true, loops);
  return builder.Commit();
}

// A shaft about z with tapered bores across it, 5 wide at the axis. None of their edges is a circle.
int MakeBoredShaft(const std::vector<double>& heights) {
  NetBuilder builder(BX::BodyType::Solid);
  AddTurned(builder, {{20, 0}, {20, 200}});
  // AddTurned has to leave the round wall as face 2: its surface is intersected with the bores and
  // it takes their rims as further loops.
  const std::size_t wall = 2;
  for (const double height : heights) {
    const kernel::SurfacePtr bore = kernel::MakeCone(kernel::Frame({0, 0, height}, {1, 0, 0}), 5, 0.05);
    std::vector<NetBuilder::Fins> rims;
    for (const kernel::MeetingPiece& piece : IntersectSurfaces(builder.net.faces[wall].surface, bore).pieces) {
      const Vec3 p = piece.curve->Point(piece.interval.low);
      // The cross product of the outward direction and the tangent points to the left of the curve
      // as seen from outside. If that leads away from the axis of the bore, the wall's material is
      // on the left and the curve is taken forward. The bore uses the same curve the other way.
      const Vec3 left = Cross(Vec3{p.x, p.y, 0}, piece.curve->Tangent(piece.interval.low));
      const bool forward = Dot(left, {0, p.y, p.z - height}) > 0;
      builder.net.faces[wall].loops.push_back({.fins = {builder.Along(piece.curve, piece.interval, forward)}});
      rims.push_back({builder.Along(piece.curve, piece.interval, !forward)});
    }
    builder.Face(bore, false, rims);
  }
  return builder.Commit();
}

constexpr double kKeywayFloor = 16;

// The shaft with keyways along it, 6 wide and 40 long, each from a height on at an angle.
int MakeKeyedShaft(const std::vector<std::pair<double, double>>& keyways) {
  NetBuilder builder(BX::BodyType::Solid);
  AddTurned(builder, {{20, 0}, {20, 200}});
  const std::size_t wall = 2;
  // A chord 6 wide in a circle of radius 20 spans asin(0.15) to either side and lies 20 *
  // cos(half) = 19.77 from the axis, so the walls of a keyway are 3.77 high.
  const double floor = kKeywayFloor, half = std::asin(3 / 20.0), rim = 20 * std::cos(half);
  for (const auto& [low, angle] : keyways) {
    const double high = low + 40;
    const Vec3 out{std::cos(angle), std::sin(angle), 0}, along{-out.y, out.x, 0}, up{0, 0, 1};
    const auto at = [&](double radius, double side, double height) {
      return radius * out + side * along + height * up;
    };
    const auto line = [&](double radius, double side, double from, double to) {
      return builder.Straight(at(radius, side, from), at(radius, side, to));
    };
    // Adds the flat end of a keyway and returns its arc in the opposite direction, for the loop in
    // the round wall. The lower end is made with side 3 and looks up. The upper one is made with
    // side -3 and the plane reversed, so its outline runs the other way and it looks down.
    const auto addEnd = [&](double height, int side, bool forward) {
      const kernel::CurvePtr circle = kernel::MakeCircle(kernel::Frame(height * up, up, out), 20);
      builder.Face(kernel::MakePlane(kernel::Frame(height * up, up, out)), forward,
                   {{builder.Straight(at(floor, -side, height), at(rim, -side, height)),
                     builder.Along(circle, {-half, half}, forward),
                     builder.Straight(at(rim, side, height), at(floor, side, height)),
                     builder.Straight(at(floor, side, height), at(floor, -side, height))}});
      return builder.Along(circle, {-half, half}, !forward);
    };
    builder.Polygon(std::array{at(floor, -3, low), at(floor, 3, low), at(floor, 3, high), at(floor, -3, high)});
    builder.Polygon(std::array{at(floor, 3, low), at(rim, 3, low), at(rim, 3, high), at(floor, 3, high)});
    builder.Polygon(std::array{at(floor, -3, low), at(floor, -3, high), at(rim, -3, high), at(rim, -3, low)});
    const kernel::Net::Fin lower = addEnd(low, 3, true), upper = addEnd(high, -3, false);
    // Up at side -3, across the upper arc, down at side 3 and back along the lower arc: clockwise
    // from outside, as a hole in the wall has to run, with each fin starting where the last one
    // ends.
    builder.net.faces[wall].loops.push_back(
        {.fins = {line(rim, -3, low, high), upper, line(rim, 3, high, low), lower}});
  }
  return builder.Commit();
}

constexpr double kStarStep = 60;

// The wings stand at 0, 1.3 and 2.6 radians, which leaves gaps of 1.3, 1.3 and 3.68, so no turn
// about the edge takes a star onto itself. Each star is turned by another 0.7.
Vec3 TipOfStar(int star, int wing) {
  const double angle = 0.7 * star + 1.3 * wing;
  return {kStarStep * star + 10 * std::cos(angle), 10 * std::sin(angle), 0};
}

// Upright sheets, three of which meet at an edge: two look to the left and one to the right. The edge runs down or up
// as the first one does.
int MakeStars(int count) {
  NetBuilder builder(BX::BodyType::General);
  const Vec3 rise{0, 0, 10};
  for (int star = 0; star < count; ++star) {
    const Vec3 middle{kStarStep * star, 0, 0};
    for (int i = 0; i < 3; ++i) {
      // Star 0 starts with wing 0, star 1 with wing 1, star 2 with wing 2, and so on round. As
      // wing 2 is the reversed one, the first sheet of stars 2 and 5 runs the other way along the
      // shared edge.
      const int wing = (star + i) % 3;
      const Vec3 tip = TipOfStar(star, wing);
      std::array corners = {middle, tip, tip + rise, middle + rise};
      if (wing == 2) std::ranges::reverse(corners);
      builder.Polygon(corners);
    }
  }
  return builder.Commit();
}

// The floor and the walls.
Array<int> FacesOf(int body, const Pocket& pocket) {
  // The tests rely on the order: the floor first, then for each i the wall between corners i and i
  // + 1 of the outline.
  Array<int> faces;
  faces.Add(FaceAt(body, {pocket.x, pocket.y, kTop - pocket.depth}));
  const std::vector<Vec3> rim = Place(pocket, kTop - pocket.depth / 2);
  for (std::size_t i = 0; i < rim.size(); ++i) faces.Add(FaceAt(body, 0.5 * (rim[i] + rim[(i + 1) % rim.size()])));
  return faces;
}

const Outline kRectangle = {{-10, -5}, {10, -5}, {10, 5}, {-10, 5}};

struct FindClones : testing::Test, Hosted {
  Array<CloneFeatureData> Find(const Array<int>& sample, int body, int options = 0) {
    Array<CloneFeatureData> found;
    const std::string before = Dump(body, DumpWith::Labels);
    const int count = part.Call(slot::FindGeometricCloneFeatures, sample, Array<int>{body}, options, found);
    EXPECT_EQ(count, found.GetSize());
    EXPECT_EQ(before, Dump(body, DumpWith::Labels));
    return found;
  }
  int MakeExactOptions() {
    const int options = part.Call(slot::CreateFindGeometricCloneFeaturesOptions);
    part.Call(slot::FindGeometricCloneFeaturesOptionsSetBoundaryMatchType, options, BoundaryMatchTypeExact);
    return options;
  }
};

}  // namespace

TEST_F(FindClones, TakesHolesOfTheSameRadius) {
  const int plate = MakePlate({.holes = {{15, 30, 5}, {32, 30, 5}, {49, 30, 5.001}, {66, 30, 5}, {83, 30, 5}}});
  // The count takes in the sample itself: four of the five holes have a radius of 5, and 5.001 is
  // already another size.
  const Array<CloneFeatureData> found = Find({FaceAt(plate, {20, 30, 10})}, plate);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  ASSERT_EQ(4, found.GetSize());
  for (const CloneFeatureData& clone : found) {
    EXPECT_EQ(0, clone.cloneSignature.cloneSignatureGroupIdentifier) << "the first search of the interaction";
    EXPECT_NEAR(found[0].origin.z, clone.origin.z, 1e-9);
    EXPECT_NEAR(found[0].zAxis.z, clone.zAxis.z, 1e-9);
  }
}

TEST_F(FindClones, ComparesTheBorderOnlyWhenAsked) {
  const Outline wider = {{-10, -5}, {10.01, -5}, {10.01, 5}, {-10, 5}};
  const std::vector<Pocket> pockets = {
      {40, 40, 5, 0, kRectangle}, {100, 40, 5, 90, kRectangle}, {40, 100, 6, 0, kRectangle}, {100, 100, 5, 0, wider}};
  const int plate = MakePocketed(pockets);
  const Array<int> sample = FacesOf(plate, pockets[0]);
  // The deeper pocket differs from the sample only at its rim, where the sample ends, so it counts
  // until an exact match is asked for. The wider one has its end walls 20.01 apart and counts in
  // neither search.
  EXPECT_EQ(3, Find(sample, plate).GetSize());
  EXPECT_EQ(2, Find(sample, plate, MakeExactOptions()).GetSize());
}

TEST_F(FindClones, TellsAHarnessWhyACandidateIsNone) {
  const Outline wider = {{-10, -5}, {10.01, -5}, {10.01, 5}, {-10, 5}};
  const std::vector<Pocket> pockets = {
      {40, 40, 5, 0, kRectangle}, {100, 40, 5, 90, kRectangle}, {40, 100, 5, 0, wider}};
  const int plate = MakePocketed(pockets);
  const auto cornerOf = [](const Pocket& pocket, int i) { return Place(pocket, kTop - pocket.depth)[i]; };
  const auto floorAndEdgeOf = [&](const Pocket& pocket) {
    const int floor = FacesOf(plate, pocket)[0],
              edge = EdgeAt(plate, 0.5 * (cornerOf(pocket, 0) + cornerOf(pocket, 1)));
    return std::vector<std::pair<int, int>>{{floor, 0}, {edge, 0}};
  };
  UnitAccess::CloneMatches matches;
  std::string mismatch;
  UnitAccess::SetFindGeometricCloneFeatureIsDebugging(part.Tag(), true);
  UnitAccess::SetFindGeometricCloneFeatureMatchDataArrayPtr(part.Tag(), &matches);
  UnitAccess::SetFindGeometricCloneFeatureMatchErrorStringPtr(part.Tag(), &mismatch);
  // With the turned copy named the search gives the sample and the copy; with the wider pocket
  // named it gives the sample alone, although the copy is still in the plate. The copy goes first,
  // while mismatch is still empty.
  for (const int candidate : {1, 2}) {
    std::vector<std::pair<int, int>> named = floorAndEdgeOf(pockets[0]);
    // The vertex takes index 2, so the candidate's floor is named[3], which the last check pairs
    // with the sample's floor at named[0].
    named.emplace_back(VertexAt(plate, cornerOf(pockets[0], 0)), 0);
    for (const auto& entity : floorAndEdgeOf(pockets[candidate])) named.push_back(entity);
    UnitAccess::SetFindGeometricCloneFeaturesDebugEntities(part.Tag(), named);
    const bool isCopy = candidate == 1;
    EXPECT_EQ(isCopy ? 2 : 1, Find(FacesOf(plate, pockets[0]), plate).GetSize());
    EXPECT_EQ(isCopy, mismatch.empty()) << mismatch;
    EXPECT_EQ(isCopy, std::ranges::count(matches, std::pair(named[0], named[3])) > 0);
  }
}

// Upside down each shaft alone looks the same.
TEST_F(FindClones, FindsAGridOfManyParts) {
  const Outline square = {{-3, -3}, {3, -3}, {3, 3}, {-3, 3}};
  std::vector<Pocket> pockets;
  for (const double left : {20, 110}) {
    for (int i = 0; i < 25; ++i) pockets.push_back({left + 12 * (i % 5), 20.0 + 12 * (i / 5), 5, 0, square});
  }
  const int plate = MakePocketed(pockets);
  Array<int> walls;
  for (int i = 0; i < 25; ++i) {
    const Array<int> faces = FacesOf(plate, pockets[i]);
    for (int wall = 1; wall < faces.GetSize(); ++wall) walls.Add(faces[wall]);
  }
  const Array<CloneFeatureData> found = Find(walls, plate, MakeExactOptions());
  ASSERT_EQ(2, found.GetSize());
  // One for each quarter turn that takes the square grid onto itself.
  EXPECT_EQ(4, found[1].transforms.GetSize());
}

// The sides of a groove up to both ends: a half turn takes one onto the other.
TEST_F(FindClones, KeepsThePlaceOfASweptCopyThatEndsLikeTheSample) {
  const int block = MakeGroovedBlock();
  const int options = part.Call(slot::CreateFindGeometricCloneFeaturesOptions);
  part.Call(slot::FindGeometricCloneFeaturesOptionsSetBoundaryMatchType, options, BoundaryMatchTypeExact);
  const Array<CloneFeatureData> found =
      Find({FaceAt(block, {40, 30, 17}), FaceAt(block, {20, 30, 20})}, block, options);
  ASSERT_EQ(2, found.GetSize());
  // The transform leads from the copy to the sample. A half turn about the middle of the block
  // takes (100, 0, 20) to (0, 60, 20), and a slide along the groove would show up in y. The column
  // for y is left out because y is 0.
  const auto& m = found[1].transforms[0].m;
  EXPECT_NEAR(0, m[0][0] * 100 + m[0][2] * 20 + m[0][3], 1e-9) << "the corner at (100, 0, 20)";
  EXPECT_NEAR(60, m[1][0] * 100 + m[1][2] * 20 + m[1][3], 1e-9);
}

// A half turn takes each onto itself, so that either way along the shaft would do.
TEST_F(FindClones, PointsKeywaysTheSameWay) {
  const int shaft = MakeKeyedShaft({{20, 0}, {20, 1.3}, {100, 2.9}});
  const Array<int> sample = {FaceAt(shaft, {kKeywayFloor, 0, 40}), FaceAt(shaft, {18, 3, 40}),
                             FaceAt(shaft, {18, -3, 40})};
  const Array<CloneFeatureData> found = Find(sample, shaft);
  ASSERT_EQ(3, found.GetSize());
  for (const CloneFeatureData& clone : found) EXPECT_NEAR(found[0].zAxis.z, clone.zAxis.z, 1e-9);
}

// Each record says how its faces correspond to those of the sample, and how they come to lie there.
TEST_F(FindClones, TurnsButDoesNotMirror) {
  // One corner is cut by 3, so that no turn takes the outline onto itself or onto its mirror
  // image.
  const Outline cut = {{-10, -5}, {10, -5}, {10, 2}, {7, 5}, {-10, 5}},
                mirrored = {{-10, -5}, {10, -5}, {10, 5}, {-7, 5}, {-10, 2}};
  const std::vector<Pocket> pockets = {{40, 40, 5, 0, cut},
                                       {100, 40, 5, 90, cut},
                                       {40, 100, 5, 180, cut},
                                       {100, 100, 5, 37, cut},
                                       {160, 160, 5, 0, mirrored}};
  const int plate = MakePocketed(pockets);
  for (const int sample : {0, 3}) {
    const Array<CloneFeatureData> found = Find(FacesOf(plate, pockets[sample]), plate);
    ASSERT_EQ(4, found.GetSize());
    for (int i = 0; i < 4; ++i) {
      // The sample comes first and the others follow in the order of the pockets. With sample 3
      // the records 0 to 3 are pockets 3, 0, 1 and 2.
      const int pocket = i == 0 ? sample : i <= sample ? i - 1 : i;
      EXPECT_EQ(FacesOf(plate, pockets[pocket]), found[i].faces) << i;
      ASSERT_EQ(1, found[i].transforms.GetSize());
      const auto& m = found[i].transforms[0].m;
      // The pockets are turned about their centres, so each transform has to take the middle of
      // its floor, at height 20 - 5 = 15, to that of the sample.
      const Vec3 from{pockets[pocket].x, pockets[pocket].y, 15};
      EXPECT_NEAR(pockets[sample].x, m[0][0] * from.x + m[0][1] * from.y + m[0][2] * from.z + m[0][3], 1e-9);
      EXPECT_NEAR(pockets[sample].y, m[1][0] * from.x + m[1][1] * from.y + m[1][2] * from.z + m[1][3], 1e-9);
    }
  }
}

// How often each occurs, and in how many ways it can be described.
TEST_F(FindClones, KnowsManyKindsOfFeatures) {
  const int bosses = MakePlate({.roundBosses = {{20, 30, 5, 8}, {50, 30, 5, 8}, {80, 30, 5, 9}}});
  // The holes of the last pair are 11 apart instead of 10, so it drops out. The other pairs also
  // match with their two holes swapped, which makes two transforms.
  const int pairs =
      MakePlate({.holes = {{10, 10, 3}, {20, 10, 3}, {50, 40, 3}, {50, 50, 3}, {80, 10, 3}, {91, 10, 3}}});
  const int steps = MakePlate({.bosses = {{20, 20, 10, 10, 5}, {60, 20, 10, 10, 5}, {60, 45, 10, 10, 6}}});
  const int ground = MakePlate({.roundBosses = {{30, 30, 5, 8}, {70, 30, 5, 8}}});
  // The bosses are 40 apart as on the other plate, only across instead of along. This body holds
  // one such pair, so the count of 2 includes the sample.
  const int longer = MakePlate({.x = 120, .roundBosses = {{60, 10, 5, 8}, {60, 50, 5, 9}}});
  const int grooved = MakeGroovedBlock();
  const std::vector<Pocket> pockets = {{30, 30, 5, 0, kRectangle},   {60, 30, 5, 0, kRectangle},
                                       {30, 100, 5, 90, kRectangle}, {30, 130, 5, 90, kRectangle},
                                       {120, 30, 5, 0, kRectangle},  {151, 30, 5, 0, kRectangle}};
  const int pocketed = MakePocketed(pockets);
  Array<int> twoPockets = FacesOf(pocketed, pockets[0]);
  for (const int face : FacesOf(pocketed, pockets[1])) twoPockets.Add(face);
  const int slots = MakePlate({.pockets = {{20, 15, 20, 10, 5}, {60, 15, 20, 10, 5}, {50, 45, 30, 10, 5}}});
  // Two pairs are 20 apart, at 30 and 50 and at 100 and 120; the bore at 170 has no partner.
  const int shaft = MakeBoredShaft({30, 50, 100, 120, 170});
  const int ribs = MakeRibbedPlate(2).body, stars = MakeStars(6), cut = MakeCutEdgeWithSlot();
  constexpr Vec3 up{0, 0, 1};
  // The foot is a quarter round of radius 2 about a line at height 22, and way is the cosine of 45
  // degrees, so the point halfway up it is at 22 - 1.41 = 20.59.
  const double way = std::sqrt(0.5), foot = 22 - 2 * way;
  const struct {
    const char* what;
    Array<int> sample;
    int body, count, transforms;
  } cases[] = {
      {"round bosses", {FaceAt(bosses, {25, 30, 24}), FaceAt(bosses, {20, 30, 28})}, bosses, 3, 1},
      {"pairs of holes", {FaceAt(pairs, {13, 10, 10}), FaceAt(pairs, {23, 10, 10})}, pairs, 2, 2},
      {"square bosses",
       {FaceAt(steps, {20, 20, 25}), FaceAt(steps, {15, 20, 22}), FaceAt(steps, {25, 20, 22}),
        FaceAt(steps, {20, 15, 22}), FaceAt(steps, {20, 25, 22})},
       steps,
       3,
       4},
      {"a ground with two bosses, in another body",
       {FaceAt(ground, {50, 30, 20}), FaceAt(ground, {35, 30, 24}), FaceAt(ground, {75, 30, 24})},
       longer,
       2,
       2},
      {"a groove",
       {FaceAt(grooved, {50, 30, 15}), FaceAt(grooved, {40, 30, 17}), FaceAt(grooved, {60, 30, 17})},
       grooved,
       1,
       1},
      {"a floor between two walls, of its length",
       {FaceAt(slots, {20, 15, 15}), FaceAt(slots, {20, 10, 17}), FaceAt(slots, {20, 20, 17})},
       slots,
       2,
       1},
      {"pairs of pockets", twoPockets, pocketed, 2, 2},
      {"a round foot up to its next corner, which has a mirror image beside it",
       {FaceAt(ribs, {37 - 2 * way, 30, foot}),
        FaceAt(ribs, {32 + way * (5 - 2 * way), 47 + way * (5 - 2 * way), foot})},
       ribs,
       8,
       1},
      {"three sheets that meet at an edge",
       {FaceAt(stars, 0.5 * TipOfStar(0, 0) + 5 * up), FaceAt(stars, 0.5 * TipOfStar(0, 1) + 5 * up),
        FaceAt(stars, 0.5 * TipOfStar(0, 2) + 5 * up)},
       stars,
       6,
       1},
      {"walls of a step, each of another height",
       {FaceAt(cut, {50, 0, 10}), FaceAt(cut, {0, 10, 10}), FaceAt(cut, {100, 10, 5}), FaceAt(cut, {50, 20, 15})},
       cut,
       1,
       2},
      {"pairs of tapered bores", {FaceAt(shaft, {0, 5, 30}), FaceAt(shaft, {0, 5, 50})}, shaft, 2, 2},
  };
  for (const auto& c : cases) {
    const Array<CloneFeatureData> found = Find(c.sample, c.body);
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << c.what;
    EXPECT_EQ(c.count, found.GetSize()) << c.what;
    for (const CloneFeatureData& clone : found) EXPECT_EQ(c.transforms, clone.transforms.GetSize()) << c.what;
  }
}

TEST_F(FindClones, SeesBodiesWhereTheyArePlaced) {
  const int plate = MakePlate({.roundBosses = {{20, 20, 5, 8}, {60, 20, 5, 8}}});
  Double4x4 away;
  away.m[0][3] = 300;
  // The 1 is the place in the list of bodies and picks the plate moved by 300, so the first record
  // is expected at 20 + 300 = 320.
  const Array<TagIndexPair> sample = {{FaceAt(plate, {25, 20, 24}), 1}, {FaceAt(plate, {20, 20, 28}), 1}};
  Array<AssemblyCloneFeatureData> found;
  part.Call(slot::FindGeometricAssemblyCloneFeatures, Array<int>{plate, plate}, Array<Double4x4>{Double4x4(), away},
            sample, Array<int>{}, 0, found);
  const struct {
    double x;
    int placement;
  } expected[] = {{320, 1}, {20, 0}, {60, 0}, {360, 1}};
  ASSERT_EQ(4, found.GetSize());
  for (int i = 0; i < 4; ++i) {
    EXPECT_NEAR(expected[i].x, found[i].origin.x, 1e-9);
    EXPECT_EQ(expected[i].placement, found[i].GetFaces()[0].index);
  }
  // A shift that is not a number has to fail the call and clear the four records still in found.
  away.m[0][3] = std::nan("");
  part.Call(slot::FindGeometricAssemblyCloneFeatures, Array<int>{plate, plate}, Array<Double4x4>{Double4x4(), away},
            sample, Array<int>{}, 0, found);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(0, found.GetSize());
}

TEST_F(FindClones, RefusesWhatIsNoFeature) {
  const int plate =
      MakePlate({.holes = {{10, 30, 5}, {25, 30, 5}, {40, 30, 5}, {55, 30, 5}, {70, 30, 5}, {85, 30, 5}}});
  const struct {
    const char* what;
    Array<int> sample;
    ResultType result;
  } cases[] = {
      {"nothing", {}, ResultTypeNotFound},
      {"an edge", {EdgeAt(plate, {50, 0, 0})}, ResultTypeNotFound},
      {"a face with many holes", {TopFace(plate)}, ResultTypeGeometryNotSolvable},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(0, Find(c.sample, plate).GetSize()) << c.what;
    EXPECT_EQ(c.result, part.Result()) << c.what;
  }
  StaticData::AbortAt(CodePositionCloneMatching);
  EXPECT_EQ(0, Find({FaceAt(plate, {15, 30, 10})}, plate).GetSize());
  EXPECT_EQ(ResultTypeAborted, part.Result());
  StaticData::AbortAt(0);
  StaticData::ClearAbort();
}
