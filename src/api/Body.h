/*
 * Declares the body calls of the interface, which work on integer tags and report through the
 * result passed last. Queries for a single tag answer 0 when there is none, and lists are written
 * to arrays that the caller owns. Persistent data and the expansion of construction bodies take
 * options, which have to be created before they can be changed or used.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

bool DisjoinBody(EntryHandle& handle, int body, void*, Array<int>& pieces, ResultType& result);
// Answers the tag of the joined body. The list may not be empty, and its bodies must be bare and
// share one partition.
int RejoinBodies(EntryHandle& handle, const Array<int>& bodies, ResultType& result);
int CreateExtractBodyPersistentDataOptions(EntryHandle& handle, ResultType& result);
// Set this or retain single data types, but not both, or the extraction is refused.
void ExtractBodyPersistentDataOptionsSetStoreRelations(EntryHandle& handle, int options, bool value,
                                                       ResultType& result);
// Takes options made by CreateExtractBodyPersistentDataOptions; those for restoring are of another
// type.
int ExtractBodyPersistentData(EntryHandle& handle, int body, int options, ResultType& result);
int CreateRestoreBodyPersistentDataOptions(EntryHandle& handle, ResultType& result);
int RestoreBodyPersistentData(EntryHandle& handle, int body, int options, ResultType& result);
// The features passed in are read before the array is written, so its contents on entry matter.
void BodyFindFeaturesById(EntryHandle& handle, int body, int identifier, Array<int>& features, ResultType& result);
int GetBodyOfEntity(EntryHandle& handle, int entity, ResultType& result);
bool BodyFindFeatures(EntryHandle& handle, int body, Array<int>& features, Array<Array<int>>& groups,
                      ResultType& result);
void ExtractBodyPersistentDataOptionsSetRetainDataType(EntryHandle& handle, int options, BodyPersistentDataType,
                                                       bool value, ResultType& result);
bool ExtractBodyPersistentDataOptionsGetRetainDataType(EntryHandle& handle, int options, BodyPersistentDataType,
                                                       ResultType& result);
void CleanBody(EntryHandle& handle, int body, ResultType& result);
int BodyAskConstructionBodies(EntryHandle& handle, int body, int, Array<int>* constructionBodies, ResultType& result);
// Answers 0 for a body that is not a construction body.
int BodyGetParentBody(EntryHandle& handle, int body, int, ResultType& result);
// Expects the main body, not one of its construction bodies.
void BodyContractConstruction(EntryHandle& handle, int body, int, ResultType& result);
// Refuses a body that is not bare, so MakeBodyBare may have to come first.
void DeleteBody(EntryHandle& handle, int body, int, ResultType& result);
int CreateBodyExpandConstructionBodiesOptions(EntryHandle& handle, ResultType& result);
void BodyExpandConstructionBodiesOptionsSetKeepDisconnected(EntryHandle& handle, int options, bool value,
                                                            ResultType& result);
bool BodyExpandConstructionBodiesOptionsGetKeepDisconnected(EntryHandle& handle, int options, ResultType& result);
void BodyExpandConstructionBodies(EntryHandle& handle, int body, int options, ResultType& result);
bool BodyIsConstructionBody(EntryHandle& handle, int body, int, ResultType& result);
bool BodyIsParentBody(EntryHandle& handle, int body, int, ResultType& result);
// Stops at the first tag that is not a body, and the ones before it stay changed.
void MakeBodyBare(EntryHandle& handle, const Array<int>& bodies, ResultType& result);
int FeatureGetBodies(EntryHandle& handle, int feature, long long unread, Array<int>* bodies, ResultType& result);
int BodyGetNonMergeableVertices(EntryHandle& handle, int body, Array<int>* vertices, ResultType& result);
bool IsSeenBody(EntryHandle& handle, int body, ResultType& result);

}  // namespace VOVERAD019::Implementation
