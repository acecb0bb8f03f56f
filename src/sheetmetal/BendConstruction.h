#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// How the bend at a connector is made.
class BendConstruction : public SerializableObject {
 public:
  ~BendConstruction() override = default;

  int GetConnector() const;
  bool IsStale() const;  // the toolkit no longer knows its plate

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
