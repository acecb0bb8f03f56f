#include "kernel/model/Session.h"

namespace kernel {

namespace {

std::unique_ptr<Session>& Only() {
  static std::unique_ptr<Session> session = std::make_unique<Session>();
  return session;
}

}  // namespace

Session& TheSession() { return *Only(); }
Model& TheModel() { return Only()->model; }

void RestartSession() { Only() = std::make_unique<Session>(); }

}  // namespace kernel
