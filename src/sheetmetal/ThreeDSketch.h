#pragma once

#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Part;

// Wire bodies that are edited as one drawing in space.
class ThreeDSketch : public SerializableObject {
 public:
  ~ThreeDSketch() override = default;

  static ThreeDSketch* Create(Interaction* interaction, const std::vector<QORBody>& bodies, QOR::ResultType* result);

  const std::vector<QORBody>& GetWireBodies() const { return wireBodies_; }
  Part* GetPart() const { return part_; }
  void SetOwningPart(Part* part);

 protected:
  using SerializableObject::SerializableObject;

 private:
  std::vector<QORBody> wireBodies_;
  Part* part_ = nullptr;
};

}  // namespace VOVERAD019
