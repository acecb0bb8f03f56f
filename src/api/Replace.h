#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateReplaceOptions(EntryHandle& handle, ResultType& result);
void ReplaceOptionsSetEdgeData(EntryHandle& handle, int options, const Array<int>& edges, const Array<int>& curves,
                               const Array<double>& tolerances, ReplaceEdgesUseType, ResultType& result);
void ReplaceOptionsSetVertexData(EntryHandle& handle, int options, const Array<int>& vertices, const Array<Position>&,
                                 const Array<double>& tolerances, ResultType& result);
void ReplaceOptionsSetEdgeHelp(EntryHandle& handle, int options, const Array<int>& edges, const Array<Position>&,
                               ResultType& result);
void ReplaceOptionsSetVertexHelp(EntryHandle& handle, int options, const Array<int>& vertices, const Array<Position>&,
                                 ResultType& result);
void ReplaceOptionsSetMergeType(EntryHandle& handle, int options, ReplaceMergeType, ResultType& result);
void ReplaceOptionsSetMaintainShell(EntryHandle& handle, int options, bool value, ResultType& result);
void ReplaceOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
void ReplaceFaces(EntryHandle& handle, const Array<int>& faces, const Array<int>& surfaces, const Array<int>& flags,
                  int options, ResultType& result);
int CreateReplaceFacesWithSheetOptions(EntryHandle& handle, ResultType& result);
void ReplaceFacesWithSheet(EntryHandle& handle, const Array<int>& faces, int sheetBody, int options,
                           ResultType& result);
void ReplaceOptionsSetRechamferFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result);
int ReplaceOptionsGetRechamferFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
void ReplaceOptionsSetReplaceModes(EntryHandle& handle, int options, const Array<int>& replaceModes,
                                   ResultType& result);
int ReplaceOptionsGetReplaceModes(EntryHandle& handle, int options, Array<int>* tags, ResultType& result);
void ReplaceOptionsSetEdgeChangeData(EntryHandle& handle, int options, const Array<EdgeChangeData>&,
                                     ResultType& result);
void ReplaceOptionsGetEdgeChangeData(EntryHandle& handle, int options, Array<EdgeChangeData>&, ResultType& result);

}  // namespace VOVERAD019::Implementation
