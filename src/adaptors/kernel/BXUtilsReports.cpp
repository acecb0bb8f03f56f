/*
 * Copies what the kernel hands back in counted C arrays into vectors of our own, so that a caller
 * can keep track records and report records without pointing into the kernel's arrays. The track
 * results and the local results each hold a kernel struct, which GetRecords and CopyTo turn into
 * plain values. A report is fetched by ReportAsk into a BXReport, and CopyKernelReport then turns
 * it, record by record, into a KernelReport. The remaining calls start and stop the kernel's debug
 * report and clear a report.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelResults.h"

namespace VOVERAD019 {

namespace {

std::vector<int> ToVector(const BX_ENTITY_array_s& list) { return {list.array, list.array + list.count}; }

std::vector<std::vector<int>> ToVectors(const BX_ENTITY_array_s* lists, int count) {
  std::vector<std::vector<int>> vectors;
  for (int i = 0; i < count; ++i) vectors.push_back(ToVector(lists[i]));
  return vectors;
}

// Both kinds of track results hold the same records.
template <class Track>
std::vector<TrackRecord> ToRecords(const Track& track) {
  std::vector<TrackRecord> records;
  for (int i = 0; i < track.count; ++i) {
    const BX_TOPOL_track_record_r_s& r = track.records[i];
    TrackRecord copy{r.type, {r.inputs, r.inputs + r.inputCount}, {}, {r.outputs, r.outputs + r.outputCount}};
    // The kernel may leave the classes null; the copy's list is then empty, so check its size
    // before indexing it in step with the inputs.
    if (r.inputClasses) copy.inputClasses.assign(r.inputClasses, r.inputClasses + r.inputCount);
    records.push_back(std::move(copy));
  }
  return records;
}

}  // namespace

std::vector<TrackRecord> BXTopolTrackResults::GetRecords() const { return ToRecords(held); }

std::vector<TrackRecord> BXEntityTrackInfo::GetRecords() const { return ToRecords(held); }

void BXTopolLocalResults::CopyTo(TopolLocalResult* result) const {
  if (result) *result = {held.status, held.faultyTopol};
}

bool TopolLocalResult::IsAccepted() const {
  return status == BX::LocalStatus::Good || status == BX::LocalStatus::Remark;
}

ReportRecord::ReportRecord(const BX_REPORT_record_s& record) {
  // The type decides which fields are filled: Lists fills the nested and wide lists, Arrays the
  // two flat ones. A record of another type copies nothing, not even its value.
  if (record.type == BX_REPORT_record_s::Lists) {
    value = record.value;
    firstLists = ToVectors(record.lists[0], record.listCounts[0]);
    secondLists = ToVectors(record.lists[1], record.listCounts[1]);
    for (int i = 0; i < record.wideListCount; ++i) {
      const BX_DOUBLE_array_s& list = record.wideLists[i];
      wideLists.emplace_back(list.array, list.array + list.count);
    }
  }
  if (record.type == BX_REPORT_record_s::Arrays) {
    value = record.value;
    firstIntegers = ToVector(record.arrays[0]);
    secondIntegers = ToVector(record.arrays[1]);
  }
}

void CopyKernelReport(KernelReport& copy, const BXReport& report) {
  copy.name = report.held.name;
  // Old records go first, so a copy can be used again for another report.
  copy.records.clear();
  copy.records.reserve(report.held.count);
  for (int i = 0; i < report.held.count; ++i) copy.records.emplace_back(report.held.records[i]);
}

void BXUtils::DebugReportStart(const std::string& fileName, bool includeSession) {
  BX_DEBUG_report_start_o_s options;
  if (includeSession) options.content = BX_DEBUG_report_start_o_s::WithSettings;
  BX_DEBUG_report_start(fileName.c_str(), &options);
}

void BXUtils::DebugReportStop() { BX_DEBUG_report_stop(); }

bool BXUtils::ReportAsk(KernelTag report, BXReport& answer) {
  return BX_REPORT_ask(report, &answer.held) == BX::Error::Ok;
}

bool BXUtils::ReportClear(KernelTag report) { return BX_REPORT_clear(report) == BX::Error::Ok; }

}  // namespace VOVERAD019
