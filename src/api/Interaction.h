/*
 * Declares the calls on whole interactions that the host's interface leads to. An interaction is
 * named in one of three ways: by a handle, by the interface, or by its bare tag where two are
 * compared. Failures come back through result, while the returned value carries the tag, count or
 * answer.
 */
#pragma once

#include <string>

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// Gives 0 on failure. The result must come in as a success, or nothing is made; this holds for the
// calls that load from a file or snapshot too.
int CreateInteraction(Version version, ResultType& result);
int DebugCreateFromFile(Version version, const char* file, ResultType& result);
void DestroyInteraction(EntryHandle& handle);
UpdateStatus Update(EntryHandle& handle, ResultType& result);
bool DebugCompare(EntryHandle& handle, int otherInteraction, InteractionCompareType type, std::string* error,
                  ResultType& result);
int GetNextEntityId(EntryHandle& handle, ResultType& result);
void DebugSaveToFile(EntryHandle& handle, const char* file, ResultType& result);
bool DebugCompareWithTolerance(EntryHandle& handle, int otherInteraction, double tolerance, InteractionCompareType type,
                               std::string* error, ResultType& result);
void DebugCreateMultipleFromFile(Version version, const char* file, Array<int>& tags, ResultType& result);
// True when no issue was found. The details may be left out with null, and the unnamed number is
// not read.
bool CheckItems(EntryHandle& handle, const Array<int>& items, const Array<CheckItemType>& kinds, int, CheckResult*,
                ResultType& result);
// The unnamed number and pointer must be 0 and null, or the call is refused.
bool ComputeChangeableEntities(EntryHandle& handle, int, void*, Array<int>* entities, ResultType& result);
void ClearInteractions();
int GetInteractionPartitions(EntryHandle& handle, Array<int>* tags, ResultType& result);
void ClearInteraction(EntryHandle& handle, ResultType& result);
void InteractionInstallInterface(EntryHandle& handle, ResultType& result);
bool InteractionCompare(int firstInteraction, int secondInteraction, InteractionCompareType, ResultType& result);
bool GetSnapshot(Interface& iface, SnapshotRepresentation& snapshot, ResultType& result);
int CreateInteractionFromSnapshot(Version version, SnapshotRepresentation& snapshot, ResultType& result);
int GetQORPartition(Interface& iface, ResultType& result);
bool IsSurfaceExtensionCallbackSet(Interface& iface, ResultType& result);
bool IsRPFRemoveRecreateCallbacksSet(Interface& iface, ResultType& result);

}  // namespace VOVERAD019::Implementation
