#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A plane that holds the axes of its members.
class CoplaxisPlane : public SerializableObject {
 public:
  ~CoplaxisPlane() override = default;

  Reference* GetPlaneReference() const;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
