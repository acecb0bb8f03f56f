#include "host/Journal.h"

#include <iterator>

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
std::map<int, JournalReplay::AlternatesOfBodies> JournalReplay::atMarks_ = {{0, {}}};
int JournalReplay::newestMark_ = 0;

void JournalReplay::CreateMark(int mark) {
  if (mark == 0) return;
  if (AtMark(mark) != alternates_) atMarks_[mark] = alternates_;
  newestMark_ = mark;
}

void JournalReplay::RollToMark(int mark) {
  if (mark <= newestMark_) alternates_ = AtMark(mark);
}

const JournalReplay::AlternatesOfBodies& JournalReplay::AtMark(int mark) {
  return std::prev(atMarks_.upper_bound(mark))->second;
}

}  // namespace QOR
