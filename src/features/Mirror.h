#pragma once

#include "features/StructureObject.h"

namespace VOVERAD019 {

// Objects that mirror each other in a plane.
class Mirror : public StructureObject {
 public:
  ~Mirror() override = default;

  bool IsPersistent() const;  // not made by a find

 protected:
  using StructureObject::StructureObject;
};

}  // namespace VOVERAD019
