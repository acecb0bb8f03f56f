#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// Planar wire bodies that are edited as one drawing.
class Profile : public SerializableObject {
 public:
  ~Profile() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
