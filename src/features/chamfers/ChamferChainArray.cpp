/*
 * Stores chains of chamfers together with a map from each chamfer's entity to the index of its
 * chain, so that a chamfer added again leads to its old chain and is not stored twice.
 */
#include "features/chamfers/ChamferChainArray.h"

namespace VOVERAD019 {

int ChamferChainArray::AddChain(const std::vector<ChamferDataUnit>& chain) {
  int index = -1;
  for (const ChamferDataUnit& chamfer : chain) {
    // The size before the push is the index that the new chain gets. For a known entity
    // try_emplace changes nothing.
    const auto [place, isNew] = chainOfChamfer_.try_emplace(chamfer.chamferEntity, static_cast<int>(chains_.size()));
    if (isNew) chains_.push_back({chamfer});
    index = place->second;
  }
  return index;
}

void ChamferChainArray::AddChains(const Chains& chains) {
  for (const std::vector<ChamferDataUnit>& chain : chains) AddChain(chain);
}

std::vector<int> ChamferChainArray::GetAllChamferEntities() const {
  std::vector<int> entities;
  for (const auto& [entity, chain] : chainOfChamfer_) entities.push_back(entity);
  return entities;
}

}  // namespace VOVERAD019
