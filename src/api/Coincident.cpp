/*
 * Hands requests about coincident faces on to KYMUtils, under the interface version of the
 * interaction. Each function opens an EntryScope, shows it the tags it was given and goes on only
 * if the scope then tests true.
 */
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019::Implementation {

void MakeCoincident(EntryHandle& handle, const Array<int>& faces, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (entry) KYMUtils::SetCoincident(BaseOf(entry)->GetInterfaceVersion(), FromHost(faces), &result);
}

void DeleteCoincidentRelations(EntryHandle& handle, const Array<int>& faces, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(faces);
  if (entry) KYMUtils::RemoveCoincidentRelations(BaseOf(entry)->GetInterfaceVersion(), FromHost(faces), &result);
}

int EntityAskCoincidentFaces(EntryHandle& handle, const int* face, int, Array<int>* faces, ResultType& result) {
  const EntryScope entry(handle, result);
  // A null face is asked as tag 0, which the scope sees like any other.
  const int asked = face ? *face : 0;
  entry.See(asked);
  if (!entry) return 0;
  const std::vector<int> found = KYMUtils::AskCoincidentFaces(BaseOf(entry)->GetInterfaceVersion(), asked, &result);
  // The list is filled on success only, but the count is returned either way.
  if (!result) ToHost(found, faces);
  return static_cast<int>(found.size());
}

}  // namespace VOVERAD019::Implementation
