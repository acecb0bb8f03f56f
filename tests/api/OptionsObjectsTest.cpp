/*
 * Checks that options objects hand back what they were given, follow a roll to a mark and refuse
 * tags that are not theirs. ExpectField and ExpectList run one round of create, mark, set, read
 * and roll for a field, and the first test feeds them through two macros that build the slot
 * names. The other tests take up what such a round does not cover: paired lists, lists taken whole
 * or not at all, and references that disappear while options still name them.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Body.h"
#include "host/slots/Chamfer.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Feature.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Profile.h"
#include "host/slots/Replace.h"
#include "host/slots/Section.h"
#include "host/slots/Taper.h"

using namespace QOR;

namespace {

// The field holds one value at first and takes another; undo brings the first one back. Options that are gone, and the
// mark, which is no options, are refused.
template <class Create, class Set, class Get, class Value>
void ExpectField(InteractionHandle& part, const char* name, Create create, Set set, Get get, Value initial, Value other,
                 ResultType missing) {
  // The same lines run for each field, so only this trace tells which one failed.
  SCOPED_TRACE(name);
  // The options have to be older than the mark. Declarators are evaluated from left to right, so
  // the roll undoes the set but leaves the options themselves in place to be read again.
  const int options = part.Call(create), mark = part.Call(slot::CreateMark);
  EXPECT_EQ(initial, part.Call(get, options));
  part.Call(set, options, other);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(other, part.Call(get, options));
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(initial, part.Call(get, options));
  part.Call(slot::DestroyObject, options);
  // Three tags that cannot serve: destroyed options, an object of another type, and zero. Both the
  // setter and the getter have to refuse them with the code that this kind of options uses.
  for (const int none : {options, mark, 0}) {
    part.Call(set, none, other);
    EXPECT_EQ(missing, part.Result());
    part.Call(get, none);
    EXPECT_EQ(missing, part.Result());
  }
}

// Some entries answer the number of tags, others nothing.
template <class Answer, class... Parameters>
Array<int> ReadList(InteractionHandle& part, const MainSlot<Answer(Parameters...)>& get, int options) {
  // The list starts with a filler so that a getter which leaves it alone, or only appends to it,
  // cannot pass for one that fills it, above all where an empty list is expected.
  Array<int> tags = {12345};
  // Getters without an answer take the list by reference, the others by pointer. The branch that
  // does not fit is discarded at compile time, where its call would not compile. Getters that
  // count have to give the same number with a null list.
  if constexpr (std::is_void_v<Answer>) {
    part.Call(get, options, tags);
  } else {
    const int count = part.Call(get, options, &tags);
    EXPECT_EQ(count, tags.GetSize());
    EXPECT_EQ(count, part.Call(get, options, nullptr)) << "without a list";
  }
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  return tags;
}

// Runs the round of ExpectField for a list, which has to be empty at first and empty again after
// the roll. Missing options are not tried here.
template <class Create, class Set, class Get>
void ExpectList(InteractionHandle& part, const char* name, Create create, Set set, Get get, const Array<int>& tags) {
  SCOPED_TRACE(name);
  const int options = part.Call(create), mark = part.Call(slot::CreateMark);
  EXPECT_EQ(Array<int>(), ReadList(part, get, options));
  part.Call(set, options, tags);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(tags, ReadList(part, get, options));
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(Array<int>(), ReadList(part, get, options));
}

}  // namespace

TEST(OptionsObjects, ReadBackEveryFieldAndRoll) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The code for missing options depends on the kind: cut options answer NotFound, for example,
  // and delete faces options Failed. That is why each row names its own.
  constexpr auto kNotFound = ResultTypeNotFound, kFailed = ResultTypeFailed;
// FIELD(CutOptions, ReportMethods, ...) passes CreateCutOptions, CutOptionsSetReportMethods and
// CutOptionsGetReportMethods, and the trace reads "CutOptionsReportMethods". The initial and the
// other value have to be of one type, as the template deduces a single Value from both.
#define FIELD(Kind, Field, initial, other, missing)                                                                   \
  ExpectField(part, #Kind #Field, slot::Create##Kind, slot::Kind##Set##Field, slot::Kind##Get##Field, initial, other, \
              missing)
  FIELD(IdentifyBlendsOptions, IdentifyUnLabelledBlends, true, false, kNotFound);
  FIELD(IdentifyBlendsOptions, UseRadiusRatioForMutualDependency, false, true, kNotFound);
  FIELD(IdentifyBlendsOptions, OptimiseChainType, IdentifyBlendsOptimiseChainTypeNo,
        IdentifyBlendsOptimiseChainTypeForDelete, kNotFound);
  FIELD(BodyExpandConstructionBodiesOptions, KeepDisconnected, false, true, kFailed);
  FIELD(IdentifyChamfersOptions, IdentifyLabelledChamfers, true, false, kNotFound);
  FIELD(CutOptions, IncludeDependentBlends, true, false, kNotFound);
  FIELD(CutOptions, ReportMethods, false, true, kNotFound);
  FIELD(DeleteFacesOptions, AllowNegated, false, true, kFailed);
  FIELD(DeleteFacesOptions, ReportMethods, false, true, kFailed);
  FIELD(DeleteFacesOptions, IncludeDependentBlends, true, false, kFailed);
  FIELD(DeleteFacesOptions, HealAction, DeleteFacesOptionsHealActionAuto, DeleteFacesOptionsHealActionCapOnly, kFailed);
  FIELD(FindGeometricChamfersOptions, OffsetChamfersPreferOutside, true, false, kFailed);
  FIELD(FindGeometricCloneFeaturesOptions, BoundaryMatchType, BoundaryMatchTypeAuto, BoundaryMatchTypeExact, kFailed);
  // The comparison is exact, so the tolerance has to come back without any rounding.
  FIELD(FindGeometricHoleFeaturesOptions, AngularTolerance, 1e-11, 0.1, kFailed);
  FIELD(DeleteProfileEdgesOptions, IncludeDependentBlends, true, false, kFailed);
  FIELD(DeleteProfileEdgesOptions, HealAction, 0, 2, kFailed);
#undef FIELD

  // Most lists below name faces or edges, so they get tags from a real block. The labels and the
  // replace modes are plain numbers.
  const int block = MakeBlock();
  const Array<int> faces = {TopFace(block), FaceAt(block, {0, 30, 10})}, edges = {EdgeAt(block, {50, 0, 0})};
#define LIST(Kind, Field, tags) \
  ExpectList(part, #Kind #Field, slot::Create##Kind, slot::Kind##Set##Field, slot::Kind##Get##Field, tags)
  LIST(FeatureRemoveTopolsOptions, BoundaryEdges, edges);
  LIST(FeatureRestoreTopolsOptions, NonBoundaryEdges, edges);
  // The parentheses keep the comma inside the braces from splitting the list into two macro
  // arguments.
  LIST(FeatureSetUndersOptions, DeleteLabels, (Array<int>{3, 4}));
  LIST(FeatureSetUndersOptions, DeleteUnders, faces);
  LIST(FindGeometricHoleFeaturesOptions, SeedUnders, faces);
  LIST(CreateOffsetOptions, ReblendFaces, faces);
  LIST(CreateOffsetOptions, RechamferFaces, faces);
  LIST(SectionAddGeometryOptions, Faces, faces);
  LIST(TaperOptions, RechamferFaces, faces);
  LIST(ReplaceOptions, ReplaceModes, (Array<int>{1, 0}));
#undef LIST
}

TEST(OptionsObjects, KeepWhatTheyAreGivenAndRoll) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int cut = part.Call(slot::CreateCutOptions);
  EXPECT_EQ(ObjectTypeCutOptions, part.Call(slot::GetObjectType, cut));
  // Taken after the options are made and before anything is set, so one roll brings back both the
  // heal action and the mappings.
  const int mark = part.Call(slot::CreateMark);

  part.Call(slot::CutOptionsSetHealAction, cut, CutOptionsHealActionLaminar);
  part.Call(slot::CutOptionsSetHealAction, cut, 3);
  EXPECT_EQ(CutOptionsHealActionLaminar, part.Call(slot::CutOptionsGetHealAction, cut)) << "3 is unknown";
  // The two lists belong together by position, 7 with 1 and 8 with 2. The next call gives one
  // mapping and no method, is refused as a whole, and leaves 7 and 8 in place.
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
  // The tag is alive and names options, but cut options, so a getter for offset options must look
  // at the kind and not just at whether the tag exists.
  part.Call(slot::CreateOffsetOptionsGetReblendFaces, cut, nullptr);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "options of another kind";
}

TEST(OptionsObjects, TakeAllAlignmentsOrNone) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int offset = part.Call(slot::CreateCreateOffsetOptions);
  const Array<AlignmentType> both = {AlignmentTypeAligned, AlignmentTypeOpposed};
  part.Call(slot::CreateOffsetOptionsSetAlignments, offset, both);
  // The first entry would be fine and only the second is refused. Reading both old values back
  // shows that the good entry was not written ahead of the check.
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
  // The options' own tag serves as something that exists but is no reference. The count of 1 below
  // shows that the earlier plane survives the refused call.
  part.Call(slot::OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs, options, Array<int>{options});
  EXPECT_NE(ResultTypeSuccess, part.Result()) << "no reference, and nothing changes";
  Array<int> planes;
  EXPECT_EQ(1, part.Call(slot::OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs, options, &planes));
  EXPECT_EQ(Array<int>{plane}, planes);
  // Being listed in options does not count as a use: the reference is destroyed all the same, and
  // the list shrinks from one entry to none instead of keeping a dead tag.
  part.Call(slot::DestroyUnusedReferences);
  EXPECT_EQ(0, part.Call(slot::OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs, options, nullptr));
}
