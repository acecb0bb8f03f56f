// Tells the outside what became of entities.
#pragma once

#include <utility>
#include <vector>

#include "kernel/bx_records.h"
#include "kernel/model/Memory.h"

namespace kernel {

// An entity and what was made from it.
using TagPair = std::pair<int, int>;

class TrackWriter {
 public:
  // The inputs' classes are those they have now; a class can be given for entities that are gone already.
  void Add(int type, const std::vector<int>& inputs, const std::vector<int>& outputs, int inputClass = 0);

  // Both kinds of track records are alike. A null one is not wanted.
  template <class Track>
  void Give(Track* track) const {
    if (!track) return;
    const Pools pools = Copy();
    *track = {pools.count, pools.records, pools.inputs, pools.classes, pools.outputs};
  }

 private:
  struct Pools {
    int count;
    BX_TOPOL_track_record_r_s* records;
    int *inputs, *classes, *outputs;
  };
  Pools Copy() const;

  std::vector<BX_TOPOL_track_record_r_s> records_;  // their arrays are set when all are known
  std::vector<int> inputs_, classes_, outputs_;
};

template <class Track>
void Release(Track* track) {
  if (!track) return;
  for (void* piece : {static_cast<void*>(track->records), static_cast<void*>(track->inputPool),
                      static_cast<void*>(track->classPool), static_cast<void*>(track->outputPool)}) {
    Free(piece);
  }
  *track = {};
}

}  // namespace kernel
