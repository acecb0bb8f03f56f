#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<GeometricFindRelationshipType(EntryHandle&, int information, ResultType&)>
    FoundRelationshipInformationGetType{659};
inline constexpr MainSlot<void(EntryHandle&, int information, Array<Array<RelationshipMemberData>>&, ResultType&)>
    FoundRelationshipInformationGetMemberGroupings{660};
inline constexpr MainSlot<void(EntryHandle&, int information, const Array<Array<RelationshipMemberData>>&, ResultType&)>
    FoundRelationshipInformationSetMemberGroupings{661};
inline constexpr MainSlot<void(EntryHandle&, int information, Array<RelationshipSymmetryData>&, ResultType&)>
    FoundRelationshipInformationGetSymmetryInfo{662};
inline constexpr MainSlot<void(EntryHandle&, int information, Array<int>& tags, ResultType&)>
    FoundRelationshipInformationGetIndices{663};
inline constexpr MainSlot<GeometricFindRelationshipType(EntryHandle&, int index, ResultType&)> FoundRelationshipGetType{
    664};
inline constexpr MainSlot<void(EntryHandle&, int index, Array<RelationshipMemberData>&, ResultType&)>
    FoundRelationshipGetMembers{665};
inline constexpr MainSlot<void(EntryHandle&, int information, Array<int>& tags, ResultType&)>
    FoundRelationshipInformationGetAuxiliaryReferences{684};
inline constexpr MainSlot<void(EntryHandle&, int information, double* position, double* normal, ResultType&)>
    FoundRelationshipInformationGetCoplaxisPlane{784};
inline constexpr MainSlot<bool(EntryHandle&, int information)> FoundRelationshipInformationGetIsPreConfigureFind{794};
inline constexpr MainSlot<void(EntryHandle&, int information, const Array<RelationshipSymmetryData>&, ResultType&)>
    FoundRelationshipInformationSetSymmetryInfo{928};

}  // namespace QOR::slot
