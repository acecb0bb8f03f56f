#include "relations/EquivalenceClass.h"

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "relations/EquivalenceClassReference.h"

namespace VOVERAD019::Implementation {

// A member with an instance is a class as it is seen there.
int CreateEquivalenceClass(EntryHandle& handle, EquivalenceClassType type, const Array<int>& members,
                           const Array<int>* instances, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return 0;
  std::vector<Object*> objects;
  for (int i = 0; i < members.GetSize(); ++i) {
    const int instance = instances && i < instances->GetSize() ? instances->GetAt(i) : 0;
    if (instance) {
      auto* const seen = entry.Get<VOVERAD019::EquivalenceClass>(members[i]);
      objects.push_back(EquivalenceClassReference::Create(entry, seen, entry.Get<Instance>(instance), &result));
    } else {
      objects.push_back(entry.Get<Object>(members[i]));
    }
    if (!objects.back()) {
      entry.Refuse(ResultTypeFailed);
      return 0;
    }
  }
  return result == ResultTypeSuccess ? TagOf(VOVERAD019::EquivalenceClass::Create(entry, type, objects, result)) : 0;
}

int GetEquivalenceClassCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(entry->GetEquivalenceClasses().size()) : 0;
}

int GetEquivalenceClass(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(entry->GetEquivalenceClasses(), index) : 0;
}

}  // namespace VOVERAD019::Implementation
