#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class Model;
class Reference;

// One event of a model change: some entities became others.
struct TrackedEntityMapping {
  QOR::TrackingDataType kind{};  // 0: nothing to report
  std::vector<int> oldTags;
  std::vector<int> newTags;
  std::vector<Reference*> references;  // those concerned
  Model* owner = nullptr;              // the change that recorded it
};

// Leaves out new entities that are dead again, and derives anew what is left to tell.
void PruneTrackedEntityMapping(TrackedEntityMapping& event);
// Sorts both lists and takes out of each the tags that they share; zeros stay.
void RemoveCommonIntArrayEntries(std::vector<int>& a, std::vector<int>& b);

}  // namespace VOVERAD019
