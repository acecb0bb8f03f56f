/*
 * Checks a coordinate system from its creation on a body to its frame, its auxiliary body, undo,
 * files and attributes. The fixture gives each test a live interaction and one block. A frame is
 * built in order: the origin first, then directions through it, and a second body can be tied once
 * the origin is there. Undo tests set a mark, change the system and roll back, then look at both
 * the object and the kernel entities behind it. The last two tests deal with CSysAttribData, which
 * carries a frame in an attribute and judges it against a face.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Dir.h"
#include "geometry/Tolerances.h"
#include "host/Array.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "support/Interaction.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

class CoordinateSystems : public testing::Test {
 protected:
  // Members are built in this order, so the interaction exists before the block is made and
  // outlasts the other two.
  const LiveInteraction interaction_;
  BXUtils kernel_;
  const int block_ = MakeBlock();
};

}  // namespace

TEST_F(CoordinateSystems, AreCarriedByBodiesOnceEach) {
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  ASSERT_NE(nullptr, system);
  // Creating is also finding: a second call for the same body returns the system that is there. A
  // face or tag 0 gives null.
  EXPECT_EQ(system, CoordinateSystem::Create(interaction_, block_));
  EXPECT_EQ(QORBody::FromTag(block_), system->GetBody());
  EXPECT_FALSE(system->IsStale()) << "needs no frame";
  EXPECT_EQ(nullptr, CoordinateSystem::Create(interaction_, TopFace(block_)));
  EXPECT_EQ(nullptr, CoordinateSystem::Create(interaction_, 0));

  // A system without a frame is not stale, but it becomes so when its body is deleted.
  kernel_.EntityDelete(block_);
  EXPECT_TRUE(system->IsStale());
}

// Complex features make their faces anew, each of them.
TEST_F(CoordinateSystems, LeaveFacesToComplexFeatures) {
  const int top = TopFace(block_);
  const int right = FaceAt(block_, {100, 30, 10});
  auto parameters = FeatureMultipleBodyParameters::OfBodyWith(QOR::kNewestVersion, block_);
  int identifier = 1;
  // Each face goes into a complex feature of its own, with the identifiers 1 and 2.
  for (const int face : {top, right}) {
    ASSERT_NE(0, KYMUtils::MakeFeature(parameters, {.topols = {face},
                                                    .labels = {1},
                                                    .canonicalTopols = 1,
                                                    .type = KYM::FeatureType::Complex,
                                                    .identifier = identifier++}));
  }
  // The 7 shows that the call appends and does not replace. A block has six faces and two belong
  // to features, so four join it and the size becomes 5.
  std::vector<int> entities = {7};
  CoordinateSystem::Create(interaction_, block_)->AppendMainBodyRigidTopolsAndGeoms(entities);
  EXPECT_EQ(1u + 4, entities.size());
  EXPECT_EQ(0, std::ranges::count(entities, top) + std::ranges::count(entities, right));
}

TEST_F(CoordinateSystems, HoldPerpendicularLinesThroughOnePoint) {
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  const Dir x(1, 0, 0);
  const Dir y(0, 1, 0);
  // This is off by 1e-10 in x, and even that is refused next to the x direction.
  const Dir nearlyY(1e-10, 1, 0);
  EXPECT_FALSE(system->SetDirections(&x, nullptr, nullptr)) << "no origin yet";
  ASSERT_TRUE(system->ValidateAndSetOrigin({10, 20, 30}, true));
  // A refusal must change nothing, so the x direction, fine by itself, is not kept either.
  EXPECT_FALSE(system->SetDirections(&x, &nearlyY, nullptr));
  EXPECT_EQ(nullptr, system->GetXAxis());

  ASSERT_TRUE(system->SetDirections(&x, &y, nullptr));
  Dir direction;
  EXPECT_TRUE(system->GetYAxisDir(direction) && AreDirsEqual(y, direction));
  EXPECT_FALSE(system->GetZAxisDir(direction));
  // The order is the origin's point, then the line for x, then the line for y. The checks below
  // rely on these indices.
  std::vector<int> entities;
  system->AppendReferenceEntities(entities);
  ASSERT_EQ(3u, entities.size());
  EXPECT_EQ(system->GetOriginPoint(), entities[0]);

  // A new direction keeps the reference, which others may use.
  Reference* const axis = system->GetXAxis();
  const Dir z(0, 0, 1);
  // Directions are replaced as a set: x gets a new line under its old reference, and y is dropped
  // because null was passed. Both former lines are deleted from the kernel.
  ASSERT_TRUE(system->SetDirections(&z, nullptr, nullptr));
  EXPECT_EQ(axis, system->GetXAxis());
  EXPECT_TRUE(system->GetXAxisDir(direction) && AreDirsEqual(z, direction));
  EXPECT_EQ(nullptr, system->GetYAxis());
  EXPECT_FALSE(kernel_.EntityIsValid(entities[1]));
  EXPECT_FALSE(kernel_.EntityIsValid(entities[2]));

  // Three nulls are a valid request that clears the axes and leaves the origin alone.
  EXPECT_TRUE(system->SetDirections(nullptr, nullptr, nullptr));
  EXPECT_EQ(nullptr, system->GetXAxis());
  EXPECT_NE(nullptr, system->GetOrigin());
}

TEST_F(CoordinateSystems, MoveAsAWhole) {
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  const Dir x(1, 0, 0);
  ASSERT_TRUE(system->SetOrigin({0, 0, 0}, false) && system->SetDirections(&x, nullptr, nullptr));
  const int point = system->GetOriginPoint();
  // Moving the origin keeps its point's tag, so whatever refers to the point stays valid.
  ASSERT_TRUE(system->SetOrigin({1, 2, 3}, false));
  EXPECT_EQ(point, system->GetOriginPoint());
  // The start value of 1 keeps the check below from passing if no distance is written.
  double distance = 1;
  // The x line must have moved along with the origin. Through {1, 2, 3} it also runs through {7,
  // 2, 3}, so the distance is 0.
  EXPECT_TRUE(kernel_.GeometryGetDistanceToVector(system->GetXAxis()->GetEntityTag(), {7, 2, 3}, distance));
  EXPECT_NEAR(0, distance, 1e-8);
}

TEST_F(CoordinateSystems, RollWithTheirFrames) {
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  const int tag = system->GetTag();
  const Dir x(1, 0, 0);
  // Two marks are needed, one before the frame is made and one after it, so that its return and
  // its removal can both be checked.
  const int bare = interaction_->CreateMark();
  ASSERT_TRUE(system->SetOrigin({1, 2, 3}, true) && system->SetDirections(&x, nullptr, nullptr));
  const int point = system->GetOriginPoint();
  const int framed = interaction_->CreateMark();
  system->Destroy();
  EXPECT_FALSE(kernel_.EntityIsValid(point));
  // This mark closes the step that destroyed the system, so the roll below has to pass over it.
  interaction_->CreateMark();

  ASSERT_TRUE(interaction_->RollToMark(framed));
  // The same object comes back under its old tag, not a copy, so pointers held before the undo can
  // be used again.
  EXPECT_EQ(system, interaction_->GetTagManager()->FindTaggedEntityFromTag(tag));
  Vec origin;
  EXPECT_TRUE(system->GetOriginVec(origin) && ArePositionsCoincident({1, 2, 3}, origin));
  EXPECT_NE(nullptr, system->GetXAxis());
  std::vector<TaggedEntity*> invalid;
  std::vector<QOR::InvalidityType> types;
  EXPECT_TRUE(system->CheckValidity(invalid, types));
  // Rolling on to the time before the frame removes the origin and also deletes its point from the
  // kernel.
  ASSERT_TRUE(interaction_->RollToMark(bare));
  EXPECT_EQ(nullptr, system->GetOrigin());
  EXPECT_FALSE(kernel_.EntityIsValid(point));
}

TEST_F(CoordinateSystems, KnowTheirEntityAgainAfterAnUndo) {
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  const int before = interaction_->CreateMark();
  const int other = MakeBlock();
  system->SetCoordinateSystemEntity(other);
  CoordinateSystem::EntityType type{};
  ASSERT_TRUE(system->GetUpdatedCSysEntityType(type));
  EXPECT_EQ(other, system->GetCoordinateSystemEntity());
  ASSERT_TRUE(interaction_->RollToMark(before));
  // The system itself survives the roll, since it is older than the mark, and just its entity goes
  // back to the block.
  EXPECT_EQ(block_, system->GetCoordinateSystemEntity());
}

TEST_F(CoordinateSystems, FollowTheirBodiesToTheAlternates) {
  const int sibling = MakeBlock();
  // An auxiliary body set directly has to be of the same part, so the two blocks are joined first.
  Part::Create(interaction_, {QORBody::FromTag(block_), QORBody::FromTag(sibling)});
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  ASSERT_TRUE(system->SetOrigin({0, 0, 0}, false) && system->SetAuxiliaryBody(sibling));
  const int before = interaction_->CreateMark();

  // The callback below captures nothing and can reach the map only because it is static.
  static std::map<int, int> alternates;
  alternates = {{block_, MakeBlock()}, {sibling, MakeBlock()}};
  QOR::StaticData::SetGetAlternateEntitiesCallback([](const QOR::Array<int>& entities, int, auto& found) {
    // The answer looks at the first entity asked for. Bodies without an entry in the map leave the
    // list of found groups untouched.
    if (alternates.contains(entities[0])) found = {{alternates[entities[0]]}};
  });
  // One swap moves the main body and the auxiliary one, each to its own alternate.
  system->SwapToAlternate();
  EXPECT_EQ(alternates[block_], system->GetBody().tag());
  EXPECT_EQ(alternates[sibling], system->GetAuxiliaryBody().tag());
  ASSERT_TRUE(interaction_->RollToMark(before));
  EXPECT_EQ(block_, system->GetBody().tag());

  alternates.clear();
  // With no alternate named the system loses its entity, and undo must still know which one it
  // had.
  system->SwapToAlternate();
  EXPECT_EQ(0, system->GetCoordinateSystemEntity());
  ASSERT_TRUE(interaction_->RollToMark(before));
  EXPECT_EQ(block_, system->GetCoordinateSystemEntity()) << "also when the host names none";
  // The callback is shared by the whole process and would answer for later tests too.
  QOR::StaticData::SetGetAlternateEntitiesCallback(nullptr);
}

TEST_F(CoordinateSystems, TieASecondBodyDirectlyOrByInstances) {
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  const int other = MakeBlock();
  EXPECT_FALSE(system->SetAuxiliaryBody(other)) << "without an origin";
  ASSERT_TRUE(system->SetOrigin({0, 0, 0}, false));
  // From here on there is an origin, so each refusal has a cause of its own: the system's own
  // body, a body of another part, and a face in place of a body. Tag 0 means no auxiliary body and
  // is accepted.
  EXPECT_FALSE(system->SetAuxiliaryBody(block_)) << "its own";
  EXPECT_FALSE(system->SetAuxiliaryBody(other)) << "of another part";
  EXPECT_FALSE(system->SetAuxiliaryBody(TopFace(block_)));
  EXPECT_TRUE(system->SetAuxiliaryBody(0));

  Instance* const own = Instance::Create(interaction_, QORBody::FromTag(block_), nullptr);
  Instance* const second = Instance::Create(interaction_, QORBody::FromTag(block_), nullptr);
  Instance* const auxiliary = Instance::Create(interaction_, QORBody::FromTag(other), nullptr);
  // The instances tie bodies of different parts. The auxiliary one comes first and the system's
  // own second, and the calls here fail for a missing own instance, for two instances of one part,
  // and for the reverse order.
  EXPECT_FALSE(system->SetAuxiliaryBodyInstance(auxiliary, nullptr));
  EXPECT_FALSE(system->SetAuxiliaryBodyInstance(second, own)) << "of one part";
  EXPECT_FALSE(system->SetAuxiliaryBodyInstance(own, auxiliary)) << "the wrong way round";
  ASSERT_TRUE(system->SetAuxiliaryBodyInstance(auxiliary, own));
  EXPECT_EQ(QORBody::FromTag(other), system->GetAuxiliaryBody());
  // While instances hold the tie, the direct way cannot remove it, although 0 was accepted before.
  EXPECT_FALSE(system->SetAuxiliaryBody(0)) << "the instances tie it";
  std::vector<RefDefPair> faces;
  system->AppendAuxiliaryBodyFaceRefDefs(faces);
  // The other block has six faces, and the entries name the instance through which they are seen.
  ASSERT_EQ(6u, faces.size());
  EXPECT_EQ(auxiliary, faces.front().instance);

  CoordinateSystem* found = nullptr;
  // A face counts through its body. The second argument is optional and receives the system that
  // was found.
  EXPECT_TRUE(interaction_->IsEntityInAuxiliaryBodyOfCoordinateSystem(TopFace(other), &found));
  EXPECT_EQ(system, found);
  EXPECT_FALSE(interaction_->IsEntityInAuxiliaryBodyOfCoordinateSystem(TopFace(block_)));
  EXPECT_TRUE(interaction_->IsEntityInBodyWithBodyCoordinateSystem(TopFace(block_)));
  EXPECT_FALSE(interaction_->IsEntityInBodyWithBodyCoordinateSystem(TopFace(other)));

  // Ending one of the two instances breaks the whole tie: the other no longer lists the system,
  // and the auxiliary body is gone.
  own->Destroy();
  EXPECT_TRUE(auxiliary->GetCoordinateSystems().empty());
  EXPECT_FALSE(system->GetAuxiliaryBody().IsNotNull());
}

TEST_F(CoordinateSystems, ComeFirstWhenTheyTieABody) {
  const int sibling = MakeBlock();
  Part::Create(interaction_, {QORBody::FromTag(block_), QORBody::FromTag(sibling)});
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  ASSERT_TRUE(system->SetOrigin({0, 0, 0}, false));
  // The copy is taken before the sibling is tied, so the two differ in their auxiliary body and in
  // nothing else set here.
  const RollableReference untied = system->Clone();
  ASSERT_TRUE(system->SetAuxiliaryBody(sibling));
  // The result -1 puts the system with an auxiliary body in front of the one without.
  EXPECT_EQ(-1, system->Compare(dynamic_cast<TaggedEntity*>(untied.get()), TaggedEntity::CompareTypeOnly));
}

TEST_F(CoordinateSystems, ComeBackFromAFile) {
  const QORBody body = QORBody::FromTag(block_);
  const int other = MakeBlock();
  CoordinateSystem* const system = CoordinateSystem::Create(interaction_, block_);
  const Dir y(0, 1, 0);
  ASSERT_TRUE(system->SetOrigin({1, 2, 3}, false) && system->SetDirections(nullptr, &y, nullptr));
  system->SetConstrainingType(QOR::CoordinateSystemConstrainingTypeRigidToNCS);
  Instance* const own = Instance::Create(interaction_, body, nullptr);
  Instance* const auxiliary = Instance::Create(interaction_, QORBody::FromTag(other), nullptr);
  ASSERT_TRUE(system->SetAuxiliaryBodyInstance(auxiliary, own));

  SnapshotXMLIO writer("R", false, false);
  // Bodies are written by the ids that were announced to the file, so writing fails while this one
  // has none.
  EXPECT_FALSE(system->DoIO(writer)) << "its body is not in the file";
  SnapshotXMLIO complete("R", false, false);
  complete.AddBodyId(QOR::kNewestVersion, body, 1, 0, false);
  ASSERT_TRUE(system->DoIO(complete));
  std::string text;
  complete.GetCurrentElementText(text);

  SnapshotXMLIO reader("R", false, false);
  ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
  // The reader needs the same body under the same id before the system is read, or the id in the
  // text leads nowhere.
  reader.AddBodyId(QOR::kNewestVersion, body, 1, 0, false);
  CoordinateSystem* const copy = CoordinateSystem::CreateFromXML(interaction_, reader);
  ASSERT_NE(nullptr, copy);
  EXPECT_EQ(block_, copy->GetCoordinateSystemEntity());
  EXPECT_EQ(body, copy->GetBody());
  // These compare pointers: the copy uses the references that the first system has, and makes none
  // of its own. Only the y axis was set, so x must stay null.
  EXPECT_EQ(system->GetOrigin(), copy->GetOrigin());
  EXPECT_EQ(nullptr, copy->GetXAxis());
  EXPECT_EQ(system->GetYAxis(), copy->GetYAxis());
  EXPECT_EQ(QOR::CoordinateSystemConstrainingTypeRigidToNCS, copy->GetConstrainingType());
  EXPECT_EQ(QORBody::FromTag(other), copy->GetAuxiliaryBody());
  // The copy is entered with the instance as well, next to the system it was written from.
  EXPECT_EQ(2u, own->GetCoordinateSystems().size());
}

TEST_F(CoordinateSystems, KeepTheirFrameInAnAttribute) {
  const int face = TopFace(block_);
  int attribute = 0;
  CoordinateSystem::CreateEmptyAttributeOnEntity(interaction_, face, attribute);
  ASSERT_EQ(attribute, CoordinateSystem::FindCSysAttrib(interaction_, face));
  CSysAttribData written(attribute, interaction_);
  ASSERT_EQ(attribute, written.attribute);
  written.origin = {10, 20, 20};
  // The y axis is left out on purpose, so the gap between x and z has to survive writing and
  // reading.
  written.axes[0] = {true, {1, 0, 0}};
  written.axes[2] = {true, {0, 0, 1}};
  written.constrainingType = 2;
  written.objectTag = 77;
  ASSERT_TRUE(written.WriteAttributeData(2));
  // The block's top lies at z = 20, so the origin {10, 20, 20} is on the face, and both axes have
  // length 1 and are perpendicular.
  EXPECT_TRUE(written.ValidateData(face));

  CSysAttribData read(attribute);
  ASSERT_TRUE(read.ReadAttributeData());
  EXPECT_TRUE(read.CompareReadWriteData(written, true));
  EXPECT_TRUE(read.CompareReadWriteData(written, 1e-12, true, true));

  // Damage, and what a later system may write.
  const struct {
    const char* what;
    // Each case spoils one thing in the attribute and leaves the rest as it was written.
    std::function<void()> damage;
  } cases[] = {
      {"no version", [&] { kernel_.AttribSetInts(attribute, 0, {0}); }},
      {"a later version", [&] { kernel_.AttribSetInts(attribute, 0, {3}); }},
      {"a direction too few",
       [&] {
         // Six numbers are enough for the origin and one direction, while two axes were written.
         kernel_.AttribSetDoubles(attribute, 2, {1, 2, 3, 1, 0, 0});
       }},
      {"a text", [&] { kernel_.AttribSetNamedString(attribute, "strings", "x"); }},
  };
  for (const auto& c : cases) {
    // Writing afresh undoes the damage of the case before, so a failed read can be put down to
    // this one alone.
    ASSERT_TRUE(written.WriteAttributeData(2));
    c.damage();
    EXPECT_FALSE(CSysAttribData(attribute).ReadAttributeData()) << c.what;
  }

  // Two are one too many.
  CoordinateSystem::CreateEmptyAttributeOnEntity(interaction_, face, attribute);
  // With two attributes on the face neither is trusted: the search gives 0, and the newer one is
  // deleted.
  EXPECT_EQ(0, CoordinateSystem::FindCSysAttrib(interaction_, face));
  EXPECT_FALSE(kernel_.EntityIsValid(attribute));
}

TEST_F(CoordinateSystems, StandOnTheFaceThatCarriesAFeature) {
  // The radius is 5 and the height 10, so {5, 0, 5} picks the round wall.
  const int cylinder = MakeCylinder(5, 10);
  const int wall = FaceAt(cylinder, {5, 0, 5});
  using Axes = std::array<CSysAttribData::Axis, 3>;
  const Axes none = {};
  const CSysAttribData::Axis x = {true, {1, 0, 0}};
  const struct {
    const char* what;
    int under;
    Vec origin;
    Axes axes;
    int constrainingType;
    bool isExpected;
  } cases[] = {
      {"on the plane", TopFace(block_), {1, 2, 20}, none, 0, true},
      {"above it", TopFace(block_), {1, 2, 20 + 1e-7}, none, 0, false},
      {"on the cylinder", wall, {0, 5, 3}, Axes{x}, 2, true},
      {"inside it", wall, {0, 4, 3}, none, 0, false},
      {"no face", 0, {}, none, 0, false},
      {"a long axis", wall, {0, 5, 3}, Axes{{{true, {2, 0, 0}}}}, 0, false},
      {"equal axes", wall, {0, 5, 3}, Axes{{{}, x, x}}, 0, false},
      {"an unknown type", wall, {0, 5, 3}, none, 3, false},
  };
  // The origin must lie on the face: 1e-7 above the plane is too far, {0, 5, 3} is at radius 5 on
  // the wall, and {0, 4, 3} is at radius 4 inside it. Axes need length 1 and must differ. The
  // types 0 and 2 pass and 3 does not.
  for (const auto& c : cases) {
    // Fresh data for each case keeps an axis or type from carrying over to the next.
    CSysAttribData data;
    data.origin = c.origin;
    data.axes = c.axes;
    data.constrainingType = c.constrainingType;
    EXPECT_EQ(c.isExpected, data.ValidateData(c.under)) << c.what;
  }
}
