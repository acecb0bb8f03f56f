/*
 * Creates distance dimensions between two entities and checks the value they report, also from
 * inside a find callback, under injected kernel failures and after one end has been deleted.
 * HostedDimension turns each end into a reference, puts both into a definition and calls the slot;
 * a tag of 0 means that no dimension was made. Results are read from the same InteractionHandle
 * right after the call they belong to.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <utility>

#include "Hosted.h"
#include "LinearDrag.h"
#include "host/slots/Callback.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Dimension.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Object.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Selection.h"
#include "kernel/bx.h"

using namespace QOR;

namespace {

const Direction kX = {1, 0, 0}, kY = {0, 1, 0}, kSlanted = {0.6, 0.8, 0};

struct HostedDimension : Hosted {
  int ReferTo(int entity) { return part.Call(slot::CreateReference, entity, 0); }

  // Both ends are wrapped in new references without an instance. The plane always passes through
  // (0, 0, 20), while its two directions come from the caller and decide what is measured.
  int Create(DimensionType type, int from, int to, const Direction& horizontal = kX, const Direction& vertical = kY) {
    DimensionDefinition definition;
    definition.dimensionType = type;
    definition.dimensionEnds = {{DimensionEndTypeSimple, {ReferTo(from)}}, {DimensionEndTypeSimple, {ReferTo(to)}}};
    definition.dimensionPlane = {{0, 0, 20}, horizontal, vertical};
    return part.Call(slot::CreateDimension, definition);
  }
};

}  // namespace

TEST(HostedDimensions, MeasureAlongTheirDirection) {
  HostedDimension hosted;
  const int block = MakeBlock();
  const int near = VertexAt(block, {0, 0, 0}), far = VertexAt(block, {100, 60, 20});
  // The ends differ by (100, 60, 20). Along (0.6, 0.8, 0) that gives 100 * 0.6 + 60 * 0.8 = 108,
  // and along (-1, 0, 0) it gives -100, which is expected as 100.
  const struct {
    const char* what;
    DimensionType type;
    Direction horizontal, vertical;
    double value;
  } cases[] = {
      {"along x", DimensionTypeHorizontalDistance, kX, kY, 100},
      {"along y", DimensionTypeVerticalDistance, kX, kY, 60},
      {"along (3, 4, 0)", DimensionTypeHorizontalDistance, kSlanted, kY, 108},
      {"against x", DimensionTypeHorizontalDistance, {-1, 0, 0}, kY, 100},
  };
  for (const auto& c : cases) {
    // Swapping the ends turns the sign of the difference around, and the value must stay the same
    // and positive.
    for (const bool isTurnedAround : {false, true}) {
      const int from = isTurnedAround ? far : near, to = isTurnedAround ? near : far;
      const int dimension = hosted.Create(c.type, from, to, c.horizontal, c.vertical);
      ASSERT_EQ(ResultTypeSuccess, hosted.part.Result()) << c.what;
      EXPECT_NEAR(c.value, hosted.part.Call(slot::DimensionGetValue, dimension), 1e-9) << c.what << isTurnedAround;
    }
  }
}

// By a distance the host may decide what counts.
TEST(HostedDimensions, MeasureForAFindThatAsks) {
  // Accept is passed as a plain function and can capture nothing, so it reaches the test through
  // these statics.
  static HostedDimension* hosted = nullptr;
  static int near = 0, far = 0, dimension = 0;
  static double value = 0;
  struct Host {
    static bool Accept(int, int, RelationType, int, int, int, int, int, int) {
      // The dimension is made, measured and destroyed while the find that called is still running.
      dimension = hosted->Create(DimensionTypeHorizontalDistance, near, far);
      value = hosted->part.Call(slot::DimensionGetValue, dimension);
      hosted->part.Call(slot::DestroyObject, dimension);
      return true;
    }
  };
  HostedDimension own;
  hosted = &own;
  const int block = MakeGroovedBlock();
  near = VertexAt(block, {0, 0, 0}), far = VertexAt(block, {100, 60, 20});
  own.part.Call(slot::SetFindAcceptRelationCallback, Host::Accept);
  own.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
                1);
  own.part.Call(slot::FindGeometricRelations, Array<Array<int>>{{block, FaceAt(block, {20, 30, 20})}},
                Array<Array<int>>{{block}});
  // The value starts at 0, so 100 also proves that the find did ask.
  EXPECT_NEAR(100, value, 1e-9);
  EXPECT_EQ(ObjectTypeUnknown, own.part.Call(slot::GetObjectType, dimension));
}

TEST(HostedDimensions, LieBetweenPoints) {
  HostedDimension hosted;
  const int block = MakeBlock();
  // A face is no point: no dimension comes back, and the result says Conflict.
  EXPECT_EQ(0, hosted.Create(DimensionTypeHorizontalDistance, VertexAt(block, {0, 0, 0}), TopFace(block)));
  EXPECT_EQ(ResultTypeConflict, hosted.part.Result());
}

// A failure may cost the dimension, never its value.
TEST(HostedDimensions, SurviveAnyFailureOfTheKernel) {
  HostedDimension hosted;
  const int block = MakeBlock();
  const int near = VertexAt(block, {0, 0, 0}), far = VertexAt(block, {100, 60, 20});
  const auto measure = [&] {
    InteractionHandle part = hosted.host.CreateInteraction();
    // Create and ReferTo work on hosted.part, so a new interaction takes its place for one
    // measurement. The second swap must come before the return, or the next round would start from
    // the wrong interaction.
    std::swap(part, hosted.part);
    const int dimension = hosted.Create(DimensionTypeHorizontalDistance, near, far);
    const double value = dimension ? hosted.part.Call(slot::DimensionGetValue, dimension) : -1;
    // Without a dimension this is the result of the failed creation, otherwise that of reading the
    // value. A failure of either kind comes out as -1.
    const bool isAnswered = hosted.part.Result() == ResultTypeSuccess;
    std::swap(part, hosted.part);
    return isAnswered ? value : -1;
  };
  const int before = CallsSoFar();
  EXPECT_NEAR(100, measure(), 1e-9);
  // The run without failures tells how many kernel calls there are to fail. The arrays are counted
  // after it, so anything the first run keeps for good belongs to the baseline.
  const int calls = CallsSoFar() - before, arrays = LiveArrays();
  for (const int code : {BX::Error::NoMemory, BX::Error::WrongEntity}) {
    for (int nth = 1; nth <= calls; ++nth) {
      {
        // The inner block ends the injected failure before the arrays are counted.
        const FailingCall failure(nullptr, nth, code);
        const double value = measure();
        EXPECT_TRUE(value == -1 || std::abs(value - 100) < 1e-9) << value << " after failure " << nth;
      }
      EXPECT_EQ(arrays, LiveArrays()) << nth;
    }
  }
  // No failure may leave anything behind that spoils a later measurement.
  EXPECT_NEAR(100, measure(), 1e-9);
}

TEST(HostedDimensions, HoldNothingOnceAnEndIsGone) {
  for (const bool isBodyGone : {true, false}) {
    HostedDimension hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const int plate = MakePlate({.bosses = {{30, 30, 10, 10, 10}, {70, 30, 10, 10, 10}}}), other = MakeBlock();
    // The end is either a corner of another body or the corner (75, 35, 30) of the second boss,
    // which spans 65 to 75 in x and 25 to 35 in y.
    const int end = isBodyGone ? VertexAt(other, {100, 60, 20}) : VertexAt(plate, {75, 35, 30});
    ASSERT_NE(0, hosted.Create(DimensionTypeHorizontalDistance, VertexAt(plate, {25, 25, 30}), end));
    if (isBodyGone) {
      BX_ENTITY_delete(1, &other);
    } else {
      Array<int> boss;
      // The top and the four sides of the second boss; the first boss keeps the other end of the
      // dimension.
      for (const Vec3& place : {Vec3{70, 30, 30}, {65, 30, 25}, {75, 30, 25}, {70, 25, 25}, {70, 35, 25}}) {
        boss.Add(FaceAt(plate, place));
      }
      part.Call(slot::DeleteFaces, boss, part.Call(slot::CreateDeleteFacesOptions));
      ASSERT_EQ(ResultTypeSuccess, part.Result());
    }
    // This face contains the corner (25, 25, 30) from which the dimension started, so a dimension
    // still in force would bear on the drag.
    part.Call(slot::AddSelectedReference, hosted.ReferTo(FaceAt(plate, {25, 30, 25})));
    ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << isBodyGone << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {-2, 0, 0}));
    // From x = 25 the step of -2 takes the face to x = 23.
    EXPECT_NE(0, FaceAt(plate, {23, 30, 25}));
  }
}
