/*
 * Declares the setters and getters for the callbacks through which the host takes part in the work
 * of the interaction. Single callbacks are returned by value, and groups are written through
 * pointers. Clash callbacks also carry user data and a text.
 */
#pragma once

#include "host/Callbacks.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// This one and FoundRelationshipCallback belong to the geometric find options, the others to the
// interaction itself.
void SetFindAcceptRelationCallback(EntryHandle& handle, AcceptRelationCallback, ResultType& result);
AcceptRelationCallback GetFindAcceptRelationCallback(EntryHandle& handle, ResultType& result);
void SetFeatureProcedureCallback(EntryHandle& handle, FeatureProcedureCallback, ResultType& result);
FeatureProcedureCallback GetFeatureProcedureCallback(EntryHandle& handle, ResultType& result);
void SetFeatureTransformCallback(EntryHandle& handle, FeatureTransformCallback, ResultType& result);
FeatureTransformCallback GetFeatureTransformCallback(EntryHandle& handle, ResultType& result);
// The order is remove, recreate, priority, construction, and the getter below uses the same order.
void SetComplexProceduralFeatureCallbacks(EntryHandle& handle, ComplexFeatureRemoveCallback,
                                          ComplexFeatureRecreateCallback, ComplexFeaturePriorityCallback,
                                          ComplexFeatureConstructionCallback, ResultType& result);
// A null pointer leaves that callback out of the answer.
void GetComplexFeatureProcedureCallbacks(EntryHandle& handle, ComplexFeatureRemoveCallback*,
                                         ComplexFeatureRecreateCallback*, ComplexFeaturePriorityCallback*,
                                         ComplexFeatureConstructionCallback*, ResultType& result);
// This callback can be set but has no getter here.
void SetFeatureRemakeCallback(EntryHandle& handle, FeatureRemakeCallback, ResultType& result);
void SetFeaturePostApplyCallback(EntryHandle& handle, FeaturePostApplyCallback, ResultType& result);
FeaturePostApplyCallback GetFeaturePostApplyCallback(EntryHandle& handle, ResultType& result);
void SetClashCallback(EntryHandle& handle, ClashCallback, void* userData, const char* text, ResultType& result);
// The callback is the return value, and what was registered with it comes back through the two
// references.
ClashCallback GetClashCallback(EntryHandle& handle, void*& userData, const char*& text, ResultType& result);
void SetReplaceToolBodyCallback(EntryHandle& handle, ReplaceToolBodyCallback, ResultType& result);
ReplaceToolBodyCallback GetReplaceToolBodyCallback(EntryHandle& handle, ResultType& result);
// Setting is subject to the condition that the interaction has no profiles.
void SetSurfaceExtensionCallback(EntryHandle& handle, SurfaceExtensionCallback, ResultType& result);
SurfaceExtensionCallback GetSurfaceExtensionCallback(EntryHandle& handle, ResultType& result);
void SetFoundRelationshipCallback(EntryHandle& handle, FoundRelationshipCallback, ResultType& result);
FoundRelationshipCallback GetFoundRelationshipCallback(EntryHandle& handle, ResultType& result);
void SetRigidProceduralFeatureRemoveRecreateCallbacks(EntryHandle& handle, RigidFeatureRemoveCallback,
                                                      RigidFeatureRecreateCallback, ResultType& result);
// Either pointer may be null if only the other callback is wanted.
void GetRigidFeatureProcedureCallbacks(EntryHandle& handle, RigidFeatureRemoveCallback*, RigidFeatureRecreateCallback*,
                                       ResultType& result);

}  // namespace VOVERAD019::Implementation
