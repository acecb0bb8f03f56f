#pragma once

#include <set>
#include <vector>

#include "features/clones/CloneSampleFeatureCsysManager.h"
#include "features/clones/CloneSampleProperties.h"
#include "features/clones/TopologyAnalyser.h"

namespace VOVERAD019 {

// Chooses the entities on which the frame of a sample stands, and with them the root: the face and the edge from which
// the sample is compared with the rest of the model. What gives no frame is passed over.
class CloneSampleCsysChoice {
 public:
  CloneSampleCsysChoice(const BodyInstanceManager& bodies, const std::vector<PlacedEntity>& faces,
                        const TopologyAnalyser& topology, const CloneSampleProperties& properties,
                        CloneSampleFeatureCsysManager& manager);

  // False when nothing in the sample says where it is.
  bool CalculateAndSetCoordSystem();
  const CloneFeatureCandidate& GetRoot() const { return root_; }

 private:
  using Edges = std::vector<PlacedEntity>;
  struct RoundEntity {
    PlacedEntity entity;
    Vec place;
    Dir axis;
    bool isOrientable = false;
  };

  bool ChooseSingleFace();
  bool ChooseCircularEdge();
  bool ChooseEdgeAndVertex(const std::set<PlacedEntity>& edges, bool avoidsBorder);
  bool ChooseEllipse(const std::set<PlacedEntity>& edges);
  bool ChooseTwoCircles(const std::set<PlacedEntity>& firsts);
  bool ChooseEntitiesOfSeveralRegions();
  bool SetRoot(const PlacedEntity& face, const PlacedEntity& edge);

  std::vector<RoundEntity> GetRoundEntities() const;
  Edges GetEdgesToMatchOf(const std::set<PlacedEntity>& region) const;
  Edges SortEdges(const std::set<PlacedEntity>& edges) const;
  PlacedEntity ChooseFace(const PlacedEntity& edge, int vertex = 0) const;
  PlacedEntity GetRootEdgeOf(const PlacedEntity& face) const;

  const BodyInstanceManager& bodies_;
  const std::vector<PlacedEntity>& faces_;
  const TopologyAnalyser& topology_;
  const CloneSampleProperties& properties_;
  CloneSampleFeatureCsysManager& manager_;
  const std::set<PlacedEntity> sampleFaces_;
  const std::set<PlacedEntity> borderEdges_;
  CloneFeatureCandidate root_;
};

}  // namespace VOVERAD019
