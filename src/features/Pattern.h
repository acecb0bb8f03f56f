#pragma once

#include "features/StructureObject.h"

namespace VOVERAD019 {

// Faces that repeat.
class Pattern : public StructureObject {
 public:
  ~Pattern() override = default;

 protected:
  using StructureObject::StructureObject;
};

}  // namespace VOVERAD019
