/*
 * Drives the blend and laminar edge slots through a hosted interaction and checks what they leave
 * in the model. A typical test builds a small body, looks up its faces and edges by points lying
 * on them, makes a call through the part, then reads Result together with the geometry, the labels
 * or the returned chains. Refusals carry as much weight as successes: where one good item is sent
 * along with a bad one, neither may leave a trace. The option tests also check how settings reach
 * the toolkit.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "Hosted.h"
#include "LinearDrag.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/LaminarEdge.h"
#include "host/slots/Mark.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "kernel/bx.h"
#include "modelling/options/IdentifyBlendsOptions.h"
#include "support/Interaction.h"
#include "support/Turned.h"

using namespace QOR;
using VOVERAD019::KYMUtils;

namespace {

// Fills in a complete description and touches no model. Each side has its own list of unders,
// orientation and size, so the two entries in each array belong together by position. The tests
// spoil one field at a time, which works because everything else here is valid.
BlendData BlendOn(int face, int under, int otherUnder) {
  BlendData blend;
  blend.SetBlendFace(face);
  blend.SetBlendUnders({{under}, {otherUnder}});
  blend.SetBlendOrientationTypes({BlendOrientationTypeBehind, BlendOrientationTypeBehind});
  blend.SetBlendParameterType(BlendParameterTypeFaceOffset);
  blend.SetBlendParameters({5, 5});
  return blend;
}

// Leaves the sense unset, so a control made here reads back as EdgeSenseTypeWithoutSense. Tests
// that need the other direction call SetSense afterwards.
LaminarEdgeControlData Control(int edge, int entity, double offset) {
  LaminarEdgeControlData control;
  control.SetEdge(edge);
  control.SetEntities({entity});
  control.SetOffsetValue(offset);
  return control;
}

}  // namespace

TEST(BlendLabels, AreSetAllOrNone) {
  Hosted hosted;
  const int block = MakeBlock(), top = TopFace(block);
  const int left = FaceAt(block, {0, 30, 10}), right = FaceAt(block, {100, 30, 10});
  const auto isLabelled = [block] { return KYMUtils::BodyHasBlendRelations(kNewestVersion, block); };
  const BlendData good = BlendOn(top, left, right);
  BlendData bad[7];
  // Each of the seven starts as a valid label for the left face and then loses exactly one thing,
  // so a refusal can be put down to that one field.
  for (BlendData& blend : bad) blend = BlendOn(left, top, right);
  bad[0].SetBlendUnders({});
  bad[1].SetBlendOrientationTypes({BlendOrientationTypeBehind});
  bad[2].SetBlendOrientationTypes({BlendOrientationTypeBehind, BlendOrientationTypeUnknown});
  bad[3].SetBlendParameters({});
  bad[4].SetBlendParameterType(BlendParameterTypeNone);
  bad[5].SetBlendConvexityType(BlendConvexityType(3));
  bad[6].SetBlendParameters({-5, -5});
  for (const BlendData& blend : bad) {
    // The good label goes first. If labels were written one by one as they were checked, the top
    // would already carry its label when the second was refused, and isLabelled would see it.
    hosted.part.Call(slot::MakeBlends, Array<BlendData>{good, blend}, 0);
    EXPECT_EQ(ResultTypeNotFound, hosted.part.Result()) << &blend - bad;
    EXPECT_FALSE(isLabelled()) << &blend - bad;
  }
  hosted.part.Call(slot::MakeBlends, Array<BlendData>{good}, 0);
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_TRUE(isLabelled());
  // The 0 names no face. The label on the top must outlast this call, so deletion is all or none
  // as well.
  hosted.part.Call(slot::DeleteBlendLabels, Array<int>{top, 0}, 0);
  EXPECT_EQ(ResultTypeFailed, hosted.part.Result());
  EXPECT_TRUE(isLabelled());
  hosted.part.Call(slot::DeleteBlendLabels, Array<int>{top}, 0);
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_FALSE(isLabelled());
}

// One size or two equal ones are taken as a radius. Zero, negative, unequal and NaN sizes are
// refused, and the fillet then keeps the 5 it was built with.
TEST(Blends, TakeARadiusOrNothing) {
  const struct {
    Array<double> parameters;
    ResultType expected;
    double radius;
  } cases[] = {{{8, 8}, ResultTypeSuccess, 8},  {{8}, ResultTypeSuccess, 8},       {{0, 0}, ResultTypeNotFound, 5},
               {{8, 3}, ResultTypeNotFound, 5}, {{-8, -8}, ResultTypeNotFound, 5}, {{NAN}, ResultTypeNotFound, 5}};
  for (const auto& c : cases) {
    Hosted hosted;
    // The middle of the fillet's arc. Its axis runs at x = 95, z = 15, so the point at 45 degrees
    // is 5 * (1 - 0.7071) = 1.46 short of both old faces, at x = 98.54, z = 18.54.
    const int block = MakeFilletBlock(5),
              blend = FaceAt(block, {100 - 5 * (1 - M_SQRT1_2), 30, 20 - 5 * (1 - M_SQRT1_2)});
    Array<Array<BlendData>> chains;
    ASSERT_EQ(1, hosted.part.Call(slot::IdentifyBlends, Array<int>{blend}, BlendIdentifyTypeBlends, 0, chains));
    // The description that was found is changed and sent back, so the blend face and its unders
    // are already right and the size alone is on trial.
    chains[0][0].SetBlendParameters(c.parameters);
    hosted.part.Call(slot::CreateBlends, chains[0]);
    EXPECT_EQ(c.expected, hosted.part.Result()) << c.parameters[0];
    // A fillet of radius r takes a square less a quarter circle off the 100 by 60 by 20 block,
    // along 60. Radius 8 leaves about 119175.9, and the untouched 5 leaves about 119678.1.
    EXPECT_NEAR(120000 - 60 * c.radius * c.radius * (1 - M_PI_4), Volume(block), 1e-3) << c.parameters[0];
  }
}

TEST(BlendRadiusChangeBehaviour, IsForRoundBlends) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int top = TopFace(MakeBlock());
  // The top of a plain block is flat, so a real behaviour finds no round blend to belong to. None
  // is accepted on the same face, since it asks for nothing to be kept.
  part.Call(slot::BlendAttributeSetRadiusChangeBehaviourType, top, BlendRadiusChangeBehaviourTypeUnders);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  part.Call(slot::BlendAttributeSetRadiusChangeBehaviourType, top, BlendRadiusChangeBehaviourTypeNone);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(BlendRadiusChangeBehaviourTypeNone, part.Call(slot::BlendAttributeGetRadiusChangeBehaviourType, top));
}

TEST(IdentifyBlends, TellsWhatRestsOnWhat) {
  Hosted hosted;
  const int block = MakeFilletBlock(5), top = TopFace(block), side = FaceAt(block, {100, 30, 10});
  const int fillet = FaceAt(block, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  const struct {
    const char* what;
    int face;
    BlendIdentifyType type;
    bool isFound;
  } cases[] = {
      {"the fillet", fillet, BlendIdentifyTypeBlends, true},
      {"its chain", fillet, BlendIdentifyTypeExclusiveChain, true},
      {"what rests on the top", top, BlendIdentifyTypeDependentBlends, true},
      {"the bottom", FaceAt(block, {50, 30, 0}), BlendIdentifyTypeBlends, false},
      {"what rests on the bottom", FaceAt(block, {50, 30, 0}), BlendIdentifyTypeDependentBlends, false},
  };
  // Finding nothing is an answer and not a failure: the bottom gives a count of 0 and no chains,
  // yet the result is still success.
  for (const auto& c : cases) {
    Array<Array<BlendData>> chains;
    EXPECT_EQ(c.isFound ? 1 : 0, hosted.part.Call(slot::IdentifyBlends, Array<int>{c.face}, c.type, 0, chains))
        << c.what;
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << c.what;
    // Has to be an ASSERT, because chains[0][0] is read below.
    ASSERT_EQ(c.isFound ? 1 : 0, chains.GetSize()) << c.what;
    if (!c.isFound) continue;
    const BlendData& blend = chains[0][0];
    EXPECT_EQ(fillet, blend.GetBlendFace()) << c.what;
    EXPECT_DOUBLE_EQ(5, blend.GetBlendParameters()[0]) << c.what;
    // Compared as a set, since the test does not rely on which under comes first.
    const std::set<int> unders = {blend.GetBlendUnders()[0][0], blend.GetBlendUnders()[1][0]};
    EXPECT_EQ((std::set<int>{top, side}), unders) << c.what;
  }
}

// A question, however much it tries out.
TEST(IdentifyBlends, ChangesNothingSinceTheLastMark) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeFilletBlock(5), fillet = FaceAt(block, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  const int options = part.Call(slot::CreateIdentifyBlendsOptions);
  part.Call(slot::IdentifyBlendsOptionsSetBlendRecognitionMethod, options, BlendRecognitionMethodInferConsumedUnders);
  part.Call(slot::CreateReference, fillet, 0);
  const int mark = part.Call(slot::CreateMark);
  Array<Array<BlendData>> chains;
  EXPECT_EQ(1, part.Call(slot::IdentifyBlends, Array<int>{fillet}, BlendIdentifyTypeBlends, options, chains));
  // Starts out false, so the check below passes only if the call itself sets it.
  bool isUnchanged = false;
  EXPECT_EQ(mark, part.Call(slot::GetCurrentMark, isUnchanged));
  EXPECT_TRUE(isUnchanged);
}

TEST(IdentifyBlendsOptions, RefuseOthers) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int options = part.Call(slot::CreateIdentifyBlendsOptions);
  EXPECT_FALSE(part.Call(slot::IdentifyBlendsOptionsGetUseRadiusRatioForMutualDependency, options));
  // An id that names no options still gets an answer, and it is true where fresh options say
  // false. The value alone cannot show that the call failed, so Result has to be read.
  EXPECT_TRUE(part.Call(slot::IdentifyBlendsOptionsGetUseRadiusRatioForMutualDependency, 1 << 30));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  // These options exist but are of another kind, which gives NotAllowed, where an unknown id gives
  // NotFound.
  const int others = part.Call(slot::CreateCutOptions);
  part.Call(slot::IdentifyBlendsOptionsSetIdentifyLabelledBlends, others, false);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  // Holds one empty chain beforehand, so a size of 0 afterwards proves that the refused call
  // cleared it.
  Array<Array<BlendData>> chains = {{}};
  part.Call(slot::IdentifyBlends, Array<int>{}, BlendIdentifyTypeBlends, others, chains);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  EXPECT_EQ(0, chains.GetSize());
}

TEST(IdentifyBlendsOptions, LeaveWhatTheHostHasNoSayIn) {
  using VOVERAD019::IdentifyBlendsSettings;
  const LiveInteraction interaction;
  auto* const options = VOVERAD019::IdentifyBlendsOptions::Create(interaction);
  options->Set(&IdentifyBlendsSettings::identifyUnLabelledBlends, false);
  options->Set(&IdentifyBlendsSettings::optimiseChainType, IdentifyBlendsOptimiseChainTypeForDelete);
  // Filled beforehand with values the options were never given. GetOptions must write its own
  // settings over the structure and leave the tolerance and the chamfer flag as they stand.
  VOVERAD019::KYMIdentifyBlendsOptions settings{.tolerance = 1e-3, .identifyChamfers = true};
  options->GetOptions(settings);
  EXPECT_FALSE(settings.identifyUnLabelledBlends);
  EXPECT_EQ(KYM::ChainOrder::DependentsFirst, settings.optimiseChainToken);
  EXPECT_TRUE(settings.identifyChamfers);
  EXPECT_EQ(1e-3, settings.tolerance);
  // An unknown value is not translated, so the token written by the earlier GetOptions call stays
  // in place.
  options->Set(&IdentifyBlendsSettings::optimiseChainType, IdentifyBlendsOptimiseChainType(7));
  options->GetOptions(settings);
  EXPECT_EQ(KYM::ChainOrder::DependentsFirst, settings.optimiseChainToken) << "7 is unknown";
}

// Three bends; the end stands 10 above the first face.
struct BentStrip {
  Hosted hosted;
  int strip = 0, floor = 0, end = 0;

  // Sweeps an open wire 30 along y, which turns the same body into a sheet with free edges. The
  // floor runs from x = 0 to 100 at z = 0, and the end hangs above it at x = 50, z = 10. Points at
  // y = 15 are halfway along the sweep.
  BentStrip() {
    const Vec3 profile[] = {{0, 0, 0}, {100, 0, 0}, {100, 0, 50}, {50, 0, 50}, {50, 0, 10}};
    strip = MakeWire(profile, false);
    const BX_VECTOR_s along = {{0, 30, 0}};
    BX_BODY_sweep(strip, &along, 0, nullptr, nullptr, nullptr);
    floor = FaceAt(strip, {20, 15, 0});
    end = EdgeAt(strip, {50, 15, 10});
  }
};

TEST(LaminarEdgeControls, BringEdgesToTheirDistances) {
  BentStrip c;
  c.hosted.part.Call(slot::CreateLaminarEdgeControls, Array<LaminarEdgeControlData>{Control(c.end, c.floor, 13)});
  EXPECT_EQ(ResultTypeSuccess, c.hosted.part.Result());
  EXPECT_NE(0, EdgeAt(c.strip, {50, 15, 13}));
}

// A round rim can come no nearer to its axis than that.
TEST(LaminarEdgeControls, RefuseWhatIsBeyondTheAxis) {
  Hosted hosted;
  const int body = MakeCounterbored(), options = hosted.part.Call(slot::CreateDeleteFacesOptions);
  hosted.part.Call(slot::DeleteFacesOptionsSetHealAction, options, DeleteFacesOptionsHealActionLaminar);
  // Taking the wall out with the laminar heal action leaves its rim at z = 14 as a free edge,
  // which is what a control needs.
  hosted.part.Call(slot::DeleteFaces, Array<int>{FaceAt(body, {55, 30, 7})}, options);
  // Measured inwards from the wall at x = 58, an offset of 9 would put the rim at x = 49, past the
  // axis. An offset of 2 puts it at x = 56, where it is looked for in the end.
  LaminarEdgeControlData control = Control(EdgeAt(body, {55, 30, 14}), FaceAt(body, {58, 30, 17}), 9);
  control.SetSense(EdgeSenseTypeWithSense);
  const std::string before = Dump(body);
  hosted.part.Call(slot::CreateLaminarEdgeControls, Array<LaminarEdgeControlData>{control});
  EXPECT_EQ(ResultTypeFailed, hosted.part.Result());
  EXPECT_EQ(before, Dump(body));
  control.SetOffsetValue(2);
  hosted.part.Call(slot::CreateLaminarEdgeControls, Array<LaminarEdgeControlData>{control});
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NE(0, EdgeAt(body, {56, 30, 14}));
}

// The floor is dragged down by 3. With -10, or with 10 and the sense reversed, the end keeps its
// distance and goes from 10 to 7. With 0 the control is on an edge that lies in the floor, so the
// end has none and stays at 10. The floor's own edge reaches -3 in each case.
TEST(LaminarEdgeControls, FollowTheirFace) {
  for (const double offset : {-10, 0, 10}) {
    BentStrip c;
    const int ofFloor = EdgeAt(c.strip, {0, 15, 0});
    LaminarEdgeControlData control = Control(offset == 0 ? ofFloor : c.end, c.floor, offset);
    if (offset > 0) control.SetSense(EdgeSenseTypeWithSense);
    c.hosted.part.Call(slot::MakeLaminarEdgeControls, Array<LaminarEdgeControlData>{control}, 0);
    c.hosted.part.Call(slot::AddSelectedReference, c.hosted.part.Call(slot::CreateReference, c.floor, 0));
    ASSERT_TRUE(StartLinearDrag(c.hosted.part, {0, 0, -3}));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(c.hosted.part, {0, 0, -3}));
    EXPECT_NE(0, EdgeAt(c.strip, {50, 15, offset == 0 ? 10.0 : 7.0})) << offset;
    EXPECT_NE(0, EdgeAt(c.strip, {0, 15, -3})) << offset;
  }
}

TEST(LaminarEdgeControls, AreKeptByEdgesOfSheets) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int sheet = MakeSheet(100, 60), block = MakeBlock();
  const int face = FaceAt(sheet, {50, 30, 0}), edge = EdgeAt(sheet, {50, 0, 0}), across = EdgeAt(sheet, {50, 60, 0});
  const int ordinary = EdgeAt(block, {50, 0, 0});
  const int left = EdgeAt(sheet, {0, 30, 0});
  const struct {
    LaminarEdgeControlData second;
    ResultType result;
  } refused[] = {
      {Control(ordinary, across, 1), ResultTypeNotFound},
      {Control(left, left, 1), ResultTypeFailed},
      {Control(1 << 30, left, 1), ResultTypeFailed},
  };
  for (const auto& c : refused) {
    part.Call(slot::MakeLaminarEdgeControls, Array<LaminarEdgeControlData>{Control(edge, across, 60), c.second}, 0);
    EXPECT_EQ(c.result, part.Result());
    // With nullptr the call just counts. Asking the face covers its edges, so 0 means that the
    // valid first control was not kept either.
    EXPECT_EQ(0, part.Call(slot::EntityGetLaminarEdgeControls, face, nullptr));
  }
  part.Call(slot::CreateLaminarEdgeControls, Array<LaminarEdgeControlData>{refused[0].second});
  EXPECT_EQ(ResultTypeNotFound, part.Result());

  LaminarEdgeControlData inwards = Control(left, across, 3);
  inwards.SetSense(EdgeSenseTypeWithSense);
  part.Call(slot::MakeLaminarEdgeControls, Array<LaminarEdgeControlData>{Control(edge, across, 60), inwards}, 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(1, part.Call(slot::EntityGetLaminarEdgeControls, edge, nullptr));
  Array<LaminarEdgeControlData> controls;
  ASSERT_EQ(2, part.Call(slot::EntityGetLaminarEdgeControls, face, &controls)) << "the face has those of its edges";
  // Picked by edge, so the order in which the controls come back does not matter.
  const LaminarEdgeControlData& control = controls[controls[0].GetEdge() == edge ? 0 : 1];
  EXPECT_EQ(Array<int>{across}, control.GetEntities());
  EXPECT_EQ(60, control.GetOffsetValue());
  EXPECT_EQ(EdgeSenseTypeWithoutSense, control.GetSense());
  const LaminarEdgeControlData& other = controls[controls[0].GetEdge() == edge ? 1 : 0];
  EXPECT_EQ(3, other.GetOffsetValue());
  EXPECT_EQ(EdgeSenseTypeWithSense, other.GetSense());

  // The first edge does have a control, but the ordinary edge and the unknown id spoil the call,
  // so both controls must still be there.
  part.Call(slot::DeleteLaminarEdgeControls, Array<int>{edge, ordinary, 1 << 30}, 0);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(2, part.Call(slot::EntityGetLaminarEdgeControls, face, nullptr));
  part.Call(slot::DeleteLaminarEdgeControls, Array<int>{edge}, 0);
  EXPECT_EQ(1, part.Call(slot::EntityGetLaminarEdgeControls, face, nullptr));
}
