/*
 * Carries holes between the host's data and the unit, field by field, in both directions. On the
 * way in, each signature component also gets its own length, and the ending ones are marked; both
 * are worked out here from the order of the components and the hole type. On the way out these two
 * are not passed on.
 */
#include "api/HostHoles.h"

#include "api/HostGeometry.h"
#include "host/Features.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {

std::optional<HoleFeatureDataUnit> HoleFeatureDataToUnit(const QOR::HoleFeatureData& data) {
  if (!IsAxis(data.xAxis) || !IsAxis(data.zAxis)) return std::nullopt;
  HoleFeatureDataUnit hole;
  hole.origin = FromHost(data.origin);
  hole.xAxis = DirFromHost(data.xAxis);
  hole.zAxis = DirFromHost(data.zAxis);
  hole.unders = FromHost(data.unders);
  hole.faces = FromHost(data.faces);
  hole.profile = data.profile;
  hole.originBlendRadius = data.originBlendRadius;
  hole.openEndBlendRadius = data.openEndBlendRadius;
  hole.openEndOrigin = FromHost(data.openEndOrigin);
  hole.openEndUnder = data.openEndUnder;
  hole.holeType = data.holeType;
  hole.updateType = data.updateType;
  hole.identifier = data.identifier;

  std::vector<HoleSignatureComponentUnit>& components = hole.signature.components;
  double before = 0;
  for (const QOR::HoleSignatureComponent& component : data.holeSignature.holeSignatureComponentArray) {
    // The last value is the step from the component before: depths 5, 12 and 20 give 5, 7 and 8.
    // It rests on the order in which the host lists them.
    components.push_back({component.type, component.depth, component.radius, component.angle, component.surface,
                          FromHost(component.faces), component.depth - before});
    before = component.depth;
  }
  if (!components.empty()) {
    // The first component is ending for every hole type, the last one just for a through hole;
    // with a single component both are the same.
    components.front().isEnding = true;
    if (hole.holeType == QOR::HoleFeatureTypeThrough) components.back().isEnding = true;
  }
  return hole;
}

bool HoleFeatureUnitToData(const HoleFeatureDataUnit& hole, QOR::HoleFeatureData& data) {
  // Emptied first, since the components are added one by one below and must not come behind old
  // ones.
  data = {};
  hole.PopulateFeatureData(data);
  // Set after PopulateFeatureData, so this single entry stands whatever that call has put there.
  data.unders = {hole.GetUnder()};
  data.profile = hole.profile;
  data.originBlendRadius = hole.originBlendRadius;
  data.openEndBlendRadius = hole.openEndBlendRadius;
  data.openEndOrigin = {hole.openEndOrigin.x, hole.openEndOrigin.y, hole.openEndOrigin.z};
  data.openEndUnder = hole.openEndUnder;
  data.holeType = hole.holeType;
  data.updateType = hole.updateType;
  data.identifier = hole.identifier;
  for (const HoleSignatureComponentUnit& component : hole.signature.components) {
    data.holeSignature.holeSignatureComponentArray.Add({component.type, component.depth, component.radius,
                                                        component.angle, component.surface, ToHost(component.faces)});
  }
  return hole.unders.size() == 1;
}

}  // namespace VOVERAD019
