#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/Interaction.h"

namespace VOVERAD019::Implementation {

void MakeCoincident(EntryHandle& handle, const Array<int>& faces, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (entry) KYMUtils::SetCoincident(entry->GetInterfaceVersion(), FromHost(faces), &result);
}

void DeleteCoincidentRelations(EntryHandle& handle, const Array<int>& faces, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(faces);
  if (entry) KYMUtils::RemoveCoincidentRelations(entry->GetInterfaceVersion(), FromHost(faces), &result);
}

}  // namespace VOVERAD019::Implementation
