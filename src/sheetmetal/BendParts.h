#pragma once

#include <array>
#include <optional>
#include <vector>

#include "host/Names.h"
#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {

template <class Value>
using Two = std::array<Value, 2>;

// The faces and edges of a bend, by where they stand. It runs from a low plate to a high one, inside and outside on a
// cylinder, and has two ends along its axis. An end may be divided into a part for each plate; else that is the same
// twice.
struct BendParts {
  Two<int> cylinders{};        // inner, outer
  Two<Two<int>> plateEdges{};  // by plate and cylinder: along the axis, where the plate goes on
  Two<Two<int>> ends{};        // faces, by end and plate
  Two<Two<int>> crossEdges{};  // by end and plate: from cylinder to cylinder, where the plate goes on
  Two<Two<Two<int>>> arcs{};   // by end, plate and cylinder
  Two<int> middles{};          // by end: where its parts meet; 0 when it is whole

  bool IsDivided() const { return middles[0] && middles[1]; }
};

// The planes are those through the axis in which the plates go on. The ends are told along the axis.
std::optional<BendParts> FindBendParts(const std::vector<int>& faces, const Two<OutwardPlane>& planes,
                                       const Dir& along);

// The joint of parallel plates that a round face leads over into each other; 0 for other faces.
int FindHemOfBend(QOR::Version version, int face);
// The plate on whose side of the bend there is more of the sheet; of equal ones the first.
int FindBaseOfHem(QOR::Version version, int hem);

}  // namespace VOVERAD019
