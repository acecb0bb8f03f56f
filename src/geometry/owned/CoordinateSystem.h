#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A frame that a body, a feature or an entity carries.
class CoordinateSystem : public SerializableObject {
 public:
  ~CoordinateSystem() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
