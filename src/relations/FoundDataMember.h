#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// One member of found data whose membership can be relaxed by itself.
class FoundDataMember : public SerializableObject {
 public:
  ~FoundDataMember() override = default;

  void ClearQORObject();  // what it stands for is being destroyed

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
