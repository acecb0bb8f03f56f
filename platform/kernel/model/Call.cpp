/*
 * Holds the state shared by all calls: planted failures, the depth of nested changes and the
 * callbacks waiting for the outermost one. A scope that ends unkept takes both the model and the
 * waiting callbacks back to where it began.
 */
#include "kernel/model/Call.h"

#include <cassert>
#include <cstring>

namespace kernel {

CallWatch callWatch;
int unansweredCalls = 0;
int ChangeScope::depth_ = 0;

namespace {
std::vector<LabelEvent> labelEvents;
}

int CallWatch::Enter(const char* function) {
  for (Failure& failure : planted) {
    if (failure.function && std::strcmp(failure.function, function) != 0) continue;
    // A count of 3 lets two matching calls pass and fails the third; after that it is below 0 and
    // no longer strikes.
    if (--failure.callsLeft == 0) return failure.code;
  }
  return BX::Error::Ok;
}

void TellLater(const LabelEvent& event) {
  if (event.callback) labelEvents.push_back(event);
}

ChangeScope::ChangeScope() : savepoint_(TheModel().Savepoint()), events_(labelEvents.size()) { ++depth_; }

ChangeScope::~ChangeScope() {
  if (!isKept_) {
    TheModel().UndoTo(savepoint_);
    labelEvents.resize(events_);
  }
  --depth_;
}

void ChangeScope::Keep() {
  if (depth_ > 1) {
    isKept_ = true;
    TheModel().Savepoint();  // what the outer call writes next is saved anew, so that this call can be told apart
    return;
  }
  TheModel().Commit();
  isKept_ = true;
  const std::vector<LabelEvent> events = std::move(labelEvents);
  labelEvents.clear();
  for (const LabelEvent& event : events) event.callback(event.owner, event.attribute, event.definition, event.other);
  assert(TheModel().IsIdle() && "a callback may only read");
}

}  // namespace kernel
