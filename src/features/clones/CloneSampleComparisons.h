#pragma once

#include <set>
#include <vector>

#include "features/clones/CloneMaps.h"
#include "geometry/EntityClass.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

class BodyInstanceManager;
class FaceEdgeGraphChain;
class TopologyAnalyser;

// Whether a part of the model that has the topology of the sample is a rigid copy of it too. Made once for each pair of
// maps, then asked for each transform that may take the candidate onto the sample.
class CloneSampleComparisons {
 public:
  // With few faces, those whose borders are matched whole are compared with their edges.
  static CloneSampleComparisons CreateFromMaps(const FaceMap& faces, const EdgeMap& edges,
                                               const BodyInstanceManager& bodies, bool isExact, bool hasTooFewFaces,
                                               const TopologyAnalyser& topology, const FaceEdgeGraphChain& graphs);

  bool PerformExactMatchTestComparisonsForXform(const Xform& transform) const;

 private:
  struct Comparison {
    PlacedEntity sample;
    PlacedEntity candidate;
    bool isAnalytic = false;
  };

  explicit CloneSampleComparisons(const BodyInstanceManager& bodies) : bodies_(bodies) {}
  void Add(const PlacedEntity& sample, const PlacedEntity& candidate);
  bool Match(const Comparison& comparison, const Xform& transform) const;

  const BodyInstanceManager& bodies_;
  std::vector<Comparison> comparisons_;
  bool hasSameClasses_ = true;  // otherwise no transform fits
};

}  // namespace VOVERAD019
