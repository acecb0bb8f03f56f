#pragma once

#include <optional>

#include "geometry/Dir.h"

namespace VOVERAD019 {

class EntityChangesForUpdate;
class QORBody;

// The plane of a flat face, looking out of the material.
struct OutwardPlane {
  Vec position;
  Dir normal;
};

OutwardPlane ReadOutwardPlane(int face);
// The step that what touches two planes makes when these go their ways along their normals. None for parallel ones.
std::optional<Vec> FindStepWithPlanes(const Dir& first, double firstWay, const Dir& second, double secondWay);
// As an update leaves it, going by the changes that it has recorded for the body.
OutwardPlane TransformPlanarFace(int face, const QORBody& body, const EntityChangesForUpdate& changes);

}  // namespace VOVERAD019
