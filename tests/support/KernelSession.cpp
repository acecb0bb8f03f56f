/*
 * Gives tests a newly started kernel session and access to what lies behind its interface. A
 * FailingCall plants one failure in the call watch for as long as it lives, and LinksAgree gathers
 * a body's entities from the model to check them.
 */
#include <algorithm>

#include "kernel/model/Call.h"
#include "kernel/model/CheckLinks.h"
#include "kernel/model/Session.h"
#include "support/Kernel.h"

using namespace kernel;

KernelSession::KernelSession(bool rollback) {
  RestartSession();
  TheSession().isRollbackOn = rollback;
  callWatch.calls = 0;
}

KernelSession::~KernelSession() { RestartSession(); }

FailingCall::FailingCall(const char* function, int nth, int code) {
  ++callWatch.watchers;
  callWatch.planted.push_back({function, nth, code});
}
FailingCall::~FailingCall() {
  // Removes the entry planted last, so several of these must end in the reverse order of their
  // making, as local variables do.
  callWatch.planted.pop_back();
  --callWatch.watchers;
}

bool LinksAgree(int body) {
  std::vector<int> content;
  for (int tag = 1; tag <= TheModel().HighestTag(); ++tag) {
    const Entity* const head = TheModel().Head(tag);
    if (head && head->body == body) content.push_back(tag);
  }
  // A solid has its outside before each face and its material behind it.
  const bool isSolid = TheModel().Get<Body>(body).type == BX::BodyType::Solid;
  const auto hasOneShell = [](int tag) {
    const Face* const face = TheModel().Find<Face>(tag);
    return face && face->shells[0] == face->shells[1];
  };
  return kernel::LinksAgree(body, content) && !(isSolid && std::ranges::any_of(content, hasOneShell));
}

int CallsSoFar() { return callWatch.calls; }
int LiveArrays() { return LiveAllocations(); }
