#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// Wire bodies that are edited as one drawing in space.
class ThreeDSketch : public SerializableObject {
 public:
  ~ThreeDSketch() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
