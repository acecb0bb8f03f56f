#include "api/CutPaste.h"

#include "api/OptionsObjects.h"
#include "modelling/options/CutOptions.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019::Implementation {

int CreateCutOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<CutOptions>(handle, result); }
int CreateCopyOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<CopyOptions>(handle, result); }
int CreateBodyIsPasteToolOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<BodyIsPasteToolOptions>(handle, result);
}

void CutOptionsSetReportMethods(EntryHandle& handle, int options, bool value, ResultType& result) {
  ChangeOptions<CutOptions>(handle, result, options, ResultTypeNotFound,
                            [value](CutOptions& found) { found.ChangeSettings().reportMethods = value; });
}

bool CutOptionsGetReportMethods(EntryHandle& handle, int options, ResultType& result) {
  return ReadOptions<CutOptions>(handle, result, options, ResultTypeNotFound, false,
                                 [](const CutOptions& found) { return found.GetSettings().reportMethods; });
}

void CutOptionsSetMappings(EntryHandle& handle, int options, const Array<int>& mappings, const Array<int>& methods,
                           ResultType& result) {
  ChangeOptions<CutOptions>(handle, Cleared(result), options, ResultTypeNotFound, [&](CutOptions& found) {
    if (!found.SetMappings(FromHost(mappings), FromHost(methods))) result = ResultTypeNotFound;
  });
}

void CutOptionsGetMappings(EntryHandle& handle, int options, Array<int>& mappings, Array<int>& methods,
                           ResultType& result) {
  ChangeOptions<CutOptions>(handle, result, options, ResultTypeNotFound, [&](const CutOptions& found) {
    ToHost(found.GetSettings().mappings, &mappings);
    ToHost(found.GetSettings().methods, &methods);
  });
}

void CutOptionsSetHealAction(EntryHandle& handle, int options, int healAction, ResultType& result) {
  ChangeOptions<CutOptions>(handle, result, options, ResultTypeNotFound,
                            [=](CutOptions& found) { found.SetHealAction(CutOptionsHealAction(healAction)); });
}

int CutOptionsGetHealAction(EntryHandle& handle, int options, ResultType& result) {
  return ReadOptions<CutOptions>(handle, result, options, ResultTypeNotFound, CutOptionsHealActionAuto,
                                 [](const CutOptions& found) { return found.GetSettings().healAction; });
}

void CutOptionsSetIncludeDependentBlends(EntryHandle& handle, int options, bool value, ResultType& result) {
  ChangeOptions<CutOptions>(handle, result, options, ResultTypeNotFound,
                            [value](CutOptions& found) { found.ChangeSettings().includeDependentBlends = value; });
}

bool CutOptionsGetIncludeDependentBlends(EntryHandle& handle, int options, ResultType& result) {
  return ReadOptions<CutOptions>(handle, result, options, ResultTypeNotFound, true,
                                 [](const CutOptions& found) { return found.GetSettings().includeDependentBlends; });
}

}  // namespace VOVERAD019::Implementation
