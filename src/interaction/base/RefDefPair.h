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

// By entity, then by the instance's tag, none first. A bare entity finds all of its pairs.
struct RefDefPairLessThan {
  bool operator()(const RefDefPair& a, const RefDefPair& b) const {
    return a.entity != b.entity ? a.entity < b.entity : a.instance != b.instance && IsBefore(a.instance, b.instance);
  }
  bool operator()(const RefDefPair& a, int entity) const { return a.entity < entity; }
  bool operator()(int entity, const RefDefPair& b) const { return entity < b.entity; }

 private:
  static bool IsBefore(const Instance* a, const Instance* b);
};

}  // namespace VOVERAD019
