/*
 * Checks the options and callbacks that belong to the part itself, not to an options object.
 * ForEachOption is a table of setter, getter, two values and a deadline; one test walks it on an
 * idle part and another walks it with an edit staged, configured and started. The remaining tests
 * cover settings that depend on one another, that are kept per kind, or that hold references, then
 * the queries for missed relationships and the two tables of find levels. A new plain option needs
 * just a row in the table to be covered by both walks.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "HostedEdit.h"
#include "host/Operations.h"
#include "host/slots/Callback.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Reference.h"

using namespace QOR;

namespace {

// Until when an option can be changed.
enum class Until { Always, Staged, Configured, Started };

// Only its address matters: it is the other value of the callback option in the last row of the
// table.
void OnFoundRelationship(int, int) {}

// Every plain option: what it is at first, another value, and how long it can be given that.
template <class Visit>
void ForEachOption(const Visit& visit) {
// OPTION(MergeFaces, true, false, Always) calls the visitor with "MergeFaces",
// slot::SetMergeFaces, slot::GetMergeFaces, true, false and Until::Always. The visitor has to be
// generic, because the types change from row to row.
#define OPTION(Name, initial, other, until) visit(#Name, slot::Set##Name, slot::Get##Name, initial, other, Until::until)
  // The deadline names the first state in which the option is closed. Staged means closed as soon
  // as an operation is staged, Configured means still open while it is merely staged, and Always
  // means open even after the start.
  OPTION(ModellingTolerance, 1e-6, 1e-5, Staged);
  OPTION(ExactDragging, true, false, Staged);
  OPTION(StepFaceTypeDragging, StepFaceOff, StepFaceOnAllEdges, Staged);
  OPTION(GrowFaceType, GrowFaceTypeAuto, GrowFaceTypeFixed, Staged);
  OPTION(StepFaceType, StepFaceOff, StepFaceOnSmoothEdges, Always);
  OPTION(AdaptiveLiftMode, false, true, Always);
  OPTION(IncludeMutuallyDependentBlends, false, true, Always);
  OPTION(PreviewMode, PreviewModeOff, PreviewModeFailureOnly, Always);
  OPTION(SolutionDataMode, SolutionDataModeOff, SolutionDataModeOn, Always);
  OPTION(BetweenStatusChecking, false, true, Always);
  OPTION(CreateFoundDataOption, CreateFoundDataTypeRelaxable, CreateFoundDataTypeAll, Always);
  OPTION(RepairDistantClashMode, RepairDistantClashModeOff, RepairDistantClashModeOn, Always);
  OPTION(DiscoveredCPFUpdateBehaviour, DiscoveredCPFUpdateBehaviourTypeRemove, DiscoveredCPFUpdateBehaviourTypeFail,
         Always);
  OPTION(ConfigureSolveChecking, true, false, Always);
  OPTION(MergeFaces, true, false, Always);
  OPTION(UseBlendRadiusChangeBehaviourControl, false, true, Staged);
  OPTION(BlendRadiusChangeBehaviourAutomaticType, BlendRadiusChangeBehaviourAutomaticTypeOff,
         BlendRadiusChangeBehaviourAutomaticTypeAlgorithm1, Staged);
  // Values of floating options have to be written as doubles, 8.0 and not 8, because the type of
  // the initial value decides whether the roll back test also tries infinity and NaN.
  OPTION(BlendRadiusChangeBehaviourAutomaticRadiusRatio, 8.0, 2.5, Staged);
  OPTION(AllowCallbackBendConstructions, false, true, Staged);
  // The one row with the deadline Started, so it alone tells a configured edit from a started one:
  // it can be changed in the former and not in the latter.
  OPTION(SmallChangeReportingFlag, false, true, Started);
  OPTION(UpdateMethod, UpdateMethodFaceChange, UpdateMethodAutomatic, Always);
  OPTION(RPFFeaturesMultibodySupportFlag, true, false, Always);
  OPTION(PositionContourFlangeBends, false, true, Always);
  OPTION(OperationDetachMode, OperationDetachModeOff, OperationDetachModeOn, Configured);

  OPTION(GeometricFindAlgorithm, GeometricFindAlgorithmRelationBased, GeometricFindAlgorithmEquivalenceClassBased,
         Staged);
  OPTION(SimilarMatchAxes, false, true, Always);
  OPTION(SymmetryMatchExact, false, true, Always);
  OPTION(CreateRelations, true, false, Always);
  OPTION(ShellLikeMode, ShellLikeModeOff, ShellLikeModeIgnoreShellLikeConcentricCylinders, Always);
  OPTION(FindRPFTopols, true, false, Always);
  OPTION(PreferSymmetry, false, true, Always);
  OPTION(FindConnectedCoplaxis, true, false, Always);
  OPTION(FindRectangularPatternOccurrencesType, FindRectangularPatternOccurrencesTypeAll,
         FindRectangularPatternOccurrencesTypeCorners, Configured);
  OPTION(FindGeometricChamfers, false, true, Configured);
  OPTION(FindGeometricChamfersMinUnderRatio, 3.0, 4.0, Configured);
  OPTION(FindGeometricSlotdogsMode, FindGeometricSlotdogsTypeOff, FindGeometricSlotdogsTypeAuto, Configured);
  OPTION(FindGeometricBlends, true, false, Configured);
  OPTION(FindPerpendicularMode, FindPerpendicularModeAll, FindPerpendicularModeTouching, Configured);
  OPTION(FindOrthogonalMode, FindOrthogonalModeAll, FindOrthogonalModeExcludeLocalXYZ, Configured);
  OPTION(MinimumOffsetSizeRatio, 5.0, 2.0, Configured);

  OPTION(ConfigureAlgorithm, ConfigureAlgorithm1, ConfigureAlgorithm2, Always);
  OPTION(OrthoLockingMode, OrthoLockingModePrinciplePlanes, OrthoLockingModeOff, Always);
  OPTION(AxisLockingMode, AxisLockingModeOff, AxisLockingModeOn, Always);
  OPTION(LockCylinderRadius, false, true, Always);
  OPTION(LockSphereRadius, false, true, Always);
  OPTION(LockTorusRadius, false, true, Always);
  OPTION(LockTorusMinorRadius, false, true, Always);
  OPTION(LockConeHalfAngle, false, true, Always);
  OPTION(LockCircleRadius, false, true, Always);
  OPTION(LockEllipseRadius, false, true, Configured);
  OPTION(LockEllipseMinorRadius, false, true, Configured);
  OPTION(UnsupportedGeometryChecking, true, false, Staged);
  OPTION(BlendTippingPositionType, BlendTippingPositionTypeAutomatic, BlendTippingPositionTypeAxis, Configured);
  OPTION(PatternBehaviourType, PatternBehaviourTypeExplicit, PatternBehaviourTypeAutomatic, Configured);
  OPTION(AutoIgnoreSelectedBoundaryBlendsType, AutoIgnoreSelectedBoundaryBlendsTypeAll,
         AutoIgnoreSelectedBoundaryBlendsTypeOff, Configured);
  OPTION(IdentifyLabelledChamfers, true, false, Configured);
  OPTION(FindFullWidthFlangesMode, FindFullWidthFlangesAll, FindFullWidthFlangesNone, Configured);

  // The cast gives the null the type of the callback, like the other pointer values it is compared
  // with.
  OPTION(FoundRelationshipCallback, FoundRelationshipCallback(nullptr), OnFoundRelationship, Always);
#undef OPTION
}

}  // namespace

TEST(Options, ReadBackAndRollBack) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // Nothing is staged here, so the deadline is ignored and each option has to accept its other
  // value. All rows share one part, which is why each ends with its option back at the first
  // value.
  ForEachOption([&part](const char* name, auto set, auto get, auto initial, auto other, Until) {
    SCOPED_TRACE(name);
    EXPECT_EQ(initial, part.Call(get));
    // The parameter is taken by value, so its type is plain double for the floating rows and the
    // check is compiled for those alone. A refused number must leave the old value standing.
    if constexpr (std::is_same_v<decltype(initial), double>) {
      for (const double unfit : {HUGE_VAL, std::numeric_limits<double>::quiet_NaN()}) {
        part.Call(set, unfit);
        EXPECT_EQ(ResultTypeNotFound, part.Result()) << "no file could hold it";
        EXPECT_EQ(initial, part.Call(get));
      }
    }
    // Set after the refused numbers and right before the good one, so the roll has just that one
    // change to undo.
    const int mark = part.Call(slot::CreateMark);
    part.Call(set, other);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(other, part.Call(get));
    part.Call(slot::RollToMark, mark);
    EXPECT_EQ(initial, part.Call(get));
  });
}

TEST(Callbacks, ReadBack) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // A callback has to be null before it is set and the same pointer afterwards. Nothing in this
  // test makes the host call one, so the bodies can be empty or answer a default status.
  const auto expectKept = [&part](const auto& set, const auto& get, auto callback) {
    EXPECT_EQ(nullptr, part.Call(get));
    part.Call(set, callback);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(callback, part.Call(get));
  };
  // The cast turns the lambda, which captures nothing, into a function pointer once, so the
  // pointer that is set is the very one compared later. The same goes for the callbacks below.
  expectKept(slot::SetFindAcceptRelationCallback, slot::GetFindAcceptRelationCallback,
             AcceptRelationCallback([](int, int, RelationType, int, int, int, int, int, int) { return true; }));
  expectKept(slot::SetFeatureProcedureCallback, slot::GetFeatureProcedureCallback,
             FeatureProcedureCallback([](int, int, int, int&, int&, ResultType&) {}));
  expectKept(slot::SetFeatureTransformCallback, slot::GetFeatureTransformCallback,
             FeatureTransformCallback([](int, int, double(*)[4], ResultType&) {}));
  expectKept(slot::SetFeaturePostApplyCallback, slot::GetFeaturePostApplyCallback,
             FeaturePostApplyCallback([](int, int, int, const double(*)[4], bool, ResultType&) {}));
  expectKept(slot::SetReplaceToolBodyCallback, slot::GetReplaceToolBodyCallback,
             ReplaceToolBodyCallback([](int, int, int, int, int, int) { return FeatureProcedureCallbackStatus{}; }));
  expectKept(slot::SetSurfaceExtensionCallback, slot::GetSurfaceExtensionCallback,
             SurfaceExtensionCallback(
                 [](int, Array<SurfaceChangeData>&, int, Array<int>&) { return SurfaceExtensionCallbackStatus{}; }));

  const ClashCallback onClash = [](int, ClashType, Array<int>&, Array<int>&, Array<int>&, void*,
                                   ClashCallbackBehaviour*) {};
  void* data = nullptr;
  const char* text = nullptr;
  // The clash callback travels with a data pointer and a text. The address of the part merely
  // serves as a pointer to recognise, while the text is compared by content, so the host may hand
  // back another address for it.
  part.Call(slot::SetClashCallback, onClash, &part, "clash");
  EXPECT_EQ(onClash, part.Call(slot::GetClashCallback, data, text));
  EXPECT_EQ(&part, data);
  EXPECT_STREQ("clash", text);

  const auto remove = [](int, const Array<Array<FeatureDefinitionData>>&, int) {
    return FeatureProcedureCallbackStatus{};
  };
  const RigidFeatureRemoveCallback onRemove = remove;
  RigidFeatureRemoveCallback removeRead = nullptr;
  // Starts with a callback that is not null, because null is the expected answer: a getter that
  // does not write this output would be noticed. The output for the removal starts as null for the
  // same reason.
  RigidFeatureRecreateCallback recreateRead = onRemove;
  part.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, onRemove, nullptr);
  part.Call(slot::GetRigidFeatureProcedureCallbacks, &removeRead, &recreateRead);
  EXPECT_EQ(onRemove, removeRead);
  EXPECT_EQ(nullptr, recreateRead);
  // Both outputs may be left out, and the call still succeeds.
  part.Call(slot::GetRigidFeatureProcedureCallbacks, nullptr, nullptr);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
}

TEST(Options, StayWhereAnEditHasReadThem) {
  const std::pair<Until, ResultType> states[] = {{Until::Staged, ResultTypeOperationStaged},
                                                 {Until::Configured, ResultTypeSuccess},
                                                 {Until::Started, ResultTypeAlreadyStarted}};
  for (const auto& [state, refusal] : states) {
    // Each state gets a new edit, as options changed in one state would otherwise no longer have
    // their first values in the next.
    HostedEdit edit;
    InteractionHandle& part = edit.part;
    edit.Select(edit.top);
    ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
    // The condition short-circuits: for Staged its left side is true and no configure is made,
    // while Configured and Started both need one. The start on the next line relies on that
    // configure.
    ASSERT_TRUE(state < Until::Configured || part.Call(slot::OperationConfigure));
    if (state >= Until::Started) part.Call(slot::OperationStart);
    ForEachOption([&](const char* name, auto set, auto get, auto initial, auto other, Until until) {
      SCOPED_TRACE(name);
      // The enumerators are compared in their order. In the state Configured, a row marked Started
      // is open, since 3 > 2, and rows marked Configured or Staged are closed, since 2 > 2 and 1 >
      // 2 are false.
      const bool isOpen = until == Until::Always || until > state;
      part.Call(set, other);
      EXPECT_EQ(isOpen, part.Result() == ResultTypeSuccess) << int(state) << " " << part.Result();
      // A refused setter must not touch the value, so closed options still read as they did at
      // first.
      EXPECT_EQ(isOpen ? other : initial, part.Call(get));
    });
    // For an edit that is only staged there is no configure or start to take back.
    if (state < Until::Configured) continue;
    // A started edit is left by an abort and a configured one by a reset of the configure.
    part.Call(state >= Until::Started ? slot::OperationAbort : slot::OperationResetConfigure);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    // Leaving the state does not undo options changed during it. SmallChangeReportingFlag, set
    // while configured, is still true after the reset; set while started it was refused, so it is
    // still false after the abort.
    ForEachOption([&](const char* name, auto, auto get, auto initial, auto other, Until until) {
      EXPECT_EQ(until == Until::Always || until > state ? other : initial, part.Call(get))
          << name << " on the way back";
    });
  }
}

TEST(Options, RefuseWhatDoesNotFitTheOthers) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // Reads the result of the latest call, so it has to follow the setter directly with no other
  // slot call in between.
  const auto expect = [&](ResultType result, const char* what) { EXPECT_EQ(result, part.Result()) << what; };

  part.Call(slot::SetUpdateMethod, UpdateMethodMultiple);
  expect(ResultTypeMethodNotSupported, "several methods at once");
  // Zero is finite, so it passes the bounds that the roll back test tries, and is refused on its
  // own account. The ratio stays at its first value of 8.
  part.Call(slot::SetBlendRadiusChangeBehaviourAutomaticRadiusRatio, 0.0);
  expect(ResultTypeNotFound, "a ratio of nothing");
  EXPECT_EQ(8, part.Call(slot::GetBlendRadiusChangeBehaviourAutomaticRadiusRatio));
  part.Call(slot::SetUpdateSteppingMode, UpdateSteppingMode(1));
  expect(ResultTypeNotAllowed, "an unknown stepping mode");
  part.Call(slot::SetGeometryStretchMode, GeometryType(3), GeometryStretchModeScaled);
  expect(ResultTypeNotAllowed, "only cylinders stretch");
  part.Call(slot::SetRuleBehaviour, ConfigureRuleBehaviourType(9), true);
  expect(ResultTypeNotAllowed, "no such rule behaviour");
  // Refused because the solver type is still the one the part began with. AreKeptForEachKind makes
  // the same call after choosing the 2D solver, and there it takes effect.
  part.Call(slot::SetRelaxableObjectMode, RelaxableObjectTypeApplicationConstraint, RelaxableObjectModeAll);
  expect(ResultTypeNotAllowed, "only profiles solved in 2D relax");
  // The tag exists but names the interaction, so the list is refused although the tag is not
  // unknown.
  part.Call(slot::SetSymmetryPlanes, Array<int>{part.Tag()});
  expect(ResultTypeNotFound, "the interaction is no reference");

  part.Call(slot::SetFindGeometricMirrorsMode, FindGeometricMirrorsModeObjectBased);
  expect(ResultTypeNotAllowed, "mirrors are found among classes alone");
  // The order matters: the mirror mode refused just above is accepted once the find algorithm
  // works on equivalence classes.
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  part.Call(slot::SetFindGeometricMirrorsMode, FindGeometricMirrorsModeObjectBased);
  EXPECT_EQ(FindGeometricMirrorsModeObjectBased, part.Call(slot::GetFindGeometricMirrorsMode));

  // A single reference is enough to fix the solver type for the part, so the change that follows
  // comes too late.
  part.Call(slot::CreateReference, TopFace(MakeBlock()), 0);
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  expect(ResultTypeNotAllowed, "objects depend on the solver type");
}

TEST(Options, AreKeptForEachKind) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The two kinds get opposite values, and the one written first is read. If both shared a flag,
  // the first pass would read false instead of true. The second pass swaps the values, so an
  // answer that is always true fails as well.
  for (const bool on : {true, false}) {
    part.Call(slot::SetRuleBehaviour, ConfigureRuleBehaviourTypePlateConnector, on);
    part.Call(slot::SetRuleBehaviour, ConfigureRuleBehaviourTypeDirectedDistance, !on);
    EXPECT_EQ(on, part.Call(slot::GetRuleBehaviour, ConfigureRuleBehaviourTypePlateConnector));
  }
  part.Call(slot::SetGeometryStretchMode, GeometryTypeCylinder, GeometryStretchModeScaled);
  EXPECT_EQ(GeometryStretchModeScaled, part.Call(slot::GetGeometryStretchMode, GeometryTypeCylinder));
  // Has to come before the reference created further down, since the solver type can no longer
  // change once the part holds one. The relax mode on the next line in turn needs the 2D solver.
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  part.Call(slot::SetRelaxableObjectMode, RelaxableObjectTypeApplicationConstraint, RelaxableObjectModeAll);
  EXPECT_EQ(RelaxableObjectModeAll, part.Call(slot::GetRelaxableObjectMode, RelaxableObjectTypeApplicationConstraint));
  // Only the application constraint was changed, so the driving dimension has to keep its own
  // mode, None.
  EXPECT_EQ(RelaxableObjectModeNone,
            part.Call(slot::GetRelaxableObjectMode, RelaxableObjectTypeApplicationDrivingDimension));
  part.Call(slot::SetConfigureAutoRelaxMode, AutoRelaxModeFoundOnly);
  EXPECT_EQ(AutoRelaxModeFoundOnly, part.Call(slot::GetConfigureAutoRelaxMode));

  const Array<int> faces{part.Call(slot::CreateReference, TopFace(MakeBlock()), 0)};
  // The answer says whether all geometries are meant, and the list matters only when it is false.
  // That is how it starts out: true, without a list being asked for.
  EXPECT_TRUE(part.Call(slot::GetVirtualGeometries, nullptr)) << "all of them";
  // False with a list narrows the choice to the faces named, and the getter then answers false and
  // fills in the same list.
  part.Call(slot::SetVirtualGeometries, false, &faces);
  Array<int> read;
  EXPECT_FALSE(part.Call(slot::GetVirtualGeometries, &read));
  EXPECT_EQ(faces, read);
}

TEST(Options, ForgetReferencesThatAreGone) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int plane = part.Call(slot::CreateReference, TopFace(MakeBlock()), 0);
  // Each list holds the reference twice. When it goes, both entries have to go: a removal that
  // stops at the first match would leave a count of 1 below.
  part.Call(slot::SetSymmetryPlanes, Array<int>{plane, plane});
  part.Call(slot::SetCoplaxisReferences, Array<int>{plane, plane});
  part.Call(slot::SetPrinciplePlanes, Array<int>{plane, plane});
  // Standing in these three lists does not keep a reference alive, just as with options objects.
  part.Call(slot::DestroyUnusedReferences);
  EXPECT_EQ(0, part.Call(slot::GetSymmetryPlanes, nullptr));
  EXPECT_EQ(0, part.Call(slot::GetCoplaxisReferences, nullptr));
  EXPECT_EQ(0, part.Call(slot::GetPrinciplePlanes, nullptr));
}

TEST(MissedRelationships, AreAskedOfTheFindOfClasses) {
  Hosted hosted;
  // The options tag is 0 in all three rounds, yet only the last complains about it. The algorithm
  // is therefore checked before the options are looked up.
  const std::pair<GeometricFindAlgorithm, ResultType> cases[] = {
      {GeometricFindAlgorithmNone, ResultTypeFailed},
      {GeometricFindAlgorithmRelationBased, ResultTypeNotAllowed},
      {GeometricFindAlgorithmEquivalenceClassBased, ResultTypeNotFound},  // the options
  };
  for (const auto& [algorithm, result] : cases) {
    hosted.part.Call(slot::SetGeometricFindAlgorithm, algorithm);
    Array<MissedRelationshipData> missed;
    hosted.part.Call(slot::OperationGetMissedRelationships, 0, missed);
    EXPECT_EQ(result, hosted.part.Result());
  }
  // The loop above ends with the algorithm for equivalence classes, and the calls below rely on
  // it: with another one they would be refused before they ask for an operation.
  const int options = hosted.part.Call(slot::CreateOperationGetMissedRelationshipsOptions);
  // The options are offered to themselves as a plane. Both setters have to notice that the tag,
  // though alive, is no reference.
  for (const auto set : {slot::OperationGetMissedRelationshipsOptionsSetCoPlaxisPlaneRefs,
                         slot::OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs}) {
    hosted.part.Call(set, options, Array<int>{options});
    EXPECT_EQ(ResultTypeNotFound, hosted.part.Result()) << "no reference";
  }
  Array<MissedRelationshipData> missed;
  // With a fitting algorithm and real options the call gets as far as looking for an operation,
  // and there is none. It is made twice, as the first must not change what the second answers.
  for (const char* const call : {"first", "after one that had a cache"}) {
    hosted.part.Call(slot::OperationGetMissedRelationships, options, missed);
    EXPECT_EQ(ResultTypeNoOperation, hosted.part.Result()) << call;
  }
  Array<GeometricRelationshipData> found;
  // This query answers NoOperation even with 0 for the options, where the one above would answer
  // NotFound.
  hosted.part.Call(slot::OperationGetOriginalFoundRelationships, 0, found);
  EXPECT_EQ(ResultTypeNoOperation, hosted.part.Result());
}

TEST(FindLevels, KeepWhatHasNoMeaning) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  GeometricFindData levels;
  part.Call(slot::GetGeometricFindData, levels);
  // The levels just read have to be accepted again unchanged, so a caller can read the table,
  // alter a few entries and hand it back.
  part.Call(slot::SetGeometricFindData, levels);
  EXPECT_EQ(ResultTypeSuccess, part.Result());

  // One good change and two bad ones go in together. Unlike the alignments of offset options, the
  // table is not all or nothing: the call answers Failed, yet the level for identical planes is
  // kept.
  levels.SetFindLevel(GeometricFindRelationshipTypeIdentical, GeometricFindGeometryTypePlane, GeometricFindLevelAll);
  levels.SetFindLevel(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeCylinder, GeometricFindLevelAll);
  levels.SetFindLevel(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeTorus,
                      GeometricFindLevelNotSupported);
  part.Call(slot::SetGeometricFindData, levels);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  // Reads into the same object, so the three local changes are overwritten and the checks see what
  // the part really holds.
  part.Call(slot::GetGeometricFindData, levels);
  const auto level = [&](auto type, auto geometry) { return levels.GetFindLevel(type, geometry); };
  EXPECT_EQ(GeometricFindLevelAll, level(GeometricFindRelationshipTypeIdentical, GeometricFindGeometryTypePlane));
  // A pair that is not supported cannot be switched on: All was asked for the cylinder, and the
  // entry still reads NotSupported.
  EXPECT_EQ(GeometricFindLevelNotSupported,
            level(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeCylinder));
  // Nor can a supported pair be marked as unsupported: the torus reads None, not the NotSupported
  // that was passed in.
  EXPECT_EQ(GeometricFindLevelNone, level(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeTorus));
}

TEST(RelationLevels, ExistWhereARelationCan) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  int possible = 0;
  for (int relation = 0; relation < FindRelationTypeMax; ++relation) {
    for (int from = 0; from < FindGeometryTypeMax; ++from) {
      for (int to = 0; to < FindGeometryTypeMax; ++to) {
        // The comparison adds 1 for each combination whose level is 0 and nothing for the others.
        // No option has been set yet, so 0 is the level that a possible relation starts with.
        possible += part.Call(slot::GetRelationGeometryOption, FindRelationType(relation), FindGeometryType(from),
                              FindGeometryType(to)) == 0;
      }
    }
  }
  // Guards the whole table with one number: a combination added or dropped moves the count. One
  // exchanged for another would leave it at 447, so a change to the table calls for more than a
  // look at this line.
  EXPECT_EQ(447, possible);

  // Only the second geometry varies; the relation stays symmetric, the first geometry a plane and
  // the level 2.
  const auto set = [&](FindGeometryType to) {
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeSymmetric, FindGeometryTypePlane, to, 2);
    return part.Result();
  };
  EXPECT_EQ(ResultTypeNotAllowed, set(FindGeometryTypeLinearEdge));
  // The enumerator Max is one past the last kind, the bound at which the loops above stop, and it
  // must be refused like an impossible pair.
  EXPECT_EQ(ResultTypeNotAllowed, set(FindGeometryTypeMax));
  EXPECT_EQ(ResultTypeSuccess, set(FindGeometryTypePlane));
  // The accepted call has just raised plane to plane to 2, so reading 0 afterwards shows that the
  // reset did its work.
  part.Call(slot::ResetAllRelationGeometryOptions);
  EXPECT_EQ(0, part.Call(slot::GetRelationGeometryOption, FindRelationTypeSymmetric, FindGeometryTypePlane,
                         FindGeometryTypePlane));
}
