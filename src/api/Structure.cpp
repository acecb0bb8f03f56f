#include "api/Structure.h"

#include "api/EntryScope.h"
#include "features/Mirror.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {

int CreateMirror(EntryHandle& handle, int planeReference, const Array<int>& side1, const Array<int>& side2,
                 ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  if (result || side1.GetSize() != side2.GetSize()) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  const auto* const mirror = Mirror::Create(entry, entry.Get<Reference>(planeReference), entry.Get<Object>(side1),
                                            entry.Get<Object>(side2), result);
  return result ? 0 : TagOf(mirror);
}

}  // namespace VOVERAD019::Implementation
