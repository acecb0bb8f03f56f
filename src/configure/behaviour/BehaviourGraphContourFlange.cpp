/*
 * Holds the faces of a flange by column and row, and leads from a followed face to the others in
 * its row, in its column or in the whole flange, depending on the edit type. Each of them gets
 * increment 0.
 */
#include "configure/behaviour/BehaviourGraphContourFlange.h"

#include "host/Enums.h"

namespace VOVERAD019 {

BehaviourGraphContourFlange::BehaviourGraphContourFlange(BehaviourGraph& graph, QOR::ContourFlangeEditType type,
                                                         const Positions& faces)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::ContourFlange, CompletedBy::All), type_(type) {
  AddContourFlangeFaceNodes(faces);
}

void BehaviourGraphContourFlange::AddContourFlangeFaceNodes(const Positions& faces) {
  for (const auto& [face, position] : faces) {
    // A face that is there already is not registered a second time.
    if (faces_.emplace(face, position).second) Register({face});
  }
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphContourFlange::GetNodes() const {
  Nodes nodes;
  for (const auto& [face, position] : faces_) nodes.push_back(face);
  return nodes;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphContourFlange::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  // at throws for an unknown node, so from must be one of the faces held here.
  const auto [column, row] = faces_.at(&from);
  for (const auto& [face, position] : faces_) {
    const bool isWith = type_ == QOR::ContourFlangeEditTypeNone     ? position.second == row
                        : type_ == QOR::ContourFlangeEditTypeColumn ? position.first == column
                                                                    : true;
    if (isWith && face != &from) steps.push_back({face, 0});
  }
  return steps;
}

}  // namespace VOVERAD019
