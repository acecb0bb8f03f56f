#include "interaction/EntityHandle.h"

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/Interaction.h"

namespace VOVERAD019::Implementation {
namespace {

using Handles = VOVERAD019::EntityHandle;

// Handles are the toolkit's, so that their questions need no more than its version.
template <class Answer>
Answer Ask(EntryHandle& handle, int entityHandle, Answer (*ask)(Version, int, ResultType*), ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entityHandle);
  return entry ? ask(entry->GetInterfaceVersion(), entityHandle, &result) : Answer();
}

}  // namespace

int MakeEntityHandle(EntryHandle& handle, const Array<int>& entities, int type, int identifier, int,
                     ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (!entry) return 0;
  result = ResultTypeSuccess;
  const int made =
      Handles::DoMakeEntityHandle(entry->GetInterfaceVersion(), FromHost(entities), type, identifier, &result);
  if (!made) entry.Refuse(ResultTypeFailed);
  return made;
}

int EntityHandleGetType(EntryHandle& handle, int entityHandle, int, ResultType& result) {
  return Ask(handle, entityHandle, &Handles::DoEntityHandleGetType, result);
}

int EntityHandleGetIdentifier(EntryHandle& handle, int entityHandle, int, ResultType& result) {
  return Ask(handle, entityHandle, &Handles::DoEntityHandleGetIdentifier, result);
}

void DeleteEntityHandle(EntryHandle& handle, int entityHandle, int, ResultType& result) {
  Ask(handle, entityHandle, &Handles::DoDeleteEntityHandle, result);
}

int BodyGetEntityHandles(EntryHandle& handle, int body, int, int identifier, Array<int>* handles, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  std::vector<int> found;
  Handles::DoBodyGetEntityHandles(entry->GetInterfaceVersion(), QORBody::FromTag(body), identifier, &found, nullptr);
  ToHost(found, handles);
  return static_cast<int>(found.size());
}

}  // namespace VOVERAD019::Implementation
