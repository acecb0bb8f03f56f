#pragma once

#include <optional>
#include <vector>

#include "features/clones/CloneFeatureCandidate.h"
#include "features/clones/CloneMaps.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

class BodyInstanceManager;
class CloneFeatureFindingEnvironment;
class CloneSampleFeatureCsysManager;

// Knows where a candidate lies, as far as its match has come, and so where the match can go on when its neighbours
// don't tell. A sample of several regions may stand on faces and edges of two of them: they should be its first two.
class GraphMatcherBranchingManager {
 public:
  GraphMatcherBranchingManager(const CloneSampleFeatureCsysManager& csysManager, const BodyInstanceManager& bodies,
                               const CloneFeatureFindingEnvironment& environment)
      : csysManager_(csysManager), bodies_(bodies), environment_(environment) {}

  void ConfigureBranchingManagerForCandidate(const PlacedEntity& rootFace, const PlacedEntity& zeroEdge);

  // What carries the candidate onto the sample. None when it stands in another way, or that is not known yet.
  const std::vector<Xform>& GetCandidateTransforms(const FaceMap& faces, const EdgeMap& edges);

  // Where the sample's next region, which starts at the given face and edge, can start in the candidate.
  std::vector<CloneFeatureCandidate> GetNextRegionCandidates(const CloneFeatureCandidate& start, const FaceMap& faces,
                                                             const EdgeMap& edges);
  // Whether the match has come so far that each edge has its place.
  bool IsPlaceKnown(const FaceMap& faces, const EdgeMap& edges);
  // Keeps the starts that lie where that of the sample does. An edge that may be cut needs not end there.
  void RemoveMisplacedStarts(const CloneFeatureCandidate& wanted, bool mayBeCut,
                             std::vector<CloneFeatureCandidate>& starts) const;
  // While no place is known: keeps the starts that are as far from the chosen edges as that of the sample. Each of
  // these is given with its own. Only centres say how far edges are apart.
  using EdgePair = std::pair<PlacedEntity, PlacedEntity>;
  void RemoveStartsAtOtherDistances(const PlacedEntity& wanted, const std::vector<EdgePair>& chosen,
                                    std::vector<CloneFeatureCandidate>& starts) const;

 private:
  bool DependsOnMatch() const;
  void RemoveStartsBesideLine(const PlacedEntity& wanted, std::vector<CloneFeatureCandidate>& starts) const;
  std::optional<Vec> GetCentre(const PlacedEntity& edge) const;
  bool LiesRight(const CloneFeatureCandidate& wanted, bool mayBeCut, const CloneFeatureCandidate& start,
                 const Xform& transform) const;
  std::vector<CloneFeatureCandidate> GetCandidatesByDistance(const CloneFeatureCandidate& start,
                                                             const EdgeMap& edges) const;

  const CloneSampleFeatureCsysManager& csysManager_;
  const BodyInstanceManager& bodies_;
  const CloneFeatureFindingEnvironment& environment_;
  CloneFeatureCandidate root_;
  std::vector<PlacedEntity> references_;  // on which the transforms stand
  std::vector<Xform> transforms_;
};

}  // namespace VOVERAD019
