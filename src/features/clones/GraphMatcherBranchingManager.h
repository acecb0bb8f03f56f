#pragma once

#include <optional>
#include <vector>

#include "features/clones/CloneFeatureCandidate.h"
#include "features/clones/CloneMaps.h"
#include "features/clones/CloneSampleFeatureCsysManager.h"

namespace VOVERAD019 {

class CloneFeatureFindingEnvironment;

// Knows where a candidate lies, as far as its match has come, and so where its next region can start. Made for each
// candidate.
class GraphMatcherBranchingManager {
 public:
  GraphMatcherBranchingManager(const CloneSampleFeatureCsysManager& csysManager, const BodyInstanceManager& bodies,
                               const CloneFeatureFindingEnvironment& environment)
      : csysManager_(csysManager), bodies_(bodies), environment_(environment) {}

  void ConfigureBranchingManagerForCandidate(const PlacedEntity& rootFace, const PlacedEntity& zeroEdge);

  // What carries the candidate onto the sample. None when the two have different frames.
  std::vector<Xform> GetCandidateTransforms(const FaceMap& faces, const EdgeMap& edges);

  // Whether the frame of a candidate that stands on two circles is known: only then is its next region looked for.
  bool ReferenceEntitiesMapped(const FaceMap& faces, const EdgeMap& edges) const;
  // Where the sample's next region, which starts at the given face and edge, can start in the candidate.
  std::vector<CloneFeatureCandidate> GetNextRegionCandidates(const PlacedEntity& templateFace,
                                                             const PlacedEntity& templateEdge, const FaceMap& faces,
                                                             const EdgeMap& edges);

 private:
  bool UpdateCandidateCoordinateSystem(const FaceMap& faces, const EdgeMap& edges);

  const CloneSampleFeatureCsysManager& csysManager_;
  const BodyInstanceManager& bodies_;
  const CloneFeatureFindingEnvironment& environment_;
  CloneFeatureCandidate root_;
  std::optional<CloneCoordinateSystem> frame_;
};

}  // namespace VOVERAD019
