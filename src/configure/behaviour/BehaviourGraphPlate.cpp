/*
 * Joins the layer faces, thickness faces and heal planes of a plate for the search. Layer faces
 * and rigid thickness faces form a core of equal depth; the other thickness faces and the heal
 * planes lie a step beside it. Rigidity can change after construction, and FollowFrom goes by its
 * state at the time. The depth that rules get comes from the core alone and is kept until
 * ResetSearch.
 */
#include "configure/behaviour/BehaviourGraphPlate.h"

#include <algorithm>

#include "common/Lists.h"
#include "configure/SheetMetalRecords.h"

namespace VOVERAD019 {

BehaviourGraphPlate::BehaviourGraphPlate(BehaviourGraph& graph, int plate, const Nodes& layerFaces,
                                         const Nodes& thicknessFaces, const Nodes& healPlanes)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Plate, CompletedBy::All),
      plate_(plate),
      layerFaces_(layerFaces),
      healPlanes_(healPlanes) {
  for (BehaviourNode* const face : thicknessFaces) {
    thicknessFaces_[face] = ThicknessFacesRigidity::NotRigid;
  }
  // Has to follow the loop above, since GetNodes also reads thicknessFaces_.
  Register(BehaviourGraphPlate::GetNodes());
}

void BehaviourGraphPlate::UpdateThicknessFaceRigidity(BehaviourNode& face, ThicknessFacesRigidity rigidity) {
  // A known face just changes its rigidity; a new one is added with it and registered.
  const auto [known, isNew] = thicknessFaces_.insert_or_assign(&face, rigidity);
  if (isNew) Register({&face});
}

bool BehaviourGraphPlate::IsRigidThicknessFace(int face) const {
  // Compares the entity alone and not the instance. A face that isn't known gives false.
  return std::ranges::any_of(thicknessFaces_, [face](const auto& known) {
    return known.second == ThicknessFacesRigidity::Rigid && known.first->GetRefDefPair().entity == face;
  });
}

void BehaviourGraphPlate::AddHealPlane(BehaviourNode& healPlane) {
  if (!Contains(healPlanes_, &healPlane)) healPlanes_.push_back(&healPlane);
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphPlate::GetThicknessFaces(ThicknessFacesRigidity rigidity) const {
  Nodes faces;
  for (const auto& [face, own] : thicknessFaces_) {
    if (own == rigidity) faces.push_back(face);
  }
  return faces;
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphPlate::GetNodes() const {
  Nodes nodes = layerFaces_;
  for (const auto& [face, rigidity] : thicknessFaces_) nodes.push_back(face);
  nodes.insert(nodes.end(), healPlanes_.begin(), healPlanes_.end());
  return nodes;
}

std::string BehaviourGraphPlate::GetDebugString() const {
  std::string text = "Plate " + GetIdentifierText({plate_, nullptr});
  const auto add = [&](const char* header, const Nodes& nodes) {
    // A group without nodes leaves out its header too.
    if (nodes.empty()) return;
    text += std::string("\n") + header + ": [";
    for (const BehaviourNode* const node : nodes) text += GetIdentifierText(node->GetRefDefPair()) + ", ";
    text += "]";
  };
  add("Layer Faces", layerFaces_);
  add("Rigid TFs", GetThicknessFaces(ThicknessFacesRigidity::Rigid));
  add("NonRigid TFs", GetThicknessFaces(ThicknessFacesRigidity::NotRigid));
  add("UnknownRigid TFs", GetThicknessFaces(ThicknessFacesRigidity::ByRule));
  add("Heal Planes", healPlanes_);
  return text;
}

void BehaviourGraphPlate::ResetSearch() {
  BehaviourGraphConnectingObject::ResetSearch();
  // Without this, rules in the next search would still get the depth found in the last one.
  plateDepth_.reset();
}

int BehaviourGraphPlate::GetDepthForARuleOnThisObject() const {
  // The first answer stays for the whole search, also when it is -1.
  if (plateDepth_) return *plateDepth_;
  Nodes nodes = GetThicknessFaces(ThicknessFacesRigidity::Rigid);
  nodes.insert(nodes.end(), layerFaces_.begin(), layerFaces_.end());
  // Means that no face of the core has been reached, and serves as the start for the minimum
  // below.
  plateDepth_ = -1;
  for (const BehaviourNode* const node : nodes) {
    const int depth = node->GetMinDepthFromSeed();
    const bool isReached = IsOneOf(node->GetStatus(), {BehaviourNode::Status::ExpandedOwningObjects,
                                                       BehaviourNode::Status::NotConfiguredOrNotAbleToMove});
    // Reached faces with depths 3, -1 and 2 give 2: the 3 replaces the initial -1, the negative
    // depth is passed over, and the 2 is smaller.
    if (isReached && depth >= 0 && (*plateDepth_ < 0 || depth < *plateDepth_)) plateDepth_ = depth;
  }
  return *plateDepth_;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphPlate::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  const auto face = thicknessFaces_.find(&from);
  // Faces with rigidity ByRule count as beside the core, like those that aren't rigid.
  const bool isBeside =
      (face != thicknessFaces_.end() && face->second != ThicknessFacesRigidity::Rigid) || Contains(healPlanes_, &from);
  AddSteps(layerFaces_, from, isBeside ? 1 : 0, steps);
  // From beside, only the layer faces are offered; the rest of the plate can be reached through
  // them.
  if (isBeside) return steps;
  AddSteps(GetThicknessFaces(ThicknessFacesRigidity::Rigid), from, 0, steps);
  AddSteps(GetThicknessFaces(ThicknessFacesRigidity::NotRigid), from, 1, steps);
  AddSteps(GetThicknessFaces(ThicknessFacesRigidity::ByRule), from, 1, steps);
  AddSteps(healPlanes_, from, 1, steps);
  return steps;
}

}  // namespace VOVERAD019
