#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A cut through instances, with the geometry made there.
class Section : public SerializableObject {
 public:
  ~Section() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
