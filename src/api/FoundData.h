/*
 * Declares the calls by which the host reads and changes one found data, named by the int
 * foundData that follows the handle. Single answers come back as return values, lists and larger
 * data through reference parameters, and the outcome through result. State is held apart for the
 * found data, for its value and for one member of it.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

FoundDataType FoundDataGetType(EntryHandle& handle, int foundData, ResultType& result);
FoundDataState FoundDataGetState(EntryHandle& handle, int foundData, ResultType& result);
void FoundDataSetState(EntryHandle& handle, int foundData, FoundDataState, ResultType& result);
bool FoundDataGetWasFound(EntryHandle& handle, int foundData, ResultType& result);
int FoundDataGetObject(EntryHandle& handle, int foundData, ResultType& result);
int FoundDataGetLevel(EntryHandle& handle, int foundData, ResultType& result);
// Both sides and the thickness come back through the references, since nothing is returned.
void FoundDataGetShell(EntryHandle& handle, int foundData, Array<int>& side1, Array<int>& side2, double& thickness,
                       ResultType& result);
int FoundDataGetCallbackFeature(EntryHandle& handle, int foundData, ResultType& result);
// A member is named by entity and instance together, the same pair that the getter below takes.
void FoundDataSetMemberState(EntryHandle& handle, int foundData, int entity, int instance, FoundDataState,
                             ResultType& result);
FoundDataState FoundDataGetMemberState(EntryHandle& handle, int foundData, int entity, int instance,
                                       ResultType& result);
int FoundDataCreateEquivalenceClass(EntryHandle& handle, int foundData, EquivalenceClassType, long long unread,
                                    ResultType& result);
void FoundDataGetOffset(EntryHandle& handle, int foundData, OffsetClusterData&, ResultType& result);
void FoundDataGetChamferChain(EntryHandle& handle, int foundData, Array<ChamferData>&, ResultType& result);
bool FoundDataGetIsImpure(EntryHandle& handle, int foundData, ResultType& result);
void FoundDataSetValueState(EntryHandle& handle, int foundData, FoundDataState, ResultType& result);
FoundDataState FoundDataGetValueState(EntryHandle& handle, int foundData, ResultType& result);

}  // namespace VOVERAD019::Implementation
