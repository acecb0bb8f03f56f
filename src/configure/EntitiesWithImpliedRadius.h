#pragma once

#include <map>

namespace VOVERAD019 {

class ConfigureManagerBase;

// Whose radius is decided already, by a relation, a feature or the edit itself, or by those of an entity that is bound
// to it: a configure must not lock it a second time.
class EntitiesWithImpliedRadius {
 public:
  explicit EntitiesWithImpliedRadius(ConfigureManagerBase& owner) : owner_(owner) {}

  struct Answer {
    bool isConstrained = false;
    bool isHeld = false;  // at its present value
    bool isMinorConstrained = false;
  };
  Answer IsRadiusConstrained(int entity);

 private:
  ConfigureManagerBase& owner_;
  std::map<int, Answer> answers_;
};

}  // namespace VOVERAD019
