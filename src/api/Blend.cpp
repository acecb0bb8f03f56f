#include "api/Blend.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "api/OptionsObjects.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019::Implementation {

int CreateReorderBlendsOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ReorderBlendsOptions>(handle, result);
}

void DeleteBlendLabels(EntryHandle& handle, const Array<int>& faces, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (!entry || faces.GetSize() == 0) return;
  ResultType code = ResultTypeSuccess;
  KYMUtils::UnsetBlends(entry->GetInterfaceVersion(), FromHost(faces), &code);
  result = code ? ResultTypeFailed : ResultTypeSuccess;
}

}  // namespace VOVERAD019::Implementation
