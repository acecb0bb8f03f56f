/*
 * Declares queries that tell whether tags, bodies, profiles and related data fit a call, each
 * answering through result. Several of them write result only on failure, so its value beforehand
 * matters: QueryTagIsFace, QueryTagsAreFaces and QueryEntityBelongsToOwner also ask nothing more
 * when it already holds a failure once the interaction is found.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// The values in tags are flags, and there must be exactly length of them.
void QueryFlagsAreBoolean(Interface& iface, const Array<int>& tags, int length, ResultType& result);
void QueryBodyIsUnseen(Interface& iface, int body, int flag, ResultType& result);
void QueryTagIsKnown(Interface& iface, int tag, ResultType& result);
void QueryEntityHandleIsValid(Interface& iface, int tag, ResultType& result);
void QueryBodyAndIdentifierAreValid(Interface& iface, int body, int identifier, int flag, ResultType& result);
void QueryBodyIsNotConstruction(Interface& iface, int body, int object, ResultType& result);
void QueryTagsAreFaces(Interface& iface, const Array<int>& tags, int flag, ResultType& result);
void QueryTagIsFace(Interface& iface, int tag, int flag, ResultType& result);
void QueryEntityBelongsToOwner(Interface& iface, int entity, int owner, ResultType& result);
void QueryBodiesProfilesAndSketchesAreFree(Interface& iface, const Array<int>& tags, ResultType& result);
void QueryBodiesAreBareWires(Interface& iface, const Array<int>& bodies, ResultType& result);
void QueryBodyOrPartHasNoProfiles(Interface& iface, int tag, ResultType& result);
// The unnamed int is not used. At least one edge of the body has to remain.
void QueryProfileEdgesCanBeDeleted(Interface& iface, const Array<int>& edges, int, ResultType& result);
void QueryEntitiesAreOfOneKind(Interface& iface, const Array<int>& tags, int, ResultType& result);
void QueryFacesAndBodyAreValid(Interface& iface, const Array<int>& faces, const Array<int>& bodies, int options,
                               ResultType& result);
void QueryWireBodiesAreBare(Interface& iface, const Array<int>& bodies, ResultType& result);
// Transforms run parallel to bodies, and both kinds of index point into bodies.
void QueryBodyPlacementsAreValid(Interface& iface, const Array<int>& bodies, const Array<Double4x4>&,
                                 const Array<TagIndexPair>& faceAndBodyIndex, const Array<int>& bodyIndices,
                                 int options, ResultType& result);
// Any of the three pointers may be null, which gives ResultTypePlaneInvalid.
void QueryProfileDataIsValid(Interface& iface, const Array<int>& bodies, const double* position, const double* normal,
                             const double* xDirection, ResultType& result);
void QueryDimensionDefinitionIsValid(Interface& iface, const DimensionDefinition&, ResultType& result);

}  // namespace VOVERAD019::Implementation
