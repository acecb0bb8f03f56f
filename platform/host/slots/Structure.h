#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& objects, ResultType&)>
    ObjectGetRelatedStructureObjects{846};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& tags, ResultType&)> StructureObjectGetMembers{847};
inline constexpr MainSlot<void(EntryHandle&, int object, int otherObject, StructureObjectBehaviourType, ResultType&)>
    StructureObjectSetBehaviour{848};
inline constexpr MainSlot<StructureObjectBehaviourType(EntryHandle&, int object, int& otherObject, ResultType&)>
    StructureObjectGetBehaviour{849};
inline constexpr MainSlot<int(EntryHandle&, int planeReference, const Array<int>& side1, const Array<int>& side2,
                              ResultType&)>
    CreateMirror{891};
inline constexpr MainSlot<int(EntryHandle&, int mirror, int& planeReference, Array<int>& side1, Array<int>& side2,
                              ResultType&)>
    MirrorGetObjects{892};
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& groups, ResultType&)>
    StructureSetRigidObjectGroups{901};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<Array<int>>&, ResultType&)>
    StructureGetRigidObjectGroups{902};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<Array<int>>&, ResultType&)>
    StructureGetImpliedRigidObjectGroups{903};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& members, ResultType&)>
    ObjectGetTopLevelStructureMembers{904};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& parents, ResultType&)> ObjectGetTopLevelParents{
    905};
inline constexpr MainSlot<void(EntryHandle&, int object, Array<int>& tags, ResultType&)>
    StructureObjectGetLeafReferences{906};
inline constexpr MainSlot<void(EntryHandle&, int, Array<int>& first, Array<int>& second, int, ResultType&)>
    StructureStandardise{919};

}  // namespace QOR::slot
