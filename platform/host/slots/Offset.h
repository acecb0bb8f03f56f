#pragma once

// Moves faces along their normals, out of the material for positive distances. These calls edit at once; to drag, stage
// `OperationSetDragOffsetValues`. All distances of one call are equal: give faces that move by different ones their new
// surfaces with `ReplaceFaces` (Replace.h).

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// One distance, or the same for each face, else NotFound. FaceFixed or FaceRadiusGiven when a relation holds a face.
// `options` may be 0 for faces; edges of a profile need their directions there. `QueryOffsetFacesInputIsValid` checks
// the input.
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<int>& faces, const Array<double>& distances,
                                       int options, ResultType&)>
    OffsetFaces{195};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateOffsetFacesOptions{194};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<OffsetDirectionData>& directions, ResultType&)>
    OffsetFacesOptionsSetOffsetDirectionData{756};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<OffsetDirectionData>* directions, ResultType&)>
    OffsetFacesOptionsGetOffsetDirectionData{757};

// Moves the faces until the walls behind them are that thick, and the other side too for `bothSides`. Each inner face
// is a wall with the one behind it: for a cup, give all inner ones. What a wall deviates from the noted thickness
// stays: `CreateOffset` lays it exactly. NotFound for walls that neither `Shell` nor `MakeOffset` has noted, and for
// several that are not equally thick now: give each thickness a call of its own. Plates keep theirs: NotSolved
// (Plate.h).
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<int>& faces, double thickness, bool bothSides,
                                       ResultType&)>
    EditThickness{196};

// Lays groups of faces at given distances from others, along whose normals they count: a wall is negative. Faces that
// look the same way as their base need the alignment Aligned.

// `QueryCreateOffsetInputIsValid` checks the input.
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& faces, const Array<Array<int>>& baseFaces,
                               const Array<double>& distances, int options, ResultType&)>
    CreateOffset{557};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCreateOffsetOptions{552};

// Blends and chamfers that are to follow an edit at once. Those of a staged one are found: `SetFindGeometricBlends` and
// `SetFindGeometricChamfers` (FindOptions.h).
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    CreateOffsetOptionsSetReblendFaces{553};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)>
    CreateOffsetOptionsGetReblendFaces{554};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    CreateOffsetOptionsSetRechamferFaces{555};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)>
    CreateOffsetOptionsGetRechamferFaces{556};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<AlignmentType>& alignments, ResultType&)>
    CreateOffsetOptionsSetAlignments{772};
// Appends.
inline constexpr MainSlot<int(EntryHandle&, int options, Array<AlignmentType>* alignments, ResultType&)>
    CreateOffsetOptionsGetAlignments{773};

// Declares that groups of faces keep their distance in later edits. Moves nothing. For a wall it is the thickness. For
// groups that look the same way (Aligned) it is the height of the second over the first: `CreateOffset` for the first
// has the other sign.

// Not for the sides of plates, which keep it anyway.
inline constexpr MainSlot<void(EntryHandle&, int body, const Array<Array<int>>& firstFaces,
                               const Array<Array<int>>& secondFaces, const Array<double>& distances, int options,
                               ResultType&)>
    MakeOffset{403};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateMakeOffsetOptions{400};

// How far the faces may be from that distance now.
inline constexpr MainSlot<void(EntryHandle&, int options, double value, ResultType&)> MakeOffsetOptionsSetMaxDeviation{
    401};
inline constexpr MainSlot<double(EntryHandle&, int options, ResultType&)> MakeOffsetOptionsGetMaxDeviation{402};

// With Symmetric both groups move when `EditThickness` names one of them. The others change nothing.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<OffsetDominanceType>& dominances, ResultType&)>
    MakeOffsetOptionsSetOffsetDominances{510};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<OffsetDominanceType>* dominances, ResultType&)>
    MakeOffsetOptionsGetOffsetDominances{511};

inline constexpr MainSlot<void(EntryHandle&, int options, const Array<AlignmentType>& alignments, ResultType&)>
    MakeOffsetOptionsSetAlignments{774};
// Appends.
inline constexpr MainSlot<int(EntryHandle&, int options, Array<AlignmentType>* alignments, ResultType&)>
    MakeOffsetOptionsGetAlignments{775};

// Refused: NotAllowed.
inline constexpr MainSlot<int(EntryHandle&, const OffsetCurveData& data, ResultType&)> CreateOffsetCurve{999};
inline constexpr MainSlot<bool(EntryHandle&, int entity, OffsetCurveData* data, ResultType&)> EntityGetOffsetCurveData{
    1000};

}  // namespace QOR::slot
