/*
 * Works out a change of wires with a FaceChanger and carries it out. Setup has to come first: it
 * fills the changer's operations and then positions_. CallEdgeChange turns the operations into a
 * map from edges to transforms and hands it to the model together with these positions.
 */
#include "modelling/WireframeEdgeChanger.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/Model.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

WireframeEdgeChanger::WireframeEdgeChanger(Interaction& interaction, const std::set<QORBody>& bodies,
                                           SolutionChangeData* solutionChanges,
                                           const ConfigureConnectionArray& connections)
    : interaction_(interaction),
      connections_(std::make_unique<ConfigureConnectionArray>(connections)),
      changer_(std::make_unique<FaceChanger>(&interaction, bodies, solutionChanges != nullptr, solutionChanges,
                                             *connections_, LaminarEdgeControlDataUnitArray(), QOR::StepFaceOff,
                                             QOR::StepFaceOff)) {}

// Defined here because the header only declares the types that the unique pointers own, and
// deleting them needs the full types.
WireframeEdgeChanger::~WireframeEdgeChanger() = default;

bool WireframeEdgeChanger::Setup(Changes& changes, OperationsManager& operations, UpdateManager& updateManager,
                                 const Changes* otherChanges) {
  if (!changer_->SetupForWires(changes, operations, updateManager, otherChanges)) return false;
  // Has to follow the changer's setup, which decides what edges are changed.
  PlaceVertices(changes);
  return true;
}

// A vertex that moves alone changes its edges, too.
void WireframeEdgeChanger::PlaceVertices(const Changes& changes) {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  const std::vector<int> listed = changer_->GetFacesToChange();
  const std::set<int> changed(listed.begin(), listed.end());
  for (const auto& [vertex, change] : changes) {
    if (!kernel.EntityIsVertex(vertex)) continue;
    const std::vector<int> edges = kernel.VertexGetOrientedEdges(vertex);
    const bool isAtChange = std::ranges::any_of(edges, [&changed](int edge) { return changed.contains(edge); });
    // A resting vertex at a changed edge is recorded, too, with the position that it has now.
    if (!change.GetChange() && !isAtChange) continue;
    Vec position = kernel.VertexGetPosition(vertex);
    if (change.GetChange()) TransformPositionByKernelMatrix(change.GetTransform(), position);
    positions_[vertex] = position;
    // Brings one of its edges into the packet, so that GetEdgesToChange lists it, with 0 if it has
    // no motion.
    if (!isAtChange && !edges.empty()) changer_->AddNullOperationToPacket(edges.front());
  }
}

std::map<int, int> WireframeEdgeChanger::GetEdgesToChange() const {
  std::map<int, int> edges;
  for (const auto& [edge, operation] : changer_->TestGetOperationPacket().operations) {
    const FaceTransform* const motion = operation->Get<FaceTransform>();
    int& transform = edges[edge];
    // Of several operations on one edge, the first with a transform other than 0 counts.
    if (motion && !transform) transform = motion->transform;
  }
  return edges;
}

bool WireframeEdgeChanger::CallEdgeChange() {
  // A copy made before the filtering, which therefore has no say in what edges change.
  const std::map<int, int> edges = GetEdgesToChange();
  changer_->FilterOperations();  // records what the host wants to know
  return BaseOf(interaction_).GetPreviewMode() == QOR::PreviewModeAlways ||
         Model::EdgeChange(&interaction_, edges, positions_);
}

}  // namespace VOVERAD019
