#pragma once

#include <string>
#include <vector>

#include "features/clones/CloneMaps.h"
#include "geometry/EntityClass.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

class BodyInstanceManager;
class FaceEdgeGraphChain;
struct CloneSampleProperties;
class TopologyAnalyser;

// Whether a part of the model that has the topology of the sample is a rigid copy of it too. Made once for each pair of
// maps, then asked for each transform that may take the candidate onto the sample.
class CloneSampleComparisons {
 public:
  // The border of the sample counts when the match is exact; with too few faces, also where a face that reaches it is
  // matched with whole loops.
  static CloneSampleComparisons CreateFromMaps(const FaceMap& faces, const EdgeMap& edges,
                                               const BodyInstanceManager& bodies,
                                               const CloneSampleProperties& properties, bool hasTooFewFaces,
                                               const TopologyAnalyser& topology, const FaceEdgeGraphChain& graphs);

  bool PerformExactMatchTestComparisonsForXform(const Xform& transform) const;

  // For test harnesses: edges whose curves count, and the first two entities that differ.
  std::vector<PlacedEntity> GetExactMatchEdges() const;
  std::string DescribeMismatch(const Xform& transform) const;

 private:
  enum class Kind { Face, Edge, Place };  // an edge with its curve, or only where it is
  struct Comparison {
    PlacedEntity sample;
    PlacedEntity candidate;
    Kind kind;
  };
  using Entities = std::vector<PlacedEntity>;

  CloneSampleComparisons(const BodyInstanceManager& bodies, const TopologyAnalyser& topology,
                         const CloneSampleProperties& properties)
      : bodies_(bodies), topology_(topology), properties_(properties) {}
  void AddFaces(const FaceMap& faces);
  void AddEdges(const EdgeMap& edges, const Entities& compared);
  bool Matches(const Comparison& comparison, const Xform& transform) const;
  bool EndsMatch(const Comparison& comparison, const Xform& between) const;

  const BodyInstanceManager& bodies_;
  const TopologyAnalyser& topology_;
  const CloneSampleProperties& properties_;
  std::vector<Comparison> comparisons_;  // those that are cheap come first
  bool hasSameClasses_ = true;           // otherwise no transform fits
};

}  // namespace VOVERAD019
