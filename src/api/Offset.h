#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateOffsetFacesOptions(EntryHandle& handle, ResultType& result);
UpdateStatus OffsetFaces(EntryHandle& handle, const Array<int>& faces, const Array<double>& offsets, int options,
                         ResultType& result);
UpdateStatus EditThickness(EntryHandle& handle, const Array<int>& faces, double value, bool flag, ResultType& result);
int CreateMakeOffsetOptions(EntryHandle& handle, ResultType& result);
void MakeOffsetOptionsSetMaxDeviation(EntryHandle& handle, int options, double value, ResultType& result);
double MakeOffsetOptionsGetMaxDeviation(EntryHandle& handle, int options, ResultType& result);
void MakeOffset(EntryHandle& handle, int body, const Array<Array<int>>& firstFaces,
                const Array<Array<int>>& secondFaces, const Array<double>& offsetValues, int options,
                ResultType& result);
void MakeOffsetOptionsSetOffsetDominances(EntryHandle& handle, int options, const Array<OffsetDominanceType>&,
                                          ResultType& result);
int MakeOffsetOptionsGetOffsetDominances(EntryHandle& handle, int options, Array<OffsetDominanceType>* dominances,
                                         ResultType& result);
int CreateCreateOffsetOptions(EntryHandle& handle, ResultType& result);
void CreateOffsetOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
int CreateOffsetOptionsGetReblendFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
void CreateOffsetOptionsSetRechamferFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                          ResultType& result);
int CreateOffsetOptionsGetRechamferFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
void CreateOffset(EntryHandle& handle, const Array<Array<int>>& offsetFaces, const Array<Array<int>>& baseFaces,
                  const Array<double>& distances, int options, ResultType& result);
void OffsetFacesOptionsSetOffsetDirectionData(EntryHandle& handle, int options, const Array<OffsetDirectionData>&,
                                              ResultType& result);
int OffsetFacesOptionsGetOffsetDirectionData(EntryHandle& handle, int options, Array<OffsetDirectionData>* directions,
                                             ResultType& result);
void CreateOffsetOptionsSetAlignments(EntryHandle& handle, int options, const Array<AlignmentType>&,
                                      ResultType& result);
int CreateOffsetOptionsGetAlignments(EntryHandle& handle, int options, Array<AlignmentType>*, ResultType& result);
void MakeOffsetOptionsSetAlignments(EntryHandle& handle, int options, const Array<AlignmentType>&, ResultType& result);
int MakeOffsetOptionsGetAlignments(EntryHandle& handle, int options, Array<AlignmentType>* alignments,
                                   ResultType& result);
int CreateOffsetCurve(EntryHandle& handle, const OffsetCurveData&, ResultType& result);
bool EntityGetOffsetCurveData(EntryHandle& handle, int entity, OffsetCurveData*, ResultType& result);

}  // namespace VOVERAD019::Implementation
