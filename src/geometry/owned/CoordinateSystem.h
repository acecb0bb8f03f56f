#pragma once

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A frame that a body, a feature or an entity carries.
class CoordinateSystem : public SerializableObject {
 public:
  ~CoordinateSystem() override = default;

  QORBody GetBody() const;
  bool SetAuxiliaryBody(int body);  // 0 for none
  void RemoveInstance(Instance* instance);

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
