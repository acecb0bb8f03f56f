#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"

using namespace QOR;

TEST(References, AreOnePerEntityAndInstance) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int top = TopFace(block);
  const int instance = part.Call(slot::CreateInstance, block, Double4x4());
  const int reference = part.Call(slot::CreateReference, top, 0);
  ASSERT_NE(0, reference) << part.Result();
  EXPECT_EQ(reference, part.Call(slot::CreateReference, top, 0));
  const int placed = part.Call(slot::CreateReference, top, instance);
  EXPECT_NE(reference, placed);
  EXPECT_EQ(instance, part.Call(slot::ReferenceGetInstance, placed));
  EXPECT_EQ(top, part.Call(slot::ReferenceGetEntity, placed));
  Array<int> all;
  EXPECT_EQ(2, part.Call(slot::GetReferences, &all));
  EXPECT_EQ((Array<int>{reference, placed}), all);
}
