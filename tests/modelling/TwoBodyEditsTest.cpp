// Edits of two bodies at once, each in a partition of its own.

#include <gtest/gtest.h>

#include <climits>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/Features.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Offset.h"
#include "host/slots/Replace.h"
#include "host/slots/Shell.h"
#include "host/slots/Tracking.h"
#include "kernel/bx_tokens.h"

using namespace QOR;
using VOVERAD019::BXUtils;
using VOVERAD019::Dir;

namespace {

// Plates with a hole. The host has a reference on each of them.
struct TwoPlates : Hosted {
  // The switch lives until the return, so the plate is built while the new partition is the
  // current one.
  static int MakeElsewhere() {
    const VOVERAD019::CurrentPartitionSwitch elsewhere(BXUtils().PartitionCreateEmpty());
    return MakePlate({.holes = {{30, 30, 5}}});
  }
  // The face of the first body comes first, and the index into holes and references relies on
  // that.
  Array<int> FacesAt(const Vec3& place) const { return {FaceAt(first, place), FaceAt(second, place)}; }
  std::string Describe() const { return Dump(first) + Dump(second); }

  // Gives each body walls of 2 and leaves it open at the bottom. The options name a face of one
  // body, so each body needs its own.
  void Hollow() {
    for (const int body : {first, second}) {
      const int options = part.Call(slot::CreateShellOptions);
      part.Call(slot::ShellOptionsSetShellType, options, ShellTypeInwards);
      part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{FaceAt(body, {5, 5, 0})});
      part.Call(slot::Shell, 2.0, body, options);
    }
  }
  // The planes rise by 0.1 for each unit of x and have their height at x 50. With 25 a plane runs
  // from 20 at x 0 to 30 at x 100, with -30 from -35 to -25, which is wholly below the plate.
  void ReplaceTops(double firstHeight, double secondHeight) {
    Array<int> planes;
    for (const double height : {firstHeight, secondHeight}) {
      planes.Add(BXUtils().PlaneCreate({50, 30, height}, Dir(-0.1, 0, 1)));
    }
    part.Call(slot::ReplaceFaces, tops, planes, Array<int>{1, 1}, 0);
  }
  // The counts of three queries are added, so news in a single one of them is enough.
  bool IsAnythingTold() {
    part.KeepTrackingData(true);
    Array<FeatureTracking> features;
    const int count = part.Call(slot::TrackingGetBrentaMapData, nullptr) +
                      part.Call(slot::TrackingGetBrentaLabelData, nullptr) +
                      part.Call(slot::GetFeatureTracking, features);
    part.KeepTrackingData(false);
    return count > 0;
  }

  // The initialisers build on each other in this order: bodies, then their faces, then references
  // to the faces.
  const int first = MakePlate({.holes = {{30, 30, 5}}}), second = MakeElsewhere();
  const Array<int> holes = FacesAt({35, 30, 10}), tops = {TopFace(first), TopFace(second)};
  const int references[2] = {part.Call(slot::CreateReference, holes[0], 0),
                             part.Call(slot::CreateReference, holes[1], 0)};
};

}  // namespace

TEST(TwoBodyEdits, EndTheReferencesOfBoth) {
  TwoPlates plates;
  plates.part.Call(slot::DeleteFaces, plates.holes, plates.part.Call(slot::CreateDeleteFacesOptions));
  EXPECT_EQ(ResultTypeSuccess, plates.part.Result());
  // Both have to be gone, the one in the first partition as well as the one in the other.
  for (const int reference : plates.references) {
    plates.part.Call(slot::ReferenceGetEntity, reference);
    EXPECT_EQ(ResultTypeFailed, plates.part.Result());
  }
}

TEST(TwoBodyEdits, ChangeNoneWhenOneRefuses) {
  TwoPlates plates;
  const std::string before = plates.Describe();
  // The plane for the first plate would do and the one for the second does not. The first plate
  // must stay unchanged too, and nothing may be told about it.
  plates.ReplaceTops(25, -30);
  EXPECT_EQ(ResultTypeFaceChangeFailed, plates.part.Result());
  EXPECT_FALSE(plates.IsAnythingTold());
  EXPECT_TRUE(before == plates.Describe());
  // The same call with a good height for both shows that it was the height that was refused.
  plates.ReplaceTops(25, 25);
  EXPECT_EQ(ResultTypeSuccess, plates.part.Result());
  EXPECT_TRUE(plates.IsAnythingTold());
}

// The kernel or the toolkit has no memory for one call, every fifth in turn.
TEST(TwoBodyEdits, ChangeNoneWhenAQuestionGetsNoAnswer) {
  const struct {
    const char* what;
    std::function<void(TwoPlates&)> run;
    bool isHollow;
  } edits[] = {
      {"delete",
       [](TwoPlates& plates) {
         plates.part.Call(slot::DeleteFaces, plates.holes, plates.part.Call(slot::CreateDeleteFacesOptions));
       },
       false},
      {"replace", [](TwoPlates& plates) { plates.ReplaceTops(25, 25); }, true},
  };
  for (const auto& edit : edits) {
    std::string after;
    int calls = 0;
    // Round 0 runs without a failure and sets calls, which is 0 until then. With 12 calls the
    // rounds are 0, 5 and 10. The first failed expectation ends the loop.
    for (int nth = 0; nth <= calls && !HasFailure(); nth += 5) {
      SCOPED_TRACE(edit.what + (" " + std::to_string(nth)));
      // Each round needs new plates, because an edit that succeeds changes them. The dumps can be
      // compared between rounds since the plates are built alike.
      TwoPlates plates;
      if (edit.isHollow) plates.Hollow();
      plates.part.Call(slot::TrackingGetTrackChanges);  // forgets what that has told
      const std::string before = plates.Describe();
      const int callsBefore = CallsSoFar();
      {
        // INT_MAX is a call that is not reached, so round 0 only counts.
        const FailingCall failure(nullptr, nth ? nth : INT_MAX, BX::Error::NoMemory);
        edit.run(plates);
      }
      // The result is read here, before IsAnythingTold makes calls of its own.
      const bool isDone = plates.part.Result() == ResultTypeSuccess;
      if (!nth) {
        calls = CallsSoFar() - callsBefore;
        after = plates.Describe();
        // If the edit changed nothing, the comparison below could not tell done from undone.
        EXPECT_TRUE(isDone && before != after);
      }
      // An edit may get over the failed call. Then it must be complete and told, otherwise both
      // bodies are as before and nothing is told.
      EXPECT_EQ(isDone ? after : before, plates.Describe());
      EXPECT_EQ(isDone, plates.IsAnythingTold());
    }
  }
}

TEST(OffsetRelations, AreMadeTogetherOrNotAtAll) {
  Hosted hosted;
  const int block = MakeBlock();
  // The labels are part of the comparison because a relation can be made without any change of
  // shape.
  const std::string before = Dump(block, DumpWith::Labels);
  const int options = hosted.part.Call(slot::CreateMakeOffsetOptions);
  hosted.part.Call(slot::MakeOffsetOptionsSetAlignments, options,
                   Array<AlignmentType>{AlignmentTypeOpposed, AlignmentTypeAligned});
  const auto make = [&](double secondOffset) {
    // Top and bottom are the first pair. The second pair are the ends at x 0 and x 100, which face
    // away from each other but are asked to be aligned, and 30 apart. That refusal must take the
    // first pair with it.
    const Array<Array<int>> first = {{TopFace(block)}, {FaceAt(block, {0, 30, 10})}},
                            second = {{FaceAt(block, {50, 30, 0})}, {FaceAt(block, {100, 30, 10})}};
    hosted.part.Call(slot::MakeOffset, block, first, second, Array<double>{20, secondOffset}, options);
    return hosted.part.Result();
  };
  EXPECT_EQ(ResultTypeFailed, make(30));
  EXPECT_TRUE(before == Dump(block, DumpWith::Labels));
}

// All faces of one side are named together, though they are not on one surface.
TEST(OffsetRelations, HoldABentWall) {
  // An L in x and z, 10 thick: a floor 60 long and an upright 40 high, 60 deep along y.
  HostedEdit edit([] { return MakeProfile({{0, 0}, {60, 0}, {60, 10}, {10, 10}, {10, 40}, {0, 40}}); });
  const auto at = [&edit](double x, double z) { return FaceAt(edit.body, {x, 30, z}); };
  // The two lists are not matched by position: the outer side at x 0 stands first in its list, its
  // partner at x 10 second in the other.
  edit.part.Call(slot::MakeOffset, edit.body, Array<Array<int>>{{at(0, 20), at(30, 0)}},
                 Array<Array<int>>{{at(30, 10), at(10, 20)}}, Array<double>{10}, 0);
  ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
  edit.Select(at(0, 20));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {-3, 0, 0}));
  // The outer side goes to x -3 and the inner one follows from 10 to 7. The floor is then 63 by 10
  // and the upright above it still 10 by 30. Without the relation the upright would be 13 thick.
  EXPECT_NEAR((63 * 10 + 30 * 10) * 60, Volume(edit.body), 1e-6);
}
