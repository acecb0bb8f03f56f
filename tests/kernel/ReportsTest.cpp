/*
 * Checks what the toolkit tells about bodies and calls: how two bodies differ, which records a
 * report holds and which calls went into a file. The tests fill a result through the public
 * functions and compare it with values known beforehand. Records enter a report through the kernel
 * and are read back from outside.
 */
#include <fstream>
#include <sstream>

#include <unistd.h>

#include <filesystem>

#include "kernel/report.h"
#include "support/KernelTest.h"

namespace {

using Reports = KernelTest;

// Moves the body itself along x and returns the same tag, so the call can stand inside a table of
// cases.
int Shifted(int body, double by) {
  const BX_VECTOR_s shift = {{by, 0, 0}};
  int transf = 0;
  EXPECT_EQ(0, BX_TRANSF_create_translation(&shift, &transf));
  EXPECT_EQ(0, BX_BODY_transform_2(body, transf, 0, nullptr, nullptr, nullptr));
  return body;
}

TEST_F(Reports, TellWhereBodiesDiffer) {
  const PlateShape plain = {.holes = {{20, 20, 5}, {50, 30, 3}}}, wider = {.holes = {{20, 20, 5}, {50, 30, 4}}};
  const int plate = MakePlate(plain);
  // A plate with two holes holds 8 faces, 16 edges and 8 vertices, 32 in all; the sheet holds 9.
  // Bodies of unlike type still form one pair with each other, so 41 of the 42 pairs have an empty
  // side.
  const struct {
    const char* what;
    int other;
    int pairs, alone;  // how many, and how many of them without a partner
    double value;      // the greatest deviation
  } cases[] = {
      {"the same", MakePlate(plain), 0, 0, 0},
      // The wall and its two rims on both sides.
      {"a wider hole", MakePlate(wider), 6, 6, 0},
      // All but the four planes along the shift.
      {"a little aside", Shifted(MakePlate(plain), 1e-7), 4 + 16 + 8, 0, 1e-7},
      // The bodies themselves, and all that they hold.
      {"another type", MakeSheet(100, 60), 1 + 32 + 9, 32 + 9, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    BX_DEBUG_BODY_compare_o_s options;
    // Far above the 42 pairs of the largest case, so the limit shortens no list.
    options.maxPairs = 9999;
    BX_DEBUG_BODY_compare_r_s result;
    ASSERT_EQ(0, BX_DEBUG_BODY_compare(plate, c.other, &options, &result));
    EXPECT_EQ(BX::CompareOutcome::Ran, result.outcome);
    EXPECT_EQ(c.pairs == 0, result.verdict == BX::CompareVerdict::Same);
    EXPECT_EQ(c.pairs, result.pairCount);
    int alone = 0;
    double value = 0;
    for (int i = 0; i < result.pairCount; ++i) {
      const BX_COMPARE_pair_s& pair = result.pairs[i];
      alone += pair.entities[0] == 0 || pair.entities[1] == 0;
      for (int j = 0; j < pair.count; ++j) value = std::max(value, pair.differences[j].value);
    }
    EXPECT_EQ(c.alone, alone);
    EXPECT_NEAR(c.value, value, 1e-12);
    BX_DEBUG_BODY_compare_r_f(&result);

    // With a limit of 2 the list is cut: 28 pairs give 2, and none stay none.
    options.maxPairs = 2;
    ASSERT_EQ(0, BX_DEBUG_BODY_compare(plate, c.other, &options, &result));
    EXPECT_EQ(std::min(2, c.pairs), result.pairCount);
    BX_DEBUG_BODY_compare_r_f(&result);
  }
}

TEST_F(Reports, HoldWhatTheToolkitTells) {
  const int report = kernel::MakeReport("extension");
  int faces[] = {3, 4};
  double range[] = {0, 1, 2, 3};
  BX_ENTITY_array_s list = {faces, 2};
  BX_DOUBLE_array_s wide = {range, 4};
  BX_REPORT_record_s record;
  record.type = BX_REPORT_record_s::Lists;
  record.value = 24401;
  record.wideListCount = 1;
  record.wideLists = &wide;
  // The first slot of lists gets one array of two tags, so lists[0][0].array[1] below reads 4.
  record.listCounts[0] = 1;
  record.lists[0] = &list;
  kernel::AddToReport(report, record);

  BX_REPORT_r_s answer;
  ASSERT_EQ(0, BX_REPORT_ask(report, &answer));
  EXPECT_STREQ("extension", answer.name);
  ASSERT_EQ(1, answer.count);
  EXPECT_EQ(24401, answer.records[0].value);
  EXPECT_EQ(3, answer.records[0].wideLists[0].array[3]);
  EXPECT_EQ(4, answer.records[0].lists[0][0].array[1]);
  EXPECT_EQ(0, BX_REPORT_r_f(&answer));
  EXPECT_EQ(0, BX_REPORT_clear(report));
  // Clearing drops the records but not the report, so asking still succeeds and counts none.
  ASSERT_EQ(0, BX_REPORT_ask(report, &answer));
  EXPECT_EQ(0, answer.count);
  EXPECT_EQ(BX::Error::WrongEntity, BX_REPORT_ask(report + 1, &answer));
}

TEST_F(Reports, WriteTheCallsInBetween) {
  const std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("calls_" + std::to_string(::getpid()) + ".xml");
  EXPECT_EQ(BX::Error::BadFile, BX_DEBUG_report_start("/no/such/folder/calls.xml", nullptr));
  ASSERT_EQ(0, BX_DEBUG_report_start(path.c_str(), nullptr));
  // A second start is refused while one runs; the failed start above left none running.
  EXPECT_EQ(BX::Error::CannotDo, BX_DEBUG_report_start(path.c_str(), nullptr));
  EXPECT_EQ(BX::Error::WrongEntity, BX_ENTITY_ask_class(0, nullptr));
  // Has to come before the file is read, which must end with its closing tag.
  ASSERT_EQ(0, BX_DEBUG_report_stop());
  std::ostringstream text;
  text << std::ifstream(path).rdbuf();
  std::filesystem::remove(path);
  EXPECT_NE(text.str().npos, text.str().find("<call name=\"BX_ENTITY_ask_class\" error=\"999\"/>"));
  EXPECT_TRUE(text.str().ends_with("</report>\n"));
}

}  // namespace
