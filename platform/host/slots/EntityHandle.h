#pragma once

// Marks of the host's own on entities: they stay through edits and files, and name groups of faces without a reference.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// The type is 1001 or more, the identifier 1 or more. `QueryEntityHandleDataIsValid` checks the data.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& entities, int type, int identifier, int mustBeZero,
                              ResultType&)>
    MakeEntityHandle{603};

// Appends.
inline constexpr MainSlot<int(EntryHandle&, int entityHandle, int mustBeZero, Array<int>& entities, ResultType&)>
    EntityHandleGetEntities{604};

inline constexpr MainSlot<int(EntryHandle&, int entityHandle, int mustBeZero, ResultType&)> EntityHandleGetIdentifier{
    605};
inline constexpr MainSlot<int(EntryHandle&, int entityHandle, int mustBeZero, ResultType&)> EntityHandleGetType{606};
inline constexpr MainSlot<int(EntryHandle&, int entity, int mustBeZero, Array<int>* handles, ResultType&)>
    EntityGetEntityHandles{607};

// With 0 for the identifier, all of the body.
inline constexpr MainSlot<int(EntryHandle&, int body, int mustBeZero, int identifier, Array<int>* handles, ResultType&)>
    BodyGetEntityHandles{608};

inline constexpr MainSlot<void(EntryHandle&, int entityHandle, int mustBeZero, ResultType&)> DeleteEntityHandle{609};

// From now on the second body belongs to the first. Both must be free of parts and instances.
inline constexpr MainSlot<void(EntryHandle&, int mainBody, int constructionBody, int mustBeZero, ResultType&)>
    MakeConstructionBody{599};

}  // namespace QOR::slot
