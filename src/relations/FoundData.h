#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// One thing that a configure found and that the host may relax.
class FoundData : public SerializableObject {
 public:
  ~FoundData() override = default;

  void ClearQORObject();  // the object that it records is being destroyed, or has another record

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
