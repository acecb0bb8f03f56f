// Patterns laid out of faces as they are seen in a placed part repeat in the part.

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Selection.h"

using namespace QOR;

namespace {

// A row along x of the part, which stands turned by a right angle in the assembly.
struct PlacedRow : Hosted {
  // FaceAt searches the part's own body, so x and y are coordinates of the part even when seenIn
  // names an instance.
  int Refer(double x, double y, int seenIn) {
    return part.Call(slot::CreateReference, FaceAt(body, {x, y, 10}), seenIn);
  }
  // The last wall alone takes its instance from the caller, so the row can be asked for with walls
  // of one instance or of two.
  int LayOut(int lastSeenIn) {
    const Array<Array<int>> walls = {{Refer(24, 20, instance)}, {Refer(49, 20, instance)}, {Refer(74, 20, lastSeenIn)}};
    return part.Call(slot::CreateRectangularPattern, walls, 3, 1, 25.0, 0.0, Refer(100, 30, instance), 0);
  }
  std::string Centres() {
    std::string all;
    for (const int hole : holes) {
      VOVERAD019::GeometryDefinition wall;
      VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, hole), wall);
      char text[60];
      std::snprintf(text, sizeof text, "(%.3f, %.3f) ", wall.position.x, wall.position.y);
      all += text;
    }
    return all;
  }

  // Sends (x, y) of the part to (-y, x). The members below depend on this order: instance needs
  // body and place, and holes need body.
  const Double4x4 place = {{{0, -1, 0, 0}, {1, 0, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
  const int body = MakePlate({.holes = {{20, 20, 4}, {45, 20, 4}, {70, 20, 4}}});
  const int instance = part.Call(slot::CreateInstance, body, place);
  const int holes[3] = {Refer(24, 20, 0), Refer(49, 20, 0), Refer(74, 20, 0)};
};

}  // namespace

TEST(PlacedPatterns, RepeatInTheirPart) {
  PlacedRow placed;
  InteractionHandle& part = placed.part;
  const int row = placed.LayOut(placed.instance);
  part.Call(slot::AddSelectedReference, placed.Refer(24, 20, placed.instance));
  ASSERT_TRUE(StartLinearDrag(part, {-1, 0, 0}));
  // The step of -5 along the assembly's x is +5 along y here, so three centres go from 20 to 25
  // though one wall is selected.
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {-5, 0, 0}));  // y of the part
  EXPECT_EQ("(20.000, 25.000) (45.000, 25.000) (70.000, 25.000) ", placed.Centres());
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  // The first hole stays and the others are spaced from it: 20, 20 + 20, 20 + 2 * 20.
  ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::RectangularPatternEditXSpacing, row, 20.0));
  EXPECT_EQ("(20.000, 25.000) (40.000, 25.000) (60.000, 25.000) ", placed.Centres());
}

TEST(PlacedPatterns, AreSeenInOneInstance) {
  PlacedRow placed;
  // Both instances share body and place, so the walls differ just in where they are seen.
  EXPECT_EQ(0, placed.LayOut(placed.part.Call(slot::CreateInstance, placed.body, placed.place)));
  EXPECT_EQ(ResultTypeFailed, placed.part.Result());
}
