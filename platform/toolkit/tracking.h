// What a change did to faces, edges and vertices, as callers are told.
#pragma once

#include <map>
#include <span>
#include <vector>

#include "kernel/model/TagNumbers.h"
#include "kernel/net.h"
#include "toolkit/kym_records.h"

namespace toolkit {

// Tells what several commits of one call did as if one had done it: each entity that came, went or changed stands in
// one record.
class Tracker {
 public:
  void Add(std::vector<kernel::Event> events);
  // Faces, edges, vertices, each by their first entity.
  std::vector<kernel::Event> Events() const;
  // Fills the caller's record; null: not wanted.
  void Give(KYM_ENTITY_track_r_s* tracking) const;

 private:
  void Tell(kernel::Event event);
  kernel::Event Take(int place);
  struct Told {
    kernel::EventKind kind;
    int entityClass;
    std::span<const int> before, after;  // the first with the source of a copy
  };
  std::vector<Told> InOrder() const;

  // Most entities only change: those need no lists.
  struct Note {
    int entityClass = 0;
    int changed = 0;
    int event = -1;  // else
  };
  std::vector<Note> notes_;
  std::vector<kernel::Event> events_;  // copies without their sources; what a later one took up is empty
  kernel::TagNumbers told_;            // in which note an entity stands
  std::map<int, int> sources_;         // by copy
};

}  // namespace toolkit
