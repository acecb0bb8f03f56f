#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/slots/Relation.h"

using namespace QOR;

namespace {

class RelationsOfBlock : public testing::Test, protected Hosted {
 protected:
  int ReferTo(int entity) { return part.Call(slot::CreateReference, entity, 0); }

  const int block = MakeBlock();
  const int top = ReferTo(TopFace(block)), bottom = ReferTo(FaceAt(block, {50, 30, 0}));
  const int side = ReferTo(FaceAt(block, {0, 30, 10}));
};

}  // namespace

TEST_F(RelationsOfBlock, SayOfAReferenceWhatTheirTypeAllows) {
  const int parallel = part.Call(slot::CreateRelation, RelationTypeParallel, Array<int>{top, bottom});

  part.Call(slot::RelationSetSubtype, parallel, top, RelationSubtypeAxis, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(RelationSubtypeAxis, part.Call(slot::RelationGetSubtype, parallel, top));
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, bottom, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ReferenceHalfSpaceTypeNegative, part.Call(slot::RelationGetReferenceHalfSpace, parallel, bottom));
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, side, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "of no reference of its own";
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, 0, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ResultTypeNotFound, part.Result());

  EXPECT_EQ(AlignmentTypeCurrent, part.Call(slot::RelationGetAlignment, parallel));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  EXPECT_TRUE(part.Call(slot::RelationGetReferenceSense, parallel, top));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  part.Call(slot::RelationSetValueConstrained, parallel, false);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
}

TEST_F(RelationsOfBlock, AreMadeWholeOrNotAtAll) {
  const auto create = [&] { return part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom}); };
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
