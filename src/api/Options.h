/*
 * Declares the entries that write and read single settings of whatever the EntryHandle stands for;
 * no tag is passed, so the handle alone says what is configured. A setter returns nothing and a
 * getter returns the setting itself, which leaves the ResultType at the end of each signature as
 * the one place for an error. A caller who must tell a failed read from a setting that happens to
 * equal the returned value has to look there. The detach data is the exception in form: it travels
 * by reference in both directions.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// Its getter stands below the dragging entries, not beside it as in the later pairs. A double can
// also hold NaN or an infinity, and the signature rules out neither, so check the result after
// setting a computed tolerance.
void SetModellingTolerance(EntryHandle& handle, double value, ResultType& result);
// For this and the other bool settings C++ converts numbers silently: a 2 passed as value arrives
// as true, and an enumerator of an unscoped enumeration does the same.
void SetExactDragging(EntryHandle& handle, bool value, ResultType& result);
bool GetExactDragging(EntryHandle& handle, ResultType& result);
// Shares the type StepFaceType with SetStepFaceType further down. The compiler can't tell a mix-up
// of the two settings, so a call has to be checked by the name of the function.
void SetStepFaceTypeDragging(EntryHandle& handle, StepFaceType value, ResultType& result);
StepFaceType GetStepFaceTypeDragging(EntryHandle& handle, ResultType& result);
double GetModellingTolerance(EntryHandle& handle, ResultType& result);
void SetAdaptiveLiftMode(EntryHandle& handle, bool value, ResultType& result);
bool GetAdaptiveLiftMode(EntryHandle& handle, ResultType& result);
void SetIncludeMutuallyDependentBlends(EntryHandle& handle, bool value, ResultType& result);
bool GetIncludeMutuallyDependentBlends(EntryHandle& handle, ResultType& result);
void SetPreviewMode(EntryHandle& handle, PreviewMode value, ResultType& result);
PreviewMode GetPreviewMode(EntryHandle& handle, ResultType& result);
void SetSolutionDataMode(EntryHandle& handle, SolutionDataMode value, ResultType& result);
SolutionDataMode GetSolutionDataMode(EntryHandle& handle, ResultType& result);
void SetGrowFaceType(EntryHandle& handle, GrowFaceType value, ResultType& result);
GrowFaceType GetGrowFaceType(EntryHandle& handle, ResultType& result);
void SetBetweenStatusChecking(EntryHandle& handle, bool value, ResultType& result);
bool GetBetweenStatusChecking(EntryHandle& handle, ResultType& result);
void SetCreateFoundDataOption(EntryHandle& handle, CreateFoundDataType value, ResultType& result);
CreateFoundDataType GetCreateFoundDataOption(EntryHandle& handle, ResultType& result);
void SetRepairDistantClashMode(EntryHandle& handle, RepairDistantClashMode value, ResultType& result);
RepairDistantClashMode GetRepairDistantClashMode(EntryHandle& handle, ResultType& result);
void SetStepFaceType(EntryHandle& handle, StepFaceType value, ResultType& result);
StepFaceType GetStepFaceType(EntryHandle& handle, ResultType& result);
void SetDiscoveredCPFUpdateBehaviour(EntryHandle& handle, DiscoveredCPFUpdateBehaviourType value, ResultType& result);
DiscoveredCPFUpdateBehaviourType GetDiscoveredCPFUpdateBehaviour(EntryHandle& handle, ResultType& result);
void SetMergeFaces(EntryHandle& handle, bool value, ResultType& result);
bool GetMergeFaces(EntryHandle& handle, ResultType& result);
void SetConfigureSolveChecking(EntryHandle& handle, bool value, ResultType& result);
bool GetConfigureSolveChecking(EntryHandle& handle, ResultType& result);
// A long long has at least 64 bits and carries no ownership. A caller who packs an address into it
// converts it both ways himself and keeps the object behind it alive.
void SetFoundRelationshipCallbackData(EntryHandle& handle, long long value, ResultType& result);
long long GetFoundRelationshipCallbackData(EntryHandle& handle, ResultType& result);
// The switch, the automatic type and the radius ratio are three settings with a call each.
// Changing them together takes three calls, and so three results to look at.
void SetUseBlendRadiusChangeBehaviourControl(EntryHandle& handle, bool value, ResultType& result);
bool GetUseBlendRadiusChangeBehaviourControl(EntryHandle& handle, ResultType& result);
void SetBlendRadiusChangeBehaviourAutomaticType(EntryHandle& handle, BlendRadiusChangeBehaviourAutomaticType value,
                                                ResultType& result);
BlendRadiusChangeBehaviourAutomaticType GetBlendRadiusChangeBehaviourAutomaticType(EntryHandle& handle,
                                                                                   ResultType& result);
void SetBlendRadiusChangeBehaviourAutomaticRadiusRatio(EntryHandle& handle, double value, ResultType& result);
double GetBlendRadiusChangeBehaviourAutomaticRadiusRatio(EntryHandle& handle, ResultType& result);
void SetAllowCallbackBendConstructions(EntryHandle& handle, bool value, ResultType& result);
bool GetAllowCallbackBendConstructions(EntryHandle& handle, ResultType& result);
void SetAllowSelfIntersectingProfileBodies(EntryHandle& handle, bool value, ResultType& result);
bool GetAllowSelfIntersectingProfileBodies(EntryHandle& handle, ResultType& result);
void SetSmallChangeReportingFlag(EntryHandle& handle, bool value, ResultType& result);
bool GetSmallChangeReportingFlag(EntryHandle& handle, ResultType& result);
void SetUpdateMethod(EntryHandle& handle, UpdateMethod value, ResultType& result);
UpdateMethod GetUpdateMethod(EntryHandle& handle, ResultType& result);
void SetRPFFeaturesMultibodySupportFlag(EntryHandle& handle, bool value, ResultType& result);
bool GetRPFFeaturesMultibodySupportFlag(EntryHandle& handle, ResultType& result);
void SetPositionContourFlangeBends(EntryHandle& handle, bool value, ResultType& result);
bool GetPositionContourFlangeBends(EntryHandle& handle, ResultType& result);
// This type matters outside solving too: CreateInstance asks the interaction for its
// ProfileSolverType and refuses with ResultTypeNotAllowed when that is ProfileSolverType2D.
void SetProfileSolverType(EntryHandle& handle, ProfileSolverType value, ResultType& result);
ProfileSolverType GetProfileSolverType(EntryHandle& handle, ResultType& result);
void SetUpdateSteppingMode(EntryHandle& handle, UpdateSteppingMode value, ResultType& result);
UpdateSteppingMode GetUpdateSteppingMode(EntryHandle& handle, ResultType& result);
void SetOperationDetachMode(EntryHandle& handle, OperationDetachMode value, ResultType& result);
OperationDetachMode GetOperationDetachMode(EntryHandle& handle, ResultType& result);
// The data is taken by const reference, apart from the mode above, which has its own pair of
// entries.
void SetOperationDetachData(EntryHandle& handle, const OperationDetachData& data, ResultType& result);
// Fills an object of the caller instead of returning one. Give it known values first, since the
// signature doesn't promise that a failed call writes to it.
void GetOperationDetachData(EntryHandle& handle, OperationDetachData& data, ResultType& result);

}  // namespace VOVERAD019::Implementation
