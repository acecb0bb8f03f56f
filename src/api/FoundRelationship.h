/*
 * Declares the calls by which the host looks at found relationships and adjusts what is known of
 * them. Two calls go by an index into the finder's list, the others by the number of an
 * information. Groupings and symmetries can be written as well as read.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// Gives the Max value of the type when the information is not found.
GeometricFindRelationshipType FoundRelationshipInformationGetType(EntryHandle& handle, int information,
                                                                  ResultType& result);
void FoundRelationshipInformationGetMemberGroupings(EntryHandle& handle, int information,
                                                    Array<Array<RelationshipMemberData>>&, ResultType& result);
void FoundRelationshipInformationSetMemberGroupings(EntryHandle& handle, int information,
                                                    const Array<Array<RelationshipMemberData>>&, ResultType& result);
void FoundRelationshipInformationGetSymmetryInfo(EntryHandle& handle, int information, Array<RelationshipSymmetryData>&,
                                                 ResultType& result);
void FoundRelationshipInformationGetIndices(EntryHandle& handle, int information, Array<int>& tags, ResultType& result);
// The index counts from 0 through the relationships of the finder.
GeometricFindRelationshipType FoundRelationshipGetType(EntryHandle& handle, int index, ResultType& result);
// Adds to what the array already holds, where the groupings getter replaces it.
void FoundRelationshipGetMembers(EntryHandle& handle, int index, Array<RelationshipMemberData>&, ResultType& result);
void FoundRelationshipInformationGetAuxiliaryReferences(EntryHandle& handle, int information, Array<int>& tags,
                                                        ResultType& result);
void FoundRelationshipInformationGetCoplaxisPlane(EntryHandle& handle, int information, double* position,
                                                  double* normal, ResultType& result);
// Has no result, so false also covers an information that cannot be found.
bool FoundRelationshipInformationGetIsPreConfigureFind(EntryHandle& handle, int information);
// Accepts only the symmetries already present, in any order.
void FoundRelationshipInformationSetSymmetryInfo(EntryHandle& handle, int information,
                                                 const Array<RelationshipSymmetryData>&, ResultType& result);

}  // namespace VOVERAD019::Implementation
