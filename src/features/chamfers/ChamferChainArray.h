#pragma once

#include <map>
#include <vector>

#include "features/chamfers/ChamferDataUnit.h"

namespace VOVERAD019 {

// Chains of chamfers, in which each chamfer stands once.
class ChamferChainArray {
 public:
  using Chains = ChamferDataUnit::Chains;

  // Each chamfer that is new makes a chain of its own. Answers the chain of the last one, -1 for none.
  int AddChain(const std::vector<ChamferDataUnit>& chain);
  void AddChains(const Chains& chains);
  void Clear() { *this = {}; }

  bool ContainsChamferEntity(int entity) const { return chainOfChamfer_.contains(entity); }
  const Chains& GetAllChamferData() const { return chains_; }
  int GetSize() const { return static_cast<int>(chains_.size()); }
  const std::vector<ChamferDataUnit>& operator[](int chain) const { return chains_[chain]; }
  std::vector<int> GetAllChamferEntities() const;

 private:
  Chains chains_;
  std::map<int, int> chainOfChamfer_;
};

}  // namespace VOVERAD019
