#pragma once

// The bodies are the kernel's, and the host makes them there. An interaction knows a body from the first call that
// names something on it. It owns none: bodies stay when it ends. While references and relations tie it to a body, leave
// that body's undo and its deletion to the interaction.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int entity, ResultType&)> GetBodyOfEntity{439};
inline constexpr SlotB<bool(EntryHandle&, int body, ResultType&)> IsSeenBody{5};

// Only bodies that nothing here uses, else NotFound: `MakeBodyBare` first. References to the body itself do not count.
inline constexpr MainSlot<void(EntryHandle&, int body, int mustBeZero, ResultType&)> DeleteBody{610};

// Destroys the references, instances and the part that tie the bodies to the interaction. Relations stay,
// without these references. Of a wire it destroys the whole profile, with the references to its other wires.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& bodies, ResultType&)> MakeBodyBare{701};

// Removes what interactions that ended without this call have left on a body.
inline constexpr MainSlot<void(EntryHandle&, int body, ResultType&)> CleanBody{591};

// One body for each separate piece, the body itself among them. False without a code when the body is in use. Appends.
inline constexpr MainSlot<bool(EntryHandle&, int body, void* mustBeNull, Array<int>& pieces, ResultType&)> DisjoinBody{
    218};

// Only bodies that nothing here uses, in one partition.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& bodies, ResultType&)> RejoinBodies{219};

// Features on the body (Feature.h).

// Features that depend on each other in a circle, each with the topologies through which it depends on the one before.
// False when there are none.
inline constexpr MainSlot<bool(EntryHandle&, int body, Array<int>& features, Array<Array<int>>& topologies,
                               ResultType&)>
    BodyFindFeatures{444};

inline constexpr MainSlot<void(EntryHandle&, int body, int identifier, Array<int>& features, ResultType&)>
    BodyFindFeaturesById{320};

inline constexpr MainSlot<int(EntryHandle&, int feature, long long unread, Array<int>* bodies, ResultType&)>
    FeatureGetBodies{917};

// Construction bodies: they belong to a main body, and carry planes and lines that its features stand on.

// Appends.
inline constexpr MainSlot<int(EntryHandle&, int body, int mustBeZero, Array<int>* constructionBodies, ResultType&)>
    BodyAskConstructionBodies{600};

// 0 for a main body.
inline constexpr MainSlot<int(EntryHandle&, int body, int mustBeZero, ResultType&)> BodyGetParentBody{601};

inline constexpr MainSlot<bool(EntryHandle&, int body, int mustBeZero, ResultType&)> BodyIsConstructionBody{650};
inline constexpr MainSlot<bool(EntryHandle&, int body, int mustBeZero, ResultType&)> BodyIsParentBody{651};

// Takes them into the file form of the main body, and destroys references on them. `BodyExpandConstructionBodies` makes
// them bodies again.
inline constexpr MainSlot<void(EntryHandle&, int body, int mustBeZero, ResultType&)> BodyContractConstruction{602};

inline constexpr MainSlot<void(EntryHandle&, int body, int options, ResultType&)> BodyExpandConstructionBodies{630};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateBodyExpandConstructionBodiesOptions{627};
// Kept, and changes nothing: all come back.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    BodyExpandConstructionBodiesOptionsSetKeepDisconnected{628};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    BodyExpandConstructionBodiesOptionsGetKeepDisconnected{629};

// To take a body out of the interaction and back, with what the model knows of its faces: which are blends, chamfers,
// walls or plates. The calls here name that relations; those of Relation.h are kept in files of the interaction.

// The answer is 1 for relations that are stored on the body, 2 for dropped ones, 3 when they had been stored before.
inline constexpr MainSlot<int(EntryHandle&, int body, int options, ResultType&)> ExtractBodyPersistentData{222};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateExtractBodyPersistentDataOptions{220};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    ExtractBodyPersistentDataOptionsSetStoreRelations{221};
// Only where relations are not stored, which they are at first: else the extraction answers NotFound.
inline constexpr MainSlot<void(EntryHandle&, int options, BodyPersistentDataType type, bool on, ResultType&)>
    ExtractBodyPersistentDataOptionsSetRetainDataType{585};
inline constexpr MainSlot<bool(EntryHandle&, int options, BodyPersistentDataType type, ResultType&)>
    ExtractBodyPersistentDataOptionsGetRetainDataType{586};
inline constexpr MainSlot<int(EntryHandle&, int body, int options, ResultType&)> RestoreBodyPersistentData{224};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateRestoreBodyPersistentDataOptions{223};

// Vertices of wire bodies that stay between their edges. Appends.
inline constexpr MainSlot<int(EntryHandle&, int body, Array<int>* vertices, ResultType&)> BodyGetNonMergeableVertices{
    1045};

}  // namespace QOR::slot
