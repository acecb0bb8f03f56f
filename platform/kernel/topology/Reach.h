// Distances and places of topology in the model.
#pragma once

#include <span>

#include "kernel/topology/Distance.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Walk.h"

namespace kernel {

// Whether a way first meets a face of a body from behind. None when it runs along one there, or over an edge. It may
// start on a face of its own.
std::optional<bool> LeavesAhead(const Nearby& nearby, const Line& way, int own = 0);
// Whether a point lies in the material of a solid, not on its boundary.
bool IsInMaterial(const Model& model, int body, const Vec3& p);

// The least distance between two lists of bodies, faces, edges and vertices; the ends name listed ones. 0 where one
// lies in the other's material.
Gap LeastGap(const Model& model, std::span<const int> a, std::span<const int> b);
Gap LeastGap(const Model& model, std::span<const int> a, const Target& b);

}  // namespace kernel
