#pragma once

#include <map>
#include <vector>

namespace VOVERAD019 {

class Interaction;

// Questions about the edges and vertices of profiles that the kernel does not answer, since their bodies only touch.
class ProfileModelUtils {
 public:
  ProfileModelUtils();
  ~ProfileModelUtils();

  void Initialise(Interaction* interaction) { interaction_ = interaction; }
  void Clear() { vertexEdges_.clear(); }

 private:
  Interaction* interaction_ = nullptr;
  std::map<int, std::vector<int>> vertexEdges_;  // as far as asked
};

}  // namespace VOVERAD019
