#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/slots/Body.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Profile.h"

using namespace QOR;

TEST(OptionsObjects, KeepWhatTheyAreGivenAndRoll) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int cut = part.Call(slot::CreateCutOptions);
  EXPECT_EQ(ObjectTypeCutOptions, part.Call(slot::GetObjectType, cut));
  const int mark = part.Call(slot::CreateMark);

  part.Call(slot::CutOptionsSetHealAction, cut, CutOptionsHealActionLaminar);
  part.Call(slot::CutOptionsSetHealAction, cut, 3);
  EXPECT_EQ(CutOptionsHealActionLaminar, part.Call(slot::CutOptionsGetHealAction, cut)) << "3 is unknown";
  part.Call(slot::CutOptionsSetMappings, cut, Array<int>{7, 8}, Array<int>{1, 2});
  part.Call(slot::CutOptionsSetMappings, cut, Array<int>{9}, Array<int>{});
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "one list without the other";
  Array<int> mappings, methods;
  part.Call(slot::CutOptionsGetMappings, cut, mappings, methods);
  EXPECT_EQ((Array<int>{7, 8}), mappings);

  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(CutOptionsHealActionAuto, part.Call(slot::CutOptionsGetHealAction, cut));
  part.Call(slot::CutOptionsGetMappings, cut, mappings, methods);
  EXPECT_EQ(0, mappings.GetSize());
  part.Call(slot::CreateOffsetOptionsGetReblendFaces, cut, nullptr);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "options of another kind";
}

TEST(OptionsObjects, TakeAllAlignmentsOrNone) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int offset = part.Call(slot::CreateCreateOffsetOptions);
  const Array<AlignmentType> both = {AlignmentTypeAligned, AlignmentTypeOpposed};
  part.Call(slot::CreateOffsetOptionsSetAlignments, offset, both);
  part.Call(slot::CreateOffsetOptionsSetAlignments, offset,
            Array<AlignmentType>{AlignmentTypeOpposed, AlignmentTypeCurrent});
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  Array<AlignmentType> read;
  EXPECT_EQ(2, part.Call(slot::CreateOffsetOptionsGetAlignments, offset, &read));
  EXPECT_EQ(both, read);
}

TEST(OptionsObjects, ForgetReferencesThatAreGone) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int options = part.Call(slot::CreateOperationGetMissedRelationshipsOptions);
  const int plane = part.Call(slot::CreateReference, TopFace(MakeBlock()), 0);
  part.Call(slot::OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs, options, Array<int>{plane});
  part.Call(slot::OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs, options, Array<int>{options});
  EXPECT_NE(ResultTypeSuccess, part.Result()) << "no reference, and nothing changes";
  Array<int> planes;
  EXPECT_EQ(1, part.Call(slot::OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs, options, &planes));
  EXPECT_EQ(Array<int>{plane}, planes);
  part.Call(slot::DestroyUnusedReferences);
  EXPECT_EQ(0, part.Call(slot::OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs, options, nullptr));
}
