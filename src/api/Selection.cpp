#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"

namespace VOVERAD019::Implementation {

void AddSelectedReference(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  if (auto* const found = entry.Find<Reference>(reference)) {
    BaseOf(entry)->GetSelectionManager().AddSelectedReference(found, &result);
  }
}

void RemoveSelectedReference(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) BaseOf(entry)->GetSelectionManager().RemoveSelectedReference(entry.Get<Reference>(reference), &result);
}

int GetSelectedReferenceCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(BaseOf(entry)->GetSelectionManager().GetSelectedReferences().size()) : 0;
}

int GetSelectedReference(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(BaseOf(entry)->GetSelectionManager().GetSelectedReferences(), index, ResultTypeNotFound)
               : 0;
}

void ClearSelections(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) BaseOf(entry)->ClearSelections(&result);
}

bool ReferenceIsSelected(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry && BaseOf(entry)->GetSelectionManager().IsReferenceSelected(entry.Get<Reference>(reference));
}

}  // namespace VOVERAD019::Implementation
