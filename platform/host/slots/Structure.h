#pragma once

// Patterns of patterns, and mirrors: structures whose members change alike. A mirror pairs what lies on the two sides
// of a plane, and holds in edits that are staged and configured by the second algorithm. Any other edit changes the
// named member alone, as done: Symmetric relations (Relation.h) hold there, too. The plane of a mirror stands still:
// dragged alone it is refused with Failed, and with a member all of the mirror moves.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// The n-th of one side with the n-th of the other, references or mirrors. What is paired moves as images do, whether it
// is one or not; of drawn edges pair the free ends, too. `QueryMirrorPairsAreValid` checks the input.
inline constexpr MainSlot<int(EntryHandle&, int planeReference, const Array<int>& side1, const Array<int>& side2,
                              ResultType&)>
    CreateMirror{891};

inline constexpr MainSlot<int(EntryHandle&, int mirror, int& planeReference, Array<int>& side1, Array<int>& side2,
                              ResultType&)>
    MirrorGetObjects{892};

// What an edit of one member does to the structure. `otherObject` is the one whose spacing changes, and else 0.
// `QueryStructureBehaviourIsValid` checks the input.
inline constexpr MainSlot<void(EntryHandle&, int object, int otherObject, StructureObjectBehaviourType type,
                               ResultType&)>
    StructureObjectSetBehaviour{848};

inline constexpr MainSlot<StructureObjectBehaviourType(EntryHandle&, int object, int& otherObject, ResultType&)>
    StructureObjectGetBehaviour{849};

// The members of a structure, or the structures that repeat a reference.
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& objects, ResultType&)>
    ObjectGetRelatedStructureObjects{846};

// With 0 for each face of a missing occurrence.
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& members, ResultType&)> StructureObjectGetMembers{
    847};

inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& references, ResultType&)>
    StructureObjectGetLeafReferences{906};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& parents, ResultType&)> ObjectGetTopLevelParents{
    905};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& members, ResultType&)>
    ObjectGetTopLevelStructureMembers{904};

// Members that an edit keeps rigid among each other. The mirror that holds the first object keeps all groups. When that
// is in no mirror nothing is kept, and no code tells.

inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& groups, ResultType&)>
    StructureSetRigidObjectGroups{901};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<Array<int>>& groups, ResultType&)>
    StructureGetRigidObjectGroups{902};

// The same groups in the other occurrences.
inline constexpr MainSlot<void(EntryHandle&, int object, Array<Array<int>>& groups, ResultType&)>
    StructureGetImpliedRigidObjectGroups{903};

// Rebuilds the interaction's structures in their simplest form. All or nothing.
inline constexpr MainSlot<void(EntryHandle&, int unread, Array<int>& changed, Array<int>& created, int unread2,
                               ResultType&)>
    StructureStandardise{919};

}  // namespace QOR::slot
