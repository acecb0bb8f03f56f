/*
 * Declares the calls by which a host makes, finds, reads and changes references. Objects are named
 * by integer tags, lists go out through arrays, and failures are told through result, which
 * GetReferences alone does without.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateReference(EntryHandle& handle, int entity, int instance, ResultType& result);
int GetReferences(EntryHandle& handle, Array<int>* tags);
int ReferenceGetInstance(EntryHandle& handle, int reference, ResultType& result);
int ReferenceGetEntity(EntryHandle& handle, int reference, ResultType& result);
void ReferenceSetBehaviour(EntryHandle& handle, int reference, ReferenceBehaviour, ResultType& result);
ReferenceBehaviour ReferenceGetBehaviour(EntryHandle& handle, int reference, ResultType& result);
void ReferenceGetRules(EntryHandle& handle, int reference, Array<int>& tags, ResultType& result);
int ReferenceListObjects(EntryHandle& handle, int object, Array<int>* tags, ResultType& result);
int GetReference(EntryHandle& handle, int entity, int instance, ResultType& result);
int ReferenceListFeatures(EntryHandle& handle, int reference, Array<int>& tags, ResultType& result);
void ReferenceSetFeatures(EntryHandle& handle, int reference, const Array<int>& features, ResultType& result);
// The swap keeps the reference object and changes the entity behind it; deleteOld then removes the
// former entity, provided that the two differ.
void ReferenceSwapEntity(EntryHandle& handle, int reference, int newEntity, bool deleteOld, bool checkGeometry,
                         ResultType& result);

}  // namespace VOVERAD019::Implementation
