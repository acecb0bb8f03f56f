/*
 * A slot made from the faces of one block is offered faces of a second block at the same position.
 * A face is taken if it lies in the plane of one of the slot's sides, and it is then listed with
 * that side.
 */
#include "sheetmetal/Slotdog.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

TEST(Slotdogs, TakeFurtherFacesInTheirSidesPlanes) {
  const KernelSession session;
  BXUtils kernel;
  const int block = MakeBlock(), other = MakeBlock();
  const Vec3 frontOf = {50, 0, 10}, backOf = {50, 60, 10};
  const int left = FaceAt(block, {0, 30, 10}), right = FaceAt(block, {100, 30, 10}), top = TopFace(block);
  const int front = FaceAt(block, frontOf), back = FaceAt(block, backOf);
  const int nextFront = FaceAt(other, frontOf), nextBack = FaceAt(other, backOf);
  Slotdog slot(3, left, right, front, back, {}, {}, {});

  EXPECT_FALSE(slot.AddConnector(kernel, top, {7})) << "in neither plane";
  EXPECT_TRUE(slot.AddConnector(kernel, nextBack, {7}));
  // Success here does not mean that something was added: face and edge 7 are still listed once
  // below.
  EXPECT_TRUE(slot.AddConnector(kernel, nextBack, {7})) << "known";
  EXPECT_TRUE(slot.AddConnector(kernel, nextFront, {}));
  EXPECT_EQ(std::vector{7}, slot.GetTangentEdges());

  std::vector<int> faces, side0, side1;
  EXPECT_EQ(6, slot.GetAllFaces(faces));
  EXPECT_EQ((std::vector{left, right, front, back, nextBack, nextFront}), faces);
  slot.GetPlaneConnectors(side0, side1);
  EXPECT_EQ((std::vector{front, nextFront}), side0);
  EXPECT_EQ((std::vector{back, nextBack}), side1);
}
