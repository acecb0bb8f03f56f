#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// Where flanges meet.
class Corner : public SerializableObject {
 public:
  ~Corner() override = default;

  bool IsSatisfied(QOR::ResultType& result);

  // Of the interaction that made the corner.
  static int GetInteractionTagFromAttribute(int attribute);

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
