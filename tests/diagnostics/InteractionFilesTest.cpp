/*
 * Saves an interaction to XML, loads it again and compares the two, or edits the text in between
 * to see how the reader answers. The fixture builds the interaction once for each test, and Load
 * checks that the returned pointer and result agree. What a load returns is a separate interaction
 * that the test must destroy itself. Other cases go through snapshots held in memory, journals and
 * kernel session options, and the last ones call the comparison of objects and numbers directly.
 * Entity ids survive the trip while kernel tags do not, so copies are looked up by id.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <limits>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/BrentaSessionInfo.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/XMLData.h"
#include "host/Journal.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Note.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/VirtualVertex.h"
#include "kernel/bx.h"
#include "kernel/model/Model.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/ShellOptions.h"
#include "modelling/options/TaperOptions.h"
#include "relations/CoplaxisPlane.h"
#include "relations/FoundData.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "support/Files.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// The comparison used wherever a test does not go through the other types as well.
constexpr auto kFull = QOR::InteractionCompareType(0);

// An interaction on two blocks, one of them placed, with something of each kind that a host can make so far.
class InteractionFiles : public testing::Test {
 protected:
  InteractionFiles() : block(MakeBlock()), placed(MakePlate({.holes = {{50, 30, 8}}})) {
    interaction->BodyAdded(QORBody::FromTag(block));
    // A shift that differs along each axis, so that a transform lost or mixed up on the way
    // through the file shows in the comparison.
    const KernelMatrix shift = Xform(Rot(), {1, 2, 3}).ToKernelTransform();
    instance = Instance::Create(interaction, QORBody::FromTag(placed), &shift);
    const QORBody cylinder = QORBody::FromTag(MakeCylinder(5, 10));
    interaction->BodyAdded(cylinder);
    Instance::Create(interaction, Part::Create(interaction, {cylinder}), nullptr);
    top = Reference::Create(interaction, TopFace(block), nullptr);
    top->SetApplicationString("top");
    // The hole stands around (50, 30) with radius 8, so x = 58 lies on its wall. The point is in
    // the plate's own coordinates, and the instance that carries the shift is passed beside the
    // face.
    hole = Reference::Create(interaction, FaceAt(placed, {58, 30, 10}), instance);
    interaction->GetConfigureOptions()->SetPrinciplePlanes({top});
    interaction->GetConfigureOptions()->SetRelaxableObjectMode(QOR::RelaxableObjectTypeApplicationConstraint,
                                                               QOR::RelaxableObjectModeAll);
    interaction->GetGeometricFindOptions()->SetFindLevel(
        QOR::GeometricFindRelationshipTypeSamePlane, QOR::GeometricFindGeometryTypePlane, QOR::GeometricFindLevelAll);
    interaction->SetMergeFaces(false);
  }
  ~InteractionFiles() override { std::filesystem::remove(file); }

  Interaction* Load() const { return Load(file); }
  static Interaction* Load(const std::string& path) {
    QOR::ResultType result = QOR::ResultTypeSuccess;
    Interaction* const read = Interaction::CreateFromFile(QOR::kNewestVersion, path, result);
    // A null pointer has to come with ResultTypeFailed and an interaction with success, so tests
    // that expect a refusal need to look at the pointer alone.
    EXPECT_EQ(read ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed, result);
    return read;
  }
  static std::size_t CountPartitions() { return kernel::TheModel().Partitions().size(); }
  // Counts the parts of the whole kernel session, not those of one interaction. The kernel
  // allocates the array and the caller has to free it.
  static int CountParts() {
    int count = 0, *parts = nullptr;
    BX_SESSION_ask_parts(&count, &parts);
    BX_MEMORY_free(parts);
    return count;
  }

  const std::string file = TestFilePath("InteractionFilesTest.xml");
  // Members are initialised in the order of their declaration, so the interaction exists before
  // MakeBlock and MakePlate run. Keep it above them.
  const LiveInteraction interaction;
  const int block, placed;
  Instance* instance;
  Reference *top, *hole;
};

TEST_F(InteractionFiles, NameNothingThatHasEnded) {
  Relation* const relation = Relation::CreateBinary(
      interaction, QOR::RelationTypeParallel, top, Reference::Create(interaction, FaceAt(block, {50, 30, 0}), nullptr));
  // This vertex is named together with the instance that is destroyed below, which has to take the
  // entry out of the relation.
  relation->SetImplicitSymmetricVertices(top, {{VertexAt(placed, {0, 0, 20}), instance}});
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // Both edges stand upright at y = 0, one at x = 0 and one at x = 100, so they share the plane
  // through the origin with the Y direction that is passed next.
  const std::vector<Reference*> edges = {Reference::Create(interaction, EdgeAt(block, {0, 0, 10}), nullptr),
                                         Reference::Create(interaction, EdgeAt(block, {100, 0, 10}), nullptr)};
  CoplaxisPlane* const plane = CoplaxisPlane::Create(interaction, edges, {0, 0, 0}, GetYAxisDir(), result);
  ASSERT_TRUE(plane);
  const FoundData* const record = FoundData::Create(interaction, QOR::FoundDataTypeCoplaxisPlane,
                                                    QOR::FoundDataStateApply, {.object = plane}, 0, true);
  // The relation and the record outlive what they name. Both must have let go of it before the
  // file is written, or the file would refer to ids that it does not contain.
  instance->Destroy();
  plane->Destroy();
  EXPECT_TRUE(relation->GetImplicitSymmetricVertics(top).empty());
  EXPECT_EQ(nullptr, record->GetQORObject());
  ASSERT_TRUE(interaction->SaveToFile(file));
  Interaction* const read = Load();
  ASSERT_TRUE(read);
  read->Destroy();
}

TEST_F(InteractionFiles, WhatIsReadBackIsTheSame) {
  const QORBody chamfered = QORBody::FromTag(MakeChamferBlock(4));
  interaction->BodyAdded(chamfered);
  const auto referTo = [&](int entity) { return Reference::Create(interaction, entity, nullptr); };
  ASSERT_TRUE(CoordinateSystem::Create(interaction, block));
  // The first edge runs along x at y = 0 and z = 20, the second along z at x = 100 and y = 0.
  // Their lines meet in (100, 0, 20), which is where the virtual vertex is placed.
  const std::vector<Reference*> edges = {referTo(EdgeAt(chamfered.tag(), {50, 0, 20})),
                                         referTo(EdgeAt(chamfered.tag(), {100, 0, 10}))};
  ASSERT_TRUE(VirtualVertex::CreateForEntity(interaction, edges, BXUtils().PointCreate({100, 0, 20})));
  const int circle = BXUtils().CircleCreate({0, 0, 30}, GetZAxisDir(), 5, nullptr, &chamfered);
  ASSERT_TRUE(referTo(circle)) << "a curve that lies free in a body";
  interaction->GetGeometricFindOptions()->SetTagsOfEntitiesToExcludeFromFind({{TopFace(block), TopFace(placed)}});

  Relation* const relation =
      Relation::CreateBinary(interaction, QOR::RelationTypeParallel, top, referTo(FaceAt(block, {50, 30, 0})));
  // This vertex is given without an instance, unlike the one in the test above, so the form with a
  // missing instance goes through the file too.
  relation->SetImplicitSymmetricVertices(top, {{VertexAt(block, {0, 0, 20})}});
  relation->SetReferenceHalfSpace(top, QOR::ReferenceHalfSpaceTypeNegative, false);

  ASSERT_TRUE(interaction->SaveToFile(file));
  Interaction* const read = Load();
  ASSERT_TRUE(read);
  ASSERT_EQ(1U, read->GetRelations().size());
  const Relation& readRelation = *read->GetRelations().front();
  EXPECT_EQ(1U, readRelation.GetImplicitSymmetricVertics(readRelation.GetReference(0)).size());
  QOR::ResultType result = QOR::ResultTypeSuccess;
  for (const int type : {0, 1, 2, 3, 4, 6}) {
    EXPECT_TRUE(interaction->Compare(*read, QOR::InteractionCompareType(type), &result, 0))
        << type << ": " << QOR::StaticData::GetComparisonError();
  }
  auto* const copy = dynamic_cast<Reference*>(read->GetTagManager()->FindTaggedEntityById(top->GetId()));
  ASSERT_TRUE(copy);
  EXPECT_STREQ("top", copy->GetApplicationString());
  EXPECT_EQ(std::vector<Reference*>{copy}, read->GetConfigureOptions()->GetPrinciplePlanes());
  EXPECT_FALSE(read->GetMergeFaces());
  // New objects in the loaded interaction must get ids beyond those that came from the file, or
  // two objects would answer to one id.
  EXPECT_LT(interaction->GetLastEntityId(), read->GetNextEntityId());

  GeometricFindOptions* const options = read->GetGeometricFindOptions();
  GeometricFindOptions::TagGroups excluded;
  options->GetTagsOfEntitiesToExcludeFromFind(excluded);
  // Takes one of the two excluded faces away, which the full comparison has to notice.
  options->SetTagsOfEntitiesToExcludeFromFind({{excluded.at(0).at(0)}});
  EXPECT_FALSE(interaction->Compare(*read, kFull, &result, 0));
  // The list is put back so that the transform changed next is the only difference left.
  options->SetTagsOfEntitiesToExcludeFromFind(excluded);

  // One change is one difference.
  read->GetInstances().front()->SetXform({});
  EXPECT_FALSE(interaction->Compare(*read, kFull, &result, 0));
  EXPECT_EQ(QOR::ResultTypeObjectsDiffer, result);
  read->Destroy();
}

// A block like the other has faces with the same identifiers.
TEST_F(InteractionFiles, ExcludedFacesAreKnownWithTheirBody) {
  const int twin = MakeBlock();
  Instance::Create(interaction, QORBody::FromTag(twin), nullptr);
  Instance::Create(interaction, QORBody::FromTag(block), nullptr);
  // Two sets of options that differ in nothing but the body of the excluded face. A comparison by
  // the face's identifier alone would call them equal.
  GeometricFindOptions same(interaction), other(interaction);
  same.SetTagsOfEntitiesToExcludeFromFind({{TopFace(block)}});
  other.SetTagsOfEntitiesToExcludeFromFind({{TopFace(twin)}});
  EXPECT_FALSE(same.Compare(&other, 0));

  interaction->GetGeometricFindOptions()->SetTagsOfEntitiesToExcludeFromFind({{TopFace(block), TopFace(twin)}});
  ASSERT_TRUE(interaction->SaveToFile(file));
  Interaction* const read = Load();
  ASSERT_TRUE(read);
  EXPECT_TRUE(interaction->Compare(*read, kFull, nullptr, 0)) << QOR::StaticData::GetComparisonError();
  GeometricFindOptions::TagGroups excluded;
  read->GetGeometricFindOptions()->GetTagsOfEntitiesToExcludeFromFind(excluded);
  // The two faces share an identifier, so after the swap only their bodies tell that the order
  // within the group has changed.
  std::ranges::reverse(excluded.at(0));
  read->GetGeometricFindOptions()->SetTagsOfEntitiesToExcludeFromFind(excluded);
  EXPECT_FALSE(interaction->Compare(*read, kFull, nullptr, 0));
  read->Destroy();
}

TEST_F(InteractionFiles, TheAxisTypeThatAFileGivesMayBeSetAgain) {
  ASSERT_TRUE(interaction->SaveToFile(file));
  std::ifstream stream(file, std::ios::binary);
  std::string text(std::istreambuf_iterator<char>(stream), {});
  const std::string inside = "ConnectorAxisTypeInside";
  // Checked first because replacing at npos would throw instead of failing the test with a
  // message.
  ASSERT_NE(std::string::npos, text.find(inside));
  text.replace(text.find(inside), inside.size(), "ConnectorAxisTypeDefault");
  std::ofstream(file, std::ios::binary) << text;
  Interaction* const read = Load();
  ASSERT_TRUE(read);
  EXPECT_EQ(QOR::ResultTypeSuccess, read->SetConnectorAxisType(QOR::ConnectorAxisTypeDefault));
  read->Destroy();
}

// Bodies that the host deletes leave objects behind that nobody may destroy. They do not stand in the way of a file.
TEST_F(InteractionFiles, AreWrittenAfterTheirBodiesAreGone) {
  ASSERT_TRUE(CoordinateSystem::Create(interaction, block));
  interaction->GetGeometricFindOptions()->SetTagsOfEntitiesToExcludeFromFind({{TopFace(block), TopFace(placed)}});
  // The body is deleted through the kernel and not through the interaction, while the coordinate
  // system and the excluded faces still refer to it.
  ASSERT_EQ(0, BX_ENTITY_delete(1, &block));
  ASSERT_TRUE(interaction->SaveToFile(file));
  Interaction* const read = Load();
  ASSERT_TRUE(read);
  read->Destroy();
}

// As older files do. The part files lie beside the snapshot, wherever the process works.
TEST_F(InteractionFiles, ABodyMayStandInAPartFile) {
  const std::string partFile = file + ".x_t";
  ASSERT_TRUE(interaction->SaveToFile(file));
  QORBody::FromTag(block).TransmitToFile(QOR::kNewestVersion, partFile);
  std::ifstream stream(file, std::ios::binary);
  std::string text(std::istreambuf_iterator<char>(stream), {});
  // Everything from the end of the first part's start tag up to its closing tag gives way to a
  // name attribute and a new ">", so the part keeps its id but holds no body. The test counts on
  // the block being the first part, as that is the body written to the part file.
  const std::size_t start = text.find('>', text.find("<Part ")), end = text.find("</Part>", start);
  // Just the file name is written, without a folder, so the reader has to look beside the snapshot
  // to find it.
  text.replace(start, end - start, " name=\"" + std::filesystem::path(partFile).filename().string() + "\">");
  std::ofstream(file, std::ios::binary) << text;

  Interaction* const read = Load();
  // Removed before the first assertion, so that a failed load does not leave the part file on
  // disk.
  std::filesystem::remove(partFile);
  ASSERT_TRUE(read);
  EXPECT_TRUE(interaction->Compare(*read, kFull, nullptr, 0)) << QOR::StaticData::GetComparisonError();
  read->Destroy();
}

TEST_F(InteractionFiles, ADamagedFileLeavesNothingBehind) {
  ASSERT_TRUE(interaction->SaveToFile(file));
  std::ifstream stream(file, std::ios::binary);
  const std::string whole(std::istreambuf_iterator<char>(stream), {});
  // Changes the first match alone and works on a copy, so the damages do not add up. The searched
  // text has to occur in the saved file, since a replacement at npos throws.
  const auto replaced = [&whole](const std::string& from, const std::string& to) {
    std::string text = whole;
    text.replace(text.find(from), from.size(), to);
    return text;
  };
  const std::string id = std::to_string(top->GetId());
  // Asks for a partition of its own for the first part. The text is still good, as the end of the
  // test shows, and serves as the base for a damage that strikes after such a part.
  const std::string apart = replaced("<Part id", "<Part newPartition=\"true\" id");
  std::string withoutBody = apart;
  // The part without a body goes in before the last closing tag, behind the parts that can be
  // read.
  withoutBody.insert(apart.rfind("</Interaction>"), "<Part newPartition=\"true\" id=\"id99\"/>");
  const struct {
    const char* damage;
    std::string text;
  } cases[] = {
      {"cut off", whole.substr(0, whole.size() / 2)},
      {"a body that is none", replaced("<Body partitionTag", "<Body><![CDATA[]]></Body><Body partitionTag")},
      {"a reference to an unknown instance", replaced("instanceRef=\"id", "instanceRef=\"id99")},
      {"an id used twice", replaced("<Reference id=\"id" + std::to_string(hole->GetId()), "<Reference id=\"id" + id)},
      {"a part without its body", withoutBody},
      {"a count below zero", replaced("</Interaction>", "<CreatedGeometries count=\"-1\"/></Interaction>")},
      {"a transform that is none", replaced("<Transform>1", "<Transform>nan")},
      {"empty", ""},
  };
  // Taken after the fixture and the save are done. Each refused load has to return the session to
  // these three counts, whatever it had made before the fault was found.
  const int interactions = TagManager::GetThisUnitInteractionCount(), parts = CountParts();
  const std::size_t partitions = CountPartitions();
  for (const auto& c : cases) {
    std::ofstream(file, std::ios::binary) << c.text;
    EXPECT_EQ(nullptr, Load()) << c.damage;
    EXPECT_EQ(interactions, TagManager::GetThisUnitInteractionCount()) << c.damage;
    EXPECT_EQ(parts, CountParts()) << c.damage;
    EXPECT_EQ(partitions, CountPartitions()) << c.damage;
  }
  // Reading a good text after the bad ones shows that no refused load left a state behind that
  // blocks the next, and that the partition attribute was not what made the reader refuse.
  std::ofstream(file, std::ios::binary) << apart;
  Interaction* const read = Load();
  ASSERT_TRUE(read) << "the next good file is read";
  read->Destroy();
}

// The host gets an interaction as a text, with free geometry and the number of its undo marks.
TEST_F(InteractionFiles, ASnapshotBringsFreeGeometryAndMarks) {
  BXUtils bx;
  // The line belongs to no body, so it has to travel in the snapshot as an entity of its own.
  const int line = bx.LineCreate({1, 2, 3}, GetXAxisDir());
  const int id = Reference::Create(interaction, line, nullptr)->GetId();
  interaction->CreateMark();
  interaction->CreateMark();
  QOR::SnapshotRepresentation snapshot;
  ASSERT_TRUE(interaction->GetSnapshotRepresentation(snapshot));
  EXPECT_TRUE(bx.EntityIsValid(line)) << "writing changes nothing";
  // The block, the plate and the cylinder are three bodies, and the free line is the fourth entry.
  EXPECT_EQ(4, snapshot.GetEntityData().GetSize());

  SnapshotXMLIO io("Interaction", true, false);
  ASSERT_TRUE(io.LoadNodeFromString(snapshot.GetCharRep(), "Interaction"));
  int tag = 0;
  Interaction* const read = XMLData().CreateInteractionFromXML(QOR::kNewestVersion, io, true, nullptr, &tag);
  ASSERT_TRUE(read);
  EXPECT_EQ(interaction->GetTag(), tag);
  EXPECT_EQ(interaction->GetMarkCount(), read->GetMarkCount());
  const auto* const copy = dynamic_cast<Reference*>(read->GetTagManager()->FindTaggedEntityById(id));
  ASSERT_TRUE(copy);
  // The copy keeps its id but stands for a new kernel entity, so tags from before the snapshot
  // must not be used on what was read.
  EXPECT_NE(line, copy->GetEntityTag());
  EXPECT_EQ(EntityClass::Line, bx.EntityGetClass(copy->GetEntityTag()));
  EXPECT_TRUE(copy->IsEntityInBody(QORBody())) << "still free";
  EXPECT_TRUE(interaction->Compare(*read, kFull, nullptr, 0)) << QOR::StaticData::GetComparisonError();
  read->Destroy();
}

TEST_F(InteractionFiles, ARefusedSnapshotLeavesTheHostNoPartition) {
  QOR::SnapshotRepresentation snapshot;
  ASSERT_TRUE(interaction->GetSnapshotRepresentation(snapshot));
  std::string text = snapshot.GetCharRep();
  // The reference names an instance that does not exist, and stands at the end of the interaction,
  // behind the bodies that precede it in the text.
  text.insert(text.rfind("</Interaction>"), "<Reference id=\"id99\" instanceRef=\"id98\"/>");
  SnapshotXMLIO io("Interaction", true, false);
  ASSERT_TRUE(io.LoadNodeFromString(text.c_str(), "Interaction"));
  QOR::ReplayPartitionPairArray pairs;
  EXPECT_FALSE(XMLData().CreateInteractionFromXML(QOR::kNewestVersion, io, true, &pairs, nullptr));
  constexpr int kUnknown = 999999;
  int partition = 0;
  // No pair would hold this number, so a positive answer tells that the list is empty and that the
  // host is not handed partitions of a load that failed.
  EXPECT_TRUE(pairs.GetPartitionToUse(kUnknown, partition)) << "as only an empty list answers";
}

TEST_F(InteractionFiles, AJournalBringsTheBodiesOfItsCalls) {
  ASSERT_TRUE(interaction->SaveToFile(file));
  std::ifstream stream(file, std::ios::binary);
  const std::string whole(std::istreambuf_iterator<char>(stream), {});
  // Returns the text from the first match of one string through the end of the next match of the
  // other, both included.
  const auto cut = [&whole](const std::string& from, const std::string& to) {
    const std::size_t start = whole.find(from);
    return whole.substr(start, whole.find(to, start) + to.size() - start);
  };
  std::string snapshot = cut("<Interaction ", "</Interaction>");
  snapshot.insert(std::string("<Interaction").size(), " tag=\"5\"");
  const auto call = [&](int tag) {
    // The call carries a body and two interaction tags. The one marked as output must not bring an
    // interaction into being: tag 7 occurs in both calls, yet two interactions are expected.
    return "<Function>\n<Argument>" + cut("<Body ", "</Body>") +
           "</Argument>\n<Argument argType=\"output\" type=\"InteractionTag\" tag=\"7\"/>\n"
           "<Argument type=\"InteractionTag\" tag=\"" +
           std::to_string(tag) + "\"/>\n</Function>";
  };
  // The call with tag 5 meets the snapshot of that tag and adds its body there, which is the one
  // more that is counted below. The call with tag 6 has no snapshot, so a new interaction arises
  // that holds this body alone.
  std::ofstream(file, std::ios::binary) << "<QORJournal>" + snapshot + call(5) + call(6) + "</QORJournal>";

  std::vector<Interaction*> read;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  Interaction::CreateMultipleFromFile(QOR::kNewestVersion, file, read, result);
  ASSERT_EQ(2u, read.size()) << "that of the snapshot, and one that only a call names";
  const auto countBodies = [](const Interaction& of) {
    const std::vector<QORBody> bodies = of.GetSeenBodies(false, false, true);
    return bodies.size();
  };
  EXPECT_EQ(countBodies(*interaction.get()) + 1, countBodies(*read[0]));
  EXPECT_EQ(1u, countBodies(*read[1]));
  for (Interaction* const each : read) each->Destroy();
}

TEST_F(InteractionFiles, ASnapshotSetsTheKernelSession) {
  constexpr int kOption = 5208;
  ASSERT_EQ(0, BX_SESSION_set_software_option(kOption, 3));
  ASSERT_TRUE(interaction->SaveToFile(file));
  // Set to another value after saving, so that a 3 seen later can have come from the file alone.
  BX_SESSION_set_software_option(kOption, 0);
  std::ifstream stream(file, std::ios::binary);
  const std::string whole(std::istreambuf_iterator<char>(stream), {});
  std::string damaged = whole;
  // 15 is the length of the searched text up to and including "id", so the old digits stay behind
  // the new ones.
  damaged.replace(damaged.find("instanceRef=\"id"), 15, "instanceRef=\"id99");
  int value = 0;
  // The damaged text has to come first. After a good load the option would already be 3, and one
  // could not see whether the refused load had touched it.
  for (const bool isWhole : {false, true}) {
    std::ofstream(file, std::ios::binary) << (isWhole ? whole : damaged);
    Interaction* const read = Load();
    ASSERT_EQ(isWhole, read != nullptr);
    BX_SESSION_ask_software_option(kOption, &value);
    EXPECT_EQ(isWhole ? 3 : 0, value);
    if (read) read->Destroy();
  }
  EXPECT_EQ(248u, BrentaSessionInfo::SoftwareOptionNames().size());
}

TEST_F(InteractionFiles, WhatIsNoFileIsNotOpened) {
  // The device yields bytes without end, so a reader that went on until the end of the file would
  // not return.
  EXPECT_FALSE(Load("/dev/zero"));
  EXPECT_TRUE(QORBody::ReceiveFromFile("/dev/zero", 1).empty());
}

// They leave objects behind that nobody destroys.
TEST_F(InteractionFiles, CompareWithoutTheDead) {
  auto* const shell = new ShellOptions(interaction);
  shell->RegisterWithInteraction();
  shell->SetPierceFaces({TopFace(placed)});
  TaperOptions::Create(interaction)->SetReblendFaces({TopFace(placed), 0});
  ReplaceOptions::Create(interaction)->ChangeSettings().reblendFaces = {TopFace(placed)};
  // With the plate go the faces that the three sets of options name. The comparison below can hold
  // only if a face that has ended counts for nothing on either side.
  ASSERT_EQ(0, BX_ENTITY_delete(1, &placed));
  ASSERT_TRUE(interaction->SaveToFile(file));
  Interaction* const read = Load();
  ASSERT_TRUE(read);
  EXPECT_TRUE(interaction->Compare(*read, kFull, nullptr, 0)) << QOR::StaticData::GetComparisonError();
  read->Destroy();
}

TEST_F(InteractionFiles, DifferencesAreToldToTheHost) {
  // The text is held for the whole process, so what an earlier comparison left there has to go
  // before the exact match below.
  QOR::StaticData::ResetComparisonError();
  // The order differs and one entry is null. Once both lists are sorted and the null is gone,
  // instance and top pair up and hole is left without a partner.
  std::vector<TaggedEntity*> a = {hole, nullptr, instance, top}, b = {top, instance};
  EXPECT_FALSE(CompareObjectArraysAndReport(a, b, TaggedEntity::CompareTypeAndId));
  const std::string text = QOR::StaticData::GetComparisonError();
  EXPECT_EQ("Object [" + std::to_string(hole->GetId()) + ", ObjectTypeReference] != [Null Object] 'Missing object'\n",
            text);
  EXPECT_EQ(3u, a.size()) << "sorted, without null";
}

TEST(ObjectComparison, OrdersNumbersOfAnySize) {
  // Taking 1 from the smallest int would overflow, so the order has to come from a comparison and
  // not from the sign of a difference.
  const std::vector<int> least = {std::numeric_limits<int>::min()}, one = {1};
  EXPECT_GT(0, CompareIntArray(least, one, true));
  EXPECT_LT(0, CompareIntArray(one, least, true));
  // The lists hold the same numbers and would be equal if they were sorted first, so the result
  // shows that order counts.
  EXPECT_EQ(2, CompareIntArray({3, 1}, {1, 3}, true));
}

TEST(ObjectComparison, LooksAtEachPairOnce) {
  struct Counting : Note {
    using Note::Note;
    // The count is raised before it is returned, so the answer is not zero and the two objects are
    // told as different.
    int Compare(const TaggedEntity*, CompareMode) override { return ++comparisons; }
    int comparisons = 0;
  };
  const LiveInteraction interaction;
  Counting mine(interaction), theirs(interaction);
  std::vector<TaggedEntity*> a = {&mine}, b = {&theirs};
  EXPECT_FALSE(CompareObjectArraysAndReport(a, b, TaggedEntity::CompareTypeAndId));
  // The sum covers both objects, since the pair may be compared from either side but not from
  // both.
  EXPECT_EQ(1, mine.comparisons + theirs.comparisons);
}

}  // namespace
