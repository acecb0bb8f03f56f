#include "sheetmetal/Loop.h"

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {

int CreateLoop(EntryHandle& handle, const Array<int>& references, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? TagOf(VOVERAD019::Loop::Create(entry, entry.Get<Reference>(references), &result)) : 0;
}

}  // namespace VOVERAD019::Implementation
