#pragma once

#include <optional>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

class CoordinateSystem;

// A joint between two plates, which lie two steps apart: its frame and its bend are between them.
class BehaviourGraphConnector : public BehaviourGraphConnectingObject {
 public:
  struct Parts {
    Nodes frame;
    Nodes layerFaces;  // of both plates
    Nodes bend;        // what the host constructs it with
    Nodes healPlanes;
    const CoordinateSystem* system = nullptr;
    bool isRadiusLinkedToAxisOffset = false;
  };

  BehaviourGraphConnector(BehaviourGraph& graph, int connector, const Parts& parts);

  // The host may add geometry while the library configures. What is new does not lead here.
  void UpdateConnectorData(const Parts& parts) { parts_ = parts; }

  Nodes GetNodes() const override;
  std::string GetDebugString() const override;

 private:
  enum Part { Frame, LayerFaces, Bend, HealPlanes };

  std::vector<Step> FollowFrom(BehaviourNode& from) override;
  const Nodes& Get(Part part) const;
  std::optional<int> GetIncrement(Part from, Part to) const;  // none where nothing leads there

  const int connector_;
  Parts parts_;
};

}  // namespace VOVERAD019
