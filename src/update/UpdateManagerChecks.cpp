// Whether an update has done what it was to do.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/SolverDebug.h"
#include "solver/nodes/RuleNode.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/patterns/SolverScaledEntity.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Tests, after the solved changes have been applied, whether the model came out as the solve meant
// it to. The one entry point chains its tests so that the first failure ends them: body validity,
// kept arc heights, scaled vertices, sketch bodies and last the solver's length relations.
// Expected values come from the running edit and its solver, measured ones from the kernel, and
// nothing here moves geometry.
bool IsValid(Interaction& interaction, const QORBody& body) {
  return interaction.CheckForBXBodyAndPlateAndBendInvalidities(body) == 0;
}

// An arc must be as high as it was told to be, unless the solver has declined.
bool HasKeptHeight(BXUtils& kernel, int edge, const KeptHeight& kept) {
  if (kernel.EntityGetGeometryClass(edge) != EntityClass::Circle) return true;
  // With no height recorded there is nothing to measure, so the edge passes only if a rule node
  // stands behind it.
  if (!kept.height) return kept.ruleNode != nullptr;
  const double height = kernel.EdgeArcHeightOverChord(edge, kept.ends.first, kept.ends.second);
  const bool isImposed = !kept.ruleNode || kept.ruleNode->GetImposedStatus() == DimSysRuleStatusImposed;
  // A kept height without a rule node counts as imposed. With 5 kept and 5.2 measured, an imposed
  // edge fails if 0.2 is beyond the linear tolerance, while one whose rule is not imposed passes.
  return height <= 0 || !isImposed || IsEqualLinear(height, *kept.height);
}

// A scale drag puts every vertex that scales where the scale says.
bool AreVerticesScaled(BXUtils& kernel, const OperationsManager& operations, const Solver& solver) {
  double scale = 1;
  Vec centre;
  // A non-zero answer from either call ends the test with a pass, since both the scale and the
  // centre are needed to work out a target.
  if (operations.GetDragScaleValue(scale) || operations.GetOperationPosition(centre)) return true;
  return std::ranges::all_of(solver.Patterns().TestGetScaledEntitiesConstructionMap(), [&](const auto& entry) {
    const auto& [vertex, scaled] = entry;
    if (!scaled || !kernel.EntityIsValid(vertex) || !kernel.EntityIsVertex(vertex)) return true;
    // Along one axis, a centre at 10, a start at 14 and a scale of 1.5 ask for 10 + 4 * 1.5 = 16.
    return ArePositionsCoincident(centre + (scaled->GetStart() - centre) * scale, kernel.VertexGetPosition(vertex));
  });
}

}  // namespace

bool UpdateManager::DoPostSolverOperationSanityChecks(const std::set<int>&, bool reportOnly) {
  if (reportOnly) return true;
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto isValid = [this](const QORBody& body) { return IsValid(*interaction_, body); };
  const auto hasKeptHeight = [&kernel](const auto& entry) { return HasKeptHeight(kernel, entry.first, entry.second); };
  const auto isSound = [](const auto& entry) { return entry.first.Check(); };
  return std::ranges::all_of(QORBody::GetSessionMainBodies(interaction_->GetInterfaceVersion()), isValid) &&
         std::ranges::all_of(DebugGenerateHeightLockedProfileEdges(*edit_->solver), hasKeptHeight) &&
         AreVerticesScaled(kernel, *interaction_->GetOperationsManager(), *edit_->solver) &&
         std::ranges::all_of(edit_->sketchBodies, isSound) && edit_->solver->LengthRelationsSatisfied();
}

}  // namespace VOVERAD019
