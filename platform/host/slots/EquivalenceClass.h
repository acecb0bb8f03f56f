#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, EquivalenceClassType, const Array<int>& members,
                              const Array<int>* instances, ResultType&)>
    CreateEquivalenceClass{562};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetEquivalenceClassCount{563};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetEquivalenceClass{564};
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, Array<int>* members, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetMembers{565};
inline constexpr MainSlot<int(EntryHandle&, int classOrReference, Array<int>* classes, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetUsingClasses{566};
inline constexpr MainSlot<EquivalenceClassType(EntryHandle&, int equivalenceClass, ResultType&)>
    EquivalenceClassGetType{567};
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, ResultType&)> EquivalenceClassGetHeadReference{568};
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, ResultType&)> EquivalenceClassCreateHeadReference{
    569};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, int member, int instance, ResultType&)>
    EquivalenceClassAddMember{570};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, int member, int instance, ResultType&)>
    EquivalenceClassRemoveMember{571};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, int otherClass, ResultType&)> EquivalenceClassMerge{
    572};
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, const Array<int>& members,
                              const Array<int>& instances, ResultType&)>
    EquivalenceClassSplit{577};
inline constexpr MainSlot<int(EntryHandle&, int classOrReference, Array<int>* classes, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetUsingClassesBeforeFind{688};
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, Array<int>* entities, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetRedundantMembers{920};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, double* direction, ResultType&)>
    EquivalenceClassGetSameProjectionDirection{1018};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, const double* direction, ResultType&)>
    EquivalenceClassSetSameProjectionDirection{1019};

}  // namespace QOR::slot
