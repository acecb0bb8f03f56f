#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// One member of found data whose membership can be relaxed by itself.
class FoundDataMember : public SerializableObject {
 public:
  ~FoundDataMember() override = default;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
