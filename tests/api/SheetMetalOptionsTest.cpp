#include "HostedOptions.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/StaticData.h"
#include "host/slots/Connector.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Section.h"
#include "sheetmetal/SectionGenerateGeometryOptions.h"

using namespace QOR;

using SheetMetalOptions = HostedOptions;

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
  EXPECT_EQ(TopFace(bodies[0]), faces[0]);
}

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
  EXPECT_EQ((Array<int>{std::min(block, other), std::max(block, other)}), bodies);
  EXPECT_EQ(ResultTypeFailed, setFaces({top})) << "it has bodies";
}

TEST_F(SheetMetalOptions, OfSectionsGoOverToAlternatesAndBack) {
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
  StaticData::SetGetAlternateEntitiesCallback([](const Array<int>&, int, Array<Array<int>>& found) {
    found = {{TopFace(alternate), alternate}};
  });
  for (const int options : {withFaces, withBodies}) {
    Find<VOVERAD019::SectionGenerateGeometryOptions>(part.Tag(), options).SwapToAlternate();
  }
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
  part.Call(slot::ConnectorOptionsSetAxisOffset, options, 0);
  part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeOutside);
  EXPECT_FALSE(interaction.GetObjectActionReceived()) << "nothing is new";
}
