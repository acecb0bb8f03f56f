/*
 * Declares the host's entry points for features: making and deleting them, reading and changing
 * their topologies, unders and properties, and finding what depends on them. Features and options
 * both go by int tags. Further settings for a call are gathered in an options object, which has
 * its own create, set and sometimes get functions and is then passed as the options tag. Each
 * function here reports through result, except FeatureIsComplete.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateMakeFeatureOptions(EntryHandle& handle, ResultType& result);
void MakeFeatureOptionsSetUnders(EntryHandle& handle, int options, const Array<int>& underFaces,
                                 const Array<int>& underLabels, int canonicalUnders, ResultType& result);
int MakeFeature(EntryHandle& handle, const Array<int>& faces, Array<int>& labels, int, int, int options,
                ResultType& result);
// The companions receive the labels that belong to the topologies. FeatureGetUnders fills
// secondUnders with the labels of the unders in the same way.
void FeatureGetTopols(EntryHandle& handle, int feature, Array<int>& topologies, Array<int>& companions,
                      ResultType& result);
void FeatureGetUnders(EntryHandle& handle, int feature, Array<int>& unders, Array<int>& secondUnders,
                      ResultType& result);
int FeatureGetIdentifier(EntryHandle& handle, int feature, ResultType& result);
void FeatureSetIdentifier(EntryHandle& handle, int feature, int identifier, ResultType& result);
bool FeatureIsDormant(EntryHandle& handle, int feature, ResultType& result);
void FeatureSetDormant(EntryHandle& handle, int feature, bool value, ResultType& result);
// Without a result, false can mean an incomplete feature as well as a tag that was turned down.
bool FeatureIsComplete(EntryHandle& handle, int feature);
// Look at result before trusting the bool; the offending topologies may be filled in after a
// failure too.
bool FeatureIsPristine(EntryHandle& handle, int feature, Array<int>& offendingTopologies, ResultType& result);
void FeatureDelete(EntryHandle& handle, int feature, ResultType& result);
void EditProceduralFeature(EntryHandle& handle, int feature, ResultType& result);
// Only rigid and complex features have a type here. Anything else gives FeatureTypeNone together
// with ResultTypeFailed.
FeatureType FeatureGetType(EntryHandle& handle, int feature, ResultType& result);
void MakeFeatureOptionsSetType(EntryHandle& handle, int options, FeatureType, ResultType& result);
// A return of true means that a cycle was found. The features in it go into the first list, and
// the second gets lists of topologies.
bool FeatureFindCycles(EntryHandle& handle, int feature, Array<int>& features, Array<Array<int>>& cycles,
                       ResultType& result);
// The features list is read before it is written, so pass an empty one unless its content is meant
// to join the search. If there is a cycle, the call fails with ResultTypeRecreateCycle.
void FeatureGetDependentFeaturesOfTopols(EntryHandle& handle, int feature, Array<int>& features, ResultType& result);
void FeatureGetDependentFeaturesOfUnders(EntryHandle& handle, int feature, Array<int>& features, ResultType& result);
void MakeFeatureOptionsSetVariationalLabels(EntryHandle& handle, int options, const Array<int>& labels,
                                            const Array<FeatureLabelVariationalType>& types, ResultType& result);
// Null is allowed for types, and the count is returned all the same.
int FeatureGetLabelledTopols(EntryHandle& handle, int feature, Array<int>* topologies, Array<int>* labels,
                             Array<FeatureLabelVariationalType>* types, ResultType& result);
// True means that the topology remains variational. False may also stand for a failure, or for a
// face of a hole, so result has to be looked at as well.
bool FeatureGetVariationalTypeOfTopol(EntryHandle& handle, int feature, int topology, ResultType& result);
void FeatureSetUnders(EntryHandle& handle, int feature, int, int options, ResultType& result);
int CreateFeatureSetUndersOptions(EntryHandle& handle, ResultType& result);
void FeatureSetUndersOptionsSetDeleteLabels(EntryHandle& handle, int options, const Array<int>& tags,
                                            ResultType& result);
void FeatureSetUndersOptionsGetDeleteLabels(EntryHandle& handle, int options, Array<int>& tags, ResultType& result);
void FeatureSetUndersOptionsSetDeleteUnders(EntryHandle& handle, int options, const Array<int>& tags,
                                            ResultType& result);
void FeatureSetUndersOptionsGetDeleteUnders(EntryHandle& handle, int options, Array<int>& tags, ResultType& result);
void FeatureSetUndersOptionsSetNewUnders(EntryHandle& handle, int options, const Array<int>& newUnders,
                                         const Array<int>& companions, ResultType& result);
void FeatureSetUndersOptionsGetNewUnders(EntryHandle& handle, int options, Array<int>& newUnders,
                                         Array<int>& companions, ResultType& result);
void FeatureRestoreTopols(EntryHandle& handle, int feature, const Array<int>& topologies, Array<int>& values,
                          int options, ResultType& result);
int CreateFeatureRestoreTopolsOptions(EntryHandle& handle, ResultType& result);
void FeatureRestoreTopolsOptionsSetNonBoundaryEdges(EntryHandle& handle, int options, const Array<int>& tags,
                                                    ResultType& result);
void FeatureRestoreTopolsOptionsGetNonBoundaryEdges(EntryHandle& handle, int options, Array<int>& tags,
                                                    ResultType& result);
void FeatureGetCanonicalCounts(EntryHandle& handle, int feature, int& first, int& second, ResultType& result);
// Reaches further than the one feature: its siblings get the same value, or all keep what they had
// if one of them can't be written. FeatureSetFeaturePropertiesValue works likewise.
void FeatureSetPropertiesFlag(EntryHandle& handle, int feature, bool value, ResultType& result);
bool FeatureIsPropertiesFlagSet(EntryHandle& handle, int feature, ResultType& result);
void FeatureRemoveTopols(EntryHandle& handle, int feature, const Array<int>& topologies, int options,
                         ResultType& result);
int CreateFeatureRemoveTopolsOptions(EntryHandle& handle, ResultType& result);
void FeatureRemoveTopolsOptionsSetBoundaryEdges(EntryHandle& handle, int options, const Array<int>& tags,
                                                ResultType& result);
void FeatureRemoveTopolsOptionsGetBoundaryEdges(EntryHandle& handle, int options, Array<int>& tags, ResultType& result);
// Needs a rigid feature with at least one under, and starts from the first. The position is
// written only on success.
void FeatureComputeRigidPosition(EntryHandle& handle, int feature, double* position, ResultType& result);
void FeatureSetFeaturePropertiesValue(EntryHandle& handle, int feature, int value, ResultType& result);
// A 0 may be a stored value, but it is also the answer for a staged call, a feature that isn't
// rigid and a tag that was turned down.
int FeatureGetFeaturePropertiesValue(EntryHandle& handle, int feature, ResultType& result);
// False with no error means that the information has no transform for this feature.
bool FeatureProcedureRecreateCallbackInformationGetXform(EntryHandle& handle, int information, int feature, Double4x4&,
                                                         ResultType& result);
// Returns 0 if the data can't be converted or the hole can't be made, with ResultTypeFailed.
int CreateHoleFeature(EntryHandle& handle, const HoleFeatureData&, ResultType& result);
void DeleteFeature(EntryHandle& handle, int feature, bool deleteFaces, ResultType& result);

}  // namespace VOVERAD019::Implementation
