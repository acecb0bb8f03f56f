#include "host/Journal.h"

#include "kernel/bx.h"

namespace QOR {

bool ReplayPartitionPairArray::GetPartitionToUse(int recorded, int& partition) const {
  if (pairs_.empty()) return BX_SESSION_ask_curr_partition(&partition) == 0;

  for (const auto& [from, to] : pairs_) {
    if (from != recorded) continue;
    partition = to;
    return true;
  }
  return false;
}

JournalReplay::AlternatesOfBodies JournalReplay::alternates_;
std::map<int, JournalReplay::AlternatesOfBodies> JournalReplay::marks_;

void JournalReplay::CreateMark(int mark) {
  if (mark != 0) marks_[mark] = alternates_;
}

void JournalReplay::RollToMark(int mark) {
  const auto found = marks_.find(mark);
  if (found != marks_.end()) alternates_ = found->second;
}

}  // namespace QOR
