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

}  // namespace VOVERAD019
