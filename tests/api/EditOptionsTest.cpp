/*
 * Sets the options of edit operations through the slots and checks what becomes of them: whether
 * they survive saving and reading, whether refused values leave them alone, whether they report
 * changes, and what the toolkit does when given them. The fixture provides a block with its top,
 * bottom and side, and an interaction in `part`. ReadBack gives a second interaction with its own
 * tags, so entities are compared within the copy and not with the first one. Where a slot does not
 * tell enough, SettingsOf or Inside looks into the interaction itself.
 */
#include <cmath>
#include <functional>
#include <limits>

#include "HostedOptions.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "features/ModelDataCache.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/slots/Blend.h"
#include "host/slots/Chamfer.h"
#include "host/slots/Connector.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Feature.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/Replace.h"
#include "host/slots/Shell.h"
#include "host/slots/Taper.h"
#include "modelling/options/KYMDeleteFacesOptions.h"
#include "modelling/options/ShellOptions.h"

using namespace QOR;

namespace {

struct EditOptions : HostedOptions {
  template <class Options>
  const auto& SettingsOf(int interaction, int options) const {
    // Goes past the slots to the settings held for these options, so a test can see or hand on
    // what the interaction really stored.
    return Find<Options>(interaction, options).GetSettings();
  }
};

}  // namespace

TEST_F(EditOptions, ComeBackFromAFile) {
  // Nothing below asks for the instance or the reorder options; they are there to be written and
  // read along with the rest.
  part.Call(slot::CreateInstance, block, Double4x4());
  part.Call(slot::CreateReorderBlendsOptions);

  const int remove = part.Call(slot::CreateDeleteFacesOptions);
  BlendData blend;
  blend.blendFace = side;
  // The second list ends in a 0, so an empty tag among real ones has to pass through the file as
  // well.
  blend.blendUnders = {{top}, {bottom, 0}};
  const int surface = VOVERAD019::BXUtils().PlaneCreate({0, 0, 20}, {0, 0, 1});
  part.Call(slot::DeleteFacesOptionsSetIncludeDependentBlends, remove, false);
  part.Call(slot::DeleteFacesOptionsSetBlendRecognitionMethod, remove, BlendRecognitionMethodInferConsumedUnders);
  part.Call(slot::DeleteFacesOptionsSetMethods, remove, Array<int>{7, 8}, Array<int>{1, 2});
  part.Call(slot::DeleteFacesOptionsSetBlendData, remove, Array<BlendData>{blend});
  part.Call(slot::DeleteFacesOptionsSetBlendFaces, remove, Array<int>{side});
  // The first cap uses a named delete type and the second the bare number 7. The first must come
  // back as it was, while the 7 is expected back as BlendCapDeleteTypeSecond.
  part.Call(slot::DeleteFacesOptionsSetBlendCaps, remove,
            Array<BlendCapData>{{side, top, BlendCapDeleteTypeFirst}, {side, surface, BlendCapDeleteType(7)}});
  // Each surface goes with the list at the same position: `surface` caps no face, and `top` caps
  // `side`.
  part.Call(slot::DeleteFacesOptionsSetCappedFaces, remove, Array<int>{surface, top}, Array<Array<int>>{{}, {side}});

  const int shell = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetShellType, shell, ShellTypeSymmetric);
  part.Call(slot::ShellOptionsSetPierceFaces, shell, Array<int>{top});
  part.Call(slot::ShellOptionsSetLocalFaces, shell, Array<int>{bottom}, ShellLocalFaceTypeExclude);
  // An offset of 0 is a real value for its face and must not be dropped on the way.
  part.Call(slot::ShellOptionsSetOffsetInFaces, shell, Array<int>{side, bottom}, Array<double>{0, 2.5});

  const int offset = part.Call(slot::CreateOffsetFacesOptions);
  const int edge = EdgeAt(block, {50, 0, 0});
  // The direction has length 2 on purpose; it is expected back as (0, -1, 0).
  part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, offset,
            Array<OffsetDirectionData>{{edge, {50, 0, 0}, {0, -2, 0}}});

  const int make = part.Call(slot::CreateMakeOffsetOptions);
  const Array<OffsetDominanceType> dominances = {OffsetDominanceTypeSecond, OffsetDominanceTypeSymmetric};
  part.Call(slot::MakeOffsetOptionsSetMaxDeviation, make, 1e-3);
  part.Call(slot::MakeOffsetOptionsSetOffsetDominances, make, dominances);
  part.Call(slot::MakeOffsetOptionsSetAlignments, make, Array<AlignmentType>{AlignmentTypeAligned});

  const int identify = part.Call(slot::CreateIdentifyBlendsOptions);
  part.Call(slot::IdentifyBlendsOptionsSetIdentifyLabelledBlends, identify, false);
  part.Call(slot::IdentifyBlendsOptionsSetOptimiseChainType, identify, IdentifyBlendsOptimiseChainTypeForDelete);
  part.Call(slot::IdentifyBlendsOptionsSetBlendRecognitionMethod, identify, BlendRecognitionMethodInferConsumedUnders);

  const int chamfers = part.Call(slot::CreateIdentifyChamfersOptions), cut = part.Call(slot::CreateEditChamfersOptions);
  part.Call(slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, chamfers, true);
  part.Call(slot::EditChamfersOptionsSetMaintainShell, cut, false);
  part.Call(slot::EditChamfersOptionsSetReblendFaces, cut, Array<int>{side, top});

  // From here on everything is asked of the copy, whose options are found by their type because
  // their tags are not known beforehand.
  InteractionHandle copy = ReadBack();
  const int tag = copy.Tag();

  const int readRemove = OnlyOne(copy, ObjectTypeDeleteFacesOptions);
  Array<BlendCapData> caps;
  copy.Call(slot::DeleteFacesOptionsGetBlendCaps, readRemove, caps);
  // Fatal, since the lines after it index both caps.
  ASSERT_EQ(2, caps.GetSize());
  EXPECT_EQ(BlendCapDeleteTypeFirst, caps[0].deleteType);
  EXPECT_EQ(BlendCapDeleteTypeSecond, caps[1].deleteType);
  Array<int> blendFaces;
  copy.Call(slot::DeleteFacesOptionsGetBlendFaces, readRemove, blendFaces);
  // The cap and the list of blend faces both named `side`, so both must now name one and the same
  // face, and that face must not be the original.
  EXPECT_EQ(Array<int>{caps[0].blendTag}, blendFaces) << "in the copy of the body";
  EXPECT_NE(side, caps[0].blendTag);

  const auto& read = SettingsOf<VOVERAD019::ShellOptions>(tag, OnlyOne(copy, ObjectTypeShellOptions));
  EXPECT_EQ(ShellTypeSymmetric, read.type);
  EXPECT_EQ(ShellLocalFaceTypeExclude, read.localFaceType);
  // The outer parentheses keep the comma within the braces from splitting the macro's arguments.
  EXPECT_EQ((std::vector<double>{0, 2.5}), read.inwards.offsets);
  Array<OffsetDirectionData> directions;
  // The slot returns the number of entries as well as filling the array.
  ASSERT_EQ(1, copy.Call(slot::OffsetFacesOptionsGetOffsetDirectionData, OnlyOne(copy, ObjectTypeOffsetFacesOptions),
                         &directions));
  EXPECT_EQ(Direction(0, -1, 0), directions[0].direction) << "of unit length";
  const int readIdentify = OnlyOne(copy, ObjectTypeIdentifyBlendsOptions);
  EXPECT_FALSE(copy.Call(slot::IdentifyBlendsOptionsGetIdentifyLabelledBlends, readIdentify));
  EXPECT_EQ(BlendRecognitionMethodInferConsumedUnders,
            copy.Call(slot::IdentifyBlendsOptionsGetBlendRecognitionMethod, readIdentify));
  const int readMake = OnlyOne(copy, ObjectTypeMakeOffsetOptions);
  EXPECT_EQ(1e-3, copy.Call(slot::MakeOffsetOptionsGetMaxDeviation, readMake));
  Array<OffsetDominanceType> readDominances;
  copy.Call(slot::MakeOffsetOptionsGetOffsetDominances, readMake, &readDominances);
  EXPECT_EQ(dominances, readDominances);

  const int readChamfers = OnlyOne(copy, ObjectTypeIdentifyChamfersOptions);
  // This was never set above, so the value the options started with has to come back too, next to
  // the one that was changed.
  EXPECT_TRUE(copy.Call(slot::IdentifyChamfersOptionsGetIdentifyLabelledChamfers, readChamfers));
  EXPECT_TRUE(copy.Call(slot::IdentifyChamfersOptionsGetIdentifyUnlabelledChamfers, readChamfers));
  const int readCut = OnlyOne(copy, ObjectTypeEditChamfersOptions);
  EXPECT_FALSE(copy.Call(slot::EditChamfersOptionsGetMaintainShell, readCut));
  // The count alone is wanted, so no array is passed.
  EXPECT_EQ(2, copy.Call(slot::EditChamfersOptionsGetReblendFaces, readCut, nullptr));
}

// Puts two awkward things into the file: a curve that belongs to no body, and a find level given
// as a bare number.
TEST_F(EditOptions, LetEverythingBeSaved) {
  const int line = VOVERAD019::BXUtils().LineCreate({0, 0, 0}, {1, 0, 0});
  const int wires = part.Call(slot::CreateCreateWireBodiesOptions);
  // The two arrays are parallel: end 0 of the line is connected to end 1 of the block's edge.
  part.Call(slot::CreateWireBodiesOptionsSetConnectedEnds, wires, Array<TagIndexPair>{{line, 0}},
            Array<TagIndexPair>{{EdgeAt(block, {50, 0, 0}), 1}});
  GeometricFindData levels;
  part.Call(slot::GetGeometricFindData, levels);
  // The 9 is stored in the session as given, and the copy must show GeometricFindLevelNone in its
  // place.
  levels.SetFindLevel(GeometricFindRelationshipTypeIdentical, GeometricFindGeometryTypePlane, GeometricFindLevel(9));
  part.Call(slot::SetGeometricFindData, levels);

  InteractionHandle copy = ReadBack();
  Array<TagIndexPair> first, second;
  copy.Call(slot::CreateWireBodiesOptionsGetConnectedEnds, OnlyOne(copy, ObjectTypeCreateWireBodiesOptions), first,
            second);
  ASSERT_EQ(1, second.GetSize());
  EXPECT_EQ(VOVERAD019::EntityClass::Line, VOVERAD019::BXUtils().EntityGetGeometryClass(first[0].tag))
      << "a curve in no body";
  EXPECT_EQ(1, second[0].index);
  // Overwrites the levels taken from the first interaction, so the check below looks at the
  // copy's.
  copy.Call(slot::GetGeometricFindData, levels);
  EXPECT_EQ(GeometricFindLevelNone,
            levels.GetFindLevel(GeometricFindRelationshipTypeIdentical, GeometricFindGeometryTypePlane));
}

// Names a loose line in six kinds of options, then reads the file back with `false`. The options
// themselves must survive while their entries for the line go.
TEST_F(EditOptions, LeaveBehindWhatIsInNoBody) {
  const int line = VOVERAD019::BXUtils().LineCreate({0, 0, 0}, {1, 0, 0});
  const int chamfers = part.Call(slot::CreateEditChamfersOptions), shell = part.Call(slot::CreateShellOptions);
  // The line stands before a face that is in the block, so the entry after a dropped one must be
  // kept.
  part.Call(slot::EditChamfersOptionsSetReblendFaces, chamfers, Array<int>{line, top});
  part.Call(slot::ShellOptionsSetOffsetInFaces, shell, Array<int>{line}, Array<double>{5});
  part.Call(slot::FeatureRemoveTopolsOptionsSetBoundaryEdges, part.Call(slot::CreateFeatureRemoveTopolsOptions),
            Array<int>{line});
  part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, part.Call(slot::CreateOffsetFacesOptions),
            Array<OffsetDirectionData>{{line, {}, {1, 0, 0}}});
  part.Call(slot::TaperOptionsSetPartingData, part.Call(slot::CreateTaperOptions), line, Array<int>{});
  BlendData blend;
  blend.blendFace = line;
  part.Call(slot::DeleteFacesOptionsSetBlendData, part.Call(slot::CreateDeleteFacesOptions), Array<BlendData>{blend});

  InteractionHandle copy = ReadBack(false);
  // Of the line and the top, just the top is left.
  EXPECT_EQ(1,
            copy.Call(slot::EditChamfersOptionsGetReblendFaces, OnlyOne(copy, ObjectTypeEditChamfersOptions), nullptr));
  // The sole entry was for the line, so the options come back with none.
  EXPECT_EQ(0, copy.Call(slot::OffsetFacesOptionsGetOffsetDirectionData, OnlyOne(copy, ObjectTypeOffsetFacesOptions),
                         nullptr));
}

TEST_F(EditOptions, ReportOnlyWhatIsNew) {
  const int cut = part.Call(slot::CreateEditChamfersOptions);
  VOVERAD019::Interaction& interaction = *Inside(part.Tag());
  part.Call(slot::EditChamfersOptionsSetReblendFaces, cut, Array<int>{top});
  // Lowers the flag after creation and the first setting, so that it can be raised only by the
  // calls that follow.
  interaction.ResetObjectActionReceived();
  // The same face again is no change. Nor is the `true` below, as the options start out
  // maintaining the shell.
  part.Call(slot::EditChamfersOptionsSetReblendFaces, cut, Array<int>{top});
  part.Call(slot::EditChamfersOptionsSetMaintainShell, cut, true);
  EXPECT_FALSE(interaction.GetObjectActionReceived());
  // An edge that is no chamfer is refused, and a refused call must not count as an action either.
  part.Call(slot::EditChamfersOptionsSetFacesToRechamfer, cut, Array<int>{EdgeAt(block, {50, 0, 0})});
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "no chamfer";
  EXPECT_FALSE(interaction.GetObjectActionReceived());
}

TEST_F(EditOptions, TellTheToolkitHowToHollow) {
  const int shell = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetPierceFaces, shell, Array<int>{top});
  part.Call(slot::ShellOptionsSetOffsetInFaces, shell, Array<int>{side}, Array<double>{5});
  // Two faces with one offset are refused as a whole. The earlier 5 for `side` must stay, which
  // the volume shows at the end.
  part.Call(slot::ShellOptionsSetOffsetInFaces, shell, Array<int>{side, bottom}, Array<double>{7});
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "a face without an offset, and nothing changes";

  const auto& settings = SettingsOf<VOVERAD019::ShellOptions>(part.Tag(), shell);
  // The pierced top stays open, `side` gets a wall of 5 and the other faces get 2.
  EXPECT_EQ(0, VOVERAD019::KYMUtils::BodyHollow(kNewestVersion, block, 0, 2, 1e-6, settings.GetKYMOptions(), nullptr));
  // The hollow measures 100 - 5 - 2 = 93 by 60 - 2 - 2 = 56 by 20 - 2 = 18, or 93744, which leaves
  // 26256. If the refused call had taken hold, the first number would be 91.
  EXPECT_NEAR(120000 - 93 * 56 * 18, Volume(block), 1e-5);
}

TEST_F(EditOptions, TellTheToolkitHowToDelete) {
  const int options = part.Call(slot::CreateDeleteFacesOptions);
  // Converts the settings anew on each call, so each attempt sees what the slots have changed
  // since the last one.
  const auto removeTop = [&] {
    const VOVERAD019::KYMDeleteFacesOptions toolkit(SettingsOf<VOVERAD019::DeleteFacesOptions>(part.Tag(), options));
    return VOVERAD019::KYMUtils::FaceDelete(kNewestVersion, {top}, toolkit.GetOptions(), nullptr);
  };
  part.Call(slot::DeleteFacesOptionsSetHealAction, options, DeleteFacesOptionsHealActionCapOnly);
  // The deletion fails and leaves the top in place, so the same tag can be used for the attempts
  // that follow.
  EXPECT_EQ(KYM::Error::CannotHeal, removeTop()) << "without a cap";
  // The plane is the one in which the top already lies, so capping with it should give the same
  // block again.
  const int cap = VOVERAD019::BXUtils().PlaneCreate({0, 0, 20}, {0, 0, 1});
  part.Call(slot::DeleteFacesOptionsSetCappedFaces, options, Array<int>{cap}, Array<Array<int>>{{top}});
  // One list of faces without a surface to go with it is refused, and the cap set just before has
  // to remain for the deletion that succeeds.
  part.Call(slot::DeleteFacesOptionsSetCappedFaces, options, Array<int>{}, Array<Array<int>>{{top}});
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "faces without a cap, and nothing changes";
  // The slot accepts a cap for a face that is not among the blend faces; the toolkit is what
  // objects, until `side` is listed below.
  part.Call(slot::DeleteFacesOptionsSetBlendCaps, options, Array<BlendCapData>{{side, top, {}}});
  EXPECT_EQ(KYM::Error::NotListedBlend, removeTop());
  part.Call(slot::DeleteFacesOptionsSetBlendFaces, options, Array<int>{side});
  EXPECT_EQ(0, removeTop());
  // The full 100 * 60 * 20, since the cap replaced the top in its own plane.
  EXPECT_NEAR(120000, Volume(block), 1e-5);

  part.Call(slot::DeleteFacesOptionsSetBlendRecognitionMethod, options, BlendRecognitionMethodInferConsumedUnders);
  // Goes through the slot this time and not straight to the toolkit. The heal action is still
  // CapOnly, and with the recognition method changed the options are refused.
  part.Call(slot::DeleteFaces, Array<int>{side}, options);
  EXPECT_EQ(ResultTypeConflict, part.Result()) << "only where the hole is closed";
}

TEST_F(EditOptions, ForgetDirectionsOfEdgesThatAreGone) {
  const int options = part.Call(slot::CreateOffsetFacesOptions);
  // Both edges are picked at the same place in their blocks, so just the tag tells their entries
  // apart.
  const int gone = MakeBlock(), kept = EdgeAt(block, {50, 0, 0});
  part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options,
            Array<OffsetDirectionData>{{EdgeAt(gone, {50, 0, 0}), {}, {}}, {kept, {}, {}}});
  VOVERAD019::Interaction& interaction = *Inside(part.Tag());
  interaction.ResetObjectActionReceived();
  // While both edges exist the clean-up finds nothing to drop, and it must not report an action.
  interaction.RunAfterSolverOperation();
  EXPECT_FALSE(interaction.GetObjectActionReceived());

  // The whole body goes, and its edge with it, without any call to the options. They learn of it
  // when the clean-up runs again.
  interaction.GetBXUtils().EntityDelete(gone);
  interaction.RunAfterSolverOperation();
  Array<OffsetDirectionData> directions;
  ASSERT_EQ(1, part.Call(slot::OffsetFacesOptionsGetOffsetDirectionData, options, &directions));
  // The entry that is left must be the one for the block's own edge, which stood second.
  EXPECT_EQ(kept, directions[0].entityTag);
}

TEST_F(EditOptions, DeclareOffsets) {
  const int options = part.Call(slot::CreateMakeOffsetOptions);
  // Declares one offset between two faces of the block, with the options as they stand at the time
  // of the call, and gives the result.
  const auto make = [&](int first, int second, double distance) {
    part.Call(slot::MakeOffset, block, Array<Array<int>>{{first}}, Array<Array<int>>{{second}}, Array<double>{distance},
              options);
    return part.Result();
  };
  const auto isInOffset = [&](int face) { return Inside(part.Tag())->Model()->FaceIsInOffset(face); };
  EXPECT_NE(ResultTypeSuccess, make(top, bottom, 7)) << "they are 20 apart";
  // A refused declaration must not leave the face marked as part of an offset.
  EXPECT_FALSE(isInOffset(top));
  // Two dominances for a single offset; the distance of 20 is right this time, so it cannot be the
  // reason for the refusal.
  part.Call(slot::MakeOffsetOptionsSetOffsetDominances, options,
            Array<OffsetDominanceType>{OffsetDominanceTypeFirst, OffsetDominanceTypeFirst});
  EXPECT_EQ(ResultTypeNotFound, make(top, bottom, 20)) << "more dominances than offsets";
  // An empty list takes the dominances away again, and the same call then succeeds.
  part.Call(slot::MakeOffsetOptionsSetOffsetDominances, options, Array<OffsetDominanceType>{});
  EXPECT_EQ(ResultTypeSuccess, make(top, bottom, 20));
  EXPECT_TRUE(isInOffset(top));
  // Just the faces named in the declaration may count, not the whole body.
  EXPECT_FALSE(isInOffset(side));

  // The faces and the distance are those that worked before, with 0 in place of the body and of
  // the options.
  part.Call(slot::MakeOffset, 0, Array<Array<int>>{{top}}, Array<Array<int>>{{bottom}}, Array<double>{20}, 0);
  EXPECT_NE(ResultTypeSuccess, part.Result()) << "no body";
}

// One that is none would keep all of the file from being read.
TEST_F(EditOptions, TakeOnlyNumbers) {
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  const Array<int> faces = {top}, edges = {EdgeAt(block, {50, 0, 0})};
  const Array<double> none = {kNone}, some = {1};
  // Just y is no number, so looking at the first coordinate alone would not be enough.
  const Array<Position> nowhere = {{0, kNone, 0}};
  BlendData blend;
  blend.blendFace = top;
  blend.blendParameters = none;
  EdgeChangeData change;
  change.edges = edges;
  // One infinite entry in a transform that is otherwise left as it starts: infinity has to be
  // refused as well as NaN.
  change.transform.m[1][3] = HUGE_VAL;
  const int taper = part.Call(slot::CreateTaperOptions), shell = part.Call(slot::CreateShellOptions);
  const int replace = part.Call(slot::CreateReplaceOptions), offset = part.Call(slot::CreateOffsetFacesOptions);
  const int make = part.Call(slot::CreateMakeOffsetOptions), connector = part.Call(slot::CreateConnectorOptions);
  const int remove = part.Call(slot::CreateDeleteFacesOptions);
  // Each call hides its bad number somewhere else: in a plain array, a position, a transform, a
  // single argument or a field of a larger record.
  const std::function<void()> calls[] = {
      [&] { part.Call(slot::TaperOptionsSetTaperAngles, taper, none); },
      [&] { part.Call(slot::ShellOptionsSetOffsetInFaces, shell, faces, none); },
      [&] { part.Call(slot::ReplaceOptionsSetEdgeData, replace, edges, edges, none, ReplaceEdgesUseTypeYes); },
      [&] { part.Call(slot::ReplaceOptionsSetVertexData, replace, edges, nowhere, some); },
      [&] { part.Call(slot::ReplaceOptionsSetEdgeHelp, replace, edges, nowhere); },
      [&] { part.Call(slot::ReplaceOptionsSetEdgeChangeData, replace, Array<EdgeChangeData>{change}); },
      [&] {
        // The direction is a proper one here, and the bad number sits in the position beside it.
        part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, offset,
                  Array<OffsetDirectionData>{{edges[0], nowhere[0], {0, 0, 1}}});
      },
      [&] { part.Call(slot::MakeOffsetOptionsSetMaxDeviation, make, kNone); },
      [&] { part.Call(slot::ConnectorOptionsSetAxisOffset, connector, kNone); },
      [&] { part.Call(slot::DeleteFacesOptionsSetBlendData, remove, Array<BlendData>{blend}); },
  };
  for (const auto& call : calls) {
    call();
    // The loop takes each call by reference, so the difference of the addresses is its index in
    // the array and tells which one was let through.
    EXPECT_NE(ResultTypeSuccess, part.Result()) << &call - calls;
  }
  // Saves and reads once more after all the refusals, as a bad number kept in spite of its result
  // would show up here.
  ReadBack();
}
