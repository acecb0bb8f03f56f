#pragma once

// Recognises features by their shape alone: holes, chamfers, patterns and repeated shapes on bodies that carry no
// labels. The records can be handed on: a hole to `CreateHoleFeature`, a pattern's occurrences to a layout (Pattern.h).

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// The options are needed (FeatureFindOptions.h). Profiles of holes are wire bodies, which the host deletes.
inline constexpr MainSlot<int(EntryHandle&, int options, const Array<int>& bodies, Array<HoleFeatureData>& holes,
                              ResultType&)>
    FindGeometricHoleFeatures{717};

// In bodies, or among the faces or profile edges given. Ask for one kind at a time.
inline constexpr MainSlot<int(EntryHandle&, int options, const Array<int>& entities, Array<Array<ChamferData>>& chains,
                              ResultType&)>
    FindGeometricChamfers{803};

// How features repeat. `options` may be 0. Patterns of patterns are numbered on from the features. An arc whose spacing
// divides the circle evenly is told as a circle with empty places: lay out those that are there as an open one, or its
// angle cannot change.
inline constexpr MainSlot<int(EntryHandle&, int options, const Array<FeatureData>& features,
                              Array<PatternData>& patterns, ResultType&)>
    FindGeometricFeaturePatterns{736};

// Shapes like the sample, itself among them, but none that share a face with it or with each other. Only the first of
// the bodies is searched: ask for one after the other, or use the next call.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& sampleFaces, const Array<int>& bodiesToSearch,
                              int options, Array<CloneFeatureData>& found, ResultType&)>
    FindGeometricCloneFeatures{875};

// In placed bodies, and also those that share faces: one transform for each body, and the sample as faces with the
// index of their body.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, const Array<Double4x4>& transforms,
                              const Array<TagIndexPair>& sampleFaces, const Array<int>& searchBodies, int options,
                              Array<AssemblyCloneFeatureData>& found, ResultType&)>
    FindGeometricAssemblyCloneFeatures{893};

inline constexpr MainSlot<void(EntryHandle&, int feature, HoleFeatureData& data, ResultType&)> HoleGetFeatureData{1040};

// Sorts features by two lists of indices, and puts those that go together in groups.
inline constexpr MainSlot<void(EntryHandle&, const Array<FeatureData>& features, const Array<int>& firstIndices,
                               const Array<int>& secondIndices, int unread, Array<FeatureGroupStatus>& status,
                               Array<Array<int>>& groups, ResultType&)>
    GroupFeatures{951};

}  // namespace QOR::slot
