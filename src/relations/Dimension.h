#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class FoundData;

// A horizontal or vertical distance between two ends.
class Dimension : public SerializableObject {
 public:
  ~Dimension() override = default;

  FoundData* GetFoundData() const;  // when a configure found it

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
