/*
 * Declares checks on equivalence classes, found data, found relationships and offset relations, so
 * that a caller can ask whether a step is possible before it is tried. The functions share one
 * shape: the interface comes first, the things in question follow, mostly as integer tags or
 * indices, and the answer is written to the result reference at the end. Since they return void, a
 * caller has to look at the result after the call.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// The instances come by pointer here, so the signature admits null, which the reference in
// QueryEquivalenceClassHasMembers does not.
void QueryEquivalenceClassMembersAreValid(Interface& iface, EquivalenceClassType, const Array<int>& members,
                                          const Array<int>* instances, ResultType& result);
void QueryEquivalenceClassHasMember(Interface& iface, int equivalenceClass, int member, int instance,
                                    ResultType& result);
void QueryEquivalenceClassCanAddMember(Interface& iface, int equivalenceClass, int member, int instance,
                                       ResultType& result);
void QueryEquivalenceClassesCanMerge(Interface& iface, int firstClass, int secondClass, int flag, ResultType& result);
void QueryEquivalenceClassHasMembers(Interface& iface, int equivalenceClass, const Array<int>& members,
                                     const Array<int>& instances, ResultType& result);
void QueryFoundDataCanAddMember(Interface& iface, int foundData, int entity, int instance, ResultType& result);
void QueryGeometricFindLevelsAreSupported(Interface& iface, const GeometricFindData&, ResultType& result);
void QueryObjectIsRelationEquivalenceClassOrDimension(Interface& iface, int tag, ResultType& result);
void QueryFoundRelationshipMemberDataAreValid(Interface& iface, int foundRelationshipInformation,
                                              const Array<Array<RelationshipMemberData>>& groups, ResultType& result);
void QueryFoundRelationshipIndexIsValid(Interface& iface, int index, ResultType& result);
void QueryFoundEquivalenceClassCanChangeType(Interface& iface, int foundData, EquivalenceClassType, int flag,
                                             ResultType& result);
void QueryOffsetRelationsAreEditable(Interface& iface, const Array<int>& relations, ResultType& result);
void QueryFoundDataCanChangeState(Interface& iface, int foundData, ResultType& result);

}  // namespace VOVERAD019::Implementation
