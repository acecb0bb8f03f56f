/*
 * Couples the system with the behaviour version it was made for, and opens journal requests that
 * end with their scope.
 */
#pragma once

#include "constraints/system.h"

namespace QS3X160000 {

struct QS3X_VRM_dimension_system_manager::Impl : System {
  Impl(void* application, int behaviourVersion) : System(application), version(behaviourVersion) {}

  template <class... Args>
  Request Note(const char* name, const Args&... args) {
    return Request(journal, name, args...);
  }

  int version;
};

}  // namespace QS3X160000
