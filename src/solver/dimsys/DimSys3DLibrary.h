#pragma once

#include "constraints/qs3x.h"
#include "solver/dimsys/DimSys3D.h"
#include "solver/dimsys/DimSys3DUtils.h"

// For the sources of DimSys3D alone.

namespace VOVERAD019 {

using namespace QS3X160000;

struct DimSys3D::Library {
  Library(DimSys3D& dimSys, int behaviourVersion);

  QS3X_VRM_dimension_system_manager vrm;
  QS3X_JXM_system_manager jxm;  // ends first
  QS3X_file journal;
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
  std::vector<Bond*> bonds;                 // reported by the library
  std::vector<JXMFoundRelationship> found;  // likewise

 private:
  static JXMCallGuard* current_;

  JXMCallGuard* const outer_;
  const bool countedArgumentErrors_;
  const bool countedOtherErrors_;
};

// Asks a query of many twice: for the count, and for the entries.
template <class Entry, class Query>
std::vector<Entry> ReadAll(const Query& query) {
  std::vector<Entry> entries(query(0, nullptr));
  if (!entries.empty()) query(static_cast<int>(entries.size()), entries.data());
  return entries;
}

}  // namespace VOVERAD019
