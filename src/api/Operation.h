#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

bool OperationProcessLateRules(EntryHandle& handle, ResultType& result);
bool OperationConfigure(EntryHandle& handle, ResultType& result);
void OperationStart(EntryHandle& handle, ResultType& result);
UpdateStatus OperationUpdate(EntryHandle& handle, ResultType& result);
void OperationEnd(EntryHandle& handle, ResultType& result);
void OperationAbort(EntryHandle& handle, ResultType& result);
void OperationClear(EntryHandle& handle, ResultType& result);
bool OperationGetConfigured(EntryHandle& handle, ResultType& result);
bool OperationGetStarted(EntryHandle& handle, ResultType& result);
OperationType OperationGetType(EntryHandle& handle, ResultType& result);
void OperationGetMissedRelationships(EntryHandle& handle, int options, Array<MissedRelationshipData>&,
                                     ResultType& result);
int CreateOperationGetMissedRelationshipsOptions(EntryHandle& handle, ResultType& result);
void OperationGetMissedRelationshipsOptionsSetFindLevels(EntryHandle& handle, int options, const GeometricFindData&,
                                                         ResultType& result);
void OperationGetMissedRelationshipsOptionsSetCoPlaxisPlaneRefs(EntryHandle& handle, int options,
                                                                const Array<int>& references, ResultType& result);
void OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs(EntryHandle& handle, int options,
                                                                const Array<int>& references, ResultType& result);
void OperationGetMissedRelationshipsOptionsGetFindLevels(EntryHandle& handle, int options, GeometricFindData&,
                                                         ResultType& result);
int OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs(EntryHandle& handle, int options, Array<int>* references,
                                                               ResultType& result);
int OperationGetMissedRelationshipsOptionsGetCoPlaxisPlaneRefs(EntryHandle& handle, int options, Array<int>* references,
                                                               ResultType& result);
void OperationResetConfigure(EntryHandle& handle, ResultType& result);
void OperationPropagate(EntryHandle& handle, const Array<int>* references, ResultType& result);
void OperationGetOriginalFoundRelationships(EntryHandle& handle, int, Array<GeometricRelationshipData>&,
                                            ResultType& result);
UpdateStatus OperationSnapUpdate(EntryHandle& handle, const Array<Array<int>>& groups, int,
                                 Array<SnappingConditionStatus>* status, ResultType& result);
bool OperationPreviewConfigure(EntryHandle& handle, const OperationPreviewConfigureInputData& input, int,
                               ResultType& result);

}  // namespace VOVERAD019::Implementation
