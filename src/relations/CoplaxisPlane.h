#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Dir;
struct Vec;

// A plane that holds the axes of its members.
class CoplaxisPlane : public SerializableObject {
 public:
  ~CoplaxisPlane() override = default;

  static CoplaxisPlane* Create(Interaction* interaction, const std::vector<Reference*>& references, const Vec& position,
                               const Dir& direction, QOR::ResultType& result);

  Reference* GetPlaneReference() const;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
