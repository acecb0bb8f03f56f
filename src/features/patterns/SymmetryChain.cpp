/*
 * Points each relationship back at this chain, so the chain must stay at its address, and lists
 * their distinct planes in order of first use.
 */
#include "features/patterns/SymmetryChain.h"

#include <algorithm>

#include "relations/finder/FoundRelationship.h"

namespace VOVERAD019 {

SymmetryChain::SymmetryChain(const std::vector<FoundRelationship*>& relationships) : relationships_(relationships) {
  for (FoundRelationship* const relationship : relationships_) {
    relationship->SetSymmetryChain(this);
    const RefDefPair plane = relationship->GetAuxiliarRefDefPair(0);
    if (!std::ranges::count(planes_, plane)) planes_.push_back(plane);
  }
}

}  // namespace VOVERAD019
