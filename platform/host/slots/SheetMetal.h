#pragma once

// Groups of plates and joints that change together.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Two or more columns of plates on a base. A column lists references to one side of each plate, from the base on, and
// the tops references to border faces of its last plate. Where an edit changes the profile of one column, it changes
// all, but only with configure algorithm 2. Dragged along a line or in a plane that keeps to the base, a column goes by
// itself; by a transform the others go alike. One base face for all, or one for each column.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& rowConnectorsByColumn,
                              const Array<Array<int>>& topRowThicknessFacesByColumn,
                              const Array<int>& baseFaceReferences, bool isOpen, ResultType&)>
    CreateContourFlange{811};
inline constexpr MainSlot<void(EntryHandle&, int flange, Array<Array<int>>& byColumn, ResultType&)>
    ContourFlangeGetColumns{812};
inline constexpr MainSlot<void(EntryHandle&, int flange, Array<Array<int>>& byColumn, ResultType&)>
    ContourFlangeGetTopRowThicknessFaces{813};
inline constexpr MainSlot<int(EntryHandle&, int flange, int column, ResultType&)>
    ContourFlangeGetBaseFaceReferenceForColumn{814};
inline constexpr MainSlot<bool(EntryHandle&, int flange, ResultType&)> ContourFlangeGetIsOpen{815};

// Only while an edit is configured: NotConfigured.
inline constexpr MainSlot<ContourFlangeEditType(EntryHandle&, int flange, ResultType&)> ContourFlangeGetEditType{872};
inline constexpr MainSlot<bool(EntryHandle&, int entity, int& contourFlange, int& column, int& row, ResultType&)>
    FeatureGetContourFlangePosition{873};

// Border faces of the plates that meet there, and references to sides of the base plates. The bends below have one
// radius. They can get another one in turn, but until all have it, other drags, offsets and updates are refused, mostly
// with CornerInvalid, also those of other bodies.
inline constexpr MainSlot<int(EntryHandle&, const Array<Array<int>>& side1, const Array<Array<int>>& side2,
                              int side1Reference, int side2Reference, CornerType type, ResultType&)>
    CreateCorner{850};
inline constexpr MainSlot<void(EntryHandle&, int corner, Array<Array<int>>& side1, Array<Array<int>>& side2,
                               ResultType&)>
    CornerGetThicknessFaces{851};
inline constexpr MainSlot<void(EntryHandle&, int corner, int& side1, int& side2, ResultType&)>
    CornerGetBasePlateLayerReferences{862};
inline constexpr MainSlot<void(EntryHandle&, int corner, CornerType type, ResultType&)> CornerSetType{907};
inline constexpr MainSlot<CornerType(EntryHandle&, int corner, ResultType&)> CornerGetType{863};

// How far each side ends from the line in which the inner sides of both plates meet, or between columns of one contour
// flange from the plane between these. To move them there, stage `OperationSetEditCorners`.
inline constexpr MainSlot<void(EntryHandle&, int corner, double gap, ResultType&)> CornerSetGapSize{852};
inline constexpr MainSlot<double(EntryHandle&, int corner, ResultType&)> CornerGetGapSize{853};
inline constexpr MainSlot<void(EntryHandle&, int corner, double ratio, ResultType&)> CornerSetOverlapRatio{879};
inline constexpr MainSlot<double(EntryHandle&, int corner, ResultType&)> CornerGetOverlapRatio{880};

// A cut across a bend that the host makes anew itself, as a complex feature (Feature.h): it keeps its shape in the flat
// sheet. Its faces lie on the rims of two plates and go on across the bend, whose joint needs a neutral factor and the
// axis type InsidePlusOffset. Any references make one: `QueryWrapCutReferencesAreValid` tells whether it holds, and an
// edit that reaches one that does not is refused. Cuts across other bends need no name.

inline constexpr MainSlot<int(EntryHandle&, const Array<int>& references, ResultType&)> CreateWrapCut{897};

// Appends.
inline constexpr MainSlot<int(EntryHandle&, int wrapCut, Array<int>* references, ResultType&)> WrapCutGetCutFaceRefs{
    898};

}  // namespace QOR::slot
