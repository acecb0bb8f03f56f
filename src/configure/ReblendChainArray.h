#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

// Blends that are made again together.
class ReblendChain {
 public:
  ReblendChain(const std::vector<int>& blends, const std::vector<bool>& areSharp, double radius);
};

class ReblendChainArray {
 public:
  ReblendChainArray();

  // Blends that are not in a chain yet become one each, and keep their radius. Answers how many they were.
  int FindAndAddReblendChainData(QOR::Version version, const std::vector<int>& blends);
  void AddDependentChain(int face, const ReblendChain& chain);  // it rests on the face
};

}  // namespace VOVERAD019
