#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int entity, int instance, ResultType&)> CreateReference{8};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags)> GetReferences{9};
inline constexpr MainSlot<int(EntryHandle&, int reference, ResultType&)> ReferenceGetInstance{10};
inline constexpr MainSlot<int(EntryHandle&, int reference, ResultType&)> ReferenceGetEntity{11};
inline constexpr MainSlot<void(EntryHandle&, int reference, ReferenceBehaviour, ResultType&)> ReferenceSetBehaviour{12};
inline constexpr MainSlot<ReferenceBehaviour(EntryHandle&, int reference, ResultType&)> ReferenceGetBehaviour{13};
inline constexpr MainSlot<void(EntryHandle&, int reference, Array<int>& tags, ResultType&)> ReferenceGetRules{151};
inline constexpr MainSlot<int(EntryHandle&, int object, Array<int>* tags, ResultType&)> ReferenceListObjects{484};
inline constexpr MainSlot<int(EntryHandle&, int entity, int instance, ResultType&)> GetReference{700};
inline constexpr MainSlot<int(EntryHandle&, int reference, Array<int>& tags, ResultType&)> ReferenceListFeatures{750};
inline constexpr MainSlot<void(EntryHandle&, int reference, const Array<int>& features, ResultType&)>
    ReferenceSetFeatures{751};
inline constexpr MainSlot<void(EntryHandle&, int reference, int newEntity, bool deleteOld, bool checkGeometry,
                               ResultType&)>
    ReferenceSwapEntity{874};

}  // namespace QOR::slot
