#pragma once

namespace VOVERAD019 {

class Instance;

// An entity as it is seen in a placed part: the unit that everything works on. Without an instance the body stands for
// itself.
struct RefDefPair {
  int entity = 0;
  Instance* instance = nullptr;

  bool operator==(const RefDefPair&) const = default;
};

// By entity, then by the instance's tag, none first.
struct RefDefPairLessThan {
  bool operator()(const RefDefPair& a, const RefDefPair& b) const;
};

}  // namespace VOVERAD019
