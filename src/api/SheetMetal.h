#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateContourFlange(EntryHandle& handle, const Array<Array<int>>& rowConnectorsByColumn,
                        const Array<Array<int>>& topRowThicknessFacesByColumn, const Array<int>& baseFaceReferences,
                        bool isOpen, ResultType& result);
void ContourFlangeGetColumns(EntryHandle& handle, int flange, Array<Array<int>>& byColumn, ResultType& result);
void ContourFlangeGetTopRowThicknessFaces(EntryHandle& handle, int flange, Array<Array<int>>& byColumn,
                                          ResultType& result);
int ContourFlangeGetBaseFaceReferenceForColumn(EntryHandle& handle, int flange, int column, ResultType& result);
bool ContourFlangeGetIsOpen(EntryHandle& handle, int flange, ResultType& result);
int CreateCorner(EntryHandle& handle, const Array<Array<int>>& side1, const Array<Array<int>>& side2,
                 int side1Reference, int side2Reference, CornerType, ResultType& result);
void CornerGetThicknessFaces(EntryHandle& handle, int corner, Array<Array<int>>& side1, Array<Array<int>>& side2,
                             ResultType& result);
void CornerSetGapSize(EntryHandle& handle, int corner, double gap, ResultType& result);
double CornerGetGapSize(EntryHandle& handle, int corner, ResultType& result);
void CornerGetBasePlateLayerReferences(EntryHandle& handle, int corner, int& side1, int& side2, ResultType& result);
CornerType CornerGetType(EntryHandle& handle, int corner, ResultType& result);
ContourFlangeEditType ContourFlangeGetEditType(EntryHandle& handle, int flange, ResultType& result);
bool FeatureGetContourFlangePosition(EntryHandle& handle, int entity, int& contourFlange, int& column, int& row,
                                     ResultType& result);
void CornerSetOverlapRatio(EntryHandle& handle, int corner, double ratio, ResultType& result);
double CornerGetOverlapRatio(EntryHandle& handle, int corner, ResultType& result);
int CreateWrapCut(EntryHandle& handle, const Array<int>& references, ResultType& result);
int WrapCutGetCutFaceRefs(EntryHandle& handle, int wrapCut, Array<int>* references, ResultType& result);
void CornerSetType(EntryHandle& handle, int corner, CornerType, ResultType& result);

}  // namespace VOVERAD019::Implementation
