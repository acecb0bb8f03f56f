#pragma once

#include <map>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// A corner, level by level: the layers of both plates, and a step from them the faces that keep the gap.
class BehaviourGraphGeneralCorner : public BehaviourGraphConnectingObject {
 public:
  enum class FaceType { LayerFace, LabelFace };

  explicit BehaviourGraphGeneralCorner(BehaviourGraph& graph)
      : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::GeneralCorner, CompletedBy::All) {}

  void AddGeneralCornerFaceNodes(int row, const Nodes& faces, FaceType type);

  Nodes GetNodes() const override;
  std::string GetDebugString() const override { return "GeneralCorner"; }

 private:
  struct Place {
    int row = 0;
    FaceType type{};
  };

  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  std::map<BehaviourNode*, Place, BehaviourNodeLessThan> faces_;
};

}  // namespace VOVERAD019
