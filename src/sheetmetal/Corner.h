#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// Where flanges meet.
class Corner : public SerializableObject {
 public:
  ~Corner() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
