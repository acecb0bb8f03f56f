// Whether a body that fits together is the one that was asked for. The same is asked of all, whichever way led there.
#pragma once

#include <optional>

#include "toolkit/change/building/Made.h"
#include "toolkit/change/building/Proposal.h"
#include "toolkit/change/building/Task.h"
#include "toolkit/change/judging/Clashes.h"

namespace toolkit {

struct Judgement {
  std::optional<Objection> objection;  // the first one; none when the body is right
  bool passesBevel = false;            // that is it
  kernel::NetResult written = {};      // what became of its entities, or its fault
  Net body = {};                       // as it was written; one that is only foreseen has no new tags
};

// Writes the body into the model, since some of it shows only there: who asks keeps it or takes it back.
Judgement Judge(const Task& task, const Shape& shape, const Proposal& proposal, const Made& made);

}  // namespace toolkit
