#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class TaggedEntity;

// The root of all that can say whether it is in order.
class Entity {
 public:
  virtual ~Entity();

  // Appends what is wrong to both lists, one entry each; true when `invalid` is empty afterwards, also of
  // what earlier checks put there.
  virtual bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types);

 protected:
  Entity() = default;
  Entity(const Entity&) = delete;
  Entity& operator=(const Entity&) = delete;
};

}  // namespace VOVERAD019
