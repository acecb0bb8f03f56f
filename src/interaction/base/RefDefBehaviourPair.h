#pragma once

#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

// An entity in an instance, and whether it shapes the part or positions the instance.
struct RefDefBehaviourPair {
  RefDefPair pair;
  QOR::ReferenceBehaviour behaviour{};

  bool operator==(const RefDefBehaviourPair&) const = default;
};

}  // namespace VOVERAD019
