/*
 * Lets a caller ask whether an equivalence class or found data would take a change, such as a new
 * member, a merge or another type, before it makes that change. Classes, members and instances are
 * all int, passed in that order, and the verdict is written to the ResultType at the end.
 */
#pragma once

// Checks of classes and of what was found, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// `instances` is a pointer here, so the signature leaves room for null;
// `QueryEquivalenceClassHasMembers` takes a reference and needs an array, even an empty one.
inline constexpr SlotA<void(Interface&, EquivalenceClassType type, const Array<int>& members,
                            const Array<int>* instances, ResultType&)>
    QueryEquivalenceClassMembersAreValid{36};
// Shares its signature with `QueryEquivalenceClassHasMember`, which asks nearly the opposite: 38
// is for a member to come, 37 for one that is there.
inline constexpr SlotA<void(Interface&, int equivalenceClass, int member, int instance, ResultType&)>
    QueryEquivalenceClassCanAddMember{38};
inline constexpr SlotA<void(Interface&, int equivalenceClass, int member, int instance, ResultType&)>
    QueryEquivalenceClassHasMember{37};
inline constexpr SlotA<void(Interface&, int equivalenceClass, const Array<int>& members, const Array<int>& instances,
                            ResultType&)>
    QueryEquivalenceClassHasMembers{43};
inline constexpr SlotA<void(Interface&, int firstClass, int secondClass, int mustBeZero, ResultType&)>
    QueryEquivalenceClassesCanMerge{39};
inline constexpr SlotA<void(Interface&, const GeometricFindData& levels, ResultType&)>
    QueryGeometricFindLevelsAreSupported{47};
inline constexpr SlotA<void(Interface&, int foundData, ResultType&)> QueryFoundDataCanChangeState{155};
inline constexpr SlotA<void(Interface&, int foundData, int entity, int instance, ResultType&)>
    QueryFoundDataCanAddMember{44};
inline constexpr SlotA<void(Interface&, int foundData, EquivalenceClassType type, int mustBeZero, ResultType&)>
    QueryFoundEquivalenceClassCanChangeType{82};
inline constexpr SlotA<void(Interface&, int foundRelationshipInformation,
                            const Array<Array<RelationshipMemberData>>& groups, ResultType&)>
    QueryFoundRelationshipMemberDataAreValid{76};
// The index goes alone, without the `foundRelationshipInformation` that the check above takes.
inline constexpr SlotA<void(Interface&, int index, ResultType&)> QueryFoundRelationshipIndexIsValid{77};
inline constexpr SlotA<void(Interface&, int tag, ResultType&)> QueryObjectIsRelationEquivalenceClassOrDimension{49};
inline constexpr SlotA<void(Interface&, const Array<int>& relations, ResultType&)> QueryOffsetRelationsAreEditable{93};

}  // namespace QOR::slot
