/*
 * Declares the host's calls for making, labelling, finding and editing blends, and for the options
 * of the search. Outcomes are reported through result, the last parameter, and should be read
 * before any returned value or array is used. An int without a name is taken from the host but has
 * no effect.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// This tag serves ReorderBlends only; IdentifyBlends refuses it, as it names an entity of another
// type.
int CreateReorderBlendsOptions(EntryHandle& handle, ResultType& result);
void ReorderBlends(EntryHandle& handle, const Array<int>& firstFaces, const Array<int>& secondFaces, int options,
                   ResultType& result);
UpdateStatus EditBlendRadius(EntryHandle& handle, const Array<int>& blendFaces, double radius, ResultType& result);
void CreateBlends(EntryHandle& handle, const Array<BlendData>&, ResultType& result);
// Describes faces that exist already: each record must name its blendFace. CreateBlends instead
// hands the records to an edit of the model.
void MakeBlends(EntryHandle& handle, const Array<BlendData>&, int, ResultType& result);
void DeleteBlendLabels(EntryHandle& handle, const Array<int>& faces, int, ResultType& result);
// The options may be left out, unlike those of ReorderBlends. The array of chains is replaced, not
// added to.
int IdentifyBlends(EntryHandle& handle, const Array<int>& faces, BlendIdentifyType, int options,
                   Array<Array<BlendData>>& chains, ResultType& result);
int CreateIdentifyBlendsOptions(EntryHandle& handle, ResultType& result);
void IdentifyBlendsOptionsSetIdentifyLabelledBlends(EntryHandle& handle, int options, bool value, ResultType& result);
bool IdentifyBlendsOptionsGetIdentifyLabelledBlends(EntryHandle& handle, int options, ResultType& result);
void IdentifyBlendsOptionsSetIdentifyUnLabelledBlends(EntryHandle& handle, int options, bool value, ResultType& result);
bool IdentifyBlendsOptionsGetIdentifyUnLabelledBlends(EntryHandle& handle, int options, ResultType& result);
// One array may serve as both blends and built.
void BuildBlendUnders(EntryHandle& handle, const Array<BlendData>& blends, int, Array<BlendData>& built,
                      ResultType& result);
// A behaviour other than zero needs a cylindrical face that is a mutually dependent blend; on
// other faces it is refused with NotFound.
void BlendAttributeSetRadiusChangeBehaviourType(EntryHandle& handle, int face, BlendRadiusChangeBehaviourType type,
                                                ResultType& result);
BlendRadiusChangeBehaviourType BlendAttributeGetRadiusChangeBehaviourType(EntryHandle& handle, int face,
                                                                          ResultType& result);
void IdentifyBlendsOptionsSetUseRadiusRatioForMutualDependency(EntryHandle& handle, int options, bool value,
                                                               ResultType& result);
bool IdentifyBlendsOptionsGetUseRadiusRatioForMutualDependency(EntryHandle& handle, int options, ResultType& result);
// Gives the value for no optimising when the options cannot be read, so that answer alone does not
// prove a setting.
IdentifyBlendsOptimiseChainType IdentifyBlendsOptionsGetOptimiseChainType(EntryHandle& handle, int options,
                                                                          ResultType& result);
void IdentifyBlendsOptionsSetOptimiseChainType(EntryHandle& handle, int options, IdentifyBlendsOptimiseChainType,
                                               ResultType& result);
BlendRecognitionMethod IdentifyBlendsOptionsGetBlendRecognitionMethod(EntryHandle& handle, int options,
                                                                      ResultType& result);
void IdentifyBlendsOptionsSetBlendRecognitionMethod(EntryHandle& handle, int options, BlendRecognitionMethod,
                                                    ResultType& result);

}  // namespace VOVERAD019::Implementation
