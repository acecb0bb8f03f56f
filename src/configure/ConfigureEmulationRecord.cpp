/*
 * Gathers solver nodes without repeats and asks those that can move for their supports. The pass
 * goes by index, so nodes that AddNode appends meanwhile get their turn in it, and it stops at the
 * first node that fails.
 */
#include "configure/ConfigureEmulationRecord.h"

#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// A geometry is also held by a fixed set that it belongs to; for other nodes their own flag
// decides.
bool CanMove(const GNode& node) {
  const auto* const geometry = dynamic_cast<const GeometryBase*>(&node);
  return !node.IsFixed() && !(geometry && geometry->GetSet() && geometry->GetSet()->IsFixed());
}

}  // namespace

void ConfigureEmulationRecord::AddNode(GNode* node) {
  if (seen_.insert(node).second) nodes_.push_back(node);
}

DimSysConfigureResult ConfigureEmulationRecord::PropagateExhaustively() {
  for (std::size_t i = 0; i < nodes_.size(); ++i) {  // the list grows meanwhile
    if (CanMove(*nodes_[i]) && !nodes_[i]->AddSupports()) return DimSysConfigureResultFailedAddSupports;
  }
  return DimSysConfigureResultSucceeded;
}

}  // namespace VOVERAD019
