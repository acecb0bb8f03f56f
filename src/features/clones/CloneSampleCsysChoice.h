#pragma once

#include <set>
#include <vector>

#include "features/clones/CloneSampleFeatureCsysManager.h"
#include "features/clones/CloneSampleProperties.h"
#include "features/clones/TopologyAnalyser.h"

namespace VOVERAD019 {

// Chooses the entities on which the frame of a sample stands, and with them the root: the face and the edge from which
// the sample is compared with its surroundings.
class CloneSampleCsysChoice {
 public:
  CloneSampleCsysChoice(const BodyInstanceManager& bodies, const std::vector<PlacedEntity>& faces,
                        const TopologyAnalyser& topology, const CloneSampleProperties& properties,
                        CloneSampleFeatureCsysManager& manager)
      : bodies_(bodies), faces_(faces), topology_(topology), properties_(properties), manager_(manager) {}

  // False when nothing in the sample says where it is.
  bool CalculateAndSetCoordSystem();
  const CloneFeatureCandidate& GetRoot() const { return root_; }

 private:
  using Edges = std::vector<PlacedEntity>;

  const BodyInstanceManager& bodies_;
  const std::vector<PlacedEntity>& faces_;
  const TopologyAnalyser& topology_;
  const CloneSampleProperties& properties_;
  CloneSampleFeatureCsysManager& manager_;
  CloneFeatureCandidate root_;
};

}  // namespace VOVERAD019
