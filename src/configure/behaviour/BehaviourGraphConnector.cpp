/*
 * Links the geometry around a joint of two plates and tells how deep its parts lie from each
 * other. The constructor registers the object on the nodes of all four parts. In a search,
 * FollowFrom finds the part that holds the node and asks GetIncrement about each part, its own
 * included. Whether the bend and the frame are empty also decides which parts are linked.
 */
#include "configure/behaviour/BehaviourGraphConnector.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {

BehaviourGraphConnector::BehaviourGraphConnector(BehaviourGraph& graph, int connector, const Parts& parts)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Connector, CompletedBy::All),
      connector_(connector),
      parts_(parts) {
  Register(BehaviourGraphConnector::GetNodes());
}

const BehaviourGraphConnectingObject::Nodes& BehaviourGraphConnector::Get(Part part) const {
  switch (part) {
    case Frame:
      return parts_.frame;
    case LayerFaces:
      return parts_.layerFaces;
    case Bend:
      return parts_.bend;
    default:
      return parts_.healPlanes;
  }
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphConnector::GetNodes() const {
  Nodes nodes;
  for (const Part part : {LayerFaces, Frame, Bend, HealPlanes}) {
    nodes.insert(nodes.end(), Get(part).begin(), Get(part).end());
  }
  return nodes;
}

std::string BehaviourGraphConnector::GetDebugString() const {
  Interaction& interaction = graph_.GetInteraction();
  int plates[2] = {};
  KYMUtils::AskJointPlates(BaseOf(interaction).GetInterfaceVersion(), connector_, &plates[0], &plates[1]);
  const auto identify = [](const Reference* reference) {
    return reference ? GetIdentifierText(reference->GetRefDefPair()) : std::string("0");
  };
  std::string text = "Connector " + std::to_string(connector_) + " [" + std::to_string(plates[0]) + ", " +
                     std::to_string(plates[1]) + "]";
  if (const CoordinateSystem* const system = parts_.system) {
    text += "\nCsys " + identify(system->GetOrigin()) + " [" + identify(system->GetXAxis()) + "," +
            identify(system->GetYAxis()) + "," + identify(system->GetZAxis()) + "]";
  }
  // The stored nodes only decide whether this is printed. The references are looked up anew, so a
  // missing one shows as 0 in its own place; the heal planes below work the same way.
  const BendConstruction* const bend =
      parts_.bend.empty() ? nullptr : BaseOf(interaction).FindBendConstruction(connector_);
  if (bend) {
    text +=
        "\nBendConstruction [" + identify(bend->GetInnerGeometry()) + "," + identify(bend->GetOuterGeometry()) + "]";
  }
  if (!parts_.healPlanes.empty()) {
    const auto findHealPlane = [&](int plate) {
      const PlateConstruction* const construction = BaseOf(interaction).FindPlateConstruction(plate);
      return construction ? construction->GetHealPlane(connector_) : nullptr;
    };
    text += "\nHeal Planes [" + identify(findHealPlane(plates[0])) + "," + identify(findHealPlane(plates[1])) + "]";
  }
  return text;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphConnector::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  // A node that is in several parts counts for the first of them in this order, and the break
  // keeps its neighbours from being offered again.
  for (const Part own : {Frame, LayerFaces, Bend, HealPlanes}) {
    if (!Contains(Get(own), &from)) continue;
    for (const Part other : {Frame, LayerFaces, Bend, HealPlanes}) {
      if (const std::optional<int> increment = GetIncrement(own, other)) AddSteps(Get(other), from, *increment, steps);
    }
    break;
  }
  return steps;
}

// The frame tells of the bend only when the axis moves with the radius.
std::optional<int> BehaviourGraphConnector::GetIncrement(Part from, Part to) const {
  // Sorting the two makes the answer the same in both directions. The tests below rely on the
  // order of the enum: Frame, LayerFaces, Bend, HealPlanes.
  const auto [low, high] = std::minmax(from, to);
  const bool isLinked = parts_.isRadiusLinkedToAxisOffset;
  if (high == Frame) return 0;
  if (low == Frame) return high == LayerFaces || isLinked ? std::optional(1) : std::nullopt;
  // This includes two nodes of the bend itself, which lie 1 apart, not 0.
  if (low == Bend || high == Bend) return 1;
  // Only layer faces and heal planes are left here. Two layer faces are 2 apart, as if by way of
  // the frame, 1 + 1. A heal plane needs a bend or a linked frame in between, and without either
  // nothing leads to or from it here.
  const bool areApart = parts_.bend.empty() && (parts_.frame.empty() || !isLinked);
  return high == HealPlanes && areApart ? std::nullopt : std::optional(2);
}

}  // namespace VOVERAD019
