#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/Interaction.h"
#include "update/RollbackState.h"

namespace VOVERAD019::Implementation {

int CreateMark(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsStaged()) return 0;
  const int mark = entry->CreateMark();
  if (!mark) entry.Refuse(ResultTypeNotFound);
  return mark;
}

void RollToMark(EntryHandle& handle, int mark, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsStaged() || entry.IsCalledBack()) return;
  if (!entry->RollToMark(mark)) entry.Refuse(ResultTypeFailed);
}

void DeleteMark(EntryHandle& handle, int mark, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry && !entry.IsStaged()) entry->DeleteMark(mark);
}

int GetMarkCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry->GetMarkCount() : 0;
}

int GetMark(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int mark = TagOf(entry->GetMark(index));
  if (!mark) entry.Refuse(ResultTypeFailed);
  return mark;
}

int GetCurrentMark(EntryHandle& handle, bool& flag, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int mark = entry->GetCurrentMark(flag);
  if (!mark) entry.Refuse(ResultTypeNotFound);
  return mark;
}

}  // namespace VOVERAD019::Implementation
