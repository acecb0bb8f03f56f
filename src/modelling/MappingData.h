#pragma once

#include "interaction/base/Object.h"

namespace VOVERAD019 {

// Pairs of keys and tags that the host keeps for a feature.
class MappingData : public Object {
 public:
  ~MappingData() override = default;

 protected:
  using Object::Object;
};

}  // namespace VOVERAD019
