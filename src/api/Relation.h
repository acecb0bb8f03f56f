/*
 * Declares the calls through which a host creates, reads and edits relations, each reached by an
 * integer tag within the entry behind the handle. Where a call also takes a reference, that is a
 * tag too, and the definitions shown for these calls require it to be one of the relation's own
 * references. Most calls report trouble through result; the offset loop mapping and boundary
 * reference calls have no such parameter. The pair calls give two lists that run in step, so
 * first[i] belongs with second[i].
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateRelation(EntryHandle& handle, RelationType, const Array<int>& references, ResultType& result);
int GetRelationCount(EntryHandle& handle, ResultType& result);
int GetRelation(EntryHandle& handle, int index, ResultType& result);
int RelationGetReferenceCount(EntryHandle& handle, int relation, ResultType& result);
// Here index is a position in the relation's list of references and the answer is a tag, the form
// that the calls with a reference parameter expect. The answer is 0 when the relation is not
// found.
int RelationGetReference(EntryHandle& handle, int relation, int index, ResultType& result);
RelationType RelationGetType(EntryHandle& handle, int relation, ResultType& result);
double RelationGetValue(EntryHandle& handle, int relation, ResultType& result);
void RelationSetValue(EntryHandle& handle, int relation, double value, ResultType& result);
void RelationSetUnsupported(EntryHandle& handle, int, int, ResultType& result);
int RelationGetUnsupported(EntryHandle& handle, int, ResultType& result);
void RelationSetSubtype(EntryHandle& handle, int relation, int reference, RelationSubtype, bool remeasure,
                        ResultType& result);
RelationSubtype RelationGetSubtype(EntryHandle& handle, int relation, int reference, ResultType& result);
bool RepairRelations(EntryHandle& handle, const Array<int>& entities, int, Array<int>& repaired, ResultType& result);
// The end entities and their behaviours must have equal lengths, since they are matched by
// position.
void RelationSetEndData(EntryHandle& handle, int relation, int reference, const Array<int>& boundObjects,
                        const Array<int>& endEntities, const Array<RelationEndBehaviourType>&, ResultType& result);
// All three lists are emptied first, so they stay empty when the relation keeps no end data for
// the reference.
void RelationGetEndData(EntryHandle& handle, int relation, int reference, Array<int>& boundObjects,
                        Array<int>& endEntities, Array<RelationEndBehaviourType>&, ResultType& result);
int RelationGetSymmetricPairs(EntryHandle& handle, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                              ResultType& result);
// Works on relations of the same tangent type as RelationGetTangentPairs; the two differ in one
// flag passed to the relation.
int RelationGetTangentAtEdgePairs(EntryHandle& handle, int relation, Array<Array<int>>& first,
                                  Array<Array<int>>& second, ResultType& result);
void RelationSetAlignment(EntryHandle& handle, int relation, AlignmentType, ResultType& result);
AlignmentType RelationGetAlignment(EntryHandle& handle, int relation, ResultType& result);
int RelationGetOffsetPairs(EntryHandle& handle, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                           ResultType& result);
// Does not go by the relation's type: the relation itself decides whether it is of this kind.
int RelationGetLiesOnEdgePairs(EntryHandle& handle, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                               ResultType& result);
void RelationSetReferenceSense(EntryHandle& handle, int relation, int reference, bool sense, ResultType& result);
bool RelationGetReferenceSense(EntryHandle& handle, int relation, int reference, ResultType& result);
void RelationSetReferenceHelpData(EntryHandle& handle, int relation, int reference, const ReferenceHelpData&,
                                  ResultType& result);
// The data is left as it was if the relation or reference is not found.
void RelationGetReferenceHelpData(EntryHandle& handle, int relation, int reference, ReferenceHelpData&,
                                  ResultType& result);
// Unknown tags are dropped, and so are groups left empty by that, so reading the mapping back can
// give fewer groups than were set.
void RelationSetOffsetLoopEdgeMapping(EntryHandle& handle, int relation, const Array<Array<int>>& groups);
int RelationGetOffsetLoopEdgeMapping(EntryHandle& handle, int relation, Array<Array<int>>& groups);
void RelationSetValueConstrained(EntryHandle& handle, int relation, bool value, ResultType& result);
bool RelationGetValueConstrained(EntryHandle& handle, int relation, ResultType& result);
void RelationSetReferenceHalfSpace(EntryHandle& handle, int relation, int reference, ReferenceHalfSpaceType,
                                   ResultType& result);
ReferenceHalfSpaceType RelationGetReferenceHalfSpace(EntryHandle& handle, int relation, int reference,
                                                     ResultType& result);
void RelationSetReferenceBoundaryReferences(EntryHandle& handle, int relation, int reference,
                                            const Array<int>& references);
// Appends to tags and returns the number of references found, not the new length of the list.
int RelationGetReferenceBoundaryReferences(EntryHandle& handle, int relation, int reference, Array<int>* tags);
int RelationGetPerpendicularPairs(EntryHandle& handle, int relation, Array<Array<int>>& first,
                                  Array<Array<int>>& second, ResultType& result);
int RelationGetTangentPairs(EntryHandle& handle, int relation, Array<Array<int>>& first, Array<Array<int>>& second,
                            ResultType& result);

}  // namespace VOVERAD019::Implementation
