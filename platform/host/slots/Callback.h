#pragma once

// The host's functions that edits ask (Callbacks.h says what each is given and answers). Set them for each interaction,
// also after one was read from a file, and before its first mark: undo takes them back, too. Null ends a callback. In a
// callback, drags, updates, finds and rolls to marks are refused, as are changes of options that a call at work was
// given. Calls that change bodies at once, such as `DeleteFaces`, are there for taking features off and making them
// anew. While a find asks, they are refused, too, with all that changes objects (NotAllowed), but for options, the
// host's own data, and relations, dimensions, references and free geometry that the callback makes itself. Where no
// edit is staged, one can be, and configured later.

#include "host/Callbacks.h"
#include "host/Registration.h"

namespace QOR::slot {

// For finds.

// Whether a relation that was found counts. Only with the relation-based algorithm.
inline constexpr MainSlot<void(EntryHandle&, AcceptRelationCallback callback, ResultType&)>
    SetFindAcceptRelationCallback{55};
inline constexpr MainSlot<AcceptRelationCallback(EntryHandle&, ResultType&)> GetFindAcceptRelationCallback{56};

// The same for the class-based one: see FoundRelationship.h.
inline constexpr MainSlot<void(EntryHandle&, FoundRelationshipCallback callback, ResultType&)>
    SetFoundRelationshipCallback{655};
inline constexpr MainSlot<FoundRelationshipCallback(EntryHandle&, ResultType&)> GetFoundRelationshipCallback{656};

// For features (Feature.h).

// Rigid features move without it as long as they have all their faces. When some are lost, and for
// `EditProceduralFeature`, this one or `SetReplaceToolBodyCallback` is needed.
inline constexpr MainSlot<void(EntryHandle&, FeatureProcedureCallback callback, ResultType&)>
    SetFeatureProcedureCallback{322};
inline constexpr MainSlot<FeatureProcedureCallback(EntryHandle&, ResultType&)> GetFeatureProcedureCallback{323};

inline constexpr MainSlot<void(EntryHandle&, FeatureTransformCallback callback, ResultType&)>
    SetFeatureTransformCallback{324};
inline constexpr MainSlot<FeatureTransformCallback(EntryHandle&, ResultType&)> GetFeatureTransformCallback{325};
inline constexpr MainSlot<void(EntryHandle&, FeaturePostApplyCallback callback, ResultType&)>
    SetFeaturePostApplyCallback{460};
inline constexpr MainSlot<FeaturePostApplyCallback(EntryHandle&, ResultType&)> GetFeaturePostApplyCallback{461};
inline constexpr MainSlot<void(EntryHandle&, FeatureRemakeCallback callback, ResultType&)> SetFeatureRemakeCallback{
    399};
// What `recreate` puts back, it names anew with `MakeFeature`. `priority` and `construction` may be null.
inline constexpr MainSlot<void(EntryHandle&, ComplexFeatureRemoveCallback remove,
                               ComplexFeatureRecreateCallback recreate, ComplexFeaturePriorityCallback priority,
                               ComplexFeatureConstructionCallback construction, ResultType&)>
    SetComplexProceduralFeatureCallbacks{397};
inline constexpr MainSlot<void(EntryHandle&, ComplexFeatureRemoveCallback* remove,
                               ComplexFeatureRecreateCallback* recreate, ComplexFeaturePriorityCallback* priority,
                               ComplexFeatureConstructionCallback* construction, ResultType&)>
    GetComplexFeatureProcedureCallbacks{398};
inline constexpr MainSlot<void(EntryHandle&, RigidFeatureRemoveCallback remove, RigidFeatureRecreateCallback recreate,
                               ResultType&)>
    SetRigidProceduralFeatureRemoveRecreateCallbacks{769};
inline constexpr MainSlot<void(EntryHandle&, RigidFeatureRemoveCallback* remove, RigidFeatureRecreateCallback* recreate,
                               ResultType&)>
    GetRigidFeatureProcedureCallbacks{770};
inline constexpr MainSlot<void(EntryHandle&, ReplaceToolBodyCallback callback, ResultType&)> SetReplaceToolBodyCallback{
    537};
inline constexpr MainSlot<ReplaceToolBodyCallback(EntryHandle&, ResultType&)> GetReplaceToolBodyCallback{538};

// For updates.

// What to do when faces run into others. `name` must live as long as the callback.
inline constexpr MainSlot<void(EntryHandle&, ClashCallback callback, void* userData, const char* name, ResultType&)>
    SetClashCallback{481};
inline constexpr MainSlot<ClashCallback(EntryHandle&, void*& userData, const char*& name, ResultType&)>
    GetClashCallback{482};

// Offers other surfaces for those that an update has changed.
inline constexpr MainSlot<void(EntryHandle&, SurfaceExtensionCallback callback, ResultType&)>
    SetSurfaceExtensionCallback{587};
inline constexpr MainSlot<SurfaceExtensionCallback(EntryHandle&, ResultType&)> GetSurfaceExtensionCallback{588};

}  // namespace QOR::slot
