// Rows that repeat along the sides of their plate, and patterns that were read from a file.

#include <gtest/gtest.h>

#include <filesystem>

#include "adaptors/kernel/QORBody.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Pattern.h"
#include "host/slots/Structure.h"
#include "support/Files.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

// Square, and wider by 1 on each side where it leaves a plate 20 high.
int MakeFunnel() {
  const auto section = [](double half, double z) {
    return std::vector<Vec3>{{-half, -half, z}, {half, -half, z}, {half, half, z}, {-half, half, z}};
  };
  const std::vector<Vec3> low = section(5, 19), high = section(7, 21);
  NetBuilder builder{BX::BodyType::Solid};
  builder.Polygon(std::vector<Vec3>(low.rbegin(), low.rend()));
  builder.Polygon(high);
  for (int i = 0; i < 4; ++i) builder.Polygon(std::vector<Vec3>{low[i], low[(i + 1) % 4], high[(i + 1) % 4], high[i]});
  return builder.Commit();
}

struct NestedEdit : testing::Test, HostedEdit {
  using HostedEdit::HostedEdit;

  int Refer(double x, double y) { return part.Call(slot::CreateReference, FaceAt(body, {x, y, 10}), 0); }

  template <class Step>
  bool Run(const Step& step) {
    bool isDone = part.Call(slot::OperationConfigure);
    if (isDone) {
      part.Call(slot::OperationStart);
      step();
      isDone = part.Call(slot::OperationUpdate) == UpdateStatusModelChanged;
      part.Call(slot::OperationEnd);
    }
    part.Call(slot::OperationClear);
    return isDone;
  }
};

// Two rows of two holes.
struct Rows : NestedEdit {
  Rows() : NestedEdit([] { return MakePlate({.holes = {{25, 14, 4}, {45, 14, 4}, {25, 30, 4}, {45, 30, 4}}}); }) {
    for (const double y : {14, 30}) {
      const Array<Array<int>> holes = {{Refer(29, y)}, {Refer(49, y)}};
      rows.Add({part.Call(slot::LayoutRectangularPattern, holes, 2, 1, 20.0, 0.0, Refer(100, 30), 0)});
    }
    both = part.Call(slot::LayoutRectangularPattern, rows, 1, 2, 0.0, 16.0, 0, Refer(50, 60));
  }

  bool Spread(double spacing) {
    part.Call(slot::OperationSetDragRectangularFacePatternYSpacing, both);
    return Run([&] { part.Call(slot::OperationStepDragRectangularFacePatternYSpacing, both, spacing); });
  }
  bool SpreadRow(int row, double spacing) {
    part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, rows[row][0]);
    return Run([&] { part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, rows[row][0], spacing); });
  }

  Array<Array<int>> rows;
  int both = 0;
};

// Two rings of four holes, each round a bore of its own, half a turn apart round a third one.
struct Rings : NestedEdit {
  Rings() : NestedEdit(&MakeRings) {
    for (const double x : {50, 150}) {
      Array<Array<int>> holes;
      for (const Vec3& hole : OnCircle(x < 100 ? 25 : -25, 10, 4)) holes.Add({Refer(x + 4 + hole.x, 50 + hole.y)});
      rings.Add({part.Call(slot::LayoutCircularPatternClosed, holes, Refer(x + 6, 50))});
    }
    both = part.Call(slot::LayoutCircularPatternClosed, rings, Refer(106, 50));
  }

  static int MakeRings() {
    PlateShape plate{.x = 200, .y = 100, .holes = {{100, 50, 6}, {50, 50, 6}, {150, 50, 6}}};
    for (const double x : {50, 150}) {
      for (const Vec3& hole : OnCircle(25, 0, 4)) plate.holes.push_back({x + hole.x, 50 + hole.y, 4});
    }
    return MakePlate(plate);
  }

  Array<Array<int>> rings;
  int both = 0;
};

}  // namespace

TEST_F(Rows, SpreadOnlyWhenTheyMay) {
  EXPECT_FALSE(Spread(20));
  part.Call(slot::StructureObjectSetBehaviour, both, both, StructureObjectBehaviourTypeChangeSpacing);
  ASSERT_TRUE(Spread(20));
  for (const double x : {29, 49}) EXPECT_NE(0, FaceAt(body, {x, 34, 10}));
}

TEST_F(Rows, SpreadAlikeWhicheverIsNamed) {
  part.Call(slot::StructureObjectSetBehaviour, both, both, StructureObjectBehaviourTypeChangeSpacing);
  for (const int row : {0, 1}) EXPECT_FALSE(SpreadRow(row, 24)) << "only the rows may move apart";
  part.Call(slot::StructureObjectSetBehaviour, both, rows[0][0], StructureObjectBehaviourTypeChangeSpacing);
  for (const int row : {0, 1}) {
    ASSERT_TRUE(SpreadRow(row, 24 + row));
    for (const double y : {14, 30}) EXPECT_NE(0, FaceAt(body, {53.0 + row, y, 10}));
  }
}

TEST_F(Rows, MakeRoomAlikeWhicheverIsNamed) {
  part.Call(slot::SetPatternBehaviourType, PatternBehaviourTypeAutomatic);
  const EditRectangularFacePatternData add{
      .xDirectionActions = {EditFacePatternActionTypeKeep, EditFacePatternActionTypeAdd, EditFacePatternActionTypeKeep},
      .newXDirectionSpacing = 12};
  part.Call(slot::OperationSetEditRectangularFacePattern, rows[1][0], add, 0);
  ASSERT_TRUE(Run([] {}));
  for (const double y : {14, 30}) EXPECT_NE(0, FaceAt(body, {53, y, 10}));
}

// The row that is not named, too, at once and with the bevels of its pockets. Nothing but the patterns ties the rows.
TEST(NestedPatterns, SpreadWithTheirBevelsAtOnce) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetFindGeometricChamfers, true);
  const Workpiece pocket =
      Workpiece([](InteractionHandle&) { return MakeFunnel(); }).Add(Block({-5, -5, 13}, {5, 5, 19}));
  const auto make = [&](double spacing) {
    Workpiece plate = Block({0, 0, 0}, {100, 60, 20});
    for (const double y : {15, 45})
      for (const double x : {25.0, 25 + spacing}) plate.Cut(pocket.At(kernel::Transform::Translation({x, y, 0})));
    return plate.Make(part);
  };
  const int body = make(30);
  const auto refer = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); };
  const auto point = [&](const Direction& way) {
    return part.Call(slot::CreateReference, part.Call(slot::CreateLine, LineData{{0, 0, 0}, way}), 0);
  };
  Array<Array<int>> rows;
  for (const double at : {15, 45}) {
    Array<Array<int>> pockets;
    for (const double from : {25, 55}) {
      Array<int> faces = {refer({from, at, 13})};
      for (const Vec3& side : {Vec3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}}) {
        faces.Add(refer(Vec3{from, at, 16} + 5 * side));
        faces.Add(refer(Vec3{from, at, 19.5} + 5.5 * side));
      }
      pockets.Add(faces);
    }
    rows.Add({part.Call(slot::LayoutRectangularPattern, pockets, 2, 1, 30.0, 0.0, point({1, 0, 0}), 0)});
  }
  ASSERT_NE(0, part.Call(slot::LayoutRectangularPattern, rows, 1, 2, 0.0, 30.0, 0, point({0, 1, 0})));
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditXSpacing, rows[0][0], 33.0));
  EXPECT_EQ(Dump(make(33)), Dump(body));
}

// With the first algorithm the column moves whole, with the second its first row stays.
TEST_F(Rows, FollowADraggedRow) {
  part.Call(slot::StructureObjectSetBehaviour, both, both, StructureObjectBehaviourTypeChangeSpacing);
  Select(FaceAt(body, {29, 30, 10}));
  ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 3, 0}));
  for (const double x : {29, 49}) {
    EXPECT_NE(0, FaceAt(body, {x, 33, 10}));
    EXPECT_NE(0, FaceAt(body, {x, IsSecondAlgorithmTested() ? 14.0 : 17.0, 10}));
  }
}

TEST_F(Rows, LetTheFaceMoveThatGivesTheirDirection) {
  Select(FaceAt(body, {50, 60, 10}));
  ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 5, 0}));
  for (const double x : {29, 49}) EXPECT_NE(0, FaceAt(body, {x, 30, 10}));
}

// The bores in the middle may change their size, and move only with all that is round them.
TEST_F(Rings, StayRoundTheirBores) {
  part.Call(slot::OperationSetDragOffsetValues, Array<int>{FaceAt(body, {106, 50, 10})}, 0);
  EXPECT_TRUE(Run([&] {
    Array<double> wider{-1.0};
    part.Call(slot::OperationStepDragOffsetValues, wider);
  }));
  EXPECT_NE(0, FaceAt(body, {107, 50, 10}));
  Select(FaceAt(body, {56, 50, 10}));
  EXPECT_FALSE(StartLinearDrag(part, {1, 0, 0}) && StepLinearDrag(part, {3, 0, 0}) == UpdateStatusModelChanged);
}

TEST_F(Rings, GoAlongWithTheBoreOfAny) {
  part.Call(slot::StructureObjectSetBehaviour, both, rings[0][0], StructureObjectBehaviourTypeChangeSpacing);
  for (const double way : {3, -3}) {  // that of the first, then that of the second
    const double first = way > 0 ? 50 : 53, second = 200 - first;
    Select(FaceAt(body, {(way > 0 ? first : second) + 6, 50, 10}));
    ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0}));
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {way, 0, 0}));
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
    for (const double x : {first + 3, second - 3}) {
      EXPECT_NE(0, FaceAt(body, {x + 6, 50, 10}));
      for (const Vec3& hole : OnCircle(25, 10, 4)) EXPECT_NE(0, FaceAt(body, Vec3{x + 4, 50, 0} + hole)) << way;
    }
  }
}

// The first ring has a single hole left then.
TEST_F(Rings, StayWholeWhenAnotherLosesItsBore) {
  part.Call(slot::DeleteFaces, Array<int>{FaceAt(body, {56, 50, 10})}, part.Call(slot::CreateDeleteFacesOptions));
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  Select(FaceAt(body, {179, 50, 10}));
  ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {2, 0, 0}));
  for (const Vec3& hole : OnCircle(27, 10, 4)) EXPECT_NE(0, FaceAt(body, Vec3{154, 50, 0} + hole));
}

// The host may also say later that it wants chamfers.
TEST(SavedPatterns, KeepChamfersAtTheirHoles) {
  HostedEdit hosted([] { return MakePlate({.holes = {{25, 30, 4, 1}, {50, 30, 4, 1}, {75, 30, 4, 1}}}); });
  Array<Array<int>> holes;
  for (const double x : {25, 50, 75}) {
    const auto refer = [&](double r, double z) {
      return hosted.part.Call(slot::CreateReference, FaceAt(hosted.body, {x + r, 30, z}), 0);
    };
    holes.Add({refer(4, 10), refer(4.5, 19.5)});
  }
  const int side = hosted.part.Call(slot::CreateReference, FaceAt(hosted.body, {100, 30, 10}), 0);
  ASSERT_NE(0, hosted.part.Call(slot::LayoutRectangularPattern, holes, 3, 1, 25.0, 0.0, side, 0));
  hosted.part.Call(slot::SetFindGeometricChamfers, true);
  const std::string path = TestFilePath("SavedPatterns.xml");
  hosted.part.Call(slot::DebugSaveToFile, path.c_str());
  InteractionHandle copy = hosted.host.Adopt(hosted.part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str()));
  std::filesystem::remove(path);

  Array<int> members;
  copy.Call(slot::FacePatternGetOccurrence, copy.Call(slot::GetRectangularPattern, 0), 1, members);
  const int bore = copy.Call(slot::ReferenceGetEntity, members[0]);
  const int body = VOVERAD019::QORBody::QORBodyOfEntity(bore).tag();
  copy.Call(slot::OperationSetDragOffsetValues, Array<int>{bore}, 0);
  ASSERT_TRUE(copy.Call(slot::OperationConfigure));
  copy.Call(slot::OperationStart);
  Array<double> offsets{-0.5};
  copy.Call(slot::OperationStepDragOffsetValues, offsets);
  ASSERT_EQ(UpdateStatusModelChanged, copy.Call(slot::OperationUpdate));
  for (const double x : {25, 50, 75}) EXPECT_NE(0, FaceAt(body, {x + 5.25, 30, 19.75}));
}
