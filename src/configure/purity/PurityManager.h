#pragma once

namespace VOVERAD019 {

// Decides for a configure which entities can be left to the face change, since nothing holds them.
class PurityManager {
 public:
  bool QueryEntityImpurity(int entity);  // false also when it cannot be told
};

}  // namespace VOVERAD019
