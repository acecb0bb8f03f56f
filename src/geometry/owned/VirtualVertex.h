#pragma once

#include "interaction/base/RelationBindableObject.h"

namespace VOVERAD019 {

// A point of the model that is no vertex: where edges or faces would meet.
class VirtualVertex : public RelationBindableObject {
 public:
  ~VirtualVertex() override = default;

 protected:
  using RelationBindableObject::RelationBindableObject;
};

}  // namespace VOVERAD019
