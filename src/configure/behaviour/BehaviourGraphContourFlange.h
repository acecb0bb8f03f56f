#pragma once

#include <map>
#include <utility>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"
#include "host/Names.h"

namespace VOVERAD019 {

// A flange. What the edit moves as one, a row, a column or the whole, lies equally deep.
class BehaviourGraphContourFlange : public BehaviourGraphConnectingObject {
 public:
  using Positions = std::map<BehaviourNode*, std::pair<int, int>, BehaviourNodeLessThan>;  // column and row

  BehaviourGraphContourFlange(BehaviourGraph& graph, QOR::ContourFlangeEditType type, const Positions& faces);

  void AddContourFlangeFaceNodes(const Positions& faces);  // those that are there keep their place

  Nodes GetNodes() const override;
  std::string GetDebugString() const override { return "ContourFlange"; }

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  const QOR::ContourFlangeEditType type_;
  Positions faces_;
};

}  // namespace VOVERAD019
