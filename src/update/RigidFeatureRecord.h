#pragma once

#include <set>

#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

// How the faces of a rigid feature come back into the model: the host has made a tool body of them.
struct RigidFeatureRecord {
  std::set<int> entities[2];  // that the host wants taken in with it
  int mappingData = 0;        // names its faces on the tool body; 0 without
  QORBody toolBody;
};

}  // namespace VOVERAD019
