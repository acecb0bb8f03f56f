#include "api/Chamfer.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "api/OptionsObjects.h"
#include "features/ChamferDataUnit.h"
#include "features/KYMChamferStructs.h"
#include "host/Features.h"
#include "modelling/BlendEdits.h"
#include "modelling/options/EditChamfersOptions.h"
#include "modelling/options/IdentifyChamfersOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Whether the toolkit can keep a chamfer as it is described.
bool IsWholeChamfer(const ChamferDataUnit& chamfer) {
  if (chamfer.unders.empty() || chamfer.chamferType < ChamferTypeFaceOffset ||
      chamfer.chamferType > ChamferTypeVertex) {
    return false;
  }
  if (chamfer.chamferType == ChamferTypeVertex) return true;
  const auto isSided = [](ChamferOrientationType type) {
    return type == ChamferOrientationTypeFirst || type == ChamferOrientationTypeSecond;
  };
  return !chamfer.params.empty() && chamfer.orientations.size() == chamfer.unders.size() &&
         std::ranges::all_of(chamfer.orientations, isSided);
}

const UnknownOptions kUnknownIdentifyOptions = {ResultTypeNotFound, ResultTypeNotAllowed};

void SetSetting(EntryHandle& handle, int options, bool IdentifyChamfersSettings::*setting, bool value,
                ResultType& result) {
  ChangeOptions<IdentifyChamfersOptions>(handle, Cleared(result), options, kUnknownIdentifyOptions,
                                         [=](IdentifyChamfersOptions& found) { found.Set(setting, value); });
}

bool GetSetting(EntryHandle& handle, int options, bool IdentifyChamfersSettings::*setting, ResultType& result) {
  return ReadOptions<IdentifyChamfersOptions>(
      handle, Cleared(result), options, kUnknownIdentifyOptions, true,
      [=](const IdentifyChamfersOptions& found) { return found.GetSettings().*setting; });
}

}  // namespace

// Labels a face; it stays as it is.
void MakeChamfer(EntryHandle& handle, const ChamferData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(data);
  if (!entry || result) return;
  ChamferDataUnit chamfer(data);
  if (!IsWholeChamfer(chamfer)) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  if (chamfer.chamferType == ChamferTypeVertex) {
    chamfer.orientations.clear();
    chamfer.params.clear();
  }
  KYMChamferStruct toolkitChamfer(chamfer.GetKYMChamferData());
  KYMUtils::SetChamfer(entry->GetInterfaceVersion(), chamfer.chamferEntity, toolkitChamfer.GetRecord(), &result);
}

void DeleteChamferLabels(EntryHandle& handle, int face, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(face);
  if (!entry) return;
  ResultType code = ResultTypeSuccess;
  KYMUtils::UnsetChamfers(entry->GetInterfaceVersion(), {face}, &code);
  if (code) entry.Refuse(ResultTypeFailed);
}

void EditChamfers(EntryHandle& handle, const Array<Array<ChamferData>>& chains, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(chains);
  if (!entry || result) return;
  const auto* const found = entry.Find<EditChamfersOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  result = EditChamferChains(entry, ChamferDataUnit::ChamferDataArrayArrayToChamferDataUnitArrayArray(chains), *found);
}

int CreateIdentifyChamfersOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<IdentifyChamfersOptions>(handle, result);
}

void IdentifyChamfersOptionsSetIdentifyLabelledChamfers(EntryHandle& handle, int options, bool value,
                                                        ResultType& result) {
  SetSetting(handle, options, &IdentifyChamfersSettings::identifyLabelledChamfers, value, result);
}

bool IdentifyChamfersOptionsGetIdentifyLabelledChamfers(EntryHandle& handle, int options, ResultType& result) {
  return GetSetting(handle, options, &IdentifyChamfersSettings::identifyLabelledChamfers, result);
}

void IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers(EntryHandle& handle, int options, bool value,
                                                          ResultType& result) {
  SetSetting(handle, options, &IdentifyChamfersSettings::identifyUnlabelledChamfers, value, result);
}

bool IdentifyChamfersOptionsGetIdentifyUnlabelledChamfers(EntryHandle& handle, int options, ResultType& result) {
  return GetSetting(handle, options, &IdentifyChamfersSettings::identifyUnlabelledChamfers, result);
}

int CreateEditChamfersOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<EditChamfersOptions>(handle, result);
}

void EditChamfersOptionsSetMaintainShell(EntryHandle& handle, int options, bool value, ResultType& result) {
  ChangeOptions<EditChamfersOptions>(handle, result, options, ResultTypeNotFound, [value](EditChamfersOptions& found) {
    found.Set(&EditChamfersSettings::maintainShell, value);
  });
}

bool EditChamfersOptionsGetMaintainShell(EntryHandle& handle, int options, ResultType& result) {
  return ReadOptions<EditChamfersOptions>(
      handle, result, options, ResultTypeNotFound, true,
      [](const EditChamfersOptions& found) { return found.GetSettings().maintainShell; });
}

void EditChamfersOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  ChangeOptions<EditChamfersOptions>(
      handle, result, options, ResultTypeNotFound,
      [&](EditChamfersOptions& found) { found.Set(&EditChamfersSettings::reblendFaces, FromHost(faces)); }, faces);
}

int EditChamfersOptionsGetReblendFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return ReadOptionsList<EditChamfersOptions>(handle, result, options, &EditChamfersSettings::reblendFaces, tags);
}

// All or none: each must be a chamfer.
void EditChamfersOptionsSetFacesToRechamfer(EntryHandle& handle, int options, const Array<int>& faces,
                                            ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(faces);
  auto* const found = entry.Find<EditChamfersOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  for (const int face : faces) {
    ResultType code = ResultTypeSuccess;
    if (entry->EntityIsChamfer(face, &code) && !code) continue;
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  found->Set(&EditChamfersSettings::rechamferFaces, FromHost(faces));
}

int EditChamfersOptionsGetFacesToRechamfer(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return ReadOptionsList<EditChamfersOptions>(handle, result, options, &EditChamfersSettings::rechamferFaces, tags);
}

}  // namespace VOVERAD019::Implementation
