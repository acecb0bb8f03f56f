/*
 * Entry points for marks, passed on to the base of the interaction. Calls that create, roll to or
 * delete a mark do nothing in a staged scope, and rolling also does nothing in a called back one,
 * while the reading calls need only a scope that holds. A mark of 0 stands for none and is refused
 * with a code.
 */
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/InteractionBase.h"
#include "update/tracking/RollbackManager.h"

namespace VOVERAD019::Implementation {

int CreateMark(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsStaged()) return 0;
  const int mark = BaseOf(entry)->CreateMark();
  if (!mark) entry.Refuse(ResultTypeNotFound);
  // Marks ahead are dropped only once the new mark exists, so a failed creation leaves them alone.
  if (mark) BaseOf(entry)->GetRollbackManager()->DropMarksAhead();
  return mark;
}

void RollToMark(EntryHandle& handle, int mark, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsStaged() || entry.IsCalledBack()) return;
  if (!BaseOf(entry)->RollToMark(mark)) entry.Refuse(ResultTypeFailed);
}

void DeleteMark(EntryHandle& handle, int mark, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry && !entry.IsStaged()) BaseOf(entry)->DeleteMark(mark);
}

int GetMarkCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? BaseOf(entry)->GetMarkCount() : 0;
}

int GetMark(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int mark = TagOf(BaseOf(entry)->GetMark(index));
  if (!mark) entry.Refuse(ResultTypeFailed);
  return mark;
}

int GetCurrentMark(EntryHandle& handle, bool& flag, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int mark = BaseOf(entry)->GetCurrentMark(flag);
  if (!mark) entry.Refuse(ResultTypeNotFound);
  return mark;
}

}  // namespace VOVERAD019::Implementation
