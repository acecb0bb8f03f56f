#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateCutOptions(EntryHandle& handle, ResultType& result);
int Cut(EntryHandle& handle, const Array<int>& faces, int kernelTag, int options, ResultType& result);
int CreateCopyOptions(EntryHandle& handle, ResultType& result);
int Copy(EntryHandle& handle, const Array<int>& faces, int, int options, ResultType& result);
int CreatePasteOptions(EntryHandle& handle, ResultType& result);
void PasteOptionsSetPasteType(EntryHandle& handle, int options, int pasteType, ResultType& result);
void PasteOptionsSetPasteReblend(EntryHandle& handle, int options, bool value, ResultType& result);
void PasteBody(EntryHandle& handle, int toolInstance, int targetInstance, int options, ResultType& result);
int CreateBodyIsPasteToolOptions(EntryHandle& handle, ResultType& result);
bool BodyIsPasteTool(EntryHandle& handle, int body, int options, ResultType& result);
void CutOptionsSetReportMethods(EntryHandle& handle, int options, bool value, ResultType& result);
bool CutOptionsGetReportMethods(EntryHandle& handle, int options, ResultType& result);
void CutOptionsSetMappings(EntryHandle& handle, int options, const Array<int>& mappings, const Array<int>& methods,
                           ResultType& result);
void CutOptionsGetMappings(EntryHandle& handle, int options, Array<int>& mappings, Array<int>& methods,
                           ResultType& result);
void CutOptionsSetHealAction(EntryHandle& handle, int options, int healAction, ResultType& result);
int CutOptionsGetHealAction(EntryHandle& handle, int options, ResultType& result);
void CutOptionsSetIncludeDependentBlends(EntryHandle& handle, int options, bool value, ResultType& result);
bool CutOptionsGetIncludeDependentBlends(EntryHandle& handle, int options, ResultType& result);

}  // namespace VOVERAD019::Implementation
