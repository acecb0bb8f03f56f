/*
 * Declares the queries that tell what a tag, a reference, a kernel entity or a plain value is, so
 * that input can be refused before it is used. Each one returns void and answers through its
 * result parameter. Most set it to success or a failure, but some write only failures and
 * otherwise leave what the caller put there. Empty lists are not treated alike: some list checks
 * accept them and others refuse them.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryObjectIsOfType(Interface& iface, int objectKind, int tag, ResultType& result);
void QueryObjectsAreOfType(Interface& iface, int objectKind, const Array<int>& tags, ResultType& result);
void QueryTagIsObject(Interface& iface, int tag, ResultType& result);
void QueryTagIsInteractionOrObject(Interface& iface, int tag, ResultType& result);
void QueryReferencesArePlanes(Interface& iface, const Array<int>& tags, ResultType& result);
void QueryReferencesHaveSupportedGeometry(Interface& iface, const Array<int>& tags, ResultType& result);
void QueryMarkExists(Interface& iface, int mark, ResultType& result);
void QueryReferenceIsPlane(Interface& iface, int tag, ResultType& result);
// Set result before the call, since finding the data does not write success. The same holds for
// QueryEntityHandleDataIsValid, QueryValueIsZero and QueryEntityIsTopologyGeometryOrRigidRelation.
void QueryTrackingDataExists(Interface& iface, int tracking, ResultType& result);
void QueryEntityListPairsAreValid(Interface& iface, const Array<Array<int>>& first, const Array<Array<int>>& second,
                                  ResultType& result);
void QueryTagsAreGeometries(Interface& iface, const Array<int>& tags, ResultType& result);
void QueryTagListsAreDistinct(Interface& iface, const Array<Array<int>>&, ResultType& result);
void QueryValueIsSupported(Interface& iface, int value, ResultType& result);
// Has two failures to tell apart: not found, and not allowed for an entity that the configure
// algorithm in use does not take.
void QueryTagIsConstraintObjectOrEntity(Interface& iface, int tag, int flag, ResultType& result);
void QueryEntityHandleDataIsValid(Interface& iface, const Array<int>& entities, int type, int identifier, int flag,
                                  ResultType& result);
void QueryReferencesArePlanar(Interface& iface, const Array<int>& tags, ResultType& result);
void QueryEntitiesAreEdgesOrFaces(Interface& iface, const Array<int>& entities, ResultType& result);
void QueryEntityIsEdgeOrFace(Interface& iface, int entity, ResultType& result);
void QueryEntityGroupsAreValid(Interface& iface, const Array<Array<int>>&, ResultType& result);
void QueryObjectIsReferenceOrStructure(Interface& iface, int tag, ResultType& result);
void QueryValueIsZero(Interface& iface, const int* value, ResultType& result);
void QueryObjectIsPatternOrMirror(Interface& iface, int tag, ResultType& result);
void QueryEntityIsTopologyGeometryOrRigidRelation(Interface& iface, int tag, ResultType& result);
void QueryTagIsEntityOrObject(Interface& iface, int tag, ResultType& result);
void QueryInteractionExists(Interface& iface, int, ResultType& result);
void QueryTagIsEntityOrLoop(Interface& iface, int tag, ResultType& result);
void QueryObjectIsRelationOrEquivalenceClass(Interface& iface, int tag, int, int, ResultType& result);

}  // namespace VOVERAD019::Implementation
