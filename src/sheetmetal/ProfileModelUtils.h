#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class Interaction;
class QORBody;

// Questions about the edges and vertices of profiles that the kernel does not answer, since their bodies only touch.
class ProfileModelUtils {
 public:
  ProfileModelUtils();
  ~ProfileModelUtils();

  void Initialise(Interaction* interaction) { interaction_ = interaction; }
  void Clear() { vertexEdges_.clear(); }

  bool ProfileVertexIsAtYJunction(int vertex);  // where three edges or more meet

  // Merges vertices that lie on each other, but for those that may not be merged; all without a list.
  bool ProfileBodyMergeCoiVertices(QOR::Version version, const QORBody& body, const std::set<int>* vertices = nullptr);

 private:
  Interaction* interaction_ = nullptr;
  std::map<int, std::vector<int>> vertexEdges_;  // as far as asked
};

}  // namespace VOVERAD019
