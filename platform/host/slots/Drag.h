#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int relation, ResultType&)> DragRelationValueStart{19};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, double value, ResultType&)> DragRelationValue{20};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragRelationValueEnd{21};
inline constexpr MainSlot<void(EntryHandle&, const double* linePoint, const double* direction, const double* start,
                               ResultType&)>
    DragLinearStart{22};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const double* position, ResultType&)> DragLinearStep{23};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragLinearEnd{24};
inline constexpr MainSlot<void(EntryHandle&, const double* planePoint, const double* normal, const double* start,
                               ResultType&)>
    DragPlanarStart{25};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const double* position, ResultType&)> DragPlanarStep{26};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragPlanarEnd{27};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragRotateBegin{28};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragByTransformBegin{29};
inline constexpr MainSlot<void(EntryHandle&, int reference, ResultType&)> DragByTransformBeginAboutReference{30};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const double (*transform)[4], ResultType&)> DragByTransformStep{
    31};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DragByTransformEnd{32};

}  // namespace QOR::slot
