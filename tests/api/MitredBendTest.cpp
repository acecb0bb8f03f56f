// Bends that repeat that of the first column, where the columns of a flange meet aslant.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <set>

#include "Hosted.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/slots/Bend.h"
#include "host/slots/Callback.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Plate.h"
#include "host/slots/Selection.h"
#include "host/slots/SheetMetal.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"
#include "kernel/bx.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/ContourFlangeBendPositioner.h"
#include "support/FoldedSheets.h"

using namespace QOR;
using VOVERAD019::ContourFlangeBendPositioner;
using VOVERAD019::Dir;
using VOVERAD019::KYMUtils;
using VOVERAD019::OutwardPlane;
using VOVERAD019::Vec;

namespace {

// Measured outward from the side of the base and upward. With radii of 3 and 5 about this axis,
// the upright lies between 3 and 5 outward, and the lip between heights 43 and 45.
constexpr double kOut = 8, kHeight = 40;  // of the axis of the upper bends

// The ring as a closed flange with a column on each side, and two rows.
struct Ring : Hosted {
  struct Column {
    Vec3 along, outward, middle;  // of the side of the base

    // A point in the middle of the column, u outward from the side of the base and z up; adding a
    // multiple of along moves it towards one end.
    Vec3 At(double u, double z) const { return middle + u * outward + Vec3{0, 0, z}; }
  };

  // Pairs the two faces of each sheet, records them as 2 apart, and makes one plate of each pair.
  // The first face of a pair is the one that the outer radius of the upper bend runs into. Plates
  // and references share their indices: 0 is the base, 2 * i + 1 the upright and 2 * i + 2 the lip
  // of column i.
  Ring() {
    std::vector<std::pair<int, int>> layers = {{FaceAt(body, {50, 50, 2}), FaceAt(body, {50, 50, 0})}};
    for (const Column& column : columns) {
      layers.emplace_back(FaceAt(body, column.At(3, 20)), FaceAt(body, column.At(5, 20)));
      layers.emplace_back(FaceAt(body, column.At(15, 45)), FaceAt(body, column.At(15, 43)));
    }
    std::vector<VOVERAD019::KYMOffsetData> offsets;
    for (const auto& [first, second] : layers) offsets.push_back({.first = {first}, .second = {second}, .offset = 2});
    VOVERAD019::QORBody::FromTag(body).MakeOffsetRelations(kNewestVersion, offsets, 1e-6, 1e-6);
    for (const auto& [first, second] : layers) {
      plates.push_back(KYMUtils::MakePlate(kNewestVersion, {first}, {second}, ++identifier));
      references.Add(part.Call(slot::CreateReference, first, 0));
    }
    Array<Array<int>> rows;
    // Each entry holds one column, from the upright to the lip; the base is handed over
    // separately.
    for (int i = 0; i < 4; ++i) rows.Add(Array<int>{references[2 * i + 1], references[2 * i + 2]});
    const int tag =
        part.Call(slot::CreateContourFlange, rows, Array<Array<int>>{{}, {}, {}, {}}, Array<int>{references[0]}, false);
    // A constructor cannot use ASSERT, so a failure here goes on, and the test has to check flange
    // before using it.
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    interaction = VOVERAD019::TagManager::FindInteractionFromTag(part.Tag());
    flange = dynamic_cast<VOVERAD019::ContourFlange*>(
        VOVERAD019::BaseOf(interaction)->GetTagManager()->FindTaggedEntityFromTag(tag));
  }

  // As a feature: its round faces and its ends.
  int MakeBend(int column, const std::vector<int>& unders = {}) {
    const Column& at = columns[column];
    const double half = std::sqrt(0.5);
    std::vector<int> faces;
    for (const double radius : {3.0, 5.0})
      faces.push_back(FaceAt(body, at.At(kOut - radius * half, kHeight + radius * half)));
    for (const int end : {-1, 1}) {
      // On the middle of the sheet, at radius 4. The end is as far along as the outer radius
      // allows there, 45 - 5 * sqrt(0.5), or about 41.46 from the middle of the column.
      const Vec3 rim = at.At(kOut - 4 * half, kHeight + 4 * half) + (end * (45 - 5 * half)) * at.along;
      faces.push_back(FaceAt(body, rim));
    }
    return KYMUtils::MakeFeature(*VOVERAD019::BaseOf(interaction)->GetFeatureMultipleBodyParameters(body),
                                 {.topols = faces,
                                  .labels = {1, 2, 3, 4},
                                  .canonicalTopols = 4,
                                  .unders = unders,
                                  .underLabels = std::vector<int>(unders.size(), 1),
                                  .canonicalUnders = static_cast<int>(unders.size()),
                                  .type = KYM::FeatureType::Complex,
                                  .identifier = 50 + column});
  }

  const int body = MakeMitredRing();
  // Counted up before each use: the nine plates take 1 to 9 and the eight joints of a FoldedRing
  // 10 to 17, which stays clear of the bends at 50 to 53.
  int identifier = 0;
  Array<int> references;    // to the first side of each plate
  std::vector<int> plates;  // the base, then the upright and the lip of each column
  // Listed so that the far end of each column, going along it, meets the near end of the next, and
  // the last meets the first. The corners and the indices of the plates rely on this order.
  const std::vector<Column> columns = {{{1, 0, 0}, {0, -1, 0}, {50, 0, 0}},
                                       {{0, 1, 0}, {1, 0, 0}, {100, 50, 0}},
                                       {{-1, 0, 0}, {0, 1, 0}, {50, 100, 0}},
                                       {{0, -1, 0}, {-1, 0, 0}, {0, 50, 0}}};
  VOVERAD019::Interaction* interaction = nullptr;
  VOVERAD019::ContourFlange* flange = nullptr;
};

// With corners that keep the ends of its columns apart, and bends that the flange carries along.
struct FoldedRing : Ring {
  // Completes the plates with borders and joints, makes the upper bend of each column a feature
  // resting on the faces around it, and then ties neighbouring columns together. The callback is
  // registered last, when the plates it reads are there.
  FoldedRing() {
    // Gathered for all columns before any corner is made, since a corner needs the ends of two of
    // them.
    std::array<std::array<std::array<int, 2>, 2>, 4> ends;  // by column, end and row
    const double radius = 3;
    for (int i = 0; i < 4; ++i) {
      const Column& column = columns[i];
      const int upright = plates[2 * i + 1], lip = plates[2 * i + 2];
      std::vector<int> unders = KYMUtils::AskPlateLayerFaces(kNewestVersion, upright);
      const std::vector<int> ofLip = KYMUtils::AskPlateLayerFaces(kNewestVersion, lip);
      unders.insert(unders.end(), ofLip.begin(), ofLip.end());
      for (int end = 0; end < 2; ++end) {
        const double way = end ? 1 : -1;
        // End faces lie 40 along on the upright and 51 on the lip. Measured at the first side of
        // the sheet, 3 and 14 outward, both are 37 plus the distance outward, so the ends run
        // aslant.
        ends[i][end] = {FaceAt(body, column.At(4, 20) + 40 * way * column.along),
                        FaceAt(body, column.At(14, 44) + 51 * way * column.along)};
        unders.insert(unders.end(), ends[i][end].begin(), ends[i][end].end());
        KYMUtils::AddPlateBorderFaces(kNewestVersion, upright, {ends[i][end][0]});
        KYMUtils::AddPlateBorderFaces(kNewestVersion, lip, {ends[i][end][1]});
      }
      KYMUtils::AddPlateBorderFaces(kNewestVersion, lip, {FaceAt(body, column.At(20, 44))});
      // The base to the upright, then the upright to the lip. Construct later finds the second
      // joint by asking for the one between these two plates.
      for (const auto& [below, above] : {std::pair(plates[0], upright), {upright, lip}}) {
        KYMUtils::MakeJoint(kNewestVersion, below, above, ++identifier, &radius, KYM::JointAxis::InsidePlusOffset);
      }
      MakeBend(i, unders);
    }
    for (int i = 0; i < 4; ++i) {
      const auto& [upright, lip] = ends[i][1];
      const auto& [nextUpright, nextLip] = ends[(i + 1) % 4][0];
      const int corner =
          part.Call(slot::CreateCorner, Array<Array<int>>{{upright}, {lip}},
                    Array<Array<int>>{{nextUpright}, {nextLip}}, references[0], references[0], CornerTypeFixedGapSize);
      // The diagonal between two columns is at 50 plus the distance outward, 13 further along than
      // the ends. Square to the diagonal that makes 13 * sqrt(0.5), about 9.19.
      part.Call(slot::CornerSetGapSize, corner, 13 * std::sqrt(0.5));
      EXPECT_EQ(ResultTypeSuccess, part.Result());
    }
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetAllowCallbackBendConstructions, true);
    part.Call(slot::SetPositionContourFlangeBends, true);
    part.Call(slot::SetComplexProceduralFeatureCallbacks, nullptr, nullptr, nullptr, Construct);
    // The callback is a plain static function and reaches the ring through this pointer alone, so
    // the ring last built is the one it serves and must be alive when it is called.
    present_ = this;
  }

  // Where the first bend leads to; the others are copies of it.
  static FeatureProcedureCallbackStatus Construct(int, int, int, int, Array<int>& objects,
                                                  Array<Array<IntegerDoublePair>>&) {
    // Builds on plates 1 and 2, which are the upright and lip of the first column, whatever the
    // arguments say. The two plate constructions go into the list before the bend between them.
    InteractionHandle& part = present_->part;
    const int upright = present_->plates[1], lip = present_->plates[2];
    const int joint = KYMUtils::GetJointConnectingPlates(kNewestVersion, upright, lip);
    for (const int plate : {upright, lip}) {
      objects.Add(part.Call(slot::CreatePlateConstruction, plate));
      // Works on the construction just added at the end of the list, and closes it towards the
      // joint.
      part.Call(slot::PlateConstructionGetOrCreateHealPlane, objects[objects.GetSize() - 1], joint);
    }
    const int bend = part.Call(slot::CreateBendConstruction, joint);
    part.Call(slot::BendConstructionCreateInnerGeometry, bend);
    part.Call(slot::BendConstructionCreateOuterGeometry, bend);
    objects.Add(bend);
    return {};
  }

  // Turns the lip of the first column about the axis of its upper bend, relative to where it
  // stands now. A positive angle lowers the lip and so folds it further. The operation and the
  // selection are cleared at the end, so that the next call starts afresh instead of adding to
  // what is selected.
  void Turn(double degrees) {
    const double place[] = {0, -kOut, kHeight}, axis[] = {1, 0, 0};
    part.Call(slot::AddSelectedReference, references[2]);
    part.Call(slot::OperationSetDragRotate, place, axis);
    // A failed assertion leaves only this function; the test that called it carries on.
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRotate, degrees * std::numbers::pi / 180);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }

 private:
  static inline FoldedRing* present_ = nullptr;
};

// The bend of the first column, folded by an angle. Corners are measured on its outer side, or from the lip on the
// inner one.
ContourFlangeBendPositioner::MasterColumnBendData Folded(double degrees, bool isLipNearInner) {
  // Fills one state of the bend, before or after, which member picks out of each entry. The same
  // steps thus serve both, and only the angle and the side of the lip differ.
  const auto fill = [](auto member, double angle, bool isInner,
                       ContourFlangeBendPositioner::MasterColumnBendData& data) {
    const Vec axis = {50, -kOut, kHeight};
    // Both rays start at the axis: low points to the upright, high to the lip. At 90 degrees high
    // is straight up; at 120 it leans outward, as the lip has gone down.
    const Dir along(1, 0, 0), low(0, 1, 0), high(0, std::cos(angle), std::sin(angle));
    const auto plane = [&](const Dir& ray, double radius) { return OutwardPlane{axis + radius * ray, ray}; };
    member(data.cylinders[0]) = {axis, along, 3};
    member(data.cylinders[1]) = {axis, along, 5};
    // Planes through the axis, where the round part ends and the flat sheets begin: for the
    // upright it is level, at the height of the axis.
    member(data.healPlanes[0]) = {axis, GetNormalDir(along, low)};
    member(data.healPlanes[1]) = {axis, GetNormalDir(along, high)};
    member(data.nearFaces[0]) = plane(low, 5);
    // Only the lip can change sides. At radius 5 the plane lies on its outer face, at radius 3 on
    // its inner one.
    member(data.nearFaces[1]) = plane(high, isInner ? 3 : 5);
  };
  ContourFlangeBendPositioner::MasterColumnBendData data;
  // The state before is a right angle measured on the outer side in each case, as the ring is
  // built.
  fill(
      [](auto& change) -> auto& { return change.before; }, std::numbers::pi / 2, false, data);
  fill(
      [](auto& change) -> auto& { return change.after; }, degrees* std::numbers::pi / 180, isLipNearInner, data);
  return data;
}

}  // namespace

TEST(MitredBend, RepeatsThatOfTheFirstColumn) {
  // The cases run in this order on the same bend. The last repeats the first but expects 6 faces
  // and 16 edges instead of 4 and 12, because the ends stay divided after the turn to 120 degrees.
  const struct {
    double degrees;
    bool isLipNearInner;
    std::vector<double> volumes;
    std::size_t faces, edges, vertices;
  } cases[] = {
      {90, false, {1050.973355}, 4, 12, 0},
      {75, false, {865.203730}, 4, 12, 0},
      {120, true, {383.421899, 1050.973355}, 6, 18, 4},  // divides the ends
      {90, false, {1050.973355}, 6, 16, 0},
  };
  Ring ring;
  ASSERT_NEAR(60417.132018, Volume(ring.body), 1e-6);
  ASSERT_TRUE(ring.flange);
  for (const int column : {0, 1, 3}) {
    const int bend = ring.MakeBend(column);
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << c.degrees << " in column " << column);
      const double gap = 13 * std::sqrt(0.5);
      ContourFlangeBendPositioner positioner(*ring.flange, column, 1, bend, Folded(c.degrees, c.isLipNearInner),
                                             {gap, gap});
      ASSERT_TRUE(positioner.DetermineReplacementTopols());
      // Several faces can be replaced from the same tool body, so the bodies are gathered in a set
      // and each is measured once.
      std::set<int> tools;
      for (const auto& [face, tool] : positioner.GetReplacementFaces()) {
        tools.insert(VOVERAD019::QORBody::QORBodyOfEntity(tool).tag());
      }
      std::vector<double> volumes;
      for (const int tool : tools) volumes.push_back(Volume(tool));
      // The set is ordered by tag, which says nothing of size; the expected volumes are listed
      // from small to large.
      std::ranges::sort(volumes);
      ASSERT_EQ(c.volumes.size(), volumes.size());
      for (std::size_t i = 0; i < volumes.size(); ++i) EXPECT_NEAR(c.volumes[i], volumes[i], 1e-5);
      EXPECT_EQ(c.faces, positioner.GetReplacementFaces().size());
      EXPECT_EQ(c.edges, positioner.GetReplacementEdgesAndReversals().size());
      EXPECT_EQ(c.vertices, positioner.GetReplacementVertices().size());
    }
  }
}

// Beyond a right angle the other side of the lips runs into the corners, and the ends of the bends are divided.
TEST(MitredBend, FollowsALipThatTurns) {
  FoldedRing ring;
  // Each turn adds to the one before: the bend goes from 90 degrees to 75, then 120, then back to
  // 90. The last volume is therefore that of the ring as it was built.
  const struct { double degrees, volume; } steps[] = {{-15, 59386.333784}, {45, 62084.480876}, {-30, 60417.132018}};
  for (const auto& step : steps) {
    ring.Turn(step.degrees);
    EXPECT_NEAR(step.volume, Volume(ring.body), 1e-5) << step.degrees;
    int faults = 0;
    EXPECT_EQ(0, BX_BODY_check(ring.body, nullptr, &faults, nullptr));
    EXPECT_EQ(0, faults) << step.degrees;
  }
}
