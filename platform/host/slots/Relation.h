#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, RelationType, const Array<int>& references, ResultType&)> CreateRelation{
    229};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetRelationCount{230};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetRelation{231};
inline constexpr MainSlot<int(EntryHandle&, int relation, ResultType&)> RelationGetReferenceCount{232};
inline constexpr MainSlot<int(EntryHandle&, int relation, int index, ResultType&)> RelationGetReference{233};
inline constexpr MainSlot<RelationType(EntryHandle&, int relation, ResultType&)> RelationGetType{234};
inline constexpr MainSlot<double(EntryHandle&, int relation, ResultType&)> RelationGetValue{235};
inline constexpr MainSlot<void(EntryHandle&, int relation, double value, ResultType&)> RelationSetValue{236};
inline constexpr MainSlot<void(EntryHandle&, int, int, ResultType&)> RelationSetUnsupported{237};
inline constexpr MainSlot<int(EntryHandle&, int, ResultType&)> RelationGetUnsupported{238};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, RelationSubtype, bool remeasure, ResultType&)>
    RelationSetSubtype{239};
inline constexpr MainSlot<RelationSubtype(EntryHandle&, int relation, int reference, ResultType&)> RelationGetSubtype{
    240};
inline constexpr MainSlot<bool(EntryHandle&, const Array<int>& entities, int, Array<int>& repaired, ResultType&)>
    RepairRelations{516};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, const Array<int>& boundObjects,
                               const Array<int>& endEntities, const Array<RelationEndBehaviourType>&, ResultType&)>
    RelationSetEndData{550};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, Array<int>& boundObjects,
                               Array<int>& endEntities, Array<RelationEndBehaviourType>&, ResultType&)>
    RelationGetEndData{551};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetSymmetricPairs{704};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetTangentAtEdgePairs{705};
inline constexpr MainSlot<void(EntryHandle&, int relation, AlignmentType, ResultType&)> RelationSetAlignment{782};
inline constexpr MainSlot<AlignmentType(EntryHandle&, int relation, ResultType&)> RelationGetAlignment{783};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetOffsetPairs{825};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetLiesOnEdgePairs{829};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, bool sense, ResultType&)>
    RelationSetReferenceSense{832};
inline constexpr MainSlot<bool(EntryHandle&, int relation, int reference, ResultType&)> RelationGetReferenceSense{833};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, const ReferenceHelpData&, ResultType&)>
    RelationSetReferenceHelpData{924};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, ReferenceHelpData&, ResultType&)>
    RelationGetReferenceHelpData{925};
inline constexpr MainSlot<void(EntryHandle&, int relation, const Array<Array<int>>& groups)>
    RelationSetOffsetLoopEdgeMapping{993};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& groups)> RelationGetOffsetLoopEdgeMapping{
    994};
inline constexpr MainSlot<void(EntryHandle&, int relation, bool value, ResultType&)> RelationSetValueConstrained{995};
inline constexpr MainSlot<bool(EntryHandle&, int relation, ResultType&)> RelationGetValueConstrained{996};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, ReferenceHalfSpaceType, ResultType&)>
    RelationSetReferenceHalfSpace{1010};
inline constexpr MainSlot<ReferenceHalfSpaceType(EntryHandle&, int relation, int reference, ResultType&)>
    RelationGetReferenceHalfSpace{1011};
inline constexpr MainSlot<void(EntryHandle&, int relation, int reference, const Array<int>& references)>
    RelationSetReferenceBoundaryReferences{1015};
inline constexpr MainSlot<int(EntryHandle&, int relation, int reference, Array<int>* tags)>
    RelationGetReferenceBoundaryReferences{1016};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetPerpendicularPairs{1039};
inline constexpr MainSlot<int(EntryHandle&, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType&)>
    RelationGetTangentPairs{1041};

}  // namespace QOR::slot
