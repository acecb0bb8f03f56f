#include <algorithm>

#include "host/Enums.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"

// Offsets between loops, edge by edge.

namespace VOVERAD019 {
namespace {

// Null for a reference that neither names a loop nor an edge of one.
Loop* GetLoop(const ReferenceBase* reference) {
  if (reference->IsLoopReference()) return dynamic_cast<Loop*>(reference->GetReferencedObject());
  const auto* const edge = dynamic_cast<const Reference*>(reference);
  return edge ? edge->GetOwningLoop() : nullptr;
}

}  // namespace

bool Relation::IsLoopOffsetRelation(std::vector<Loop*>* loops) const {
  if (fields_.type != QOR::RelationTypeOffset) return false;
  std::vector<Loop*> found;
  for (const ReferenceBase* const reference : fields_.references) {
    Loop* const loop = GetLoop(reference);
    if (!loop) return false;
    if (std::ranges::find(found, loop) == found.end()) found.push_back(loop);
  }
  if (loops) *loops = found;
  return true;
}

}  // namespace VOVERAD019
