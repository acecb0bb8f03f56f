// The report of the last change, the debug report, and the toolkit's version.
#include "toolkit/report.h"

#include <fstream>
#include <memory>
#include <utility>

#include "kernel/model/Session.h"
#include "kernel/report.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

// Set exactly while a debug report runs; IsReporting tests this pointer.
std::unique_ptr<std::ofstream> report;

struct {
  // Just the address of the text is held, so a reason must outlive the refusal, as a string
  // literal does.
  const char* reason = "";
  std::vector<int> entities;
} refusal;

// The text goes between tags, not into an attribute, so quotes can stay as they are.
std::string Escaped(const std::string& text) {
  std::string escaped;
  for (const char c : text) escaped += c == '<' ? "&lt;" : c == '&' ? "&amp;" : std::string(1, c);
  return escaped;
}

// Of this session.
int ChangeReport() {
  // The report is made at first use, and again when the session no longer holds the remembered
  // one. The local name hides the file stream above.
  static int report = 0;
  if (!kernel::TheSession().reports.contains(report)) report = kernel::MakeReport("KYM");
  return report;
}

// The record points into the two parameters, which live until this function returns. The count of
// wide lists is 0 or 1: a clash gives no ranges and so 0, an extension gives eight numbers in one
// list.
void AddLists(int value, std::vector<int> entities, std::vector<double> ranges) {
  BX_ENTITY_array_s list{entities.data(), static_cast<int>(entities.size())};
  BX_DOUBLE_array_s numbers{ranges.data(), static_cast<int>(ranges.size())};
  BX_REPORT_record_s record;
  record.type = BX_REPORT_record_s::Lists;
  record.value = value;
  record.listCounts[0] = 1;
  record.lists[0] = &list;
  record.wideListCount = !ranges.empty();
  record.wideLists = &numbers;
  kernel::AddToReport(ChangeReport(), record);
}

}  // namespace

void ReportExtension(int face, const kernel::UvBox& before, const kernel::UvBox& needed) {
  const int surface = kernel::TheModel().Get<kernel::Face>(face).surface;
  AddLists(KYM::Report::ExtendedSurfaces, {surface, face},
           {before.u.low, before.u.high, before.v.low, before.v.high, needed.u.low, needed.u.high, needed.v.low,
            needed.v.high});
}

// Also becomes the reason of refusal, in place of an earlier one.
void ReportClash(int clashType, const std::vector<int>& entities) {
  AddLists(clashType, entities, {});
  ReportRefusal("faces run into each other", entities);
}

void ReportRefusal(const char* reason, std::vector<int> entities) { refusal = {reason, std::move(entities)}; }

void ForgetRefusal() { refusal = {}; }

// Codes without a case here reach the caller with the kernel's own number.
int CodeOf(int kernelCode) {
  switch (kernelCode) {
    case BX::Error::WrongEntity:
      return KYM::Error::WrongEntity;
    case BX::Error::BadArgument:
    case BX::Error::CannotDo:
      return KYM::Error::CannotRebuild;
    default:
      return kernelCode;
  }
}

bool IsReporting() { return report != nullptr; }

// Call it only while IsReporting, as the stream is used untested. Flushing after each call keeps
// the entry in the file even if the program ends abruptly later.
void ReportCall(const char* function, const std::string& arguments, int code) {
  *report << "  <" << function << " code=\"" << code << "\">" << Escaped(arguments) << "</" << function << ">\n"
          << std::flush;
}

}  // namespace toolkit

using namespace toolkit;

int KYM_DEBUG_report_start(const char* fileName, const KYM_DEBUG_report_start_o_s*) {
  return AskCall("KYM_DEBUG_report_start", [&] {
    Require(fileName && !report, KYM::Error::WrongEntity);
    auto file = std::make_unique<std::ofstream>(fileName);
    Require(file->is_open(), KYM::Error::WrongEntity);
    *file << "<KYM_report>\n";
    // Taken over only once the file is open and begun, so a failed start leaves no report running.
    report = std::move(file);
  });
}

int KYM_DEBUG_report_stop(const KYM_DEBUG_report_stop_o_s*) {
  return AskCall("KYM_DEBUG_report_stop", [&] {
    Require(report != nullptr, KYM::Error::WrongEntity);
    *report << "</KYM_report>\n";
    report.reset();
  });
}

int KYM_SESSION_ask_version(int* major, int* minor, int* build) {
  return AskCall("KYM_SESSION_ask_version", [&] {
    kernel::Put(major, 1);
    kernel::Put(minor, 0);
    kernel::Put(build, 0);
  });
}

int KYM_REPORT_identify(int* report) {
  return AskCall("KYM_REPORT_identify", [&] { kernel::Put(report, ChangeReport()); });
}

int KYM_SESSION_ask_refusal(KYM_refusal_r_s* answer) {
  return AskCall("KYM_SESSION_ask_refusal", [&] {
    // What the refused change had made is gone.
    std::erase_if(refusal.entities, [](int entity) { return !kernel::TheModel().IsLive(entity); });
    // The entities are handed out by an address inside the stored refusal; they hold until it is
    // replaced, forgotten or asked for again.
    kernel::Put(answer, {refusal.reason, static_cast<int>(refusal.entities.size()), refusal.entities.data()});
  });
}
