#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void MakeConstructionBody(EntryHandle& handle, int mainBody, int constructionBody, int, ResultType& result);
int MakeEntityHandle(EntryHandle& handle, const Array<int>& entities, int type, int identifier, int,
                     ResultType& result);
int EntityHandleGetEntities(EntryHandle& handle, int entityHandle, int, Array<int>& tags, ResultType& result);
int EntityHandleGetIdentifier(EntryHandle& handle, int entityHandle, int, ResultType& result);
int EntityHandleGetType(EntryHandle& handle, int entityHandle, int, ResultType& result);
int EntityGetEntityHandles(EntryHandle& handle, int entity, int, Array<int>* handles, ResultType& result);
int BodyGetEntityHandles(EntryHandle& handle, int body, int, int identifier, Array<int>* handles, ResultType& result);
void DeleteEntityHandle(EntryHandle& handle, int entityHandle, int, ResultType& result);

}  // namespace VOVERAD019::Implementation
