#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Relation.h"

using namespace QOR;

namespace {

class HostedRelationsHold : public testing::Test, protected Hosted {
 protected:
  int ReferTo(int entity) { return part.Call(slot::CreateReference, entity, 0); }
  int Create(RelationType type, int first, int second) {
    return part.Call(slot::CreateRelation, type, Array<int>{ReferTo(first), ReferTo(second)});
  }
  // Whether both ways to ask say so, and the check tells of one issue when it does not hold.
  bool Holds(int relation) {
    CheckResult issues;
    const bool isFine =
        part.Call(slot::CheckItems, Array<int>{relation}, Array<CheckItemType>{CheckItemTypeRelation}, 0, &issues);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(isFine ? 0 : 1, issues.issueDataArray.GetSize());
    EXPECT_EQ(isFine, part.Call(slot::ObjectIsSatisfied, relation));
    return isFine;
  }

  const int filleted = MakeFilletBlock(5);
  const int top = TopFace(filleted), bottom = FaceAt(filleted, {50, 30, 0}), side = FaceAt(filleted, {0, 30, 10});
  const int fillet = FaceAt(filleted, {100 - 5 + 5 * 0.8, 30, 20 - 5 + 5 * 0.6});
};

}  // namespace

TEST_F(HostedRelationsHold, WhereTheModelFulfilsThem) {
  const struct {
    const char* what;
    RelationType type;
    int first, second;
    bool holds;
  } cases[] = {
      {"top and bottom", RelationTypeParallel, top, bottom, true},
      {"top and side", RelationTypePerpendicular, top, side, true},
      {"fillet and top", RelationTypeTangent, fillet, top, true},
      {"top along the side", RelationTypeParallel, top, side, false},
      {"a distance of top and side", RelationTypeDistance, top, side, false},
  };
  for (const auto& c : cases) {
    const int relation = Create(c.type, c.first, c.second);
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << c.what;
    EXPECT_EQ(c.holds, Holds(relation)) << c.what;
    EXPECT_EQ(0, part.Call(slot::RelationGetValue, relation)) << c.what;
  }
  const int height = Create(RelationTypeDistance, top, bottom);
  EXPECT_TRUE(Holds(height));
  part.Call(slot::RelationSetValue, height, 25.0);
  EXPECT_FALSE(Holds(height));
}

TEST_F(HostedRelationsHold, SayOfAReferenceWhatTheirTypeAllows) {
  const int ends[] = {ReferTo(top), ReferTo(bottom)}, stranger = ReferTo(side);
  const int parallel = part.Call(slot::CreateRelation, RelationTypeParallel, Array<int>{ends[0], ends[1]});

  part.Call(slot::RelationSetSubtype, parallel, ends[0], RelationSubtypeAxis, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(RelationSubtypeAxis, part.Call(slot::RelationGetSubtype, parallel, ends[0]));
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, ends[1], ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ReferenceHalfSpaceTypeNegative, part.Call(slot::RelationGetReferenceHalfSpace, parallel, ends[1]));
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, stranger, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "of no reference of its own";
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, 0, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ResultTypeNotFound, part.Result());

  EXPECT_EQ(AlignmentTypeCurrent, part.Call(slot::RelationGetAlignment, parallel));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  EXPECT_TRUE(part.Call(slot::RelationGetReferenceSense, parallel, ends[0]));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  part.Call(slot::RelationSetValueConstrained, parallel, false);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
}

TEST_F(HostedRelationsHold, AreMadeWholeOrNotAtAll) {
  const Array<int> references = {ReferTo(top), ReferTo(bottom)};
  const auto create = [&] { return part.Call(slot::CreateRelation, RelationTypeDistance, references); };
  const int before = CallsSoFar();
  create();
  const int calls = CallsSoFar() - before;
  const int arrays = LiveArrays();
  int count = 1;
  for (int nth = 1; nth <= calls; ++nth) {
    SCOPED_TRACE("failure of call " + std::to_string(nth));
    {
      const FailingCall failure(nullptr, nth, 999);
      count += create() != 0;
    }
    EXPECT_EQ(count, part.Call(slot::GetRelationCount));
    EXPECT_EQ(arrays, LiveArrays());
  }
  EXPECT_NEAR(20, part.Call(slot::RelationGetValue, create()), 1e-9);
}
