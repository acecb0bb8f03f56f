#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateFindGeometricHoleFeaturesOptions(EntryHandle& handle, ResultType& result);
void FindGeometricHoleFeaturesOptionsSetTolerance(EntryHandle& handle, int options, double value, ResultType& result);
void FindGeometricHoleFeaturesOptionsSetAngularTolerance(EntryHandle& handle, int options, double value,
                                                         ResultType& result);
void FindGeometricHoleFeaturesOptionsSetSeedFaces(EntryHandle& handle, int options, const Array<int>& tags,
                                                  ResultType& result);
void FindGeometricHoleFeaturesOptionsSetSeedUnders(EntryHandle& handle, int options, const Array<int>& tags,
                                                   ResultType& result);
void FindGeometricHoleFeaturesOptionsSetCreateProfile(EntryHandle& handle, int options, bool value, ResultType& result);
double FindGeometricHoleFeaturesOptionsGetTolerance(EntryHandle& handle, int options, ResultType& result);
double FindGeometricHoleFeaturesOptionsGetAngularTolerance(EntryHandle& handle, int options, ResultType& result);
int FindGeometricHoleFeaturesOptionsGetSeedFaces(EntryHandle& handle, int options, Array<int>* tags,
                                                 ResultType& result);
int FindGeometricHoleFeaturesOptionsGetSeedUnders(EntryHandle& handle, int options, Array<int>* tags,
                                                  ResultType& result);
bool FindGeometricHoleFeaturesOptionsGetCreateProfile(EntryHandle& handle, int options, ResultType& result);
int CreateFindGeometricChamfersOptions(EntryHandle& handle, ResultType& result);
void FindGeometricChamfersOptionsSetOffsetChamferType(EntryHandle& handle, int options, ChamferType,
                                                      ResultType& result);
ChamferType FindGeometricChamfersOptionsGetOffsetChamferType(EntryHandle& handle, int options, ResultType& result);
int CreateFindGeometricFeaturePatternsOptions(EntryHandle& handle, ResultType& result);
void FindGeometricFeaturePatternsOptionsSetFindPatternsOfPatterns(EntryHandle& handle, int options, bool value,
                                                                  ResultType& result);
bool FindGeometricFeaturePatternsOptionsGetFindPatternsOfPatterns(EntryHandle& handle, int options, ResultType& result);
void FindGeometricChamfersOptionsSetUnderAngleRange(EntryHandle& handle, int options, double minimum, double maximum,
                                                    ResultType& result);
void FindGeometricChamfersOptionsGetUnderAngleRange(EntryHandle& handle, int options, double& minimum, double& maximum,
                                                    ResultType& result);
void FindGeometricChamfersOptionsSetOffsetRange(EntryHandle& handle, int options, double minimum, double maximum,
                                                ResultType& result);
void FindGeometricChamfersOptionsGetOffsetRange(EntryHandle& handle, int options, double& minimum, double& maximum,
                                                ResultType& result);
void FindGeometricChamfersOptionsSetMinUnderRatio(EntryHandle& handle, int options, double value, ResultType& result);
void FindGeometricChamfersOptionsGetMinUnderRatio(EntryHandle& handle, int options, double& value, ResultType& result);
void FindGeometricChamfersOptionsSetOffsetChamfersPreferOutside(EntryHandle& handle, int options, bool value,
                                                                ResultType& result);
bool FindGeometricChamfersOptionsGetOffsetChamfersPreferOutside(EntryHandle& handle, int options, ResultType& result);
int CreateFindGeometricCloneFeaturesOptions(EntryHandle& handle, ResultType& result);
void FindGeometricCloneFeaturesOptionsSetBoundaryMatchType(EntryHandle& handle, int options, BoundaryMatchType,
                                                           ResultType& result);
BoundaryMatchType FindGeometricCloneFeaturesOptionsGetBoundaryMatchType(EntryHandle& handle, int options,
                                                                        ResultType& result);

}  // namespace VOVERAD019::Implementation
