#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A closed or open chain of profile edges.
class Loop : public SerializableObject {
 public:
  ~Loop() override = default;

  static Loop* Create(Interaction* interaction, const std::vector<Reference*>& edges, QOR::ResultType* result);

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
