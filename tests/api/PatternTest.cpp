#include <gtest/gtest.h>

#include <filesystem>
#include <limits>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Operations.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Staging.h"
#include "host/slots/Structure.h"
#include "support/Files.h"

using namespace QOR;

namespace {

using List = Array<int>;

// Three columns and two rows of holes.
class HostedPatterns : public testing::Test, protected Hosted {
 protected:
  int At(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  double PlaceOf(int hole, double VOVERAD019::Vec::*axis) {
    VOVERAD019::GeometryDefinition cylinder;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, hole), cylinder);
    return cylinder.position.*axis;
  }
  template <class Slot, class... Arguments>
  ResultType Ask(const Slot& slot, const Arguments&... arguments) {
    part.Call(slot, arguments...);
    return part.Result();
  }

  const int body = MakePlate({.holes = {{25, 20, 5}, {50, 20, 5}, {75, 20, 5}, {25, 40, 5}, {50, 40, 5}, {75, 40, 5}}});
  const int x = At({100, 30, 10}), y = At({50, 60, 10});
  const int holes[6] = {At({30, 20, 10}), At({55, 20, 10}), At({80, 20, 10}),
                        At({30, 40, 10}), At({55, 40, 10}), At({80, 40, 10})};
  const Array<List> occurrences = {{holes[0]}, {holes[1]}, {holes[2]}, {holes[3]}, {holes[4]}, {holes[5]}};
  const int grid = part.Call(slot::LayoutRectangularPattern, occurrences, 3, 2, 25.0, 20.0, x, y);
};

}  // namespace

TEST_F(HostedPatterns, TakeAnotherSpacing) {
  RectangularFacePatternBehaviourData behaviour;
  behaviour.SetRigidOccurrences(true);
  behaviour.SetSpacingBehaviour(FacePatternSpacingBehaviourTypeFixedIfPossible);
  part.Call(slot::RectangularPatternSetBehaviour, grid, behaviour);
  const int mark = part.Call(slot::CreateMark);
  for (const double spacing : {25 + 1e-6, 22.0, 12.0, 30.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditXSpacing, grid, spacing))
        << spacing << " " << part.Result();
    EXPECT_NEAR(spacing, part.Call(slot::RectangularPatternGetXSpacing, grid), 1e-8);
    for (const int row : {0, 3}) {
      EXPECT_NEAR(2 * spacing, PlaceOf(holes[row + 2], &VOVERAD019::Vec::x) - PlaceOf(holes[row], &VOVERAD019::Vec::x),
                  1e-7);
    }
  }
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditYSpacing, grid, 15.0));
  EXPECT_NEAR(15, PlaceOf(holes[4], &VOVERAD019::Vec::y) - PlaceOf(holes[1], &VOVERAD019::Vec::y), 1e-7);
  RectangularFacePatternBehaviourData after;
  part.Call(slot::RectangularPatternGetBehaviour, grid, after);
  EXPECT_TRUE(after.GetRigidOccurrences());
  EXPECT_EQ(FacePatternSpacingBehaviourTypeFixedIfPossible, after.GetSpacingBehaviour());

  part.Call(slot::RollToMark, mark);
  int columns = 0, rows = 0, xDirection = 0, yDirection = 0;
  double xSpacing = 0, ySpacing = 0;
  part.Call(slot::RectangularPatternGetParameters, grid, columns, rows, xSpacing, ySpacing, xDirection, yDirection);
  EXPECT_EQ(std::tuple(3, 2, 25.0, 20.0, x, y), std::tuple(columns, rows, xSpacing, ySpacing, xDirection, yDirection));
  EXPECT_NEAR(75, PlaceOf(holes[5], &VOVERAD019::Vec::x), 1e-9);
}

TEST_F(HostedPatterns, KeepTheirStaggerInAFile) {
  EXPECT_EQ(ResultTypeFailed, Ask(slot::RectangularPatternSetYStaggerDimensionValue, grid, 4.0)) << "there is none";
  ASSERT_EQ(ResultTypeSuccess, Ask(slot::RectangularPatternSetYStaggerType, grid, StaggerTypeDimensionedOffset));
  ASSERT_EQ(ResultTypeSuccess, Ask(slot::RectangularPatternSetYStaggerDimensionValue, grid, 4.0));
  EXPECT_EQ(ResultTypeFailed, Ask(slot::RectangularPatternSetYStaggerType, grid, StaggerType(9)));
  const std::string path = TestFilePath("PatternTest.xml");
  part.Call(slot::DebugSaveToFile, path.c_str());
  InteractionHandle copy = host.Adopt(part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str()));
  std::filesystem::remove(path);
  const int read = copy.Call(slot::GetRectangularPattern, 0);
  EXPECT_EQ(StaggerTypeDimensionedOffset, copy.Call(slot::RectangularPatternGetYStaggerType, read));
  EXPECT_EQ(4, copy.Call(slot::RectangularPatternGetYStaggerDimensionValue, read));
  EXPECT_EQ(6, copy.Call(slot::FacePatternGetOccurrenceCount, read));
}

TEST_F(HostedPatterns, RefuseWhatTheyCannotBecome) {
  const int row = part.Call(slot::LayoutRectangularPattern, occurrences, 6, 1, 25.0, 0.0, x, 0);
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  const struct {
    int pattern;
    double spacing;
  } cases[] = {{row, 10}, {grid, kNone}, {0, 10}, {holes[0], 10}, {12345678, 10}};
  for (const auto& c : cases) {
    EXPECT_EQ(UpdateStatusFailed, part.Call(slot::RectangularPatternEditYSpacing, c.pattern, c.spacing)) << c.pattern;
    EXPECT_NE(ResultTypeSuccess, part.Result()) << c.pattern;
  }
  EXPECT_EQ(ResultTypeFailed, Ask(slot::RectangularPatternSetYStaggerType, row, StaggerTypeHalfOffset));
  EXPECT_EQ(StaggerTypeNone, part.Call(slot::RectangularPatternGetYStaggerType, row));
  EXPECT_EQ(ResultTypeSuccess, Ask(slot::OperationSetDragRectangularFacePatternXSpacing, grid));
  EXPECT_EQ(ResultTypeOperationStaged, Ask(slot::RectangularPatternEditXSpacing, grid, 20.0));
}
