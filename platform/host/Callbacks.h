#pragma once

#include "host/Names.h"

// What a host hands in to be called back. Null stands for none; the first argument is the interaction.

namespace QOR {

using AcceptRelationCallback = bool (*)(int interaction, int level, RelationType, int fromEntity, int fromInstance,
                                        int toEntity, int toInstance, int otherEntity, int otherInstance);
using FoundRelationshipCallback = void (*)(int interaction, int foundRelationshipInformation);
using ClashCallback = void (*)(int interaction, ClashType, Array<int>&, Array<int>&, Array<int>&, void* userData,
                               ClashCallbackBehaviour*);

using FeatureProcedureCallback = void (*)(int interaction, int feature, int partition, int& toolBody, int& mappingData,
                                          ResultType&);
using FeatureTransformCallback = void (*)(int interaction, int feature, double transform[4][4], ResultType&);
using FeaturePostApplyCallback = void (*)(int interaction, int feature, int toolBody, const double transform[4][4],
                                          bool moved, ResultType&);
using FeatureRemakeCallback = void (*)(int interaction, int feature, int toolBody, int mappingData, int& newFeature,
                                       ResultType&);

using ReplaceToolBodyCallback = FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body,
                                                                   int identifier, int partition, int rpfInformation);
using ComplexFeatureRemoveCallback = FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body,
                                                                        int identifier, int mappingData,
                                                                        int mappingData2);
using ComplexFeatureRecreateCallback = FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body,
                                                                          int identifier, int mappingData);
using ComplexFeaturePriorityCallback = FeaturePriority (*)(int interaction, int a, int b);
using ComplexFeatureConstructionCallback =
    FeatureProcedureCallbackStatus (*)(int interaction, int feature, int body, int identifier, Array<int>& objects,
                                       Array<Array<IntegerDoublePair>>& equations);

// `information` is 0, or the tag of the recreate information.
using RigidFeatureRemoveCallback = FeatureProcedureCallbackStatus (*)(int interaction,
                                                                      const Array<Array<FeatureDefinitionData>>& groups,
                                                                      int information);
using RigidFeatureRecreateCallback = FeatureProcedureCallbackStatus (*)(
    int interaction, const Array<Array<FeatureDefinitionData>>& groups, int information);

// One replacement for each surface sent, 0 to decline it, or none at all.
using SurfaceExtensionCallback = SurfaceExtensionCallbackStatus (*)(int interaction, Array<SurfaceChangeData>&, int,
                                                                    Array<int>& replacements);

}  // namespace QOR
