/*
 * Writes an interaction out, as XML text in a file or as a snapshot held in memory, reads it back
 * as a second interaction, and compares or questions that copy. Reading answers with a tag, 0
 * where the text was refused, and the host's Adopt turns the tag into a handle for further calls.
 * The plain tests build their own Hosted, while the others start from the HostedOptions fixture
 * with its block, its faces and ReadBack. Several tests change the text between writing and
 * reading, to pin down what is refused and what must then be undone.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <limits>

#include "HostedOptions.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "geometry/Dir.h"
#include "host/Features.h"
#include "host/Journal.h"
#include "host/slots/Body.h"
#include "host/slots/Chamfer.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// Declared first in a test, so it is destroyed last, after the handles and the host. The file also
// goes when an ASSERT leaves the test early.
struct Temporary {
  const std::string path = TestFilePath("SnapshotTest.xml");
  ~Temporary() { std::filesystem::remove(path); }
};

constexpr InteractionCompareType kWhole{0};

}  // namespace

TEST(Snapshots, ReadBackWhatWasWritten) {
  const Temporary file;
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int instance = part.Call(slot::CreateInstance, block, Double4x4());
  const int reference = part.Call(slot::CreateReference, TopFace(block), instance);
  part.Call(slot::ObjectSetApplicationString, reference, "the top");
  // With instance 0 this reference names the body directly, while the one above names a face
  // through an instance, so the file holds both forms.
  part.Call(slot::CreateReference, block, 0);
  part.Call(slot::DebugSaveToFile, file.path.c_str());
  ASSERT_EQ(ResultTypeSuccess, part.Result());

  const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.path.c_str());
  ASSERT_NE(0, tag) << part.Result();
  // Only the tag is used below, but the handle has to stay in scope until the comparison is done.
  const InteractionHandle copy = hosted.host.Adopt(tag);
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, tag, kWhole, &differences)) << part.Result() << "\n" << differences;
}

TEST(Snapshots, RefuseWhatIsNoWholeFile) {
  const Temporary file;
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::CreateInstance, MakeBlock(), Double4x4());
  part.Call(slot::DebugSaveToFile, file.path.c_str());
  // Half the text has lost the closing tag of its root element, so it is no longer well-formed
  // XML.
  std::filesystem::resize_file(file.path, std::filesystem::file_size(file.path) / 2);
  const std::string folder = std::filesystem::temp_directory_path();
  // The cut file opens but cannot be parsed, the folder exists but is no file, and the last path
  // leads nowhere. All three must end alike, with tag 0 and ResultTypeFailed.
  for (const std::string& path : {file.path, folder, std::string("/no/such/file")}) {
    EXPECT_EQ(0, part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str())) << path;
    EXPECT_EQ(ResultTypeFailed, part.Result()) << path;
  }
}

// As on a full disk.
TEST(Snapshots, LeaveTheOldFileWhereTheNewOneFindsNoRoom) {
  const Temporary file;
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::CreateInstance, MakeBlock(), Double4x4());
  part.Call(slot::DebugSaveToFile, file.path.c_str());

  {
    // The inner block ends the shortage before the file is read back, so the reading below meets
    // an ordinary disk.
    const FullDisk disk(1000);
    part.Call(slot::DebugSaveToFile, file.path.c_str());
  }
  EXPECT_EQ(ResultTypeNotFound, part.Result());

  // Only a whole document can be read, as the test before shows. Had the second save written
  // straight over the first, its cut-off remains would give tag 0 here.
  const InteractionHandle copy =
      hosted.host.Adopt(part.Call(slot::DebugCreateFromFile, kNewestVersion, file.path.c_str()));
  EXPECT_NE(0, copy.Tag());
}

TEST(Snapshots, PassThroughTheHost) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  part.Call(slot::CreateInstance, block, Double4x4());
  SnapshotRepresentation snapshot;
  ASSERT_TRUE(part.Call(slot::GetSnapshot, snapshot));
  // The body travels beside the text, in entityData, under the tag the host already knows it by.
  // The text alone does not stand for the whole snapshot.
  ASSERT_EQ(1, snapshot.entityData.GetSize());
  EXPECT_EQ(block, snapshot.entityData[0].body);
  const int tag = part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, snapshot);
  ASSERT_NE(0, tag);
  InteractionHandle copy = hosted.host.Adopt(tag);
  EXPECT_EQ(1, copy.Call(slot::GetInstanceCount));

  SnapshotRepresentation damaged;
  std::string text = snapshot.GetCharRep();
  // rfind picks the closing tag of the root, so the added element becomes its last child. The text
  // stays well-formed and has to be refused for its content, a Part with nothing but an id.
  text.insert(text.rfind("</Interaction>"), "<Part id=\"id99\"/>");
  damaged.SetCharRep(text.c_str());
  EXPECT_EQ(0, part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, damaged));
  EXPECT_EQ(0, damaged.entityData.GetSize()) << "its bodies are gone again";
}

TEST(Snapshots, LeaveOutGeometryThatIsGone) {
  const Temporary file;
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The line made first is the one deleted, so the one that stays does not come first among those
  // made. The copy must still match when the deleted one is left out.
  const int gone = part.Call(slot::CreateLine, LineData{{}, {1, 0, 0}});
  ASSERT_NE(0, part.Call(slot::CreateLine, LineData{{}, {0, 1, 0}})) << part.Result();
  part.Call(slot::GeometryDelete, gone);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::DebugSaveToFile, file.path.c_str());
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.path.c_str());
  ASSERT_NE(0, tag);
  const InteractionHandle copy = hosted.host.Adopt(tag);
  EXPECT_TRUE(part.Call(slot::DebugCompare, tag, kWhole, nullptr));
}

using HostedSnapshots = HostedOptions;

// Two sheets in the same plane differ only in length, and both the reference and the options name
// a face of the second. Reading must lead both back to that one face, not to its like on the
// shorter sheet.
TEST_F(HostedSnapshots, TellConstructionBodiesApart) {
  const auto main = VOVERAD019::QORBody::FromTag(block);
  const int sheets[] = {MakeSheet(10, 10), MakeSheet(20, 10)};
  for (const int sheet : sheets) main.AddConstructionBody(kNewestVersion, VOVERAD019::QORBody::FromTag(sheet));
  const int face = TopFace(sheets[1]);
  ASSERT_NE(0, part.Call(slot::CreateReference, face, 0)) << part.Result();
  part.Call(slot::DeleteFacesOptionsSetBlendFaces, part.Call(slot::CreateDeleteFacesOptions), Array<int>{face});
  for (const char* const snapshot : {"the first", "a later one"}) {
    InteractionHandle copy = ReadBack();
    const int read = copy.Call(slot::ReferenceGetEntity, OnlyOne(copy, ObjectTypeReference));
    const int body = VOVERAD019::BXUtils().EntityGetOwningBody(read);
    ASSERT_NE(0, body) << snapshot;
    // x = 15 lies beyond the sheet of length 10 and within the one of length 20, so only a face of
    // the right sheet is found at this point.
    EXPECT_EQ(read, FaceAt(body, {15, 5, 0})) << snapshot;
    Array<int> faces;
    copy.Call(slot::DeleteFacesOptionsGetBlendFaces, OnlyOne(copy, ObjectTypeDeleteFacesOptions), faces);
    EXPECT_EQ(Array<int>{read}, faces) << snapshot;
    // The copy becomes the source of the next round, so the second snapshot is taken of an
    // interaction that was itself read back.
    part = std::move(copy);
  }
}

TEST_F(HostedSnapshots, KeepTheFrameOfARigidFeature) {
  using namespace VOVERAD019;
  Interaction* const interaction = Inside(part.Tag());
  const int feature =
      KYMUtils::MakeFeature(*interaction->GetFeatureMultipleBodyParameters(top), {.topols = {side},
                                                                                  .labels = {1},
                                                                                  .canonicalTopols = 1,
                                                                                  .unders = {top},
                                                                                  .underLabels = {2},
                                                                                  .canonicalUnders = 1,
                                                                                  .type = KYM::FeatureType::Rigid,
                                                                                  .identifier = 5});
  auto* const system = CoordinateSystem::Create(interaction, feature);
  // The block is 20 high, so this origin lies in the plane of its top face.
  ASSERT_TRUE(system && system->SetOrigin({1, 2, 20}, true));
  // Checked before the snapshot, so that the comparison at the end is about an attribute that
  // existed in the source.
  ASSERT_NE(0, system->GetAttrib());
  InteractionHandle copy = ReadBack();
  auto& read = Find<CoordinateSystem>(copy.Tag(), OnlyOne(copy, QOR::ObjectTypeCoordinateSystem));
  EXPECT_FALSE(read.IsStale());
  // A frame that had lost its feature could still look right, so it is also moved, from x = 1 to x
  // = 3 within the same plane.
  EXPECT_TRUE(read.SetOrigin({3, 2, 20}, true));
  // The attribute the object holds must be the one a search from its entity finds in the copy, not
  // one left over from the source.
  EXPECT_EQ(read.GetAttrib(), CoordinateSystem::FindCSysAttrib(Inside(copy.Tag()), read.GetCoordinateSystemEntity()));
}

// The host has made it with the kernel, and nothing but the options knows it.
TEST_F(HostedSnapshots, KeepFreeSurfacesThatOptionsName) {
  const int surface = VOVERAD019::BXUtils().PlaneCreate({0, 0, 7}, VOVERAD019::GetZAxisDir());
  const int options = part.Call(slot::CreateDeleteFacesOptions);
  // The two arrays run in parallel: the free plane goes with the list holding top, and top itself
  // goes with an empty list. The order must survive, as the plane is looked for at index 0
  // afterwards.
  part.Call(slot::DeleteFacesOptionsSetCappedFaces, options, Array<int>{surface, top}, Array<Array<int>>{{top}, {}});
  InteractionHandle copy = ReadBack();
  Array<int> surfaces;
  Array<Array<int>> faces;
  copy.Call(slot::DeleteFacesOptionsGetCappedFaces, OnlyOne(copy, ObjectTypeDeleteFacesOptions), surfaces, faces);
  ASSERT_EQ(2, surfaces.GetSize());
  VOVERAD019::GeometryDefinition plane;
  EXPECT_EQ(VOVERAD019::EntityClass::Plane, VOVERAD019::BXUtils().EntityGetGeometryDefinition(surfaces[0], plane));
  // The height of 7 given at its creation tells this plane from the faces of the block, which lie
  // at other heights.
  EXPECT_EQ(7, plane.position.z);
}

TEST_F(HostedSnapshots, PutBodiesWhereTheHostSays) {
  part.Call(slot::CreateInstance, block, Double4x4());
  SnapshotRepresentation snapshot;
  ASSERT_TRUE(part.Call(slot::GetSnapshot, snapshot));
  VOVERAD019::BXUtils kernel;
  const int recorded = kernel.EntityGetPartition(block);
  const int wanted = kernel.PartitionCreateEmpty();
  // A pair leads from the partition recorded in the snapshot to the one the host wants instead. No
  // pairs at all are accepted, but a list that leaves out the recorded partition is refused.
  ReplayPartitionPairArray none, known, unknown;
  known.Add(recorded, wanted);
  unknown.Add(recorded + 1000, wanted);
  const struct {
    const char* pairs;
    ReplayPartitionPairArray& array;
    bool isRead;
  } cases[] = {{"none", none, true}, {"the body's", known, true}, {"another", unknown, false}};
  for (const auto& c : cases) {
    // The snapshot takes only the address, so the arrays are declared outside the loop and outlive
    // each call.
    snapshot.replayPartitionPairs = &c.array;
    const InteractionHandle copy = host.Adopt(part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, snapshot));
    EXPECT_EQ(c.isRead, copy.Tag() != 0) << c.pairs;
    // A new body lands in whichever partition is current. Finding it in the recorded one shows
    // that reading put the current partition back, after a refusal too.
    EXPECT_EQ(recorded, kernel.EntityGetPartition(MakeBlock())) << "not where the host was working: " << c.pairs;
  }
}

TEST_F(HostedSnapshots, TakeBackAllThatARefusedOneBrought) {
  part.Call(slot::CreateInstance, block, Double4x4());
  // The line brings geometry that belongs to no body, which is what the check at the end looks
  // for.
  ASSERT_NE(0, part.Call(slot::CreateLine, LineData{{}, {1, 0, 0}}));
  SnapshotRepresentation snapshot;
  ASSERT_TRUE(part.Call(slot::GetSnapshot, snapshot));
  std::string text = snapshot.GetCharRep();
  // The added reference points to an instance that is not there, so the refusal comes from the
  // content and not from broken XML.
  text.insert(text.rfind("</Interaction>"), "<Reference id=\"id99\" instanceRef=\"id98\"/>");
  snapshot.SetCharRep(text.c_str());
  VOVERAD019::BXUtils kernel;
  // The partition starts out empty, so whatever geometry is found in it after the refusal must
  // have been left behind by the reading.
  const int wanted = kernel.PartitionCreateEmpty();
  ReplayPartitionPairArray pairs;
  pairs.Add(kernel.EntityGetPartition(block), wanted);
  snapshot.replayPartitionPairs = &pairs;
  EXPECT_EQ(0, part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, snapshot));
  EXPECT_EQ(VOVERAD019::KernelTags(), kernel.PartitionGetGeometries(wanted));
}

// A mark for each would fill the memory.
TEST_F(HostedSnapshots, BringNoEndlessMarks) {
  part.Call(slot::CreateMark);
  SnapshotRepresentation snapshot;
  // The mark count is written only with journalling on, and the text is searched for it below.
  snapshot.isJournalling = true;
  ASSERT_TRUE(part.Call(slot::GetSnapshot, snapshot));
  const std::string text = snapshot.GetCharRep(), one = "markCount=\"1\"";
  // Without this check, replace would get npos as its position and throw std::out_of_range.
  ASSERT_NE(std::string::npos, text.find(one));
  // A count of 3 is still read though only one mark was made; 2147483647 is the largest int and
  // must be refused before marks are made for it.
  for (const auto& [marks, isRead] : {std::pair("3", true), {"2147483647", false}}) {
    const std::string changed = "markCount=\"" + std::string(marks) + "\"";
    // Each round changes a fresh copy of the text. Changing the text itself would leave the second
    // round no count of 1 to find.
    snapshot.SetCharRep(std::string(text).replace(text.find(one), one.size(), changed).c_str());
    const InteractionHandle copy = host.Adopt(part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, snapshot));
    EXPECT_EQ(isRead, copy.Tag() != 0) << marks;
  }
}

// The host installs its interface once the interaction is there; an undo takes that back from the bodies.
TEST_F(HostedSnapshots, FindTheirReferencesAfterAnUndo) {
  ASSERT_NE(0, part.Call(slot::CreateReference, top, 0));
  part.Call(slot::CreateMark);
  SnapshotRepresentation snapshot;
  snapshot.isJournalling = true;  // which brings the marks
  ASSERT_TRUE(part.Call(slot::GetSnapshot, snapshot));
  InteractionHandle copy = host.Adopt(part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, snapshot));
  copy.Call(slot::InteractionInstallInterface);
  // Mark 0 came with the snapshot and so lies before the install above. Rolling back to it undoes
  // the install.
  const int mark = copy.Call(slot::GetMark, 0);
  ASSERT_NE(0, mark);
  copy.Call(slot::RollToMark, mark);
  const int face = copy.Call(slot::ReferenceGetEntity, OnlyOne(copy, ObjectTypeReference));
  // The kernel body is reached through the face that the reference names, and deleting it must
  // fail as long as the reference is found from the body.
  copy.Call(slot::DeleteBody, VOVERAD019::BXUtils().EntityGetOwningBody(face), 0);
  EXPECT_EQ(ResultTypeNotFound, copy.Result()) << "it is in use";
}

// Whatever a call accepts must also survive being written and read, so values that could not are
// turned down at once. Each group of calls therefore ends with a ReadBack.
TEST_F(HostedSnapshots, HoldAllThatIsAccepted) {
  VOVERAD019::BXUtils kernel;
  const int reference = part.Call(slot::CreateReference, top, 0), other = part.Call(slot::CreateReference, side, 0);
  const int transform = kernel.TransfCreateTranslation({1, 2, 3});
  const int group = kernel.GroupCreateFromEntities(block, {bottom});
  int attribute = 0;
  kernel.AttribCreateEmpty(group, Inside(part.Tag())->GetCoordinateSystemAttDefTag(), attribute);
  // Neither a transform nor an attribute can be referred to. A refused swap must leave the
  // reference on the face it had.
  for (const int entity : {transform, attribute}) {
    EXPECT_EQ(0, part.Call(slot::CreateReference, entity, 0));
    part.Call(slot::ReferenceSwapEntity, reference, entity, false, false);
    EXPECT_EQ(top, part.Call(slot::ReferenceGetEntity, reference));
  }
  // An id of 0 and an id that another object holds are both refused, since ids have to tell
  // objects apart.
  for (const int id : {0, part.Call(slot::ObjectGetId, other)}) {
    EXPECT_FALSE(part.Call(slot::TaggedEntitySetId, reference, id)) << id;
    EXPECT_EQ(ResultTypeFailed, part.Result()) << id;
  }
  constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();
  // NaN compares false with every number, so a test such as "radius <= 0" alone would let it pass.
  EXPECT_EQ(0, part.Call(slot::CreateEllipse, EllipseData{{}, {0, 0, 1}, {1, 0, 0}, kNoNumber, kNoNumber}));
  ChamferData chamfer;
  chamfer.chamferFace = side;
  chamfer.unders = {{top}, {bottom}};
  chamfer.params = {kNoNumber, 5};
  chamfer.orientations = {ChamferOrientationTypeFirst, ChamferOrientationTypeSecond};
  chamfer.chamferType = ChamferTypeEdgeOffset;
  part.Call(slot::MakeChamfer, chamfer);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  ReadBack();

  EXPECT_TRUE(part.Call(slot::TaggedEntitySetId, other, -5));
  // With the largest int taken, counting on from the highest id would overflow. The reference
  // created next must still get a positive id.
  EXPECT_TRUE(part.Call(slot::TaggedEntitySetId, reference, std::numeric_limits<int>::max()));
  EXPECT_LT(0, part.Call(slot::ObjectGetId, part.Call(slot::CreateReference, bottom, 0)));
  ReadBack();
}

TEST_F(HostedSnapshots, HoldInstancesThatArePlacedSomewhere) {
  Double4x4 placement;
  const int instance = part.Call(slot::CreateInstance, block, placement);
  // One entry that is no number is enough to refuse both the move of an existing instance and the
  // making of a new one. The instance placed before must still be readable afterwards.
  placement.m[0][3] = std::numeric_limits<double>::quiet_NaN();
  part.Call(slot::InstanceSetTransform, instance, placement);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(0, part.Call(slot::CreateInstance, block, placement));
  ReadBack();
}
