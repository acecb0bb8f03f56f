/*
 * Declares the host's calls on tagged objects. An int named object or tag is a tag, not an id:
 * ObjectFindFromId and GetTagFromId lead from id to tag, ObjectGetId and TaggedEntityGetId the
 * other way. Calls that list tags fill an array and return the count.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void DestroyObject(EntryHandle& handle, int object, ResultType& result);
ObjectType GetObjectType(EntryHandle& handle, int tag, ResultType& result);
void ObjectSetApplicationData(EntryHandle& handle, int object, long long data, ResultType& result);
long long ObjectGetApplicationData(EntryHandle& handle, int object, ResultType& result);
int ObjectGetId(EntryHandle& handle, int object, ResultType& result);
int ObjectFindFromId(EntryHandle& handle, int id, ResultType& result);
int GetObjectsOfType(EntryHandle& handle, ObjectType, Array<int>* tags, ResultType& result);
int GetAllTaggedEntities(EntryHandle& handle, Array<int>* tags, ResultType& result);
int ObjectGetFoundData(EntryHandle& handle, int object, ResultType& result);
void DestroyUnusedReferences(EntryHandle& handle, ResultType& result);
int ObjectGetUsers(EntryHandle& handle, int object, Array<int>* users, ResultType& result);
void ObjectSetApplicationString(EntryHandle& handle, int object, const char* text, ResultType& result);
const char* ObjectGetApplicationString(EntryHandle& handle, int object, ResultType& result);
// Answered by DebugIsObjectSatisfied, so a change to that function changes this call too.
bool ObjectIsSatisfied(EntryHandle& handle, int object, ResultType& result);
void ObjectSetApplicationProperty(EntryHandle& handle, int object, int property, bool on, ResultType& result);
bool ObjectHasApplicationProperty(EntryHandle& handle, int object, int property, ResultType& result);
// From here on the calls take an Interface in place of an EntryHandle and work without an
// EntryScope.
int GetTagFromId(Interface& iface, int entityId, ResultType& result);
int TaggedEntityGetId(Interface& iface, int object, ResultType& result);
// False means that the object keeps the id it had, with the reason in result.
bool TaggedEntitySetId(Interface& iface, int object, int entityId, ResultType& result);
int TaggedEntityGetIdAgain(Interface& iface, int object, ResultType& result);

}  // namespace VOVERAD019::Implementation
