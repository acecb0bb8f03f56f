/*
 * Declares the calls through which the host creates, queries and changes equivalence classes.
 * Classes, members and instances go by int numbers, not by pointers to objects. The entry handle
 * comes first and result last in each call, so a failure can be told even where the function
 * returns nothing. Lists to be read are const, while lists to be filled are passed as pointers.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// The instances come as a pointer here but as a reference in EquivalenceClassSplit, where the
// caller must therefore have a list to hand over, even if it is an empty one.
int CreateEquivalenceClass(EntryHandle& handle, EquivalenceClassType, const Array<int>& members,
                           const Array<int>* instances, ResultType& result);
int GetEquivalenceClassCount(EntryHandle& handle, ResultType& result);
int GetEquivalenceClass(EntryHandle& handle, int index, ResultType& result);
int EquivalenceClassGetMembers(EntryHandle& handle, int equivalenceClass, Array<int>* members, Array<int>* instances,
                               ResultType& result);
int EquivalenceClassGetUsingClasses(EntryHandle& handle, int classOrReference, Array<int>* classes,
                                    Array<int>* instances, ResultType& result);
EquivalenceClassType EquivalenceClassGetType(EntryHandle& handle, int equivalenceClass, ResultType& result);
int EquivalenceClassGetHeadReference(EntryHandle& handle, int equivalenceClass, ResultType& result);
int EquivalenceClassCreateHeadReference(EntryHandle& handle, int equivalenceClass, ResultType& result);
void EquivalenceClassAddMember(EntryHandle& handle, int equivalenceClass, int member, int instance, ResultType& result);
void EquivalenceClassRemoveMember(EntryHandle& handle, int equivalenceClass, int member, int instance,
                                  ResultType& result);
void EquivalenceClassMerge(EntryHandle& handle, int equivalenceClass, int otherClass, ResultType& result);
int EquivalenceClassSplit(EntryHandle& handle, int equivalenceClass, const Array<int>& members,
                          const Array<int>& instances, ResultType& result);
int EquivalenceClassGetUsingClassesBeforeFind(EntryHandle& handle, int classOrReference, Array<int>* classes,
                                              Array<int>* instances, ResultType& result);
int EquivalenceClassGetRedundantMembers(EntryHandle& handle, int equivalenceClass, Array<int>* entities,
                                        Array<int>* instances, ResultType& result);
// The pointer carries no length, so caller and callee must agree on how many doubles a direction
// has. The getter writes into the caller's memory; the setter below only reads it.
void EquivalenceClassGetSameProjectionDirection(EntryHandle& handle, int equivalenceClass, double* direction,
                                                ResultType& result);
void EquivalenceClassSetSameProjectionDirection(EntryHandle& handle, int equivalenceClass, const double* direction,
                                                ResultType& result);

}  // namespace VOVERAD019::Implementation
