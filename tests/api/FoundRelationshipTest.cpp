/*
 * Checks what becomes of found geometric relationships once a host deals with them: it reads and
 * regroups them in a callback, builds classes on them, rolls them back, saves them to a file or
 * takes them back. The tests build plates with bosses or holes, start a find from one face, and
 * compare the classes that come out by tag and by count. Callbacks receive just tags, so they
 * reach their test through a global pointer that is set before the find and reset after it. The
 * outcome of a slot call is read with part.Result() before the next call.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "HostedFind.h"
#include "host/slots/Callback.h"
#include "host/slots/Debug.h"
#include "host/slots/Drag.h"
#include "host/slots/FoundRelationship.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/QueryRelationships.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// Three bosses of height 10 on one plate, so their tops lie together in the plane z = 30. A find
// from one top should give four classes: one for each top and one for the plane they share.
struct FindOnBosses : HostedFind {
  FindOnBosses() { LookFor(GeometricFindRelationshipTypeSamePlane); }

  // Declared before tops, because members are initialised in this order and FaceAt needs the
  // finished plate.
  const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
  const int tops[3] = {FaceAt(plate, {20, 30, 30}), FaceAt(plate, {50, 30, 30}), FaceAt(plate, {80, 30, 30})};
};

// What the host's callback sees; the callback itself gets tags only.
struct Regrouping {
  InteractionHandle* part = nullptr;
  int mark = 0;
  int calls = 0;
  Array<int> indices;
  std::set<ResultType> answers;  // to what would take the find away
};
// Points to a local of the running test. It must be set whenever SplitOffLast can be called, which
// dereferences it unchecked.
Regrouping* g_regrouping = nullptr;

// The last of the three tops that share a plane is to stand alone.
void SplitOffLast(int, int information) {
  Regrouping& seen = *g_regrouping;
  InteractionHandle& part = *seen.part;
  Array<Array<RelationshipMemberData>> groups;
  part.Call(slot::FoundRelationshipInformationGetMemberGroupings, information, groups);
  // Other relationships stay as they were found. The number of groups is tested before groups[0]
  // is touched, and the split below needs exactly three members.
  if (part.Call(slot::FoundRelationshipInformationGetType, information) != GeometricFindRelationshipTypeSamePlane ||
      groups.GetSize() != 1 || groups[0].GetSize() != 3) {
    return;
  }
  ++seen.calls;
  Array<Array<RelationshipMemberData>> split{{groups[0][0], groups[0][1]}, {groups[0][2]}};
  part.Call(slot::FoundRelationshipInformationSetMemberGroupings, information, split);
  part.Call(slot::FoundRelationshipInformationGetIndices, information, seen.indices);
  // Result() tells about the latest call, so it is taken at once. As answers is a set, equal
  // answers fall together, and a single element at the end shows that the six attempts were
  // answered alike.
  const auto tryTo = [&](const auto& slot, const auto&... arguments) {
    part.Call(slot, arguments...);
    seen.answers.insert(part.Result());
  };
  tryTo(slot::FindGeometricRelations, Array<Array<int>>(), Array<Array<int>>());
  tryTo(slot::ClearFoundRelationships, true);
  tryTo(slot::OperationConfigure);
  tryTo(slot::OperationResetConfigure);
  tryTo(slot::OperationClear);
  tryTo(slot::RollToMark, seen.mark);
}

// What a host reads of the planes that holes lie on, or are mirrored in.
struct Reading {
  InteractionHandle* part = nullptr;
  int reference = 0;  // of the plane, or of the direction that gives one
  int symmetric = 0, onPlane = 0, unknown = 0;
};
Reading* g_reading = nullptr;

void ReadPlanes(int, int information) {
  Reading& seen = *g_reading;
  InteractionHandle& part = *seen.part;
  Array<int> indices;
  part.Call(slot::FoundRelationshipInformationGetIndices, information, indices);
  const auto isKnown = [&part](int index) {
    Array<RelationshipMemberData> members;
    part.Call(slot::FoundRelationshipGetMembers, index, members);
    return part.Call(slot::FoundRelationshipGetType, index) != GeometricFindRelationshipTypeMax &&
           members.GetSize() > 0;
  };
  // indices[0] is the relationship being decided on, so those before it must be readable already.
  // With indices[0] == 2, indices 0 and 1 are tried here, while 2 itself must still be unknown.
  for (int i = 0; i < indices[0]; ++i) seen.unknown += !isKnown(i);
  EXPECT_FALSE(isKnown(indices[0])) << "the host decides about it now";
  EXPECT_FALSE(isKnown(-1));

  const auto type = part.Call(slot::FoundRelationshipInformationGetType, information);
  double position[3], normal[3];
  part.Call(slot::FoundRelationshipInformationGetCoplaxisPlane, information, position, normal);
  // The call is expected to succeed for coplaxis relationships and to fail for the rest. The two
  // arrays start uninitialised, so they are read just after a success.
  EXPECT_EQ(type == GeometricFindRelationshipTypeCoplaxis, part.Result() == ResultTypeSuccess);
  // The holes at (20, 30) and (80, 30) lie on the plane y = 30, whose normal is (0, 1, 0) or its
  // opposite.
  if (part.Result() == ResultTypeSuccess) seen.onPlane += position[1] == 30 && std::abs(normal[1]) == 1;
  if (type != GeometricFindRelationshipTypeSymmetric) return;

  Array<int> auxiliary;
  part.Call(slot::FoundRelationshipInformationGetAuxiliaryReferences, information, auxiliary);
  EXPECT_EQ(Array<int>{seen.reference}, auxiliary);
  Array<RelationshipSymmetryData> symmetries;
  part.Call(slot::FoundRelationshipInformationGetSymmetryInfo, information, symmetries);
  // This ends just the callback, not the test, and keeps symmetries[0] from being read when there
  // is none.
  ASSERT_EQ(1, symmetries.GetSize());
  seen.symmetric += symmetries[0].planeReference == seen.reference;
  part.Call(slot::FoundRelationshipInformationSetSymmetryInfo, information, symmetries);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  symmetries[0].sideOneGroup = 7;
  part.Call(slot::FoundRelationshipInformationSetSymmetryInfo, information, symmetries);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "it may only be confirmed";
}

}  // namespace

// Runs once with a pocket wall as the mirror and once with it as a direction. The holes at (20,
// 30) and (80, 30) are images in x = 50 and also lie on y = 30; the one at (80, 10) fits neither
// and must not add to the counts.
TEST(FoundRelationships, TellTheHostTheirPlanes) {
  for (const bool isMirrored : {true, false}) {
    HostedFind host;
    const int plate = MakePlate({.holes = {{20, 30, 5}, {80, 30, 5}, {80, 10, 5}}, .pockets = {{60, 50, 20, 10, 5}}});
    // The pocket is 20 long around x = 60, so this wall lies at x = 50, halfway between the holes.
    const int plane = host.part.Call(slot::CreateReference, FaceAt(plate, {50, 50, 18}), 0);
    Reading seen{&host.part, plane};
    g_reading = &seen;
    host.part.Call(slot::SetFoundRelationshipCallback, &ReadPlanes);
    if (isMirrored) {
      host.part.Call(slot::SetSymmetryPlanes, Array<int>{plane});
    } else {
      // Here the wall gives just its normal, along x. Together with the hole axes, along z, that
      // spans the plane y = 30.
      host.part.Call(slot::SetCoplaxisReferences, Array<int>{plane});
    }
    host.LookFor(isMirrored ? GeometricFindRelationshipTypeSymmetric : GeometricFindRelationshipTypeCoplaxis,
                 {GeometricFindGeometryTypeCylinder});
    host.Find(plate, FaceAt(plate, {15, 30, 10}));
    // seen ends with this pass, so the global must not keep its address.
    g_reading = nullptr;
    EXPECT_EQ(isMirrored, seen.symmetric == 1);
    EXPECT_EQ(!isMirrored, seen.onPlane == 1);
    EXPECT_EQ(0, seen.unknown);
  }
}

TEST(FoundRelationships, AreRegroupedByTheHost) {
  FindOnBosses host;
  Regrouping seen{&host.part, host.part.Call(slot::CreateMark)};
  g_regrouping = &seen;
  host.part.Call(slot::SetFoundRelationshipCallback, &SplitOffLast);
  const Array<int> found = host.Find(host.plate, host.tops[0]);
  g_regrouping = nullptr;
  EXPECT_EQ(1, seen.calls);
  EXPECT_EQ(2, seen.indices.GetSize());
  EXPECT_EQ(std::set{ResultTypeNotAllowed}, seen.answers);
  // The top that was split off makes no plane class, so one class with the first two remains. The
  // 0 in a pair means that the face is not seen through an instance.
  const std::multiset<HostedFind::Faces> expected{{{host.tops[0], 0}, {host.tops[1], 0}}};
  EXPECT_EQ(expected, host.GetClasses(found, EquivalenceClassTypeSamePlane));
}

// Two planes of the host turn out to be one, until the find is taken back.
TEST(FoundRelationships, LeaveClassesOfTheHostAsTheyWere) {
  for (const bool isTakenBack : {true, false}) {
    HostedFind host;
    const int plate =
        MakePlate({.bosses = {{20, 30, 10, 10, 10}, {40, 30, 10, 10, 10}, {60, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
    const auto makeClass = [&host](EquivalenceClassType type, const Array<int>& members) {
      return host.part.Call(slot::CreateEquivalenceClass, type, members, nullptr);
    };
    std::vector<int> own;
    for (const double x : {20.0, 40.0, 60.0, 80.0}) {
      const int top = host.part.Call(slot::CreateReference, FaceAt(plate, {x, 30, 30}), 0);
      own.push_back(makeClass(EquivalenceClassTypeIdentical, {top}));
    }
    // The host now has six classes, four of tops and two of planes, although the four tops lie in
    // z = 30 together.
    const int planes[] = {makeClass(EquivalenceClassTypeSamePlane, {own[0], own[1]}),
                          makeClass(EquivalenceClassTypeSamePlane, {own[2], own[3]})};
    host.LookFor(GeometricFindRelationshipTypeSamePlane);
    const int top = FaceAt(plate, {40, 30, 30});
    const Array<int> found = host.Find(plate, top);
    // Merging the planes leaves 4 + 1 = 5 classes, and finding again must give the same list
    // instead of adding to it.
    EXPECT_EQ(5, found.GetSize());
    EXPECT_EQ(found, host.Find(plate, top)) << "asked again";
    EXPECT_EQ(4u, host.FacesOf(planes[0]).size());

    host.part.Call(slot::ClearFoundRelationships, isTakenBack);
    // Taken back, 4 + 2 = 6 classes stand again and the first plane has its own two tops.
    // Otherwise the merged plane stays, with four.
    EXPECT_EQ(isTakenBack ? 6 : 5, host.part.Call(slot::GetEquivalenceClassCount));
    EXPECT_EQ(isTakenBack ? 2u : 4u, host.FacesOf(planes[0]).size());

    host.Find(plate, top);
    host.part.Call(slot::DestroyObject, own[0]);
    EXPECT_EQ(5, host.Find(plate, top).GetSize()) << "a new class takes the place of the destroyed one";
  }
}

// The host takes its only member out of a class to which others were found.
TEST(FoundRelationships, LeaveNoClassWithoutMembers) {
  FindOnBosses host;
  const auto makeClass = [&host](EquivalenceClassType type, int member) {
    return host.part.Call(slot::CreateEquivalenceClass, type, Array<int>{member}, nullptr);
  };
  const int top = makeClass(EquivalenceClassTypeIdentical, host.part.Call(slot::CreateReference, host.tops[0], 0));
  const int plane = makeClass(EquivalenceClassTypeSamePlane, top);
  host.Find(host.plate, host.tops[0]);
  EXPECT_LT(1u, host.FacesOf(plane).size());
  // What is left in the plane class now comes from the find alone. Taking the find back empties
  // it, so it has to go too, and just the host's class of the first top remains.
  host.part.Call(slot::EquivalenceClassRemoveMember, plane, top, 0);
  EXPECT_EQ(ResultTypeSuccess, host.part.Result());
  host.part.Call(slot::ClearFoundRelationships, true);
  EXPECT_EQ(1, host.part.Call(slot::GetEquivalenceClassCount));
}

// Also while a find waits for the host's decision, and after an edit in one call.
TEST(FoundRelationships, LeaveWhatTheHostHasChangedMeanwhile) {
  for (const bool isFound : {true, false}) {
    FindOnBosses host;
    const auto makeClass = [&host](EquivalenceClassType type, int member) {
      return host.part.Call(slot::CreateEquivalenceClass, type, Array<int>{member}, nullptr);
    };
    const int top = makeClass(EquivalenceClassTypeIdentical, host.part.Call(slot::CreateReference, host.tops[0], 0));
    // This side lies in x = 0, away from the tops in z = 30, so the finds are not about the
    // classes that the host edits.
    const int side = FaceAt(host.plate, {0, 30, 10});
    if (isFound) host.Find(host.plate, side);
    if (!isFound) host.part.Call(slot::Update);
    const int plane = makeClass(EquivalenceClassTypeSamePlane, top);
    host.part.Call(slot::ObjectSetApplicationString, top, "mine");

    host.Find(host.plate, side);
    host.part.Call(slot::ClearFoundRelationships, true);
    EXPECT_STREQ("mine", host.part.Call(slot::ObjectGetApplicationString, top)) << isFound;
    Array<int> above;
    // Asks which classes have top as a member. Exactly one is expected, neither lost with the find
    // nor doubled by it.
    host.part.Call(slot::EquivalenceClassGetUsingClasses, top, &above, nullptr);
    EXPECT_EQ(Array<int>{plane}, above) << isFound;
  }
}

TEST(FoundRelationships, AreTakenBackFromTheHostsClassesInAFile) {
  FindOnBosses host;
  const Array<int> found = host.Find(host.plate, host.tops[0]);
  ASSERT_EQ(4, found.GetSize());
  // A class of the host with a found class as its member, so taking the find back must reach into
  // it.
  host.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSameDirection, Array<int>{found[3]}, nullptr);
  ASSERT_EQ(ResultTypeSuccess, host.part.Result());
  const std::string path = TestFilePath("FoundRelationshipTest.xml");
  host.part.Call(slot::DebugSaveToFile, path.c_str());
  InteractionHandle read = host.host.Adopt(host.part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str()));
  std::filesystem::remove(path);
  // Four found classes and the host's one make 5. The file must keep which of them were found,
  // since the copy has to take back those four and be left with 1.
  EXPECT_EQ(5, read.Call(slot::GetEquivalenceClassCount));
  read.Call(slot::ClearFoundRelationships, true);
  EXPECT_EQ(1, read.Call(slot::GetEquivalenceClassCount));
}

TEST(FoundRelationships, RollWithTheInteraction) {
  FindOnBosses host;
  const int before = host.part.Call(slot::CreateMark);
  const Array<int> found = host.Find(host.plate, host.tops[0]);
  const int after = host.part.Call(slot::CreateMark);
  ASSERT_EQ(4, found.GetSize());
  host.part.Call(slot::RollToMark, before);
  EXPECT_EQ(0, host.part.Call(slot::GetFoundRelations, nullptr));
  host.part.Call(slot::RollToMark, after);
  Array<int> again;
  host.part.Call(slot::GetFoundRelations, &again);
  EXPECT_EQ(found, again);

  const std::string path = TestFilePath("FoundRelationshipTest.xml");
  host.part.Call(slot::DebugSaveToFile, path.c_str());
  const int copy = host.part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
  ASSERT_NE(0, copy) << host.part.Result();
  const InteractionHandle adopted = host.host.Adopt(copy);
  std::string differences;
  EXPECT_TRUE(host.part.Call(slot::DebugCompare, copy, InteractionCompareType{0}, &differences)) << differences;
  std::filesystem::remove(path);
}

TEST(FoundRelationships, LeaveADragAlone) {
  for (const auto algorithm : {GeometricFindAlgorithmRelationBased, GeometricFindAlgorithmEquivalenceClassBased}) {
    FindOnBosses host;
    host.part.Call(slot::SetGeometricFindAlgorithm, algorithm);
    host.part.Call(slot::AddSelectedReference, host.part.Call(slot::CreateReference, host.tops[0], 0));
    const double origin[] = {20, 30, 30}, up[] = {0, 0, 1}, place[] = {20, 30, 35};
    host.part.Call(slot::OperationSetDragLinear, origin, up, origin);
    ASSERT_TRUE(host.part.Call(slot::OperationConfigure));
    // The seed is another top than the one being dragged, so the find would ask for something of
    // its own.
    const Array<Array<int>> seeds{{host.plate, host.tops[1]}};
    host.part.Call(slot::FindGeometricRelations, seeds, Array<Array<int>>());
    EXPECT_EQ(ResultTypeConfigureAttempted, host.part.Result()) << "configured";
    host.part.Call(slot::ClearFoundRelationships, true);
    EXPECT_EQ(ResultTypeConfigureAttempted, host.part.Result()) << "the drag needs what was found";
    host.part.Call(slot::OperationStart);
    host.part.Call(slot::FindGeometricRelations, seeds, Array<Array<int>>());
    EXPECT_EQ(ResultTypeConfigureAttempted, host.part.Result()) << "started";
    // A step of 5 upwards, from z = 30 to 35, must still change the model, which shows that the
    // refused calls left the drag usable.
    host.part.Call(slot::OperationStepDragLinear, place);
    EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::OperationUpdate));
  }
}

TEST(FoundRelationships, AreNotSoughtWhereTheyHaveNoMeaning) {
  FindOnBosses host;
  EXPECT_FALSE(host.part.Call(slot::FindGeometricRelationsFromEntity, host.tops[0], 0, 0LL));
  EXPECT_EQ(ResultTypeNotAllowed, host.part.Result()) << "outside a configure";
  host.part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  host.part.Call(slot::FindGeometricRelations, Array<Array<int>>{{host.plate, host.tops[0]}}, Array<Array<int>>());
  EXPECT_EQ(ResultTypeNotAllowed, host.part.Result()) << "a solver of flat profiles";
  // A refused find must leave nothing behind.
  EXPECT_EQ(0, host.part.Call(slot::GetFoundRelations, nullptr));
}
