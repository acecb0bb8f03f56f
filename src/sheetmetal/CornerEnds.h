#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {

// The thickness faces on the two sides of a corner, on one level.
using CornerFaces = std::array<std::vector<int>, 2>;

struct CornerThicknessFacePlanes {
  std::array<Vec, 2> lines;  // where the layers beside the corner meet the plane between the sides
  std::array<OutwardPlane, 2> planes;
};

// Faces stand upright on their layers. A gap runs along the layer, from where that meets the plane between the sides,
// or across, from the plane itself.
enum class CornerGap { AlongLayer, FromPlane };
// None when a layer lies in the plane between the sides.
std::optional<CornerThicknessFacePlanes> ComputeCornerThicknessFacePlanes(const CornerFaces& faces,
                                                                          const std::array<OutwardPlane, 2>& layers,
                                                                          const OutwardPlane& between, double gap,
                                                                          CornerGap measure);
// Ends that stood aside of where they belonged keep their distance.
void KeepEndsAside(const CornerFaces& faces, const std::array<OutwardPlane, 2>& belonged,
                   std::array<OutwardPlane, 2>& planes);
// Records what brings the faces there; those that are there have been seen too. With `isOnce`, false when a face
// already goes somewhere else.
bool ApplyCornerThicknessFacePlanes(const CornerFaces& faces, const std::array<OutwardPlane, 2>& planes,
                                    const QORBody& body, bool isOnce, std::set<int>& seen,
                                    EntityChangesForUpdate& changes);

}  // namespace VOVERAD019
