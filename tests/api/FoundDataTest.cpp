/*
 * Checks the records that a configure leaves of the relations and classes it found: how their
 * states let things go, what can be read back from them, when they end, and what a configure
 * reports as missed. The usual path is to choose what to look for, set up a drag and configure,
 * then turn the found tags into records with ObjectGetFoundData and change states on those. Where
 * geometry is then changed, the edit is configured again, started, stepped and updated, and the
 * resulting volume tells how many faces came along. BossDrag carries this setup for many of the
 * tests, while the others build their own HostedFind because they need other bodies or instances.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "HostedFind.h"
#include "host/StaticData.h"
#include "host/slots/Drag.h"
#include "host/slots/FoundData.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// The top of the first of three equal bosses is dragged up. Each boss that follows brings 500.
struct BossDrag : HostedFind {
  // Leaves the part configured but not started, so a test can look at what was found and change
  // its state straight away. The algorithm decides what the found tags are: relations for the
  // relation based one, equivalence classes for the other.
  explicit BossDrag(GeometricFindAlgorithm algorithm) {
    part.Call(slot::SetGeometricFindAlgorithm, algorithm);
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              1);
    LookFor(GeometricFindRelationshipTypeSamePlane);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, tops[0], 0));
    const double origin[] = {20, 30, 30}, up[] = {0, 0, 1};
    part.Call(slot::OperationSetDragLinear, origin, up, origin);
    // EXPECT rather than ASSERT, because the fatal macros of GoogleTest return from the function
    // and so cannot be used in a constructor, nor in VolumeAfterDrag, which returns a value.
    EXPECT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  }

  // Reads the tags from the last configure, so a test that configures again must call it again.
  Array<int> Found() {
    Array<int> found;
    part.Call(slot::GetFoundRelations, &found);
    return found;
  }
  // Runs the rest of the edit and can be used once per BossDrag, since it starts the operation.
  // The top goes from z 30 to 35, and a 10 by 10 boss that rises by 5 adds 500.
  double VolumeAfterDrag() {
    // The constructor has configured already. Doing it once more shows that states set on the
    // records in between hold through a further configure and steer the edit.
    EXPECT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    const double up[] = {20, 30, 35};
    part.Call(slot::OperationStepDragLinear, up);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    return Volume(plate);
  }

  // These initializers run before the constructor body, which needs tops[0] for the selection, and
  // plate must stay declared ahead of tops, which are looked up on it. The bosses stand on the
  // plate's upper side at z 20, so their tops lie at z 30.
  const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
  const int tops[3] = {FaceAt(plate, {20, 30, 30}), FaceAt(plate, {50, 30, 30}), FaceAt(plate, {80, 30, 30})};
};

}  // namespace

TEST(FoundData, LetsGoOfRelationsOneByOne) {
  // The body starts at 123000. With nothing relaxed three bosses rise and add 1500; each relaxed
  // relation keeps one boss down and takes 500 off that, until only the dragged one moves.
  const double volumes[] = {124500, 124000, 123500};
  for (int relaxed = 0; relaxed < 3; ++relaxed) {
    BossDrag drag(GeometricFindAlgorithmRelationBased);
    const Array<int> found = drag.Found();
    // One relation for each top other than the dragged one. It is an ASSERT because found[i] is
    // indexed below.
    ASSERT_EQ(2, found.GetSize());
    for (int i = 0; i < relaxed; ++i) {
      const int data = drag.part.Call(slot::ObjectGetFoundData, found[i]);
      drag.part.Call(slot::FoundDataSetState, data, FoundDataStateRelax);
      EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
      EXPECT_EQ(FoundDataStateRelax, drag.part.Call(slot::FoundDataGetState, data));
    }
    EXPECT_NEAR(volumes[relaxed], drag.VolumeAfterDrag(), 1e-3) << relaxed << " relaxed";
  }
}

// What is found of a face says all that ties it: its edges have nothing of their own, and the classes above it go on.
TEST(FoundData, LetsGoOfAFaceWholly) {
  using Types = std::set<GeometricFindRelationshipType>;
  constexpr auto kIdentical = GeometricFindRelationshipTypeIdentical, kPlane = GeometricFindRelationshipTypeSamePlane;
  // Volume of a 45 degree countersink outside a bore of radius 5. The frustum with radii 5 and 5 +
  // w and height w, less the cylinder of radius 5, comes to pi * w * w * (5 + w / 3).
  const auto sinkOf = [](double width) {  // beyond its bore
    return std::numbers::pi * width * width * (5 + width / 3);
  };
  // Moving a 45 degree cone outwards by 2 along its normal widens its radius by 2 * sqrt(2), so
  // the sink's width goes from 2 to 2 + 2 * sqrt(2). The bore keeps its radius.
  const double kWiderSink = sinkOf(2 + 2 * std::numbers::sqrt2) - sinkOf(2);
  const struct {
    const char* what;
    PlateShape plate;
    Vec3 face;
    Types types;
    // Expected change of volume when the other feature stays behind and when it follows. A 20 by
    // 20 top raised by 2 gives 800. A hole 20 deep going from radius 5 to 7 loses 20 * pi * (49 -
    // 25). For the countersink the two are equal, as the other sink does not follow even when
    // nothing is let go.
    double alone, both;
  } cases[] = {
      {"a top",
       {.bosses = {{20, 30, 20, 20, 10}, {60, 30, 20, 20, 10}}},
       {20, 30, 30},
       {kIdentical, kPlane},
       800,
       1600},
      {"a top, with directions",
       {.bosses = {{20, 30, 20, 20, 10}, {60, 30, 20, 20, 10}}},
       {20, 30, 30},
       {kIdentical, kPlane, GeometricFindRelationshipTypeSameDirection},
       800,
       1600},
      {"a hole",
       {.holes = {{20, 30, 5}, {60, 30, 5}}},
       {25, 30, 10},
       {GeometricFindRelationshipTypeSameShape},
       -20 * 24 * std::numbers::pi,
       -40 * 24 * std::numbers::pi},
      {"a countersink, which has only its angle in common with others",
       {.holes = {{20, 30, 5, 2}, {60, 30, 5, 2}}},
       {26, 30, 19},
       {GeometricFindRelationshipTypeSameShape},
       -kWiderSink,
       -kWiderSink},
  };
  for (const auto& c : cases) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      // The run without letting go is the control: it shows that the other feature does follow
      // under the same settings, so the lone change in the second run comes from the relaxed
      // records.
      for (const bool isLetGo : {false, true}) {
        SCOPED_TRACE(std::string(c.what) + ", algorithm " + std::to_string(algorithm) + (isLetGo ? ", let go" : ""));
        HostedFind host;
        InteractionHandle& part = host.part;
        part.Call(slot::SetConfigureAlgorithm, algorithm);
        GeometricFindData data;
        // The levels are read first and edited in place, so that cells marked as not supported go
        // back as they came. Every other cell becomes All for the types of the case and None for
        // the rest.
        part.Call(slot::GetGeometricFindData, data);
        for (int type = 0; type < GeometricFindRelationshipTypeMax; ++type) {
          for (GeometricFindLevel& level : data.levels[type]) {
            if (level == GeometricFindLevelNotSupported) continue;
            const bool isWanted = c.types.contains(GeometricFindRelationshipType(type));
            level = isWanted ? GeometricFindLevelAll : GeometricFindLevelNone;
          }
        }
        part.Call(slot::SetGeometricFindData, data);

        const int plate = MakePlate(c.plate), face = FaceAt(plate, c.face);
        const double before = Volume(plate), origin[] = {0, 0, 0}, up[] = {0, 0, 1}, step[] = {0, 0, 2};
        // SameShape cases change the size of the face by an offset, the others move it along z.
        // The same flag must choose both the setup here and the step after the start.
        const bool isResized = c.types.contains(GeometricFindRelationshipTypeSameShape);
        if (isResized) {
          part.Call(slot::OperationSetDragOffsetValues, Array<int>{face}, 0);
        } else {
          part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
          part.Call(slot::OperationSetDragLinear, origin, up, origin);
        }
        ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
        Array<int> found;
        part.Call(slot::GetFoundRelations, &found);
        for (const int tag : found) {
          const int record = part.Call(slot::ObjectGetFoundData, tag);
          // A SameDirection class is passed over even when it contains the face. The case with
          // directions thereby shows that relaxing the remaining records is enough to leave the
          // other top behind.
          const bool isOfPlace = part.Call(slot::EquivalenceClassGetType, tag) != EquivalenceClassTypeSameDirection;
          // Tags without a record give 0 and are skipped, as are classes that do not contain the
          // face, such as those of the other feature alone.
          if (isLetGo && record && isOfPlace && host.FacesOf(tag).contains({face, 0}))
            part.Call(slot::FoundDataSetState, record, FoundDataStateRelax);
        }
        // Configures again after the states have changed, and in the control run as well, so that
        // both runs take the same steps.
        ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
        part.Call(slot::OperationStart);
        if (isResized) {
          // A negative offset makes the hole or sink wider, which is why the expected changes of
          // volume are negative.
          Array<double> wider = {-2};
          part.Call(slot::OperationStepDragOffsetValues, wider);
        } else {
          part.Call(slot::OperationStepDragLinear, step);
        }
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
        EXPECT_NEAR(isLetGo ? c.alone : c.both, Volume(plate) - before, 1e-3);
      }
    }
  }
}

// Relaxing a value is final: applying it is accepted beforehand, but afterwards it is refused with
// NotAllowed and the state stays at Relax. The order of the steps is therefore what is being
// tested.
TEST(FoundData, KeepsAValueLetGo) {
  BossDrag drag(GeometricFindAlgorithmRelationBased);
  const int data = drag.part.Call(slot::ObjectGetFoundData, drag.Found()[0]);
  const std::pair<FoundDataState, ResultType> steps[] = {{FoundDataStateApply, ResultTypeSuccess},
                                                         {FoundDataStateRelax, ResultTypeSuccess},
                                                         {FoundDataStateApply, ResultTypeNotAllowed}};
  for (const auto& [state, result] : steps) {
    drag.part.Call(slot::FoundDataSetValueState, data, state);
    EXPECT_EQ(result, drag.part.Result()) << state;
  }
  EXPECT_EQ(FoundDataStateRelax, drag.part.Call(slot::FoundDataGetValueState, data));
}

// A record of a relation cannot be the core of a new class: the call gives tag 0 and the result
// Failed, though SamePlane would suit the faces.
TEST(FoundData, MakesNoClassAroundARelation) {
  BossDrag drag(GeometricFindAlgorithmRelationBased);
  const int data = drag.part.Call(slot::ObjectGetFoundData, drag.Found()[0]);
  EXPECT_EQ(0, drag.part.Call(slot::FoundDataCreateEquivalenceClass, data, EquivalenceClassTypeSamePlane, 0LL));
  EXPECT_EQ(ResultTypeFailed, drag.part.Result());
}

// Only of a type that can hold it. The class goes with what was found.
TEST(FoundData, MakesAClassAroundAFoundOne) {
  BossDrag drag(GeometricFindAlgorithmEquivalenceClassBased);
  InteractionHandle& part = drag.part;
  int data = 0;
  // Several classes can be found, so the one of type SamePlane is picked out by its type and not
  // by its position. Were there none, data would stay 0 and the creation below would not give a
  // tag.
  for (const int tag : drag.Found()) {
    if (part.Call(slot::EquivalenceClassGetType, tag) == EquivalenceClassTypeSamePlane) {
      data = part.Call(slot::ObjectGetFoundData, tag);
    }
  }
  // Planes in one plane share a direction but have no axis, so the first type is refused and the
  // second accepted.
  EXPECT_EQ(0, part.Call(slot::FoundDataCreateEquivalenceClass, data, EquivalenceClassTypeSameAxis, 0LL));
  EXPECT_EQ(ResultTypeFailed, part.Result());
  const int around = part.Call(slot::FoundDataCreateEquivalenceClass, data, EquivalenceClassTypeSameDirection, 0LL);
  EXPECT_NE(0, around);
  // Asking a second time for the same type gives the class that is there already, not another one.
  EXPECT_EQ(around, part.Call(slot::FoundDataCreateEquivalenceClass, data, EquivalenceClassTypeSameDirection, 0LL));
  part.Call(slot::OperationClear);
  // Counts equivalence classes in the whole part, so neither the found ones nor the one made
  // around them may outlive the clear.
  EXPECT_EQ(0, part.Call(slot::GetObjectsOfType, ObjectTypeEquivalenceClass, nullptr));
}

TEST(FoundData, LetsGoOfMembersOfAClass) {
  const double volumes[] = {124500, 124000, 123500};
  for (int relaxed = 0; relaxed < 3; ++relaxed) {
    BossDrag drag(GeometricFindAlgorithmEquivalenceClassBased);
    int plane = 0;
    // The members of the plane class are themselves classes, one for each top. This map finds such
    // a class by the faces it holds, whatever the order in which the tags come.
    std::map<HostedFind::Faces, int> ownClasses;
    for (const int tag : drag.Found()) {
      const bool isPlane = drag.part.Call(slot::EquivalenceClassGetType, tag) == EquivalenceClassTypeSamePlane;
      (isPlane ? plane : ownClasses[drag.FacesOf(tag)]) = tag;
    }
    const int data = drag.part.Call(slot::ObjectGetFoundData, plane);
    ASSERT_NE(0, data);
    // Starts at 1 because tops[0] is the dragged face. With relaxed at 2, the tops 1 and 2 are let
    // go and only the first boss rises, which gives 123000 + 500.
    for (int i = 1; i <= relaxed; ++i) {
      // The state is set by the tag of the top's own class, since that is the member, not the
      // face. A missing key would yield 0 here, and the result check below would then tell.
      const int own = ownClasses[{{drag.tops[i], 0}}];
      drag.part.Call(slot::FoundDataSetMemberState, data, own, 0, FoundDataStateRelax);
      EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
      EXPECT_EQ(FoundDataStateRelax, drag.part.Call(slot::FoundDataGetMemberState, data, own, 0));
    }
    EXPECT_NEAR(volumes[relaxed], drag.VolumeAfterDrag(), 1e-3) << relaxed << " relaxed";
  }
}

// Those of the configure before, too, whose relations are gone.
TEST(FoundData, EndsWithAResetOfTheConfigure) {
  for (const auto algorithm : {GeometricFindAlgorithmRelationBased, GeometricFindAlgorithmEquivalenceClassBased}) {
    BossDrag drag(algorithm);
    // A second configure on top of the constructor's, so that there are records from two
    // configures when the reset comes.
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
    // Makes sure there is something to remove; otherwise the zero after the reset would prove
    // nothing.
    ASSERT_NE(0, drag.part.Call(slot::GetObjectsOfType, ObjectTypeFoundData, nullptr));
    drag.part.Call(slot::OperationResetConfigure);
    EXPECT_EQ(0, drag.part.Call(slot::GetObjectsOfType, ObjectTypeFoundData, nullptr));
  }
}

TEST(FoundData, GoesOnWithoutAClassThatHoldsNothing) {
  BossDrag drag(GeometricFindAlgorithmEquivalenceClassBased);
  // Drops what the constructor's configure found, so that the search for both types starts afresh.
  drag.part.Call(slot::OperationResetConfigure);
  drag.LookFor({{GeometricFindRelationshipTypeSamePlane, GeometricFindLevelAll},
                {GeometricFindRelationshipTypeSameDirection, GeometricFindLevelAll}});
  ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
  const HostedFind::Faces tops = {{drag.tops[0], 0}, {drag.tops[1], 0}, {drag.tops[2], 0}};
  for (const int tag : drag.Found()) {
    // Keeps only classes that hold exactly the three tops. Classes of a single top are left as
    // they are.
    if (drag.part.Call(slot::GetObjectType, tag) != ObjectTypeEquivalenceClass || drag.FacesOf(tag) != tops) continue;
    const int data = drag.part.Call(slot::ObjectGetFoundData, tag);
    Array<int> members, instances;
    drag.part.Call(slot::EquivalenceClassGetMembers, tag, &members, &instances);
    // Relaxes every member, the dragged top's included, so the class has nothing left to tie. The
    // edit must still go through, with just the selected boss rising: 123000 + 500 = 123500.
    for (const int member : members) {
      drag.part.Call(slot::FoundDataSetMemberState, data, member, 0, FoundDataStateRelax);
    }
  }
  EXPECT_NEAR(123500, drag.VolumeAfterDrag(), 1e-3);
}

TEST(FoundData, TellsWhatAConfigureMissed) {
  // With None the configure passes over the shared plane, and the query has one relationship to
  // report. With All the configure finds it itself, and nothing is missed.
  for (const GeometricFindLevel level : {GeometricFindLevelNone, GeometricFindLevelAll}) {
    BossDrag drag(GeometricFindAlgorithmEquivalenceClassBased);
    // Needed because the constructor has configured already. Without the reset the first query
    // below would not answer NoConfigureAttempted.
    drag.part.Call(slot::OperationResetConfigure);
    drag.LookFor({{GeometricFindRelationshipTypeSamePlane, level}});
    const int options = drag.part.Call(slot::CreateOperationGetMissedRelationshipsOptions);
    GeometricFindData wanted;
    drag.part.Call(slot::OperationGetMissedRelationshipsOptionsGetFindLevels, options, wanted);
    // Turns off every supported cell, so that the query asks for planes in the same plane and
    // nothing else. That makes the expected count exactly one.
    for (auto& type : wanted.levels) {
      for (GeometricFindLevel& cell : type) {
        if (cell != GeometricFindLevelNotSupported) cell = GeometricFindLevelNone;
      }
    }
    wanted.SetFindLevel(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane, GeometricFindLevelAll);
    drag.part.Call(slot::OperationGetMissedRelationshipsOptionsSetFindLevels, options, wanted);

    Array<MissedRelationshipData> missed;
    // The query is only answered between configure and start. It is called once too early, once in
    // time and once too late, with a different result code each time.
    drag.part.Call(slot::OperationGetMissedRelationships, options, missed);
    EXPECT_EQ(ResultTypeNoConfigureAttempted, drag.part.Result());
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
    drag.part.Call(slot::OperationGetMissedRelationships, options, missed);
    EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
    ASSERT_EQ(level == GeometricFindLevelNone ? 1 : 0, missed.GetSize());
    if (missed.GetSize() == 1) {
      EXPECT_EQ(GeometricFindRelationshipTypeSamePlane, missed[0].relationshipType);
      // The dragged top counts as a member too, not just the two that would have followed it.
      EXPECT_EQ(3, missed[0].members.GetSize());
    }
    drag.part.Call(slot::OperationStart);
    drag.part.Call(slot::OperationGetMissedRelationships, options, missed);
    EXPECT_EQ(ResultTypeAlreadyStarted, drag.part.Result());
  }
}

TEST(FoundData, TellsNothingOfAStoppedSearch) {
  HostedFind host;
  const int plate =
      MakePlate({.pockets = {{60, 50, 20, 10, 5}}, .bosses = {{20, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
  // The pocket is centred at x 60 and 20 wide, so this wall lies at x 50, halfway between the
  // bosses at x 20 and 80. That makes it a plane of symmetry for their tops.
  const int middle = host.part.Call(slot::CreateReference, FaceAt(plate, {50, 50, 18}), 0);
  host.part.Call(slot::AddSelectedReference, host.part.Call(slot::CreateReference, FaceAt(plate, {20, 30, 30}), 0));
  const double origin[] = {20, 30, 30}, up[] = {0, 0, 1};
  host.part.Call(slot::OperationSetDragLinear, origin, up, origin);
  // A default Levels leaves relationships for the query to report; the last check on the count
  // relies on that.
  host.LookFor(HostedFind::Levels());
  ASSERT_TRUE(host.part.Call(slot::OperationConfigure));

  const int options = host.part.Call(slot::CreateOperationGetMissedRelationshipsOptions);
  host.part.Call(slot::OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs, options, Array<int>{middle});
  GeometricFindData wanted;
  for (const auto type : {GeometricFindRelationshipTypeSamePlane, GeometricFindRelationshipTypeSymmetric}) {
    wanted.SetFindLevel(type, GeometricFindGeometryTypePlane, GeometricFindLevelAll);
  }
  host.part.Call(slot::OperationGetMissedRelationshipsOptionsSetFindLevels, options, wanted);

  Array<MissedRelationshipData> missed;
  // Stops the query while it groups by symmetry. SamePlane is asked for as well, yet the list must
  // come back empty: a stopped search gives no partial answer.
  StaticData::AbortAt(CodePositionSymmetryGrouping);
  host.part.Call(slot::OperationGetMissedRelationships, options, missed);
  EXPECT_EQ(ResultTypeAborted, host.part.Result());
  EXPECT_EQ(0, missed.GetSize());
  // The abort is set on StaticData and not on this part, so it has to be taken back here, or it
  // would reach the next query and possibly other tests.
  StaticData::AbortAt(0);
  StaticData::ClearAbort();
  // The same options are used again, which shows that the aborted call has not spoiled them or the
  // configure.
  host.part.Call(slot::OperationGetMissedRelationships, options, missed);
  EXPECT_EQ(ResultTypeSuccess, host.part.Result());
  EXPECT_LT(0, missed.GetSize());

  // The plane may have a name in an instance too.
  const int instance = host.part.Call(slot::CreateInstance, plate, Double4x4());
  // Gives the symmetry plane a second reference, this time in an instance. The query must still
  // succeed and report as many relationships as before.
  host.part.Call(slot::CreateReference, FaceAt(plate, {50, 50, 18}), instance);
  const int count = missed.GetSize();
  host.part.Call(slot::OperationGetMissedRelationships, options, missed);
  EXPECT_EQ(ResultTypeSuccess, host.part.Result());
  EXPECT_EQ(count, missed.GetSize());
}

// Blends ask which others must stay like them.
TEST(FoundData, FollowsClassesPastAFillet) {
  HostedFind host;
  const int block = MakeFilletBlock(3);
  const double before = Volume(block);
  host.LookFor({{GeometricFindRelationshipTypeSamePlane, GeometricFindLevelAll},
                {GeometricFindRelationshipTypePerpendicular, GeometricFindLevelAll},
                {GeometricFindRelationshipTypeSameDirection, GeometricFindLevelAll}});
  host.part.Call(slot::AddSelectedReference, host.part.Call(slot::CreateReference, FaceAt(block, {50, 30, 20}), 0));
  const double origin[] = {50, 30, 20}, up[] = {0, 0, 1}, place[] = {50, 30, 23};
  host.part.Call(slot::OperationSetDragLinear, origin, up, origin);
  ASSERT_TRUE(host.part.Call(slot::OperationConfigure));
  host.part.Call(slot::OperationStart);
  host.part.Call(slot::OperationStepDragLinear, place);
  EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::OperationUpdate));
  // The top rises by 3, and 18000 is 3 times an area of 6000. The blend thus keeps its shape and
  // goes up with the top.
  EXPECT_NEAR(before + 18000, Volume(block), 1e-3);
}

TEST(FoundData, TellsWhatWasFound) {
  BossDrag drag(GeometricFindAlgorithmRelationBased);
  InteractionHandle& part = drag.part;
  const int relation = drag.Found()[0], data = part.Call(slot::ObjectGetFoundData, relation);
  EXPECT_EQ(FoundDataTypeRelation, part.Call(slot::FoundDataGetType, data));
  EXPECT_EQ(relation, part.Call(slot::FoundDataGetObject, data));
  EXPECT_TRUE(part.Call(slot::FoundDataGetWasFound, data));
  EXPECT_EQ(0, part.Call(slot::FoundDataGetLevel, data));
  EXPECT_TRUE(part.Call(slot::FoundDataGetIsImpure, data)) << "the drag brings it along";
  EXPECT_EQ(ResultTypeSuccess, part.Result());

  Array<int> side1, side2;
  double thickness = 0;
  OffsetClusterData offset;
  Array<ChamferData> chain;
  // Makes the call and hands back its result code, which has to be read before another call on the
  // part replaces it. The arguments are taken by reference because the slots write to them.
  const auto code = [&part](const auto& entry, auto&... arguments) {
    part.Call(entry, arguments...);
    return part.Result();
  };
  // These getters belong to other kinds of records. Asked about a relation, they answer NotFound.
  EXPECT_EQ(ResultTypeNotFound, code(slot::FoundDataGetShell, data, side1, side2, thickness)) << "it is a relation";
  EXPECT_EQ(ResultTypeNotFound, code(slot::FoundDataGetOffset, data, offset));
  EXPECT_EQ(ResultTypeNotFound, code(slot::FoundDataGetChamferChain, data, chain));
  EXPECT_EQ(ResultTypeNotFound, code(slot::FoundDataGetCallbackFeature, data));
}

// An edit that has ended can be configured again, and instances can be moved before it is.
TEST(FoundData, IsOfWhereFacesAreNow) {
  HostedFind host;
  const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 10}, {80, 30, 10, 10, 15}}});
  host.LookFor(GeometricFindRelationshipTypeSamePlane);
  host.part.Call(slot::AddSelectedReference, host.part.Call(slot::CreateReference, FaceAt(plate, {20, 30, 30}), 0));
  const double start[] = {20, 30, 30}, up[] = {0, 0, 1}, end[] = {20, 30, 35};
  host.part.Call(slot::OperationSetDragLinear, start, up, start);
  // The tops start at z 30 and 35, with a volume of 122500. The first drag lifts only the first
  // boss by 5, to 123000. Now both are at 35, so the second drag, by the same 5, takes both along
  // and adds 1000. The drag itself is set up once, before the loop.
  for (const double volume : {123000.0, 124000.0}) {
    ASSERT_TRUE(host.part.Call(slot::OperationConfigure)) << host.part.Result();
    host.part.Call(slot::OperationStart);
    host.part.Call(slot::OperationStepDragLinear, end);
    EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::OperationUpdate)) << host.part.Result();
    host.part.Call(slot::OperationEnd);
    EXPECT_NEAR(volume, Volume(plate), 1e-3) << "the second boss follows as soon as it is as high";
  }
  // Both tops have ended at z 40, which is where the second boss has to be looked up.
  const int other = FaceAt(plate, {80, 30, 40});
  EXPECT_EQ(1u, host.GetClasses(host.Find(plate, other), EquivalenceClassTypeSamePlane).size());
  host.part.Call(slot::OperationClear);

  Double4x4 placement;
  const int block = MakeBlock(), top = TopFace(block);
  const int first = host.part.Call(slot::CreateInstance, block, placement);
  // The last column of the matrix holds the translation: 150 along x sets the second block apart,
  // and 5 along z puts its top out of level with the first.
  placement.m[0][3] = 150;
  placement.m[2][3] = 5;
  const int beside = MakeBlock(), topBeside = TopFace(beside);
  const int second = host.part.Call(slot::CreateInstance, beside, placement);
  // The plate's top was selected for the drags above and must not be part of this one.
  host.part.Call(slot::ClearSelections);
  host.part.Call(slot::AddSelectedReference, host.part.Call(slot::CreateReference, top, first));
  host.part.Call(slot::OperationSetDragLinear, start, up, start);
  // The instance is moved between two configures with no reset in between. The shared class must
  // be absent at first and appear once the tops are level, so places may not be carried over from
  // the earlier configure.
  for (const bool isLevel : {false, true}) {
    if (isLevel) placement.m[2][3] = 0;
    host.part.Call(slot::InstanceSetTransform, second, placement);
    ASSERT_TRUE(host.part.Call(slot::OperationConfigure)) << host.part.Result();
    Array<int> found;
    host.part.Call(slot::GetFoundRelations, &found);
    const HostedFind::Faces both{{top, first}, {topBeside, second}};
    EXPECT_EQ(isLevel ? 1u : 0u, host.GetClasses(found, EquivalenceClassTypeSamePlane).count(both));
  }
}

// The third top is left out of the class, since the second one is fixed as well and stands for it.
TEST(FoundData, LetsGoOfAMemberByWhatItStandsFor) {
  // Names the member once by the top that stays in the class and once by the one left out as
  // redundant. Either name must lead to the same state.
  for (const int named : {1, 2}) {
    BossDrag drag(GeometricFindAlgorithmEquivalenceClassBased);
    drag.part.Call(slot::OperationResetConfigure);
    drag.LookFor(GeometricFindRelationshipTypeIdentical);
    // Only the entries 1 and 2 are filled, in step with the indices of the fixed tops; entry 0 is
    // not used.
    int references[3] = {};
    for (const int fixed : {1, 2}) {
      references[fixed] = drag.part.Call(slot::CreateReference, drag.tops[fixed], 0);
      drag.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{references[fixed]});
    }
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure)) << drag.part.Result();
    const Array<int> found = drag.Found();
    ASSERT_EQ(1, found.GetSize());
    Array<int> redundant;
    drag.part.Call(slot::EquivalenceClassGetRedundantMembers, found[0], &redundant, nullptr);
    // Pins down which of the two fixed tops is the redundant one. Without this, the loop over both
    // names would not be known to cover the case of a member left out.
    ASSERT_EQ(Array<int>{drag.tops[2]}, redundant);

    const int data = drag.part.Call(slot::ObjectGetFoundData, found[0]);
    // Goes to Relax and back to Apply. Unlike a value, a member that was let go can be taken up
    // again.
    for (const FoundDataState state : {FoundDataStateRelax, FoundDataStateApply}) {
      drag.part.Call(slot::FoundDataSetMemberState, data, references[named], 0, state);
      EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
      // Reads the state through both references, whichever was used to set it, so the two can
      // never disagree.
      for (const int fixed : {1, 2}) {
        EXPECT_EQ(state, drag.part.Call(slot::FoundDataGetMemberState, data, references[fixed], 0));
        EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
      }
    }
  }
}
