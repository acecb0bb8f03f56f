/*
 * Writes bodies as part files, in memory and on disk, and expects that reading gives the same
 * bodies back or refuses the file with nothing read. Write and Read wrap the transmit and receive
 * calls for memory blocks, and comparison is by Dump or by the bytes of a second writing.
 * AddLabels and AddDerivedGeometry furnish bodies with groups, attributes and dependent geometry.
 * The damage tests alter bytes behind a matching checksum, or the model itself before writing, so
 * that the faults get as far as the reader's own tests of the content.
 */
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>

#include <unistd.h>

#include "kernel/model/Model.h"
#include "kernel/model/Session.h"
#include "kernel/topology/Walk.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"
#include "support/WavyPlates.h"

namespace {

namespace fs = std::filesystem;

using PartFiles = KernelTest;

std::string Write(const std::vector<int>& bodies, int format) {
  BX_PART_transmit_o_s options;
  options.format = format;
  BX_MEMORY_block_s block;
  EXPECT_EQ(0, BX_PART_transmit_b(static_cast<int>(bodies.size()), bodies.data(), &options, &block));
  // Copied with its length, since binary content may hold zero bytes, and before the block is
  // freed.
  const std::string bytes(block.bytes, block.count);
  EXPECT_EQ(0, BX_MEMORY_block_f(&block));
  return bytes;
}

int Read(std::string bytes, std::vector<int>& bodies) {
  // In two pieces: any division will do.
  BX_MEMORY_block_s second = {nullptr, bytes.size() - bytes.size() / 2, bytes.data() + bytes.size() / 2};
  // The first field leads to the next block. Seven bytes are split into 3 and 4; an empty string
  // makes two blocks of no bytes.
  const BX_MEMORY_block_s first = {&second, bytes.size() / 2, bytes.data()};
  int count = 0, *parts = nullptr;
  const int code = BX_PART_receive_b(first, nullptr, &count, &parts);
  // Assigned after a failure too, so callers can see from an empty list that nothing was made.
  bodies = Taken(count, parts);
  return code;
}

int HighestTag() {
  int tag = 0;
  BX_SESSION_ask_tag_highest(&tag);
  return tag;
}

// A group with a labelled member and attributes of every kind that files hold.
void AddLabels(int body) {
  // Types and names go together by place, and the calls below address the fields by that number, 0
  // to 3, or by name.
  int types[] = {BX::FieldType::Ints, BX::FieldType::Doubles, BX::FieldType::String, BX::FieldType::Pointers};
  const char* names[] = {"ints", "doubles", "text", "pointers"};
  // Only groups may bear this attribute, which is why it is attached to the group and not to the
  // body.
  int owner = BX_CLASS_group;
  const BX_ATTDEF_sf_s definition = {"test/all", BX::AttributeClass::Standard, 1, &owner, 4, types, names};
  int attdef = 0, group = 0, attrib = 0;
  ASSERT_EQ(0, BX_ATTDEF_create_2(&definition, &attdef));
  // The body needs an edge through this point, as a sheet of 10 by 10 has.
  const int edge = EdgeAt(body, {0, 5, 0});
  ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &edge, &group));
  ASSERT_EQ(0, BX_GROUP_set_entity_label(group, edge, 42));
  ASSERT_EQ(0, BX_ATTRIB_create_empty(group, attdef, &attrib));
  const int ints[] = {1, -2, 3};
  const double doubles[] = {0.1, -1e300};
  // Serves only as a value. The address is stale once the function returns, so it must not be
  // followed.
  void* const pointers[] = {&owner};
  ASSERT_EQ(0, BX_ATTRIB_set_ints(attrib, 0, 3, ints));
  ASSERT_EQ(0, BX_ATTRIB_set_doubles(attrib, 1, 2, doubles));
  ASSERT_EQ(0, BX_ATTRIB_set_string(attrib, 2, "two words\nand a line"));
  ASSERT_EQ(0, BX_ATTRIB_set_named_pointers(attrib, "pointers", 1, pointers));
}

// Free geometry that is made from other geometry.
void AddDerivedGeometry(int body) {
  // Both cylinders pass through the origin, one along z with radius 5 and the other along x with
  // radius 3. The narrow one goes right through the wide one, which gives two separate curves.
  const BX_BASIS_s upright, level = {{}, {{1, 0, 0}}, {{0, 1, 0}}};
  const BX_CYL_sf_s wide = {upright, 5}, narrow = {level, 3};
  const BX_ELLIPSE_sf_s profile = {upright, 2, 1};
  int a = 0, b = 0, ellipse = 0, swept = 0, offset = 0, count = 0, *curves = nullptr;
  ASSERT_EQ(0, BX_CYL_create(&wide, &a));
  ASSERT_EQ(0, BX_CYL_create(&narrow, &b));
  ASSERT_EQ(0, BX_SURF_intersect_surf(a, b, nullptr, &count, &curves, nullptr, nullptr, nullptr, nullptr));
  ASSERT_EQ(0, BX_ELLIPSE_create(&profile, &ellipse));
  const BX_SWEPT_sf_s along = {ellipse, {{0, 0, 1}}};
  ASSERT_EQ(0, BX_SWEPT_create(&along, &swept));
  const BX_OFFSET_sf_s outside = {swept, 0.5};
  ASSERT_EQ(0, BX_OFFSET_create(&outside, &offset));
  std::vector<int> all = Taken(count, curves);
  EXPECT_EQ(2, count);
  // The swept surface stands ahead of the ellipse it is made from, so the order in the list is not
  // that of dependence. The cylinders behind the two curves are not in the list at all.
  all.insert(all.end(), {swept, offset, ellipse});
  ASSERT_EQ(0, BX_PART_add_geoms(body, static_cast<int>(all.size()), all.data()));
}

TEST_F(PartFiles, BringBackWhatWasWritten) {
  const std::vector<Vec3> corners = {{0, 0, 0}, {10, 0, 0}, {10, 10, 5}};
  const std::vector<int> bodies = {MakePlate({.holes = {{20, 20, 5}, {50, 30, 3}}, .bosses = {{80, 15, 10, 12, 4}}}),
                                   MakeFilletBlock(4), MakeSheet(10, 10), MakeWire(corners, false)};
  AddLabels(bodies[2]);
  AddDerivedGeometry(bodies[3]);
  for (const int format : {BX::PartFormat::Text, BX::PartFormat::Binary}) {
    SCOPED_TRACE(format);
    const std::string bytes = Write(bodies, format);
    std::vector<int> read;
    ASSERT_EQ(0, Read(bytes, read));
    ASSERT_EQ(bodies.size(), read.size());
    for (std::size_t i = 0; i < bodies.size(); ++i) {
      EXPECT_EQ(Dump(bodies[i], DumpWith::Labels), Dump(read[i], DumpWith::Labels));
    }
    // Writing the bodies that were read must give the same bytes, which also covers what Dump does
    // not show.
    EXPECT_EQ(bytes, Write(read, format));  // lists and identifiers too
  }
}

TEST_F(PartFiles, MakeMissingDefinitionsAndRefuseOthers) {
  const int body = MakeSheet(10, 10);
  AddLabels(body);
  // Taken before the restart, after which the old body is not used again.
  const std::string bytes = Write({body}, BX::PartFormat::Text);
  const std::string dump = Dump(body, DumpWith::Labels);

  kernel::RestartSession();
  std::vector<int> read;
  ASSERT_EQ(0, Read(bytes, read));
  // The new session has not been given the definition, so reading has to create it from the file.
  EXPECT_EQ(dump, Dump(read[0], DumpWith::Labels));

  kernel::RestartSession();
  // Has the same name but no owners and no fields. It contradicts the file, so nothing may be
  // read.
  const BX_ATTDEF_sf_s other = {"test/all", BX::AttributeClass::Standard, 0, nullptr, 0, nullptr, nullptr};
  ASSERT_EQ(0, BX_ATTDEF_create_2(&other, nullptr));
  EXPECT_EQ(BX::Error::BadFile, Read(bytes, read));
  EXPECT_TRUE(read.empty());
}

// Puts the right length and checksum before the content again.
std::string Framed(const std::string& first, const std::string& content) {
  // The 64-bit FNV-1a sum: each byte goes in by exclusive or, followed by a multiplication that
  // wraps round.
  std::uint64_t sum = 14695981039346656037u;
  // Without the cast, bytes from 0x80 up could be negative and alter the upper bits of the sum as
  // well.
  for (const char byte : content) sum = (sum ^ static_cast<unsigned char>(byte)) * 1099511628211u;
  return first + std::to_string(content.size()) + ' ' + std::to_string(sum) + '\n' + content;
}

TEST_F(PartFiles, SurviveEveryDamage) {
  const int body = MakeCylinder(5, 8);
  int group = 0;
  const int face = TopFace(body);
  ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &face, &group));
  for (const int format : {BX::PartFormat::Text, BX::PartFormat::Binary}) {
    const std::string whole = Write({body}, format);
    // The first line names the format, the second holds length and checksum, and the content
    // begins after that.
    const std::size_t line = whole.find('\n') + 1, start = whole.find('\n', line) + 1;
    const std::string first = whole.substr(0, line), content = whole.substr(start);
    // Shows that Framed builds exactly what the writer does. Otherwise every damaged file below
    // would fail at its checksum and the content would never be looked at.
    ASSERT_EQ(whole, Framed(first, content));

    // Damage may go unnoticed only if the bodies that come out pass the body check. Any refusal
    // must be BadFile and leave nothing behind.
    const auto expectSafe = [&](const std::string& bytes) {
      std::vector<int> read;
      const int code = Read(bytes, read);
      EXPECT_TRUE(code == 0 || (code == BX::Error::BadFile && read.empty())) << code;
      for (const int part : read) {
        int faults = 0;
        ASSERT_EQ(0, BX_BODY_check(part, nullptr, &faults, nullptr));
        ASSERT_EQ(0, faults);
      }
      // Thousands of files are read in this test, so the bodies are deleted each time.
      if (!read.empty()) BX_ENTITY_delete(static_cast<int>(read.size()), read.data());
    };
    for (std::size_t i = 0; i < content.size(); ++i) {
      SCOPED_TRACE(i);
      // Each number has a single bit set, so one bit at a time is flipped: two low ones and two
      // high ones.
      for (const int flip : {1, 4, 0x40, 0x80}) {
        std::string spoiled = content;
        spoiled[i] = static_cast<char>(spoiled[i] ^ flip);
        expectSafe(Framed(first, spoiled));
      }
      // Cut short, with a length and checksum that fit what is left.
      if (i % 16 == 0) expectSafe(Framed(first, content.substr(0, i)));
      if (HasFailure()) return;
    }
    std::vector<int> read;
    std::string unframed = whole;
    // Changed without a new checksum, so here the frame itself has to catch it.
    unframed[start + 5] ^= 1;
    EXPECT_EQ(BX::Error::BadFile, Read(unframed, read));
    // The first nine characters end in the version number. A higher one is reported as a newer
    // file, zero as a bad one.
    EXPECT_EQ(BX::Error::NewerFile, Read("BXMODEL 2" + whole.substr(9), read));
    EXPECT_EQ(BX::Error::BadFile, Read("BXMODEL 0" + whole.substr(9), read));
    EXPECT_EQ(BX::Error::BadFile, Read("", read));
  }
}

// Soundness is looked at in a few places of each edge; a single damaged pole spoils what lies between them.
TEST_F(PartFiles, RefuseCurvesThatLeaveTheirSurfaces) {
  const int body = MakeRoundedWavyPlate(3).body;
  kernel::Model& model = kernel::TheModel();
  int spoiled = 0;
  for (const int edge : kernel::TagsOf(model, kernel::kEdges, model.Get<kernel::Body>(body))) {
    // Holds on to the old shape, so traced and spline remain valid while the edge has another
    // curve.
    const kernel::CurvePtr curve = kernel::CurveOf(model, model.Get<kernel::Edge>(edge));
    // A traced intersection keeps its spline as a chart, a B-curve is one itself, and edges with
    // other curves are passed over.
    const auto* traced = kernel::As<kernel::IntersectionCurve>(curve);
    const auto* spline = traced ? traced->chart.get() : kernel::As<kernel::BCurve>(curve);
    if (!spline || spline->poles.size() < 20) continue;
    std::vector<kernel::Pole> poles = spline->poles;
    // Raises the middle pole only, so the curve's ends stay where they were.
    poles[poles.size() / 2].z += 1;
    const kernel::CurvePtr other = kernel::MakeBCurve(spline->knots, poles);
    // Refers to the value in the model itself, which lets the bad curve in without a commit that
    // could refuse it.
    auto& value = model.Edit<kernel::Geometry>(model.Get<kernel::Edge>(edge).curve).value;
    value = traced ? kernel::MakeIntersectionCurve(traced->a, traced->b, other) : other;
    std::vector<int> read;
    EXPECT_EQ(BX::Error::BadFile, Read(Write({body}, BX::PartFormat::Text), read)) << edge;
    // Reading works again with the old curve, so the pole alone caused the refusal, and the next
    // edge starts from a sound body.
    value = curve;
    EXPECT_EQ(0, Read(Write({body}, BX::PartFormat::Text), read)) << edge;
    ++spoiled;
  }
  // Guards against a plate whose edges are all passed over, which would let the test succeed
  // without trying anything.
  EXPECT_GT(spoiled, 2);
}

// The next group would get one below zero.
TEST_F(PartFiles, RefuseIdentifiersThatRunOut) {
  const int body = MakeBlock();
  // The value 1000 shows that a changed number is accepted as such. After the greatest int, the
  // next step would overflow.
  for (const auto& [next, code] : {std::pair(1000, 0), {std::numeric_limits<int>::max(), BX::Error::BadFile}}) {
    kernel::TheModel().Edit<kernel::Body>(body).nextIdent = next;
    std::vector<int> read;
    EXPECT_EQ(code, Read(Write({body}, BX::PartFormat::Text), read)) << next;
  }
}

TEST_F(PartFiles, ReplaceAFileOnlyByAWholeOne) {
  // The process number in the name keeps runs at the same time out of each other's folder.
  const fs::path folder = fs::temp_directory_path() / ("part_files_" + std::to_string(::getpid()));
  fs::create_directory(folder);
  const std::string path = (folder / "parts").string();
  int body = MakeBlock();
  int count = 0, *parts = nullptr;
  EXPECT_EQ(BX::Error::BadFile, BX_PART_receive(path.c_str(), nullptr, &count, &parts));
  EXPECT_EQ(0, BX_PART_transmit(1, &body, path.c_str(), nullptr));

  // Neither this tag, which is no part, nor the folder that doesn't exist may harm the file
  // already written: it is read back right after and compared.
  const int highest = HighestTag();
  EXPECT_EQ(BX::Error::WrongEntity, BX_PART_transmit(1, &highest, path.c_str(), nullptr));
  EXPECT_EQ(BX::Error::BadFile, BX_PART_transmit(1, &body, (folder / "no" / "parts").c_str(), nullptr));
  EXPECT_EQ(0, BX_PART_receive(path.c_str(), nullptr, &count, &parts));
  EXPECT_EQ(Dump(body), Dump(Taken(count, parts).at(0)));

  // No parts at all is a valid file too, and it replaces the former one.
  EXPECT_EQ(0, BX_PART_transmit(0, nullptr, path.c_str(), nullptr));
  EXPECT_EQ(0, BX_PART_receive(path.c_str(), nullptr, &count, &parts));
  EXPECT_EQ(0, count);
  // Only the file itself is left in the folder, so neither the failed nor the finished writings
  // leave anything beside it.
  EXPECT_EQ(1, std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
  fs::remove_all(folder);
}

}  // namespace
