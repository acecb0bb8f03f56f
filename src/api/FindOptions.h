#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void SetRelationGeometryOption(EntryHandle& handle, FindRelationType, FindGeometryType from, FindGeometryType to,
                               int value, ResultType& result);
int GetRelationGeometryOption(EntryHandle& handle, FindRelationType, FindGeometryType from, FindGeometryType to,
                              ResultType& result);
void ResetAllRelationGeometryOptions(EntryHandle& handle, ResultType& result);
void SetSimilarMatchAxes(EntryHandle& handle, bool value, ResultType& result);
bool GetSimilarMatchAxes(EntryHandle& handle, ResultType& result);
void SetSymmetryMatchExact(EntryHandle& handle, bool value, ResultType& result);
bool GetSymmetryMatchExact(EntryHandle& handle, ResultType& result);
void SetCreateRelations(EntryHandle& handle, bool value, ResultType& result);
bool GetCreateRelations(EntryHandle& handle, ResultType& result);
void SetSymmetryPlanes(EntryHandle& handle, const Array<int>& references, ResultType& result);
int GetSymmetryPlanes(EntryHandle& handle, Array<int>* references, ResultType& result);
void SetCoplaxisReferences(EntryHandle& handle, const Array<int>& references, ResultType& result);
int GetCoplaxisReferences(EntryHandle& handle, Array<int>* references, ResultType& result);
void SetShellLikeMode(EntryHandle& handle, ShellLikeMode value, ResultType& result);
ShellLikeMode GetShellLikeMode(EntryHandle& handle, ResultType& result);
void SetVirtualGeometries(EntryHandle& handle, bool useAll, const Array<int>* references, ResultType& result);
bool GetVirtualGeometries(EntryHandle& handle, Array<int>* references, ResultType& result);
void SetFindRPFTopols(EntryHandle& handle, bool value, ResultType& result);
bool GetFindRPFTopols(EntryHandle& handle, ResultType& result);
void SetPreferSymmetry(EntryHandle& handle, bool value, ResultType& result);
bool GetPreferSymmetry(EntryHandle& handle, ResultType& result);
void SetGeometricFindData(EntryHandle& handle, const GeometricFindData& levels, ResultType& result);
void GetGeometricFindData(EntryHandle& handle, GeometricFindData& levels, ResultType& result);
void SetFindConnectedCoplaxis(EntryHandle& handle, bool value, ResultType& result);
bool GetFindConnectedCoplaxis(EntryHandle& handle, ResultType& result);
void SetGeometricFindAlgorithm(EntryHandle& handle, GeometricFindAlgorithm value, ResultType& result);
GeometricFindAlgorithm GetGeometricFindAlgorithm(EntryHandle& handle, ResultType& result);
void SetTagsOfEntitiesToExcludeFromFind(EntryHandle& handle, const Array<Array<int>>& entities, ResultType& result);
void GetTagsOfEntitiesToExcludeFromFind(EntryHandle& handle, Array<Array<int>>& entities, ResultType& result);
void SetSelfSymmetricBehaviour(EntryHandle& handle, SelfSymmetricBehaviourType value, ResultType& result);
SelfSymmetricBehaviourType GetSelfSymmetricBehaviour(EntryHandle& handle, ResultType& result);
void SetFindGeometricMirrorsMode(EntryHandle& handle, FindGeometricMirrorsMode value, ResultType& result);
FindGeometricMirrorsMode GetFindGeometricMirrorsMode(EntryHandle& handle, ResultType& result);
void SetFindRectangularPatternOccurrencesType(EntryHandle& handle, FindRectangularPatternOccurrencesType value,
                                              ResultType& result);
FindRectangularPatternOccurrencesType GetFindRectangularPatternOccurrencesType(EntryHandle& handle, ResultType& result);
void SetFindGeometricChamfers(EntryHandle& handle, bool value, ResultType& result);
bool GetFindGeometricChamfers(EntryHandle& handle, ResultType& result);
void SetMinimumOffsetSizeRatio(EntryHandle& handle, double value, ResultType& result);
double GetMinimumOffsetSizeRatio(EntryHandle& handle, ResultType& result);
void SetFindGeometricChamfersMinUnderRatio(EntryHandle& handle, double value, ResultType& result);
double GetFindGeometricChamfersMinUnderRatio(EntryHandle& handle, ResultType& result);
void SetFindGeometricSlotdogsMode(EntryHandle& handle, FindGeometricSlotdogsType value, ResultType& result);
FindGeometricSlotdogsType GetFindGeometricSlotdogsMode(EntryHandle& handle, ResultType& result);
void SetFindGeometricBlends(EntryHandle& handle, bool value, ResultType& result);
bool GetFindGeometricBlends(EntryHandle& handle, ResultType& result);
void SetFindPerpendicularMode(EntryHandle& handle, FindPerpendicularMode value, ResultType& result);
FindPerpendicularMode GetFindPerpendicularMode(EntryHandle& handle, ResultType& result);
void SetFindOrthogonalMode(EntryHandle& handle, FindOrthogonalMode value, ResultType& result);
FindOrthogonalMode GetFindOrthogonalMode(EntryHandle& handle, ResultType& result);

}  // namespace VOVERAD019::Implementation
