#pragma once

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A frame that a body, a feature or an entity carries.
class CoordinateSystem : public SerializableObject {
 public:
  ~CoordinateSystem() override = default;

  bool IsStale() const;  // nothing that defines it is left
  void Unset();          // forgets what defines it
  QORBody GetBody() const;
  bool SetAuxiliaryBody(int body);  // 0 for none
  void RemoveInstance(Instance* instance);

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
