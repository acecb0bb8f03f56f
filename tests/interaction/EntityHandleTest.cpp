/*
 * Checks that deleting an entity handle removes the handle itself, and that the same call refuses
 * an entity that is no handle.
 */
#include "interaction/EntityHandle.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

TEST(EntityHandles, AreDeletedWithoutTheirEntitiesAndNothingElseIs) {
  const KernelSession session;
  const int block = MakeBlock();
  const int handle = EntityHandle::DoMakeEntityHandle(QOR::kNewestVersion, TopFace(block), 1001, 1, nullptr);
  QOR::ResultType result = QOR::ResultTypeSuccess;
  EntityHandle::DoDeleteEntityHandle(QOR::kNewestVersion, handle, &result);
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  EXPECT_FALSE(BXUtils().EntityIsValid(handle));

  // A block is a valid entity but no handle, so the call must report failure and leave it in the
  // kernel.
  EntityHandle::DoDeleteEntityHandle(QOR::kNewestVersion, block, &result);
  EXPECT_EQ(QOR::ResultTypeFailed, result);
  EXPECT_TRUE(BXUtils().EntityIsValid(block));
}
