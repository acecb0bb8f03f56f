// Faces at a distance from each other, and faces on one surface.
#pragma once

#include <optional>
#include <vector>

#include "toolkit/relations.h"

namespace toolkit {

constexpr double kFit = 1e-6;  // lengths of measured geometry

enum OffsetSide { FirstSide = 1, SecondSide };

// By which offset the second face follows from the first, as the alignment counts it; none when it is no offset of it.
std::optional<double> OffsetBetween(int first, int second, int alignment, double tolerance);

struct OffsetPair {
  std::vector<int> first, second;
  double offset = 0;
  int dominance = 0;
  bool Has(int face) const;
};
// The stored relation of a face.
std::optional<OffsetPair> OffsetPairOf(int face, int alignment);

// Measures one entity's place in a relation and sets the relation right, or takes the entity out of it. False when all
// was well.
bool RepairRelation(const Member& place);

}  // namespace toolkit
