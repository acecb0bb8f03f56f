#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateMakeFeatureOptions{307};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& underFaces, const Array<int>& underLabels,
                               int canonicalUnders, ResultType&)>
    MakeFeatureOptionsSetUnders{308};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, Array<int>& labels, int, int, int options,
                              ResultType&)>
    MakeFeature{309};
inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& topologies, Array<int>& companions, ResultType&)>
    FeatureGetTopols{310};
inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& unders, Array<int>& secondUnders, ResultType&)>
    FeatureGetUnders{311};
inline constexpr MainSlot<int(EntryHandle&, int feature, ResultType&)> FeatureGetIdentifier{312};
inline constexpr MainSlot<void(EntryHandle&, int feature, int identifier, ResultType&)> FeatureSetIdentifier{313};
inline constexpr MainSlot<bool(EntryHandle&, int feature, ResultType&)> FeatureIsDormant{314};
inline constexpr MainSlot<void(EntryHandle&, int feature, bool value, ResultType&)> FeatureSetDormant{315};
inline constexpr MainSlot<bool(EntryHandle&, int feature)> FeatureIsComplete{316};
inline constexpr MainSlot<bool(EntryHandle&, int feature, Array<int>& offendingTopologies, ResultType&)>
    FeatureIsPristine{317};
inline constexpr MainSlot<void(EntryHandle&, int feature, ResultType&)> FeatureDelete{321};
inline constexpr MainSlot<void(EntryHandle&, int feature, ResultType&)> EditProceduralFeature{326};
inline constexpr MainSlot<FeatureType(EntryHandle&, int feature, ResultType&)> FeatureGetType{344};
inline constexpr MainSlot<void(EntryHandle&, int options, FeatureType, ResultType&)> MakeFeatureOptionsSetType{438};
inline constexpr MainSlot<bool(EntryHandle&, int feature, Array<int>& features, Array<Array<int>>& cycles, ResultType&)>
    FeatureFindCycles{445};
inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& features, ResultType&)>
    FeatureGetDependentFeaturesOfTopols{446};
inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& features, ResultType&)>
    FeatureGetDependentFeaturesOfUnders{447};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& labels,
                               const Array<FeatureLabelVariationalType>& types, ResultType&)>
    MakeFeatureOptionsSetVariationalLabels{475};
inline constexpr MainSlot<int(EntryHandle&, int feature, Array<int>* topologies, Array<int>* labels,
                              Array<FeatureLabelVariationalType>* types, ResultType&)>
    FeatureGetLabelledTopols{476};
inline constexpr MainSlot<bool(EntryHandle&, int feature, int topology, ResultType&)> FeatureGetVariationalTypeOfTopol{
    477};
inline constexpr MainSlot<void(EntryHandle&, int feature, int, int options, ResultType&)> FeatureSetUnders{486};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFeatureSetUndersOptions{487};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& tags, ResultType&)>
    FeatureSetUndersOptionsSetDeleteLabels{488};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& tags, ResultType&)>
    FeatureSetUndersOptionsGetDeleteLabels{489};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& tags, ResultType&)>
    FeatureSetUndersOptionsSetDeleteUnders{490};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& tags, ResultType&)>
    FeatureSetUndersOptionsGetDeleteUnders{491};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& newUnders, const Array<int>& companions,
                               ResultType&)>
    FeatureSetUndersOptionsSetNewUnders{492};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& newUnders, Array<int>& companions, ResultType&)>
    FeatureSetUndersOptionsGetNewUnders{493};
// `values`: one per topology.
inline constexpr MainSlot<void(EntryHandle&, int feature, const Array<int>& topologies, Array<int>& values, int options,
                               ResultType&)>
    FeatureRestoreTopols{496};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFeatureRestoreTopolsOptions{497};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& tags, ResultType&)>
    FeatureRestoreTopolsOptionsSetNonBoundaryEdges{498};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& tags, ResultType&)>
    FeatureRestoreTopolsOptionsGetNonBoundaryEdges{499};
inline constexpr MainSlot<void(EntryHandle&, int feature, int& first, int& second, ResultType&)>
    FeatureGetCanonicalCounts{500};
inline constexpr MainSlot<void(EntryHandle&, int feature, bool value, ResultType&)> FeatureSetPropertiesFlag{535};
inline constexpr MainSlot<bool(EntryHandle&, int feature, ResultType&)> FeatureIsPropertiesFlagSet{536};
inline constexpr MainSlot<void(EntryHandle&, int feature, const Array<int>& topologies, int options, ResultType&)>
    FeatureRemoveTopols{545};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFeatureRemoveTopolsOptions{546};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& tags, ResultType&)>
    FeatureRemoveTopolsOptionsSetBoundaryEdges{547};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& tags, ResultType&)>
    FeatureRemoveTopolsOptionsGetBoundaryEdges{548};
inline constexpr MainSlot<void(EntryHandle&, int feature, double* position, ResultType&)> FeatureComputeRigidPosition{
    576};
inline constexpr MainSlot<void(EntryHandle&, int feature, int value, ResultType&)> FeatureSetFeaturePropertiesValue{
    685};
inline constexpr MainSlot<int(EntryHandle&, int feature, ResultType&)> FeatureGetFeaturePropertiesValue{686};
inline constexpr MainSlot<bool(EntryHandle&, int information, int feature, Double4x4&, ResultType&)>
    FeatureProcedureRecreateCallbackInformationGetXform{771};
inline constexpr MainSlot<int(EntryHandle&, const HoleFeatureData&, ResultType&)> CreateHoleFeature{1034};
inline constexpr MainSlot<void(EntryHandle&, int feature, bool deleteFaces, ResultType&)> DeleteFeature{1042};

}  // namespace QOR::slot
