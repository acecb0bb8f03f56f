#pragma once

#include <vector>

namespace VOVERAD019 {

class ChamferDataUnit;

// Chains of chamfers, in which each chamfer stands once.
class ChamferChainArray {
 public:
  ChamferChainArray();

  int AddChain(const std::vector<ChamferDataUnit>& chain);
};

}  // namespace VOVERAD019
