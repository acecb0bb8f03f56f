#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, FindRelationType, FindGeometryType from, FindGeometryType to, int value,
                               ResultType&)>
    SetRelationGeometryOption{33};
inline constexpr MainSlot<int(EntryHandle&, FindRelationType, FindGeometryType from, FindGeometryType to, ResultType&)>
    GetRelationGeometryOption{34};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> ResetAllRelationGeometryOptions{35};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetSimilarMatchAxes{36};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetSimilarMatchAxes{37};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetSymmetryMatchExact{38};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetSymmetryMatchExact{39};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetCreateRelations{40};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetCreateRelations{41};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& references, ResultType&)> SetSymmetryPlanes{42};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* references, ResultType&)> GetSymmetryPlanes{43};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& references, ResultType&)> SetCoplaxisReferences{44};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* references, ResultType&)> GetCoplaxisReferences{45};
inline constexpr MainSlot<void(EntryHandle&, ShellLikeMode value, ResultType&)> SetShellLikeMode{50};
inline constexpr MainSlot<ShellLikeMode(EntryHandle&, ResultType&)> GetShellLikeMode{51};
inline constexpr MainSlot<void(EntryHandle&, bool useAll, const Array<int>* references, ResultType&)>
    SetVirtualGeometries{52};
inline constexpr MainSlot<bool(EntryHandle&, Array<int>* references, ResultType&)> GetVirtualGeometries{53};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetFindRPFTopols{458};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindRPFTopols{459};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetPreferSymmetry{514};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetPreferSymmetry{515};
inline constexpr MainSlot<void(EntryHandle&, const GeometricFindData& levels, ResultType&)> SetGeometricFindData{592};
inline constexpr MainSlot<void(EntryHandle&, GeometricFindData& levels, ResultType&)> GetGeometricFindData{593};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetFindConnectedCoplaxis{635};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindConnectedCoplaxis{636};
inline constexpr MainSlot<void(EntryHandle&, GeometricFindAlgorithm value, ResultType&)> SetGeometricFindAlgorithm{641};
inline constexpr MainSlot<GeometricFindAlgorithm(EntryHandle&, ResultType&)> GetGeometricFindAlgorithm{642};
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& entities, ResultType&)>
    SetTagsOfEntitiesToExcludeFromFind{702};
inline constexpr MainSlot<void(EntryHandle&, Array<Array<int>>& entities, ResultType&)>
    GetTagsOfEntitiesToExcludeFromFind{703};
inline constexpr MainSlot<void(EntryHandle&, SelfSymmetricBehaviourType value, ResultType&)> SetSelfSymmetricBehaviour{
    745};
inline constexpr MainSlot<SelfSymmetricBehaviourType(EntryHandle&, ResultType&)> GetSelfSymmetricBehaviour{746};
inline constexpr MainSlot<void(EntryHandle&, FindGeometricMirrorsMode value, ResultType&)> SetFindGeometricMirrorsMode{
    799};
inline constexpr MainSlot<FindGeometricMirrorsMode(EntryHandle&, ResultType&)> GetFindGeometricMirrorsMode{800};
inline constexpr MainSlot<void(EntryHandle&, FindRectangularPatternOccurrencesType value, ResultType&)>
    SetFindRectangularPatternOccurrencesType{826};
inline constexpr MainSlot<FindRectangularPatternOccurrencesType(EntryHandle&, ResultType&)>
    GetFindRectangularPatternOccurrencesType{827};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetFindGeometricChamfers{835};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindGeometricChamfers{836};
inline constexpr MainSlot<void(EntryHandle&, double value, ResultType&)> SetMinimumOffsetSizeRatio{856};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetMinimumOffsetSizeRatio{857};
inline constexpr MainSlot<void(EntryHandle&, double value, ResultType&)> SetFindGeometricChamfersMinUnderRatio{860};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetFindGeometricChamfersMinUnderRatio{861};
inline constexpr MainSlot<void(EntryHandle&, FindGeometricSlotdogsType value, ResultType&)>
    SetFindGeometricSlotdogsMode{913};
inline constexpr MainSlot<FindGeometricSlotdogsType(EntryHandle&, ResultType&)> GetFindGeometricSlotdogsMode{914};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetFindGeometricBlends{997};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetFindGeometricBlends{998};
inline constexpr MainSlot<void(EntryHandle&, FindPerpendicularMode value, ResultType&)> SetFindPerpendicularMode{1013};
inline constexpr MainSlot<FindPerpendicularMode(EntryHandle&, ResultType&)> GetFindPerpendicularMode{1014};
inline constexpr MainSlot<void(EntryHandle&, FindOrthogonalMode value, ResultType&)> SetFindOrthogonalMode{1020};
inline constexpr MainSlot<FindOrthogonalMode(EntryHandle&, ResultType&)> GetFindOrthogonalMode{1021};

}  // namespace QOR::slot
