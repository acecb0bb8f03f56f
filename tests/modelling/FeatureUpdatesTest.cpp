// What becomes of features, and of all that hangs on a body, when a host drags faces.

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <functional>
#include <stdexcept>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/slots/Body.h"
#include "host/slots/Callback.h"
#include "host/slots/Drag.h"
#include "host/slots/Feature.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Stepping.h"
#include "kernel/geometry/Work.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "modelling/FeatureHosts.h"
#include "support/Files.h"
#include "support/Kernel.h"
#include "toolkit/kym.h"

using namespace QOR;

namespace {

// A plate with nothing on it measures 100 x 60 x 20, that is 120000. The boss adds 20 x 20 x 10
// about (50, 30): it stands from x = 40 to 60, its top lies at z = 30, and the body has 124000.
int MakeMiddleBoss() { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); }
// The same square goes down by 10: the ground lies at z = 10, the walls at x = 40 and 60 and at y
// = 20 and 40, and 116000 are left.
int MakeMiddlePocket() { return MakePlate({.pockets = {{50, 30, 20, 20, 10}}}); }

// A drag by hand.
struct HandDrag : HostedEdit {
  using HostedEdit::HostedEdit;

  // Selects the faces at the places and then drags in the plane z = 0 from the origin. Where the
  // edit cannot be configured it is not started either, so the part's result still tells the
  // reason. Without places, what an earlier edit has selected is dragged once more.
  bool Start(const std::vector<Vec3>& places) {
    for (const Vec3& place : places) references.push_back(Select(FaceAt(body, place)));
    const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1};
    part.Call(slot::OperationSetDragPlanar, origin, normal, origin);
    if (!part.Call(slot::OperationConfigure)) return false;
    part.Call(slot::OperationStart);
    return part.Result() == ResultTypeSuccess;
  }
  // The place counts from the origin of the drag, not from the last step: after 3 and then 5 a
  // face has gone 5, and a smaller number leads it back.
  UpdateStatus StepTo(double x, double y) {
    const double position[] = {x, y, 0};
    part.Call(slot::OperationStepDragPlanar, position);
    return part.Call(slot::OperationUpdate);
  }

  // In the order of the places given to Start, so that the first place of a drag can be looked up
  // again through the first reference.
  std::vector<int> references;
};

// A host that has larger surfaces for a top that is bent along x.
struct SurfaceHost {
  // Static, as Extend is handed over as a plain function and gets no object. The values outlive a
  // test, so one that counts calls has to set both before it drags.
  static inline int asked = 0, answer = 0;

  // The outline must have three poles, told by x and z: six knots at degree 2 leave 6 - 2 - 1 = 3
  // along x, and four knots at degree 1 leave 2 along y.
  static int MakeBent(const std::vector<std::array<double, 2>>& outline) {
    std::vector<kernel::Pole> poles;
    for (const auto& [x, z] : outline) {
      // In the net of poles y runs faster than x. From -10 to 70 the surface overhangs the plate's
      // 60 by 10 on either side, so it can run short along x but not across.
      for (const double y : {-10, 70}) poles.push_back({x, y, z});
    }
    int surface = 0;
    EXPECT_EQ(0, kernel::Change("test", [&] {
                const auto bent = kernel::MakeBSurface({2, {0, 0, 0, 1, 1, 1}}, {1, {0, 0, 1, 1}}, poles);
                surface = kernel::CreateGeometry(kernel::TheModel().CurrentPartition(), bent);
              }));
    return surface;
  }
  // Puts an arch in place of the flat top: 20 high at x = -1 and 101, and 0.25 * 20 + 0.5 * 30 +
  // 0.25 * 20 = 25 in the middle. It overhangs the plate by 1, so an end that goes 0.5 still meets
  // it and one that goes 3 does not.
  static void Bend(int top) {
    const int zero = 0;
    KYM_FACE_change_s change;
    change.token = KYM::Change::Replace;
    change.replacement = {MakeBent({{-1, 20}, {50, 30}, {101, 20}}), 1};
    EXPECT_EQ(0, KYM_FACE_change(1, &top, &zero, 1, &change, 1e-6, nullptr, nullptr));
  }
  static SurfaceExtensionCallbackStatus Extend(int, Array<SurfaceChangeData>& surfaces, int, Array<int>& replacements) {
    // Counts the calls, not the surfaces that a call brings.
    ++asked;
    // As many replacements as there are surfaces, in their order. A 0 declines.
    for (int i = 0; i < surfaces.GetSize(); ++i) replacements.Add(answer);
    return {};
  }
};

}  // namespace

// The host may decline, and is then not asked again within the edit.
TEST(ExtendedSurfaces, AreTakenFromTheHost) {
  // Gathers the volumes of both hosts and both edits, as all four have to agree, whoever made the
  // surface larger.
  std::vector<double> volumes;
  for (const bool isAnswered : {true, false}) {
    SCOPED_TRACE(isAnswered);
    HandDrag drag;
    SurfaceHost::Bend(drag.top);
    SurfaceHost::asked = 0;
    // The same parabola drawn longer, by 51 at either end. At x = -1 it is a quarter of the way
    // along, and 5 + 80 * 0.25 * 0.75 = 20, just as high as the first outline there.
    SurfaceHost::answer = isAnswered ? SurfaceHost::MakeBent({{-52, 5}, {50, 45}, {152, 5}}) : 0;
    drag.part.Call(slot::SetSurfaceExtensionCallback, SurfaceHost::Extend);
    // The number of the edit is also how often the host has been asked by then, since the count
    // runs on over both edits.
    for (const int edits : {1, 2}) {
      ASSERT_TRUE(drag.Start({{100, 30, 10}})) << drag.part.Result();
      // The first step stays within the overhang of 1, the next two leave it, and the last one
      // comes back to 2. Of these four steps one at most may ask the host.
      for (const double way : {0.5, 3.0, 5.0, 2.0}) {
        EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(way, 0)) << way << ": " << drag.part.Result();
      }
      EXPECT_EQ(edits, SurfaceHost::asked);
      // Taken while the edit is still open at its last step, so the first edit counts as well,
      // though it is aborted right after. The second one then begins at the same model.
      volumes.push_back(Volume(drag.body));
      drag.part.Call(edits == 1 ? slot::OperationAbort : slot::OperationEnd);
      EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
      drag.part.Call(slot::OperationClear);
    }
  }
  for (const double volume : volumes) EXPECT_NEAR(volumes[0], volume, 0.1);
}

// The second host has only one that is too small as well, and gives it again.
TEST(ExtendedSurfaces, AreTakenByStagedReplacements) {
  // All surfaces here follow z = 30 - 0.004 (x - 50)^2 and differ in how far they reach. The first
  // host's spans x = -50 to 150 and covers the plate. The second one's ends at 5 and 95, short of
  // the plate's ends at 0 and 100, so it is asked twice and the volume is held less closely.
  const struct {
    std::vector<std::array<double, 2>> given;
    int asked;
    double precision;
  } hosts[] = {{{{-50, -10}, {50, 70}, {150, -10}}, 1, 0.1}, {{{5, 21.9}, {50, 38.1}, {95, 21.9}}, 2, 200}};
  for (const auto& [given, asked, precision] : hosts) {
    HandDrag drag;
    // From x = 10 to 90, so it leaves 10 of the plate uncovered at either end and cannot take the
    // place of the top as it is.
    const int small = SurfaceHost::MakeBent({{10, 23.6}, {50, 36.4}, {90, 23.6}});
    SurfaceHost::asked = 0;
    SurfaceHost::answer = SurfaceHost::MakeBent(given);
    drag.part.Call(slot::SetSurfaceExtensionCallback, SurfaceHost::Extend);
    drag.part.Call(slot::OperationSetReplace, Array<int>{drag.top}, Array<int>{small}, Array<int>{1},
                   drag.part.Call(slot::CreateReplaceOptions));
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure)) << drag.part.Result();
    drag.part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, drag.part.Call(slot::OperationUpdate)) << drag.part.Result();
    EXPECT_EQ(asked, SurfaceHost::asked);
    // Under the arch lie 30 * 100 - 0.004 * 2 * 50^3 / 3 = 2666.67 in section, times 60 across.
    EXPECT_NEAR(160000, Volume(drag.body), precision);
  }
}

// Another host reads the file, one that has no larger surfaces.
TEST(ExtendedSurfaces, AreNotAskedForWhereTheHostThatReadsHasNone) {
  const std::string file = TestFilePath("ExtendedSurfaces.xml");
  HandDrag drag;
  SurfaceHost::Bend(drag.top);
  // This callback belongs to the interaction that writes the file. The one that reads it gets
  // none, and that is the point of the test.
  drag.part.Call(slot::SetSurfaceExtensionCallback, SurfaceHost::Extend);
  drag.Select(FaceAt(drag.body, {100, 30, 10}));
  drag.part.Call(slot::DebugSaveToFile, file.c_str());
  // The file can go at once, as the new interaction has been made from it by then.
  InteractionHandle read = drag.host.Adopt(drag.part.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str()));
  std::filesystem::remove(file);
  // The selection travels with the file, so the drag below starts without selecting anything.
  ASSERT_EQ(1, read.Call(slot::GetSelectedReferenceCount));
  ASSERT_TRUE(StartLinearDrag(read, {1, 0, 0})) << read.Result();
  // 5 is well beyond the overhang of 1 that the bent top has, so a larger surface is needed here
  // and has to come from elsewhere than the host.
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(read, {5, 0, 0})) << read.Result();
}

// Dragging the side by 5 gives 105 x 60 x 20 and the boss, 130000. Dragging the boss itself leaves
// 124000. Where the host is made to build it anew, the boss is taken out and nothing put back,
// which leaves the bare 120000.
TEST(RigidFeatures, AreGivenTheirShapeByTheHost) {
  const struct {
    const char* what;
    Vec3 selected;
    bool force;
    double volume;
  } cases[] = {
      {"another side", {100, 30, 10}, false, 130000},
      {"the boss itself", {60, 30, 25}, false, 124000},
      {"made anew", {60, 30, 25}, true, 120000},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HandDrag drag(MakeMiddleBoss);
    ASSERT_NE(0, BossHost::MakeFeature(drag.body));
    const std::string before = Dump(drag.body);
    BossHost::Attach(drag.part, c.force);
    ASSERT_TRUE(drag.Start({c.selected})) << drag.part.Result();
    // Two steps, and so two rounds of taking out and making anew where this is forced, and none
    // where it is not.
    for (const double way : {3, 5}) EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(way, 0)) << drag.part.Result();
    EXPECT_NEAR(c.volume, Volume(drag.body), 1e-5);
    EXPECT_EQ(c.force ? 2 : 0, BossHost::removed);
    EXPECT_EQ(c.force ? 2 : 0, BossHost::recreated);
    if (c.force) {
      const std::string moved = Dump(drag.body);
      // Takes away the second of the pair in the middle of the edit. A step that needs it must
      // fail with a result of its own and leave the model as the step before made it.
      drag.part.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, BossHost::Remove, nullptr);
      EXPECT_EQ(UpdateStatusFailed, drag.StepTo(7, 0));
      EXPECT_EQ(ResultTypeRigidCallbacksMissing, drag.part.Result());
      EXPECT_EQ(moved, Dump(drag.body)) << "the last step stands";
    }
    drag.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(drag.body));
  }
}

// Over the end of the plate the boss has no place. The host takes it out, and here puts nothing back.
TEST(RigidFeatures, AreTakenOutWhereTheyStandInTheWay) {
  HandDrag drag(MakeMiddleBoss);
  BossHost::MakeFeature(drag.body);
  BossHost::Attach(drag.part, false);
  ASSERT_TRUE(drag.Start({{60, 30, 25}})) << drag.part.Result();
  // By 45 the boss would stand from x = 85 to 105, past the end of the plate at 100. By 20 it
  // stands from 60 to 80 and fits, so it is back with its 4000, and the counts, which run on over
  // both steps, stay at 1.
  for (const auto& [way, removed, volume] : {std::tuple{45, 1, 120000}, {20, 1, 124000}}) {
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(way, 0)) << way;
    EXPECT_EQ(removed, BossHost::removed) << way;
    EXPECT_EQ(removed, BossHost::recreated) << way;
    EXPECT_NEAR(volume, Volume(drag.body), 1e-5) << way;
  }
}

// A pocket has lost a side at the end of its plate. The host knows its shape, and takes nothing out itself.
TEST(RigidFeatures, ComeBackOverTheEndOfTheirBody) {
  HandDrag drag(MakeMiddlePocket);
  // The ground comes first, as it is the face dragged below, and then the four walls.
  const std::vector<Vec3> places = {{50, 30, 10}, {40, 30, 15}, {60, 30, 15}, {50, 20, 15}, {50, 40, 15}};
  ASSERT_NE(0, MakeFeature(drag.body, KYM::FeatureType::Rigid, places, {{5, 5, 20}}));
  std::vector<int> faces;
  for (const Vec3& place : places) faces.push_back(FaceAt(drag.body, place));
  KYM_FACE_copy_o_s options;
  ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), &options, &BossHost::shape, nullptr));
  // The sheet keeps all five faces and lies from x = 85 to 105, where the first drag leaves the
  // pocket. One wall is then lost to the body, but not to the sheet.
  MoveBody(BossHost::shape, kernel::Transform::Translation({45, 0, 0}));
  BossHost::Attach(drag.part, false);
  drag.part.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, nullptr, nullptr);
  drag.part.Call(slot::SetRepairDistantClashMode, RepairDistantClashModeOn);
  ASSERT_TRUE(drag.Start({places[0]})) << drag.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(45, 0)) << drag.part.Result();
  drag.part.Call(slot::OperationEnd);
  drag.part.Call(slot::OperationClear);

  // Selects nothing anew: clearing the operation has left the ground of the pocket selected.
  ASSERT_TRUE(drag.Start({})) << drag.part.Result();
  // Counted from where the first edit ended. By -45 the pocket is back at 40 to 60 with all five
  // faces. By -1 it goes from 84 to 104, of which 16 lie in the plate: 120000 - 16 * 20 * 10 =
  // 116800, with four faces.
  for (const auto& [way, left, volume] : {std::tuple{-45, 5, 116000}, {-1, 4, 116800}}) {
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(way, 0)) << way << ": " << drag.part.Result();
    EXPECT_NEAR(volume, Volume(drag.body), 1e-5) << way;
    Array<int> features, topologies, labels;
    drag.part.Call(slot::BodyFindFeaturesById, drag.body, 7, features);
    ASSERT_EQ(1, features.GetSize()) << way;
    drag.part.Call(slot::FeatureGetTopols, features[0], topologies, labels);
    EXPECT_EQ(left, topologies.GetSize()) << way;
  }
}

// Two bosses, and a host that says which shell of its sheet stands for which.
TEST(RigidFeatures, MayStandInTwoPlaces) {
  HandDrag drag([] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}, {70, 30, 20, 20, 10}}}); });
  std::vector<Vec3> places;
  std::vector<int> faces;
  for (const double x : {-20, 20}) {
    // The places are those of a boss about x = 50, so -20 and 20 bring them to the two at 30 and
    // 70. Both lists grow in the same order, on which the labels below rely.
    for (const Vec3& place : kBoss) faces.push_back(FaceAt(drag.body, places.emplace_back(place + Vec3{x, 0, 0})));
  }
  MakeFeature(drag.body, KYM::FeatureType::Rigid, places, {{5, 5, 20}}, 1);
  KYM_FACE_copy_o_s options;
  KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), &options, &BossHost::shape, nullptr);
  BossHost::Attach(drag.part, false);
  // Lets the usual host give its sheet and then adds which shell is meant for which label. It
  // captures nothing, so that it can serve as a plain callback.
  const auto give = [](int interaction, int feature, int body, int identifier, int partition, int information) {
    BossHost::GiveToolBody(interaction, feature, body, identifier, partition, information);
    const int tool = BossHost::part->Call(slot::RPFInformationGetToolBody, information);
    const std::vector<int> shells = VOVERAD019::QORBody::FromTag(tool).GetShells(kNewestVersion);
    Array<int> labels, shellsOfLabels;
    // Labels 1 to 5 belong to the first boss and 6 to 10 to the second: i / 5 is 0 for the first
    // five and 1 for the others. With fewer than two shells, at() throws instead of reading past
    // the end.
    for (int i = 0; i < 10; ++i) labels.Add(i + 1), shellsOfLabels.Add(shells.at(i / 5));
    BossHost::part->Call(slot::RPFInformationSetTargetLabelToolShells, information, labels, shellsOfLabels);
    return FeatureProcedureCallbackStatus{};
  };
  drag.part.Call(slot::SetReplaceToolBodyCallback, give);
  ASSERT_TRUE(drag.Start({{40, 30, 25}})) << drag.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(5, 0)) << drag.part.Result();
  // One side of the left boss was selected, and both bosses went by 5: their right sides were at x
  // = 40 and 80.
  for (const double x : {45, 85}) EXPECT_NE(0, FaceAt(drag.body, {x, 30, 25}));
  EXPECT_NEAR(128000, Volume(drag.body), 1e-5);
}

TEST(RigidFeatures, MayStandInSeveralPlaces) {
  HandDrag drag([] { return MakePlate({.bosses = {{50, 30, 20, 20, 10}, {20, 30, 10, 10, 10}}}); });
  std::vector<Vec3> places = kBoss;
  // Five places of the small boss follow the five of the large one, each with its top first, so
  // the index tells the boss: 2 is a side of the large one and 7 a side of the small one.
  places.insert(places.end(), {{20, 30, 30}, {15, 30, 25}, {25, 30, 25}, {20, 25, 25}, {20, 35, 25}});
  ASSERT_NE(0, MakeFeature(drag.body, KYM::FeatureType::Rigid, places, {{5, 5, 20}}, 1));
  std::vector<int> faces;
  for (const Vec3& place : places) faces.push_back(FaceAt(drag.body, place));
  KYM_FACE_copy_o_s options;
  ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), &options, &BossHost::shape, nullptr));
  BossHost::Attach(drag.part, false);
  ASSERT_TRUE(drag.Start({{60, 30, 25}})) << drag.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(5, 0)) << drag.part.Result();
  // The tags are compared, not just whether a face is there: the faces have to be the same ones as
  // before the drag.
  EXPECT_EQ(faces[2], FaceAt(drag.body, {65, 30, 25}));
  EXPECT_EQ(faces[7], FaceAt(drag.body, {30, 30, 25}));
}

// The block lies in a partition of its own, and so changes by itself.
TEST(RigidFeatures, LeaveOtherBodiesToTheEdit) {
  HandDrag drag(MakeMiddleBoss);
  // The switch lives as long as this lambda, so just the block is made in the new partition.
  const int block = [] {
    const VOVERAD019::CurrentPartitionSwitch elsewhere(VOVERAD019::BXUtils().PartitionCreateEmpty());
    return MakeBlock();
  }();
  ASSERT_NE(0, drag.part.Call(slot::CreatePart, Array<int>{drag.body, block})) << drag.part.Result();
  BossHost::MakeFeature(drag.body);
  BossHost::Attach(drag.part, true);
  drag.Select(FaceAt(block, {100, 30, 10}));
  ASSERT_TRUE(drag.Start({{60, 30, 25}})) << drag.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(5, 0)) << drag.part.Result();
  // The boss is taken out once, in the one step, while the block next to it grows by its own
  // dragged end, 105 x 60 x 20 = 126000.
  EXPECT_EQ(1, BossHost::removed);
  EXPECT_NEAR(126000, Volume(block), 1e-5);
}

// The feature is beside one of two faces that lie side by side.
TEST(RigidFeatures, AreAskedForWhereverTheEditMeetsThem) {
  // A tongue 10 long and 10 high sticks out of the end at x = 100 and parts it into a face below
  // and one above. The feature is the tongue, and the drag names the face below.
  HandDrag drag([] {
    return MakeProfile({{0, 0}, {100, 0}, {100, 5}, {110, 5}, {110, 15}, {100, 15}, {100, 20}, {0, 20}});
  });
  MakeFeature(drag.body, KYM::FeatureType::Rigid, {{105, 30, 5}, {110, 30, 10}, {105, 30, 15}}, {{0, 30, 10}}, 1);
  // Static, as the callback may capture nothing, and set to 0 on its own line, as the initial
  // value would serve the first run alone.
  static int asked;
  asked = 0;
  // The count is the answer too: the first call gives 1, which is not the success of an empty
  // status, so the host refuses at once.
  const auto refuse = [](int, int, int, int, int, int) { return FeatureProcedureCallbackStatus(++asked); };
  drag.part.Call(slot::SetReplaceToolBodyCallback, refuse);
  EXPECT_FALSE(drag.Start({{50, 30, 0}, {100, 30, 2}}));
  EXPECT_EQ(ResultTypeFeatureCallbackFailed, drag.part.Result());
  EXPECT_EQ(1, asked);
}

// A hole that stands upright on a shaft can go along it, not across.
TEST(RigidFeatures, LeaveTheirShaftWhereItIs) {
  HandDrag drag([] { return MakeCylinder(20, 60); });
  drag.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  using namespace KYM::HoleSegment;
  // A hole of radius 3 and 6 deep, from x = 20 to 14 at the height of 30. Its wall is met at (17,
  // 0, 33), 3 in and 3 up, and its ground at (14, 0, 30).
  KYM_hole_segment_s segments[] = {{OpenEnd, 0, 3}, {Straight, 6, 3}, {ClosedEnd, 6, 3}};
  const KYM_hole_s record{.origin = {{20, 0, 30}},
                          .axis = {{-1, 0, 0}},
                          .refDirection = {{0, 1, 0}},
                          .under = FaceAt(drag.body, {20, 0, 30}),
                          .segmentCount = 3,
                          .segments = segments,
                          .type = KYM::HoleType::Blind};
  int hole = 0;
  ASSERT_EQ(0, KYM_BODY_make_hole(1, &drag.body, 1, &record, nullptr, &hole, nullptr, nullptr, nullptr));
  // Only the record of the hole goes. Its faces stay in the shaft, and the next line finds them
  // and marks them as a rigid feature.
  KYM_FEAT_delete(hole);
  ASSERT_NE(0, MakeFeature(drag.body, KYM::FeatureType::Rigid, {{17, 0, 33}, {14, 0, 30}}, {{-20, 0, 30}}));
  drag.Select(FaceAt(drag.body, {17, 0, 33}));
  const std::string before = Dump(drag.body);
  for (const Vec3& step : {Vec3{0, 4, 0}, Vec3{0, 0, 4}}) {
    // The step is not tried where the edit does not start, so being refused at either point counts
    // alike.
    const bool isDone = StartLinearDrag(drag.part, step) && StepLinearDrag(drag.part, step) == UpdateStatusModelChanged;
    EXPECT_EQ(step.z > 0, isDone);
    EXPECT_EQ(isDone, before != Dump(drag.body));
    drag.part.Call(slot::OperationAbort);
    drag.part.Call(slot::OperationClear);
  }
}

// By the name that the host has given it last, and by how far it has moved.
TEST(RigidFeatures, AreToldOnce) {
  // Static for the callbacks, which capture nothing. The name is replaced whenever the host makes
  // the feature anew, so the comparison below has to use the newest one.
  static int body, present;
  static std::vector<std::pair<int, double>> told, applied;
  const auto remake = [](int, const Array<Array<FeatureDefinitionData>>&, int) {
    // With the boss gone, the top of the plate runs through under it, and the new feature is put
    // on that face. The host changes no shape, it just hands out another name.
    present = MakeFeature(body, KYM::FeatureType::Rigid, {{50, 30, 20}}, {{50, 30, 0}});
    return FeatureProcedureCallbackStatus{};
  };
  const auto tell = [](int, int feature, double move[4][4], ResultType&) {
    // The shift along x, rounded to nine digits, so that it can be compared with the step for
    // equality.
    told.emplace_back(feature, std::round(move[0][3] * 1e9) / 1e9);
  };
  const auto apply = [](int, int feature, int toolBody, const double move[4][4], bool isMoved, ResultType&) {
    EXPECT_NE(0, toolBody);
    EXPECT_TRUE(isMoved);
    applied.emplace_back(feature, std::round(move[0][3] * 1e9) / 1e9);
  };
  for (const bool force : {false, true}) {
    SCOPED_TRACE(force);
    HandDrag drag(MakeMiddleBoss);
    body = drag.body;
    present = BossHost::MakeFeature(body);
    BossHost::Attach(drag.part, force);
    drag.part.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, BossHost::Remove, remake);
    drag.part.Call(slot::SetFeatureTransformCallback, tell);
    drag.part.Call(slot::SetFeaturePostApplyCallback, apply);
    ASSERT_TRUE(drag.Start({{60, 30, 25}})) << drag.part.Result();
    for (const double way : {3, 5}) {
      // Emptied before each step, so a second message within one step would show as a second
      // entry.
      told.clear(), applied.clear();
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(way, 0)) << drag.part.Result();
      EXPECT_EQ((std::vector<std::pair<int, double>>{{present, way}}), told);
      EXPECT_EQ(told, applied);
    }
  }
}

// The host has changed the shape, and the feature in the model takes it.
TEST(RigidFeatures, AreEditedByTheHost) {
  for (const bool force : {false, true}) {
    SCOPED_TRACE(force);
    HandDrag drag(MakeMiddleBoss);
    const int feature = BossHost::MakeFeature(drag.body);
    BossHost::Attach(drag.part, force);
    // Raises the top of the host's own sheet by 3. The model does not know of this until the edit
    // below.
    const int top = FaceAt(BossHost::shape, kBoss[0]), zero = 0;
    const KYM_FACE_change_s up = {.token = KYM::Change::Offset, .distance = 3};
    ASSERT_EQ(0, KYM_FACE_change(1, &top, &zero, 1, &up, 1e-6, nullptr, nullptr));
    drag.part.Call(slot::OperationSetEditFeatures, Array<int>{feature}, 0);
    ASSERT_EQ(ResultTypeSuccess, drag.part.Result());
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure)) << drag.part.Result();
    drag.part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, drag.part.Call(slot::OperationUpdate)) << drag.part.Result();
    // The higher boss has 20 x 20 x 13 = 5200. Where making anew is forced, the boss goes and
    // nothing takes its place.
    EXPECT_NEAR(force ? 120000 : 125200, Volume(drag.body), 1e-5);
    drag.part.Call(slot::OperationEnd);
    EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
  }
}

// What a change of faces runs into leaves the model first when the host can make it anew.
TEST(ComplexFeatures, GiveWayToTheEdit) {
  HandDrag drag([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}, .bosses = {{30, 30, 20, 20, 10}}}); });
  const int feature = MakeFeature(drag.body, KYM::FeatureType::Complex,
                                  {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}}, {{5, 5, 20}});
  ASSERT_NE(0, feature);
  const std::string before = Dump(drag.body);
  PocketHost::Attach(drag.part);
  // All five faces of the boss go together, by 30 from x = 20 to 40 onto 50 to 70. The pocket lies
  // from 60 to 80, so the two meet.
  ASSERT_TRUE(drag.Start({{30, 30, 30}, {20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}}));
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(30, 0)) << drag.part.Result();
  EXPECT_EQ(1, PocketHost::removed);
  EXPECT_EQ(1, PocketHost::recreated);
  // The plate is whole again under the boss, 120000 + 4000, as this host puts no pocket back.
  EXPECT_NEAR(124000, Volume(drag.body), 1e-5);
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(5, 0));
  drag.part.Call(slot::OperationAbort);
  EXPECT_EQ(before, Dump(drag.body));
}

// The plate of this host is always twice as thick as its boss is high.
TEST(ComplexFeatures, TieSizesToEachOther) {
  static InteractionHandle* part = nullptr;
  static Array<int> height, thickness;  // the faces between which they are
  const auto construct = [](int, int, int, int, Array<int>& objects, Array<Array<IntegerDoublePair>>& equations) {
    // The thickness comes first, so it is objects[0] below and the height objects[1]. Swapping the
    // two would turn the ratio round.
    for (const auto* const faces : {&thickness, &height}) {
      Array<int> ends;
      for (const int face : *faces) ends.Add(part->Call(slot::CreateReference, face, 0));
      objects.Add(part->Call(slot::CreateRelation, RelationTypeDistance, ends));
    }
    // Once the thickness less twice the height is 0, as it is at the start with 20 and 10. Where
    // the top goes up by 6 the plate is 26 thick, the boss 13 high, and its top lies at 39 = 30 +
    // 1.5 * 6.
    equations.Add({{objects[0], 1}, {objects[1], -2}});
    return FeatureProcedureCallbackStatus{};
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit([] { return MakePlate({.pockets = {{75, 30, 20, 20, 10}}, .bosses = {{25, 30, 20, 20, 10}}}); });
    const int top = FaceAt(edit.body, {5, 5, 20}), boss = FaceAt(edit.body, {25, 30, 30});
    part = &edit.part;
    height = {top, boss};
    thickness = {FaceAt(edit.body, {5, 5, 0}), top};
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    // Holds the bottom, so that a new thickness has to come from the top.
    edit.part.Call(slot::CreateRelation, RelationTypeFixed,
                   Array<int>{edit.part.Call(slot::CreateReference, thickness[0], 0)});
    MakeFeature(edit.body, KYM::FeatureType::Complex,
                {{75, 30, 10}, {65, 30, 15}, {85, 30, 15}, {75, 20, 15}, {75, 40, 15}}, {{5, 5, 20}});
    edit.part.Call(slot::SetComplexProceduralFeatureCallbacks, PocketHost::Remove, PocketHost::Recreate, nullptr,
                   construct);
    edit.Select(top);
    ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 1})) << edit.part.Result();
    for (const double way : {6.0, -4.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, way}));
      EXPECT_EQ(boss, FaceAt(edit.body, {25, 30, 30 + 1.5 * way}));
    }
  }
}

// The top is one face as long as the groove is out of the model.
TEST(ComplexFeatures, MayDivideTheDraggedFace) {
  // Once from the left piece of the top and once from the right one.
  for (const double x : {10, 90}) {
    SCOPED_TRACE(x);
    HandDrag drag(MakeGroovedBlock);
    const int faces[] = {FaceAt(drag.body, {50, 30, 15}), FaceAt(drag.body, {40, 30, 17}),
                         FaceAt(drag.body, {60, 30, 17})};
    FeatureMultipleBodyParameters parameters{{VOVERAD019::QORBody::FromTag(drag.body)}, kNewestVersion, 0, false, true};
    // Both pieces of the top carry the same label underneath, as they are one face while the
    // groove is out.
    VOVERAD019::KYMUtils::MakeFeature(parameters,
                                      {.topols = {faces[0], faces[1], faces[2]},
                                       .labels = {1, 2, 3},
                                       .canonicalTopols = 3,
                                       .unders = {FaceAt(drag.body, {10, 30, 20}), FaceAt(drag.body, {90, 30, 20})},
                                       .underLabels = {1, 1},
                                       .canonicalUnders = 2,
                                       .type = KYM::FeatureType::Complex,
                                       .identifier = 7});
    const std::string before = Dump(drag.body);
    PocketHost::Attach(drag.part);
    drag.Select(FaceAt(drag.body, {x, 30, 20}));
    ASSERT_TRUE(StartLinearDrag(drag.part, {0, 0, 1})) << drag.part.Result();
    // The first step is tiny, yet adds 6000 * 1e-6 = 0.006, which the precision of 1e-5 still
    // sees. In both the groove's 6000 are filled, as the host puts nothing back.
    for (const double height : {1e-6, 5.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(drag.part, {0, 0, height})) << drag.part.Result();
      EXPECT_NEAR(6000 * (20 + height), Volume(drag.body), 1e-5);
    }
    EXPECT_EQ(2, PocketHost::recreated);
    drag.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(drag.body));
  }
}

// The feature has left the model, and the step fails: far beside the plate, or as the host cannot make it anew.
TEST(ComplexFeatures, OutliveAnEditThatFails) {
  // Three ways to fail after the feature has been taken out: no place for what is dragged, an
  // exception from the host, and a status that says no. In the first the call itself succeeds, so
  // its result does too.
  const struct {
    ComplexFeatureRecreateCallback recreate;
    double way;
    UpdateStatus status;
    ResultType result;
  } cases[] = {
      {PocketHost::Recreate, 300, UpdateStatusSolvedWithoutChange, ResultTypeSuccess},
      {[](int, int, int, int, int) -> FeatureProcedureCallbackStatus { throw std::runtime_error("host"); }, 30,
       UpdateStatusFailed, ResultTypeFailed},
      // It hands on what a call has answered.
      {[](int, int, int, int, int) { return FeatureProcedureCallbackStatus(ResultTypeNotHealed); }, 30,
       UpdateStatusSolvedWithoutChange, ResultTypeFeatureCallbackFailed},
  };
  for (const auto& [recreate, way, status, result] : cases) {
    SCOPED_TRACE(result);
    HandDrag drag([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}, .bosses = {{30, 30, 20, 20, 10}}}); });
    MakeFeature(drag.body, KYM::FeatureType::Complex,
                {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}}, {{5, 5, 20}});
    const std::string before = Dump(drag.body);
    PocketHost::Attach(drag.part);
    drag.part.Call(slot::SetComplexProceduralFeatureCallbacks, PocketHost::Remove, recreate, nullptr, nullptr);
    ASSERT_TRUE(drag.Start({{30, 30, 30}, {20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}}));
    EXPECT_EQ(status, drag.StepTo(way, 0));
    EXPECT_EQ(result, drag.part.Result());
    // Shows that the feature had really left the model. What is compared after the end of the edit
    // is thus a model put back, not one untouched.
    EXPECT_EQ(1, PocketHost::removed);
    drag.part.Call(slot::OperationEnd);
    EXPECT_EQ(before, Dump(drag.body));
  }
}

// The host may have what moves as a whole cut out and pasted back.
TEST(UpdateMethods, GiveTheSameModel) {
  // Each case selects all faces of what stands on or in the plate, so that it can move as a whole.
  // The first place is looked up again after the drag.
  const struct {
    const char* what;
    int (*make)();
    std::vector<Vec3> selected;
  } cases[] = {
      {"boss", MakeMiddleBoss, kBoss},
      {"pocket", MakeMiddlePocket, {{50, 30, 10}, {40, 30, 15}, {60, 30, 15}, {50, 20, 15}, {50, 40, 15}}},
      {"round boss",
       [] {
         return MakePlate({.roundBosses = {{50, 30, 8, 10}}});
       },
       {{50, 30, 30}, {58, 30, 25}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::string expected;
    for (const UpdateMethod method : {UpdateMethodFaceChange, UpdateMethodAutomatic, UpdateMethodAutomaticRecovery}) {
      SCOPED_TRACE(int(method));
      HandDrag drag(c.make);
      const std::string before = Dump(drag.body);
      drag.part.Call(slot::SetUpdateMethod, method);
      ASSERT_TRUE(drag.Start(c.selected)) << drag.part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(20, 3));
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(7, 3));
      // The first method in the list, by face changes, sets what the two others have to come to.
      if (expected.empty()) expected = Dump(drag.body);
      EXPECT_EQ(expected, Dump(drag.body));
      const Vec3 place = c.selected[0] + Vec3{7, 3, 0};
      // The faces may have been cut out and pasted back, and still the reference has to name the
      // one that now lies there.
      EXPECT_EQ(FaceAt(drag.body, place), drag.part.Call(slot::ReferenceGetEntity, drag.references[0]));

      UpdateInformation information;
      drag.part.Call(slot::OperationGetUpdateInformation, information);
      const auto& lumps = information.GetLumpUpdateInformationArray();
      // One lump is reported, cut and then pasted, by the automatic method alone.
      if (method == UpdateMethodAutomatic) {
        ASSERT_EQ(1, lumps.GetSize());
        EXPECT_EQ((Array{AppliedUpdateMethodCut, AppliedUpdateMethodPaste}), lumps[0].GetAppliedUpdateMethodArray());
      } else {
        EXPECT_EQ(0, lumps.GetSize());
      }
      drag.part.Call(slot::OperationAbort);
      EXPECT_EQ(before, Dump(drag.body));
    }
  }
}
