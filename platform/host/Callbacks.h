#pragma once

#include "host/Names.h"

// The host's own functions, which finds, configures and updates call (slots/Callback.h sets them). The first argument
// is always the interaction. Any may ask questions of it, none may throw; slots/Callback.h says which may edit.

namespace QOR {

// Whether a relation that was found counts. The third entity is that of relations between three, else 0; instances are
// 0 in the part itself.
using AcceptRelationCallback = bool (*)(int interaction, int level, RelationType type, int fromEntity, int fromInstance,
                                        int toEntity, int toInstance, int otherEntity, int otherInstance);

// The host may change the groups of the relationship (slots/FoundRelationship.h).
using FoundRelationshipCallback = void (*)(int interaction, int foundRelationshipInformation);

// Faces that change have run into others, and some may vanish. The behaviour Stop stops the update; Preset, with which
// it comes, lets it go on. The second type tells of faces that lie apart.
using ClashCallback = void (*)(int interaction, ClashType type, Array<int>& changedFaces, Array<int>& hitFaces,
                               Array<int>& vanishingFaces, void* userData, ClashCallbackBehaviour* behaviour);

// Gives the body from which a rigid feature is made anew, in the kernel partition named, and may fill the mapping of
// its labels (slots/Mapping.h).
using FeatureProcedureCallback = void (*)(int interaction, int feature, int partition, int& toolBody, int& mappingData,
                                          ResultType& result);

// An update has moved a rigid feature. The first is called for those that moved, the second for all that it has
// touched. What these two and the next one write into the result is not read.
using FeatureTransformCallback = void (*)(int interaction, int feature, double transform[4][4], ResultType& result);
using FeaturePostApplyCallback = void (*)(int interaction, int feature, int toolBody, const double transform[4][4],
                                          bool moved, ResultType& result);

// A rigid feature is back on the body, made from what the `FeatureProcedureCallback` gave.
using FeatureRemakeCallback = void (*)(int interaction, int feature, int toolBody, int mappingData, int& newFeature,
                                       ResultType& result);

// Gives that body through the information (slots/RPF.h).
using ReplaceToolBodyCallback = FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body,
                                                                   int identifier, int partition, int rpfInformation);

// Complex features: the host takes the faces off the body, and puts them back when the update is done. `identifier` is
// the host's own number for the kind of feature.
using ComplexFeatureRemoveCallback = FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body,
                                                                        int identifier, int mappingData,
                                                                        int mappingData2);
using ComplexFeatureRecreateCallback = FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body,
                                                                          int identifier, int mappingData);

// Which of two is made anew first.
using ComplexFeaturePriorityCallback = FeaturePriority (*)(int interaction, int firstFeature, int secondFeature);

// Called in a configure: the host may make relations and rules that hold the feature, and lists them. It may not change
// the body.
using ComplexFeatureConstructionCallback =
    FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body, int identifier, Array<int>& objects,
                                       Array<Array<IntegerDoublePair>>& equations);

// The same for rigid features, in groups. `information` is 0, or the tag of the recreate information (slots/Feature.h).
using RigidFeatureRemoveCallback = FeatureProcedureCallbackStatus (*)(int interaction,
                                                                      const Array<Array<FeatureDefinitionData>>& groups,
                                                                      int information);
using RigidFeatureRecreateCallback = FeatureProcedureCallbackStatus (*)(
    int interaction, const Array<Array<FeatureDefinitionData>>& groups, int information);

// Surfaces that an update has changed: one replacement for each, 0 to decline it, or none at all.
using SurfaceExtensionCallback = SurfaceExtensionCallbackStatus (*)(int interaction, Array<SurfaceChangeData>& surfaces,
                                                                    int unread, Array<int>& replacements);

}  // namespace QOR
