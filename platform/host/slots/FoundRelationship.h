#pragma once

// Relationships seen while the class-based find works, for the host's callback (`SetFoundRelationshipCallback`). The
// information lives during the callback: the host may group the members anew, or give no groups to drop them all.
// Relationships are numbered, and a member is an entity or such a number.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<GeometricFindRelationshipType(EntryHandle&, int information, ResultType&)>
    FoundRelationshipInformationGetType{659};

// Members in one group are related to each other, and each stands in one. `QueryFoundRelationshipMemberDataAreValid`
// checks what is to be set.
inline constexpr MainSlot<void(EntryHandle&, int information, Array<Array<RelationshipMemberData>>& groupings,
                               ResultType&)>
    FoundRelationshipInformationGetMemberGroupings{660};
inline constexpr MainSlot<void(EntryHandle&, int information, const Array<Array<RelationshipMemberData>>& groupings,
                               ResultType&)>
    FoundRelationshipInformationSetMemberGroupings{661};

inline constexpr MainSlot<void(EntryHandle&, int information, Array<RelationshipSymmetryData>& symmetries, ResultType&)>
    FoundRelationshipInformationGetSymmetryInfo{662};
inline constexpr MainSlot<void(EntryHandle&, int information, const Array<RelationshipSymmetryData>& symmetries,
                               ResultType&)>
    FoundRelationshipInformationSetSymmetryInfo{928};
inline constexpr MainSlot<void(EntryHandle&, int information, Array<int>& indices, ResultType&)>
    FoundRelationshipInformationGetIndices{663};
inline constexpr MainSlot<void(EntryHandle&, int information, Array<int>& references, ResultType&)>
    FoundRelationshipInformationGetAuxiliaryReferences{684};
inline constexpr MainSlot<void(EntryHandle&, int information, double* position, double* normal, ResultType&)>
    FoundRelationshipInformationGetCoplaxisPlane{784};
inline constexpr MainSlot<bool(EntryHandle&, int information)> FoundRelationshipInformationGetIsPreConfigureFind{794};

// By the number. The members are appended.
inline constexpr MainSlot<GeometricFindRelationshipType(EntryHandle&, int index, ResultType&)> FoundRelationshipGetType{
    664};
inline constexpr MainSlot<void(EntryHandle&, int index, Array<RelationshipMemberData>& members, ResultType&)>
    FoundRelationshipGetMembers{665};

}  // namespace QOR::slot
