/*
 * Writes values, references, bodies and kernel entities through a snapshot and reads them back
 * with the same calls. Reading and writing share one set of DoIO methods, and the state of the
 * SnapshotXMLIO object decides the direction: a new one writes, and one that has loaded a text
 * reads. Reread makes this turn by loading the written text into a second object and stepping into
 * its root. Errors are collected in a map by object id, and entities are named relative to bodies
 * that the same snapshot object has met before. Two tests use a real file, to check refusals and
 * encodings.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Xform.h"
#include "interaction/Instance.h"
#include "interaction/Note.h"
#include "interaction/Part.h"
#include "interaction/base/SerializableObject.h"
#include "support/Files.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

std::string TextOf(const SnapshotXMLIO& io) {
  std::string text;
  io.GetCurrentElementText(text);
  return text;
}

// What was written, ready to be read from its root on.
std::unique_ptr<SnapshotXMLIO> Reread(const SnapshotXMLIO& written) {
  auto reader = std::make_unique<SnapshotXMLIO>("R", false, false);
  EXPECT_TRUE(reader->LoadNodeFromString(TextOf(written).c_str(), "R"));
  // A text loaded from a string is entered from above its root, so this step is needed before
  // attributes or children of the root can be read.
  EXPECT_TRUE(reader->BeginElement("R"));
  return reader;
}

// One field for each kind of value that a snapshot takes. Tests fill it, pass it to a writer and
// then pass a second one to a reader.
struct Values {
  int number = 0;
  double length = 0, width = 0;
  bool isOpen = false;
  std::string text, body;
  Vec point;
  Dir direction;
  Xform transform;
  QOR::RelationType type = QOR::RelationTypeFixed;
  std::vector<double> depths;
  std::vector<int> ids;

  // One method serves both directions, so the order of reading cannot drift from that of writing.
  // The chain stops at the first call that fails, and the scope closes the element when the method
  // returns. The third arguments for width and isOpen are what a missing attribute reads as.
  bool DoIO(SnapshotXMLIO& io) {
    const SnapshotXMLElementScope element(io, "Values");
    return element && io.DoIO("number", number) && io.DoIO("length", length) && io.DoIO("width", width, 2.5) &&
           io.DoIO("isOpen", isOpen, true) && io.DoIO("text", text) && io.DoIO(body) && io.DoIO(point, "point", true) &&
           io.DoIO(direction, "direction") && io.DoIO(transform) && io.DoIOEnum("type", type) &&
           io.DoIODoubleArray("Depth", depths) && io.DoIOObjectReferences("Ref", "ref", ids);
  }
};

TEST(Snapshot, ValuesComeBackAsTheyWere) {
  // Picked to hurt if anything is rounded or left raw: 0.1 and a third have no exact binary form,
  // the text holds a quote and a "<", and isOpen differs from its default.
  Values values{-7, 1e-20, 0.1, false, "a < \"b\"", "text", {1, -2, 1.0 / 3}, Dir(1, 0, 0)};
  // The axes are exchanged in a ring, which is not its own inverse, so a mix-up of rows and
  // columns would show.
  values.transform = Xform(Vec{5, 6, 7}, GetYAxisDir(), GetZAxisDir(), GetXAxisDir());
  values.type = QOR::RelationTypeTangent;
  values.depths = {1.5, 0, 1e100};
  values.ids = {42, 0, -1, 3};
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(values.DoIO(writer));

  const auto reader = Reread(writer);
  Values read;
  ASSERT_TRUE(read.DoIO(*reader));
  EXPECT_EQ(-7, read.number);
  EXPECT_EQ(1e-20, read.length);
  EXPECT_EQ(0.1, read.width);
  EXPECT_FALSE(read.isOpen);
  EXPECT_EQ(values.text, read.text);
  EXPECT_EQ("text", read.body);
  EXPECT_TRUE(AreVectorsEqual(values.point, read.point));
  EXPECT_TRUE(AreDirsEqual(values.direction, read.direction));
  EXPECT_TRUE(values.transform.IsEqualTo(read.transform));
  EXPECT_EQ(QOR::RelationTypeTangent, read.type);
  EXPECT_EQ(values.depths, read.depths);
  EXPECT_EQ(values.ids, read.ids);
}

// What pairs up in two lists still does.
TEST(Snapshot, NullStaysInItsPlace) {
  const LiveInteraction interaction;
  Note first(interaction), last(interaction);
  const std::vector<Note*> notes = {&first, nullptr, &last};
  // The last list starts out filled, to show that reading with no element left clears it and does
  // not keep the old content.
  std::vector<Note*> written = notes, read, again = notes;
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(writer.DoIOTypedObjectReferences(interaction, "Note", "ref", written));
  const auto reader = Reread(writer);
  ASSERT_TRUE(reader->DoIOTypedObjectReferences(interaction, "Note", "ref", read));
  EXPECT_EQ(notes, read);
  ASSERT_TRUE(reader->DoIOTypedObjectReferences(interaction, "Note", "ref", again));
  EXPECT_TRUE(again.empty()) << "all are read";
}

TEST(Snapshot, NumbersKeepWithinTheirLimits) {
  constexpr double kLargest = std::numeric_limits<double>::max();
  // The largest finite values of either sign and the smallest above zero, where a rounded last
  // digit would give infinity or zero.
  double numbers[] = {kLargest, -kLargest, 5e-324};
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(writer.DoIO(numbers, 3, "numbers"));
  SnapshotXMLIO reader("R", false, false);
  // The written text begins with "<R", so position 2 is right behind the root's name and the words
  // become attributes of the root. 1e-999 is too small for a double and reads as 0, and 4294967295
  // is too large for an int and reads as the largest int.
  ASSERT_TRUE(reader.LoadNodeFromString(TextOf(writer).insert(2, " small='1e-999' count='4294967295'").c_str(), "R"));
  ASSERT_TRUE(reader.BeginElement("R"));
  double read[3], small = 1;
  int count = 0;
  reader.DoIO(read, 3, "numbers");
  reader.DoIO("small", small);
  reader.DoIO("count", count);
  EXPECT_TRUE(std::ranges::equal(numbers, read)) << read[0] << " " << read[1] << " " << read[2];
  EXPECT_EQ(0, small);
  EXPECT_EQ(std::numeric_limits<int>::max(), count);
}

TEST(Snapshot, WhatIsMissingReadsAsNeutral) {
  SnapshotXMLIO writer("R", false, false);
  { const SnapshotXMLElementScope element(writer, "Values"); }
  // Each field starts from something other than its neutral value, so one that the reader left
  // untouched would be noticed.
  Values read{1, 1, 1, false, "a", "b", {1, 1, 1}, Dir(1, 0, 0)};
  read.transform.translation = {1, 1, 1};
  read.depths = {1};
  read.type = QOR::RelationTypeTangent;
  ASSERT_TRUE(read.DoIO(*Reread(writer)));
  EXPECT_EQ(0, read.number);
  EXPECT_EQ(2.5, read.width);
  EXPECT_TRUE(read.isOpen);
  EXPECT_EQ("", read.text + read.body);
  EXPECT_TRUE(read.point.IsZero());
  EXPECT_TRUE(AreDirsEqual(GetZAxisDir(), read.direction));
  EXPECT_TRUE(read.transform.IsIdentity());
  EXPECT_EQ(QOR::RelationTypeFixed, read.type) << "what an unknown name reads as";
  EXPECT_TRUE(read.depths.empty());
}

TEST(Snapshot, ElementsLineUp) {
  SnapshotXMLIO io("R", false, false);
  int five = 5;
  io.BeginElement("A");
  io.DoIO("v", five);
  io.BeginElement("B");
  io.DoIO("t");
  io.EndElement();
  io.EndElement();
  // The children of the root start at the margin, deeper levels are indented by two spaces, and
  // the text follows its start tag directly while the end tag gets a line of its own.
  EXPECT_EQ("<R>\n\n<A v=\"5\">\n  <B>t\n  </B>\n</A>\n</R>", TextOf(io));
}

TEST(Snapshot, ElementsOfEachNameAreFoundInTurn) {
  SnapshotXMLIO writer("R", false, false);
  for (const char* name : {"A", "B", "A", "A", "B"}) {
    const SnapshotXMLElementScope element(writer, name);
    // Static so that it goes on counting through the loop: the A elements get 1, 3 and 4, the B
    // elements 2 and 5.
    static int place = 0;
    writer.DoIO("place", ++place);
  }
  const auto reader = Reread(writer);
  // Returns the number of the element found, or 0 if there is none. Without an index it takes the
  // next one in turn, and with one it counts from 0 among the elements of that name.
  const auto next = [&](const char* name, int index = -1) {
    if (!reader->BeginElement(name, index)) return 0;
    int place = 0;
    reader->DoIO("place", place);
    reader->EndElement();
    return place;
  };
  EXPECT_EQ(2, next("B"));
  EXPECT_EQ(1, next("a")) << "in any letter case";
  // Turns are kept by the name as it is spelled, so asking for "a" has not moved the turn of "A".
  EXPECT_EQ(1, next("A"));
  EXPECT_EQ(3, next("A"));
  // Goes back by one element and not to the beginning, which is why 3 comes again instead of 1.
  EXPECT_TRUE(reader->Rewind("A"));
  EXPECT_EQ(3, next("A"));
  EXPECT_EQ(1, next("A", 0));
  EXPECT_EQ(5, next("B", 1));
  // Reading by index moves the turn as well. The B at index 1 was the last, so nothing follows it,
  // though 5 had not been reached in turn before.
  EXPECT_EQ(0, next("B"));
  EXPECT_EQ(0, next("C"));
  EXPECT_EQ(3, reader->GetChildElementCount("A"));

  EXPECT_TRUE(reader->DeleteElement("A", 0));
  // The turn stood behind the first A, which is now gone. The next one is still 3, so deleting
  // does not make the reader skip an element.
  EXPECT_EQ(3, next("A"));
  EXPECT_TRUE(reader->DeleteChildNodes());
  EXPECT_EQ(0, next("A", 0));
}

TEST(Snapshot, AnIdIsNeededAndStandsForOneObject) {
  using Code = SnapshotXMLErrorCode;
  const struct {
    const char* text;
    bool skipsCheck;
    // The errors expected, by object id. A missing id or "null" is noted under 0, and skipping the
    // check allows an id to occur twice but not to be absent.
    std::map<int, Code> errors;
  } cases[] = {
      {"<R><O id='id3'/><O id='id4'/></R>", false, {}},
      {"<R><O id='id3'/><O id='id3'/></R>", false, {{3, Code::BadObjectId}}},
      {"<R><O id='id3'/><O id='id3'/></R>", true, {}},
      {"<R><O id='id3'/><O id='null'/></R>", false, {{0, Code::BadObjectId}}},
      {"<R><O id='id3'/><O/></R>", true, {{0, Code::BadObjectId}}},
  };
  for (const auto& c : cases) {
    SnapshotXMLIO reader("R", c.skipsCheck, false);
    ASSERT_TRUE(reader.LoadNodeFromString(c.text, "R"));
    reader.BeginElement("R");
    bool areGood = true;
    while (reader.BeginElement("O")) {
      int id = 0;
      // The call stands on the left of the "and", so ids are still read and checked after one of
      // them has failed.
      areGood = reader.DoIOID(id, true) && areGood;
      reader.EndElement();
    }
    EXPECT_EQ(c.errors, reader.GetErrors()) << c.text;
    EXPECT_EQ(c.errors.empty(), areGood) << c.text;
  }
}

TEST(Snapshot, FilesAreRefusedWithAReason) {
  const std::string file = TestFilePath("SnapshotTest.xml");
  SnapshotXMLIO writer("R", false, true);
  { const SnapshotXMLElementScope element(writer, "Last"); }
  ASSERT_TRUE(writer.SaveToFile(file));
  EXPECT_TRUE(SnapshotXMLIO("R").Load(file));

  const auto errorOf = [](const std::string& path, const char* root) {
    SnapshotXMLIO reader;
    // Gives 0 if the file loads or no error was noted. Faults of the file as a whole belong to no
    // object, so they stand under id 0.
    return reader.Load(path, root) || reader.GetErrors().empty() ? 0 : int(reader.GetErrors().at(0));
  };
  EXPECT_EQ(int(SnapshotXMLErrorCode::MissingRoot), errorOf(file, "Other"));
  EXPECT_EQ(int(SnapshotXMLErrorCode::UnreadableFile), errorOf("/no/such/file.xml", "R"));
  // Half of the file lacks the end of its root, which is told as an unreadable file and not as a
  // missing root.
  std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
  EXPECT_EQ(int(SnapshotXMLErrorCode::UnreadableFile), errorOf(file, "R"));
  std::filesystem::remove(file);
}

TEST(Snapshot, AFileIsReadInItsOwnEncoding) {
  const std::string file = TestFilePath("SnapshotTest.xml");
  const std::pair<std::string, std::string> cases[] = {
      {"<?xml version='1.0' encoding='latin1'?><R a='\xE9'/>", "\xE9"},
      {{"\xFF\xFE<\0R\0 \0a\0=\0'\0\xAC\x20'\0/\0>\0", 22}, "\xE2\x82\xAC"},
  };
  for (const auto& [bytes, expected] : cases) {
    std::ofstream(file, std::ios::binary) << bytes;
    SnapshotXMLIO reader("R", false, false);
    ASSERT_TRUE(reader.Load(file));
    std::string text;
    // After Load the reader already stands in the root, so its attribute is read without a
    // BeginElement. The single-byte text keeps its byte E9, while the wide one comes out as UTF-8.
    reader.DoIO("a", text);
    EXPECT_EQ(expected, text);
  }
  std::filesystem::remove(file);
}

TEST(Snapshot, ObjectsKeepTheNotesOfTheApplication) {
  const LiveInteraction interaction;
  Note first(interaction), second(interaction);
  first.SetApplicationString("a b");
  first.SetApplicationProperty(QOR::ApplicationPropertyDrivingDimension);
  first.SetApplicationProperty(QOR::ApplicationPropertyConstraint);
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(first.DoIO(writer));
  EXPECT_FALSE(first.DoIO(writer)) << "the id is taken";
  // The names come in an order other than that in which the properties were set.
  EXPECT_NE(std::string::npos,
            TextOf(writer).find("\"ApplicationPropertyConstraint ApplicationPropertyDrivingDimension\""));

  // Reading replaces the id that the second note was created with, so from here on both carry that
  // of the first.
  ASSERT_TRUE(second.DoIO(*Reread(writer)));
  EXPECT_EQ(first.GetId(), second.GetId());
  EXPECT_STREQ("a b", second.GetApplicationString());
  EXPECT_EQ(first.GetApplicationProperties(), second.GetApplicationProperties());
}

TEST(Snapshot, BodiesAndTheirEntitiesComeBack) {
  const KernelSession session;
  const int block = MakeBlock();
  const std::string before = Dump(block);
  int top = TopFace(block), none = 0, id = 7, stranger = TopFace(MakeBlock());
  std::vector<int> faces = {top, none};
  SnapshotXMLIO writer("R", false, false);
  QORBody body = QORBody::FromTag(block);
  // The body has to come before its faces, since an entity is written by its place in a body that
  // the snapshot knows. The stranger's block was not written, so its face is refused below.
  ASSERT_TRUE(writer.DoIOBody(QOR::kNewestVersion, body, id, false));
  ASSERT_TRUE(writer.DoIOEntityTag(top, "Top"));
  ASSERT_TRUE(writer.DoIOEntityTag(none, "None"));
  ASSERT_TRUE(writer.DoIOEntityTagArray("Face", faces));
  EXPECT_EQ(before, Dump(block)) << "the body itself stays as it is";
  EXPECT_FALSE(writer.DoIOEntityTag(stranger, nullptr));

  const auto reader = Reread(writer);
  QORBody copy;
  ASSERT_TRUE(reader->DoIOBody(QOR::kNewestVersion, copy, id, false));
  EXPECT_EQ(7, id);
  EXPECT_NE(block, copy.tag());
  EXPECT_EQ(before, Dump(copy.tag()));
  int read = 1, readNone = 1;
  ASSERT_TRUE(reader->DoIOEntityTag(read, "Top"));
  ASSERT_TRUE(reader->DoIOEntityTag(readNone, "None"));
  ASSERT_TRUE(reader->DoIOEntityTagArray("Face", faces));
  EXPECT_EQ(TopFace(copy.tag()), read);
  EXPECT_EQ(0, readNone);
  // The 0 written in the list is left out on reading, whereas a single entity of 0 comes back as
  // 0. Lists that must keep their places cannot rely on this call.
  EXPECT_EQ(std::vector<int>{read}, faces);
}

// The bodies of a part number their faces alike.
TEST(Snapshot, EntitiesInAnInstanceStayOnTheirBody) {
  const LiveInteraction interaction;
  const int blocks[] = {MakeBlock(), MakeBlock()};
  Part* const part = Part::Create(interaction, {QORBody::FromTag(blocks[0]), QORBody::FromTag(blocks[1])});
  Instance* const instance = Instance::Create(interaction, part, nullptr);
  // Gives the blocks the ids 1 and 2 in the writer and in the reader without putting the bodies
  // into the text. Both must use the same numbers, as these are what tells the two top faces
  // apart.
  const auto nameBodies = [&blocks](SnapshotXMLIO& io) {
    for (int i = 0; i < 2; ++i) io.AddBodyId(QOR::kNewestVersion, QORBody::FromTag(blocks[i]), i + 1, 0, false);
  };
  SnapshotXMLIO writer("R", false, false);
  nameBodies(writer);
  for (const int block : blocks) {
    RefDefPair pair{TopFace(block), instance};
    ASSERT_TRUE(writer.DoIORefDefPair(interaction, "Pair", pair));
  }
  const auto reader = Reread(writer);
  nameBodies(*reader);
  // The pairs share one name and are found in the order in which they were written.
  for (const int block : blocks) {
    RefDefPair read;
    ASSERT_TRUE(reader->DoIORefDefPair(interaction, "Pair", read));
    EXPECT_EQ(TopFace(block), read.entity);
    EXPECT_EQ(instance, read.instance);
  }
}

TEST(Snapshot, EntitiesAreFoundByTheirClass) {
  const KernelSession session;
  const int block = MakeBlock();
  FeatureMultipleBodyParameters parameters({QORBody::FromTag(block)}, QOR::kNewestVersion, 0, false, true);
  int feature = KYMUtils::MakeFeature(parameters, {.topols = {TopFace(block)},
                                                   .labels = {1},
                                                   .canonicalTopols = 1,
                                                   .type = KYM::FeatureType::Complex,
                                                   .identifier = 5});
  ASSERT_NE(0, feature);
  int id = 7;
  QORBody body = QORBody::FromTag(block);
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(writer.DoIOBody(QOR::kNewestVersion, body, id, false));
  ASSERT_TRUE(writer.DoIOEntityTag(feature, "Feature"));
  const std::string text = TextOf(writer), written = "BX_CLASS_group";
  ASSERT_NE(std::string::npos, text.find(written));

  const std::pair<const char*, EntityClass> cases[] = {
      {"BX_CLASS_group", EntityClass::Group},
      {"KYM_CLASS_feat", EntityClass::Group},
      {"BX_CLASS_null", EntityClass::None},  // a face, and none has the number
  };
  for (const auto& [name, expected] : cases) {
    std::string changed = text;
    // Alters just the class name and leaves the identifier alone, so the three readers differ in
    // which kind of entity they search the body for.
    changed.replace(changed.find(written), written.size(), name);
    SnapshotXMLIO reader("R", false, false);
    ASSERT_TRUE(reader.LoadNodeFromString(changed.c_str(), "R") && reader.BeginElement("R"));
    ASSERT_TRUE(reader.DoIOBody(QOR::kNewestVersion, body, id, false));
    int read = 0;
    // Finding no entity is not a failure of the call: it still succeeds, and the class of what was
    // read tells the difference.
    ASSERT_TRUE(reader.DoIOEntityTag(read, "Feature"));
    EXPECT_EQ(expected, BXUtils().EntityGetClass(read)) << name;
  }
}

}  // namespace
