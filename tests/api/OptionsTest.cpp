#include <gtest/gtest.h>

#include "Hosted.h"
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

// The option has the first value to start with, takes the second, and has the first again after undo.
template <class Set, class Get, class Value>
void ExpectOption(InteractionHandle& part, const char* name, Set set, Get get, Value initial, Value other) {
  SCOPED_TRACE(name);
  EXPECT_EQ(initial, part.Call(get));
  const int mark = part.Call(slot::CreateMark);
  part.Call(set, other);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(other, part.Call(get));
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(initial, part.Call(get));
}

#define EXPECT_OPTION(Name, initial, other) ExpectOption(part, #Name, slot::Set##Name, slot::Get##Name, initial, other)

}  // namespace

TEST(Options, ReadBackAndRollBack) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  EXPECT_OPTION(ModellingTolerance, 1e-6, 1e-5);
  EXPECT_OPTION(ExactDragging, true, false);
  EXPECT_OPTION(GrowFaceType, GrowFaceTypeAuto, GrowFaceTypeFixed);
  EXPECT_OPTION(StepFaceType, StepFaceOff, StepFaceOnSmoothEdges);
  EXPECT_OPTION(BlendRadiusChangeBehaviourAutomaticRadiusRatio, 8.0, 2.5);
  EXPECT_OPTION(ProfileSolverType, ProfileSolverType3D, ProfileSolverType2D);
  EXPECT_OPTION(OrthoLockingMode, OrthoLockingModePrinciplePlanes, OrthoLockingModeOff);
  EXPECT_OPTION(LockEllipseRadius, false, true);
  EXPECT_OPTION(PatternBehaviourType, PatternBehaviourTypeExplicit, PatternBehaviourTypeAutomatic);
  EXPECT_OPTION(GeometricFindAlgorithm, GeometricFindAlgorithmRelationBased,
                GeometricFindAlgorithmEquivalenceClassBased);
  EXPECT_OPTION(FindGeometricChamfersMinUnderRatio, 3.0, 4.0);
  EXPECT_OPTION(ShellLikeMode, ShellLikeModeOff, ShellLikeModeIgnoreShellLikeConcentricCylinders);
  EXPECT_OPTION(
      FoundRelationshipCallback, FoundRelationshipCallback(nullptr), +[](int, int) {});
}

TEST(Options, RefuseWhatDoesNotFitTheOthers) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const auto expect = [&](ResultType result, const char* what) { EXPECT_EQ(result, part.Result()) << what; };

  part.Call(slot::SetUpdateMethod, UpdateMethodMultiple);
  expect(ResultTypeMethodNotSupported, "several methods at once");
  part.Call(slot::SetBlendRadiusChangeBehaviourAutomaticRadiusRatio, 0.0);
  expect(ResultTypeNotFound, "a ratio of nothing");
  EXPECT_EQ(8, part.Call(slot::GetBlendRadiusChangeBehaviourAutomaticRadiusRatio));
  part.Call(slot::SetUpdateSteppingMode, UpdateSteppingMode(1));
  expect(ResultTypeNotAllowed, "an unknown stepping mode");
  part.Call(slot::SetGeometryStretchMode, GeometryType(3), GeometryStretchModeScaled);
  expect(ResultTypeNotAllowed, "only cylinders stretch");
  part.Call(slot::SetRuleBehaviour, ConfigureRuleBehaviourType(9), true);
  expect(ResultTypeNotAllowed, "no such rule behaviour");
  part.Call(slot::SetRelaxableObjectMode, RelaxableObjectTypeApplicationConstraint, RelaxableObjectModeAll);
  expect(ResultTypeNotAllowed, "only profiles solved in 2D relax");
  part.Call(slot::SetSymmetryPlanes, Array<int>{part.Tag()});
  expect(ResultTypeNotFound, "the interaction is no reference");

  part.Call(slot::SetFindGeometricMirrorsMode, FindGeometricMirrorsModeObjectBased);
  expect(ResultTypeNotAllowed, "mirrors are found among classes alone");
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  part.Call(slot::SetFindGeometricMirrorsMode, FindGeometricMirrorsModeObjectBased);
  EXPECT_EQ(FindGeometricMirrorsModeObjectBased, part.Call(slot::GetFindGeometricMirrorsMode));

  part.Call(slot::CreateReference, TopFace(MakeBlock()), 0);
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  expect(ResultTypeNotAllowed, "objects depend on the solver type");
}

TEST(Options, ForgetReferencesThatAreGone) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int plane = part.Call(slot::CreateReference, TopFace(MakeBlock()), 0);
  part.Call(slot::SetSymmetryPlanes, Array<int>{plane, plane});
  part.Call(slot::SetCoplaxisReferences, Array<int>{plane, plane});
  part.Call(slot::SetPrinciplePlanes, Array<int>{plane, plane});
  part.Call(slot::DestroyUnusedReferences);
  EXPECT_EQ(0, part.Call(slot::GetSymmetryPlanes, nullptr));
  EXPECT_EQ(0, part.Call(slot::GetCoplaxisReferences, nullptr));
  EXPECT_EQ(0, part.Call(slot::GetPrinciplePlanes, nullptr));
}

TEST(MissedRelationships, AreAskedOfTheFindOfClasses) {
  Hosted hosted;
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
  const int options = hosted.part.Call(slot::CreateOperationGetMissedRelationshipsOptions);
  for (const auto set : {slot::OperationGetMissedRelationshipsOptionsSetCoPlaxisPlaneRefs,
                         slot::OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs}) {
    hosted.part.Call(set, options, Array<int>{options});
    EXPECT_EQ(ResultTypeNotFound, hosted.part.Result()) << "no reference";
  }
  Array<MissedRelationshipData> missed;
  for (const char* const call : {"first", "after one that had a cache"}) {
    hosted.part.Call(slot::OperationGetMissedRelationships, options, missed);
    EXPECT_EQ(ResultTypeNoOperation, hosted.part.Result()) << call;
  }
  Array<GeometricRelationshipData> found;
  hosted.part.Call(slot::OperationGetOriginalFoundRelationships, 0, found);
  EXPECT_EQ(ResultTypeNoOperation, hosted.part.Result());
}

TEST(FindLevels, KeepWhatHasNoMeaning) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  GeometricFindData levels;
  part.Call(slot::GetGeometricFindData, levels);
  part.Call(slot::SetGeometricFindData, levels);
  EXPECT_EQ(ResultTypeSuccess, part.Result());

  levels.SetFindLevel(GeometricFindRelationshipTypeIdentical, GeometricFindGeometryTypePlane, GeometricFindLevelAll);
  levels.SetFindLevel(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeCylinder, GeometricFindLevelAll);
  levels.SetFindLevel(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeTorus,
                      GeometricFindLevelNotSupported);
  part.Call(slot::SetGeometricFindData, levels);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  part.Call(slot::GetGeometricFindData, levels);
  const auto level = [&](auto type, auto geometry) { return levels.GetFindLevel(type, geometry); };
  EXPECT_EQ(GeometricFindLevelAll, level(GeometricFindRelationshipTypeIdentical, GeometricFindGeometryTypePlane));
  EXPECT_EQ(GeometricFindLevelNotSupported,
            level(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeCylinder));
  EXPECT_EQ(GeometricFindLevelNone, level(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeTorus));
}

TEST(RelationLevels, ExistWhereARelationCan) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  int possible = 0;
  for (int relation = 0; relation < FindRelationTypeMax; ++relation) {
    for (int from = 0; from < FindGeometryTypeMax; ++from) {
      for (int to = 0; to < FindGeometryTypeMax; ++to) {
        possible += part.Call(slot::GetRelationGeometryOption, FindRelationType(relation), FindGeometryType(from),
                              FindGeometryType(to)) == 0;
      }
    }
  }
  EXPECT_EQ(447, possible);

  const auto set = [&](FindGeometryType to) {
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeSymmetric, FindGeometryTypePlane, to, 2);
    return part.Result();
  };
  EXPECT_EQ(ResultTypeNotAllowed, set(FindGeometryTypeLinearEdge));
  EXPECT_EQ(ResultTypeNotAllowed, set(FindGeometryTypeMax));
  EXPECT_EQ(ResultTypeSuccess, set(FindGeometryTypePlane));
  part.Call(slot::ResetAllRelationGeometryOptions);
  EXPECT_EQ(0, part.Call(slot::GetRelationGeometryOption, FindRelationTypeSymmetric, FindGeometryTypePlane,
                         FindGeometryTypePlane));
}
