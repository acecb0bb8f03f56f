#pragma once

#include <vector>

namespace VOVERAD019 {

// Blends that are made again together.
class ReblendChain {
 public:
  ReblendChain(const std::vector<int>& blends, const std::vector<bool>& areSharp, double radius);
};

class ReblendChainArray {
 public:
  ReblendChainArray();

  void AddDependentChain(int face, const ReblendChain& chain);  // it rests on the face
};

}  // namespace VOVERAD019
