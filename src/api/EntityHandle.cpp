#include "interaction/EntityHandle.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019::Implementation {
namespace {

using Handles = VOVERAD019::EntityHandle;

// Handles are the toolkit's, so that their questions need no more than its version. What is no handle answers 0.
int Ask(EntryHandle& handle, int entityHandle, int (*ask)(Version, int, ResultType*), ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entityHandle);
  return entry ? ask(BaseOf(entry)->GetInterfaceVersion(), entityHandle, nullptr) : 0;
}

bool CanHaveHandles(EntityClass item) {
  return (item >= EntityClass::Region && item <= EntityClass::Vertex) || item == EntityClass::Plate ||
         item == EntityClass::Joint || item == EntityClass::Feature;
}

}  // namespace

int MakeEntityHandle(EntryHandle& handle, const Array<int>& entities, int type, int identifier, int,
                     ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (!entry) return 0;
  result = ResultTypeSuccess;
  const int made =
      Handles::DoMakeEntityHandle(BaseOf(entry)->GetInterfaceVersion(), FromHost(entities), type, identifier, &result);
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
  const EntryScope entry(handle, result);
  entry.See(entityHandle);
  if (entry) Handles::DoDeleteEntityHandle(BaseOf(entry)->GetInterfaceVersion(), entityHandle, &result);
}

// What the array held stays in it.
int EntityHandleGetEntities(EntryHandle& handle, int entityHandle, int, Array<int>& entities, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entityHandle);
  if (!entry) return 0;
  std::vector<int> found;
  Handles::DoEntityHandleGetEntities(BaseOf(entry)->GetInterfaceVersion(), entityHandle, found, nullptr);
  AppendToHost(found, &entities);
  return static_cast<int>(found.size());
}

int EntityGetEntityHandles(EntryHandle& handle, int entity, int, Array<int>* handles, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  const Version version = BaseOf(entry)->GetInterfaceVersion();
  if (!CanHaveHandles(KYMUtils::AskItemEntityClass(version, entity))) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  std::vector<int> found;
  Handles::DoEntityGetEntityHandles(version, entity, &found, nullptr);
  ToHost(found, handles);
  return static_cast<int>(found.size());
}

int BodyGetEntityHandles(EntryHandle& handle, int body, int, int identifier, Array<int>* handles, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  std::vector<int> found;
  Handles::DoBodyGetEntityHandles(BaseOf(entry)->GetInterfaceVersion(), QORBody::FromTag(body), identifier, &found,
                                  nullptr);
  ToHost(found, handles);
  return static_cast<int>(found.size());
}

}  // namespace VOVERAD019::Implementation
