/*
 * Checks which slots of the host's record the registration fills, that doing it twice changes
 * nothing, and how the name is handed out. A record filled with one marker address shows by what
 * is left of it which slots were never written.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "host/Operations.h"
#include "host/Result.h"
#include "host/slots/Debug.h"

namespace VOVERAD019 {
namespace {

using namespace QOR;

// A record whose entries all hold a marker of the host's own.
struct MarkedRecord : RegistrationRecord {
  int mark = 0;

  MarkedRecord() {
    // The first four words stay as the base has set them. Word 0 is checked to be null later.
    std::fill(words.begin() + 4, words.end(), &mark);
    a.fill(&mark), b.fill(&mark), c.fill(&mark);
  }
};

template <class Table>
std::vector<int> MarkedSlots(const MarkedRecord& record, const Table& table) {
  std::vector<int> slots;
  for (int i = 0; i < int(table.size()); ++i) {
    if (table[i] == &record.mark) slots.push_back(i);
  }
  return slots;
}

TEST(RegisterImplementation, LeavesTheSlotsItHasNoEntryFor) {
  // These seven and 327 to 386 without 344, which is 59 more, make 66 slots. They must be in
  // rising order, as MarkedSlots collects them that way.
  std::vector<int> untouched = {95, 100, 101, 103, 104, 193, 198};
  for (int slot = 327; slot <= 386; ++slot) {
    if (slot != 344) untouched.push_back(slot);
  }

  MarkedRecord record;
  RegisterImplementation(record.words.data());
  EXPECT_EQ(untouched, MarkedSlots(record, record.words));
  EXPECT_EQ((std::vector<int>{0, 1, 13, 14}), MarkedSlots(record, record.a));
  EXPECT_TRUE(MarkedSlots(record, record.b).empty());
  EXPECT_TRUE(MarkedSlots(record, record.c).empty());
  EXPECT_EQ(nullptr, record.words[0]);
}

TEST(RegisterImplementation, WritesTheSameAddressesAgain) {
  RegistrationRecord record;
  // A null record must be accepted without harm.
  RegisterImplementation(nullptr);
  RegisterImplementation(record.words.data());
  const auto words = record.words;
  const auto a = record.a;
  RegisterImplementation(record.words.data());
  EXPECT_EQ(words, record.words);
  EXPECT_EQ(a, record.a);
}

TEST(DebugGetInformationString, TellsTheLengthBeforeTheName) {
  RegistrationRecord record;
  RegisterImplementation(record.words.data());
  const auto ask = slot::DebugGetInformationString.Get(record.words.data());

  EXPECT_EQ(-1, ask(0, 2, nullptr));
  // Ten characters and the closing zero. Without a buffer only the length is told.
  ASSERT_EQ(11, ask(0, 1, nullptr));
  char name[11];
  EXPECT_EQ(11, ask(0, 1, name));
  EXPECT_STREQ("VOVERAD019", name);
}

}  // namespace
}  // namespace VOVERAD019
