#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A cut that runs over bends as if the sheet were flat.
class WrapCut : public SerializableObject {
 public:
  ~WrapCut() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
