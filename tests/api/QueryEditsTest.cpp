// Whether an edit would take its input, asked before the host stages it.

#include <gtest/gtest.h>

#include <functional>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "api/QueryAnswers.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/slots/Chamfer.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/QueryBlends.h"
#include "host/slots/QueryBodies.h"
#include "host/slots/QueryChamfers.h"
#include "host/slots/QueryEdits.h"
#include "host/slots/QueryProfiles.h"
#include "host/slots/QueryValues.h"
#include "host/slots/Replace.h"
#include "host/slots/Selection.h"
#include "host/slots/Taper.h"

using namespace QOR;

namespace {

using List = Array<int>;
using Lists = Array<Array<int>>;
using Values = Array<double>;

// Gives each test a block, a smaller block, a sheet and the tags of some of their faces and edges,
// with helpers that put a table of questions and compare the answers.
class EditsToCheck : public testing::Test, protected Hosted {
 protected:
  // Holds an answer, not a question: the query has run by the time a Case exists. A braced list is
  // evaluated from top to bottom, so all calls of a table are made before Expect compares the
  // first, and a call that changes the part belongs between two tables.
  struct Case {
    const char* what;
    ResultType expected, result;
  };

  // The queries answer through Result, so what the call itself returns is dropped and Result is
  // read before another call can replace it.
  template <class Slot, class... Arguments>
  ResultType Check(const Slot& entry, const Arguments&... arguments) {
    part.Call(entry, arguments...);
    return part.Result();
  }
  static void Expect(std::initializer_list<Case> cases) {
    for (const Case& c : cases) EXPECT_EQ(c.expected, c.result) << c.what;
  }

  // Members are initialised in the order of their declaration, so the bodies must stay above the
  // faces, edges and vertices looked up on them.
  const int body = MakeBlock(), other = MakeBlock(30, 30, 10), sheet = MakeSheet(200, 200);
  const int top = TopFace(body), side = FaceAt(body, {100, 30, 10}), elsewhere = TopFace(other);
  // The block reaches to x 100 and z 20, so rim is the edge between top and side, and corner is
  // one end of it. The edge called front runs along the bottom and borders neither face.
  const int rim = EdgeAt(body, {100, 30, 20}), front = EdgeAt(body, {50, 0, 0}), corner = VertexAt(body, {100, 0, 20});
  const int surface = VOVERAD019::BXUtils().PlaneCreate({0, 0, 25}, {0, 0, 1});
  const int dead = 12345678;
};

}  // namespace

TEST_F(EditsToCheck, ReplaceFaces) {
  const int options = part.Call(slot::CreateReplaceOptions);
  const auto replace = [&](const List& faces, const List& by, const List& flags, int chosen) {
    return Check(slot::QueryReplaceInputIsValid, faces, by, flags, chosen);
  };
  // Entries belong together by position, so the three lists need equal lengths, and a face may
  // occur once. A loose surface or a whole sheet can replace a face, but a face of a solid cannot;
  // 0 passes as a flag and 2 does not.
  Expect({{"by a surface", kFine, replace({top}, {surface}, {0}, options)},
          {"by a sheet", kFine, replace({top}, {sheet}, {0}, options)},
          {"by a face of a solid", kWrong, replace({top}, {elsewhere}, {0}, options)},
          {"turned in no known way", kWrong, replace({top}, {surface}, {2}, options)},
          {"one twice", kWrong, replace({top, top}, {surface, surface}, {0, 0}, options)},
          {"one without another", kWrong, replace({top, side}, {surface}, {0, 0}, options)},
          {"an edge", kWrong, replace({rim}, {surface}, {0}, options)},
          {"something gone", kWrong, replace({dead}, {surface}, {0}, options)},
          {"without options", kWrong, replace({top}, {surface}, {0}, 0)}});

  part.Call(slot::ReplaceOptionsSetReplaceModes, options, List{1, 0});
  const auto modes = [&](const List& faces, const List& by) {
    return Check(slot::QueryReplaceModeInputIsValid, faces, by, by, options);
  };
  // The options now hold two modes, so two faces fit. With one face the lists agree with each
  // other but not with the modes; in the last row they disagree among themselves, 2 against 1.
  Expect({{"a mode for each", kFine, modes({top, side}, {top, side})},
          {"a mode too many", kWrong, modes({top}, {top})},
          {"lists of unequal length", kWrong, modes({top, side}, {top})}});
}

TEST_F(EditsToCheck, TaperFaces) {
  const int options = part.Call(slot::CreateTaperOptions);
  const auto taper = [&](const List& faces, const Lists& about, const Values& angles, int chosen) {
    return Check(slot::QueryTaperInputIsValid, faces, about, angles, 0, chosen);
  };
  // An edge must border the face that is tapered about it, as rim borders side and front does not.
  // A face will do if it is tapered in the same call, like top in the third row; if it stays in
  // place it is refused.
  Expect({{"about an edge", kFine, taper({side}, {{rim}}, {0.1}, options)},
          {"about a surface", kFine, taper({side}, {{surface}}, {0.1}, options)},
          {"about a face that is tapered too", kFine, taper({side, top}, {{top}, {rim}}, {0.1, 0.1}, options)},
          {"about a face that stays", kWrong, taper({side}, {{top}}, {0.1}, options)},
          {"about an edge of others", kWrong, taper({side}, {{front}}, {0.1}, options)},
          {"about nothing", kWrong, taper({side}, {{}}, {0.1}, options)},
          {"without an angle", kWrong, taper({side}, {{rim}}, {}, options)},
          {"without options", kWrong, taper({side}, {{rim}}, {0.1}, 0)}});
  // One group is needed for each face. Here top passes in the group of side without being tapered
  // itself, unlike in the query above.
  Expect({{"groups", kFine, Check(slot::QueryTaperGroupsInputIsValid, List{side}, 0, 0, Lists{{rim, top}}, options)},
          {"too few", kWrong, Check(slot::QueryTaperGroupsInputIsValid, List{side}, 0, 0, Lists{}, options)},
          {"gone", kWrong, Check(slot::QueryTaperGroupsInputIsValid, List{side}, 0, 0, Lists{{dead}}, options)}});
}

// A referenced edge is not free to follow a face, in whichever instance it is seen.
TEST_F(EditsToCheck, ControlLaminarEdges) {
  const int free = EdgeAt(sheet, {100, 0, 0}), used = EdgeAt(sheet, {0, 100, 0}), face = FaceAt(sheet, {100, 100, 0});
  const int instance = part.Call(slot::CreateInstance, sheet, Double4x4());
  // The reference is made within an instance, while the query names the bare edge, which must
  // count as in use all the same.
  ASSERT_NE(0, part.Call(slot::CreateReference, used, instance));
  const auto control = [&](int edge, const List& faces) {
    LaminarEdgeControlData data;
    data.SetEdge(edge);
    data.SetEntities(faces);
    return Check(slot::QueryLaminarEdgeControlDataAreValid, Array<LaminarEdgeControlData>{data});
  };
  // Exactly one face is wanted, so the same face given twice is refused, and a face of another
  // body gets a result of its own. The last row is refused because of the reference made above.
  Expect({{"by its face", kFine, control(free, {face})},
          {"by a face of others", ResultTypeSeveralBodies, control(free, {top})},
          {"by two faces", kWrong, control(free, {face, face})},
          {"a face", kWrong, control(face, {face})},
          {"one in use", kWrong, control(used, {face})}});
}

TEST_F(EditsToCheck, OffsetFaces) {
  const int create = part.Call(slot::CreateCreateOffsetOptions), options = part.Call(slot::CreateOffsetFacesOptions);
  const int bottom = FaceAt(body, {50, 30, 0});
  const auto offset = [&](const Lists& masters, const Lists& offsets, const Values& values, int chosen) {
    return Check(slot::QueryCreateOffsetInputIsValid, masters, offsets, values, chosen);
  };
  // Masters and offsets pair up by position with one value for each pair; 20 is the distance from
  // bottom at z 0 to top at z 20. The faces of a group must share a body.
  Expect({{"a thickness", kFine, offset({{top}}, {{bottom}}, {20}, create)},
          {"across bodies", kWrong, offset({{top, elsewhere}}, {{bottom}}, {20}, create)},
          {"an edge", kWrong, offset({{rim}}, {{bottom}}, {20}, create)},
          {"no faces", kWrong, offset({{}}, {{bottom}}, {20}, create)},
          {"a value too many", kWrong, offset({{top}}, {{bottom}}, {20, 5}, create)},
          {"without options", kWrong, offset({{top}}, {{bottom}}, {20}, 0)}});
  using Dominances = Array<OffsetDominanceType>;
  Expect(
      {{"both alike", kFine,
        Check(slot::QueryOffsetDominancesAreValid, Dominances{OffsetDominanceTypeNone, OffsetDominanceTypeSymmetric})},
       {"one before the other", kWrong,
        Check(slot::QueryOffsetDominancesAreValid, Dominances{OffsetDominanceTypeFirst})}});
  // Here rim is refused for belonging to a solid, not for being an edge: the edge of a profile is
  // accepted at the end of this test.
  Expect({{"faces", kFine, Check(slot::QueryOffsetFacesInputIsValid, List{top, side}, options)},
          {"an edge of a solid", kWrong, Check(slot::QueryOffsetFacesInputIsValid, List{rim}, options)},
          {"nothing", kWrong, Check(slot::QueryOffsetFacesInputIsValid, List{}, options)}});

  // Edges of profiles go across themselves, in their plane.
  const std::vector<Vec3> corners{{0, 0, 0}, {60, 0, 0}, {60, 40, 0}};
  const int wire = MakeWire(corners, true), edge = EdgeAt(wire, {30, 0, 0});
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, List{wire}, origin, up, along));
  const auto towards = [&](int entity, const Direction& way) {
    return Check(slot::QueryOffsetDirectionDataAreValid, Array<OffsetDirectionData>{{entity, {30, 0, 0}, way}});
  };
  // The edge runs along x in the plane z = 0, which the profile supplies, so it can move in y. The
  // last row fails for its body and not for its direction, since front runs along x as well.
  Expect({{"across", kFine, towards(edge, {0, 1, 0})},
          {"along", kWrong, towards(edge, {1, 0, 0})},
          {"out of the plane", kWrong, towards(edge, {0, 0, 1})},
          {"nowhere", kWrong, towards(edge, {0, 0, 0})},
          {"of a solid", kWrong, towards(front, {0, 1, 0})}});
  // An edge could go to either side and is refused until the options say which. Both calls use the
  // same list; the direction stored in between makes the difference.
  EXPECT_EQ(ResultType(125), Check(slot::QueryOffsetFacesInputIsValid, List{edge}, options)) << "which way?";
  part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options,
            Array<OffsetDirectionData>{{edge, {30, 0, 0}, {0, 1, 0}}});
  EXPECT_EQ(kFine, Check(slot::QueryOffsetFacesInputIsValid, List{edge}, options));
}

TEST_F(EditsToCheck, DetachPreviewAndReport) {
  const auto detach = [&](const Lists& pairs) {
    return Check(slot::QueryDetachDataIsValid, OperationDetachData{pairs});
  };
  // A pair is a vertex and an edge that ends there: corner at {100, 0, 20} is an end of rim, the
  // origin is not. A bad pair, a face in place of the edge and a missing tag have different
  // results.
  Expect({{"an edge from its end", kFine, detach({{corner, rim}})},
          {"from another's end", ResultTypeConflict, detach({{VertexAt(body, {0, 0, 0}), rim}})},
          {"half a pair", ResultTypeConflict, detach({{corner}})},
          {"a face", ResultTypeGeometryUnfit, detach({{corner, top}})},
          {"something gone", kWrong, detach({{corner, dead}})}});

  const auto preview = [&](const List& seeds) {
    return Check(slot::QueryPreviewConfigureInputIsValid, OperationPreviewConfigureInputData{seeds});
  };
  const int edge = part.Call(slot::CreateReference, rim, 0), face = part.Call(slot::CreateReference, top, 0);
  Expect({{"an edge", kFine, preview({edge})},
          {"a face", ResultTypeNotAnEdge, preview({face})},
          {"two", ResultTypeNotAllowed, preview({edge, edge})},
          {"nothing selected", ResultTypeNotAllowed, preview({})}});
  // An empty list stands for the current selection, so the input that was refused a moment ago,
  // with nothing selected, is accepted now.
  part.Call(slot::AddSelectedReference, edge);
  EXPECT_EQ(kFine, preview({})) << "what is selected";

  SmallChangeData limits;
  EXPECT_EQ(kFine, Check(slot::QuerySmallChangeDataIsValid, limits));
  limits.distance = 0;
  EXPECT_EQ(kWrong, Check(slot::QuerySmallChangeDataIsValid, limits));
  EXPECT_EQ(kFine, Check(slot::QueryRadiateGroupsAreDisjoint, Array<RadiateGroup>{{{top}}, {{side}}}));
  EXPECT_EQ(kWrong, Check(slot::QueryRadiateGroupsAreDisjoint, Array<RadiateGroup>{{{top}}, {{side, top}}}));
  EXPECT_EQ(kWrong, Check(slot::QueryCornersAreNotFlared, List{top}, 0)) << "no corner";
}

TEST_F(EditsToCheck, PlaceBodies) {
  using Places = Array<Double4x4>;
  using Pairs = Array<TagIndexPair>;
  const auto place = [&](const List& bodies, const Places& places, const Pairs& pairs, const List& indices) {
    return Check(slot::QueryBodyPlacementsAreValid, bodies, places, pairs, indices, 0);
  };
  // The list {{}} holds one default placement and {} holds none, too few for one body. Pairs count
  // the bodies from 0, so {top, 1} points past the single body.
  Expect({{"one on a face", kFine, place({other}, {{}}, {{top, 0}}, {0})},
          {"a place too few", kWrong, place({other}, {}, {{top, 0}}, {0})},
          {"no such body", kWrong, place({other}, {{}}, {{top, 1}}, {0})},
          {"a pair twice", kWrong, place({other}, {{}}, {{top, 0}, {top, 0}}, {0})},
          {"an edge", kWrong, place({other}, {{}}, {{rim, 0}}, {0})},
          {"an index twice", kWrong, place({other}, {{}}, {{top, 0}}, {0, 0})}});
  // Options of 0 are accepted here, but a tag that names nothing is not. The number after the
  // flags is how many there must be. The unseen body has to be asked about before the reference
  // below is made.
  Expect({{"faces and a body", kFine, Check(slot::QueryFacesAndBodyAreValid, List{top, side}, List{other}, 0)},
          {"two bodies", kWrong, Check(slot::QueryFacesAndBodyAreValid, List{top}, List{other, body}, 0)},
          {"unknown options", kWrong, Check(slot::QueryFacesAndBodyAreValid, List{top}, List{other}, dead)},
          {"flags", kFine, Check(slot::QueryFlagsAreBoolean, List{0, 1, 1}, 3)},
          {"no flag", kWrong, Check(slot::QueryFlagsAreBoolean, List{0, 2}, 2)},
          {"a flag too few", kWrong, Check(slot::QueryFlagsAreBoolean, List{0}, 2)},
          {"a body to name", kFine, Check(slot::QueryBodyAndIdentifierAreValid, body, 0, 0)},
          {"a face to name", kWrong, Check(slot::QueryBodyAndIdentifierAreValid, top, 0, 0)},
          {"an unseen body", kFine, Check(slot::QueryBodyIsUnseen, other, 0)}});
  // A reference to one face is enough for the whole body to count as seen, which reverses the
  // answer given above.
  const int reference = part.Call(slot::CreateReference, elsewhere, 0);
  Expect({{"a body that was seen", kWrong, Check(slot::QueryBodyIsUnseen, other, 0)},
          {"a plain body", kFine, Check(slot::QueryBodyIsNotConstruction, other, reference)},
          {"without an object", kWrong, Check(slot::QueryBodyIsNotConstruction, other, 0)},
          {"free geometry", kFine, Check(slot::QueryGeometryIsFree, surface, body, 0)},
          {"geometry in use", ResultTypeNoSuchGeometry,
           Check(slot::QueryGeometryIsFree, VOVERAD019::BXUtils().EntityGetGeometry(top), body, 0)}});
}

TEST_F(EditsToCheck, KnowRoundAndCutEdges) {
  const int round = MakeFilletBlock(3), cut = MakeChamferBlock(5);
  // A rounding of radius 3 between x 100 and z 20 has its axis at x 97 and z 17. Its middle is 3 *
  // 0.707 = 2.12 further out each way, at x 99.12 and z 19.12.
  const int blend = FaceAt(round, {97 + 3 * std::sqrt(0.5), 30, 17 + 3 * std::sqrt(0.5)});
  ChamferData chamfer;
  // A cut of 5 runs from {95, 30, 20} to {100, 30, 15}, so its middle is {97.5, 30, 17.5}, and
  // {100, 30, 5} is still on the side face.
  chamfer.chamferFace = FaceAt(cut, {97.5, 30, 17.5});
  chamfer.unders = {{TopFace(cut)}, {FaceAt(cut, {100, 30, 5})}};
  chamfer.params = {5, 5};
  chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
  chamfer.chamferType = ChamferTypeEdgeOffset;
  const auto isBlend = [&](bool labelledOnly, bool any, int face) {
    return Check(slot::QueryEntityIsBlend, labelledOnly, any, face);
  };
  Expect({{"a blend", kFine, isBlend(false, true, blend)},
          {"a blend, as nothing", kWrong, isBlend(false, false, blend)},
          {"a plane", kWrong, isBlend(true, true, top)},
          {"no blends", kWrong, Check(slot::QueryFacesAreLabelledBlends, List{}, 0)},
          {"a plane among blends", kWrong, Check(slot::QueryFacesAreLabelledBlends, List{top}, 0)},
          {"a chamfer that nobody has named", kWrong, Check(slot::QueryFaceIsChamfer, chamfer.chamferFace)},
          {"a plane as a chamfer", kWrong, Check(slot::QueryFaceIsChamfer, top)}});
  // The query goes by the name that MakeChamfer gives and not by the shape: the same face was
  // refused in the table above and passes now.
  part.Call(slot::MakeChamfer, chamfer);
  EXPECT_EQ(kFine, Check(slot::QueryFaceIsChamfer, chamfer.chamferFace));
  EXPECT_EQ(kFine, Check(slot::QueryChamferDataListIsValid, Array<ChamferData>{chamfer}));
  EXPECT_EQ(kFine, Check(slot::QueryChamferChainsAreIdentified, Array<Array<ChamferData>>{{chamfer}}));
}
