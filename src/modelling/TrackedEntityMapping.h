#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class Reference;

// One event of a model change: some entities became others.
struct TrackedEntityMapping {
  QOR::TrackingDataType kind{};  // 0: nothing to report
  std::vector<int> oldTags;
  std::vector<int> newTags;
  std::vector<Reference*> references;  // those concerned

  std::vector<int> GetAllTags() const;  // old and new in ascending order, without zeros
  // The event becomes what it comes to together with a later one of the same entities. False for an unknown kind.
  bool Compose(const TrackedEntityMapping& later);

 private:
  void Become(const TrackedEntityMapping& other);
  void ComposeDelete(const TrackedEntityMapping& later);
  void ComposeCopy(const TrackedEntityMapping& later);
  void ComposeMerge(const TrackedEntityMapping& later);
  void ComposeSplit(const TrackedEntityMapping& later);
};

// Leaves out new entities that are dead again, and derives anew what is left to tell.
void PruneTrackedEntityMapping(TrackedEntityMapping& event);
// Sorts both lists and takes out of each the tags that they share; zeros stay.
void RemoveCommonIntArrayEntries(std::vector<int>& a, std::vector<int>& b);

}  // namespace VOVERAD019
