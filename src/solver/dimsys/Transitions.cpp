#include "solver/dimsys/Transitions.h"

namespace VOVERAD019 {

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

void Transitions::RecordDeltaTransition(const Transition& change) {
  if (delta_.kind) {
    total_ = Add(total_, delta_);
    delta_ = {};
  }
  if (!change.kind) return;
  delta_ = change;
  if (!(change.kind & Transition::Moved)) delta_.matrix = kUnmoved;
}

Transition Transitions::GetTotalTransitions() const { return delta_.kind ? Add(total_, delta_) : total_; }

}  // namespace VOVERAD019
