// The debug report, and the toolkit's version.
#include <fstream>
#include <memory>

#include "toolkit/frame.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

std::unique_ptr<std::ofstream> report;

std::string Escaped(const std::string& text) {
  std::string escaped;
  for (const char c : text) escaped += c == '<' ? "&lt;" : c == '&' ? "&amp;" : std::string(1, c);
  return escaped;
}

}  // namespace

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
