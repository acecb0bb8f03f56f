/*
 * Declares the host's calls for deleting faces and for the options that control it. The int from
 * CreateDeleteFacesOptions identifies the options in all the later calls, and result is the last
 * parameter throughout.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateDeleteFacesOptions(EntryHandle& handle, ResultType& result);
// Deletes nothing if options cannot be found, or if its recognition method and heal action
// contradict each other. Settings are read during this call, so setters have to come before it.
void DeleteFaces(EntryHandle& handle, const Array<int>& faces, int options, ResultType& result);
void DeleteFacesOptionsSetAllowNegated(EntryHandle& handle, int options, bool value, ResultType& result);
bool DeleteFacesOptionsGetAllowNegated(EntryHandle& handle, int options, ResultType& result);
void DeleteFacesOptionsSetBlendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
// Returns how many faces are stored and fills blendFaces with them.
int DeleteFacesOptionsGetBlendFaces(EntryHandle& handle, int options, Array<int>& blendFaces, ResultType& result);
void DeleteFacesOptionsSetHealAction(EntryHandle& handle, int options, DeleteFacesOptionsHealAction,
                                     ResultType& result);
DeleteFacesOptionsHealAction DeleteFacesOptionsGetHealAction(EntryHandle& handle, int options, ResultType& result);
void DeleteFacesOptionsSetReportMethods(EntryHandle& handle, int options, bool value, ResultType& result);
bool DeleteFacesOptionsGetReportMethods(EntryHandle& handle, int options, ResultType& result);
// Both lists are submitted together, and result becomes ResultTypeNotFound if they are not
// accepted.
void DeleteFacesOptionsSetMethods(EntryHandle& handle, int options, const Array<int>& mappings,
                                  const Array<int>& methods, ResultType& result);
void DeleteFacesOptionsGetMethods(EntryHandle& handle, int options, Array<int>& mappings, Array<int>& methods,
                                  ResultType& result);
void DeleteFacesOptionsSetBlendCaps(EntryHandle& handle, int options, const Array<BlendCapData>&, ResultType& result);
// Replaces what the array held, provided the options are found.
void DeleteFacesOptionsGetBlendCaps(EntryHandle& handle, int options, Array<BlendCapData>&, ResultType& result);
// Surfaces and faces have to be given in one call; a pair that is not accepted yields
// ResultTypeNotAllowed.
void DeleteFacesOptionsSetCappedFaces(EntryHandle& handle, int options, const Array<int>& cappingSurfaces,
                                      const Array<Array<int>>& cappedFaces, ResultType& result);
int DeleteFacesOptionsGetCappedFaces(EntryHandle& handle, int options, Array<int>& cappingSurfaces,
                                     Array<Array<int>>& cappedFaces, ResultType& result);
void DeleteFacesOptionsSetIncludeDependentBlends(EntryHandle& handle, int options, bool value, ResultType& result);
bool DeleteFacesOptionsGetIncludeDependentBlends(EntryHandle& handle, int options, ResultType& result);
void DeleteFacesOptionsSetBlendData(EntryHandle& handle, int options, const Array<BlendData>&, ResultType& result);
// The one list getter here that takes a pointer, because null is a valid way to ask for the count
// only.
int DeleteFacesOptionsGetBlendData(EntryHandle& handle, int options, Array<BlendData>* blends, ResultType& result);
// The value goes in as an int but is read back as the enum.
void DeleteFacesOptionsSetBlendRecognitionMethod(EntryHandle& handle, int options, int value, ResultType& result);
BlendRecognitionMethod DeleteFacesOptionsGetBlendRecognitionMethod(EntryHandle& handle, int options,
                                                                   ResultType& result);

}  // namespace VOVERAD019::Implementation
