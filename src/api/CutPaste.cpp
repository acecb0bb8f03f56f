#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "modelling/DirectEdits.h"
#include "modelling/options/CutOptions.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019::Implementation {
namespace {

const OptionsFields<CutOptions> kCutFields = {ResultTypeNotFound};
const OptionsFields<PasteOptions> kPasteFields = {ResultTypeNotFound};

// Cut and copy differ in what becomes of the old faces.
template <class Options>
int TakeFaces(EntryHandle& handle, const Array<int>& faces, int value, int options, ResultType unknownOptions,
              ResultType& result,
              ResultType (*take)(Interaction*, const std::vector<int>&, int, Options*, Instance*&)) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if constexpr (std::is_same_v<Options, CutOptions>) entry.See(value);  // to a copy it is just a number
  auto* const found = entry.Find<Options>(options, unknownOptions, unknownOptions);
  if (!found) return 0;
  Instance* instance = nullptr;
  result = take(entry, FromHost(faces), value, found, instance);
  return result ? 0 : TagOf(instance);
}

}  // namespace

int Cut(EntryHandle& handle, const Array<int>& faces, int kernelTag, int options, ResultType& result) {
  return TakeFaces(handle, faces, kernelTag, options, ResultTypeNotFound, result, &DoCutFaces);
}

int Copy(EntryHandle& handle, const Array<int>& faces, int kernelTag, int options, ResultType& result) {
  return TakeFaces(handle, faces, kernelTag, options, ResultTypeFailed, result, &DoCopyFaces);
}

int CreateCutOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<CutOptions>(handle, result); }
int CreateCopyOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<CopyOptions>(handle, result); }
int CreateBodyIsPasteToolOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<BodyIsPasteToolOptions>(handle, result);
}

int CreatePasteOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<PasteOptions>(handle, result); }

void PasteOptionsSetPasteType(EntryHandle& handle, int options, PasteType pasteType, ResultType& result) {
  const bool isKnown = pasteType >= PasteTypeDefault && pasteType <= PasteTypeSubtract;  // else the old one stays
  ChangeOptions<PasteOptions>(handle, result, options, ResultTypeNotFound, [=](PasteOptions& found) {
    if (isKnown) found.ChangeSettings().type = pasteType;
  });
}

void PasteOptionsSetPasteReblend(EntryHandle& handle, int options, bool value, ResultType& result) {
  kPasteFields.Set(handle, options, &PasteSettings::reblend, value, result);
}

void PasteBody(EntryHandle& handle, int toolInstance, int targetInstance, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<PasteOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  const auto* const tool = found ? entry.Find<Instance>(toolInstance) : nullptr;
  const auto* const target = tool ? entry.Find<Instance>(targetInstance) : nullptr;
  if (!target) return;
  const std::vector<QORBody> tools = tool->GetQORPart().GetParentBodies();
  const std::vector<QORBody> targets = target->GetQORPart().GetParentBodies();
  if (tools.size() != 1 || targets.size() != 1) {
    entry.Refuse(ResultTypeNotAllowed);
    return;
  }
  const Xform toTarget(target->GetXform().Inverse(), tool->GetXform());
  BXUtils& kernel = BaseOf(entry)->GetBXUtils();
  const int transf = toTarget.IsIdentity() ? 0 : kernel.TransfCreate(toTarget);
  if (!transf && !toTarget.IsIdentity()) {
    entry.Refuse(ResultTypeFailed);
    return;
  }
  result = DoPasteBody(entry, tools.front().tag(), targets.front().tag(), transf, found);
  if (transf) kernel.EntityDelete(transf);
}

bool BodyIsPasteTool(EntryHandle& handle, int body, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  return entry && entry.Find<BodyIsPasteToolOptions>(options, ResultTypeFailed, ResultTypeFailed) &&
         QORBody::FromTag(body).IsPasteTool(BaseOf(entry)->GetInterfaceVersion());
}

void CutOptionsSetReportMethods(EntryHandle& handle, int options, bool value, ResultType& result) {
  kCutFields.Set(handle, options, &CutSettings::reportMethods, value, result);
}

bool CutOptionsGetReportMethods(EntryHandle& handle, int options, ResultType& result) {
  return kCutFields.Get(handle, options, &CutSettings::reportMethods, false, result);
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
  return kCutFields.Get(handle, options, &CutSettings::healAction, CutOptionsHealActionAuto, result);
}

void CutOptionsSetIncludeDependentBlends(EntryHandle& handle, int options, bool value, ResultType& result) {
  kCutFields.Set(handle, options, &CutSettings::includeDependentBlends, value, result);
}

bool CutOptionsGetIncludeDependentBlends(EntryHandle& handle, int options, ResultType& result) {
  return kCutFields.Get(handle, options, &CutSettings::includeDependentBlends, true, result);
}

}  // namespace VOVERAD019::Implementation
