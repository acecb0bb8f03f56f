#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int FindGeometricHoleFeatures(EntryHandle& handle, int options, const Array<int>& bodies, Array<HoleFeatureData>&,
                              ResultType& result);
int FindGeometricFeaturePatterns(EntryHandle& handle, int options, const Array<FeatureData>&, Array<PatternData>&,
                                 ResultType& result);
int FindGeometricChamfers(EntryHandle& handle, int options, const Array<int>& entities,
                          Array<Array<ChamferData>>& chains, ResultType& result);
int FindGeometricCloneFeatures(EntryHandle& handle, const Array<int>& sampleFaces, const Array<int>& bodiesToSearch,
                               int options, Array<CloneFeatureData>&, ResultType& result);
int FindGeometricAssemblyCloneFeatures(EntryHandle& handle, const Array<int>& bodies,
                                       const Array<Double4x4>& transforms, const Array<TagIndexPair>& sampleFaces,
                                       const Array<int>& searchBodies, int options,
                                       Array<AssemblyCloneFeatureData>& found, ResultType& result);
void GroupFeatures(EntryHandle& handle, const Array<FeatureData>& features, const Array<int>& firstIndices,
                   const Array<int>& secondIndices, int, Array<FeatureGroupStatus>& status, Array<Array<int>>& groups,
                   ResultType& result);
void HoleGetFeatureData(EntryHandle& handle, int feature, HoleFeatureData&, ResultType& result);

}  // namespace VOVERAD019::Implementation
