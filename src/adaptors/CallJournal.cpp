/*
 * Names report files and switches the kernel's or the toolkit's debug report on and off around a
 * call. BeginBrentaJournal notes in recording whose report it started, and EndBrentaJournal stops
 * that one even if the host's settings have changed since. There is one such note, so recordings
 * must not nest.
 */
#include "adaptors/CallJournal.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/StringHelpers.h"
#include "host/StaticData.h"
#include "os/System.h"

namespace VOVERAD019 {

namespace {

enum class Recording { None, Kernel, Toolkit };

Recording recording = Recording::None;

}  // namespace

std::string GetJournalFileName(const char* name) {
  const int index = QOR::StaticData::GetBrentaJournalIndex();
  std::string file;
  // Prefix "run_", name "Blend" and index 7 give "run_Blend_0007.xml", and the next file gets 8.
  // Without journalling by the host the file goes to the temporary folder.
  FormatString(file, "%s%s_%04d.xml", GetJournalPrefix().c_str(), name, index);
  QOR::StaticData::SetBrentaJournalIndex(index + 1);
  return QOR::StaticData::IsJournalling() ? file : GetTempFilePath(file);
}

std::string GetJournalPrefix() { return QOR::StaticData::GetBrentaJournalPrefix(); }

void BeginBrentaJournal(const char* name, bool forceKernelReport) {
  if (!QOR::StaticData::GetBrentaJournalling()) return;
  const std::string file = GetJournalFileName(name);
  if (forceKernelReport || QOR::StaticData::GetBrentaJournalForceBXJournal()) {
    recording = Recording::Kernel;
    BXUtils().DebugReportStart(file, QOR::StaticData::GetBrentaJournalIncludeSession());
  } else {
    recording = Recording::Toolkit;
    KYMUtils::StartDebugReport(file.c_str());
  }
}

void EndBrentaJournal() {
  if (recording == Recording::Kernel) BXUtils().DebugReportStop();
  if (recording == Recording::Toolkit) KYMUtils::StopDebugReport();
  recording = Recording::None;
}

}  // namespace VOVERAD019
