#pragma once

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
// As an update leaves it, going by the changes that it has recorded for the body.
OutwardPlane TransformPlanarFace(int face, const QORBody& body, const EntityChangesForUpdate& changes);

}  // namespace VOVERAD019
