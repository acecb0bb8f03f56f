#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// Says that its members share one geometric property.
class EquivalenceClass : public SerializableObject {
 public:
  ~EquivalenceClass() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
