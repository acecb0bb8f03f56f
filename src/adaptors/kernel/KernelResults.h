#pragma once

#include <string>
#include <vector>

#include "adaptors/kernel/KernelRecords.h"
#include "kernel/bx.h"

namespace VOVERAD019 {

// The answer when bodies or faces cannot be cut.
constexpr int kSectionRefused = 547;

// Holds a result that the kernel or the toolkit fills, and releases it with the scope.
template <class Structure, class Answer = int>
class ReleaseStructureTemplate {
 public:
  using Release = Answer (*)(Structure*);

  explicit ReleaseStructureTemplate(Release release) : release_(release) {}
  ~ReleaseStructureTemplate() { release_(&held); }
  ReleaseStructureTemplate(const ReleaseStructureTemplate&) = delete;
  ReleaseStructureTemplate& operator=(const ReleaseStructureTemplate&) = delete;

  Structure held{};

 private:
  Release release_;
};

// What became of topology.
struct BXTopolTrackResults : ReleaseStructureTemplate<BX_TOPOL_track_r_s> {
  BXTopolTrackResults() : ReleaseStructureTemplate(BX_TOPOL_track_r_f) {}
  std::vector<TrackRecord> GetRecords() const;
};

// What became of entities of any kind.
struct BXEntityTrackInfo : ReleaseStructureTemplate<BX_ENTITY_track_r_s> {
  BXEntityTrackInfo() : ReleaseStructureTemplate(BX_ENTITY_track_r_f) {}
  std::vector<TrackRecord> GetRecords() const;
};

// How a change went where it was made.
struct BXTopolLocalResults : ReleaseStructureTemplate<BX_TOPOL_local_r_s> {
  BXTopolLocalResults() : ReleaseStructureTemplate(BX_TOPOL_local_r_f) {}
  void CopyTo(TopolLocalResult* result) const;
};

struct BXReport : ReleaseStructureTemplate<BX_REPORT_r_s> {
  BXReport() : ReleaseStructureTemplate(BX_REPORT_r_f) {}
};

// One entry of a report. Only the lists of its type are filled; an unknown type has the value -1.
struct ReportRecord {
  explicit ReportRecord(const BX_REPORT_record_s& record);

  int value = -1;
  std::vector<std::vector<int>> firstLists;
  std::vector<std::vector<int>> secondLists;
  std::vector<std::vector<double>> wideLists;
  std::vector<int> firstIntegers;
  std::vector<int> secondIntegers;
};

struct KernelReport {
  std::string name;
  std::vector<ReportRecord> records;
};

void CopyKernelReport(KernelReport& copy, const BXReport& report);

}  // namespace VOVERAD019
