#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A horizontal or vertical distance between two ends.
class Dimension : public SerializableObject {
 public:
  ~Dimension() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
