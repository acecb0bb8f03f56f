#pragma once

namespace VOVERAD019 {

class ConfigureManagerBase;
class FoundData;

// How the second configure algorithm has come from what is edited to all that it has found.
class BehaviourGraph {
 public:
  static BehaviourGraph* OfManager(ConfigureManagerBase& manager);  // null for one that has none

  void CompleteGraphDepthsWithBFS();
  int GetDepth(const FoundData& data) const;  // -1 when it is not reached
};

}  // namespace VOVERAD019
