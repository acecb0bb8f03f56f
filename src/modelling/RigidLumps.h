#pragma once

#include <map>
#include <vector>

#include "modelling/CutAndPaster.h"

namespace VOVERAD019 {

// Lumps that the solver moves rigidly and that can be cut out cleanly.
struct RigidLumps {
  std::vector<CutAndPasteLump> lumps;
  // Faces of lumps beside dependent blends and chamfers that bound their lump: how many such, or kOnlyBlends for a face
  // that touches the rest of its body through them alone.
  static constexpr int kOnlyBlends = -1;
  std::map<int, int> blendNeighbourCounts;
};

// The candidates are the faces of a change that may leave their body.
RigidLumps FormRigidLumps(Interaction& interaction, const std::vector<int>& candidates,
                          const CutAndPaster::EntityGroups& groups);

// Whether faces that were pasted have the blends and chamfers beside them that they had before. The map has the new
// entities by the old ones.
bool HaveBlendsBeenRemade(Interaction& interaction, const std::map<int, int>& blendNeighbourCounts,
                          const std::map<int, int>& pastedEntities);

}  // namespace VOVERAD019
