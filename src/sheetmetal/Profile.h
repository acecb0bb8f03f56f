#pragma once

#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Dir;
class Part;
struct Vec;

// Planar wire bodies that are edited as one drawing.
class Profile : public SerializableObject {
 public:
  ~Profile() override = default;

  // The directions are the plane's normal and its x axis.
  static Profile* Create(Interaction* interaction, const std::vector<QORBody>& bodies, const Vec& position,
                         const Dir& normal, const Dir& xDirection, QOR::ResultType* result);
  void GetPlaneDefinition(Vec& position, Dir& normal, Dir& xDirection) const;

  const std::vector<QORBody>& GetWireBodies() const { return wireBodies_; }
  const Dir& GetPlaneXDirection() const;
  Part* GetPart() const { return part_; }
  void SetOwningPart(Part* part);
  bool CombineWireBodies();  // into one

 protected:
  using SerializableObject::SerializableObject;

 private:
  std::vector<QORBody> wireBodies_;
  Part* part_ = nullptr;
};

}  // namespace VOVERAD019
