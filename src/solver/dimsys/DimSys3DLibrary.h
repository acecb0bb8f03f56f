#pragma once

#include <exception>

#include "constraints/qs3x.h"
#include "solver/dimsys/DimSys3D.h"
#include "solver/dimsys/DimSys3DUtils.h"

// For the sources of DimSys3D alone.

namespace VOVERAD019 {

using namespace QS3X160000;

// A request to one of the managers. What our own code throws under a callback must not pass through the library: it is
// kept, abort checks answer stop from then on, and the request throws it again when the library has returned.
class LibraryRequest {
 public:
  LibraryRequest(QS3X_VRM_dimension_system_manager& vrm, int& depth) : vrm_(vrm), depth_(depth) { ++depth_; }
  ~LibraryRequest() noexcept(false);
  LibraryRequest(const LibraryRequest&) = delete;
  LibraryRequest& operator=(const LibraryRequest&) = delete;

  static void KeepException();  // the first one counts
  static bool HasException() { return exception_ != nullptr; }

 private:
  static std::exception_ptr exception_;

  QS3X_VRM_dimension_system_manager& vrm_;
  int& depth_;  // callbacks make requests too
  const int uncaughtExceptions_ = std::uncaught_exceptions();
};

template <class Manager>
class RequestTo : LibraryRequest {
 public:
  RequestTo(Manager& manager, QS3X_VRM_dimension_system_manager& vrm, int& depth)
      : LibraryRequest(vrm, depth), manager_(manager) {}
  Manager* operator->() const { return &manager_; }

 private:
  Manager& manager_;
};

struct DimSys3D::Library {
  Library(DimSys3D& dimSys, int behaviourVersion);

  // The way to ask for anything that may call back.
  auto Vrm() { return RequestTo(vrm, vrm, depth); }
  auto Jxm() { return RequestTo(jxm, vrm, depth); }

  QS3X_VRM_dimension_system_manager vrm;
  QS3X_JXM_system_manager jxm;  // ends first
  QS3X_file journal;
  int depth = 0;  // of the requests that are running
};

// Tells the library whom to ask. [DimSys3DCallbacks.cpp]
void RegisterCallbacks(QS3X_VRM_dimension_system_manager& vrm, QS3X_JXM_system_manager& jxm);

// A request to the second manager, for the callbacks that it makes meanwhile. Errors that the kernel meets while it
// answers them do not count.
class JXMCallGuard {
 public:
  explicit JXMCallGuard(DimSys& dimSys);
  ~JXMCallGuard();
  JXMCallGuard(const JXMCallGuard&) = delete;
  JXMCallGuard& operator=(const JXMCallGuard&) = delete;

  static JXMCallGuard* GetCurrent() { return current_; }  // null outside

  DimSys& dimSys;
  std::vector<Bond*> bonds;       // reported by the library
  JXMFoundRelationships found;    // reported by the library
  bool areValuesMissing = false;  // of a geometry that could not be read: what was found then means nothing

 private:
  static JXMCallGuard* current_;

  JXMCallGuard* const outer_;
  const bool countedArgumentErrors_;
  const bool countedOtherErrors_;
};

// Puts something in order at the end of its scope, however that is left.
template <class Action>
struct AtEnd {
  Action action;
  ~AtEnd() { action(); }
};
template <class Action>
AtEnd(Action) -> AtEnd<Action>;

// Asks a query of many twice: for the count, and for the entries.
template <class Entry, class Query>
std::vector<Entry> ReadAll(const Query& query) {
  std::vector<Entry> entries(query(0, nullptr));
  if (!entries.empty()) query(static_cast<int>(entries.size()), entries.data());
  return entries;
}

}  // namespace VOVERAD019
