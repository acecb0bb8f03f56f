// Sheet metal after a solve.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/dimsys/Transitions.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"
#include "update/GeometryChangeForUpdate.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Without a bend the plates meet in a plane. When that or a thickness face moves, the edges there lie on a new line.
std::map<int, std::vector<std::pair<int, int>>> UpdateManager::MakeThicknessFaceEdgeReplacementsForBendlessConnector(
    int connector, const std::map<int, GeometryChangeForUpdate>& changes) {
  std::map<int, std::vector<std::pair<int, int>>> replacements;
  const Connector* const joint = solver_ ? solver_->Sheetmetal().FindConnector(connector) : nullptr;
  GeometryBase* const plane = joint ? joint->GetBendlessConnectorPlane() : nullptr;
  Vec position;
  Dir normal;
  if (!plane || !plane->GetLocation(position, true) || !plane->GetNormal(normal, true)) return replacements;
  Transition move;
  const bool isPlaneMoved = plane->GetQuaSenChange(move) && move.kind != Transition::NoChange;
  if (isPlaneMoved) {
    position = Xform(move.matrix) * position;
    normal = Xform(move.matrix) * normal;
  }
  for (const auto& [face, edges] : joint->GetThicknessFaceEdgesToReplace()) {
    GeometryDefinition surface;
    BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(face, surface);
    const auto change = changes.find(face);
    const bool isFaceMoved = change != changes.end() && change->second.GetChange();
    if (!isPlaneMoved && !isFaceMoved) continue;
    const Xform faceMove = isFaceMoved ? Xform(change->second.GetTransform()) : Xform();
    Vec point;
    Dir direction;
    if (!IntersectPlanes(position, normal, faceMove * surface.position, faceMove * surface.axis, &point, &direction)) {
      continue;
    }
    for (const int edge : edges) {
      replacements[face].emplace_back(edge, BaseOf(interaction_)->GetBXUtils().LineCreate(point, direction));
    }
  }
  return replacements;
}

bool UpdateManager::SheetMetalWrapCutRelationsSatisfied(bool onlySolved) const {
  const auto isSatisfied = [](const WrapCut* cut) { return cut->CheckWrapCutRelationsSatisfied(); };
  if (!onlySolved) return std::ranges::all_of(BaseOf(interaction_)->GetWrapCuts(), isSatisfied);
  return !solver_ || std::ranges::all_of(solver_->Sheetmetal().GetSolverWrapCuts(), [&](const SolverWrapCut* solved) {
    return isSatisfied(&solved->GetWrapCut());
  });
}

}  // namespace VOVERAD019
