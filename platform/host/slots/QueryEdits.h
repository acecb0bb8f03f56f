/*
 * Pairs the signature of a check with its slot number, for edits that replace, taper, offset or
 * detach, and for sections, previews and groups to radiate. A check returns void, so the caller
 * passes a ResultType, which the last parameter takes by reference, and reads it before going on
 * to the edit. Inputs come by value or by const reference, so nothing else is handed back.
 * Parameter names in these signatures bind nothing: the compiler sees types and positions, and two
 * neighbours of one type can be swapped without a word from it.
 */
#pragma once

// Checks of what an edit is about to be given. Each answers with its result alone. Options are needed, also where the
// edit does without; only those for replace modes and for adding to a section take 0.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// For `ReplaceFaces` and `OperationSetReplace`.
inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<int>& replacements,
                            const Array<int>& senses, int options, ResultType&)>
    QueryReplaceInputIsValid{33};

// The signature is that of `QueryReplaceInputIsValid`, so the number alone, 27 against 33, tells
// the two apart: exchanged numbers would still compile.
inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<int>& replacements,
                            const Array<int>& senses, int options, ResultType&)>
    QueryReplaceModeInputIsValid{27};

// For `OperationSetTaper`.
inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<Array<int>>& referenceEntities,
                            const Array<double>& angles, int unread, int options, ResultType&)>
    QueryTaperInputIsValid{41};

// For `Taper`.
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int unread, int unread2,
                            const Array<Array<int>>& edgesPerFace, int options, ResultType&)>
    QueryTaperGroupsInputIsValid{35};

inline constexpr SlotA<void(Interface&, const Array<Array<int>>& faces, const Array<Array<int>>& baseFaces,
                            const Array<double>& distances, int options, ResultType&)>
    QueryCreateOffsetInputIsValid{40};
inline constexpr SlotA<void(Interface&, const Array<OffsetDominanceType>& dominances, ResultType&)>
    QueryOffsetDominancesAreValid{26};
inline constexpr SlotA<void(Interface&, const Array<OffsetDirectionData>& directions, ResultType&)>
    QueryOffsetDirectionDataAreValid{88};
inline constexpr SlotA<void(Interface&, const Array<LaminarEdgeControlData>& controls, ResultType&)>
    QueryLaminarEdgeControlDataAreValid{62};
inline constexpr SlotA<void(Interface&, int instance, int options, ResultType&)> QuerySectionOptionsFacesAreInInstance{
    53};
// Three ints in a row: the section, then the instance that gives, then the one that receives. A
// swap compiles, and so does one of `sources` and `sectionEntities`.
inline constexpr SlotA<void(Interface&, int section, int sourceInstance, int targetInstance, const Array<int>& sources,
                            const Array<int>& sectionEntities, int options, ResultType&)>
    QuerySectionAddGeometryInputIsValid{83};
// The int after the corners is a place for 0, not an options tag as in the section checks above.
inline constexpr SlotA<void(Interface&, const Array<int>& corners, int mustBeZero, ResultType&)>
    QueryCornersAreNotFlared{109};
inline constexpr SlotA<void(Interface&, const OperationDetachData& data, ResultType&)> QueryDetachDataIsValid{134};
inline constexpr SlotA<void(Interface&, const OperationPreviewConfigureInputData& input, ResultType&)>
    QueryPreviewConfigureInputIsValid{132};
inline constexpr SlotA<void(Interface&, const SmallChangeData& data, ResultType&)> QuerySmallChangeDataIsValid{104};
inline constexpr SlotA<void(Interface&, const Array<RadiateGroup>& groups, ResultType&)> QueryRadiateGroupsAreDisjoint{
    160};

}  // namespace QOR::slot
