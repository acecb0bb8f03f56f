#pragma once

// Classes say that things are the same in some way, however many they are: one class in place of relations between all
// pairs. Members are references, never the kernel's tags, and only Identical classes hold them; the other types gather
// Identical classes, SameDirection those of planes and axes. Three holes of one width are an Identical class each, and
// a SameShape class of the three. They hold in staged edits; `Update` refuses what would part one. A face that gets
// another kind of surface leaves its class. A class over placed parts has one member per instance.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// `instances` is null for members of one part, else names an instance for each member.
// `QueryEquivalenceClassMembersAreValid` says what is wrong: AlreadyMember, AlreadyInClassOfType, MemberTypeUnfit,
// MemberOfOtherPart. Whether they are the same now is not checked: if not, a drag does not make faces so.
inline constexpr MainSlot<int(EntryHandle&, EquivalenceClassType type, const Array<int>& members,
                              const Array<int>* instances, ResultType&)>
    CreateEquivalenceClass{562};

// Removing the last member ends the class.
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, int member, int instance, ResultType&)>
    EquivalenceClassAddMember{570};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, int member, int instance, ResultType&)>
    EquivalenceClassRemoveMember{571};

// The other class ends, and its members are in this one.
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, int otherClass, ResultType&)> EquivalenceClassMerge{
    572};

// Answers the new class that has taken the members.
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, const Array<int>& members,
                              const Array<int>& instances, ResultType&)>
    EquivalenceClassSplit{577};

inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, Array<int>* members, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetMembers{565};
inline constexpr MainSlot<EquivalenceClassType(EntryHandle&, int equivalenceClass, ResultType&)>
    EquivalenceClassGetType{567};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetEquivalenceClassCount{563};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetEquivalenceClass{564};

// The classes that it is a member of. 0 in `instances` for those of its own part.
inline constexpr MainSlot<int(EntryHandle&, int classOrReference, Array<int>* classes, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetUsingClasses{566};

// Without what the last configure has found.
inline constexpr MainSlot<int(EntryHandle&, int classOrReference, Array<int>* classes, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetUsingClassesBeforeFind{688};

// A reference to what the members have in common, such as their plane or axis. Relations can take it, and move the
// members in staged edits; `Update` refuses to.
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, ResultType&)> EquivalenceClassCreateHeadReference{
    569};
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, ResultType&)> EquivalenceClassGetHeadReference{568};

inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, const double* direction, ResultType&)>
    EquivalenceClassSetSameProjectionDirection{1019};
inline constexpr MainSlot<void(EntryHandle&, int equivalenceClass, double* direction, ResultType&)>
    EquivalenceClassGetSameProjectionDirection{1018};

// Entities that follow from other members. `instances` must be null. Appends.
inline constexpr MainSlot<int(EntryHandle&, int equivalenceClass, Array<int>* entities, Array<int>* instances,
                              ResultType&)>
    EquivalenceClassGetRedundantMembers{920};

}  // namespace QOR::slot
