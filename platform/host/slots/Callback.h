#pragma once

#include "host/Callbacks.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, AcceptRelationCallback, ResultType&)> SetFindAcceptRelationCallback{55};
inline constexpr MainSlot<AcceptRelationCallback(EntryHandle&, ResultType&)> GetFindAcceptRelationCallback{56};
inline constexpr MainSlot<void(EntryHandle&, FeatureProcedureCallback, ResultType&)> SetFeatureProcedureCallback{322};
inline constexpr MainSlot<FeatureProcedureCallback(EntryHandle&, ResultType&)> GetFeatureProcedureCallback{323};
inline constexpr MainSlot<void(EntryHandle&, FeatureTransformCallback, ResultType&)> SetFeatureTransformCallback{324};
inline constexpr MainSlot<FeatureTransformCallback(EntryHandle&, ResultType&)> GetFeatureTransformCallback{325};
inline constexpr MainSlot<void(EntryHandle&, ComplexFeatureRemoveCallback, ComplexFeatureRecreateCallback,
                               ComplexFeaturePriorityCallback, ComplexFeatureConstructionCallback, ResultType&)>
    SetComplexProceduralFeatureCallbacks{397};
inline constexpr MainSlot<void(EntryHandle&, ComplexFeatureRemoveCallback*, ComplexFeatureRecreateCallback*,
                               ComplexFeaturePriorityCallback*, ComplexFeatureConstructionCallback*, ResultType&)>
    GetComplexFeatureProcedureCallbacks{398};
inline constexpr MainSlot<void(EntryHandle&, FeatureRemakeCallback, ResultType&)> SetFeatureRemakeCallback{399};
inline constexpr MainSlot<void(EntryHandle&, FeaturePostApplyCallback, ResultType&)> SetFeaturePostApplyCallback{460};
inline constexpr MainSlot<FeaturePostApplyCallback(EntryHandle&, ResultType&)> GetFeaturePostApplyCallback{461};
inline constexpr MainSlot<void(EntryHandle&, ClashCallback, void* userData, const char* text, ResultType&)>
    SetClashCallback{481};
inline constexpr MainSlot<ClashCallback(EntryHandle&, void*& userData, const char*& text, ResultType&)>
    GetClashCallback{482};
inline constexpr MainSlot<void(EntryHandle&, ReplaceToolBodyCallback, ResultType&)> SetReplaceToolBodyCallback{537};
inline constexpr MainSlot<ReplaceToolBodyCallback(EntryHandle&, ResultType&)> GetReplaceToolBodyCallback{538};
inline constexpr MainSlot<void(EntryHandle&, SurfaceExtensionCallback, ResultType&)> SetSurfaceExtensionCallback{587};
inline constexpr MainSlot<SurfaceExtensionCallback(EntryHandle&, ResultType&)> GetSurfaceExtensionCallback{588};
inline constexpr MainSlot<void(EntryHandle&, FoundRelationshipCallback, ResultType&)> SetFoundRelationshipCallback{655};
inline constexpr MainSlot<FoundRelationshipCallback(EntryHandle&, ResultType&)> GetFoundRelationshipCallback{656};
inline constexpr MainSlot<void(EntryHandle&, RigidFeatureRemoveCallback, RigidFeatureRecreateCallback, ResultType&)>
    SetRigidProceduralFeatureRemoveRecreateCallbacks{769};
inline constexpr MainSlot<void(EntryHandle&, RigidFeatureRemoveCallback*, RigidFeatureRecreateCallback*, ResultType&)>
    GetRigidFeatureProcedureCallbacks{770};

}  // namespace QOR::slot
