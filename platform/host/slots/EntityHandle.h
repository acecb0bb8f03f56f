#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int mainBody, int constructionBody, int, ResultType&)>
    MakeConstructionBody{599};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& entities, int type, int identifier, int, ResultType&)>
    MakeEntityHandle{603};
inline constexpr MainSlot<int(EntryHandle&, int entityHandle, int, Array<int>& tags, ResultType&)>
    EntityHandleGetEntities{604};
inline constexpr MainSlot<int(EntryHandle&, int entityHandle, int, ResultType&)> EntityHandleGetIdentifier{605};
inline constexpr MainSlot<int(EntryHandle&, int entityHandle, int, ResultType&)> EntityHandleGetType{606};
inline constexpr MainSlot<int(EntryHandle&, int entity, int, Array<int>* handles, ResultType&)> EntityGetEntityHandles{
    607};
inline constexpr MainSlot<int(EntryHandle&, int body, int, int identifier, Array<int>* handles, ResultType&)>
    BodyGetEntityHandles{608};
inline constexpr MainSlot<void(EntryHandle&, int entityHandle, int, ResultType&)> DeleteEntityHandle{609};

}  // namespace QOR::slot
