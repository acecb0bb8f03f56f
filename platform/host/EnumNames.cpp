/*
 * Turns the values of an enumeration into names and back. The tables are built from the text that
 * QOR_ENUM keeps or, for versions, from ranges of minor numbers. Both lookups go through the rows
 * from the front, so the first row that matches wins.
 */
#include "host/EnumNames.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <ostream>
#include <string_view>

#include "host/Result.h"

namespace QOR {
namespace {

char Lower(char c) { return char(std::tolower(static_cast<unsigned char>(c))); }

bool EqualInAnyCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}

bool BeginsWithInAnyCase(std::string_view text, std::string_view begin) {
  return EqualInAnyCase(text.substr(0, begin.size()), begin);
}

// Reads "First, Second = 5, Third" as a compiler would. Second names repeat an earlier value.
std::vector<EnumTable::Row> ReadRows(std::string_view enumerators) {
  std::vector<EnumTable::Row> rows;
  int next = 0;
  while (!enumerators.empty()) {
    const std::string_view item = enumerators.substr(0, enumerators.find(','));
    // Goes past the comma and the one space that the preprocessor's # leaves between enumerators;
    // the last item has neither, hence the minimum.
    enumerators.remove_prefix(std::min(enumerators.size(), item.size() + 2));

    // Here atoi stops at the comma or at the end of the literal: "= 16" gives 16, and the name
    // after it 17.
    if (const size_t equals = item.find('='); equals != item.npos) next = std::atoi(item.data() + equals + 1);
    rows.push_back({next++, std::string(item.substr(0, item.find(' ')))});
  }
  return rows;
}

std::vector<EnumTable::Row> VersionRows() {
  const struct {
    int major, firstMinor, lastMinor;
  } ranges[] = {{1, 2, 2},  {2, 0, 4},  {3, 0, 2},  {4, 0, 4},   {5, 0, 5},  {6, 0, 9},
                {7, 0, 4},  {8, 0, 10}, {10, 0, 9}, {11, 0, 10}, {12, 0, 4}, {13, 0, 7},
                {14, 0, 7}, {15, 0, 3}, {16, 0, 6}, {17, 0, 3},  {18, 0, 3}, {19, 0, 2}};
  const auto twoDigits = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };

  std::vector<EnumTable::Row> rows;
  for (const auto& range : ranges) {
    for (int minor = range.firstMinor; minor <= range.lastMinor; ++minor) {
      rows.push_back({range.major * 100 + minor, "Version_" + twoDigits(range.major) + "_" + twoDigits(minor)});
    }
  }
  // By the formula these two would be 102 and 200. They are rows 0 and 1 only while the ranges
  // begin with 1.2 and 2.0.
  rows[0].value = kOldestVersion;
  rows[1].value = kSecondVersion;
  return rows;
}

}  // namespace

EnumTable::EnumTable(const char* type, const char* enumerators, int unknown)
    : EnumTable(type, ReadRows(enumerators), unknown) {
  // The first value is known only once the rows are read, of which there must be one.
  if (unknown_ == kFirstName) unknown_ = rows_.front().value;
}

EnumTable::EnumTable(const char* type, std::vector<Row> rows, int unknown)
    : type_(type), rows_(std::move(rows)), unknown_(unknown) {}

const char* EnumTable::NameOf(int value) const {
  for (const Row& row : rows_) {
    if (row.value == value) return row.name.c_str();
  }
  return "";
}

int EnumTable::ValueOf(const char* name) const {
  std::string whole = name ? name : "";
  // "Add" becomes "PasteTypeAdd"; names that do not begin with their type, as "StepFaceOff", must
  // be given whole.
  if (!BeginsWithInAnyCase(whole, type_) && BeginsWithInAnyCase(rows_.front().name, type_)) whole.insert(0, type_);

  for (const Row& row : rows_) {
    if (EqualInAnyCase(row.name, whole)) return row.value;
  }
  return unknown_;
}

template <>
const EnumTable& TableOf<Version>() {
  static const EnumTable table("Version", VersionRows(), kNewestVersion);
  return table;
}

std::ostream& operator<<(std::ostream& stream, ResultType result) {
  const char* const name = EnumToName(result);
  return *name ? stream << name : stream << "ResultType " << int(result);
}

}  // namespace QOR
