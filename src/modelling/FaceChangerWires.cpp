// Edges of sketches and profiles, which are tied to each other and not to faces.

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/WireChangeWalk.h"
#include "modelling/operations/Operation.h"
#include "modelling/operations/OperationsManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

// Without profiles and 3D sketches there are no wires to walk over. changes_ has to be set before
// this is called, as SetupForWires does.
void FaceChanger::PropagateProfileAndSketchChanges(const Changes* additionalChanges) {
  const InteractionBase& interaction = *BaseOf(interaction_);
  if (interaction.GetProfiles().empty() && interaction.GetThreeDSketches().empty()) return;
  WireChangeWalk(*this, *changes_, additionalChanges, stored_).Run();
}

bool FaceChanger::SetupForWires(Changes& changes, OperationsManager& operations, UpdateManager& updateManager,
                                const Changes* additionalChanges) {
  // The changes, the connections and the update manager have to be in place first, because the
  // operations get this object in AddTiedFaceChanges and the walk reads changes_.
  changes_ = &changes;
  connections_->SetGeometryChanges(changes);
  updateManager_ = &updateManager;
  for (const auto& operation : operations.GetOperations()) {
    if (!operation->AddTiedFaceChanges(*this)) return false;
  }
  PropagateProfileAndSketchChanges(additionalChanges);

  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  FaceOperations moves;
  // Runs after the propagation, which works on the same changes. The moves are collected first and
  // stored only when every edge has one, so a failure at a later edge leaves none of them stored.
  for (auto& [entity, change] : changes) {
    if (!kernel.EntityIsEdge(entity)) continue;
    if (!change.CombineTransform(updateManager, entity) || !AddTransformChange(entity, change, moves)) return false;
  }
  for (const auto& [edge, move] : moves) StoreFaceOperation(edge, move, false);
  AddConnectionDependentOperations();
  return true;
}

}  // namespace VOVERAD019
