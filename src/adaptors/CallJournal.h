#pragma once

#include <string>

namespace VOVERAD019 {

// Records single calls into the kernel and the toolkit, each in a report file of its own, when the host asks for it.
// The name that a file gets counts up the host's journal index, whether the file is written or not.

std::string GetJournalFileName(const char* name);
std::string GetJournalPrefix();

// Around exactly one call. The kernel writes the report when forced to, otherwise who the host's settings say.
void BeginBrentaJournal(const char* name, bool forceKernelReport);
void EndBrentaJournal();

// The same for the life of a scope.
class JournalledCall {
 public:
  explicit JournalledCall(const std::string& name, bool forceKernelReport = true) {
    BeginBrentaJournal(name.c_str(), forceKernelReport);
  }
  ~JournalledCall() { EndBrentaJournal(); }
  JournalledCall(const JournalledCall&) = delete;
  JournalledCall& operator=(const JournalledCall&) = delete;
};

}  // namespace VOVERAD019
