#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A structure of the design: a pattern or a mirror.
class StructureObject : public SerializableObject {
 public:
  ~StructureObject() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
