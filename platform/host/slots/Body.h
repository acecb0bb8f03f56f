#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<bool(EntryHandle&, int body, void*, Array<int>& pieces, ResultType&)> DisjoinBody{218};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, ResultType&)> RejoinBodies{219};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateExtractBodyPersistentDataOptions{220};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    ExtractBodyPersistentDataOptionsSetStoreRelations{221};
// Answers what became of the relations: 1, 2 or 3.
inline constexpr MainSlot<int(EntryHandle&, int body, int options, ResultType&)> ExtractBodyPersistentData{222};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateRestoreBodyPersistentDataOptions{223};
// Answers the status of the relations: 1 or 2.
inline constexpr MainSlot<int(EntryHandle&, int body, int options, ResultType&)> RestoreBodyPersistentData{224};
inline constexpr MainSlot<void(EntryHandle&, int body, int identifier, Array<int>& features, ResultType&)>
    BodyFindFeaturesById{320};
inline constexpr MainSlot<int(EntryHandle&, int entity, ResultType&)> GetBodyOfEntity{439};
inline constexpr MainSlot<bool(EntryHandle&, int body, Array<int>& features, Array<Array<int>>& groups, ResultType&)>
    BodyFindFeatures{444};
inline constexpr MainSlot<void(EntryHandle&, int options, BodyPersistentDataType, bool value, ResultType&)>
    ExtractBodyPersistentDataOptionsSetRetainDataType{585};
inline constexpr MainSlot<bool(EntryHandle&, int options, BodyPersistentDataType, ResultType&)>
    ExtractBodyPersistentDataOptionsGetRetainDataType{586};
inline constexpr MainSlot<void(EntryHandle&, int body, ResultType&)> CleanBody{591};
inline constexpr MainSlot<int(EntryHandle&, int body, int, Array<int>* constructionBodies, ResultType&)>
    BodyAskConstructionBodies{600};
inline constexpr MainSlot<int(EntryHandle&, int body, int, ResultType&)> BodyGetParentBody{601};
inline constexpr MainSlot<void(EntryHandle&, int body, int, ResultType&)> BodyContractConstruction{602};
inline constexpr MainSlot<void(EntryHandle&, int body, int, ResultType&)> DeleteBody{610};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateBodyExpandConstructionBodiesOptions{627};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    BodyExpandConstructionBodiesOptionsSetKeepDisconnected{628};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    BodyExpandConstructionBodiesOptionsGetKeepDisconnected{629};
inline constexpr MainSlot<void(EntryHandle&, int body, int options, ResultType&)> BodyExpandConstructionBodies{630};
inline constexpr MainSlot<bool(EntryHandle&, int body, int, ResultType&)> BodyIsConstructionBody{650};
inline constexpr MainSlot<bool(EntryHandle&, int body, int, ResultType&)> BodyIsParentBody{651};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& bodies, ResultType&)> MakeBodyBare{701};
inline constexpr MainSlot<int(EntryHandle&, int feature, long long unread, Array<int>* bodies, ResultType&)>
    FeatureGetBodies{917};
inline constexpr MainSlot<int(EntryHandle&, int body, Array<int>* vertices, ResultType&)> BodyGetNonMergeableVertices{
    1045};
inline constexpr SlotB<bool(EntryHandle&, int body, ResultType&)> IsSeenBody{5};

}  // namespace QOR::slot
