#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& blendFaces, ResultType&)> OperationSetDragBlendRadius{
    69};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, bool bothSides, ResultType&)>
    OperationSetDragShellThickness{71};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int options, ResultType&)>
    OperationSetDragOffsetValues{73};
inline constexpr MainSlot<void(EntryHandle&, int relation, ResultType&)> OperationSetNewRelation{155};
inline constexpr MainSlot<void(EntryHandle&, int relation, ResultType&)> OperationSetDragRelationValue{156};
inline constexpr MainSlot<void(EntryHandle&, const double* linePoint, const double* direction, const double* start,
                               ResultType&)>
    OperationSetDragLinear{158};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationSetDragByTransform{160};
inline constexpr MainSlot<void(EntryHandle&, const double* planePoint, const double* normal, const double* start,
                               ResultType&)>
    OperationSetDragPlanar{162};
inline constexpr MainSlot<void(EntryHandle&, const double* axisPoint, const double* axisDirection, ResultType&)>
    OperationSetDragRotate{164};
inline constexpr MainSlot<void(EntryHandle&, int pattern, ResultType&)> OperationSetDragRectangularFacePatternXSpacing{
    301};
inline constexpr MainSlot<void(EntryHandle&, int pattern, ResultType&)> OperationSetDragRectangularFacePatternYSpacing{
    302};
inline constexpr MainSlot<void(EntryHandle&, int pattern, ResultType&)> OperationSetDragCircularFacePatternSpacing{303};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& entities, const Array<double>& newThicknessValues, int,
                               ResultType&)>
    OperationSetChangeSheetMetalThicknessValues{534};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const Array<int>& replacements,
                               const Array<int>& flags, int options, ResultType&)>
    OperationSetReplace{558};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& features, int, ResultType&)> OperationSetEditFeatures{
    559};
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& firstFaces, const Array<Array<int>>& secondFaces,
                               const Array<double>& offsets, int options, ResultType&)>
    OperationSetCreateOffset{573};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const Array<Array<int>>& groups,
                               const Array<double>& angles, const double* direction, int options, ResultType&)>
    OperationSetTaper{574};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, ResultType&)> OperationSetNewEquivalenceClass{578};
inline constexpr MainSlot<void(EntryHandle&, int pattern, const EditCircularFacePatternData&, int, ResultType&)>
    OperationSetEditCircularFacePattern{646};
inline constexpr MainSlot<void(EntryHandle&, int pattern, const EditRectangularFacePatternData&, int, ResultType&)>
    OperationSetEditRectangularFacePattern{647};
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<ChamferData>>& chains, int, ResultType&)>
    OperationSetEditChamfers{837};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& relations, ResultType&)>
    OperationSetDragEqualRelationsValue{838};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& corners, int, ResultType&)> OperationSetEditCorners{876};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const double* centre, int, ResultType&)>
    OperationSetDragScaleValue{882};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& connectorEntities,
                               const Array<double>& newNeutralFactors, int, ResultType&)>
    OperationSetChangeConnectorNeutralFactor{908};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& entities, const Array<EntityChange>& changes,
                               ResultType&)>
    OperationSetEntityChanges{982};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& conicFaces, ResultType&)> OperationSetDragConicRho{983};
inline constexpr MainSlot<void(EntryHandle&, const Array<RadiateGroup>&, const Position& position,
                               const Direction& direction, int, ResultType&)>
    OperationSetDragRadiateValues{1022};

}  // namespace QOR::slot
