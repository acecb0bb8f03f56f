#pragma once

#include "interaction/base/Object.h"

namespace VOVERAD019 {

// A found relationship, for the host to judge in its callback.
class FoundRelationshipInformation : public Object {
 public:
  ~FoundRelationshipInformation() override = default;

  static FoundRelationshipInformation* Create(Interaction* interaction);

 protected:
  using Object::Object;
};

}  // namespace VOVERAD019
