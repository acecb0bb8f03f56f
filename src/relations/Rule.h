#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// How references may move in an edit.
class Rule : public SerializableObject {
 public:
  ~Rule() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
