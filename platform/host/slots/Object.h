#pragma once

// Whatever lives in an interaction is an object with a tag: references, relations, classes, patterns, options,
// instances. The calls here work on all of them. Tags are new after a load, identifiers stay.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// What uses it ends with it. NotFound for references: `DestroyUnusedReferences` takes those away that nothing uses.
inline constexpr MainSlot<void(EntryHandle&, int object, ResultType&)> DestroyObject{61};

// All but the selected ones and those that position instances, so also those by which the host finds its bodies again.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> DestroyUnusedReferences{485};

// Unknown for a tag that names nothing, without a code.
inline constexpr MainSlot<ObjectType(EntryHandle&, int tag, ResultType&)> GetObjectType{62};

inline constexpr MainSlot<int(EntryHandle&, ObjectType type, Array<int>* tags, ResultType&)> GetObjectsOfType{67};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags, ResultType&)> GetAllTaggedEntities{68};

// What would be touched if it were gone: the relations of a reference, the classes of a class.
inline constexpr MainSlot<int(EntryHandle&, int object, Array<int>* users, ResultType&)> ObjectGetUsers{549};

// Whether it holds on the model as it is.
inline constexpr MainSlot<bool(EntryHandle&, int object, ResultType&)> ObjectIsSatisfied{828};

// What the last configure found about it, or 0. Only for relations, classes and dimensions.
inline constexpr MainSlot<int(EntryHandle&, int object, ResultType&)> ObjectGetFoundData{483};

// Names that outlive a session. 0 for an identifier that no object has.

inline constexpr MainSlot<int(EntryHandle&, int object, ResultType&)> ObjectGetId{65};
inline constexpr MainSlot<int(EntryHandle&, int identifier, ResultType&)> ObjectFindFromId{66};
inline constexpr SlotC<int(Interface&, int identifier, ResultType&)> GetTagFromId{0};
inline constexpr SlotC<int(Interface&, int object, ResultType&)> TaggedEntityGetId{1};
inline constexpr SlotC<int(Interface&, int object, ResultType&)> TaggedEntityGetIdAgain{6};

// False when another one has it.
inline constexpr SlotC<bool(Interface&, int object, int identifier, ResultType&)> TaggedEntitySetId{2};

// The host's own data. Files keep the text and the properties that `ApplicationProperty` names, not the number: it may
// be a pointer.

inline constexpr MainSlot<void(EntryHandle&, int object, long long data, ResultType&)> ObjectSetApplicationData{63};
inline constexpr MainSlot<long long(EntryHandle&, int object, ResultType&)> ObjectGetApplicationData{64};
inline constexpr MainSlot<void(EntryHandle&, int object, const char* text, ResultType&)> ObjectSetApplicationString{
    809};
// Null without a text.
inline constexpr MainSlot<const char*(EntryHandle&, int object, ResultType&)> ObjectGetApplicationString{810};

// Marks relations by what they are to the user: `SetRelaxableObjectMode` goes by it.
inline constexpr MainSlot<void(EntryHandle&, int object, int property, bool on, ResultType&)>
    ObjectSetApplicationProperty{989};
inline constexpr MainSlot<bool(EntryHandle&, int object, int property, ResultType&)> ObjectHasApplicationProperty{990};

}  // namespace QOR::slot
