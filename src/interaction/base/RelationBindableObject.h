#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// An object that relations can be bound to.
class RelationBindableObject : public SerializableObject {
 public:
  ~RelationBindableObject() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
