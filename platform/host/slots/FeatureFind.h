#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int options, const Array<int>& bodies, Array<HoleFeatureData>&,
                              ResultType&)>
    FindGeometricHoleFeatures{717};
inline constexpr MainSlot<int(EntryHandle&, int options, const Array<FeatureData>&, Array<PatternData>&, ResultType&)>
    FindGeometricFeaturePatterns{736};
inline constexpr MainSlot<int(EntryHandle&, int options, const Array<int>& entities, Array<Array<ChamferData>>& chains,
                              ResultType&)>
    FindGeometricChamfers{803};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& sampleFaces, const Array<int>& bodiesToSearch,
                              int options, Array<CloneFeatureData>&, ResultType&)>
    FindGeometricCloneFeatures{875};
// `transforms`: one per body. `sampleFaces`: face, body index.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, const Array<Double4x4>& transforms,
                              const Array<TagIndexPair>& sampleFaces, const Array<int>& searchBodies, int options,
                              Array<AssemblyCloneFeatureData>& found, ResultType&)>
    FindGeometricAssemblyCloneFeatures{893};
inline constexpr MainSlot<void(EntryHandle&, const Array<FeatureData>& features, const Array<int>& firstIndices,
                               const Array<int>& secondIndices, int, Array<FeatureGroupStatus>& status,
                               Array<Array<int>>& groups, ResultType&)>
    GroupFeatures{951};
inline constexpr MainSlot<void(EntryHandle&, int feature, HoleFeatureData&, ResultType&)> HoleGetFeatureData{1040};

}  // namespace QOR::slot
