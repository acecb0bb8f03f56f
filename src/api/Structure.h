/*
 * Lets a host read and edit structures, mirrors and rigid groups of objects by integer tags.
 * Callers pass an EntryHandle and receive the outcome in result, so a returned tag or a filled
 * array means something only once result has been looked at. Arrays passed as const references are
 * inputs, while the other arrays are there to be filled.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void ObjectGetRelatedStructureObjects(EntryHandle& handle, int object, Array<int>& objects, ResultType& result);
void StructureObjectGetMembers(EntryHandle& handle, int object, Array<int>& tags, ResultType& result);
void StructureObjectSetBehaviour(EntryHandle& handle, int object, int otherObject, StructureObjectBehaviourType,
                                 ResultType& result);
// otherObject is an output here. It is set to zero first and stays zero when the behaviour points
// to no object or the call fails.
StructureObjectBehaviourType StructureObjectGetBehaviour(EntryHandle& handle, int object, int& otherObject,
                                                         ResultType& result);
int CreateMirror(EntryHandle& handle, int planeReference, const Array<int>& side1, const Array<int>& side2,
                 ResultType& result);
int MirrorGetObjects(EntryHandle& handle, int mirror, int& planeReference, Array<int>& side1, Array<int>& side2,
                     ResultType& result);
void StructureSetRigidObjectGroups(EntryHandle& handle, const Array<Array<int>>& groups, ResultType& result);
void StructureGetRigidObjectGroups(EntryHandle& handle, int object, Array<Array<int>>&, ResultType& result);
void StructureGetImpliedRigidObjectGroups(EntryHandle& handle, int object, Array<Array<int>>&, ResultType& result);
void ObjectGetTopLevelStructureMembers(EntryHandle& handle, int object, Array<int>& members, ResultType& result);
void ObjectGetTopLevelParents(EntryHandle& handle, int object, Array<int>& parents, ResultType& result);
void StructureObjectGetLeafReferences(EntryHandle& handle, int object, Array<int>& tags, ResultType& result);
void StructureStandardise(EntryHandle& handle, int, Array<int>& first, Array<int>& second, int, ResultType& result);

}  // namespace VOVERAD019::Implementation
