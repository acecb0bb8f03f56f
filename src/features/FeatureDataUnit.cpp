/*
 * Compares found features with one another and copies their faces, unders and position into the
 * host's record.
 */
#include "features/FeatureDataUnit.h"

#include "geometry/Tolerances.h"
#include "host/Features.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {

FeatureDataUnit::~FeatureDataUnit() = default;

// Directions and origins are compared by the geometry helpers, the lists of tags exactly. The
// pattern type is left out, so features that differ only in it are equal.
bool FeatureDataUnit::operator==(const FeatureDataUnit& other) const {
  return type == other.type && AreDirsEqual(zAxis, other.zAxis) && AreDirsEqual(xAxis, other.xAxis) &&
         ArePositionsCoincident(origin, other.origin) && unders == other.unders && faces == other.faces;
}

void FeatureDataUnit::PopulateFeatureData(QOR::FeatureData& data) const {
  data.SetFaces(ToHost(faces));
  data.SetUnders(ToHost(unders));
  data.SetOrigin({origin.x, origin.y, origin.z});
  data.SetXAxis({xAxis.x(), xAxis.y(), xAxis.z()});
  data.SetZAxis({zAxis.x(), zAxis.y(), zAxis.z()});
}

}  // namespace VOVERAD019
