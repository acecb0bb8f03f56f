#include <gtest/gtest.h>

#include <numbers>

#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "kernel/bx.h"
#include "kernel/geometry/Surface.h"

using namespace QOR;

namespace {

struct HostedRelation : Hosted {
  int ReferTo(int entity, int instance = 0) { return part.Call(slot::CreateReference, entity, instance); }

  int Create(RelationType type, const std::vector<int>& entities) {
    Array<int> references;
    for (const int entity : entities) references.Add(ReferTo(entity));
    return Relate(type, references);
  }
  int Relate(RelationType type, const Array<int>& references) {
    return part.Call(slot::CreateRelation, type, references);
  }
  double Value(int relation) { return part.Call(slot::RelationGetValue, relation); }

  // How many issues the check finds, -1 when the answers don't agree.
  int CountIssues(int relation) {
    CheckResult found;
    const bool isFine = part.Call(slot::CheckItems, Array<int>{relation}, Array{CheckItemTypeRelation}, 0, &found);
    const int count = found.issueDataArray.GetSize();
    return isFine == (count == 0) && isFine == part.Call(slot::ObjectIsSatisfied, relation) ? count : -1;
  }
};

// A solid tube: 8 outside, 5 inside, 20 high.
int MakeTube() {
  using namespace kernel;
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 up{0, 0, 1}, low{0, 0, 0}, high{0, 0, 20};
  const auto ring = [&](const Vec3& at, double radius, bool forward) {
    return NetBuilder::Fins{builder.Ring(at, radius, forward)};
  };
  builder.Face(MakePlane(Frame(low, up)), false, {ring(low, 8, false), ring(low, 5, true)});
  builder.Face(MakePlane(Frame(high, up)), true, {ring(high, 8, true), ring(high, 5, false)});
  builder.Face(MakeCylinder(Frame(low, up), 8), true, {ring(low, 8, true), ring(high, 8, false)});
  builder.Face(MakeCylinder(Frame(low, up), 5), false, {ring(low, 5, false), ring(high, 5, true)});
  return builder.Commit();
}

}  // namespace

TEST(HostedRelations, HaveTheValueOfTheModel) {
  HostedRelation hosted;
  const int block = MakePlate({.holes = {{30, 30, 5}, {60, 30, 5}}});
  const int top = TopFace(block), bottom = FaceAt(block, {50, 10, 0}), side = FaceAt(block, {0, 30, 10});
  const int hole = FaceAt(block, {35, 30, 10}), other = FaceAt(block, {65, 30, 10});
  const struct {
    const char* what;
    RelationType type;
    std::vector<int> entities;
    double value;
  } cases[] = {
      {"height", RelationTypeDistance, {top, bottom}, 20},
      {"corners", RelationTypeDistance, {VertexAt(block, {0, 0, 0}), VertexAt(block, {100, 60, 0})}, 116.619037896906},
      {"radius of a hole", RelationTypeRadius, {hole}, 5},
      {"top and side", RelationTypeAngle, {top, side}, std::numbers::pi / 2},
  };
  for (const auto& c : cases) {
    const int relation = hosted.Create(c.type, c.entities);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << c.what;
    EXPECT_NEAR(c.value, hosted.Value(relation), 1e-9) << c.what;
  }

  const int axes = hosted.Create(RelationTypeDistance, {hole, other});
  for (const int wall : {hole, other}) {
    hosted.part.Call(slot::RelationSetSubtype, axes, hosted.ReferTo(wall), RelationSubtypeAxis, true);
  }
  EXPECT_NEAR(30, hosted.Value(axes), 1e-9);
}

TEST(HostedRelations, MeasureBetweenPlacedParts) {
  HostedRelation hosted;
  const int below = MakeBlock(), above = MakeBlock();
  const int top = TopFace(below), bottom = FaceAt(above, {50, 30, 0});
  EXPECT_EQ(0, hosted.Create(RelationTypeDistance, {top, bottom}));
  EXPECT_EQ(ResultTypeConflict, hosted.part.Result());

  Double4x4 lifted;
  lifted.m[2][3] = 50;
  const int lower = hosted.part.Call(slot::CreateInstance, below, Double4x4());
  const int upper = hosted.part.Call(slot::CreateInstance, above, lifted);
  const int gap = hosted.Relate(RelationTypeDistance, {hosted.ReferTo(top, lower), hosted.ReferTo(bottom, upper)});
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NEAR(30, hosted.Value(gap), 1e-9);
}

TEST(HostedRelations, AreCheckedAgainstTheModel) {
  HostedRelation hosted;
  const int block = MakeFilletBlock(5), tube = MakeTube();
  const int top = TopFace(block), bottom = FaceAt(block, {50, 30, 0}), side = FaceAt(block, {0, 30, 10});
  const int fillet = FaceAt(block, {95 + 5 * std::numbers::sqrt2 / 2, 30, 15 + 5 * std::numbers::sqrt2 / 2});
  const struct {
    const char* what;
    RelationType type;
    std::vector<int> entities;
    int issues;
  } cases[] = {
      {"parallel top and bottom", RelationTypeParallel, {top, bottom}, 0},
      {"perpendicular top and side", RelationTypePerpendicular, {top, side}, 0},
      {"fillet tangent to the top", RelationTypeTangent, {fillet, top}, 0},
      {"concentric walls", RelationTypeConcentric, {FaceAt(tube, {8, 0, 10}), FaceAt(tube, {5, 0, 10})}, 0},
      {"parallel top and side", RelationTypeParallel, {top, side}, 1},
      {"height", RelationTypeDistance, {top, bottom}, 0},
      {"distance of top and side", RelationTypeDistance, {top, side}, 1},
  };
  for (const auto& c : cases) {
    const int relation = hosted.Create(c.type, c.entities);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << c.what;
    EXPECT_EQ(c.issues, hosted.CountIssues(relation)) << c.what;
    if (c.issues > 0) {
      EXPECT_EQ(0, hosted.Value(relation)) << c.what;
    }
  }

  const int height = hosted.Create(RelationTypeDistance, {top, bottom});
  hosted.part.Call(slot::RelationSetValue, height, 25.0);
  EXPECT_EQ(1, hosted.CountIssues(height));
}
