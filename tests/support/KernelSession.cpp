#include "kernel/model/Call.h"
#include "kernel/model/Session.h"
#include "support/Kernel.h"

using namespace kernel;

KernelSession::KernelSession(bool rollback) {
  RestartSession();
  TheSession().isRollbackOn = rollback;
  ++callWatch.watchers;
  callWatch.calls = 0;
}

KernelSession::~KernelSession() {
  --callWatch.watchers;
  RestartSession();
}

FailingCall::FailingCall(const char* function, int nth, int code) {
  ++callWatch.watchers;
  callWatch.planted.push_back({function, nth, code});
}
FailingCall::~FailingCall() {
  callWatch.planted.pop_back();
  --callWatch.watchers;
}

int CallsSoFar() { return callWatch.calls; }
int LiveArrays() { return LiveAllocations(); }
