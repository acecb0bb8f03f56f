/*
 * Drives the options for replacing and tapering faces through host slots, then looks at the
 * settings they keep and the toolkit structures they fill. Two tests send the options through
 * ReadBack and query the copy, where entities carry other tags, so results are matched by type,
 * position or curve and not by the original tags. Another deletes a body that an option refers to
 * and watches the option let go of it. The last reads settings from sparse XML to see which
 * defaults remain.
 */
#include "HostedOptions.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Operations.h"
#include "host/slots/Replace.h"
#include "host/slots/Taper.h"
#include "modelling/options/DeleteFacesOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"

using namespace QOR;

namespace {

// The members are initialised in the order written, after the base has made its block. The curve
// is taken from edge, so it must stay below it.
struct FaceOptions : HostedOptions {
  // Takes the interaction as a parameter so that the same query serves both the original part and
  // the copy that was read back.
  Array<EdgeChangeData> EdgeChangesOf(InteractionHandle& interaction, int options) {
    Array<EdgeChangeData> changes;
    interaction.Call(slot::ReplaceOptionsGetEdgeChangeData, options, changes);
    return changes;
  }

  // Both are found by a point on them, at y = 0 and y = 60 on the bottom of the block, so they are
  // different edges with different curves.
  const int edge = EdgeAt(block, {50, 0, 0}), otherEdge = EdgeAt(block, {50, 60, 0});
  const int vertex = VertexAt(block, {0, 0, 0});
  const int curve = VOVERAD019::BXUtils().EdgeGetCurve(edge);
};

}  // namespace

TEST_F(FaceOptions, GiveCurvesToEdgesThatLackThem) {
  const int options = part.Call(slot::CreateReplaceOptions);
  // Holds a reference to the live settings, so the later checks see what each call did without
  // looking the options up again.
  const auto& settings = Find<VOVERAD019::ReplaceOptions>(part.Tag(), options).GetSettings();
  // The second round has the same input as the first. Two entries afterwards, not four, show that
  // setting edge data replaces what was there.
  for (int twice = 0; twice < 2; ++twice) {
    part.Call(slot::ReplaceOptionsSetEdgeData, options, Array<int>{edge, otherEdge}, Array<int>{curve, curve},
              Array<double>{1e-5, 1e-4}, ReplaceEdgesUseTypeYes);
  }
  ASSERT_EQ(2u, settings.edges.size());
  // The curve given was read from edge itself, so that entry records 0, meaning no new curve. The
  // other edge does not lie on it and keeps the tag.
  EXPECT_EQ(0, settings.edges[0].newCurve) << "its own";
  EXPECT_EQ(curve, settings.edges[1].newCurve);
  // One edge with an empty list of curves is refused, and the two entries set before are still
  // there for the query below.
  part.Call(slot::ReplaceOptionsSetEdgeData, options, Array<int>{edge}, Array<int>{}, Array<double>{1e-5},
            ReplaceEdgesUseTypeYes);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "no curve";
  const Array<EdgeChangeData> plain = EdgeChangesOf(part, options);
  ASSERT_EQ(2, plain.GetSize());
  // Entries made from plain edge data are counted among the changes but come out blank: no edges,
  // and the existing use type although Yes was passed.
  EXPECT_EQ(0, plain[0].edges.GetSize());
  EXPECT_EQ(ReplaceEdgesUseTypeExisting, plain[0].useType);

  // One change covers two edges with one curve. It makes a single entry in the settings, not one
  // for each edge.
  EdgeChangeData change;
  change.edges = {edge, otherEdge};
  change.entity = curve;
  part.Call(slot::ReplaceOptionsSetEdgeChangeData, options, Array<EdgeChangeData>{change});
  // Empty arrays clear the entries that came from edge data, while the entry of the whole change
  // survives.
  part.Call(slot::ReplaceOptionsSetEdgeData, options, Array<int>{}, Array<int>{}, Array<double>{},
            ReplaceEdgesUseTypeYes);
  ASSERT_EQ(1u, settings.edges.size()) << "whole changes stay";
  EXPECT_EQ(curve, settings.edges[0].newCurve) << "one of the edges lacks it";
}

TEST_F(FaceOptions, OfReplacementsComeBackFromAFile) {
  // Options of another kind go along into the file, and OnlyOne must still find exactly one
  // ReplaceOptions in the copy.
  part.Call(slot::CreateReplaceFacesWithSheetOptions);
  const int options = part.Call(slot::CreateReplaceOptions);
  EdgeChangeData swept, gone;
  swept.edges = {edge, otherEdge};
  swept.method = EdgeChangeMethodTypeSwept;
  // Deliberately not of unit length: the copy is expected to return 0, 0, 2, so nothing may
  // normalise it on the way.
  swept.direction = {0, 0, 2};
  swept.entity = curve;
  swept.reversal = true;
  swept.offset = 1.5;
  swept.transform.m[0][3] = 7;
  swept.tolerance = 1e-5;
  // This change refers to a second block. Its curve has to be read now, because the block is
  // deleted before the file is written.
  gone.edges = {EdgeAt(MakeBlock(), {50, 0, 0})};
  gone.entity = VOVERAD019::BXUtils().EdgeGetCurve(gone.edges[0]);
  part.Call(slot::ReplaceOptionsSetEdgeChangeData, options, Array<EdgeChangeData>{swept, gone});
  // Comes after the change is stored and before ReadBack, so the options go out holding tags of
  // entities that no longer exist.
  VOVERAD019::BXUtils().EntityDelete(VOVERAD019::QORBody::BodyTagOfEntity(gone.edges[0]));
  part.Call(slot::ReplaceOptionsSetVertexData, options, Array<int>{vertex}, Array<Position>{{1, 2, 3}},
            Array<double>{1e-4});
  part.Call(slot::ReplaceOptionsSetEdgeHelp, options, Array<int>{edge}, Array<Position>{{4, 5, 6}});
  part.Call(slot::ReplaceOptionsSetVertexHelp, options, Array<int>{vertex}, Array<Position>{{7, 8, 9}});
  part.Call(slot::ReplaceOptionsSetMergeType, options, ReplaceMergeTypeOut);
  part.Call(slot::ReplaceOptionsSetMaintainShell, options, false);
  part.Call(slot::ReplaceOptionsSetReblendFaces, options, Array<int>{top});
  part.Call(slot::ReplaceOptionsSetRechamferFaces, options, Array<int>{side, bottom});
  // One vertex with no point is refused. The help point 7, 8, 9 set earlier has to survive, which
  // the check for z = 9 in the copy confirms.
  part.Call(slot::ReplaceOptionsSetVertexHelp, options, Array<int>{vertex}, Array<Position>{});
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "no point, and nothing changes";

  InteractionHandle copy = ReadBack();
  const int readTag = OnlyOne(copy, ObjectTypeReplaceOptions);
  const auto& read = Find<VOVERAD019::ReplaceOptions>(copy.Tag(), readTag).GetSettings();
  const Array<EdgeChangeData> changes = EdgeChangesOf(copy, readTag);
  ASSERT_EQ(2, changes.GetSize());
  EXPECT_EQ(2, changes[0].edges.GetSize());
  EXPECT_EQ(read.edges[0].edge, changes[0].edges[0]);
  EXPECT_NE(edge, changes[0].edges[0]) << "in the copy of the body";
  EXPECT_EQ(EdgeChangeMethodTypeSwept, changes[0].method);
  EXPECT_EQ(Direction(0, 0, 2), changes[0].direction);
  // The old curve tag is of no use in the copy, so the expected curve is asked of the edge that
  // was read.
  EXPECT_EQ(VOVERAD019::BXUtils().EdgeGetCurve(read.edges[0].edge), changes[0].entity);
  EXPECT_EQ(changes[0].entity, read.edges[0].newCurve);
  EXPECT_TRUE(changes[0].reversal);
  EXPECT_EQ(1.5, changes[0].offset);
  EXPECT_EQ(7, changes[0].transform.m[0][3]);
  // The change keeps its place as the second entry, and just its entity has become 0.
  EXPECT_EQ(0, changes[1].entity) << "gone with its body";
  EXPECT_EQ(0, read.edges[1].newCurve);
  ASSERT_EQ(1u, read.vertices.size());
  EXPECT_EQ(2, read.vertices[0].position.y);
  EXPECT_EQ(1e-4, read.vertices[0].tolerance);
  EXPECT_EQ(read.vertices[0].vertex, read.vertexHelps.at(0).entity);
  EXPECT_EQ(9, read.vertexHelps[0].point.z);
  EXPECT_EQ(4, read.edgeHelps.at(0).point.x);
  EXPECT_EQ(ReplaceMergeTypeOut, read.mergeType);
  Array<int> faces;
  EXPECT_EQ(2, copy.Call(slot::ReplaceOptionsGetRechamferFaces, readTag, &faces));
  EXPECT_EQ(2, faces.GetSize());
}

TEST_F(FaceOptions, ChooseHowEachFaceIsReplaced) {
  const int options = part.Call(slot::CreateReplaceOptions);
  // The position in the list is the index of the face: 0 stands first and gives Anew, 1 stands
  // second and gives KeepParameterSide. Index 2 lies past the end and falls back to Anew.
  part.Call(slot::ReplaceOptionsSetReplaceModes, options, Array<int>{0, 1});
  part.Call(slot::ReplaceOptionsSetMergeType, options, ReplaceMergeTypeIn);
  const auto& found = Find<VOVERAD019::ReplaceOptions>(part.Tag(), options);
  EXPECT_EQ(KYM::ReplaceEdges::Anew, found.GetFaceReplaceMethod(0));
  EXPECT_EQ(KYM::ReplaceEdges::KeepParameterSide, found.GetFaceReplaceMethod(1));
  EXPECT_EQ(KYM::ReplaceEdges::Anew, found.GetFaceReplaceMethod(2)) << "not listed";
  KYM_FACE_change_replace_o_s toolkit;
  found.SetUpKYMReplaceOptions(toolkit);
  EXPECT_EQ(KYM::ReplaceMerge::Into, toolkit.merge);
}

TEST_F(FaceOptions, OfTapersComeBackFromAFile) {
  const int options = part.Call(slot::CreateTaperOptions);
  part.Call(slot::TaperOptionsSetTaperMethodType, options, TaperMethodTypeIsocline);
  part.Call(slot::TaperOptionsSetTaperLaminarEdgeType, options, TaperLaminarEdgeTypeDraw);
  part.Call(slot::TaperOptionsSetInternalStepFaceType, options, TaperStepFaceTypeFail);
  part.Call(slot::TaperOptionsSetTaperEdges, options, Array<int>{edge});
  part.Call(slot::TaperOptionsSetNormalEdges, options, Array<int>{edge, otherEdge});
  part.Call(slot::TaperOptionsSetRechamferFaces, options, Array<int>{side});
  part.Call(slot::TaperOptionsSetTaperAngles, options, Array<double>{0.1, 0.2});
  part.Call(slot::TaperOptionsSetPartingData, options, block, Array<int>{otherEdge});

  KYM_FACE_change_taper_o_s toolkit;
  Find<VOVERAD019::TaperOptions>(part.Tag(), options).SetUpKYMTaperOptions(toolkit);
  EXPECT_EQ(KYM::TaperMethod::Isocline, toolkit.method);
  EXPECT_EQ(KYM::TaperLaminar::Second, toolkit.laminar);
  EXPECT_EQ(KYM::TaperStep::Fail, toolkit.innerStep);
  // The boundary step type was not set in this test, so SmoothOnly is its default. The copy must
  // report the same.
  EXPECT_EQ(KYM::TaperStep::SmoothOnly, toolkit.outerStep);
  ASSERT_EQ(2, toolkit.normalEdgeCount);
  EXPECT_EQ(otherEdge, toolkit.normalEdges[1]);
  EXPECT_EQ(block, toolkit.partingBody);

  InteractionHandle copy = ReadBack();
  const int read = OnlyOne(copy, ObjectTypeTaperOptions);
  EXPECT_EQ(TaperStepFaceTypeFail, copy.Call(slot::TaperOptionsGetInternalStepFaceType, read));
  EXPECT_EQ(TaperStepFaceTypeSmoothOnly, copy.Call(slot::TaperOptionsGetBoundaryStepFaceType, read));
  Array<double> angles;
  EXPECT_EQ(2, copy.Call(slot::TaperOptionsGetTaperAngles, read, &angles));
  EXPECT_EQ((Array<double>{0.1, 0.2}), angles);
  int body = 0;
  Array<int> edges;
  copy.Call(slot::TaperOptionsGetPartingData, read, body, edges);
  ASSERT_EQ(1, edges.GetSize());
  // The parting body has a new tag in the copy, so the edge is looked up by position in whichever
  // body came back.
  EXPECT_EQ(EdgeAt(body, {50, 60, 0}), edges[0]);
}

TEST_F(FaceOptions, OfTapersLoseTheirPartingBody) {
  const int options = part.Call(slot::CreateTaperOptions), parting = MakeBlock();
  part.Call(slot::TaperOptionsSetPartingData, options, parting, Array<int>{EdgeAt(parting, {50, 0, 0})});
  VOVERAD019::Interaction& interaction = *Inside(part.Tag());
  // Runs the step that follows a solver operation before it asks, since that is when the options
  // may drop entities that have gone.
  const auto edgesLeft = [&] {
    int body = 0;
    Array<int> edges;
    interaction.RunAfterSolverOperation();
    part.Call(slot::TaperOptionsGetPartingData, options, body, edges);
    return edges.GetSize();
  };
  // Nothing has been deleted yet, so this shows that the step leaves a living parting edge alone.
  EXPECT_EQ(1, edgesLeft());
  interaction.GetBXUtils().EntityDelete(parting);
  EXPECT_EQ(0, edgesLeft());
  // The flag is cleared after the parting data has been dropped. Running the step again and
  // setting the step type to its default value must then not raise it.
  interaction.ResetObjectActionReceived();
  interaction.RunAfterSolverOperation();
  part.Call(slot::TaperOptionsSetBoundaryStepFaceType, options, TaperStepFaceTypeSmoothOnly);
  EXPECT_FALSE(interaction.GetObjectActionReceived()) << "nothing is left to change";
}

TEST_F(FaceOptions, HaveTheirDefaultsWhereFilesSayNothing) {
  VOVERAD019::SnapshotXMLIO reader("R", false, false);
  // The reader has to stand inside the R element before the settings can look for their children.
  ASSERT_TRUE(reader.LoadNodeFromString("<R><EdgeData/></R>", "R") && reader.BeginElement("R"));
  VOVERAD019::ReplaceSettings replace;
  EXPECT_TRUE(replace.DoIO(reader));
  ASSERT_EQ(1u, replace.edges.size());
  // The empty EdgeData element still makes an entry, and its use type is the default.
  EXPECT_EQ(ReplaceEdgesUseTypeExisting, replace.edges[0].change.useType);
  VOVERAD019::DeleteFacesSettings remove;
  // The same element holds nothing for these settings, so reading succeeds and the flag keeps its
  // initial true.
  EXPECT_TRUE(remove.DoIO(reader));
  EXPECT_TRUE(remove.includeDependentBlends);
}
