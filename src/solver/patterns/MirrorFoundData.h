#pragma once

#include <array>
#include <utility>
#include <vector>

namespace VOVERAD019 {

class Mirror;
class Reference;

// What a mirror holds symmetric about its plane: an entity on either side.
struct MirrorPair {
  const Mirror* mirror = nullptr;
  std::pair<Reference*, Reference*> sides;
};

// Several entities on either side, rigid among themselves.
struct MirrorRigidPair {
  const Mirror* mirror = nullptr;
  std::array<std::vector<Reference*>, 2> sides;
};

// What a configure has found of mirrors.
struct MirrorFoundData {
  std::vector<MirrorPair> pairs;
  std::vector<MirrorRigidPair> rigidPairs;
  std::vector<std::vector<Reference*>> rigidGroups;
};

}  // namespace VOVERAD019
