#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// How a plate is made.
class PlateConstruction : public SerializableObject {
 public:
  ~PlateConstruction() override = default;

  bool IsStale() const;  // the toolkit no longer knows its plate
  void DestroyHealPlanesForStaleConnectors();

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
