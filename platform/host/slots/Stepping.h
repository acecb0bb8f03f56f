#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, double newRadius, ResultType&)> OperationStepDragBlendRadius{70};
inline constexpr MainSlot<void(EntryHandle&, double thickness, ResultType&)> OperationStepDragShellThickness{72};
inline constexpr MainSlot<void(EntryHandle&, Array<double>& offsets, ResultType&)> OperationStepDragOffsetValues{74};
inline constexpr MainSlot<void(EntryHandle&, int relation, double value, ResultType&)> OperationStepDragRelationValue{
    157};
inline constexpr MainSlot<void(EntryHandle&, const double* position, ResultType&)> OperationStepDragLinear{159};
inline constexpr MainSlot<void(EntryHandle&, const double (*transform)[4], ResultType&)> OperationStepDragByTransform{
    161};
inline constexpr MainSlot<void(EntryHandle&, const double* position, ResultType&)> OperationStepDragPlanar{163};
inline constexpr MainSlot<void(EntryHandle&, double angle, ResultType&)> OperationStepDragRotate{165};
inline constexpr MainSlot<int(EntryHandle&, Array<int>& objects, ResultType&)> OperationGetObjects{284};
inline constexpr MainSlot<double(EntryHandle&, int entityOrObject, ResultType&)> OperationGetDragValue{285};
inline constexpr MainSlot<void(EntryHandle&, double* direction, ResultType&)> OperationGetDragDirection{286};
inline constexpr MainSlot<void(EntryHandle&, double (*transform)[4], ResultType&)> OperationGetDragTransform{287};
inline constexpr MainSlot<void(EntryHandle&, double* direction, ResultType&)> OperationGetDirection{288};
inline constexpr MainSlot<void(EntryHandle&, double* firstPoint, double* secondPoint, ResultType&)>
    OperationGetCurrentPlanarPoints{289};
inline constexpr MainSlot<void(EntryHandle&, double* position, ResultType&)> OperationGetStagedPosition{290};
inline constexpr MainSlot<void(EntryHandle&, int pattern, double value, ResultType&)>
    OperationStepDragRectangularFacePatternXSpacing{304};
inline constexpr MainSlot<void(EntryHandle&, int pattern, double value, ResultType&)>
    OperationStepDragRectangularFacePatternYSpacing{305};
inline constexpr MainSlot<void(EntryHandle&, int pattern, double spacing, ResultType&)>
    OperationStepDragCircularFacePatternSpacing{306};
inline constexpr MainSlot<void(EntryHandle&, int entity, int, SolveInformation&, ResultType&)>
    OperationGetSolveInformation{598};
inline constexpr MainSlot<void(EntryHandle&, int, double* position, ResultType&)> OperationGetPosition{653};
inline constexpr MainSlot<bool(EntryHandle&, int, ResultType&)> OperationGetBothSides{654};
inline constexpr MainSlot<int(EntryHandle&, int operation, ResultType&)> OperationGetOptions{758};
inline constexpr MainSlot<void(EntryHandle&, const SmallChangeData& thresholds, int, SmallChangeReport&, ResultType&)>
    OperationGetSmallChangeReport{864};
inline constexpr MainSlot<void(EntryHandle&, UpdateInformation&, ResultType&)> OperationGetUpdateInformation{877};
inline constexpr MainSlot<void(EntryHandle&, int, int pattern, int occurrenceIndex, Double4x4&, ResultType&)>
    OperationGetPatternOccurrenceTransform{881};
inline constexpr MainSlot<void(EntryHandle&, double scale, ResultType&)> OperationStepDragScaleValue{883};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> OperationGetDragScaleValue{884};
inline constexpr MainSlot<void(EntryHandle&, Array<int>& entities, ResultType&)> OperationGetEntities{885};
inline constexpr MainSlot<void(EntryHandle&, Array<int>& first, Array<int>& second, ResultType&)>
    OperationGetSnapEntities{921};
inline constexpr MainSlot<void(EntryHandle&, Array<double>& rhos, ResultType&)> OperationStepDragConicRho{984};
inline constexpr MainSlot<void(EntryHandle&, Array<int>& entities, Array<EntityChange>& changes, ResultType&)>
    OperationGetEntityChanges{1017};
inline constexpr MainSlot<void(EntryHandle&, const Array<RadiateMotion>&, ResultType&)> OperationStepDragRadiateValues{
    1023};
inline constexpr SlotB<bool(EntryHandle&, ResultType&)> OperationGetSolveStatusAvailable{6};

}  // namespace QOR::slot
