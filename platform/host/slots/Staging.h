#pragma once

// The first step of a staged edit: each call here says what the edit does, and `Operation.h` takes it from there. One
// edit is staged at a time (AlreadyStaged); relations and classes alone can be staged together, and beside an edit that
// is not started. Values come step by step with the call of the same name in `Stepping.h`, unless they are given here.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Drags of the selection. Places and directions count in the part, or in the assembly when what is selected is placed.

// Along a line. `start` is where the mouse takes hold; it and all steps count by their projections on the line.
inline constexpr MainSlot<void(EntryHandle&, const double* linePoint, const double* direction, const double* start,
                               ResultType&)>
    OperationSetDragLinear{158};

// The same in a plane.
inline constexpr MainSlot<void(EntryHandle&, const double* planePoint, const double* normal, const double* start,
                               ResultType&)>
    OperationSetDragPlanar{162};

inline constexpr MainSlot<void(EntryHandle&, const double* axisPoint, const double* axisDirection, ResultType&)>
    OperationSetDragRotate{164};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationSetDragByTransform{160};

// Sizes.

// Blends of one wall side are given together; those across follow: BlendConflict.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& blendFaces, ResultType&)> OperationSetDragBlendRadius{
    69};

// Moves faces along their normals, all by one distance, or edges of profiles to the side that the options name.
// `options` may be 0.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int options, ResultType&)>
    OperationSetDragOffsetValues{73};

// The wall on which the faces lie. With `bothSides` both of its sides move, else the faces given alone.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, bool bothSides, ResultType&)>
    OperationSetDragShellThickness{71};

// Scales faces, or edges of profiles, about a point. Name no corners: they follow.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& entities, const double* centre, int unread, ResultType&)>
    OperationSetDragScaleValue{882};

// Moves groups of faces away from an axis and along it, each as one body.
inline constexpr MainSlot<void(EntryHandle&, const Array<RadiateGroup>& groups, const Position& axisPoint,
                               const Direction& axisDirection, int unread, ResultType&)>
    OperationSetDragRadiateValues{1022};

// How full conic edges of profiles are that are solved in 2D: see `ConicData`. Their ends stay, and their ways there.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& conics, ResultType&)> OperationSetDragConicRho{983};

// Relations and classes.

// Moves the bodies until a relation that has just been made holds.
inline constexpr MainSlot<void(EntryHandle&, int relation, ResultType&)> OperationSetNewRelation{155};

// Only for relations with a value that have all their ends, else Failed. Give it with `OperationStepDragRelationValue`.
// In a drawing that is solved in 2D the second reference of the relation stays: the first one gives way, with all that
// is parallel to it.
inline constexpr MainSlot<void(EntryHandle&, int relation, ResultType&)> OperationSetDragRelationValue{156};

// Several offsets that change by one value; a step of any of them gives it.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& relations, ResultType&)>
    OperationSetDragEqualRelationsValue{838};

// Brings the members of a class together.
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, ResultType&)> OperationSetNewEquivalenceClass{578};

// Patterns. Failed for a pattern without the axis or direction that the spacing runs along. A pattern keeps its
// spacing, and the edit is refused, until `FacePatternSetSpacingBehaviour` lets it Change.

inline constexpr MainSlot<void(EntryHandle&, int pattern, ResultType&)> OperationSetDragCircularFacePatternSpacing{303};
inline constexpr MainSlot<void(EntryHandle&, int pattern, ResultType&)> OperationSetDragRectangularFacePatternXSpacing{
    301};
inline constexpr MainSlot<void(EntryHandle&, int pattern, ResultType&)> OperationSetDragRectangularFacePatternYSpacing{
    302};

// Add occurrences, which have no faces yet, remove such as have none (`DeleteFaces` takes them off first), and change
// spacings on the way. Those behind a removed one close up, which needs Change, too. Without steps. That of a closed
// circle follows from its count: Failed when one is given. `QueryEdit...FacePatternDataIsValid` checks the data.
inline constexpr MainSlot<void(EntryHandle&, int pattern, const EditCircularFacePatternData& data, int unread,
                               ResultType&)>
    OperationSetEditCircularFacePattern{646};
inline constexpr MainSlot<void(EntryHandle&, int pattern, const EditRectangularFacePatternData& data, int unread,
                               ResultType&)>
    OperationSetEditRectangularFacePattern{647};

// Edits that are given whole: configure, start and update them once.

// Each face gets the surface, or the sheet body, at its place. A sense of 1 lets it look along the surface's normal;
// without senses all do. References end to fillets on the faces, and to the other sides of walls: `ReplaceFaces` keeps
// them. `options` may be 0. `QueryReplaceInputIsValid` checks the input.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const Array<int>& replacements,
                               const Array<int>& senses, int options, ResultType&)>
    OperationSetReplace{558};

// Each face turns about its edges until it stands at its angle, in radians, to `direction`. `QueryTaperInputIsValid`
// checks the input.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const Array<Array<int>>& edgesPerFace,
                               const Array<double>& angles, const double* direction, int options, ResultType&)>
    OperationSetTaper{574};

// Lays each group of faces at a distance from its base faces. `QueryCreateOffsetInputIsValid` checks the input.
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& faces, const Array<Array<int>>& baseFaces,
                               const Array<double>& distances, int options, ResultType&)>
    OperationSetCreateOffset{573};

// The host's callbacks give the features another shape.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& features, int unread, ResultType&)>
    OperationSetEditFeatures{559};

// The chains as `IdentifyChamfers` tells them, with other sizes. As in `EditChamfers` the type says how they are
// measured.
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<ChamferData>>& chains, int mustBeZero, ResultType&)>
    OperationSetEditChamfers{837};

// Of all plates of the bodies.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& bodies, const Array<double>& thicknesses, int unread,
                               ResultType&)>
    OperationSetChangeSheetMetalThicknessValues{534};

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& connectors, const Array<double>& neutralFactors,
                               int unread, ResultType&)>
    OperationSetChangeConnectorNeutralFactor{908};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& corners, int unread, ResultType&)>
    OperationSetEditCorners{876};

// Would give entities of profiles the shapes that the host has worked out. Not offered yet: the configure refuses it
// (NotAllowed).
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& entities, const Array<EntityChange>& changes,
                               ResultType&)>
    OperationSetEntityChanges{982};

}  // namespace QOR::slot
