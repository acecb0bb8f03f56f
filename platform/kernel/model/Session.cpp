/*
 * The session is made at first use; openModel points into it, so a restart clears that pointer
 * before the old session dies.
 */
#include "kernel/model/Session.h"

namespace kernel {

Model* openModel = nullptr;

namespace {

std::unique_ptr<Session>& Only() {
  static std::unique_ptr<Session> session = std::make_unique<Session>();
  return session;
}

}  // namespace

Session& TheSession() { return *Only(); }
Model& OpenModel() { return *(openModel = &TheSession().model); }

void RestartSession() {
  openModel = nullptr;
  Only() = std::make_unique<Session>();
}

}  // namespace kernel
