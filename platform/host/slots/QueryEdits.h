#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const Array<OffsetDominanceType>&, ResultType&)> QueryOffsetDominancesAreValid{
    26};
inline constexpr SlotA<void(Interface&, const Array<int>& first, const Array<int>& second, const Array<int>& third,
                            int options, ResultType&)>
    QueryReplaceModeInputIsValid{27};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<int>& replacements,
                            const Array<int>& flags, int options, ResultType&)>
    QueryReplaceInputIsValid{33};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int, int, const Array<Array<int>>& groups, int options,
                            ResultType&)>
    QueryTaperGroupsInputIsValid{35};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& masterFaces, const Array<Array<int>>& offsetFaces,
                            const Array<double>&, int options, ResultType&)>
    QueryCreateOffsetInputIsValid{40};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<Array<int>>& referenceEntities,
                            const Array<double>& angles, int, int options, ResultType&)>
    QueryTaperInputIsValid{41};
inline constexpr SlotA<void(Interface&, int instance, int options, ResultType&)> QuerySectionOptionsFacesAreInInstance{
    53};
inline constexpr SlotA<void(Interface&, const Array<LaminarEdgeControlData>&, ResultType&)>
    QueryLaminarEdgeControlDataAreValid{62};
inline constexpr SlotA<void(Interface&, int section, int sourceInstance, int targetInstance, const Array<int>& sources,
                            const Array<int>& sectionEntities, int options, ResultType&)>
    QuerySectionAddGeometryInputIsValid{83};
inline constexpr SlotA<void(Interface&, const Array<OffsetDirectionData>&, ResultType&)>
    QueryOffsetDirectionDataAreValid{88};
inline constexpr SlotA<void(Interface&, const SmallChangeData&, ResultType&)> QuerySmallChangeDataIsValid{104};
inline constexpr SlotA<void(Interface&, const Array<int>& corners, int flag, ResultType&)> QueryCornersAreNotFlared{
    109};
inline constexpr SlotA<void(Interface&, const OperationPreviewConfigureInputData&, ResultType&)>
    QueryPreviewConfigureInputIsValid{132};
inline constexpr SlotA<void(Interface&, const OperationDetachData&, ResultType&)> QueryDetachDataIsValid{134};
inline constexpr SlotA<void(Interface&, const Array<RadiateGroup>&, ResultType&)> QueryRadiateGroupsAreDisjoint{160};

}  // namespace QOR::slot
