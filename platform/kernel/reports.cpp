#include "kernel/report.h"

#include <cstring>
#include <fstream>
#include <iomanip>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Session.h"
#include "kernel/operations/Compare.h"

using namespace kernel;

namespace {

template <class T, class Array>
std::vector<T> Read(const Array& list) {
  return {list.array, list.array + list.count};
}

// An array of arrays for the outside.
template <class Array, class T>
Array* CopyLists(Arrays& arrays, const std::vector<std::vector<T>>& lists) {
  std::vector<Array> copies;
  for (const std::vector<T>& list : lists) copies.push_back({arrays.Copy(list), static_cast<int>(list.size())});
  return arrays.Copy(copies);
}

BX_REPORT_record_s CopyEntry(Arrays& arrays, const Report::Entry& entry) {
  BX_REPORT_record_s record;
  record.type = entry.type;
  record.value = entry.value;
  record.wideListCount = static_cast<int>(entry.wideLists.size());
  record.wideLists = CopyLists<BX_DOUBLE_array_s>(arrays, entry.wideLists);
  for (int i = 0; i < 2; ++i) {
    record.arrays[i] = {arrays.Copy(entry.arrays[i]), static_cast<int>(entry.arrays[i].size())};
    record.listCounts[i] = static_cast<int>(entry.lists[i].size());
    record.lists[i] = CopyLists<BX_ENTITY_array_s>(arrays, entry.lists[i]);
  }
  return record;
}

template <class Array>
void FreeLists(int count, Array* lists) {
  for (int i = 0; i < count; ++i) Free(lists[i].array);
  Free(lists);
}

Report& GetReport(int tag) {
  const auto found = TheSession().reports.find(tag);
  Require(found != TheSession().reports.end(), BX::Error::WrongEntity);
  return found->second;
}

// The open debug report: an element for each call of the kernel.
std::ofstream debugReport;

void WriteCall(const char* function, int code) {
  if (std::strncmp(function, "BX_", 3) == 0) {
    debugReport << "  <call name=\"" << function << "\" error=\"" << code << "\"/>\n";
  }
}

void WriteSettings(const Session& session) {
  debugReport << "  <session precision=\"" << session.precision << "\" anglePrecision=\"" << session.anglePrecision
              << "\" generalTopology=\"" << session.generalTopology << "\" checkArguments=\"" << session.checkArguments
              << "\" checkSelfIntersection=\"" << session.checkSelfIntersection << "\" sweptAndSpunSurfaces=\""
              << session.sweptAndSpunSurfaces << "\">\n";
  for (const auto& [token, value] : session.softwareOptions) {
    debugReport << "    <option token=\"" << token << "\" value=\"" << value << "\"/>\n";
  }
  debugReport << "  </session>\n";
}

}  // namespace

int kernel::MakeReport(const char* name) {
  const int tag = TheModel().NewTag();
  TheSession().reports[tag].name = name;
  return tag;
}

void kernel::AddToReport(int report, const BX_REPORT_record_s& record) {
  Report::Entry entry;
  entry.type = record.type;
  entry.value = record.value;
  for (int i = 0; i < record.wideListCount; ++i) entry.wideLists.push_back(Read<double>(record.wideLists[i]));
  for (int i = 0; i < 2; ++i) {
    entry.arrays[i] = Read<int>(record.arrays[i]);
    for (int j = 0; j < record.listCounts[i]; ++j) entry.lists[i].push_back(Read<int>(record.lists[i][j]));
  }
  GetReport(report).entries.push_back(std::move(entry));
}

int BX_DEBUG_BODY_compare(int a, int b, const BX_DEBUG_BODY_compare_o_s* options, BX_DEBUG_BODY_compare_r_s* result) {
  return Ask(__func__, [&] {
    const int maxPairs = Chosen(options).maxPairs;
    Require(maxPairs > 0);
    const std::vector<UnequalPair> unequal = CompareBodies(a, b, maxPairs);
    if (!result) return;
    Arrays arrays;
    std::vector<BX_COMPARE_pair_s> pairs;
    for (const UnequalPair& pair : unequal) {
      pairs.push_back({{pair.a, pair.b}, static_cast<int>(pair.differences.size()), arrays.Copy(pair.differences)});
    }
    const int verdict = pairs.empty() ? BX::CompareVerdict::Same : BX::CompareVerdict::Different;
    *result = {BX::CompareOutcome::Ran, verdict, static_cast<int>(pairs.size()), arrays.Copy(pairs)};
    arrays.Keep();
  });
}

int BX_DEBUG_BODY_compare_r_f(BX_DEBUG_BODY_compare_r_s* result) {
  if (!result) return BX::Error::Ok;
  for (int i = 0; i < result->pairCount; ++i) Free(result->pairs[i].differences);
  Free(result->pairs);
  *result = {};
  return BX::Error::Ok;
}

int BX_REPORT_ask(int report, BX_REPORT_r_s* result) {
  return Ask(__func__, [&] {
    const Report& asked = GetReport(report);
    if (!result) return;
    Arrays arrays;
    BX_REPORT_r_s answer;
    asked.name.copy(answer.name, sizeof answer.name - 1);
    std::vector<BX_REPORT_record_s> records;
    for (const Report::Entry& entry : asked.entries) records.push_back(CopyEntry(arrays, entry));
    answer.count = static_cast<int>(records.size());
    answer.records = arrays.Copy(records);
    arrays.Keep();
    *result = answer;
  });
}

int BX_REPORT_clear(int report) {
  return Ask(__func__, [&] { GetReport(report).entries.clear(); });
}

int BX_REPORT_r_f(BX_REPORT_r_s* result) {
  if (!result) return BX::Error::Ok;
  for (int i = 0; i < result->count; ++i) {
    const BX_REPORT_record_s& record = result->records[i];
    FreeLists(record.wideListCount, record.wideLists);
    for (int j = 0; j < 2; ++j) {
      Free(record.arrays[j].array);
      FreeLists(record.listCounts[j], record.lists[j]);
    }
  }
  Free(result->records);
  *result = {};
  return BX::Error::Ok;
}

int BX_DEBUG_report_start(const char* path, const BX_DEBUG_report_start_o_s* options) {
  return Ask(__func__, [&] {
    Require(path);
    Require(!debugReport.is_open(), BX::Error::CannotDo);
    debugReport.clear();
    debugReport.open(path, std::ios::trunc);
    Require(debugReport.is_open(), BX::Error::BadFile);
    debugReport << "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<report>\n" << std::setprecision(17);
    if (Chosen(options).content == BX_DEBUG_report_start_o_s::WithSettings) WriteSettings(TheSession());
    callWatch.tell = WriteCall;
    ++callWatch.watchers;
  });
}

int BX_DEBUG_report_stop() {
  return Ask(__func__, [&] {
    Require(debugReport.is_open(), BX::Error::CannotDo);
    callWatch.tell = nullptr;
    --callWatch.watchers;
    debugReport << "</report>\n";
    debugReport.close();
    Require(!debugReport.fail(), BX::Error::BadFile);
  });
}
