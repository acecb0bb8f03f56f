#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A point that the interaction makes and owns.
class OwnedGeometry : public SerializableObject {
 public:
  ~OwnedGeometry() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
