// What a configure follows from the dragged faces.

#include <cmath>

#include "Configured.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/Relation.h"

using namespace VOVERAD019;
using Tags = Configured::Tags;
using Type = ConfigureFoundDataType;

namespace {

constexpr double kMiddle = 0.70710678118654752;  // of a round edge

int MakeFilleted() { return MakeFilletBlock(5); }
// The fillet of radius 5 replaces the edge at x 100 and z 20, so its axis runs at x 95 and z 15.
// Halfway round, both coordinates grow by 5 * 0.7071 = 3.54, which gives about x 98.54 and z
// 18.54.
int FilletOf(int body) { return FaceAt(body, {95 + 5 * kMiddle, 30, 15 + 5 * kMiddle}); }

int MakeWall() {
  const int body = MakeBlock();
  // The two faces lie at heights 20 and 0, so the offset of 20 states the thickness that the block
  // already has. This is data on the body and not a relation of the interaction.
  const KYMOffsetData wall = {.first = {TopFace(body)}, .second = {FaceAt(body, {50, 30, 0})}, .offset = 20};
  // Not an ASSERT, because those return without a value and so cannot be used in a function that
  // returns the body.
  EXPECT_TRUE(QORBody::FromTag(body).MakeOffsetRelations(QOR::kNewestVersion, {wall}, 1e-6, 1e-6));
  return body;
}

Relation* Relate(Configured& edit, QOR::RelationType type, int first, int second) {
  // Both faces are referred to without an instance, so this helper does not serve bodies that are
  // placed by instances.
  return Relation::CreateBinary(edit.interaction, type, Reference::Create(edit.interaction, first, nullptr),
                                Reference::Create(edit.interaction, second, nullptr));
}

}  // namespace

TEST(ConfigureSteps, LeaveABlendToTheFaceChange) {
  Configured edit(MakeFilleted);
  const int top = TopFace(edit.body);
  const int fillet = FilletOf(edit.body);
  edit.Select({top});
  ASSERT_TRUE(edit.Configure());
  EXPECT_TRUE(edit.manager().GetFoundData().GetRecords().empty());
  EXPECT_FALSE(edit.HasPassed(fillet));
  // The fillet is neither recorded nor passed, but it is not forgotten: the connections keep it as
  // a chain that rests on the top.
  const auto chains = edit.connections.ContainsTagAsBlendUnder(top);
  ASSERT_EQ(1u, chains.size());
  EXPECT_EQ(Tags{fillet}, chains[0]->GetBlendFaces());
}

TEST(ConfigureSteps, TakeTheUndersOfADraggedBlendAlong) {
  Configured edit(MakeFilleted);
  const int top = TopFace(edit.body);
  const int fillet = FilletOf(edit.body);
  // The other way round from the test above: dragging the blend itself makes a record and pulls in
  // both faces on which it rests.
  edit.Select({fillet});
  ASSERT_TRUE(edit.Configure());
  const auto found = edit.Found(Type::Reblend);
  ASSERT_EQ(1u, found.size());
  EXPECT_EQ(fillet, found[0].reblend.blendFace);
  EXPECT_DOUBLE_EQ(5, found[0].reblend.radius);
  // Compared as sets, so the order in which the unders are listed does not matter.
  EXPECT_EQ((std::set{top, FaceAt(edit.body, {100, 30, 10})}),
            std::set(found[0].reblend.unders.begin(), found[0].reblend.unders.end()));
  EXPECT_TRUE(edit.HasPassed(top));
  ASSERT_TRUE(edit.connections.ContainsTagAsBlend(fillet));
  EXPECT_DOUBLE_EQ(5, edit.connections.ContainsTagAsBlend(fillet)->GetRadius());
}

// The solver learns of a wall only when more than the wall itself holds its faces.
TEST(ConfigureSteps, KeepWallsOfEqualThickness) {
  for (const bool isHeld : {false, true}) {
    SCOPED_TRACE(isHeld ? "its other side is held" : "free");
    Configured edit(MakeWall);
    const int top = TopFace(edit.body);
    const int bottom = FaceAt(edit.body, {50, 30, 0});
    // The perpendicular gives the bottom a second tie. The offset is then no longer pure and has
    // to go to the solver, while without it the bottom simply follows the top.
    if (isHeld) Relate(edit, QOR::RelationTypePerpendicular, bottom, FaceAt(edit.body, {100, 30, 10}));
    edit.Select({top});
    ASSERT_TRUE(edit.Configure());
    EXPECT_TRUE(edit.HasPassed(bottom));
    const auto found = edit.Found(Type::Offset);
    ASSERT_EQ(1u, found.size());
    EXPECT_EQ(!isHeld, found[0].isPure);
    EXPECT_EQ(isHeld, found[0].isAddedToSolver);
    // The connection is kept once in both rounds, whether or not the solver hears of the wall.
    EXPECT_EQ(1u, edit.connections.GetOffsetData(top).size());
  }
}

TEST(ConfigureSteps, KeepFacesOnOneSurface) {
  Configured edit([] { return MakePlate({.bosses = {{20, 30, 10, 20, 5}, {80, 30, 10, 20, 5}}}); });
  // Each boss rises 5 above the plate's top at height 20, so both ends lie at height 25 and can be
  // labelled coincident without being moved.
  const int left = FaceAt(edit.body, {20, 30, 25});
  const int right = FaceAt(edit.body, {80, 30, 25});
  // The label is put on the faces themselves. No relation is made, so the right face can be
  // reached only through this label.
  KYMUtils::SetCoincident(QOR::kNewestVersion, {left, right});
  edit.Select({left});
  ASSERT_TRUE(edit.Configure());
  const auto found = edit.Found(Type::CoincidentControl);
  ASSERT_EQ(1u, found.size());
  EXPECT_TRUE(found[0].isPure);
  EXPECT_TRUE(edit.HasPassed(right));
  EXPECT_TRUE(edit.connections.ContainsCoincidentControlFace(right));
}

TEST(ConfigureSteps, LeaveALabelledChamferToTheFaceChange) {
  Configured edit([] { return MakeChamferBlock(5); });
  const int top = TopFace(edit.body);
  ChamferDataUnit chamfer;
  // A chamfer of 5 runs from x 95 at height 20 to x 100 at height 15, and its middle is x 97.5 at
  // height 17.5.
  chamfer.chamferEntity = FaceAt(edit.body, {97.5, 30, 17.5});
  chamfer.unders = {{top}, {FaceAt(edit.body, {100, 30, 5})}};
  chamfer.params = {5, 5};
  KYMChamferStruct label(chamfer.GetKYMChamferData());
  KYMUtils::SetChamfer(QOR::kNewestVersion, chamfer.chamferEntity, label.GetRecord());
  edit.Select({top});
  ASSERT_TRUE(edit.Configure());
  EXPECT_FALSE(edit.HasPassed(chamfer.chamferEntity));
  // Like the fillet under a dragged top, the chamfer is not passed, but its connection stays on
  // record.
  EXPECT_TRUE(edit.connections.GetDependentChamferConnectionOfChamferEntity(chamfer.chamferEntity));
}

// A face that moves keeps the vertex that stays, and may tip about it.
TEST(ConfigureSteps, LetAFaceTipAboutAFixedVertex) {
  Configured edit([] { return MakeBlock(); });
  const int top = TopFace(edit.body);
  // This corner belongs to the top, so the dragged face touches something that must not move.
  const int corner = VertexAt(edit.body, {100, 60, 20});
  ASSERT_TRUE(Relation::CreateUnary(edit.interaction, QOR::RelationTypeFixed,
                                    Reference::Create(edit.interaction, corner, nullptr)));
  edit.Select({top});
  ASSERT_TRUE(edit.Configure());
  const auto found = edit.Found(Type::TippingPoint);
  ASSERT_EQ(1u, found.size());
  EXPECT_EQ(corner, found[0].tippingPoint->fixedEntity);
  EXPECT_EQ(top, found[0].tippingPoint->supportingFace);
}

TEST(ConfigureSteps, FollowAVirtualVertexToItsFaces) {
  Configured edit(MakeFilleted);
  const int top = TopFace(edit.body);
  // Taken at height 5, well below the fillet, which begins at height 15 on the side at x 100.
  const Tags sides = {FaceAt(edit.body, {100, 30, 5}), FaceAt(edit.body, {50, 0, 5})};
  std::vector<Reference*> references;
  for (const int face : {top, sides[0], sides[1]})
    references.push_back(Reference::Create(edit.interaction, face, nullptr));
  QOR::ResultType result{};
  // Here the top and the two sides would meet if the fillet had not removed the corner. The vertex
  // exists only through its three references.
  const VirtualVertex* const vertex = VirtualVertex::Create(edit.interaction, references, {100, 0, 20}, result);
  ASSERT_TRUE(vertex);
  edit.Select({top});
  ASSERT_TRUE(edit.Configure());
  const auto found = edit.Found(Type::VirtualVertex);
  ASSERT_EQ(1u, found.size());
  EXPECT_EQ(vertex, found[0].object);
  // Only the top is selected and no relation is made, so the sides are reached through the vertex
  // alone.
  EXPECT_TRUE(edit.HasPassed(sides[0]) && edit.HasPassed(sides[1]));
}

// Its faces move as one, and what it stands on may stay.
TEST(ConfigureSteps, TakeARigidFeatureAlong) {
  Configured edit([] { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); });
  // The boss spans x 40 to 60 and y 20 to 40 and ends at height 30. The first point meets its end,
  // the other four its walls at half height.
  Tags faces;
  for (const Vec3& point : {Vec3{50, 30, 30}, {40, 30, 25}, {60, 30, 25}, {50, 20, 25}, {50, 40, 25}})
    faces.push_back(FaceAt(edit.body, point));
  const int base = FaceAt(edit.body, {10, 10, 20});
  // The labels go with the faces by position, so there must be five of each, and likewise one
  // label for the one under.
  const int feature = KYMUtils::MakeFeature(*edit.interaction->GetFeatureMultipleBodyParameters(edit.body),
                                            {.topols = faces,
                                             .labels = {1, 2, 3, 4, 5},
                                             .canonicalTopols = 5,
                                             .unders = {base},
                                             .underLabels = {1},
                                             .canonicalUnders = 1,
                                             .type = KYM::FeatureType::Rigid,
                                             .identifier = 7});
  ASSERT_NE(0, feature);
  edit.MakeManager();
  ConfigureManager& manager = edit.manager();
  // Both rounds use the same manager. Starting from the end reaches all five faces, the start
  // included. Starting from a wall then reaches none, since the feature has already been taken.
  for (const int start : {faces[0], faces[1]}) {
    // Fresh lists in each round, so that the size counts what this call alone has reached.
    ConfigureManager::Pairs next, reached;
    EXPECT_EQ(QOR::ResultTypeSuccess, manager.TestAddProceduralFeatureData(0, {start}, next, reached, true, nullptr));
    EXPECT_EQ(start == faces[0] ? faces.size() : 0, reached.size()) << "each feature is taken once";
  }
  EXPECT_EQ(1u, edit.Found(Type::ProceduralFeature).size());
  // What the boss stands on is not among the reached faces but is noted as something that may be
  // held fast.
  EXPECT_EQ(std::set{base}, manager.GetPotentialFixedEntities());
}

TEST(ConfigureSteps, FollowRelationsOnce) {
  Configured edit([] { return MakeBlock(); });
  const int top = TopFace(edit.body);
  const int bottom = FaceAt(edit.body, {50, 30, 0});
  const int side = FaceAt(edit.body, {100, 30, 10});
  Relation* const parallel = Relate(edit, QOR::RelationTypeParallel, top, bottom);
  // The side is tied to the bottom and not to the top, so it is passed only if the walk goes on
  // from a face that was itself reached through a relation.
  Relate(edit, QOR::RelationTypePerpendicular, bottom, side);
  edit.Select({top});
  ASSERT_TRUE(edit.Configure());
  const auto found = edit.Found(Type::Relation);
  // Each relation could be met from either of its ends, but it is recorded once. The parallel
  // comes first because it touches the dragged face.
  ASSERT_EQ(2u, found.size());
  EXPECT_EQ(parallel, found[0].object);
  EXPECT_TRUE(found[0].isAddedToSolver);
  EXPECT_TRUE(edit.HasPassed(side));
  // Nothing ties the opposite side, so it shows that being a neighbour on the same body is not
  // enough.
  EXPECT_FALSE(edit.HasPassed(FaceAt(edit.body, {0, 30, 10})));
}

TEST(ConfigureSteps, StopAtWhatIsFixed) {
  Configured edit([] { return MakeBlock(); });
  const int top = TopFace(edit.body);
  const int bottom = FaceAt(edit.body, {50, 30, 0});
  const int side = FaceAt(edit.body, {100, 30, 10});
  Relate(edit, QOR::RelationTypeParallel, top, bottom);
  Relate(edit, QOR::RelationTypePerpendicular, bottom, side);
  // Fixing the bottom ends the walk there. The perpendicular beyond it is not even recorded, and
  // so two relations are found out of three.
  ASSERT_TRUE(Relation::CreateUnary(edit.interaction, QOR::RelationTypeFixed,
                                    Reference::Create(edit.interaction, bottom, nullptr)));
  edit.Select({top});
  // The second run has to give the same answer, so the records must not pile up and the fixed face
  // must be recognised anew.
  for (const char* const which : {"first", "second"}) {
    SCOPED_TRACE(which);
    ASSERT_TRUE(edit.Configure());
    EXPECT_EQ(2u, edit.Found(Type::Relation).size()) << "the parallel and the fixed one";
    EXPECT_TRUE(edit.manager().IsRefDefPairFixed({bottom}));
    EXPECT_FALSE(edit.HasPassed(side));
  }
}

TEST(ConfigureSteps, EndWhereTheHostStopsThem) {
  // The fillet next to the selected top gives the configure a dependent blend to work on, which
  // one of the positions below is about.
  Configured edit(MakeFilleted);
  edit.Select({TopFace(edit.body)});
  for (const int position :
       {QOR::CodePositionPropagationPair, QOR::CodePositionDependentBlends, QOR::CodePositionClassExpansion}) {
    SCOPED_TRACE(position);
    QOR::StaticData::AbortAt(position);
    EXPECT_FALSE(edit.Configure());
    EXPECT_EQ(QOR::ResultTypeAborted, edit.manager().GetConfigureResult());
    // The position is reset and the raised abort is cleared as well, so that the following
    // configure can run to its end. Both are static calls that do not belong to this edit, so
    // leaving them out could reach into later tests.
    QOR::StaticData::AbortAt(0);
    QOR::StaticData::ClearAbort();
    EXPECT_TRUE(edit.Configure());
  }
}

TEST(ConfigureSteps, RefuseOffsetRelations) {
  Configured edit([] { return MakeBlock(); });
  const int top = TopFace(edit.body);
  // An offset as a relation between the faces is refused, unlike the offset data on the body that
  // MakeWall uses.
  ASSERT_TRUE(Relate(edit, QOR::RelationTypeOffset, top, FaceAt(edit.body, {50, 30, 0})));
  edit.Select({top});
  EXPECT_FALSE(edit.Configure());
  EXPECT_EQ(QOR::ResultTypeNotAllowed, edit.manager().GetConfigureResult());
}

// Whatever placement of the part is dragged, what holds its face in another one is followed.
TEST(ConfigureSteps, FollowThroughInstances) {
  Configured edit([] { return MakeBlock(); });
  const int top = TopFace(edit.body);
  const int other = MakeBlock(10, 10, 10);
  // Each call makes a new instance, so the two calls for the same body give two placements that
  // share their face tags.
  const auto place = [&](int body) { return Instance::Create(edit.interaction, QORBody::FromTag(body), nullptr); };
  Instance* const first = place(edit.body);
  Instance* const second = place(edit.body);
  // The relation holds the top in the second placement while the first one is dragged. The other
  // block is reached only if the walk goes from one placement of the part to the next.
  ASSERT_TRUE(Relation::CreateBinary(edit.interaction, QOR::RelationTypeParallel,
                                     Reference::Create(edit.interaction, top, second),
                                     Reference::Create(edit.interaction, TopFace(other), place(other))));
  edit.Select({top}, first);
  ASSERT_TRUE(edit.Configure());
  EXPECT_EQ(1u, edit.Found(Type::Relation).size());
  EXPECT_TRUE(edit.HasPassed(TopFace(other)));
}
