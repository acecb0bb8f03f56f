/*
 * Checks the option objects for plates, connectors and sections, and then the making of plates and
 * a connector on a bent body. The option tests set values and read them back after a trip through
 * a file, a swap to alternate bodies or a roll to a mark, and they try values that must be
 * refused. The last test has a host of its own: it makes two plates from pairs of faces, joins
 * them with connector options, and then takes the faces of one plate away. The connector can only
 * be made once both plates are there.
 */
#include "HostedOptions.h"
#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/StaticData.h"
#include "host/slots/Connector.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Section.h"
#include "sheetmetal/SectionGenerateGeometryOptions.h"

using namespace QOR;

using SheetMetalOptions = HostedOptions;

// A body is deleted through the kernel after the options have taken its face. The list that is
// read still has three entries, with 0 in the middle, so the other faces keep their positions. The
// block given twice to the add options comes back once.
TEST_F(SheetMetalOptions, ComeBackFromAFile) {
  part.Call(slot::CreatePlateOptions);
  const int connector = part.Call(slot::CreateConnectorOptions);
  part.Call(slot::ConnectorOptionsSetAxisOffset, connector, 2.5);
  part.Call(slot::ConnectorOptionsSetAxisType, connector, ConnectorAxisTypeOutsidePlusOffset);
  const int generate = part.Call(slot::CreateSectionGenerateGeometryOptions);
  const int add = part.Call(slot::CreateSectionAddGeometryOptions);
  const int gone = MakeBlock();
  part.Call(slot::SectionGenerateGeometryOptionsSetFaces, generate, Array<int>{top, TopFace(gone), side});
  part.Call(slot::SectionAddGeometryOptionsSetBodies, add, Array<int>{block, block});
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  VOVERAD019::BXUtils().EntityDelete(gone);

  InteractionHandle copy = ReadBack();
  OnlyOne(copy, ObjectTypePlateOptions);
  const int readConnector = OnlyOne(copy, ObjectTypeConnectorOptions);
  EXPECT_EQ(2.5, copy.Call(slot::ConnectorOptionsGetAxisOffset, readConnector));
  EXPECT_EQ(ConnectorAxisTypeOutsidePlusOffset, copy.Call(slot::ConnectorOptionsGetAxisType, readConnector));
  Array<int> faces, bodies;
  const int readGenerate = OnlyOne(copy, ObjectTypeSectionGenerateGeometryOptions);
  EXPECT_EQ(3, copy.Call(slot::SectionGenerateGeometryOptionsGetFaces, readGenerate, &faces));
  EXPECT_EQ(0, faces[1]);
  const int readAdd = OnlyOne(copy, ObjectTypeSectionAddGeometryOptions);
  ASSERT_EQ(1, copy.Call(slot::SectionAddGeometryOptionsGetBodies, readAdd, &bodies));
  // Tags in the copy need not be those of the part, so the face is checked against the body that
  // was read: both options must refer to the same one.
  EXPECT_EQ(TopFace(bodies[0]), faces[0]);
}

// Options hold either faces or bodies, and one list has to be emptied before the other can be set.
// The bodies must also belong to one part: block and other do, third does not.
TEST_F(SheetMetalOptions, OfSectionsHoldFacesOrBodiesOfOnePart) {
  const int other = MakeBlock(), third = MakeBlock();
  part.Call(slot::CreatePart, Array<int>{block, other});
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  const int options = part.Call(slot::CreateSectionAddGeometryOptions);
  const auto setFaces = [&](const Array<int>& faces) {
    part.Call(slot::SectionAddGeometryOptionsSetFaces, options, faces);
    return part.Result();
  };
  const auto setBodies = [&](const Array<int>& bodies) {
    part.Call(slot::SectionGenerateGeometryOptionsSetBodies, options, bodies);
    return part.Result();
  };
  EXPECT_EQ(ResultTypeNotFound, setBodies({block, third})) << "two parts";
  EXPECT_EQ(ResultTypeNotFound, setBodies({top})) << "a face";
  EXPECT_EQ(ResultTypeNotFound, setBodies({0}));
  EXPECT_EQ(ResultTypeSuccess, setFaces({top}));
  EXPECT_EQ(ResultTypeFailed, setBodies({block})) << "it has faces";
  EXPECT_EQ(ResultTypeSuccess, setFaces({}));
  EXPECT_EQ(ResultTypeSuccess, setBodies({other, block}));
  Array<int> bodies;
  part.Call(slot::SectionGenerateGeometryOptionsGetBodies, options, &bodies);
  // Given as other, block, the bodies come back in ascending order of their tags.
  EXPECT_EQ((Array<int>{std::min(block, other), std::max(block, other)}), bodies);
  EXPECT_EQ(ResultTypeFailed, setFaces({top})) << "it has bodies";
}

TEST_F(SheetMetalOptions, OfSectionsGoOverToAlternatesAndBack) {
  // The callbacks below are lambdas without a capture, which can still reach a static variable.
  // The assignment is separate because the initializer of a static runs only once.
  static int alternate = 0;
  alternate = MakeBlock();
  const int withFaces = part.Call(slot::CreateSectionGenerateGeometryOptions);
  const int withBodies = part.Call(slot::CreateSectionGenerateGeometryOptions);
  part.Call(slot::SectionGenerateGeometryOptionsSetFaces, withFaces, Array<int>{top, 0});
  part.Call(slot::SectionGenerateGeometryOptionsSetBodies, withBodies, Array<int>{block});
  const auto held = [&] {
    Array<int> faces, bodies;
    part.Call(slot::SectionGenerateGeometryOptionsGetFaces, withFaces, &faces);
    part.Call(slot::SectionGenerateGeometryOptionsGetBodies, withBodies, &bodies);
    return std::pair(faces, bodies);
  };

  const int mark = part.Call(slot::CreateMark);
  StaticData::SetGetAlternateBodyCallback([](int, int& other) { other = alternate; });
  // The one list found takes the place of all the faces held, so even the 0 in second place gives
  // way to an entity.
  StaticData::SetGetAlternateEntitiesCallback([](const Array<int>&, int, Array<Array<int>>& found) {
    found = {{TopFace(alternate), alternate}};
  });
  for (const int options : {withFaces, withBodies}) {
    Find<VOVERAD019::SectionGenerateGeometryOptions>(part.Tag(), options).SwapToAlternate();
  }
  // StaticData outlives the test, so the callbacks are taken out again before later tests can run
  // into them.
  StaticData::SetGetAlternateBodyCallback(nullptr);
  StaticData::SetGetAlternateEntitiesCallback(nullptr);
  EXPECT_EQ(std::pair(Array<int>{TopFace(alternate), alternate}, Array<int>{alternate}), held());
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(std::pair(Array<int>{top, 0}, Array<int>{block}), held());
}

TEST_F(SheetMetalOptions, OfConnectorsRefuseUnknownAxes) {
  const int options = part.Call(slot::CreateConnectorOptions);
  part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeOutside);
  part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisType(5));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(ConnectorAxisTypeOutside, part.Call(slot::ConnectorOptionsGetAxisType, options));
  part.Call(slot::ConnectorOptionsGetAxisType, part.Call(slot::CreatePlateOptions));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "options of another kind";

  VOVERAD019::Interaction& interaction = *Inside(part.Tag());
  interaction.ResetObjectActionReceived();
  // Zero is the offset that new options have, and Outside was set above. Neither call brings a new
  // value, so no object action may be recorded.
  part.Call(slot::ConnectorOptionsSetAxisOffset, options, 0);
  part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeOutside);
  EXPECT_FALSE(interaction.GetObjectActionReceived()) << "nothing is new";
}

TEST(HostedSheetMetal, IsPlatesJoinedByABend) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The outline is an L, 2 thick and drawn out by 40. Both arcs have their centre at (100, 5): the
  // outer one goes from (100, 0) to (105, 5) with radius 5, the inner one from (103, 5) to (100,
  // 2) with radius 3.
  const int body = MakeRoundedProfile(
      {{0, 0}, {100, 0, 1, 100, 5}, {105, 5}, {105, 60}, {103, 60}, {103, 5, -1, 100, 5}, {100, 2}, {0, 2}}, 40);
  const int inner[] = {FaceAt(body, {50, 20, 2}), FaceAt(body, {103, 20, 30})};
  const int outer[] = {FaceAt(body, {50, 20, 0}), FaceAt(body, {105, 20, 30})};
  // The plates get the identifiers 4 and 5. Their faces lie 2 apart, so the default thickness fits
  // and 3 does not.
  const auto make = [&](int i, double thickness = 2) {
    return part.Call(slot::MakePlate, 4 + i, Array<int>{inner[i]}, Array<int>{outer[i]}, thickness, Array<int>(), 0);
  };
  EXPECT_EQ(0, make(0, 3));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "its faces lie closer together";
  const std::string before = Dump(body, DumpWith::Labels);
  EXPECT_EQ(0, part.Call(slot::MakePlate, 4, Array<int>{inner[0], inner[0]}, Array<int>{outer[0]}, 2, Array<int>(), 0));
  EXPECT_EQ(before, Dump(body, DumpWith::Labels)) << "nothing is related for a plate that is not made";
  const int level = make(0), upright = make(1);
  ASSERT_TRUE(level && upright) << part.Result();
  EXPECT_EQ(0, make(0)) << "they are taken";
  Array<int> found;
  EXPECT_EQ(1, part.Call(slot::BodyGetPlatesById, body, 4, &found));
  EXPECT_EQ(Array<int>{level}, found);
  EXPECT_EQ(0, part.Call(slot::BodyGetPlatesById, body, 9, &found));

  const int options = part.Call(slot::CreateConnectorOptions);
  part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
  part.Call(slot::ConnectorOptionsSetAxisOffset, options, 3);
  const int inverted = part.Call(slot::CreateConnectorOptions);
  part.Call(slot::ConnectorOptionsSetAxisOffset, inverted, -1);
  EXPECT_EQ(0, part.Call(slot::MakeConnector, 7, level, upright, inverted));
  EXPECT_NE(ResultTypeSuccess, part.Result());
  // These are no tag at all, the same plate a second time, and a face instead of a plate.
  for (const int unfit : {0, level, outer[1]}) {
    EXPECT_EQ(0, part.Call(slot::MakeConnector, 7, level, unfit, options));
    EXPECT_NE(ResultTypeSuccess, part.Result());
  }
  const int joint = part.Call(slot::MakeConnector, 7, level, upright, options);
  ASSERT_NE(0, joint) << part.Result();
  EXPECT_EQ(1, part.Call(slot::BodyFindJointsById, body, 7, &found));
  EXPECT_EQ(Array<int>{joint}, found);
  EXPECT_EQ(3, part.Call(slot::ConnectorGetBendRadius, joint));
  Position axis;
  Direction direction;
  part.Call(slot::ConnectorAskAxis, joint, axis, direction);
  // The inner faces lie at x = 103 and z = 2. An offset of 3 from them puts the axis at x = 103 -
  // 3 = 100 and z = 2 + 3 = 5, the common centre of both arcs.
  EXPECT_NEAR(100, axis.x, 1e-8);
  EXPECT_NEAR(5, axis.z, 1e-8);
  EXPECT_EQ(1, part.Call(slot::CoordinateSystemGetType, part.Call(slot::CreateCoordinateSystem, joint)));

  part.Call(slot::FacesRemoveFromPlate, Array<int>());
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  part.Call(slot::FacesRemoveFromPlate, Array<int>{inner[0], outer[0]});
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // With its faces on both sides taken away, the body has no plate with the identifier 4 any more.
  EXPECT_EQ(0, part.Call(slot::BodyGetPlatesById, body, 4, &found));
}
