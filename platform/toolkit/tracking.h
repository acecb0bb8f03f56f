// What a change did to faces, edges and vertices, as callers are told.
#pragma once

#include <span>
#include <vector>

#include "kernel/net.h"
#include "toolkit/kym_records.h"

namespace toolkit {

// Gathers the events of all commits of one call.
class Tracker {
 public:
  void Add(std::span<const kernel::Event> events);
  void Add(const KYM_ENTITY_track_r_s& tracking);  // of another call
  const std::vector<kernel::Event>& Events() const { return events_; }
  // Fills the caller's record; null: not wanted.
  void Give(KYM_ENTITY_track_r_s* tracking) const;

 private:
  std::vector<kernel::Event> events_;
};

}  // namespace toolkit
