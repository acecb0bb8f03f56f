/*
 * Answers two questions about a drag in the plane of a two-dimensional profile. The first is
 * whether the collection that holds the first selected pair consists of parallel lines. The second
 * is whether a selected pair is fixed, and if so the drag operation is told. Both go through the
 * manager, which must outlive this object.
 */
#include "configure/algorithm2/FixedLinePlanarDragAdjudicator.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/operations/DragPlanarOperation.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/EntityCollections.h"

namespace VOVERAD019 {

FixedLinePlanarDragAdjudicator::FixedLinePlanarDragAdjudicator(ConfigureManager2& manager)
    : manager_(manager), interaction_(*manager.GetInteraction()) {}

bool FixedLinePlanarDragAdjudicator::IsAdjudicationRequired(const EntityCollections& collections,
                                                            const Pairs& selected) const {
  const bool isPlanarDragOfWire =
      manager_.GetOperationsManager()->GetFirstOperationType() == QOR::OperationTypeDragPlanar &&
      interaction_.GetProfileSolverType() == QOR::ProfileSolverType2D;
  // The first selected pair is looked up next and stands for the whole selection, so there has to
  // be one.
  if (!isPlanarDragOfWire || selected.empty()) return false;
  const Pairs* const collection = collections.IsRefDefPairInEntityCollection(selected.front());
  return collection && AreParallelLines(*collection);
}

bool FixedLinePlanarDragAdjudicator::AreParallelLines(const Pairs& pairs) {
  BXUtils kernel;
  Dir first;
  return std::ranges::all_of(pairs, [&](const RefDefPair& pair) {
    GeometryDefinition line;
    if (kernel.EntityGetGeometryDefinition(pair.entity, line) != EntityClass::Line) return false;
    // The first line sets the direction and is then compared with itself, so a single line passes.
    // An entity that is not a line ends the check before its axis is used.
    if (&pair == &pairs.front()) first = line.axis;
    return AreDirsParallel(first, line.axis);
  });
}

bool FixedLinePlanarDragAdjudicator::IsFixedLineSelectionFailure(const Pairs& selected) const {
  const bool isFixed = std::ranges::any_of(selected, [this](const RefDefPair& pair) {
    return interaction_.IsRefDefPairFixed(pair, QOR::RelationSubtypeBoundary, nullptr);
  });
  auto* const drag = dynamic_cast<DragPlanarOperation*>(manager_.GetOperationsManager()->GetFirstOperation());
  // With another kind of first operation nobody is told, but the result still says that something
  // is fixed.
  if (isFixed && drag) drag->SetFixedLineSelectionFailure();
  return isFixed;
}

}  // namespace VOVERAD019
