// Parts of other systems: each surface, curve and corner lies a little off its place, by less than the kernel tells
// apart. They are edited and read like those that were made here.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>

#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "host/Features.h"
#include "host/slots/Chamfer.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Selection.h"
#include "kernel/geometry/Transform.h"
#include "support/KernelAsk.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

int MakeInexact(int body) {
  std::mt19937 random(1);
  const auto shift = [&random](double most) {
    const auto along = [&] { return most * (2.0 * random() / std::mt19937::max() - 1); };
    const double x = along(), y = along(), z = along();
    return kernel::Transform::Translation({x, y, z});
  };
  kernel::Net net = kernel::ReadNet(FacesIn(body));
  for (auto& vertex : net.vertices) vertex.point = shift(2e-9).Point(vertex.point);
  for (auto& edge : net.edges) edge.curve = edge.curve->Transformed(shift(1e-9));
  for (auto& face : net.faces) face.surface = face.surface->Transformed(shift(2e-9));
  EXPECT_TRUE(kernel::CommitNet(net));
  return body;
}

// What comes of the slot of a plate when some of its walls are dragged and smooth joints are kept.
std::string DragWalls(int body, const std::vector<Vec3>& walls, const Vec3& way, InteractionHandle& part) {
  for (int from = 0; from < FindGeometryTypeMax; ++from)
    for (int to = 0; to < FindGeometryTypeMax; ++to)
      part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryType(from),
                FindGeometryType(to), 1);
  for (const Vec3& wall : walls)
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(body, wall), 0));
  EXPECT_TRUE(StartLinearDrag(part, way));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way));
  return Dump(body);
}

}  // namespace

TEST(InexactPlaces, LetWallsBeDragged) {
  const std::vector<Vec3> walls = {{50, 25, 17}, {65, 30, 17}, {50, 35, 17}, {35, 30, 17}};
  const struct {
    std::vector<Vec3> walls;
    Vec3 way;
  } cases[] = {{walls, {3, 0, 0}}, {{walls[0]}, {0, -1.5, 0}}, {{walls[0]}, {0, 1.5, 0}}};
  for (const auto& c : cases) {
    const auto drag = [&c](const std::function<int(int)>& change) {
      Hosted hosted;
      return DragWalls(change(MakeSlotted(-5)), c.walls, c.way, hosted.part);
    };
    EXPECT_EQ(drag([](int body) { return body; }), drag(MakeInexact)) << c.walls.size() << ' ' << c.way.y;
  }
}

TEST(InexactPlaces, LetChamfersAndPatternsBeFound) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int identify = part.Call(slot::CreateIdentifyChamfersOptions);
  part.Call(slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, identify, true);
  for (const double width : {0.5, 2.0, 5.0}) {
    const Vec3 middle{100 - width / 2, 30, 20 - width / 2};
    Array<int> chamfer = {FaceAt(MakeInexact(MakeChamferBlock(width)), middle)};
    Array<Array<ChamferData>> chains;
    part.Call(slot::IdentifyChamfers, chamfer, ChamferIdentifyTypeOwn, identify, chains);
    EXPECT_EQ(1, chains.GetSize()) << width;
  }

  std::vector<PlateShape::Hole> row, grid, circle;
  for (int i = 0; i < 4; ++i) row.push_back({10 + 5.3 * i, 10, 1.5});
  for (int i = 0; i < 16; ++i) grid.push_back({10 + 5.3 * (i % 4), 10 + 7.1 * (i / 4), 1.5});
  for (int i = 0; i < 6; ++i)
    circle.push_back({50 + 20 * std::cos(i * kernel::kPi / 3), 30 + 20 * std::sin(i * kernel::kPi / 3), 1.5});
  for (const auto& places : {row, grid, circle}) {
    Array<HoleFeatureData> holes;
    part.Call(slot::FindGeometricHoleFeatures, part.Call(slot::CreateFindGeometricHoleFeaturesOptions),
              Array<int>{MakeInexact(MakePlate({.holes = places}))}, holes);
    Array<FeatureData> features;
    for (const HoleFeatureData& hole : holes) features.Add(hole);
    Array<PatternData> patterns;
    part.Call(slot::FindGeometricFeaturePatterns, part.Call(slot::CreateFindGeometricFeaturePatternsOptions), features,
              patterns);
    ASSERT_EQ(1, patterns.GetSize()) << places.size();
    EXPECT_EQ(places.size(), patterns[0].indices.GetSize());
  }
}
