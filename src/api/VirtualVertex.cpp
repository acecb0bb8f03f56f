#include "interaction/geometry/VirtualVertex.h"

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "geometry/Vec.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {

int CreateVirtualVertex(EntryHandle& handle, const Array<int>& references, const double* position, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const Vec place{position[0], position[1], position[2]};
  const int vertex = TagOf(VOVERAD019::VirtualVertex::Create(entry, entry.Get<Reference>(references), place, result));
  if (!vertex && !result) entry.Refuse(ResultTypeFailed);
  return vertex;
}

void VirtualVertexGetDefiningReferences(EntryHandle& handle, int virtualVertex, Array<int>& references,
                                        ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<VOVERAD019::VirtualVertex>(virtualVertex, ResultTypeFailed);
  if (found) AppendToHost(TagsOf(found->GetDefiningReferenceArray()), &references);
}

int VirtualVertexGetVirtualPointEntityTag(EntryHandle& handle, int virtualVertex, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<VOVERAD019::VirtualVertex>(virtualVertex, ResultTypeFailed);
  if (!found) return 0;
  const int point = found->GetVirtualPointEntityTag();
  if (!point) entry.Refuse(ResultTypeFailed);
  return point;
}

}  // namespace VOVERAD019::Implementation
