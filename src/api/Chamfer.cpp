#include "api/Chamfer.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "api/EntryScope.h"

namespace VOVERAD019::Implementation {

void DeleteChamferLabels(EntryHandle& handle, int face, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(face);
  if (!entry) return;
  ResultType code = ResultTypeSuccess;
  KYMUtils::UnsetChamfers(entry->GetInterfaceVersion(), {face}, &code);
  if (code) entry.Refuse(ResultTypeFailed);
}

}  // namespace VOVERAD019::Implementation
