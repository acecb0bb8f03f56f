/*
 * Checks the data that the toolkit keeps with a block of 100 by 60 by 20, from construction bodies
 * to attributes of features. The fixture finds three of its faces by points on them, and the tests
 * attach something, read it back by tag and then remove or change it. Several tests also make a
 * call that has to fail or find nothing, and look at both the answer and result_. Lists passed as
 * output often start with a 7, to show that old content is replaced.
 */
#include <algorithm>

#include "adaptors/Answers.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

// What the toolkit keeps with a body: construction bodies, references, attributes, relations between its faces.

class ToolkitOnBlock : public KernelTest {
 protected:
  // The block comes first because the faces below are looked up on it.
  const QORBody block_ = QORBody::FromTag(MakeBlock());
  const KernelTag top_ = FaceAt(block_.tag(), {50, 30, 20});
  const KernelTag bottom_ = FaceAt(block_.tag(), {50, 30, 0});
  const KernelTag right_ = FaceAt(block_.tag(), {100, 30, 10});
  QOR::ResultType result_ = QOR::ResultTypeSuccess;
};

TEST_F(ToolkitOnBlock, AnswersForTheBodyAndItsConstructionBodies) {
  EXPECT_EQ(6u, block_.GetFaces(kVersion).size());
  const QORBody sheet = QORBody::FromTag(MakeSheet(10, 10));
  block_.AddConstructionBody(kVersion, sheet, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  // Questions to the main body take in its construction bodies: 6 faces of the block and 1 of the
  // sheet make 7, unless the flag limits the answer to the block. The sheet answers for itself
  // alone.
  EXPECT_EQ(7u, block_.GetFaces(kVersion).size());
  EXPECT_EQ(6u, block_.GetFaces(kVersion, true).size());
  EXPECT_EQ(12 + 4u, block_.GetEdges(kVersion).size());
  EXPECT_EQ(8 + 4u, block_.GetVertices(kVersion).size());
  EXPECT_EQ(1u, sheet.GetFaces(kVersion).size());
  EXPECT_TRUE(sheet.IsConstructionBody(kVersion));
  EXPECT_EQ(block_, sheet.GetMainBody(kVersion));
  // A main body is its own main body, so the call needs no check beforehand.
  EXPECT_EQ(block_, block_.GetMainBody(kVersion));

  sheet.DetachConstruction(false, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_EQ(6u, block_.GetFaces(kVersion).size());
}

TEST_F(ToolkitOnBlock, DeletesABodyAndSaysSo) {
  // Deleting clears the handle it is called on. The copy in block_ keeps its tag but is no longer
  // valid, and deleting through it fails and leaves that handle as it was.
  QORBody body = block_;
  body.Delete(kVersion, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_FALSE(body.IsNotNull());
  EXPECT_FALSE(block_.IsValid());
  body = block_;
  body.Delete(kVersion, &result_);
  EXPECT_EQ(QOR::ResultTypeFailed, result_);
  EXPECT_TRUE(body.IsNotNull());
}

TEST_F(ToolkitOnBlock, KnowsItsItemsFromEntitiesOfTheKernel) {
  // The cases tell apart what the toolkit made itself, what it merely accepts as an item, such as
  // a face of the kernel, and 0, which is neither.
  const KernelTag cref = KYMUtils::MakeCref(kVersion, {top_, right_}, 1, 42);
  const struct {
    KernelTag tag;
    bool isItem, isOwnItem;
    EntityClass entityClass;
  } cases[] = {
      {cref, true, true, EntityClass::ConstructionReference},
      {top_, true, false, EntityClass::Face},
      {0, false, false, EntityClass::None},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.isItem, KYMUtils::IsItem(kVersion, c.tag));
    EXPECT_EQ(c.isOwnItem, KYMUtils::IsKYMOwnItem(kVersion, c.tag));
    EXPECT_EQ(c.entityClass, KYMUtils::AskItemEntityClass(kVersion, c.tag));
  }
  EXPECT_TRUE(KYMUtils::IsItemOfClass(kVersion, cref, EntityClass::ConstructionReference));
  EXPECT_FALSE(KYMUtils::IsItemOfClass(kVersion, cref, EntityClass::Plate));
}

TEST_F(ToolkitOnBlock, HoldsReferencesToEntities) {
  const KernelTag cref = KYMUtils::MakeCref(kVersion, {top_, right_}, 1, 42, &result_);
  EXPECT_EQ((KernelTags{top_, right_}), KYMUtils::AskCrefEntities(kVersion, cref));
  EXPECT_EQ(42, KYMUtils::AskCrefIdentifier(kVersion, cref));
  EXPECT_EQ(1, KYMUtils::AskCrefType(kVersion, cref));
  // The identifier 0 stands for any, so it finds the same reference as 42.
  for (const int identifier : {0, 42}) {
    EXPECT_EQ(KernelTags{cref}, KYMUtils::FindCrefsById(kVersion, block_, identifier)) << identifier;
  }
  EXPECT_EQ(KernelTags{cref}, KYMUtils::AskEntityCrefs(kVersion, top_));
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);

  // A face is no reference, so asking for its entities fails with an empty list.
  EXPECT_EQ(KernelTags(), KYMUtils::AskCrefEntities(kVersion, top_, &result_));
  EXPECT_EQ(QOR::ResultTypeFailed, result_);
  EXPECT_TRUE(KYMUtils::DeleteEntity(kVersion, cref));
  EXPECT_EQ(KernelTags(), KYMUtils::FindCrefsById(kVersion, block_, 0));
}

TEST_F(ToolkitOnBlock, KnowsFacesAtADistanceAndCoincidentOnes) {
  const KernelTag left = FaceAt(block_.tag(), {0, 30, 10});
  EXPECT_FALSE(KYMUtils::BodyHasOffsetRelations(kVersion, block_.tag()));
  // The offset is the distance between the two faces, from z = 0 to z = 20.
  ASSERT_TRUE(block_.MakeOffsetRelations(kVersion, {{.first = {top_}, .second = {bottom_}, .offset = 20}}, 1e-6, 1e-6));
  EXPECT_TRUE(KYMUtils::BodyHasOffsetRelations(kVersion, block_.tag()));
  EXPECT_FALSE(KYMUtils::BodyHasBlendRelations(kVersion, block_.tag()));

  const std::vector<KYMOffsetData> offsets = KYMUtils::GetFaceOffsetData(kVersion, top_, &result_);
  ASSERT_EQ(1u, offsets.size());
  EXPECT_EQ(KernelTags{bottom_}, offsets.front().second);
  EXPECT_EQ(20, offsets.front().offset);
  EXPECT_EQ(KYM::Dominance::None, offsets.front().dominance);
  KernelTags first = {7};
  KernelTags second;
  // The face asked about is on the first side and its partner on the second.
  EXPECT_TRUE(KYMUtils::FindOffsetFaces(kVersion, top_, &first, &second));
  EXPECT_EQ((std::pair{KernelTags{top_}, KernelTags{bottom_}}), std::pair(first, second));
  KYMOffsetData relation;
  // Finding no relation is a success with the answer false, and the offset stays 0.
  EXPECT_FALSE(KYMUtils::FindOffsetRelation(kVersion, right_, KYM::Alignment::Opposed, relation, &result_));
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_EQ(0, relation.offset);

  // The left and right faces are 100 apart, so they cannot be marked as coincident.
  KYMUtils::SetCoincident(kVersion, {left, right_}, &result_);
  EXPECT_EQ(QOR::ResultTypeNotCoincident, result_);
  // This list comes sorted by tag, hence min and max.
  EXPECT_EQ((KernelTags{std::min(top_, bottom_), std::max(top_, bottom_)}),
            KYMUtils::FindOffsetOrCoincidentFaces(kVersion, top_, true, true));

  std::vector<int> flags;
  // There is one flag for each face passed in, also where there is nothing to repair.
  EXPECT_FALSE(KYMUtils::RepairRelations(kVersion, {top_, right_}, flags, &result_));
  EXPECT_EQ((std::vector<int>{0, 0}), flags);
  EXPECT_TRUE(KYMUtils::RemoveShellRelations(kVersion, top_));
  EXPECT_FALSE(KYMUtils::FindOffsetFaces(kVersion, top_, nullptr, nullptr));
}

TEST_F(ToolkitOnBlock, TakesBodiesApartAndJoinsThem) {
  // The second block starts at x = 200 and does not touch the first. Joined, they are one body of
  // 6 + 6 = 12 faces under the tag of the first, which also keeps that tag when they are taken
  // apart.
  const KernelTag other = MakeProfile({{200, 0}, {300, 0}, {300, 20}, {200, 20}});
  const KernelTag joined = KYMUtils::RejoinBody({block_.tag(), other});
  EXPECT_EQ(block_.tag(), joined);
  EXPECT_EQ(12u, block_.GetOwnFaces().size());
  KernelTags bodies = {7};
  EXPECT_TRUE(KYMUtils::DisjoinBody(block_, bodies));
  ASSERT_EQ(2u, bodies.size()) << "in place of what was there";
  EXPECT_EQ(block_.tag(), bodies[0]);
}

TEST_F(ToolkitOnBlock, IsTheSameModelAsItsCopyUntilTheToolkitsDataDiffer) {
  const QORBody copy = block_.Copy(kVersion);
  // The bodies are compared anew at each call. Only the block gets the offset relation, so the
  // second answer is false although the geometry has not changed.
  const auto areEqual = [&] {
    return KYMUtils::CompareBodies(kVersion, block_, copy, false, nullptr, 1e-6, false, false, false);
  };
  EXPECT_TRUE(areEqual());
  ASSERT_TRUE(block_.MakeOffsetRelations(kVersion, {{.first = {top_}, .second = {bottom_}, .offset = 20}}, 1e-6, 1e-6));
  EXPECT_FALSE(areEqual());
}

TEST_F(ToolkitOnBlock, KeepsPropertiesOfFeatures) {
  AttributeDefinition description;
  FeatureProperties::InitialiseAttDefDescription(description);
  KernelTag attdef = 0;
  // The definition does not exist yet, so the tag stays 0; after it has been created, the same
  // search finds it by name.
  KYMUtils::FindAttDef(kVersion, FeatureProperties::GetAttDefName(), attdef);
  EXPECT_EQ(0, attdef);
  KYMUtils::CreateAttDef(kVersion, description, attdef);
  ASSERT_NE(0, attdef);
  KernelTag found = 0;
  KYMUtils::FindAttDef(kVersion, FeatureProperties::GetAttDefName(), found);
  EXPECT_EQ(attdef, found);

  auto parameters = FeatureMultipleBodyParameters::OfBodyWith(kVersion, top_);
  const KernelTag feature =
      KYMUtils::MakeFeature(parameters, {.topols = {top_}, .labels = {1}, .canonicalTopols = 1, .identifier = 5});
  // Each read makes a new object from the feature, so the checks see what was stored and not what
  // an earlier object remembers.
  const auto read = [&] { return FeatureProperties(attdef, kVersion, feature); };
  FeatureProperties properties = read();
  EXPECT_FALSE(properties.IsCurrentVersion());
  EXPECT_TRUE(properties.SetValue(0)) << "which needs no attribute";
  EXPECT_FALSE(KYMUtils::EntityHasAttrib(feature, attdef));
  EXPECT_TRUE(properties.SetValue(5));
  EXPECT_TRUE(properties.SetFlag(true));
  EXPECT_TRUE(read().IsEqual(properties, true));
  EXPECT_EQ(5, read().GetValue());
  EXPECT_TRUE(read().GetFlag() && read().IsCurrentVersion());

  // Older attributes end sooner.
  BXUtils bx;
  const KernelTags attribs = bx.EntityGetAttribs(feature, attdef);
  // The integers are written directly to the attribute, with the version 1 in field 0. At that
  // version the flag counts, but the 7 behind it reads as 0 and the last 1 does not make it
  // multi-body.
  bx.AttribSetInts(attribs.front(), 1, {1, 7, 1});
  bx.AttribSetInts(attribs.front(), 0, {1});
  properties = read();
  EXPECT_TRUE(properties.GetFlag());
  EXPECT_EQ(0, properties.GetValue());
  EXPECT_FALSE(properties.IsMultiBody());
  EXPECT_TRUE(properties.SetValue(8));
  EXPECT_EQ(8, read().GetValue()) << "the version has been raised so that it counts";
  EXPECT_FALSE(read().IsCurrentVersion());
}

TEST_F(ToolkitOnBlock, HoldsReferencesAcrossItsConstructionBodies) {
  KernelTags crefs;
  std::vector<QORBody> sheets;
  for (const int identifier : {42, 43}) {
    sheets.push_back(QORBody::FromTag(MakeSheet(10, 10)));
    block_.AddConstructionBody(kVersion, sheets.back());
    // Each reference spans two bodies, holding the top of the block and the face of one sheet.
    crefs.push_back(KYMUtils::MakeCref(kVersion, {top_, sheets.back().GetOwnFaces().front()}, 1, identifier, &result_));
    EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  }
  // The other block is not attached to this one, so a reference across the two is refused with 0.
  EXPECT_EQ(0, KYMUtils::MakeCref(kVersion, {top_, TopFace(MakeBlock())}, 1, 44, &result_));
  EXPECT_EQ(QOR::ResultTypeFailed, result_);

  block_.ContractConstruction(kVersion);
  // The sheets are asked for again after contracting, and the loop below relies on their coming in
  // the order in which they were added: sheet i belongs to identifier 42 + i.
  sheets = block_.GetConstructionBodies(kVersion);
  ASSERT_EQ(2u, sheets.size());
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(KernelTags{crefs[i]}, KYMUtils::FindCrefsById(kVersion, block_, 42 + i)) << "from the main body";
    // Asked through a sheet, the toolkit finds just the reference that reaches into it. The tag
    // found is not compared with the one first made, but its identifier and both entities have to
    // match.
    const KernelTags own = KYMUtils::FindCrefsById(kVersion, sheets[i], 0);
    ASSERT_EQ(1u, own.size());
    EXPECT_EQ(42 + i, KYMUtils::AskCrefIdentifier(kVersion, own[0]));
    EXPECT_EQ((KernelTags{top_, sheets[i].GetOwnFaces().front()}), KYMUtils::AskCrefEntities(kVersion, own[0]));
  }
  EXPECT_TRUE(KYMUtils::DeleteEntity(kVersion, crefs[0]));
  EXPECT_EQ(KernelTags(), KYMUtils::FindCrefsById(kVersion, sheets[0], 0)) << "the whole of it";
  // Detaching the sheet does not delete the reference, which is left with one of its two entities.
  sheets[1].DetachConstruction(false);
  EXPECT_EQ(1u, KYMUtils::AskCrefEntities(kVersion, crefs[1]).size());
}
