/*
 * Computes, creates and inspects virtual vertices for a host. GenerateVirtualVertexData only works
 * out a position, while CreateVirtualVertex makes an object whose tag the two getters take.
 */
#include "interaction/geometry/VirtualVertex.h"

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "relations/records/PivotVertexData.h"

namespace VOVERAD019::Implementation {

// Without a common point the given one is the answer.
bool GenerateVirtualVertexData(EntryHandle& handle, const Array<int>& entities, const double* position, double* point,
                               ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (!entry) return false;
  const Vec given = FromHost(position);
  PivotVertexData pivot;
  bool isUnderDefined = false;
  const bool isMade =
      VirtualVertexFoundation::s_makeVirtualVertexData(entry, FromHost(entities), given, pivot, isUnderDefined, false);
  // Checked before isMade because it has its own code, and because point must stay unwritten in
  // this case.
  if (isUnderDefined) {
    entry.Refuse(ResultTypeVirtualVertexFailed);
    return false;
  }
  if (!isMade) entry.Refuse(ResultTypeFailed);
  // A plain failure still writes the given position, so a filled point does not mean success; the
  // returned bool does.
  ToHost(isMade ? pivot.position : given, point);
  return isMade;
}

int CreateVirtualVertex(EntryHandle& handle, const Array<int>& references, const double* position, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  // position must point to three numbers. It is read only once the entry is known to be usable.
  const Vec place{position[0], position[1], position[2]};
  const int vertex = TagOf(VOVERAD019::VirtualVertex::Create(entry, entry.Get<Reference>(references), place, result));
  // Create can report its own reason in result, and the general code must not replace it.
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
  // A vertex that exists but has no point entity counts as a failure too, so zero never comes back
  // as a success.
  if (!point) entry.Refuse(ResultTypeFailed);
  return point;
}

}  // namespace VOVERAD019::Implementation
