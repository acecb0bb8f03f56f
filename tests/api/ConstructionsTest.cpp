// What a host keeps of the plates and bends of a folded sheet, to make them anew after an edit.

#include <gtest/gtest.h>

#include <filesystem>

#include "Hosted.h"
#include "LinearDrag.h"
#include "adaptors/BentPlate.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Geometry.h"
#include "host/slots/Bend.h"
#include "host/slots/Body.h"
#include "host/slots/Callback.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Options.h"
#include "host/slots/Plate.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "support/Files.h"
#include "toolkit/kym.h"

using namespace QOR;

namespace {

// Joins the host's part with the folded sheet, and names the sheet's tags here so that tests can
// reach them from outside.
struct BentHosted : Hosted, BentPlate {
  using BentPlate::body_, BentPlate::MakeBendFeature, BentPlate::joint_, BentPlate::level_, BentPlate::upright_,
      BentPlate::levelOuter_;

  // Planes and cylinders of a construction come as references, so the entity behind the reference
  // is looked up in the part first, and only then is the kernel asked for its geometry.
  VOVERAD019::GeometryDefinition GetShape(int reference) {
    VOVERAD019::GeometryDefinition shape;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, reference), shape);
    return shape;
  }
};

// A host that knows how its bend is made. It takes the bend out for an edit, and is to make it anew where the plates
// meet then.
struct BendHost : BentHosted {
  using BentHosted::levelOuter_, BentHosted::uprightOuter_, BentHosted::upright_;

  // The bend is made a feature first, for the callbacks are called for features. The second
  // algorithm is set because the first refuses a drag while there are constructions, and Construct
  // makes some.
  BendHost() {
    present_ = this;
    FeatureMultipleBodyParameters parameters{{VOVERAD019::QORBody::FromTag(body_)}, kNewestVersion, 0, false, true};
    MakeBendFeature(parameters);
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetAllowCallbackBendConstructions, true);
    part.Call(slot::SetComplexProceduralFeatureCallbacks, TakeOut, MakeAnew, nullptr, Construct);
  }

  // Gives the part what is to be kept through the edit: for each plate its construction, with a
  // heal plane toward the joint, and then the bend construction. The equations stay empty. The two
  // cylinders are only remembered here, and MakeAnew reads where they have gone.
  static FeatureProcedureCallbackStatus Construct(int, int, int, int, Array<int>& objects,
                                                  Array<Array<IntegerDoublePair>>&) {
    InteractionHandle& part = present_->part;
    for (const int plate : {present_->level_, present_->upright_}) {
      objects.Add(part.Call(slot::CreatePlateConstruction, plate));
      // The heal plane belongs to the plate construction that was added just before, hence the
      // last object of the list.
      part.Call(slot::PlateConstructionGetOrCreateHealPlane, objects[objects.GetSize() - 1], present_->joint_);
    }
    const int bend = part.Call(slot::CreateBendConstruction, present_->joint_);
    present_->cylinders = {part.Call(slot::BendConstructionCreateInnerGeometry, bend),
                           part.Call(slot::BendConstructionCreateOuterGeometry, bend)};
    objects.Add(bend);
    return {};
  }
  // Deletes the faces of the bend, so that the plates grow until they meet in a sharp corner. The
  // kernel's error code is narrowed to 0 or 1, where 0 is the same status as the {} of the other
  // callbacks.
  static FeatureProcedureCallbackStatus TakeOut(int, int feature, int, int, int, int) {
    std::vector<int> faces;
    VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature, faces);
    KYM_FACE_delete_o_s options;
    return FeatureProcedureCallbackStatus(
        KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr) != 0);
  }
  // Builds no faces. It notes the shape that the cylinders have at this moment, when the plates
  // have moved and the bend is out, and leaves the body with its sharp corner. That is why the
  // test below expects a volume without the bend.
  static FeatureProcedureCallbackStatus MakeAnew(int, int, int, int, int) {
    for (const int cylinder : present_->cylinders) present_->made.push_back(present_->GetShape(cylinder));
    return {};
  }

  // References, the inner cylinder first and the outer second. The test tells the radii 3 and 5
  // apart by this order. Construct replaces both whenever it runs.
  std::vector<int> cylinders;
  // Grows by one shape for each cylinder whenever MakeAnew runs, so a size of 2 means that it ran
  // once.
  std::vector<VOVERAD019::GeometryDefinition> made;

 private:
  // The callbacks are static and get only numbers, so this is their way to the host. Each
  // constructor sets it to the newest host, and therefore only one BendHost can be at work at a
  // time.
  static inline BendHost* present_ = nullptr;
};

}  // namespace

// Drags one plate and checks that the cylinders follow. Upright by 10: its outer face goes from x
// 105 to 115, and the axis, 5 further in, from 100 to 110. Level by -5: the axis goes from z 5 to
// 0.
TEST(Constructions, TellTheHostWhereItsBendGoes) {
  const struct {
    bool isUpright;
    Vec3 way, axis;
    double volume;  // without the bend
  } cases[] = {{true, {10, 0, 0}, {110, 0, 5}, 13840}, {false, {0, 0, -5}, {100, 0, 0}, 13440}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.isUpright);
    BendHost bend;
    InteractionHandle& part = bend.part;
    const int face = c.isUpright ? bend.uprightOuter_ : bend.levelOuter_;
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
    ASSERT_TRUE(StartLinearDrag(part, c.way)) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, c.way)) << part.Result();
    EXPECT_NEAR(c.volume, Volume(bend.body_), 1e-6);
    // Has to stop the test when it fails, as the loop below reads both entries.
    ASSERT_EQ(2, bend.made.size());
    for (int i = 0; i < 2; ++i) {
      EXPECT_NEAR(c.axis.x, bend.made[i].position.x, 1e-8);
      EXPECT_NEAR(c.axis.z, bend.made[i].position.z, 1e-8);
      EXPECT_NEAR(i ? 5 : 3, bend.made[i].radius, 1e-8);
    }
  }
}

// A host can hold its feature by dimensions that it has anyway, and tie them. They are still there after the edit.
TEST(Constructions, LeaveTheHostItsOwnDimensions) {
  // Both are static so that the lambda below can use them without a capture. Only a lambda without
  // captures turns into a plain function pointer, as the static functions of BendHost do.
  static Array<int> dimensions;
  static bool isListing;
  const auto construct = [](int, int, int, int, Array<int>& objects, Array<Array<IntegerDoublePair>>& equations) {
    // When nothing is listed, the dimensions appear in the equation alone. They must outlive the
    // edit in that case too.
    for (int i = 0; i < dimensions.GetSize() && isListing; ++i) objects.Add(dimensions[i]);
    // Reads as first - second - 43 = 0, with tag 0 for the constant term. It holds at the start:
    // the dimensions measure 103 and 60.
    equations.Add(
        {IntegerDoublePair(dimensions[0], 1), IntegerDoublePair(dimensions[1], -1), IntegerDoublePair(0, -43)});
    return FeatureProcedureCallbackStatus{};
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // With two algorithms and two ways to name the dimensions there are four rounds, each with a
    // fresh host, since an edit changes the sheet.
    for (const bool listed : {true, false}) {
      SCOPED_TRACE(testing::Message() << algorithm << listed);
      BendHost bend;
      InteractionHandle& part = bend.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      // Takes the place of BendHost::Construct, so no cylinders are noted and MakeAnew has nothing
      // to read.
      part.Call(slot::SetComplexProceduralFeatureCallbacks, BendHost::TakeOut, BendHost::MakeAnew, nullptr, construct);
      const auto measure = [&](const Vec3& from, const Vec3& to) -> int {
        const Array<int> ends = {part.Call(slot::CreateReference, FaceAt(bend.body_, from), 0),
                                 part.Call(slot::CreateReference, FaceAt(bend.body_, to), 0)};
        return part.Call(slot::CreateRelation, RelationTypeDistance, ends);
      };
      // The first spans from the end of the level plate at x 0 to the inner face of the upright at
      // 103, the second from the underside at z 0 to the top edge at 60.
      dimensions = {measure({0, 20, 1}, {103, 20, 30}), measure({50, 20, 0}, {104, 20, 60})};
      isListing = listed;
      part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, bend.uprightOuter_, 0));
      ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {5, 0, 0})) << part.Result();
      // The values are read only after the edit has ended and been cleared, which shows that the
      // relations themselves are still there and not just their values during the drag.
      part.Call(slot::OperationEnd);
      part.Call(slot::OperationClear);
      const double width = part.Call(slot::RelationGetValue, dimensions[0]);
      EXPECT_LT(103, width);
      // Only the upright is dragged, so the second dimension can change only through the equation.
      // Whatever the width has become, the height must be 43 less.
      EXPECT_NEAR(width - 43, part.Call(slot::RelationGetValue, dimensions[1]), 1e-6);
    }
  }
}

// Otherwise the next edit would leave the bend behind.
TEST(Constructions, TellTheJointItsNewRadius) {
  // Changes the radius in two ways, by the thickness of the sheet or by a dimension on the inner
  // cylinder, and asks the joint for it afterwards.
  for (const bool isThicker : {false, true}) {
    BendHost bend;
    InteractionHandle& part = bend.part;
    if (isThicker) {
      // With the outer faces as first sides the outer radius stays 5, and a thickness of 2.5 in
      // place of 2 leaves 5 - 2.5 = 2.5 inside.
      part.Call(slot::PlateSetFirstSideFaces, bend.level_, Array<int>{bend.levelOuter_});
      part.Call(slot::PlateSetFirstSideFaces, bend.upright_, Array<int>{bend.uprightOuter_});
      part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{bend.body_}, Array<double>{2.5}, 0);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
    } else {
      const int construction = part.Call(slot::CreateBendConstruction, bend.joint_);
      const Array<int> inside = {part.Call(slot::BendConstructionCreateInnerGeometry, construction)};
      const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, inside);
      // The relation has to be named as the dragged one before the configure. Its new value comes
      // with the step, after the start, and takes the radius from 3 to 4.
      part.Call(slot::OperationSetDragRelationValue, radius);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      part.Call(slot::OperationStepDragRelationValue, radius, 4.0);
    }
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    EXPECT_NEAR(isThicker ? 2.5 : 4, part.Call(slot::ConnectorGetBendRadius, bend.joint_), 1e-8);
  }
}

TEST(Constructions, TellWhereAPlateEndsAndItsBendBegins) {
  BentHosted bent;
  InteractionHandle& part = bent.part;
  const int mark = part.Call(slot::CreateMark);
  const int level = part.Call(slot::CreatePlateConstruction, bent.level_);
  const int upright = part.Call(slot::CreatePlateConstruction, bent.upright_);
  ASSERT_NE(0, level) << part.Result();
  // Asking again for the same plate gives the construction that it has, not a second one. The bend
  // below behaves alike.
  EXPECT_EQ(level, part.Call(slot::CreatePlateConstruction, bent.level_));
  EXPECT_EQ(bent.level_, part.Call(slot::PlateConstructionGetPlate, level));

  const int levelEnd = part.Call(slot::PlateConstructionGetOrCreateHealPlane, level, bent.joint_);
  const int uprightEnd = part.Call(slot::PlateConstructionGetOrCreateHealPlane, upright, bent.joint_);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(levelEnd, part.Call(slot::PlateConstructionGetHealPlane, level, bent.joint_));
  // The plates end where the arc begins. Its axis runs through x 100 and z 5, so the level plate
  // ends at x 100 and the upright at z 5. Which way the normals point is left open, hence the
  // absolute values.
  EXPECT_NEAR(100, bent.GetShape(levelEnd).position.x, 1e-9);
  EXPECT_NEAR(1, std::abs(bent.GetShape(levelEnd).axis.x()), 1e-9);
  EXPECT_NEAR(5, bent.GetShape(uprightEnd).position.z, 1e-9);
  EXPECT_NEAR(1, std::abs(bent.GetShape(uprightEnd).axis.z()), 1e-9);

  const int bend = part.Call(slot::CreateBendConstruction, bent.joint_);
  EXPECT_EQ(bend, part.Call(slot::CreateBendConstruction, bent.joint_));
  EXPECT_NEAR(3, bent.GetShape(part.Call(slot::BendConstructionCreateInnerGeometry, bend)).radius, 1e-9);
  EXPECT_NEAR(5, bent.GetShape(part.Call(slot::BendConstructionCreateOuterGeometry, bend)).radius, 1e-9);

  const std::string path = TestFilePath("Constructions.xml");
  part.Call(slot::DebugSaveToFile, path.c_str());
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  const int copy = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
  // The file goes before the first check that could end the test, so that nothing stays on the
  // disk.
  std::filesystem::remove(path);
  ASSERT_NE(0, copy);
  const InteractionHandle other = bent.host.Adopt(copy);
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, copy, InteractionCompareType{0}, &differences)) << differences;

  // The first way to configure an edit cannot keep them.
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, bent.levelOuter_, 0));
  EXPECT_FALSE(StartLinearDrag(part, {0, 0, 1}));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  // Clears the refused edit and its selection too, since the same face is selected again for the
  // second try.
  part.Call(slot::OperationClear);
  part.Call(slot::ClearSelections);
  // The labels are part of the dump: destroying constructions may change neither the shape nor
  // what the plates and the joint have written on the body.
  const std::string before = Dump(bent.body_, DumpWith::Labels);
  for (const int construction : {level, upright, bend}) part.Call(slot::DestroyObject, construction);
  EXPECT_EQ(before, Dump(bent.body_, DumpWith::Labels));
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, bent.levelOuter_, 0));
  EXPECT_TRUE(StartLinearDrag(part, {0, 0, -1})) << part.Result();
  part.Call(slot::OperationAbort);
  part.Call(slot::OperationClear);

  const int after = part.Call(slot::CreateMark);
  // Goes back to before the constructions were made and then forward past their destruction. The
  // plate must end up without one, as it was at the later mark.
  part.Call(slot::RollToMark, mark);
  part.Call(slot::RollToMark, after);
  EXPECT_EQ(0, part.Call(slot::PlateGetPlateConstruction, bent.level_));
}

TEST(Constructions, AreRefusedForWhatIsNoPlateAndNoBend) {
  BentHosted bent;
  EXPECT_EQ(0, bent.part.Call(slot::CreatePlateConstruction, bent.levelOuter_));
  // The two refusals differ: a face given as a plate is a failure, a plate given as a joint is
  // something not found.
  EXPECT_EQ(ResultTypeFailed, bent.part.Result());
  EXPECT_EQ(0, bent.part.Call(slot::CreateBendConstruction, bent.level_));
  EXPECT_EQ(ResultTypeNotFound, bent.part.Result());
}

// Left behind, they would stand in the way of every drag by the first algorithm.
TEST(Constructions, GoWithTheirBody) {
  BentHosted bent;
  InteractionHandle& part = bent.part;
  const int constructions[] = {part.Call(slot::CreatePlateConstruction, bent.level_),
                               part.Call(slot::CreateBendConstruction, bent.joint_),
                               part.Call(slot::CreateCoordinateSystem, bent.body_)};
  // Set after the constructions are made and before the body goes, so that rolling to it brings
  // back all three.
  const int mark = part.Call(slot::CreateMark);
  part.Call(slot::DeleteBody, bent.body_, 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  for (const int made : constructions) EXPECT_EQ(ObjectTypeUnknown, part.Call(slot::GetObjectType, made));
  // Another body in the same part is dragged, with the algorithm left as it is by default. One
  // construction left over would be enough to have this refused.
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, TopFace(MakeBlock()), 0));
  EXPECT_TRUE(StartLinearDrag(part, {0, 0, 1}));
  part.Call(slot::OperationAbort);
  part.Call(slot::OperationClear);
  part.Call(slot::RollToMark, mark);
  // They come back under their old tags, so a host may keep the numbers through an undo.
  for (const int made : constructions) EXPECT_NE(ObjectTypeUnknown, part.Call(slot::GetObjectType, made));
}

TEST(Constructions, TellWhatIsWrongWithASheet) {
  using VOVERAD019::KYMUtils;
  // The outer side of a sound sheet. The arc from (100, 0) to (105, 5) has its centre at (100, 5)
  // and so meets both plates smoothly.
  const ProfileCorner end{0, 0}, bend{100, 0, 1, 100, 5};
  const struct {
    const char* what;
    ProfileCorner end, outerBend;
    std::vector<CheckItemType> faults;
  } cases[] = {{"nothing", end, bend, {}},
               {"a slanted end", {1, 0}, bend, {CheckItemTypePlate}},
               {"a kink beside the bend", end, {100, 0, 1, 99, 6}, {CheckItemTypeComplexFeature}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted host;
    const int body = MakeRoundedProfile(
        {c.end, c.outerBend, {105, 5}, {105, 60}, {103, 60}, {103, 5, -1, 100, 5}, {100, 2}, {0, 2}}, 40);
    const int inner[] = {FaceAt(body, {50, 20, 2}), FaceAt(body, {103, 20, 30})};
    const int outer[] = {FaceAt(body, {50, 20, 0}), FaceAt(body, {105, 20, 30})};
    int plates[2] = {};
    for (const int i : {0, 1}) {
      VOVERAD019::QORBody::FromTag(body).MakeOffsetRelations(
          kNewestVersion, {{.first = {inner[i]}, .second = {outer[i]}, .offset = 2}}, 1e-6, 1e-6);
      plates[i] = KYMUtils::MakePlate(kNewestVersion, {inner[i]}, {outer[i]}, i + 1);
    }
    // Half the corner's x is the middle of the end at height 1, whether it is square or slanted: 0
    // for a corner at 0, and 0.5 for one at 1.
    host.part.Call(slot::PlateAddBorderFaces, plates[0], Array<int>{FaceAt(body, {c.end.x / 2, 20, 1})});
    const double radius = 3;
    KYMUtils::MakeJoint(kNewestVersion, plates[0], plates[1], 3, &radius, KYM::JointAxis::InsidePlusOffset);
    std::vector<int> cylinders;
    // The side of the sheet at y 0 touches all faces of the profile, so its neighbours include
    // both cylinders of the bend, whichever arc the case has.
    for (const int face : VOVERAD019::BXUtils().FaceGetAdjacentFaceSet(FaceAt(body, {50, 0, 1}))) {
      if (VOVERAD019::BXUtils().FaceIsCylindrical(face)) cylinders.push_back(face);
    }
    FeatureMultipleBodyParameters parameters({VOVERAD019::QORBody::FromTag(body)}, kNewestVersion, 0, false, true);
    ASSERT_NE(0, KYMUtils::MakeFeature(parameters, {.topols = cylinders,
                                                    .labels = {1, 2},
                                                    .canonicalTopols = 2,
                                                    .unders = {inner[0], inner[1]},
                                                    .underLabels = {1, 2},
                                                    .canonicalUnders = 2,
                                                    .type = KYM::FeatureType::Complex,
                                                    .identifier = 4}));

    CheckResult found;
    const Array<CheckItemType> kinds = {CheckItemTypePlate, CheckItemTypeComplexFeature};
    // The check answers true only for a sheet without faults. The list must then hold the expected
    // kinds and no more, so a slanted end may not be blamed on the bend as well.
    EXPECT_EQ(c.faults.empty(), host.part.Call(slot::CheckItems, Array<int>{body}, kinds, 0, &found));
    std::vector<CheckItemType> faults;
    for (int i = 0; i < found.issueDataArray.GetSize(); ++i) faults.push_back(found.issueDataArray[i].itemType);
    EXPECT_EQ(c.faults, faults);
  }
}
