/*
 * Describes chamfers and blends as a host would, changes one detail at a time and checks which
 * queries notice. Each test builds its own bodies, fills in the data or has them identified, and
 * reads Result right after each query. Some queries ask whether the data fit together, others also
 * hold them against the model, so one description can pass the first kind and fail the second. The
 * last test turns to lists of tags and indices.
 */
#include "HostedOptions.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Chamfer.h"
#include "host/slots/QueryBlends.h"
#include "host/slots/QueryChamfers.h"
#include "host/slots/QueryFeatures.h"

using namespace QOR;

// What a model shows is accepted from the host, and nothing that is a little different.
struct FeaturesOfTheHost : testing::Test, Hosted {};

TEST_F(FeaturesOfTheHost, ChamfersMustBeThoseOfTheModel) {
  const int block = MakeChamferBlock(5), cut = FaceAt(block, {97.5, 30, 17.5});
  ChamferData told;
  told.chamferFace = cut;
  told.chamferType = ChamferTypeEdgeOffset;
  told.unders = {{TopFace(block)}, {FaceAt(block, {100, 30, 10})}};
  told.orientations = {ChamferOrientationTypeFirst, ChamferOrientationTypeFirst};
  told.params = {5, 5};
  // Correct data given twice in one chain are refused too, with a result that tells a repetition
  // from an error.
  part.Call(slot::QueryTwoUnderChamferChainsAreValid, Array<Array<ChamferData>>{{told, told}});
  EXPECT_EQ(ResultTypeGivenTwice, part.Result());

  ChamferData oneSize = told, twisted = told, elsewhere = told;
  oneSize.params = {5};
  twisted.orientations = {ChamferOrientationTypeFirst, ChamferOrientationTypeSecond};
  elsewhere.unders[0] = {FaceAt(block, {0, 30, 10})};
  const struct {
    const char* what;
    const ChamferData& chamfer;
    // The first result is for the data by themselves, the second for the data held against the
    // model. In the last row sizes and sides are in order, but the face at x 0 does not touch the
    // cut.
    ResultType valid, shown;
  } cases[] = {
      {"as it is", told, ResultTypeSuccess, ResultTypeSuccess},
      {"one size", oneSize, ResultTypeNotFound, ResultTypeNotFound},
      {"on both sides", twisted, ResultTypeNotFound, ResultTypeNotFound},
      {"on another face", elsewhere, ResultTypeSuccess, ResultTypeNotFound},
  };
  for (const auto& c : cases) {
    part.Call(slot::QueryChamferDataIsValid, c.chamfer);
    EXPECT_EQ(c.valid, part.Result()) << c.what;
    part.Call(slot::QueryTwoUnderChamferChainsAreValid, Array<Array<ChamferData>>{{c.chamfer}});
    EXPECT_EQ(c.shown, part.Result()) << c.what;
  }
}

TEST_F(FeaturesOfTheHost, BlendsMustBeWhole) {
  const int block = MakeFilletBlock(4), other = MakeBlock();
  Array<Array<BlendData>> chains;
  // With radius 4 the axis is at x 96 and z 16, and the middle of the rounding 4 * 0.707 = 2.83
  // further out, at x 98.83 and z 18.83.
  const Array<int> faces = {FaceAt(block, {96 + 4 * std::sqrt(0.5), 30, 16 + 4 * std::sqrt(0.5)})};
  ASSERT_EQ(1, part.Call(slot::IdentifyBlends, faces, BlendIdentifyTypeBlends, 0, chains));
  // Has to be a copy, because the next IdentifyBlends fills the same chains.
  const BlendData told = chains[0][0];
  // The rounded corner is part of a sphere of radius 4 about {4, 4, 4}, whose surface meets the
  // diagonal at 4 - 4 / 1.732 = 1.69 on each axis.
  const double inCorner = 4 - 4 / std::sqrt(3);
  const Array<int> corner = {FaceAt(MakeRoundBlock(4), {inCorner, inCorner, inCorner})};
  ASSERT_EQ(1, part.Call(slot::IdentifyBlends, corner, BlendIdentifyTypeBlends, 0, chains));
  const BlendData between = chains[0][0];
  BlendData flat = told, uneven = told, unsided = told, apart = told, unknown = told;
  flat.blendParameters = {0, 0};
  uneven.blendParameters = {4, 5};
  unsided.blendOrientationTypes = {};
  apart.blendUnders[0] = {TopFace(other)};
  unknown.blendUnders[0] = {0};
  constexpr auto good = ResultTypeSuccess, bad = ResultTypeNotFound;
  const struct {
    const char* what;
    const BlendData& blend;
    // These checks do not simply grow stricter from left to right: an unknown under passes the
    // first and the last but fails the middle one.
    ResultType basic, usable, usableWithEdges;
  } cases[] = {
      {"as it is", told, good, good, good},
      {"a corner, which lies between three faces", between, good, good, good},
      {"no radius", flat, bad, bad, bad},
      {"two radii", uneven, good, bad, bad},
      {"without sides", unsided, good, bad, bad},
      {"under of another body", apart, bad, bad, bad},
      {"unknown under", unknown, good, bad, good},
  };
  for (const auto& c : cases) {
    part.Call(slot::QueryBlendDataPassBasicCheck, Array<BlendData>{c.blend}, 0);
    EXPECT_EQ(c.basic, part.Result()) << c.what;
    part.Call(slot::QueryBlendDataPassUsageCheck, Array<BlendData>{c.blend}, 0);
    EXPECT_EQ(c.usable, part.Result()) << c.what;
    part.Call(slot::QueryBlendDataAreValid, Array<BlendData>{c.blend});
    EXPECT_EQ(c.usableWithEdges, part.Result()) << c.what;
  }
  part.Call(slot::QueryBlendDataArrayIsValid, Array<BlendData>{told}, 0);
  EXPECT_EQ(bad, part.Result()) << "it joins no other body";
}

TEST_F(FeaturesOfTheHost, ListsMustFitTogether) {
  const int block = MakeBlock(), other = MakeBlock(), top = TopFace(block), side = FaceAt(block, {0, 30, 10});
  const int edge = EdgeAt(block, {0, 30, 20});
  constexpr auto good = ResultTypeSuccess, bad = ResultTypeNotFound;
  const auto ask = [&](const auto& question, const auto&... arguments) {
    part.Call(question, arguments...);
    return part.Result();
  };
  // At least two faces are needed, so one alone is refused just like faces of different bodies or
  // an edge in the list.
  EXPECT_EQ(good, ask(slot::QueryFacesShareMainBody, Array<int>{top, side}, 0));
  EXPECT_EQ(bad, ask(slot::QueryFacesShareMainBody, Array<int>{top, TopFace(other)}, 0));
  EXPECT_EQ(bad, ask(slot::QueryFacesShareMainBody, Array<int>{top}, 0));
  EXPECT_EQ(bad, ask(slot::QueryFacesShareMainBody, Array<int>{top, edge}, 0));

  EXPECT_EQ(good, ask(slot::QueryIdentifyBlendsInputIsValid, Array<int>{top}, BlendIdentifyTypeBlends, 0));
  EXPECT_EQ(bad, ask(slot::QueryIdentifyBlendsInputIsValid, Array<int>{top}, 4, 0));
  EXPECT_EQ(bad, ask(slot::QueryIdentifyBlendsInputIsValid, Array<int>{top}, BlendIdentifyTypeBlends, top));

  const auto cap = [](int face, int end) {
    BlendCapData data;
    data.blendTag = face;
    data.cappingEntityTag = end;
    return Array<BlendCapData>{data};
  };
  EXPECT_EQ(good, ask(slot::QueryBlendCapDataAreValid, cap(top, edge)));
  EXPECT_EQ(ResultTypeBlendCapUnfit, ask(slot::QueryBlendCapDataAreValid, cap(top, side)));

  EXPECT_EQ(good, ask(slot::QueryEntityListPartitionsAreUsable, Array<Array<int>>{{top, side}, {edge}}));
  EXPECT_EQ(ResultTypeFailed, ask(slot::QueryEntityPartitionsAreUsable, Array<int>{top, 0}));

  FeatureData clone;
  clone.type = FindGeometricFeatureTypeAssemblyClone;
  const Array<FeatureData> clones = {clone, clone};
  // Two clones have the indices 0 and 1. An index may stand in both lists, as 1 does, but not
  // twice in one, and 2 is past the end.
  EXPECT_EQ(good, ask(slot::QueryFeatureDataIndicesAreValid, 0, clones, Array<int>{0, 1}, Array<int>{1}));
  EXPECT_EQ(bad, ask(slot::QueryFeatureDataIndicesAreValid, 0, clones, Array<int>{0, 0}, Array<int>{}));
  EXPECT_EQ(bad, ask(slot::QueryFeatureDataIndicesAreValid, 0, clones, Array<int>{}, Array<int>{2}));
}
