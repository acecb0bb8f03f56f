#pragma once

#include <compare>

#include "features/clones/CloneFeatureDataUnit.h"

namespace VOVERAD019 {

// Where a copy may start: a face, and one of its edges.
struct CloneFeatureCandidate {
  PlacedEntity face;
  PlacedEntity edge;

  auto operator<=>(const CloneFeatureCandidate&) const = default;
};

}  // namespace VOVERAD019
