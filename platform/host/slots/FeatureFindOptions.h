/*
 * Makes, fills and reads back the options objects that steer the searches by shape for holes,
 * chamfers, patterns and repeated shapes. A Create call gives the number that the setters and
 * getters of its own kind take as `options`, and that is then handed to the find. What is to count
 * must be set before that find is called. Each declaration ties a signature to a slot number, so
 * the two have to change together.
 */
#pragma once

// What `FeatureFind.h` looks for. One options object can serve many calls; `DestroyObject` ends it.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Holes.

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFindGeometricHoleFeaturesOptions{723};

// Holes to which these faces belong; without any, all holes of the bodies.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    FindGeometricHoleFeaturesOptionsSetSeedFaces{726};
// Among the hole calls a getter's number is its setter's plus 5, as 726 and 731 here, while
// chamfer setters and getters are neighbours, as 823 and 824. Copying a pair from one group to the
// other gives wrong numbers.
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)>
    FindGeometricHoleFeaturesOptionsGetSeedFaces{731};

// Starts from the faces on which holes stand, not from the holes' own faces.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    FindGeometricHoleFeaturesOptionsSetSeedUnders{727};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)>
    FindGeometricHoleFeaturesOptionsGetSeedUnders{732};
inline constexpr MainSlot<void(EntryHandle&, int options, double tolerance, ResultType&)>
    FindGeometricHoleFeaturesOptionsSetTolerance{724};
inline constexpr MainSlot<double(EntryHandle&, int options, ResultType&)> FindGeometricHoleFeaturesOptionsGetTolerance{
    729};
inline constexpr MainSlot<void(EntryHandle&, int options, double tolerance, ResultType&)>
    FindGeometricHoleFeaturesOptionsSetAngularTolerance{725};
inline constexpr MainSlot<double(EntryHandle&, int options, ResultType&)>
    FindGeometricHoleFeaturesOptionsGetAngularTolerance{730};
// When on, the host takes on the wire bodies that come with the holes and has to delete them.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    FindGeometricHoleFeaturesOptionsSetCreateProfile{728};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    FindGeometricHoleFeaturesOptionsGetCreateProfile{733};

// Chamfers. Angles in radians.

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFindGeometricChamfersOptions{804};
// Both limits are doubles, so swapped arguments still compile: the minimum comes first.
inline constexpr MainSlot<void(EntryHandle&, int options, double minimum, double maximum, ResultType&)>
    FindGeometricChamfersOptionsSetOffsetRange{823};
inline constexpr MainSlot<void(EntryHandle&, int options, double& minimum, double& maximum, ResultType&)>
    FindGeometricChamfersOptionsGetOffsetRange{824};
// A range of 80 to 100 degrees is passed as about 1.396 and 1.745.
inline constexpr MainSlot<void(EntryHandle&, int options, double minimum, double maximum, ResultType&)>
    FindGeometricChamfersOptionsSetUnderAngleRange{821};
inline constexpr MainSlot<void(EntryHandle&, int options, double& minimum, double& maximum, ResultType&)>
    FindGeometricChamfersOptionsGetUnderAngleRange{822};

// How many times wider than the chamfer the wider face beside it must be.
inline constexpr MainSlot<void(EntryHandle&, int options, double ratio, ResultType&)>
    FindGeometricChamfersOptionsSetMinUnderRatio{858};
// Read with a chamfer's width: at a ratio of 3, one that is 2 wide needs a wider neighbour of at
// least 6.
inline constexpr MainSlot<void(EntryHandle&, int options, double& ratio, ResultType&)>
    FindGeometricChamfersOptionsGetMinUnderRatio{859};

inline constexpr MainSlot<void(EntryHandle&, int options, ChamferType type, ResultType&)>
    FindGeometricChamfersOptionsSetOffsetChamferType{805};
inline constexpr MainSlot<ChamferType(EntryHandle&, int options, ResultType&)>
    FindGeometricChamfersOptionsGetOffsetChamferType{806};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    FindGeometricChamfersOptionsSetOffsetChamfersPreferOutside{867};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    FindGeometricChamfersOptionsGetOffsetChamfersPreferOutside{868};

// Needed only to change the setting below, since the pattern find also takes 0.
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFindGeometricFeaturePatternsOptions{818};
// When on, an index in the found patterns can lie past the end of the features given and then
// means a pattern: check it before using it on the feature list.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    FindGeometricFeaturePatternsOptionsSetFindPatternsOfPatterns{819};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    FindGeometricFeaturePatternsOptionsGetFindPatternsOfPatterns{820};

// As the clone find searches only the first body it is given, one such object can serve a call for
// each body in turn.
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateFindGeometricCloneFeaturesOptions{894};
inline constexpr MainSlot<void(EntryHandle&, int options, BoundaryMatchType type, ResultType&)>
    FindGeometricCloneFeaturesOptionsSetBoundaryMatchType{895};
inline constexpr MainSlot<BoundaryMatchType(EntryHandle&, int options, ResultType&)>
    FindGeometricCloneFeaturesOptionsGetBoundaryMatchType{896};

}  // namespace QOR::slot
