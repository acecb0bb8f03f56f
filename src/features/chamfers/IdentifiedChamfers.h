#pragma once

#include <vector>

#include "features/chamfers/ChamferDataUnit.h"
#include "host/Result.h"

namespace VOVERAD019 {

// What the identification of chamfers has found for one question. After a failure it is empty.
struct IdentifiedChamfers {
  std::vector<int> faces;  // each once, in the order found; edges of profiles, too
  ChamferDataUnit::Chains chains;
  QOR::ResultType result = QOR::ResultTypeSuccess;
};

}  // namespace VOVERAD019
