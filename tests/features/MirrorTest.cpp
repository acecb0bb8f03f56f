/*
 * Checks how a mirror keeps its members in pairs while they are destroyed and restored, and how a
 * structure analyser reads mirrors, nested ones included. The fixture gives four bores and two end
 * faces as planes, and each test builds the mirrors it needs through Make. The analysers are
 * created after the mirrors and are started from a single bore, from which they reach the rest of
 * the structure.
 */
#include "features/patterns/Mirror.h"

#include <gtest/gtest.h>

#include "features/patterns/StaticStructureAnalyser.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

// Two bores on either side of the middle of a plate, along both ways: each is the image of two others.
class MirrorsOfPlate : public testing::Test {
 protected:
  using Side = Mirror::Side;

  Reference* Refer(const Vec3& position) { return Reference::Create(interaction, FaceAt(plate, position), nullptr); }
  // Starts from a failed result, so Create has to report success itself. The check is not a fatal
  // one because such a check cannot be used in a function that returns a value.
  Mirror* Make(Reference* plane, const Side& side1, const Side& side2) {
    QOR::ResultType result = QOR::ResultTypeFailed;
    Mirror* const mirror = Mirror::Create(interaction, plane, side1, side2, result);
    EXPECT_EQ(QOR::ResultTypeSuccess, result);
    return mirror;
  }

  const LiveInteraction interaction;
  const int plate = MakePlate({.holes = {{20, 15, 5}, {80, 15, 5}, {20, 45, 5}, {80, 45, 5}}});
  Reference *const a = Refer({25, 15, 10}), *const b = Refer({85, 15, 10});
  Reference *const c = Refer({25, 45, 10}), *const d = Refer({85, 45, 10});
  Reference *const across = Refer({100, 30, 10}), *const along = Refer({50, 60, 10});
};

}  // namespace

TEST_F(MirrorsOfPlate, KeepThePartnersOfWhatIsGone) {
  Mirror* const mirror = Make(across, {a, c}, {b, d});
  // Must come before the first Destroy, as it is the state that RollToMark goes back to.
  const int mark = interaction->CreateMark();
  a->Destroy();
  // The place stays, but empty, so b keeps its number 0 and d its number 1.
  EXPECT_EQ(nullptr, mirror->GetSide1ReferenceAt(0));
  EXPECT_EQ(b, mirror->GetSide2ReferenceAt(0));
  EXPECT_EQ(1, mirror->GetMirrorSideArrayIndexFromObject(d));
  across->Destroy();
  EXPECT_EQ(nullptr, mirror->GetMirrorPlaneReference());
  EXPECT_EQ(2, mirror->GetPairCount());

  interaction->RollToMark(mark);
  // The very same pointers are valid again after the roll, so the fixture's members can still be
  // used.
  EXPECT_EQ(a, mirror->GetSide1ReferenceAt(0));
  EXPECT_EQ(across, mirror->GetMirrorPlaneReference());
  // d is a member, along is not. The whole call is refused, and along is not added on its own.
  EXPECT_FALSE(mirror->AddMirrorObjects({along}, {d})) << "one is there already";
  EXPECT_EQ(2, mirror->GetPairCount());
}

TEST_F(MirrorsOfPlate, LetGoOfAPlaneThatIsAMember) {
  // The plane is used three times here: as the plane and as the second member of each side. Each
  // use has to be cleared.
  Mirror* const mirror = Make(across, {a, across}, {b, across});
  across->Destroy();
  EXPECT_EQ(nullptr, mirror->GetMirrorPlaneReference());
  EXPECT_EQ((Side{a, nullptr}), mirror->GetSide1Objects());
  EXPECT_EQ((Side{b, nullptr}), mirror->GetSide2Objects());
}

TEST_F(MirrorsOfPlate, CarryNestedOnesAlong) {
  Mirror *const front = Make(across, {a}, {b}), *const back = Make(across, {c}, {d});
  // front holds the bores at y = 15 and back those at y = 45, so this pairs a with c and b with d.
  Mirror* const whole = Make(along, {front}, {back});
  StaticStructureAnalyser structure(*d, StructureAnalysisType::PersistentMirrors, *interaction);
  EXPECT_EQ(whole, structure.GetTopLevelParentOfStructureWithLowestID());
  // Both inner mirrors use across, which is counted once.
  EXPECT_EQ(9, structure.GetAllMembersOfStructure().size()) << "four bores, three mirrors, two planes";

  const auto imagesOf = [&](const Reference* reference) {
    const std::vector<Reference*> images = structure.GetMirrorImages(reference->GetRefDefPair());
    return std::set(images.begin(), images.end());
  };
  // b is the image in across and c the one in along. d, which takes both planes to reach, is not
  // an image of a.
  EXPECT_EQ((std::set{b, c}), imagesOf(a));
  EXPECT_EQ((std::set{b, c}), imagesOf(d));
  const auto countOf = [&](const Reference* bore) {
    return structure.FindMirrorSymmetries(bore->GetRefDefPair()).size();
  };
  // Four symmetries are possible: a-b, a-c, c-d and b-d. The last one is left out, so b keeps only
  // a, while a and c keep two each.
  EXPECT_EQ(2, countOf(a));
  EXPECT_EQ(1, countOf(b)) << "its image along the plate follows from the others";
  EXPECT_EQ(2, countOf(c));
}

// What is rigid on one side is so on the others, and what hangs together is one.
TEST_F(MirrorsOfPlate, MakeImagesOfRigidGroupsRigid) {
  Mirror* const first = Make(across, {a, c}, {b, d});
  const StaticStructureAnalyser structure(*a, StructureAnalysisType::PersistentMirrors, *interaction);
  using Group = StructureAnalyser::RigidGroup;
  // Overlapping groups are joined before they are mirrored: {a} and {a, c} share a and become {a,
  // c}, with the image {b, d}. A group such as {a, b} has members on both sides, and the mirror
  // itself takes its place. An empty group implies none.
  const struct {
    const char* what;
    std::vector<std::vector<Object*>> given;
    std::vector<Group> implied;
  } cases[] = {
      {"nothing", {{}}, {}},
      {"one side", {{a, c}}, {{a, c}, {b, d}}},
      {"two groups that overlap", {{a}, {a, c}}, {{a, c}, {b, d}}},
      {"across the plane", {{a, b}}, {{first}}},
  };
  for (const auto& c : cases) EXPECT_EQ(c.implied, structure.GetImpliedRigidObjectGroups(c.given, true)) << c.what;
}
