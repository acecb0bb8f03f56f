/*
 * Checks comparators that order entities by their shape instead of their tags. One test sorts the
 * faces of two equal plates and expects partners at equal places; the other takes two equal faces
 * and shows when they tie. Each test opens its own kernel session first, because the tags it
 * compares belong to that session.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Tolerances.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

// The same model, made twice: whatever the tags, its parts come in the same order.
TEST(EntityOrderings, ByShapeAreTheSameForEqualModels) {
  const KernelSession session;
  PlateShape shape;
  shape.holes = {{30, 30, 5}, {70, 30, 5}};
  const QORBody bodies[] = {QORBody::FromTag(MakePlate(shape)), QORBody::FromTag(MakePlate(shape))};
  const RefEntityLessThan byShape(1, false);
  BXUtils kernel;
  KernelTags faces[2];
  KernelTags edges[2];
  for (int i = 0; i < 2; ++i) {
    faces[i] = bodies[i].GetOwnFaces();
    edges[i] = bodies[i].GetOwnEdges();
    // The second body starts from another order.
    if (i == 1) std::ranges::reverse(faces[i]);
    // Stable, so a tie between two different faces would show as a mismatch below: the two lists
    // start in opposite orders.
    std::ranges::stable_sort(faces[i], byShape);
  }
  ASSERT_EQ(faces[0].size(), faces[1].size());
  for (std::size_t i = 0; i < faces[0].size(); ++i) {
    EXPECT_TRUE(kernel.FaceIsCoincident(faces[0][i], faces[1][i], LinearTolerance)) << i;
    EXPECT_EQ(0, byShape.CompareEntities(faces[0][i], faces[1][i])) << i;
  }
  for (const int a : edges[0]) {
    for (const int b : edges[1]) {
      const int order = byShape.CompareEntities(a, b);
      // Swapping the arguments has to swap the sign, or sorting by this comparison would be
      // undefined.
      EXPECT_EQ(order > 0, byShape.CompareEntities(b, a) < 0);
      EXPECT_EQ(order == 0, kernel.EntityGetIdentifier(a) == kernel.EntityGetIdentifier(b));
    }
  }
}

TEST(EntityOrderings, TellEqualShapesApartOnWish) {
  const KernelSession session;
  const int first = TopFace(MakeBlock());
  const int second = TopFace(MakeBlock());
  EXPECT_EQ(0, RefEntityLessThan(1, false).CompareEntities(first, second));
  // With the second argument true the tie is broken, and the face made first comes first.
  EXPECT_LT(RefEntityLessThan(1, true).CompareEntities(first, second), 0);
  EXPECT_EQ(0, RefEntityLessThan(0, false).CompareEntities(first, second)) << "equal identifiers";
  EXPECT_FALSE(EntityLessThanById()(first, second));
  EXPECT_FALSE(EntityLessThanById()(second, first));

  const int dead = BXUtils().PointCreate({});
  const int alsoDead = BXUtils().PointCreate({});
  BXUtils().EntitiesDelete({dead, alsoDead});
  // A dead tag sorts before a live one. Two dead ones tie, even where equal shapes are told apart.
  EXPECT_GT(RefEntityLessThan(1, false).CompareEntities(first, dead), 0);
  EXPECT_LT(RefEntityLessThan(1, false).CompareEntities(dead, first), 0);
  EXPECT_EQ(0, RefEntityLessThan(1, true).CompareEntities(dead, alsoDead));
}
