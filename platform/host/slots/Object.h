#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int object, ResultType&)> DestroyObject{61};
inline constexpr MainSlot<ObjectType(EntryHandle&, int tag, ResultType&)> GetObjectType{62};
inline constexpr MainSlot<void(EntryHandle&, int object, long long data, ResultType&)> ObjectSetApplicationData{63};
inline constexpr MainSlot<long long(EntryHandle&, int object, ResultType&)> ObjectGetApplicationData{64};
inline constexpr MainSlot<int(EntryHandle&, int object, ResultType&)> ObjectGetId{65};
inline constexpr MainSlot<int(EntryHandle&, int id, ResultType&)> ObjectFindFromId{66};
inline constexpr MainSlot<int(EntryHandle&, ObjectType, Array<int>* tags, ResultType&)> GetObjectsOfType{67};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags, ResultType&)> GetAllTaggedEntities{68};
inline constexpr MainSlot<int(EntryHandle&, int object, ResultType&)> ObjectGetFoundData{483};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DestroyUnusedReferences{485};
inline constexpr MainSlot<int(EntryHandle&, int object, Array<int>* users, ResultType&)> ObjectGetUsers{549};
inline constexpr MainSlot<void(EntryHandle&, int object, const char* text, ResultType&)> ObjectSetApplicationString{
    809};
inline constexpr MainSlot<const char*(EntryHandle&, int object, ResultType&)> ObjectGetApplicationString{810};
inline constexpr MainSlot<bool(EntryHandle&, int object, ResultType&)> ObjectIsSatisfied{828};
inline constexpr MainSlot<void(EntryHandle&, int object, int property, bool on, ResultType&)>
    ObjectSetApplicationProperty{989};
inline constexpr MainSlot<bool(EntryHandle&, int object, int property, ResultType&)> ObjectHasApplicationProperty{990};
inline constexpr SlotC<int(Interface&, int entityId, ResultType&)> GetTagFromId{0};
inline constexpr SlotC<int(Interface&, int object, ResultType&)> TaggedEntityGetId{1};
inline constexpr SlotC<bool(Interface&, int object, int entityId, ResultType&)> TaggedEntitySetId{2};
inline constexpr SlotC<int(Interface&, int object, ResultType&)> TaggedEntityGetIdAgain{6};

}  // namespace QOR::slot
