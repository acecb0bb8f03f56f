/*
 * Keeps faces with a row and a type, and leads the search from a face to the others of its row: at
 * the same depth for its own type, a step deeper for the other. A face has to be added before it
 * can be followed from.
 */
#include "configure/behaviour/BehaviourGraphGeneralCorner.h"

namespace VOVERAD019 {

void BehaviourGraphGeneralCorner::AddGeneralCornerFaceNodes(int row, const Nodes& faces, FaceType type) {
  for (BehaviourNode* const face : faces) {
    // A face that comes again takes the new row and type, but isn't registered a second time.
    if (faces_.insert_or_assign(face, Place{row, type}).second) Register({face});
  }
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphGeneralCorner::GetNodes() const {
  Nodes nodes;
  for (const FaceType type : {FaceType::LayerFace, FaceType::LabelFace}) {
    for (const auto& [face, place] : faces_) {
      if (place.type == type) nodes.push_back(face);
    }
  }
  return nodes;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphGeneralCorner::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  const Place own = faces_.at(&from);
  for (const auto& [face, place] : faces_) {
    if (face != &from && place.row == own.row) steps.push_back({face, place.type == own.type ? 0 : 1});
  }
  return steps;
}

}  // namespace VOVERAD019
