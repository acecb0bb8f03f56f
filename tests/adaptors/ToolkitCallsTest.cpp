/*
 * Checks how calls to the toolkit are wrapped for the host. Plain conversions of versions, errors
 * and tokens come first and need no body. Heavy calls share process-wide state in StaticData: the
 * fixture hooks a recorder into it, tests plant aborts, a lock or journal settings there, and the
 * teardown resets it. The last groups compare the data of two bodies and look for blends in wires
 * built from lines and arcs of known radius.
 */
#include <filesystem>
#include <functional>
#include <numbers>
#include <optional>
#include <set>
#include <thread>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMBodyCompareData.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;
using QOR::StaticData;

// What all calls of the toolkit share.

TEST(ToolkitVersion, BelongsToTheInterfaceVersion) {
  // The toolkit version does not rise steadily with the interface version: 1550 gives 300004, 1601
  // gives 300000 and 1650 gives 300004 again. A lookup that assumes a rising order would break
  // here.
  const struct {
    int version;
    int toolkitVersion;
  } cases[] = {
      {1902, 310102}, {1800, 310003}, {1700, 300104}, {1650, 300004}, {1601, 300000}, {1550, 300004},
      {1500, 300000}, {1450, 290000}, {1350, 290100}, {1303, 290000}, {1300, 280100}, {1250, 280000},
      {900, 70000},   {750, 60001},   {701, 60000},   {401, 30100},   {400, 30000},   {250, 10300},
      {201, 10201},   {100, 10200},   {1, 10100},     {0, 0},         {-1, 0},
  };
  for (const auto& c : cases) EXPECT_EQ(c.toolkitVersion, KYMUtils::GetKYMVersion(QOR::Version{c.version}));
}

TEST(ToolkitErrors, BecomeResultsOfTheHost) {
  // 18550, which a stopped heavy call answers in the tests below, becomes 5 just as 18069 and -1
  // do, so the result alone does not tell them apart.
  const std::pair<int, int> cases[] = {{0, 0}, {18001, 80}, {18500, 64}, {18558, 170}, {18550, 5}, {18069, 5}, {-1, 5}};
  for (const auto& [error, result] : cases) EXPECT_EQ(result, ConvertKYMErrorToResult(error)) << error;
}

TEST(ToolkitTokens, AreTurnedIntoValuesAndBack) {
  int token = 7;
  EXPECT_FALSE(KYMUtils::TryGetKYMAlignment(QOR::AlignmentTypeCurrent, token));
  EXPECT_EQ(7, token);
  EXPECT_EQ(51120, KYMUtils::GetKYMAlignment(QOR::AlignmentTypeCurrent));
  EXPECT_EQ(QOR::OffsetDominanceTypeSymmetric, KYMUtils::GetOffsetDominanceType(50503));
  EXPECT_EQ(QOR::OffsetDominanceTypeNone, KYMUtils::GetOffsetDominanceType(0));
  // Starts at neither 0 nor 1, so the first round proves that a known value writes 0 to the flag.
  int isUnknown = 7;
  const int axisTokens[] = {50660, 50661, 50664, 50662, 50665};  // not in the order of the values
  for (int type = 0; type < 5; ++type) {
    const auto axisType = static_cast<QOR::ConnectorAxisType>(type);
    EXPECT_EQ(axisTokens[type], KYMUtils::GetKYMJointAxisType(axisType, &isUnknown));
    EXPECT_EQ(axisType, KYMUtils::GetConnectorAxisType(axisTokens[type]));
    EXPECT_EQ(0, isUnknown);
  }
  // 50663 lies between known tokens, so a check of the range alone would let it through. It gives
  // the default and sets the flag.
  EXPECT_EQ(QOR::ConnectorAxisTypeDefault, KYMUtils::GetConnectorAxisType(50663, &isUnknown));
  EXPECT_EQ(1, isUnknown);
}

// Heavy calls, which the host can stop.

class HeavyToolkitCall : public KernelTest {
 protected:
  HeavyToolkitCall() { StaticData::RecordPositions(&positions_); }
  void TearDown() override {
    // The recorder points into this fixture, which is destroyed after the test, so it must be
    // unhooked while positions_ still exists.
    StaticData::RecordPositions(nullptr);
    StaticData::Reset();
    KernelTest::TearDown();
  }

  // No face at all is a change that succeeds.
  static int ChangeNothing() {
    return KYMUtils::FaceChange(QOR::kNewestVersion, {}, {}, {}, 1e-6, KYM_FACE_change_o_s(), nullptr);
  }

  std::vector<int> positions_;
};

TEST_F(HeavyToolkitCall, TellsWhereItStandsAndStopsWhenAsked) {
  // For abortAt and toolkitAnswer, 0 means none. Position 3 comes up only where the toolkit itself
  // answers 18550, and then replaces 4; 5 and 6 are reached in each case. An abort at 2 skips the
  // toolkit, so 18550 comes out and not the planted 18504. An abort at 4 turns a success into
  // 18550, while one at 5 changes nothing.
  const struct {
    const char* what;
    int abortAt;
    int toolkitAnswer;
    int answer;
    std::vector<int> positions;
  } cases[] = {
      {"done", 0, 0, 0, {1, 2, 4, 5, 6}},
      {"failed", 0, 18504, 18504, {1, 2, 4, 5, 6}},
      {"stopped before the call", 2, 18504, 18550, {1, 2, 5, 6}},
      {"stopped by the toolkit", 0, 18550, 18550, {1, 2, 3, 5, 6}},
      {"stopped after the call", 4, 0, 18550, {1, 2, 4, 5, 6}},
      {"too late to stop", 5, 0, 0, {1, 2, 4, 5, 6}},
  };
  for (const auto& c : cases) {
    positions_.clear();
    StaticData::ClearAbort();
    StaticData::AbortAt(c.abortAt);
    // Lives for one pass, so that the planted answer does not reach the next case.
    std::optional<FailingCall> failure;
    if (c.toolkitAnswer) failure.emplace("KYM_FACE_change", 1, c.toolkitAnswer);
    EXPECT_EQ(c.answer, ChangeNothing()) << c.what;
    EXPECT_EQ(c.positions, positions_) << c.what;
  }
}

TEST_F(HeavyToolkitCall, IsNotMadeWhileAnotherThreadHoldsTheLock) {
  // This thread holds the lock while the call runs on another. The call reports position 1, does
  // not get the lock and answers 18550 before position 2. The join has to come before answer and
  // positions_ are read.
  ASSERT_TRUE(StaticData::TryLockHeavyweightMutex());
  int answer = 0;
  std::thread([&] { answer = ChangeNothing(); }).join();
  StaticData::UnlockHeavyweightMutex();
  EXPECT_EQ(18550, answer);
  EXPECT_EQ(std::vector<int>{1}, positions_);
}

TEST_F(HeavyToolkitCall, ChangesTheModelAndTellsWhatBecameOfIt) {
  constexpr QOR::Version version = QOR::kNewestVersion;
  PlateShape shape;
  shape.roundBosses = {{50, 30, 10, 5}};
  const KernelTag plate = MakePlate(shape);
  const std::string before = Dump(plate);
  const double volume = Volume(plate);
  const KernelTags boss = {FaceAt(plate, {60, 30, 22}), FaceAt(plate, {50, 30, 25})};

  KernelTag copy = 0;
  KernelTag tool = 0;
  KYMEntityTrackInfo copied, cut, pasted, moved, deleted;
  // Copying leaves the plate as it was. Cutting takes the two faces off, which leaves the six of a
  // block, and pasting the tool brings back the very same dump.
  EXPECT_EQ(0, KYMUtils::FaceCopy(version, boss, KYM_FACE_copy_o_s(), copy, &copied.held));
  EXPECT_EQ(before, Dump(plate));
  EXPECT_EQ(2u, QORBody::FromTag(copy).GetOwnFaces().size());
  EXPECT_EQ(0, KYMUtils::FaceCut(version, boss, KYM_FACE_cut_o_s(), tool, &cut.held));
  EXPECT_TRUE(QORBody::FromTag(tool).IsPasteTool(version));
  EXPECT_EQ(6u, QORBody::FromTag(plate).GetOwnFaces().size());
  EXPECT_EQ(0, KYMUtils::BodyPaste(version, plate, tool, 0, KYM_BODY_paste_o_s(), &pasted.held));
  EXPECT_EQ(before, Dump(plate));

  const KernelTag lid = FaceAt(plate, {50, 30, 25});
  KYM_FACE_change_s lift;
  lift.token = KYM::Change::Offset;
  lift.distance = 3;
  EXPECT_EQ(0, KYMUtils::FaceChange(version, {lid}, {0}, {lift}, 1e-6, KYM_FACE_change_o_s(), &moved.held));
  EXPECT_NEAR(volume + 3 * 100 * std::numbers::pi, Volume(plate), 1e-3);
  EXPECT_LT(0, moved.held.count);
  // The lid went from height 25 to 28, so the point at 22 still finds the side. Without both faces
  // the plate is a plain block again: 100 * 60 * 20 = 120000.
  const KernelTags gone = {lid, FaceAt(plate, {60, 30, 22})};
  EXPECT_EQ(0, KYMUtils::FaceDelete(version, gone, KYM_FACE_delete_o_s(), &deleted.held));
  EXPECT_NEAR(100 * 60 * 20, Volume(plate), 1e-3);
}

// Each change has a journal of its own, frequent questions only when the host wants all, other questions none.
TEST_F(HeavyToolkitCall, IsRecordedInAJournalLikeOtherChanges) {
  const auto folder = std::filesystem::path(testing::TempDir()) / "toolkit_journals";
  std::filesystem::remove_all(folder);
  std::filesystem::create_directory(folder);
  StaticData::SetIsJournalling(true);
  StaticData::SetBrentaJournalling(true);
  StaticData::SetBrentaJournalPrefix((folder / "run_").string());
  constexpr int kDeadTag = 123456;
  // One counter numbers the files of all calls. The first pass writes 0000 and 0001, the second
  // 0002 to 0004, the last for the coincident faces, which are recorded only when verbose. The
  // question for plate joints leaves no file in either pass.
  for (const bool isVerbose : {false, true}) {
    StaticData::SetIsVerbodyKYMJournalling(isVerbose);
    ChangeNothing();
    KYMUtils::DeleteJoint(QOR::kNewestVersion, kDeadTag);
    KYMUtils::AskCoincidentFaces(QOR::kNewestVersion, kDeadTag);
    KYMUtils::AskPlateJoints(QOR::kNewestVersion, kDeadTag);
  }
  std::set<std::string> names;
  for (const auto& file : std::filesystem::directory_iterator(folder)) names.insert(file.path().filename());
  const std::set<std::string> expected = {"run_KYM_FACE_change_0000.xml", "run_KYM_JOINT_delete_0001.xml",
                                          "run_KYM_FACE_change_0002.xml", "run_KYM_JOINT_delete_0003.xml",
                                          "run_KYM_FACE_ask_coincident_0004.xml"};
  EXPECT_EQ(expected, names);
  std::filesystem::remove_all(folder);
}

// What the toolkit keeps on two bodies.

TEST(ToolkitData, AreComparedByIdentifierFirstAndThenInAnyOrder) {
  using Data = KYMBodyCompareData;
  const Data::Blend round{.underSets = 2, .unders = {4, 5}, .parameters = {3, 3}, .crossSection = 50621};
  Data::Blend larger = round;
  larger.parameters = {4, 4};
  const Data whole{.plates = {{1, {1, 1, 4}}},
                   .joints = {{7, {2.5, 50661}}},
                   .features = {{.identifier = 3, .type = 50521, .isComplete = true}},
                   .blends = {{10, round}, {11, larger}},
                   .faceOffsets = {{20, {1, 1, 5, 50500, 51120}}, {20, {1, 2, 8, 50500, 51121}}},
                   .edgeOffsets = {{30, {1, 6, false}}},
                   .coincidentFaces = {2, 2, 3}};
  // Each change is made to a copy of whole. The tolerance for a joint's radius lies between 1e-9
  // and 1e-6.
  const struct {
    const char* what;
    bool isEqual;
    std::function<void(Data&)> change;
  } cases[] = {
      {"nothing", true, [](Data&) {}},
      {"a joint within the tolerance", true, [](Data& d) { d.joints.begin()->second.radius += 1e-9; }},
      {"a joint beyond it", false, [](Data& d) { d.joints.begin()->second.radius += 1e-6; }},
      {"a border face", false, [](Data& d) { ++d.plates.begin()->second.borders; }},
      {"a feature", false, [](Data& d) { d.features = {{.identifier = 3, .type = 50521}}; }},
      {"identifiers of the blends' faces", true,
       [&](Data& d) {
         // Other keys but the same contents: blends are matched by their data, not by their faces.
         d.blends = {{12, round}, {13, larger}};
       }},
      {"a blend's radius", false,
       [&](Data& d) {
         d.blends = {{10, round}, {11, round}};
       }},
      {"one of two offsets of a face", false, [](Data& d) { d.faceOffsets.rbegin()->second.offset = 9; }},
      {"an edge offset", false, [](Data& d) { d.edgeOffsets.begin()->second.offset = 7; }},
      {"sizes of coincident groups", false,
       [](Data& d) {
         d.coincidentFaces = {2, 3, 3};
       }},
  };
  for (const auto& c : cases) {
    Data changed = whole;
    c.change(changed);
    EXPECT_EQ(c.isEqual, KYMUtils::CompareBodyData(whole, changed)) << c.what;
    EXPECT_EQ(c.isEqual, KYMUtils::CompareBodyData(changed, whole)) << c.what;
  }
}

// Blends of wires, which the toolkit does not know.

class WireBlends : public KernelTest {
 protected:
  // Two lines joined by a quarter of a circle; the second one runs on from it or turns back.
  KernelTags MakeWire(bool turnsBack) {
    // The first line ends at (10, 0, 0), and the arc runs from there to (12, 2, 0), where it heads
    // up y. The second line covers y from 2 to 9, or from -5 to 2, which touches the arc at the
    // same point but lies on the other side of it.
    const KernelTags curves = {bx_.LineCreate({0, 0, 0}, GetXAxisDir()), bx_.CircleCreate({10, 2, 0}, GetZAxisDir(), 2),
                               bx_.LineCreate({12, 0, 0}, GetYAxisDir())};
    const Interval arc = AngleInterval(curves[1]);
    KernelTags edges;
    bx_.CurvesMakeWireBody(curves, {{0, 10}, arc, turnsBack ? Interval{-5, 2} : Interval{2, 9}}, true, &edges);
    return edges;
  }
  // From the end of the first line to the start of the second.
  Interval AngleInterval(KernelTag circle) {
    double from = 0;
    double to = 0;
    bx_.CurveParameteriseVector(circle, {10, 0, 0}, &from);
    bx_.CurveParameteriseVector(circle, {12, 2, 0}, &to);
    // The interval has to rise. If the circle counts its angle from the x axis, from is 3/2 pi and
    // to is 0, which becomes 2 pi: a quarter turn.
    return {from, to < from ? to + 2 * std::numbers::pi : to};
  }

  BXUtils bx_;
};

TEST_F(WireBlends, AreArcsThatRunSmoothlyIntoTwoEdges) {
  const KernelTags edges = MakeWire(false);
  ASSERT_EQ(3u, edges.size());
  KYMIdentifyBlendsResults results;
  KYM_FACE_identify_blends_o_s options;
  options.recordsWanted = 1;
  ASSERT_EQ(0, KYMUtils::EdgeIdentifyBlends(edges, KYM::Identify::OfFaces, &options, &results.held));
  ASSERT_EQ(1, results.held.count);
  EXPECT_EQ(edges[1], results.GetBlendFaces(0)->array[0]);
  const KYM_blend_data_s& blend = results.GetBlendDetails(0)->records[0];
  EXPECT_EQ(edges[0], blend.unders[0].array[0]);
  EXPECT_EQ(edges[2], blend.unders[1].array[0]);
  EXPECT_NEAR(2, blend.parameters[1], 1e-9);
  EXPECT_EQ(nullptr, results.GetBlendFaces(1));

  KYM_FACE_identify_blends_r_s none;
  EXPECT_EQ(0, KYMUtils::EdgeIdentifyBlends({edges[1]}, KYM::Identify::DependentOfEach, nullptr, &none));
  EXPECT_EQ(0, none.count) << "an edge that was given is not answered";
  EXPECT_EQ(18508, KYMUtils::EdgeIdentifyBlends({edges[1], edges[1]}, KYM::Identify::OfFaces, nullptr, nullptr));
}

TEST_F(WireBlends, AreSharpWhereAnEdgeTurnsBack) {
  EXPECT_FALSE(KYMUtils::IsBlendSharp(MakeWire(false)[1]));
  EXPECT_TRUE(KYMUtils::IsBlendSharp(MakeWire(true)[1]));
}

// Between two lines that taper towards it.
TEST_F(WireBlends, AreNoEndsOfSlotsAndLinks) {
  // The lines would meet radius / tan(angle / 2) beyond the ends of the arc. For the wedge that is
  // about 11 against a length of 60, for the thin one 22 against 80, for the corner 13 against 17.
  // For the link it is about 117 against 70, for the slot 1000 against 60, and parallel lines
  // never meet. The angle alone does not separate the cases.
  const struct {
    const char* what;
    double angle, radius, length;  // between the lines; of each of them
    bool isBlend;
  } cases[] = {
      {"the tip of a wedge", 0.35, 2, 60, true},
      {"that of a thin one", 0.09, 1, 80, true},
      {"a corner between short legs", 0.44, 3, 17, true},
      {"the end of a link", 0.17, 10, 70, false},
      {"that of a slot which slants a bit", 0.02, 10, 60, false},
      {"half a circle", 0, 10, 1000, false},
  };
  for (const auto& c : cases) {
    // out points from the centre to the upper end of the arc, and back follows the tangent there,
    // away from the tip. Mirroring in the x axis gives the lower line.
    const Vec3 out{std::sin(c.angle / 2), std::cos(c.angle / 2), 0}, back{-out.y, out.x, 0};
    const auto below = [](const Vec3& place) { return Vec3{place.x, -place.y, 0}; };
    const Vec3 joint = c.radius * out, from = joint + c.length * back;
    NetBuilder builder(BX::BodyType::Wire);
    builder.Straight(below(from), below(joint));
    // The frame's first direction points to the lower end, so the arc starts at 0 and sweeps pi
    // minus the angle, which is half a circle for parallel lines.
    const kernel::Frame frame({}, {0, 0, 1}, kernel::Unit(below(joint)));
    builder.Along(kernel::MakeCircle(frame, c.radius), {0, std::numbers::pi - c.angle});
    builder.Straight(joint, from);
    KernelTags sides;
    double radius = 0;
    EXPECT_EQ(c.isBlend, KYMUtils::EdgeIsBlendArc(EdgeAt(builder.Commit(), {c.radius, 0, 0}), 5e-6, sides, radius))
        << c.what;
  }
}
