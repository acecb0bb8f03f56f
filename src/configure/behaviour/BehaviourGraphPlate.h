#pragma once

#include <map>
#include <optional>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

enum class ThicknessFacesRigidity;

// A plate. Its layers and the thickness faces that are rigid to it lie equally deep, all others a step further.
class BehaviourGraphPlate : public BehaviourGraphConnectingObject {
 public:
  BehaviourGraphPlate(BehaviourGraph& graph, int plate, const Nodes& layerFaces, const Nodes& thicknessFaces,
                      const Nodes& healPlanes);

  void UpdateThicknessFaceRigidity(BehaviourNode& face, ThicknessFacesRigidity rigidity);
  bool IsRigidThicknessFace(int face) const;
  void AddHealPlane(BehaviourNode& healPlane);  // one that the plate leads to, but that does not lead to it

  Nodes GetNodes() const override;
  std::string GetDebugString() const override;
  void ResetSearch() override;
  int GetDepthForARuleOnThisObject() const override;  // that of the nearest face which moves with the plate

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;
  Nodes GetThicknessFaces(ThicknessFacesRigidity rigidity) const;

  const int plate_;
  const Nodes layerFaces_;
  std::map<BehaviourNode*, ThicknessFacesRigidity, BehaviourNodeLessThan> thicknessFaces_;
  Nodes healPlanes_;
  mutable std::optional<int> plateDepth_;  // of this search
};

}  // namespace VOVERAD019
