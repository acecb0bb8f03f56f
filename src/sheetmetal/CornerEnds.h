#pragma once

#include <array>
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {

class Interaction;
struct Xform;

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

// What ends a plate beside its corners. One that reaches over its neighbour there hangs on such a face where its bend
// ends.
std::vector<int> FindFacesBesideCorners(Interaction& interaction, int plate);
// The end of a bend, across its axis, stays where a plate that a corner ends aslant begins: how far it goes along the
// axis when the ends of plates change. It stays beside any other plate. `motionOf` tells how what stands upright on a
// plate goes along at the bend, by the direction in which it looks.
Vec FindStepAlongBend(Interaction& interaction, int end, const std::function<Xform(const Dir&)>& motionOf,
                      const EntityChangesForUpdate* changes = nullptr);

}  // namespace VOVERAD019
