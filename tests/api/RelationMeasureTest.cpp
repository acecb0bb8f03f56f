#include <gtest/gtest.h>

#include <numbers>

#include "Hosted.h"
#include "host/slots/Relation.h"

using namespace QOR;

namespace {

struct HostedRelation : Hosted {
  int ReferTo(int entity, int instance = 0) { return part.Call(slot::CreateReference, entity, instance); }

  int Create(RelationType type, const std::vector<int>& entities) {
    Array<int> references;
    for (const int entity : entities) references.Add(ReferTo(entity));
    return part.Call(slot::CreateRelation, type, references);
  }
  double Value(int relation) { return part.Call(slot::RelationGetValue, relation); }
};

}  // namespace

TEST(HostedRelations, HaveTheValueOfTheModel) {
  HostedRelation hosted;
  const int block = MakePlate({.holes = {{30, 30, 5}, {60, 30, 5}}});
  const int top = TopFace(block), bottom = FaceAt(block, {50, 10, 0}), side = FaceAt(block, {0, 30, 10});
  const struct {
    const char* what;
    RelationType type;
    std::vector<int> entities;
    double value;
  } cases[] = {
      {"height", RelationTypeDistance, {top, bottom}, 20},
      {"corners", RelationTypeDistance, {VertexAt(block, {0, 0, 0}), VertexAt(block, {100, 60, 0})}, 116.619037896906},
      {"radius of a hole", RelationTypeRadius, {FaceAt(block, {35, 30, 10})}, 5},
      {"top and side", RelationTypeAngle, {top, side}, std::numbers::pi / 2},
  };
  for (const auto& c : cases) {
    const int relation = hosted.Create(c.type, c.entities);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << c.what;
    EXPECT_NEAR(c.value, hosted.Value(relation), 1e-9) << c.what;
  }
}
