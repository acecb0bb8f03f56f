// Bends that repeat that of the first column, where the columns of a flange meet aslant.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <set>

#include "Hosted.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/slots/SheetMetal.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"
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

constexpr double kOut = 8, kHeight = 40;  // of the axis of the upper bends

// The ring as a closed flange with a column on each side, and two rows.
struct Ring : Hosted {
  struct Column {
    Vec3 along, outward, middle;  // of the side of the base

    Vec3 At(double u, double z) const { return middle + u * outward + Vec3{0, 0, z}; }
  };

  Ring() {
    std::vector<std::pair<int, int>> layers = {{FaceAt(body, {50, 50, 2}), FaceAt(body, {50, 50, 0})}};
    for (const Column& column : columns) {
      layers.emplace_back(FaceAt(body, column.At(3, 20)), FaceAt(body, column.At(5, 20)));
      layers.emplace_back(FaceAt(body, column.At(15, 45)), FaceAt(body, column.At(15, 43)));
    }
    std::vector<VOVERAD019::KYMOffsetData> offsets;
    for (const auto& [first, second] : layers) offsets.push_back({.first = {first}, .second = {second}, .offset = 2});
    VOVERAD019::QORBody::FromTag(body).MakeOffsetRelations(kNewestVersion, offsets, 1e-6, 1e-6);
    Array<int> references;
    int identifier = 0;
    for (const auto& [first, second] : layers) {
      KYMUtils::MakePlate(kNewestVersion, {first}, {second}, ++identifier);
      references.Add(part.Call(slot::CreateReference, first, 0));
    }
    Array<Array<int>> rows;
    for (int i = 0; i < 4; ++i) rows.Add(Array<int>{references[2 * i + 1], references[2 * i + 2]});
    const int tag =
        part.Call(slot::CreateContourFlange, rows, Array<Array<int>>{{}, {}, {}, {}}, Array<int>{references[0]}, false);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    interaction = VOVERAD019::TagManager::FindInteractionFromTag(part.Tag());
    flange = dynamic_cast<VOVERAD019::ContourFlange*>(
        VOVERAD019::BaseOf(interaction)->GetTagManager()->FindTaggedEntityFromTag(tag));
  }

  // As a feature: its round faces and its ends.
  int MakeBend(int column) {
    const Column& at = columns[column];
    const double half = std::sqrt(0.5);
    std::vector<int> faces;
    for (const double radius : {3.0, 5.0})
      faces.push_back(FaceAt(body, at.At(kOut - radius * half, kHeight + radius * half)));
    for (const int end : {-1, 1}) {
      const Vec3 rim = at.At(kOut - 4 * half, kHeight + 4 * half) + (end * (45 - 5 * half)) * at.along;
      faces.push_back(FaceAt(body, rim));
    }
    return KYMUtils::MakeFeature(*VOVERAD019::BaseOf(interaction)->GetFeatureMultipleBodyParameters(body),
                                 {.topols = faces,
                                  .labels = {1, 2, 3, 4},
                                  .canonicalTopols = 4,
                                  .type = KYM::FeatureType::Complex,
                                  .identifier = 50 + column});
  }

  const int body = MakeMitredRing();
  const std::vector<Column> columns = {{{1, 0, 0}, {0, -1, 0}, {50, 0, 0}},
                                       {{0, 1, 0}, {1, 0, 0}, {100, 50, 0}},
                                       {{-1, 0, 0}, {0, 1, 0}, {50, 100, 0}},
                                       {{0, -1, 0}, {-1, 0, 0}, {0, 50, 0}}};
  VOVERAD019::Interaction* interaction = nullptr;
  VOVERAD019::ContourFlange* flange = nullptr;
};

// The bend of the first column, folded by an angle. Corners are measured on its outer side, or from the lip on the
// inner one.
ContourFlangeBendPositioner::MasterColumnBendData Folded(double degrees, bool isLipNearInner) {
  const auto fill = [](auto member, double angle, bool isInner,
                       ContourFlangeBendPositioner::MasterColumnBendData& data) {
    const Vec axis = {50, -kOut, kHeight};
    const Dir along(1, 0, 0), low(0, 1, 0), high(0, std::cos(angle), std::sin(angle));
    const auto plane = [&](const Dir& ray, double radius) { return OutwardPlane{axis + radius * ray, ray}; };
    member(data.cylinders[0]) = {axis, along, 3};
    member(data.cylinders[1]) = {axis, along, 5};
    member(data.healPlanes[0]) = {axis, GetNormalDir(along, low)};
    member(data.healPlanes[1]) = {axis, GetNormalDir(along, high)};
    member(data.nearFaces[0]) = plane(low, 5);
    member(data.nearFaces[1]) = plane(high, isInner ? 3 : 5);
  };
  ContourFlangeBendPositioner::MasterColumnBendData data;
  fill(
      [](auto& change) -> auto& { return change.before; }, std::numbers::pi / 2, false, data);
  fill(
      [](auto& change) -> auto& { return change.after; }, degrees* std::numbers::pi / 180, isLipNearInner, data);
  return data;
}

}  // namespace

TEST(MitredBend, RepeatsThatOfTheFirstColumn) {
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
  ASSERT_NEAR(60417.132015, Volume(ring.body), 1e-6);
  ASSERT_TRUE(ring.flange);
  for (const int column : {0, 1, 3}) {
    const int bend = ring.MakeBend(column);
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << c.degrees << " in column " << column);
      const double gap = 13 * std::sqrt(0.5);
      ContourFlangeBendPositioner positioner(*ring.flange, column, 1, bend, Folded(c.degrees, c.isLipNearInner),
                                             {gap, gap});
      ASSERT_TRUE(positioner.DetermineReplacementTopols());
      std::set<int> tools;
      for (const auto& [face, tool] : positioner.GetReplacementFaces()) {
        tools.insert(VOVERAD019::QORBody::QORBodyOfEntity(tool).tag());
      }
      std::vector<double> volumes;
      for (const int tool : tools) volumes.push_back(Volume(tool));
      std::ranges::sort(volumes);
      ASSERT_EQ(c.volumes.size(), volumes.size());
      for (std::size_t i = 0; i < volumes.size(); ++i) EXPECT_NEAR(c.volumes[i], volumes[i], 1e-5);
      EXPECT_EQ(c.faces, positioner.GetReplacementFaces().size());
      EXPECT_EQ(c.edges, positioner.GetReplacementEdgesAndReversals().size());
      EXPECT_EQ(c.vertices, positioner.GetReplacementVertices().size());
    }
  }
}
