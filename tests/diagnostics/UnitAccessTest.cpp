// What a test harness reads of an edit.

#include "diagnostics/UnitAccess.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "adaptors/BentPlate.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "geometry/BcurveDef.h"
#include "geometry/Dir.h"
#include "host/Features.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"

using namespace QOR;
using VOVERAD019::UnitAccess;

namespace {

using Tags = UnitAccess::Tags;

constexpr double kDegree = std::numbers::pi / 180;

struct BentEdit : Hosted, BentPlate {
  using BentPlate::end_, BentPlate::innerBend_, BentPlate::outerBend_, BentPlate::level_, BentPlate::upright_;
  using BentPlate::levelOuter_, BentPlate::uprightOuter_;

  bool Drag(int face, const Vec3& way) {
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
    return StartLinearDrag(part, way) && StepLinearDrag(part, way) == UpdateStatusModelChanged;
  }
  Tags Read(int (*get)(int, Tags&)) {
    Tags tags;
    const int count = get(part.Tag(), tags);
    EXPECT_EQ(count, tags.size());
    return tags;
  }
};

// The side is smoothly round in two parts, of radius 20 and 30, and ends at the top with an edge.
int MakeRoundSide() {
  const double half = std::sqrt(0.5), axisX = 80 - 10 * half, axisZ = 10 - 10 * half;
  const auto at = [](double x, double z, double radius, double angle) {
    return ProfileCorner{x + radius * std::cos(angle * kDegree), z + radius * std::sin(angle * kDegree), 1, x, z};
  };
  const ProfileCorner end = at(axisX, axisZ, 30, 80);
  return MakeRoundedProfile(
      {{0, 0}, {100, 0}, at(80, 10, 20, 10), at(axisX, axisZ, 30, 45), {end.x, end.z}, {0, end.z}}, 40);
}

}  // namespace

TEST(UnitAccess, TellsWhatStaysOfSheetMetal) {
  for (const bool isUpright : {true, false}) {
    SCOPED_TRACE(isUpright);
    BentEdit edit;
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    VOVERAD019::KYMUtils::AddPlateBorderFaces(kNewestVersion, edit.level_, {edit.end_});
    ASSERT_TRUE(isUpright ? edit.Drag(edit.uprightOuter_, {5, 0, 0}) : edit.Drag(edit.levelOuter_, {0, 0, -5}));
    EXPECT_EQ(Tags{isUpright ? edit.level_ : edit.upright_}, edit.Read(UnitAccess::GetFixedPlates));
    EXPECT_EQ(isUpright ? Tags() : Tags{edit.end_}, edit.Read(UnitAccess::GetRigidThicknessFaces));
    EXPECT_EQ((Tags{edit.outerBend_, edit.innerBend_}), edit.Read(UnitAccess::GetReblendEntities));
    edit.part.Call(slot::OperationEnd);
    EXPECT_EQ(Tags(), edit.Read(UnitAccess::GetFixedPlates));
  }
}

// What is tied to the dragged face by a distance alone must not turn.
TEST(UnitAccess, TellsWhichFacesAreLocked) {
  HostedEdit edit;
  const int bottom = FaceAt(edit.body, {50, 30, 0});
  const Array<int> ends{edit.Select(edit.top), edit.part.Call(slot::CreateReference, bottom, 0)};
  edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  edit.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZRelationshipBased);
  Tags locked;
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 1}));
  UnitAccess::GetHardOrtholockedFaces(edit.part.Tag(), locked);
  EXPECT_EQ(Tags{bottom}, locked);
}

// The upper part keeps the height of its arc, or its angle.
TEST(UnitAccess, TellsHowCylindersAreStretched) {
  for (const auto& [isScaled, isPlaced] : {std::pair(false, false), {true, false}, {false, true}}) {
    HostedEdit edit(MakeRoundSide);
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetGeometryStretchMode, GeometryTypeCylinder,
              isScaled ? GeometryStretchModeScaled : GeometryStretchModeHeightLocked);
    part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
    GeometricFindData data;
    part.Call(slot::GetGeometricFindData, data);
    for (GeometricFindLevel& level : data.levels[GeometricFindRelationshipTypeTangentAtEdge]) {
      if (level != GeometricFindLevelNotSupported) level = GeometricFindLevelAll;
    }
    part.Call(slot::SetGeometricFindData, data);
    const Vec3 middle = {80 - 10 * std::sqrt(0.5), 20, 10 - 10 * std::sqrt(0.5)};
    const int upper = FaceAt(edit.body, middle + 30 * Vec3{std::cos(60 * kDegree), 0, std::sin(60 * kDegree)});
    const int instance = isPlaced ? part.Call(slot::CreateInstance, edit.body, Double4x4()) : 0;
    const int lower = FaceAt(edit.body, {80 + 20 * std::cos(30 * kDegree), 20, 10 + 20 * std::sin(30 * kDegree)});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, lower, instance));
    ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0}));

    UnitAccess::Ends ends, otherEnds;
    UnitAccess::Values heights, otherHeights;
    const auto get = isScaled ? UnitAccess::GetCylinderScalingInfo : UnitAccess::GetCylinderHeightLockingInfo;
    const auto getOther = isScaled ? UnitAccess::GetCylinderHeightLockingInfo : UnitAccess::GetCylinderScalingInfo;
    get(part.Tag(), ends, heights);
    ASSERT_EQ(1u, heights.size());
    EXPECT_NEAR(isScaled ? 35 * kDegree : 30 * (1 - std::cos(17.5 * kDegree)), heights[upper], 1e-9);
    EXPECT_TRUE(ends.contains(upper));
    getOther(part.Tag(), otherEnds, otherHeights);
    EXPECT_TRUE(otherEnds.empty() && otherHeights.empty());
    EXPECT_EQ("QS3X", UnitAccess::GetDimSysName(part.Tag()));

    for (const double step : {0.01, 1.0, 8.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {step, 0, 0}));
      VOVERAD019::BXUtils kernel;
      VOVERAD019::GeometryDefinition cylinder;
      std::vector<VOVERAD019::Vec> sides(2);
      const std::vector<int> edges = kernel.FaceGetEdgesOfGeometryClass(upper, VOVERAD019::EntityClass::Line);
      ASSERT_EQ(2u, edges.size());
      for (int i = 0; i < 2; ++i) kernel.EdgeGetMidPosition(edges[i], sides[i]);
      double angle = 0;
      kernel.CylindricalFaceGetAngleBetweenPositions(upper, sides[0], sides[1], angle);
      kernel.EntityGetGeometryDefinition(upper, cylinder);
      EXPECT_NEAR(heights[upper], isScaled ? angle : cylinder.radius * (1 - std::cos(angle / 2)), 1e-6) << step;
    }
  }
}

TEST(UnitAccess, TellsWhatIsRadiated) {
  HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}}}); });
  std::vector<Tags> groups;
  VOVERAD019::Vec place;
  VOVERAD019::Dir direction;
  std::vector<double> radial, axial;
  const auto read = [&] {
    return UnitAccess::GetRadiateOperationInfo(edit.part.Tag(), groups, place, direction, radial, axial);
  };
  EXPECT_FALSE(read());
  RadiateGroup group;
  const int hole = FaceAt(edit.body, {35, 30, 10});
  group.SetEntities({hole});
  edit.part.Call(slot::OperationSetDragRadiateValues, Array<RadiateGroup>{group}, Position{50, 30, 0},
                 Direction{0, 0, 1}, 0);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure));
  edit.part.Call(slot::OperationStart);
  RadiateMotion motion;
  motion.SetRadialDisplacement(10);
  edit.part.Call(slot::OperationStepDragRadiateValues, Array<RadiateMotion>{motion});
  ASSERT_TRUE(read());
  ASSERT_EQ(1u, groups.size());
  EXPECT_EQ(Tags{hole}, groups[0]);
  EXPECT_EQ(50, place.x);
  EXPECT_EQ(std::vector{10.0}, radial);
  EXPECT_EQ(std::vector{0.0}, axial);
}

// Outputs stay for a tag that names no interaction, and are emptied where there is nothing to tell.
TEST(UnitAccess, TellsNothingWithoutAnEdit) {
  const Hosted hosted;
  const int none = hosted.part.Tag() + 1;
  Tags tags{7};
  UnitAccess::Ends ends{{7, {8, 9}}};
  UnitAccess::Values heights{{7, 1.0}};
  VOVERAD019::BcurveDef curve;
  curve.degree = 3;
  EXPECT_EQ(0, UnitAccess::GetFixedPlates(none, tags));
  UnitAccess::GetCylinderScalingInfo(none, ends, heights);
  EXPECT_EQ(Tags{7}, tags);
  EXPECT_FALSE(ends.empty() || heights.empty());
  UnitAccess::EquivalenceClassGetRedundantMembersOfReference(none, 1, 2, tags);
  EXPECT_TRUE(tags.empty()) << "it empties its list first";

  const int part = hosted.part.Tag();
  EXPECT_EQ(0, UnitAccess::GetFixedPlates(part, tags));
  UnitAccess::GetCylinderScalingInfo(part, ends, heights);
  EXPECT_TRUE(tags.empty() && ends.empty() && heights.empty());
  EXPECT_EQ("", UnitAccess::GetDimSysName(part));
  EXPECT_FALSE(UnitAccess::GetProfileBcurveChangeData(part, 7, curve));
  EXPECT_EQ(3, curve.degree);
}
