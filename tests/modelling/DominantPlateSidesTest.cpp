/*
 * Builds a block whose top and bottom are both the sides of an offset wall and the two layers of
 * one plate, and asks a sheet metal offset of that body which layer leads. A helper repeats the
 * question with a new manager each time, so the answer has to follow the relations of the moment.
 * In between, a fixed relation on the bottom is made and destroyed.
 */
#include <gtest/gtest.h>

#include "configure/algorithm1/ConfigureManager.h"
#include "interaction/Reference.h"
#include "modelling/operations/OffsetFacesOperation.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "support/Interaction.h"
#include "toolkit/kym.h"

using namespace VOVERAD019;

// The first layer, unless something holds the second one alone. The side that stays comes first in the offset.
TEST(DominantPlateSides, FollowWhatHoldsThem) {
  const LiveInteraction interaction;
  const int body = MakeBlock();
  int top = TopFace(body), bottom = FaceAt(body, {50, 30, 0});
  const KYM_offset_relation_s wall{&top, 1, &bottom, 1, 20, KYM::Dominance::None};
  ASSERT_EQ(0, KYM_BODY_make_offset(body, 1, &wall, nullptr));
  int plate = 0;
  ASSERT_EQ(0, KYM_FACE_make_plate(1, &top, 1, &bottom, 5, nullptr, &plate));

  OffsetFacesOperation operation(interaction, {body}, nullptr, OffsetFacesOperation::OffsetType::SheetMetalThickness);
  const auto expectStaying = [&](int side, int face) {
    ConfigureManager manager(interaction, nullptr, interaction->GetOperationsManager(), nullptr);
    operation.CalculateDominantPlateSides(manager);
    EXPECT_EQ(side, operation.TestGetDominantPlateSideMap().at(plate));
    EXPECT_EQ(std::vector<int>{face}, operation.GetSide1Faces());
  };
  expectStaying(1, top);
  QOR::ResultType result{};
  Relation* const fixed =
      Relation::Create(interaction, QOR::RelationTypeFixed, {Reference::Create(interaction, bottom, nullptr)}, result);
  ASSERT_EQ(QOR::ResultTypeSuccess, result);
  expectStaying(2, bottom);
  // Asking twice, and again after a reset, must neither flip the side nor list its face twice.
  expectStaying(2, bottom);
  operation.Reset();
  expectStaying(2, bottom);
  fixed->Destroy();
  expectStaying(1, top);
}
