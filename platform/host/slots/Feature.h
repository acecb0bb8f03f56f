#pragma once

// Features are faces that the host has named as one thing, such as a hole, with the faces under them on which they
// stand. The host's callbacks (Callback.h) remove them before an edit of what lies under them, and make them anew after
// it. Each face and each under has a label, the host's own number for it.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Names faces that are there, and changes none. `QueryMakeFeatureDataIsValid` checks the input.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, Array<int>& labels, int canonicalTopologyCount,
                              int identifier, int options, ResultType&)>
    MakeFeature{309};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateMakeFeatureOptions{307};

// Complex features are made anew as a whole, rigid ones keep their shape and move.
inline constexpr MainSlot<void(EntryHandle&, int options, FeatureType type, ResultType&)> MakeFeatureOptionsSetType{
    438};

inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& underFaces, const Array<int>& underLabels,
                               int canonicalUnderCount, ResultType&)>
    MakeFeatureOptionsSetUnders{308};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& labels,
                               const Array<FeatureLabelVariationalType>& types, ResultType&)>
    MakeFeatureOptionsSetVariationalLabels{475};

// Drills by a record with the places of both ends, the way into the body, the face to start from and a signature. With
// faces in the signature, as `FindGeometricHoleFeatures` gives it, the hole is there and becomes a feature. It is
// rigid: edits of its size are refused until `FeatureDelete` forgets it. `QueryHoleFeatureDataIsValid` checks the
// record.
inline constexpr MainSlot<int(EntryHandle&, const HoleFeatureData& data, ResultType&)> CreateHoleFeature{1034};

// Forgets the feature and keeps its faces.
inline constexpr MainSlot<void(EntryHandle&, int feature, ResultType&)> FeatureDelete{321};

// With `deleteFaces` the faces go, too.
inline constexpr MainSlot<void(EntryHandle&, int feature, bool deleteFaces, ResultType&)> DeleteFeature{1042};

// The host's callbacks remove the feature and what rests on it, and make them anew.
inline constexpr MainSlot<void(EntryHandle&, int feature, ResultType&)> EditProceduralFeature{326};

inline constexpr MainSlot<FeatureType(EntryHandle&, int feature, ResultType&)> FeatureGetType{344};

// The host's own number for a kind of feature: `BodyFindFeaturesById` finds them by it.
inline constexpr MainSlot<void(EntryHandle&, int feature, int identifier, ResultType&)> FeatureSetIdentifier{313};
inline constexpr MainSlot<int(EntryHandle&, int feature, ResultType&)> FeatureGetIdentifier{312};

// Kept, and changes nothing.
inline constexpr MainSlot<void(EntryHandle&, int feature, bool on, ResultType&)> FeatureSetDormant{315};
inline constexpr MainSlot<bool(EntryHandle&, int feature, ResultType&)> FeatureIsDormant{314};

// Whether all faces that it was made with are there.
inline constexpr MainSlot<bool(EntryHandle&, int feature)> FeatureIsComplete{316};

// Whether they are as they were made; if not, which are not.
inline constexpr MainSlot<bool(EntryHandle&, int feature, Array<int>& offendingTopologies, ResultType&)>
    FeatureIsPristine{317};

// Faces and unders, each with its label.

inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& topologies, Array<int>& labels, ResultType&)>
    FeatureGetTopols{310};
inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& unders, Array<int>& labels, ResultType&)>
    FeatureGetUnders{311};

// Variational ones may change their shape without the callback.
inline constexpr MainSlot<int(EntryHandle&, int feature, Array<int>* topologies, Array<int>* labels,
                              Array<FeatureLabelVariationalType>* types, ResultType&)>
    FeatureGetLabelledTopols{476};
inline constexpr MainSlot<bool(EntryHandle&, int feature, int topology, ResultType&)> FeatureGetVariationalTypeOfTopol{
    477};

inline constexpr MainSlot<void(EntryHandle&, int feature, int& topologyCount, int& underCount, ResultType&)>
    FeatureGetCanonicalCounts{500};

// A rigid feature that spans several bodies, and comes to rest on another of them, has a new tag afterwards:
// `BodyFindFeaturesById` finds it.
inline constexpr MainSlot<void(EntryHandle&, int feature, int canonicalUnderCount, int options, ResultType&)>
    FeatureSetUnders{486};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFeatureSetUndersOptions{487};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& newUnders, const Array<int>& labels,
                               ResultType&)>
    FeatureSetUndersOptionsSetNewUnders{492};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& newUnders, Array<int>& labels, ResultType&)>
    FeatureSetUndersOptionsGetNewUnders{493};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& unders, ResultType&)>
    FeatureSetUndersOptionsSetDeleteUnders{490};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& unders, ResultType&)>
    FeatureSetUndersOptionsGetDeleteUnders{491};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& labels, ResultType&)>
    FeatureSetUndersOptionsSetDeleteLabels{488};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& labels, ResultType&)>
    FeatureSetUndersOptionsGetDeleteLabels{489};
inline constexpr MainSlot<void(EntryHandle&, int feature, const Array<int>& topologies, int options, ResultType&)>
    FeatureRemoveTopols{545};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFeatureRemoveTopolsOptions{546};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, ResultType&)>
    FeatureRemoveTopolsOptionsSetBoundaryEdges{547};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& edges, ResultType&)>
    FeatureRemoveTopolsOptionsGetBoundaryEdges{548};
inline constexpr MainSlot<void(EntryHandle&, int feature, const Array<int>& topologies, Array<int>& labels, int options,
                               ResultType&)>
    FeatureRestoreTopols{496};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFeatureRestoreTopolsOptions{497};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, ResultType&)>
    FeatureRestoreTopolsOptionsSetNonBoundaryEdges{498};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& edges, ResultType&)>
    FeatureRestoreTopolsOptionsGetNonBoundaryEdges{499};

// What depends on what. In the order in which they are to be removed; RecreateCycle when there is none.

inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& features, ResultType&)>
    FeatureGetDependentFeaturesOfTopols{446};
inline constexpr MainSlot<void(EntryHandle&, int feature, Array<int>& features, ResultType&)>
    FeatureGetDependentFeaturesOfUnders{447};

// The features of a circle, each with the topologies through which it depends on the one before.
inline constexpr MainSlot<bool(EntryHandle&, int feature, Array<int>& features, Array<Array<int>>& topologies,
                               ResultType&)>
    FeatureFindCycles{445};

// Rigid features.

inline constexpr MainSlot<void(EntryHandle&, int feature, double* position, ResultType&)> FeatureComputeRigidPosition{
    576};

// Whether finds take its faces: 1 always, 2 never, 0 as `SetFindRPFTopols` says.
inline constexpr MainSlot<void(EntryHandle&, int feature, int value, ResultType&)> FeatureSetFeaturePropertiesValue{
    685};
inline constexpr MainSlot<int(EntryHandle&, int feature, ResultType&)> FeatureGetFeaturePropertiesValue{686};

// Whether it is made anew on plates of another thickness.
inline constexpr MainSlot<void(EntryHandle&, int feature, bool on, ResultType&)> FeatureSetPropertiesFlag{535};
inline constexpr MainSlot<bool(EntryHandle&, int feature, ResultType&)> FeatureIsPropertiesFlagSet{536};

// In the callback that makes features anew: how this one has moved.
inline constexpr MainSlot<bool(EntryHandle&, int information, int feature, Double4x4& transform, ResultType&)>
    FeatureProcedureRecreateCallbackInformationGetXform{771};

}  // namespace QOR::slot
