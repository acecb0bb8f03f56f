/*
 * Accumulates the changes of a node over successive evaluations, keeping the latest one apart from
 * the sum of those before it.
 */
#include "solver/dimsys/Transitions.h"

namespace VOVERAD019 {

// The second matrix stands on the left, so with column vectors the first change acts first.
// Swapping the arguments gives another result in general.
KernelMatrix Compose(const KernelMatrix& first, const KernelMatrix& second) {
  KernelMatrix product{};
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column)
      for (int k = 0; k < 4; ++k) product[4 * row + column] += second[4 * row + k] * first[4 * k + column];
  return product;
}

namespace {

Transition Add(const Transition& first, const Transition& second) {
  Transition sum;
  sum.kind = first.kind | second.kind;
  sum.matrix = Compose(first.matrix, second.matrix);
  sum.radiusChange = first.radiusChange + second.radiusChange;
  sum.minorRadiusChange = first.minorRadiusChange + second.minorRadiusChange;
  return sum;
}

}  // namespace

// The old delta must join the total before it is overwritten. Radius changes of 2 and then 3 leave
// a total of 2 and a delta of 3, together 5. Nothing is allocated until a first real change.
void Transitions::RecordDeltaTransition(const Transition& change) {
  if (!changes_) {
    if (!change.kind) return;
    changes_ = std::make_unique<Changes>();
  }
  changes_->total = GetTotalTransitions();
  changes_->delta = change.kind ? change : Transition();
  if (!(change.kind & Transition::Moved)) changes_->delta.matrix = kUnmoved;
}

Transition Transitions::GetTotalTransitions() const {
  if (!changes_) return {};
  return changes_->delta.kind ? Add(changes_->total, changes_->delta) : changes_->total;
}

}  // namespace VOVERAD019
