#pragma once

// A reference names a body, a face, an edge, a vertex, free geometry or a loop for good: the kernel's tag of a face may
// be gone after an edit, its reference leads to the face that took its place. Selections, relations, rules and patterns
// take references, the calls that edit bodies at once take the kernel's tags. References stay until
// `DestroyUnusedReferences` (Object.h) takes all those away that nothing uses.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// `instance` is 0 for the entity in its own part, or the instance in which it is seen; what is placed there counts in
// the assembly. Asked again, it answers the same reference. 0 for an instance that does not place the entity's part.
inline constexpr MainSlot<int(EntryHandle&, int entity, int instance, ResultType&)> CreateReference{8};

// The one that there is, without making one: 0 for none.
inline constexpr MainSlot<int(EntryHandle&, int entity, int instance, ResultType&)> GetReference{700};

// Once the entity has gone without a successor, `ReferenceGetEntity` answers 0 with Failed. So it does for one of two
// references whose faces have become one.
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags)> GetReferences{9};
inline constexpr MainSlot<int(EntryHandle&, int reference, ResultType&)> ReferenceGetEntity{11};
inline constexpr MainSlot<int(EntryHandle&, int reference, ResultType&)> ReferenceGetInstance{10};

// What an edit does to entities of placed parts: with Modelling, which they begin with, it reshapes their bodies; with
// Positioning it moves the instances and leaves the bodies alone. It holds for all references to the entity, also in
// its part: there a face that only positions is not dragged or offset, takes no relations (Conflict), and those that it
// has get no other values.
inline constexpr MainSlot<void(EntryHandle&, int reference, ReferenceBehaviour behaviour, ResultType&)>
    ReferenceSetBehaviour{12};
inline constexpr MainSlot<ReferenceBehaviour(EntryHandle&, int reference, ResultType&)> ReferenceGetBehaviour{13};

// Names another entity from now on. With `checkGeometry` it must be the same line, plane or cylinder; `deleteOld`
// deletes the one that it named, when that is free geometry. A reference that the other entity had ends, and its
// relations go on with this one. It stays when more than relations use it. So two references change places by way of
// a third entity that has none. Failed when one relation holds both, and NotFound when the reference's instance does
// not place the other entity: place that, and relate it anew.
inline constexpr MainSlot<void(EntryHandle&, int reference, int newEntity, bool deleteOld, bool checkGeometry,
                               ResultType&)>
    ReferenceSwapEntity{874};

// What uses the reference: relations, classes, patterns and so on. The same as `ObjectGetUsers`.
inline constexpr MainSlot<int(EntryHandle&, int reference, Array<int>* objects, ResultType&)> ReferenceListObjects{484};

inline constexpr MainSlot<void(EntryHandle&, int reference, Array<int>& rules, ResultType&)> ReferenceGetRules{151};

// Features that the host ties to the reference, so that an edit which follows it asks for them.
inline constexpr MainSlot<int(EntryHandle&, int reference, Array<int>& features, ResultType&)> ReferenceListFeatures{
    750};
inline constexpr MainSlot<void(EntryHandle&, int reference, const Array<int>& features, ResultType&)>
    ReferenceSetFeatures{751};

}  // namespace QOR::slot
