#pragma once

// Drags in three calls instead of six: start, steps that update the bodies at once, end. Nothing is configured: the
// selection moves, its neighbours follow as the bodies allow, and only relations that are there already hold. Between
// start and end the drag counts as a staged edit: `OperationAbort` takes it back, and the end is needed all the same.
// NoDirectDrag for a step or an end without a start.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const double* linePoint, const double* direction, const double* start,
                               ResultType&)>
    DragLinearStart{22};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const double* position, ResultType&)> DragLinearStep{23};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragLinearEnd{24};

// NothingSelected without a selection.
inline constexpr MainSlot<void(EntryHandle&, const double* planePoint, const double* normal, const double* start,
                               ResultType&)>
    DragPlanarStart{25};

inline constexpr MainSlot<UpdateStatus(EntryHandle&, const double* position, ResultType&)> DragPlanarStep{26};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragPlanarEnd{27};

inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragByTransformBegin{29};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const double (*transform)[4], ResultType&)> DragByTransformStep{
    31};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragByTransformEnd{32};

// The same as `DragByTransformBegin`: steps and end are those of a transform.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragRotateBegin{28};

// Each transform is to be a turn about the reference's axis.
inline constexpr MainSlot<void(EntryHandle&, int reference, ResultType&)> DragByTransformBeginAboutReference{30};

inline constexpr MainSlot<void(EntryHandle&, int relation, ResultType&)> DragRelationValueStart{19};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, double value, ResultType&)> DragRelationValue{20};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragRelationValueEnd{21};

}  // namespace QOR::slot
