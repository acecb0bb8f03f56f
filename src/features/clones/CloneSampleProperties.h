#pragma once

#include <set>
#include <vector>

#include "features/clones/CloneFeatureDataUnit.h"
#include "geometry/Dir.h"
#include "host/Enums.h"

namespace VOVERAD019 {

class BodyInstanceManager;
class TopologyAnalyser;

// What kind of feature a sample is, and how strictly its border has to match.
struct CloneSampleProperties {
  CloneSampleProperties() = default;
  CloneSampleProperties(const BodyInstanceManager& bodies, const std::vector<PlacedEntity>& faces,
                        const TopologyAnalyser& topology, QOR::BoundaryMatchType matchType);

  bool IsExact() const { return matchType == QOR::BoundaryMatchTypeExact; }
  bool MaySlide() const { return isSwept && !IsExact(); }  // nothing says where along the sweep a copy is

  QOR::BoundaryMatchType matchType = QOR::BoundaryMatchTypeAuto;
  bool isSingleEntity = false;  // one face, whatever lies around it
  bool isAxial = false;         // all edges and faces are round about one line
  bool isSwept = false;
  Dir sweepDirection;
  std::set<PlacedEntity> edgesToMatch;  // those within the sample, and the border of an exact one
};

}  // namespace VOVERAD019
