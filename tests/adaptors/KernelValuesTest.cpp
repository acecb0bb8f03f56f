/*
 * Checks conversions and judgements that need no session: class codes, angles, tolerances,
 * matrices, debug text, file extensions, copied records and journal names. Most tests walk a table
 * of inputs and expected answers, and records that the kernel would hand out are built by hand
 * from local arrays. The journal test works on static host data, so it sets prefix, index and
 * switch before it asks for a name.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "adaptors/CallJournal.h"
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "host/StaticData.h"

using namespace VOVERAD019;

// What the adaptor knows without asking the kernel.

TEST(EntityClasses, StandForKernelClassesAndBack) {
  // Each value up to Polyline must survive the way there and back, so no two of them may share a
  // kernel class. Conic and OffsetCurve, in the table below, do share one and could not both come
  // back.
  for (int i = 0; i <= static_cast<int>(EntityClass::Polyline); ++i) {
    const auto entityClass = static_cast<EntityClass>(i);
    EXPECT_EQ(entityClass, BXUtils::KernelClassToEntityClass(BXUtils::EntityClassToKernelClass(entityClass))) << i;
  }
  const struct {
    EntityClass entityClass;
    int kernelClass;
  } cases[] = {
      {EntityClass::Body, 5006},  {EntityClass::Face, 5004},       {EntityClass::Fin, 5010},
      {EntityClass::Torus, 4005}, {EntityClass::Bcurve, 3005},     {EntityClass::Polyline, 100007},
      {EntityClass::Conic, 500},  {EntityClass::OffsetCurve, 500}, {static_cast<EntityClass>(23), 522},
  };
  for (const auto& c : cases) EXPECT_EQ(c.kernelClass, BXUtils::EntityClassToKernelClass(c.entityClass));
  EXPECT_EQ(EntityClass::None, BXUtils::KernelClassToEntityClass(50541));
}

TEST(EntityClasses, SomeAreSupportedGeometry) {
  constexpr unsigned long long kMask = 0x600020f01f;  // of the classes from the plane on
  for (int i = 0; i < 90; ++i) {
    // Bit 0 of the mask stands for class 43 and bit 38 for class 81; bit 4, for example, is set,
    // so class 47 is supported. The range is tested first because shifting by a negative count, as
    // for i = 0, is undefined.
    const bool expected = i >= 43 && i <= 81 && (kMask >> (i - 43) & 1);
    EXPECT_EQ(expected, BXUtils::IsSupportedGeometryClass(static_cast<EntityClass>(i))) << i;
  }
}

TEST(QuarterTurns, StayWithinOneTurn) {
  constexpr double kPi = std::numbers::pi;
  const struct {
    double from, added, subtracted;
  } cases[] = {{0, kPi / 2, 3 * kPi / 2}, {7 * kPi / 4, kPi / 4, 5 * kPi / 4}, {kPi / 2, kPi, 0}};
  for (const auto& c : cases) {
    double added = c.from;
    double subtracted = c.from;
    AttdefCache::AngleAddQuarterTurn(added);
    AttdefCache::AngleSubtractQuarterTurn(subtracted);
    EXPECT_NEAR(c.added, added, 1e-14);
    EXPECT_NEAR(c.subtracted, subtracted, 1e-14);
  }
}

// The values follow 1e-8 divided by the distance, kept between 1e-11 and 1 - 1e-11. At 1e-9 the
// quotient is 10 and is cut to the upper limit; at 1e6 it is 1e-14 and is raised to the lower one.
// Distance 0 gets the lower limit, unlike a very small distance.
TEST(AngularToleranceForDistance, SpansTheLinearTolerance) {
  EXPECT_EQ(1e-11, BXUtils::AngularToleranceForDistance(0));
  EXPECT_EQ(1 - 1e-11, BXUtils::AngularToleranceForDistance(1e-9));
  EXPECT_EQ(1e-8, BXUtils::AngularToleranceForDistance(1));
  EXPECT_EQ(1e-11, BXUtils::AngularToleranceForDistance(1e6));
}

TEST(Matrices, KnowScaleAndIdentity) {
  KernelMatrix matrix;
  BXUtils::MatrixSetIdentity(matrix);
  EXPECT_TRUE(BXUtils::MatrixIsIdentity(matrix));
  matrix[15] = 1 + 1e-12;
  EXPECT_FALSE(BXUtils::MatrixHasScale(matrix));
  matrix[15] = 1 + 1e-10;
  EXPECT_TRUE(BXUtils::MatrixHasScale(matrix));
  matrix[0] = 1 + 5e-9;
  // Element 15 is still 1 + 1e-10 here, so one matrix can count as having a scale and as the
  // identity too: the identity test is the looser of the two.
  EXPECT_TRUE(BXUtils::MatrixIsIdentity(matrix));
  matrix[0] = 1 + 2e-8;
  EXPECT_FALSE(BXUtils::MatrixIsIdentity(matrix));
}

TEST(GeometryText, MovesWhatItDescribes) {
  const Xform shift(Rot(), {10, 0, 0});
  EXPECT_EQ("1    2     3", BXUtils::PositionToDebugText({1, 2, 3}));
  EXPECT_EQ("11    2     3", BXUtils::PositionToDebugText({1, 2, 3}, &shift));
  // A direction has no place, so the shift of 10 that turns x = 1 into 11 leaves it as it was.
  EXPECT_EQ("1    0    0", BXUtils::DirToDebugText(GetXAxisDir(), &shift));
}

// The letter after the underscore decides, in either case, and what follows it is ignored: x_bak
// counts as binary. The last dot starts the extension, but a dot in a directory name does not.
TEST(PartFiles, FollowTheirExtension) {
  constexpr int kText = 18220;
  constexpr int kBinary = 18225;
  constexpr int kPreset = -1;
  const struct {
    const char* file;
    int format;
  } cases[] = {
      {"body.X_T", kText},       {"body.X_B", kBinary},  {"body.x_bak", kBinary}, {"body.txt", kPreset},
      {"dir.old/body", kPreset}, {"a.b.xmm_t", kText},   {"body", kPreset},       {"a.xmt_binary", kBinary},
      {"a.xmt_txtfile", kText},  {"a.xmm_bin", kBinary}, {"a.x", kPreset},
  };
  for (const auto& c : cases) {
    // An unknown extension leaves the format alone, so the caller's preset is what shows up in
    // those cases.
    int format = kPreset;
    QORBody::GetTransmitFormatFromExtension(c.file, format);
    EXPECT_EQ(c.format, format) << c.file;
  }
}

TEST(Bodies, OrderByTag) {
  EXPECT_FALSE(QORBody().IsNotNull());
  // The order is that of the numbers; compared as text, 10 would come before 2.
  EXPECT_LT(QORBody::FromTag(2), QORBody::FromTag(10));
  EXPECT_EQ(QORBody::FromTag(2), QORBody::FromTag(2));
}

TEST(ReportRecords, KeepTheListsOfTheirType) {
  int numbers[] = {1, 2, 3};
  double wide[] = {0.5, 1.5};
  BX_ENTITY_array_s first[] = {{numbers, 2}, {numbers, 0}};
  BX_ENTITY_array_s second[] = {{numbers + 1, 2}};
  BX_DOUBLE_array_s wideLists[] = {{wide, 2}};
  // Arrays and lists are all filled in at once, so the type alone decides which of them the copy
  // takes over.
  BX_REPORT_record_s record;
  record.value = 7;
  record.arrays[0] = {numbers, 3};
  record.wideListCount = 1;
  record.wideLists = wideLists;
  record.listCounts[0] = 2;
  record.lists[0] = first;
  record.listCounts[1] = 1;
  record.lists[1] = second;

  record.type = BX_REPORT_record_s::Lists;
  const ReportRecord lists(record);
  EXPECT_EQ(7, lists.value);
  // A list of length zero is kept as an empty list, so the positions of the others do not shift.
  EXPECT_EQ((std::vector<std::vector<int>>{{1, 2}, {}}), lists.firstLists);
  EXPECT_EQ((std::vector<std::vector<int>>{{2, 3}}), lists.secondLists);
  EXPECT_EQ((std::vector<std::vector<double>>{{0.5, 1.5}}), lists.wideLists);
  EXPECT_TRUE(lists.firstIntegers.empty());

  record.type = BX_REPORT_record_s::Arrays;
  EXPECT_EQ((std::vector<int>{1, 2, 3}), ReportRecord(record).firstIntegers);
  record.type = 0;
  // With a type it does not know, the copy does not take over the value 7 but reports -1.
  EXPECT_EQ(-1, ReportRecord(record).value);
}

// Whether a difference is small depends on its kind: for a curve the size counts, and a larger
// tolerance lets 2e-6 pass; another kind passes even at size 100, and a structural one fails
// whatever the tolerance.
TEST(BodyDifferences, AreJudgedByKindAndSize) {
  const struct {
    const char* what;
    BX_COMPARE_difference_s difference;
    double tolerance;
    int expected;
  } cases[] = {
      {"small curve", {21951, 0, 1e-6}, 0, 1},
      {"large curve", {21951, 0, 2e-6}, 0, 0},
      {"large curve within the tolerance", {21951, 0, 2e-6}, 1e-5, 1},
      {"never real", {21959, 0, 100}, 0, 1},
      {"worse precision", {21956, 0, 1e-8, 0, 1e-3}, 0, 0},
      {"better precision", {21956, 0, 1e-3, 0, 1e-8}, 0, 1},
      {"structure", {21960}, 1, 0},
  };
  BXUtils bx;
  for (const auto& c : cases) {
    BX_COMPARE_difference_s difference = c.difference;
    BX_COMPARE_pair_s pair = {{4, 5}, 1, &difference};
    const BX_DEBUG_BODY_compare_r_s answer = {21921, 21932, 1, &pair};
    EXPECT_EQ(c.expected, bx.BodyDifferencesAreSmall(answer, 10, c.tolerance)) << c.what;
    // The one difference already reaches a limit of 1, which turns an accepting 1 into 2. A
    // refusal stays 0 whether or not the limit is reached.
    EXPECT_EQ(c.expected ? 2 : 0, bx.BodyDifferencesAreSmall(answer, 1, c.tolerance)) << c.what << ", at the limit";
  }
}

TEST(CallJournal, NamesEachFileByTheHostsIndex) {
  QOR::StaticData::SetBrentaJournalPrefix("run_");
  QOR::StaticData::SetBrentaJournalIndex(41);
  QOR::StaticData::SetIsJournalling(true);
  EXPECT_EQ("run_BX_EDGE_delete_0041.xml", GetJournalFileName("BX_EDGE_delete"));
  EXPECT_EQ("run_second_0042.xml", GetJournalFileName("second"));
  BeginBrentaJournal("off", true);
  EndBrentaJournal();
  // Each name takes the current index and moves it on by one, 41 and then 42. The begin and end
  // calls above use up none, so 43 is left.
  EXPECT_EQ(43, QOR::StaticData::GetBrentaJournalIndex());
  // The switch is static and would stay on for later tests in the same process.
  QOR::StaticData::SetIsJournalling(false);
}
