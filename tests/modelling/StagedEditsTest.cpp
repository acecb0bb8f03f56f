// Staged edits of several faces at once, and what cannot be staged, seen by a host.

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

#include "adaptors/kernel/QORBody.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "diagnostics/UnitAccess.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/StaticData.h"
#include "host/slots/Chamfer.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Drag.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"
#include "host/slots/Taper.h"
#include "kernel/geometry/Surface.h"
#include "modelling/OpenShell.h"

using namespace QOR;
using VOVERAD019::UnitAccess;

namespace {

// Configuring has to succeed before the start is called. When it fails, the start is left out, so
// part.Result() still holds the reason and callers can print it after a false. A start that fails
// shows in the same place, which is why the result is read here instead of a return value.
bool Start(InteractionHandle& part) {
  if (!part.Call(slot::OperationConfigure)) return false;
  part.Call(slot::OperationStart);
  return part.Result() == ResultTypeSuccess;
}

}  // namespace

// Each step gives the scale against the size at the start, not against the last step. The block of
// 100 by 60 by 20 goes from 120000 to 405000 at 1.5, to 0.12 at 0.01 and to 960000 at 2. If the
// steps multiplied, the last would end at 0.03 times the size. The tiny scale in the middle also
// shows that a body can come back from almost nothing.
TEST(StagedEdits, ScaleAllFaces) {
  HostedEdit edit;
  Array<int> faces;
  // One point in the middle of each of the six sides, so that FaceAt finds every face of the block
  // once.
  for (const Vec3& place : {Vec3{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}, {50, 30, 0}, {50, 30, 20}}) {
    faces.Add(FaceAt(edit.body, place));
  }
  const double centre[] = {0, 0, 0};
  edit.part.Call(slot::OperationSetDragScaleValue, faces, centre, 0);
  ASSERT_TRUE(Start(edit.part));
  for (const double scale : {1.5, 0.01, 2.0}) {
    edit.part.Call(slot::OperationStepDragScaleValue, scale);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(120000 * scale * scale * scale, Volume(edit.body), 1e-6);
  }
}

// So far out that the numbers no longer tell places apart, or that their squares overflow.
TEST(StagedEdits, RefuseSizesOutOfReach) {
  using Step = UpdateStatus (*)(HostedEdit&, int hole, double size);
  // Each case makes its edit in its own way, two of them directly and one staged, and hands back
  // the status of the last call. The lambdas capture nothing, which is what lets them turn into
  // the plain function pointer Step.
  const std::pair<const char*, Step> cases[] = {
      {"offset",
       [](HostedEdit& edit, int hole, double size) {
         // A positive offset goes out of the material, which for the wall of a hole is towards its
         // axis. The minus sign therefore widens the hole.
         return edit.part.Call(slot::OffsetFaces, Array<int>{hole}, Array<double>{-size}, 0);
       }},
      {"radius",
       [](HostedEdit& edit, int hole, double size) {
         const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{edit.Select(hole)});
         edit.part.Call(slot::RelationSetValue, radius, size);
         return edit.part.Call(slot::Update);
       }},
      {"scale", [](HostedEdit& edit, int hole, double size) {
         const double centre[] = {0, 0, 0};
         edit.part.Call(slot::OperationSetDragScaleValue, Array<int>{hole}, centre, 0);
         // EXPECT and not ASSERT, because a fatal assertion returns without a value and so does
         // not compile in a function that returns a status.
         EXPECT_TRUE(Start(edit.part));
         edit.part.Call(slot::OperationStepDragScaleValue, size);
         return edit.part.Call(slot::OperationUpdate);
       }}};
  for (const auto& [what, step] : cases) {
    // Near 1e9 neighbouring doubles are about 1.2e-7 apart. The square of 1e155 would be 1e310,
    // beyond the largest double of about 1.8e308.
    for (const double size : {1e9, 1e155}) {
      // A new plate for each size, so that what one refusal leaves behind cannot hide or cause the
      // next.
      HostedEdit edit([] { return MakePlate({.holes = {{40, 30, 5}}}); });
      const std::string before = Dump(edit.body);
      // Any status will do except the one that tells of a change. What counts is the dump
      // afterwards, which must equal the one from before the edit.
      EXPECT_NE(UpdateStatusModelChanged, step(edit, FaceAt(edit.body, {45, 30, 10}), size)) << what << size;
      EXPECT_EQ(before, Dump(edit.body)) << what << size;
    }
  }
}

// The walls become thicker, and the next edit knows.
TEST(StagedEdits, ScaleShells) {
  // Scaling has to reach the inner faces of the hollow as well as the outer ones. The second edit
  // then shows which wall thickness is known after that.
  HostedEdit edit([] {
    const int block = MakeBlock();
    EXPECT_TRUE(HollowFromBelow(block));
    return block;
  });
  const double before = Volume(edit.body), centre[] = {0, 0, 0};
  Array<int> faces;
  // Taken from the body itself and not by places, so that the faces of the hollow are staged too.
  // Without them the volume would not grow by exactly 2 * 2 * 2 = 8.
  for (const int face : VOVERAD019::QORBody::FromTag(edit.body).GetFaces({})) faces.Add(face);
  edit.part.Call(slot::OperationSetDragScaleValue, faces, centre, 0);
  ASSERT_TRUE(Start(edit.part));
  edit.part.Call(slot::OperationStepDragScaleValue, 2.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NEAR(8 * before, Volume(edit.body), 1e-6);
  // The operation has to be over before the direct edit below: while one is started, a direct edit
  // comes back unsolved, as GoOnAfterWhatMustWait shows for OffsetFaces.
  edit.part.Call(slot::OperationEnd);
  edit.part.Call(slot::OperationClear);
  // At twice the size the block reaches to x = 200, and its side there measures 120 by 40. This is
  // the middle of it.
  const Array<int> side = {FaceAt(edit.body, {200, 60, 20})};
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::EditThickness, side, 5.0, false));
  // The wall is 4 thick after scaling, so a thickness of 5 adds a layer of 1 over the outer side,
  // 120 * 40 = 4800. Had the edit gone by the wall of 2 from before, it would have added three
  // such layers.
  EXPECT_NEAR(8 * before + 120 * 40, Volume(edit.body), 1e-6);
}

// Whenever the kernel fails to tell what an entity is, before or after the start; first it does not fail.
TEST(StagedEdits, MoveAllFacesOrNone) {
  // Even rounds let the call fail before the start, odd ones after it, for the same nth: rounds 0
  // and 1 have no failure, 2 and 3 fail at the first call, and 60 and 61 at the 30th. The loop
  // ends at the first round that breaks an expectation, which keeps the output short.
  for (int i = 0; i < 62 && !HasFailure(); ++i) {
    const int nth = i / 2;
    const bool isLate = i % 2;
    SCOPED_TRACE((isLate ? "late " : "early ") + std::to_string(nth));
    HostedEdit edit([] { return MakePlate({.bosses = {{20, 30, 10, 10, 5}, {50, 30, 10, 10, 5}}}); });
    for (const double x : {20.0, 50.0}) edit.Select(FaceAt(edit.body, {x, 30, 25}));
    const std::string before = Dump(edit.body);
    // A late round starts here, while the kernel still answers properly. An early one starts
    // below, with the failure already set.
    ASSERT_TRUE(!isLate || StartLinearDrag(edit.part, {0, 0, 1}));
    // Stays like this when an early start is refused and no step is made, which leads to the check
    // that the body is as before.
    UpdateStatus status = UpdateStatusFailed;
    {
      // Lives only in this block, because the checks after it ask the kernel too and must get true
      // answers. With INT_MAX the count is never reached, so round zero runs without a failure.
      const FailingCall failure("BX_ENTITY_ask_class", nth ? nth : INT_MAX, 999);
      if (isLate || StartLinearDrag(edit.part, {0, 0, 1})) status = StepLinearDrag(edit.part, {0, 0, 3});
    }
    if (!nth || status == UpdateStatusModelChanged) {
      // Two bosses of 10 by 10 rise from 5 to 8, so they add 2 * 800 to the 120000 of the plate.
      // If just one had moved it would be 121300, the half-done edit that this test rules out.
      EXPECT_NEAR(121600, Volume(edit.body), 1e-5);
    } else {
      EXPECT_EQ(before, Dump(edit.body));
    }
  }
}

// Unless they are to keep their distance.
TEST(StagedEdits, MoveHoleAndBossesAwayFromAnAxis) {
  // The axis stands at (50, 30). A radial step of 10 takes the hole from x = 30 to 20, the round
  // boss from x = 70 to 80 and the square one from y = 15 to 5. Each group moves as a whole and
  // keeps its shape, hence the same volume.
  HostedEdit edit([] {
    return MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 30, 5, 10}}, .bosses = {{50, 15, 8, 8, 10}}});
  });
  const double volume = Volume(edit.body);
  // Points on the walls, at the axis plus the radius of 5. The tags are kept to show later that
  // the same faces have moved and were not made anew.
  const int hole = FaceAt(edit.body, {35, 30, 10}), boss = FaceAt(edit.body, {75, 30, 25});
  RadiateGroup holes, bosses, sides;
  holes.SetEntities({hole});
  sides.SetEntities({FaceAt(edit.body, {50, 11, 25}), FaceAt(edit.body, {50, 19, 25}), FaceAt(edit.body, {46, 15, 25}),
                     FaceAt(edit.body, {54, 15, 25}), FaceAt(edit.body, {50, 15, 30})});
  bosses.SetEntities({boss, FaceAt(edit.body, {70, 30, 30})});
  const Position centre = {50, 30, 0};
  const Direction up = {0, 0, 1};
  edit.part.Call(slot::OperationSetDragRadiateValues, Array<RadiateGroup>{holes, bosses, sides}, centre, up, 0);
  ASSERT_TRUE(Start(edit.part));
  RadiateMotion motion;
  motion.SetRadialDisplacement(10);
  // One motion for each group, in the order in which the groups were staged.
  edit.part.Call(slot::OperationStepDragRadiateValues, Array<RadiateMotion>{motion, motion, motion});
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NEAR(volume, Volume(edit.body), 1e-6);
  EXPECT_EQ(hole, FaceAt(edit.body, {25, 30, 10}));  // about x = 20
  EXPECT_EQ(boss, FaceAt(edit.body, {85, 30, 25}));  // about x = 80
  // The square boss now reaches from y = 1 to 9, so y = 5 is the middle of its walls at x = 46 and
  // x = 54.
  for (const double x : {46, 54}) EXPECT_NE(0, FaceAt(edit.body, {x, 5, 25}));

  // Puts the hole and the bosses back, so that the relation below is made at the distance of the
  // start, 40 between the two axes.
  edit.part.Call(slot::OperationAbort);
  const Array<int> ends{edit.part.Call(slot::CreateReference, hole, 0), edit.part.Call(slot::CreateReference, boss, 0)};
  ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends));
  // The step would stretch that distance from 40 to 60. It may be refused at the start or at the
  // update. Both are accepted, as long as no change is told and the hole is where it was.
  if (Start(edit.part)) {
    edit.part.Call(slot::OperationStepDragRadiateValues, Array<RadiateMotion>{motion, motion, motion});
    EXPECT_NE(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  }
  EXPECT_EQ(hole, FaceAt(edit.body, {35, 30, 10}));
}

// A post with a round head, about its own axis. Away from it, both grow.
TEST(StagedEdits, MoveAPostWithItsHead) {
  // The wall has radius 5 and height 20, and the foot at z = 0 is not among the staged faces, so
  // it stays there. That is why lifting the head alone and lifting head and wall together both end
  // with a wall 25 high. Faces about the axis itself cannot move away from it, so a radial step
  // changes their radius instead: 5 becomes 6 or 4.
  const struct {
    const char* what;
    std::vector<Vec3> faces;
    double away, along;
    double radius, height;  // of the wall, afterwards
  } cases[] = {
      {"head up", {{0, 0, 25}}, 0, 5, 5, 25},
      {"all up", {{5, 0, 10}, {0, 0, 25}}, 0, 5, 5, 25},
      {"all away", {{5, 0, 10}, {0, 0, 25}}, 1, 0, 6, 20},
      {"all both ways", {{5, 0, 10}, {0, 0, 25}}, 1, 5, 6, 25},
      {"all inwards", {{5, 0, 10}, {0, 0, 25}}, -1, 0, 4, 20},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    using kernel::Frame;
    // The post is put together from a disc, a cylinder and a half sphere. Two neighbours meet at
    // each ring, and each ring is given twice, once with false and once without, so that the faces
    // close up into a solid.
    NetBuilder builder(BX::BodyType::Solid);
    const Vec3 top{0, 0, 20};
    builder.Face(kernel::MakePlane({{}, {0, 0, -1}}), true, {{builder.Ring({}, 5, false)}});
    builder.Face(kernel::MakeCylinder(Frame(), 5), true, {{builder.Ring({}, 5)}, {builder.Ring(top, 5, false)}});
    builder.Face(kernel::MakeSphere(Frame().MovedTo(top), 5), true, {{builder.Ring(top, 5)}});
    const int body = builder.Commit();
    // Looked up before the drag, because afterwards the head may no longer pass through this
    // point: lifted by 5, its top is at z = 30.
    const int head = FaceAt(body, {0, 0, 25});
    Array<int> faces;
    for (const Vec3& place : c.faces) faces.Add(FaceAt(body, place));
    RadiateGroup group;
    group.SetEntities(faces);
    hosted.part.Call(slot::OperationSetDragRadiateValues, Array<RadiateGroup>{group}, Position(), Direction{0, 0, 1},
                     0);
    ASSERT_TRUE(Start(hosted.part));
    // Half of the way and then all of it, both measured from the start. For "head up" the steps
    // are 2.5 and 5 and the wall ends at 25; if they added up it would end at 27.5.
    for (const double share : {0.5, 1.0}) {
      RadiateMotion motion;
      motion.SetRadialDisplacement(share * c.away);
      motion.SetAxialDisplacement(share * c.along);
      hosted.part.Call(slot::OperationStepDragRadiateValues, Array<RadiateMotion>{motion});
      EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OperationUpdate)) << hosted.part.Result();
    }
    // A cylinder and half a sphere of the same radius: pi r² h + 2/3 pi r³. For "head up" that is
    // pi * 25 * (25 + 10/3), about 2225.3.
    EXPECT_NEAR(M_PI * c.radius * c.radius * (c.height + c.radius * 2 / 3), Volume(body), 1e-6);

    std::vector<int> changed, changeOfFace, tokens;
    // The lists belong together: changeOfFace has an entry for each face in changed, and that
    // entry is an index into tokens. The kind of change of the head is therefore reached in two
    // steps.
    UnitAccess::GetFaceChangeParameters(hosted.part.Tag(), changed, changeOfFace, tokens);
    const auto place = std::ranges::find(changed, head);
    ASSERT_NE(changed.end(), place);
    // The head is told as radiated in every case, also where it grows or shrinks and does not
    // merely move.
    EXPECT_EQ(KYM::Change::Radiate, tokens.at(changeOfFace.at(place - changed.begin())));
  }
}

// A quarter turn about the middle of the boss, and a move along x.
TEST(StagedEdits, TurnAndMoveABoss) {
  // The walls and the top of the boss are selected, but not the plate, so the boss slides over the
  // plate and the volume stays at 120000 + 20 * 10 * 10.
  HostedEdit edit([] { return MakePlate({.bosses = {{30, 30, 20, 10, 10}}}); });
  const int end = FaceAt(edit.body, {40, 30, 25}), side = FaceAt(edit.body, {30, 35, 25});
  for (const int face :
       {end, side, FaceAt(edit.body, {20, 30, 25}), FaceAt(edit.body, {30, 25, 25}), FaceAt(edit.body, {30, 30, 30})}) {
    edit.Select(face);
  }
  edit.part.Call(slot::OperationSetDragByTransform);
  ASSERT_TRUE(Start(edit.part));
  // The last column holds the move: x becomes 100 - y, and y becomes x. The middle (30, 30) goes
  // to (70, 30), the end wall at (40, 30) to (70, 40) and the side wall at (30, 35) to (65, 30),
  // which are the places checked below.
  const double matrix[4][4] = {{0, -1, 0, 100}, {1, 0, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  edit.part.Call(slot::OperationStepDragByTransform, matrix);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  edit.part.Call(slot::OperationEnd);
  EXPECT_NEAR(122000, Volume(edit.body), 1e-6);
  EXPECT_EQ(end, FaceAt(edit.body, {70, 40, 25}));
  EXPECT_EQ(side, FaceAt(edit.body, {65, 30, 25}));
}

// However they are measured in the model. An offset of one face is where the other one gets its edge.
TEST(StagedEdits, GiveAChamferOtherSizes) {
  // All three describe the same chamfer, 4 wide on the top and 10 deep on the side. The last one
  // gives the width and the angle whose tangent is 10 / 4.
  const std::pair<ChamferType, Array<double>> cases[] = {{ChamferTypeFaceOffset, {10, 4}},
                                                         {ChamferTypeEdgeOffset, {4, 10}},
                                                         {ChamferTypeEdgeAngle, {4, std::atan2(10, 4)}}};
  for (const auto& [type, sizes] : cases) {
    HostedEdit edit([] { return MakeChamferBlock(5); });
    ChamferData chamfer;
    chamfer.chamferFace = FaceAt(edit.body, {97.5, 30, 17.5});
    chamfer.unders = {{edit.top}, {FaceAt(edit.body, {100, 30, 5})}};
    chamfer.params = {5, 5};
    chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
    chamfer.chamferType = ChamferTypeEdgeOffset;
    // The chamfer is first made known with the sizes it has, 5 and 5. The same data is then used
    // again with another type and other sizes, so the edit also has to cope with a type that
    // differs from the one in the model.
    edit.part.Call(slot::MakeChamfer, chamfer);
    chamfer.chamferType = type;
    chamfer.params = sizes;
    edit.part.Call(slot::OperationSetEditChamfers, Array<Array<ChamferData>>{{chamfer}}, 0);
    ASSERT_TRUE(Start(edit.part));
    // No step before the update: the new sizes were handed over when the edit was staged.
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    // The new edges are at x = 96 on the top and at z = 10 on the side, so the middle of the
    // chamfer is (98, 15). With the two sizes swapped it would be (95, 18), and no face would be
    // found here.
    EXPECT_NO_THROW(FaceAt(edit.body, {98, 30, 15})) << type;
  }
}

// It is found to share the axis of its hole, and still does when it is wider.
TEST(StagedEdits, WidenTheChamferOfAHole) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5, 2}}}); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    // Asks for shared axes between every pair of geometry types, in both orders, so that the
    // chamfer and the wall of the hole are covered whichever of them comes first.
    for (int one = 0; one < FindGeometryTypeMax; ++one) {
      for (int other = 0; other < FindGeometryTypeMax; ++other) {
        edit.part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, FindGeometryType(one),
                       FindGeometryType(other), 1);
      }
    }
    Array<Array<ChamferData>> chains;
    const int options = edit.part.Call(slot::CreateFindGeometricChamfersOptions);
    // The chamfer is not described by hand: the search fills chains with its data, and the edit
    // gets the same data back with nothing but the sizes replaced.
    ASSERT_EQ(1, edit.part.Call(slot::FindGeometricChamfers, options, Array<int>{edit.body}, chains));
    for (double& size : chains[0][0].params) size = 3;
    edit.part.Call(slot::OperationSetEditChamfers, chains, 0);
    ASSERT_TRUE(Start(edit.part)) << edit.part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    // Compared with a plate that is built with a chamfer of 3 from the beginning, so the hole
    // itself must have kept its radius of 5.
    EXPECT_NEAR(Volume(MakePlate({.holes = {{30, 30, 5, 3}}})), Volume(edit.body), 1e-6);
  }
}

// Two equal conics, 20 apart, with a line between them. They form a pattern in one profile, so a
// new rho for the first has to reach the second as well, although just the first is staged.
TEST(StagedEdits, GiveConicsAnotherFullness) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);  // which knows conics
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const Array<int> curves = {part.Call(slot::CreateConic, ConicData{{0, 0, 0}, {10, 0, 0}, {5, 9, 0}, 0.5}),
                             part.Call(slot::CreateLine, LineData{{10, 0, 0}, {0, -1, 0}}),
                             part.Call(slot::CreateConic, ConicData{{20, 0, 0}, {30, 0, 0}, {25, 9, 0}, 0.5})};
  Array<int> wires, edges;
  part.Call(slot::CreateWireBodies, curves, Array<DoubleDoublePair>{{0, 1}, {0, 4}, {0, 1}}, 0, wires, edges);
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, wires, origin, up, along));
  const auto refer = [&part](int entity) { return part.Call(slot::CreateReference, entity, 0); };
  const int row = refer(part.Call(slot::CreateLine, LineData{{0, 0, 0}, {1, 0, 0}}));
  const Array<Array<int>> copies = {{refer(edges[0])}, {refer(edges[2])}};
  ASSERT_NE(0, part.Call(slot::LayoutRectangularPattern, copies, 2, 1, 20.0, 0.0, row, 0));
  // Clears what an earlier call has staged, then stages and configures without starting. Staging
  // itself succeeds for any edge used here; whether the edge is fit for it shows at configuring.
  const auto stage = [&](int edge) {
    part.Call(slot::OperationClear);
    part.Call(slot::OperationSetDragConicRho, Array<int>{edge});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return part.Call(slot::OperationConfigure);
  };
  EXPECT_FALSE(stage(edges[1])) << "a line has none";
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());

  const auto update = [&](double rho) {
    Array<double> rhos = {rho};
    part.Call(slot::OperationStepDragConicRho, rhos);
    return part.Call(slot::OperationUpdate);
  };
  ASSERT_TRUE(stage(edges[0])) << part.Result();
  part.Call(slot::OperationStart);
  // At 1 the curve would run into its control point and be a corner, not a conic. The update
  // therefore leaves the model alone, and the operation goes on with the steps below.
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, update(1));
  for (const double rho : {0.7, 0.3}) {
    EXPECT_EQ(UpdateStatusModelChanged, update(rho));
    for (const int copy : {edges[0], edges[2]}) {
      ConicData conic;
      ASSERT_TRUE(part.Call(slot::EntityGetConicData, copy, &conic));
      EXPECT_NEAR(rho, conic.rho, 1e-12);
      // The control point stays where it was, so it is the fullness that has changed and not the
      // frame of the curve.
      EXPECT_NEAR(9, conic.control.y, 1e-9);
    }
    // The shoulder of a conic lies at the share rho of the way from the middle of the chord, (5,
    // 0), to the control point, (5, 9): at y = 6.3 for 0.7 and at y = 2.7 for 0.3.
    EXPECT_NO_THROW(EdgeAt(wires[0], {5, 9 * rho, 0}));
  }
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);

  // Fixing the curve fixes its fullness too. Configuring and starting still work, and only the
  // update shows that 0.6 cannot be reached from the 0.3 of the last step.
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{refer(edges[0])});
  ASSERT_TRUE(stage(edges[0])) << part.Result();
  part.Call(slot::OperationStart);
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, update(0.6)) << "it is fixed";
}

TEST(StagedEdits, RefuseWhatDoesNotGoTogether) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  using Groups = Array<Array<int>>;
  using Values = Array<double>;
  const Groups top = {{edit.top}}, bottom = {{FaceAt(edit.body, {50, 30, 0})}};
  // The three lists go side by side: a group of faces, a group of bases and a distance for each
  // offset. Empty lists, a missing distance and an empty group are all answered with the same
  // result.
  const auto offset = [&](const Groups& faces, const Groups& bases, const Values& distances) {
    part.Call(slot::OperationSetCreateOffset, faces, bases, distances, 0);
    return part.Result();
  };
  EXPECT_EQ(ResultTypeNotFound, offset({}, {}, {}));
  EXPECT_EQ(ResultTypeNotFound, offset(top, bottom, {}));
  EXPECT_EQ(ResultTypeNotFound, offset(top, {{}}, {20}));
  part.Call(slot::OperationSetReplace, Array<int>(), Array<int>(), Array<int>(), 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  // Two values for a single body. Here a wrong count has a result of its own, unlike in the
  // offsets above.
  part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{edit.body}, Values{3, 4}, 0);
  EXPECT_EQ(ResultTypeCountsDiffer, part.Result());
  // Would fail if one of the refused calls had left something behind, so it checks them all at
  // once.
  EXPECT_EQ(ResultTypeSuccess, offset(top, bottom, {-25})) << "nothing is staged so far";
}

// A host may still have the tag of a face that an edit has taken away.
TEST(StagedEdits, RefuseWhatIsGone) {
  HostedEdit edit([] { return MakePlate({.holes = {{40, 30, 5}}}); });
  InteractionHandle& part = edit.part;
  const int hole = FaceAt(edit.body, {45, 30, 10});
  // Takes the hole out of the plate. The number in hole stays the same, but no face answers to it
  // any more.
  part.Call(slot::DeleteFaces, Array<int>{hole}, part.Call(slot::CreateDeleteFacesOptions));
  const double centre[] = {40, 30, 0};
  // One face that exists and one that is gone: the call is refused as a whole and does not go on
  // with the top alone. The groups below are mixed in the same way, with the missing face in the
  // second.
  part.Call(slot::OperationSetDragScaleValue, Array<int>{edit.top, hole}, centre, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  part.Call(slot::OperationSetDragRadiateValues, Array<RadiateGroup>{{{edit.top}}, {{hole}}}, Position{0, 0, 0},
            Direction{0, 0, 1}, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  part.Call(slot::OperationSetNewEquivalenceClass, hole);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
}

TEST(StagedEdits, SayWhatTheyNeed) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const Array<int> top = {edit.top};
  // The top is a flat face and has no rho. Unlike the line in GiveConicsAnotherFullness, it is
  // already refused when it is staged.
  part.Call(slot::OperationSetDragConicRho, top);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  part.Call(slot::OperationSetDragCircularFacePatternSpacing, 0);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  const Array<int> sides = {part.Call(slot::CreateReference, FaceAt(edit.body, {0, 30, 10}), 0),
                            part.Call(slot::CreateReference, FaceAt(edit.body, {100, 30, 10}), 0)};
  const int parallel = part.Call(slot::CreateRelation, RelationTypeParallel, sides);
  part.Call(slot::DragRelationValueStart, parallel);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "it has no value";
  part.Call(slot::OperationSetDragEqualRelationsValue, Array<int>{parallel});
  EXPECT_EQ(ResultTypeFailed, part.Result());
  part.Call(slot::OperationSetChangeConnectorNeutralFactor, top, Array<double>{0.3, 0.4}, 0);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "one factor for each bend";
  part.Call(slot::SetConfigureAutoRelaxMode, AutoRelaxModeFoundOnly);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "profiles are solved in space";

  // Late rules have their place between configuring and starting. The three calls come at the
  // wrong times, with nothing staged, staged but not configured, and started, and each gets its
  // own result. The first also shows that the refusals above have staged nothing.
  part.Call(slot::OperationProcessLateRules);
  EXPECT_EQ(ResultTypeNoOperation, part.Result());
  part.Call(slot::OperationSetDragOffsetValues, top, 0);
  part.Call(slot::OperationProcessLateRules);
  EXPECT_EQ(ResultTypeNotConfigured, part.Result());
  ASSERT_TRUE(Start(part));
  part.Call(slot::OperationProcessLateRules);
  EXPECT_EQ(ResultTypeAlreadyStarted, part.Result());
}

// The same reference to a whole body is tried with both behaviours. Staging goes through the
// selection and is not checked; the answer is expected from configuring, which accepts the body
// for positioning and refuses it for modelling.
TEST(StagedEdits, MoveABodyOnlyInItsPlace) {
  for (const ReferenceBehaviour behaviour : {ReferenceBehaviourModelling, ReferenceBehaviourPositioning}) {
    HostedEdit edit;
    InteractionHandle& part = edit.part;
    const int placed = part.Call(slot::CreateInstance, edit.body, Double4x4());
    const int whole = part.Call(slot::CreateReference, edit.body, placed);
    part.Call(slot::ReferenceSetBehaviour, whole, behaviour);
    part.Call(slot::AddSelectedReference, whole);
    edit.StageLinear();
    const bool isPlacing = behaviour == ReferenceBehaviourPositioning;
    EXPECT_EQ(isPlacing, part.Call(slot::OperationConfigure));
    EXPECT_EQ(isPlacing ? ResultTypeSuccess : ResultTypeNotSelectable, part.Result());
  }
}

TEST(StagedEdits, GoOnAfterWhatMustWait) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const Array<int> top = {edit.top};
  // The call returns false and leaves the list empty at every stage; the result is what tells the
  // stages apart. A reserved value other than 0 is refused even when nothing is staged.
  const auto expectNoAnswer = [&part](int reserved, ResultType result) {
    Array<int> entities;
    EXPECT_FALSE(part.Call(slot::ComputeChangeableEntities, reserved, nullptr, &entities));
    EXPECT_EQ(result, part.Result());
    EXPECT_EQ(Array<int>(), entities);
  };
  expectNoAnswer(0, ResultTypeSuccess);
  expectNoAnswer(1, ResultTypeNotFound);
  part.Call(slot::OperationSetDragOffsetValues, top, 0);
  expectNoAnswer(0, ResultTypeOperationStaged);
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  expectNoAnswer(0, ResultTypeConfigureAttempted);
  part.Call(slot::OperationStart);
  expectNoAnswer(0, ResultTypeAlreadyStarted);
  for (const double offset : {5.0, 10.0}) {
    // A direct edit in the middle of a drag is turned down and must not disturb it. The volumes
    // show this: 150000 and then 180000, with neither the refused 2 nor the 5 of the first step
    // added to the 10.
    EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::OffsetFaces, top, Array<double>{2}, 0));
    EXPECT_EQ(ResultTypeFailed, part.Result());
    Array<double> offsets = {offset};
    part.Call(slot::OperationStepDragOffsetValues, offsets);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    EXPECT_NEAR(6000 * (20 + offset), Volume(edit.body), 1e-6);
  }
}

// A change that is told is a whole one, whichever call of the kernel or the toolkit fails.
TEST(StagedEdits, ChangeEveryFaceOrSayThatTheyFail) {
  // The first step runs without a failure and counts the calls it makes. Then the same step is
  // repeated once for each of them, with that call failing.
  HostedEdit edit;
  const Array<int> faces = {edit.top, FaceAt(edit.body, {100, 30, 10})};
  edit.part.Call(slot::OperationSetDragOffsetValues, faces, 0);
  ASSERT_TRUE(Start(edit.part));
  // The offset is 5 from the start each time, so a repeated step aims at the same body, and it
  // still tells of a change.
  const auto step = [&edit] {
    Array<double> offsets = {5};
    edit.part.Call(slot::OperationStepDragOffsetValues, offsets);
    return edit.part.Call(slot::OperationUpdate);
  };
  const int callsBefore = CallsSoFar();
  ASSERT_EQ(UpdateStatusModelChanged, step());
  const int calls = CallsSoFar() - callsBefore;
  for (int nth = 1; nth <= calls; ++nth) {
    UpdateStatus status{};
    {
      // Without a name, calls of any function count, unlike in MoveAllFacesOrNone, where a single
      // function is named. The block ends the failure before the volume is asked for.
      const FailingCall failure(nullptr, nth, BX::Error::NoMemory);
      status = step();
    }
    if (status == UpdateStatusModelChanged) {
      // Both faces have moved by 5: 105 * 60 * 25 = 157500. With the top alone it would be 150000.
      EXPECT_NEAR(105 * 60 * 25, Volume(edit.body), 1e-6) << "call " << nth;
    }
    ASSERT_EQ(UpdateStatusModelChanged, step()) << "after the failure of call " << nth;
    ASSERT_NEAR(105 * 60 * 25, Volume(edit.body), 1e-6) << "after the failure of call " << nth;
  }
}

// The faces that change come first. The others count changes in name only.
TEST(StagedEdits, CountTheirFacesForTests) {
  // Keeps the last face counters that were reported and ignores the other reports, so each check
  // below sees the counts of the update just before it.
  struct Listener : TestDataCallbackHandler {
    void ReportInfoTrue(int infoType, const std::vector<std::string>& texts) override {
      if (infoType == FaceTransformCounters) counts = texts;
    }
    void ReportOperationCalled(const char*) override {}
    void ReportOperationConfigured(OperationType) override {}
    void ReportConfigureFoundData(int, bool) override {}
    std::vector<std::string> counts;
  } listener;
  HostedEdit edit;
  edit.Select(edit.top);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  ASSERT_TRUE(Start(edit.part));
  // Set after the start, so that it hears the steps alone.
  StaticData::SetTestDataCallbackHandler(&listener);
  for (const double height : {25.0, 20.0}) {
    const double place[] = {57, 31, height};
    edit.part.Call(slot::OperationStepDragLinear, place);
    edit.part.Call(slot::OperationUpdate);
    // Eleven counters, of which the first is the number of faces that change. At 25 that is the
    // top; at 20 the top is back at its height from the start and nothing counts, although it has
    // just come down from 25. The counts are thus taken against the start.
    std::vector<std::string> expected(11, "0");
    if (height != 20) expected[0] = "1";
    EXPECT_EQ(expected, listener.counts) << height;
  }
  // The handler is shared by everything in the process and the listener is local to this test, so
  // it has to be taken away before the listener goes. No fatal assertion stands between setting
  // and removing it, so this line is reached.
  StaticData::SetTestDataCallbackHandler(nullptr);
}

// The foot of the boss stays, and the walls that do not move along with its top lean over.
TEST(AdaptiveLift, TipsTheNeighbours) {
  // The top of the boss slides along x while its foot stays, so the boss becomes a leaning prism
  // of the same base and height, and its volume of 20 * 20 * 10 does not change.
  HostedEdit edit([] { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); });
  const std::string before = Dump(edit.body);
  const int left = FaceAt(edit.body, {40, 30, 25}), right = FaceAt(edit.body, {60, 30, 25});
  edit.part.Call(slot::SetAdaptiveLiftMode, true);
  edit.Select(FaceAt(edit.body, {50, 30, 30}));
  const double origin[] = {0, 0, 0}, way[] = {1, 0, 0};
  edit.part.Call(slot::OperationSetDragLinear, origin, way, origin);
  ASSERT_TRUE(Start(edit.part));
  // A hardly visible step, a wide one and one that goes back, each measured from the start.
  for (const double distance : {0.001, 15.0, 4.0}) {
    const double place[] = {distance, 0, 0};
    edit.part.Call(slot::OperationStepDragLinear, place);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(124000, Volume(edit.body), 1e-6);
    // Halfway up, at z = 25, a leaning wall has moved by half the distance: at 15 the left one is
    // found at x = 47.5.
    EXPECT_EQ(left, FaceAt(edit.body, {40 + distance / 2, 30, 25}));
    EXPECT_EQ(right, FaceAt(edit.body, {60 + distance / 2, 30, 25}));
  }
  UnitAccess::EntitiesInInstances neighbours;
  // All four walls count as neighbours, also the two along x, which stay in their planes.
  EXPECT_EQ(4, UnitAccess::GetAdaptiveLiftNeighbourEntities(edit.part.Tag(), neighbours));
  EXPECT_TRUE(std::ranges::count(neighbours, std::pair(left, 0)) &&
              std::ranges::count(neighbours, std::pair(right, 0)));
  UnitAccess::PointsInInstances points;
  EXPECT_EQ(4, UnitAccess::GetAdaptiveLiftTippingPoints(edit.part.Tag(), points));
  // The walls tip about the foot of the boss, where it meets the plate at z = 20.
  for (const auto& [point, instance] : points) EXPECT_EQ(20, point.z) << point.x;
  edit.part.Call(slot::OperationAbort);
  EXPECT_EQ(before, Dump(edit.body));
}

// It holds the body together only while that keeps its shape.
TEST(StagedEdits, ReshapeABodyWithACoordinateSystem) {
  // The same offset once as an operation and once as a direct call, which must give the same body.
  for (const bool isStaged : {true, false}) {
    HostedEdit edit([] { return MakeFilletBlock(3); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::CoordinateSystemSetOrigin, part.Call(slot::CreateCoordinateSystem, edit.body), Position{0, 0, 0});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    const double before = Volume(edit.body);
    Array<double> offset{2};
    if (isStaged) {
      part.Call(slot::OperationSetDragOffsetValues, Array<int>{edit.top}, 0);
      ASSERT_TRUE(Start(part)) << part.Result();
      part.Call(slot::OperationStepDragOffsetValues, offset);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    } else {
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{edit.top}, offset, 0));
    }
    // The top has risen by 2 over 100 by 60. The fillet goes up with it and keeps its radius, so
    // what it cuts away stays the same and the gain is exactly 12000.
    EXPECT_NEAR(before + 12000, Volume(edit.body), 1e-5) << "with its fillet " << isStaged;
    // The bottom is still at z = 0, so the body has been stretched and not carried upwards as a
    // whole.
    EXPECT_NE(0, FaceAt(edit.body, {50, 30, 0}));
  }
}

TEST(StagedEdits, DriveSizesOfABodyWithACoordinateSystem) {
  // The axis of the fillet runs through x = 97, z = 17. The middle of its arc is 3 away at 45
  // degrees, so about 2.12 further in x and in z.
  const double aside = 3 * std::sqrt(0.5);
  const struct {
    const char* what;
    RelationType type;
    std::vector<Vec3> faces;
    double value;
  } cases[] = {
      {"thickness", RelationTypeDistance, {{50, 30, 20}, {50, 30, 0}}, 25},
      {"fillet", RelationTypeRadius, {{97 + aside, 30, 17 + aside}}, 4},
  };
  for (const auto& c : cases) {
    // Filled by the round without a coordinate system, which therefore has to come first. The
    // second round is measured against it: the system must make no difference to the outcome.
    std::optional<double> free;
    for (const bool hasFrame : {false, true}) {
      SCOPED_TRACE(testing::Message() << c.what << ", frame " << hasFrame);
      HostedEdit edit([] { return MakeFilletBlock(3); });
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
      if (hasFrame) part.Call(slot::CreateCoordinateSystem, edit.body);
      Array<int> ends;
      for (const Vec3& place : c.faces) ends.Add(part.Call(slot::CreateReference, FaceAt(edit.body, place), 0));
      const int size = part.Call(slot::CreateRelation, c.type, ends);
      part.Call(slot::OperationSetDragRelationValue, size);
      ASSERT_TRUE(Start(part)) << part.Result();
      part.Call(slot::OperationStepDragRelationValue, size, c.value);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      if (!free) free = Volume(edit.body);
      EXPECT_NEAR(*free, Volume(edit.body), 1e-5);
    }
  }
}

// The side leans about its lower edge, so the fillet between it and the top has to be shaped anew.
// The relation on its radius must survive this.
TEST(StagedEdits, LeaveAFilletItsRadiusBesideAFaceThatIsTapered) {
  HostedEdit edit([] { return MakeFilletBlock(3); });
  InteractionHandle& part = edit.part;
  const double aside = 3 * std::sqrt(0.5), up[] = {0, 0, 1};
  const int fillet = part.Call(slot::CreateReference, FaceAt(edit.body, {97 + aside, 30, 17 + aside}), 0);
  const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{fillet});
  part.Call(slot::OperationSetTaper, Array<int>{FaceAt(edit.body, {100, 30, 5})},
            Array<Array<int>>{{EdgeAt(edit.body, {100, 30, 0})}}, Array<double>{0.05}, up,
            part.Call(slot::CreateTaperOptions));
  ASSERT_TRUE(Start(part)) << part.Result();
  // The angle was given when the taper was staged, so there is no step to make before the update.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  part.Call(slot::OperationEnd);
  EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, radius));
  // The relation still points to the same reference, so it is not satisfied merely because it has
  // lost its fillet.
  EXPECT_EQ(fillet, part.Call(slot::RelationGetReference, radius, 0));
}
