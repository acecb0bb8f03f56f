// Sections are cut again where what they cut has changed, or their plane has moved.

#include <algorithm>

#include "diagnostics/StageTimer.h"
#include "features/FeatureCycles.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/Section.h"
#include "solver/Solver.h"
#include "solver/nodes/RTNode.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// An instance that the solver has no node for, or whose change is of kind NoChange, counts as
// unmoved.
bool HasMoved(const Solver& solver, Instance* instance) {
  RTNode* const node = solver.GetRTNode(instance);
  Transition change;
  return node && node->GetQuaSenChange(change) && change.kind != Transition::NoChange;
}

}  // namespace

// One that cannot be cut keeps what it has, and the others go on.
QOR::ResultType UpdateManager::RegenerateSections(const SolvedChanges& changes, OperationsManager& operations) {
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::RegenerateSections);
  // Four sources name the bodies whose instances have to be cut again: changed entities, bodies
  // moved as a whole, the operations, and features to be recreated. The set drops duplicates, so
  // one part is made for a body that several of them name.
  std::set<QORBody> bodies = changes.entities.GetBodies();
  for (const auto& [body, move] : changes.wholeBodies) bodies.insert(body);
  operations.GetBodies(bodies);
  for (const FeatureBodyId& feature : recreateFeatures_) bodies.insert(feature.body);
  std::vector<QORPart> parts;
  for (const QORBody& body : bodies) parts.emplace_back(interaction_, body, false);

  QOR::ResultType result = QOR::ResultTypeSuccess;
  // The loop runs over a copy of the list, so it holds even if cutting alters the list that the
  // interaction keeps.
  for (Section* const section : std::vector<Section*>(BaseOf(interaction_)->GetSections())) {
    const Reference* const reference = section->GetSectionPlane();
    // Tag 0 stands for a section without a plane reference.
    const int plane = reference ? reference->GetEntityTag() : 0;
    const bool isPlaneMoved = changes.freeGeometries.contains(plane) || changes.bodyGeometries.contains(plane);
    for (Instance* const instance : section->GetCutInstances()) {
      if (isPlaneMoved || section->IsCutByOtherPlane(instance) || HasMoved(*solver_, instance) ||
          std::ranges::find(parts, instance->GetQORPart()) != parts.end()) {
        const Section::Outcome outcome = section->GenerateSectionGeometry(instance);
        // One failure is enough for the result, and a later success does not clear it.
        if (outcome == Section::Outcome::Failed) result = QOR::ResultTypeFailed;
      }
    }
  }
  return result;
}

}  // namespace VOVERAD019
