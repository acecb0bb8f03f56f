#pragma once

#include "interaction/base/RelationBindableObject.h"

namespace VOVERAD019 {

// A geometric relation between references that an edit keeps.
class Relation : public RelationBindableObject {
 public:
  ~Relation() override = default;

 protected:
  using RelationBindableObject::RelationBindableObject;
};

}  // namespace VOVERAD019
