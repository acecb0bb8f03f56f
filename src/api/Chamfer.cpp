/*
 * These functions label faces as chamfers, remove such labels, identify chamfers and edit chains
 * of them. The host's ChamferData is turned into ChamferDataUnit on the way in and back into host
 * arrays on the way out, and the work between is done by the toolkit, the model or the feature
 * finder. Identifying and editing take options that are created first and then named by number.
 * Which way identification goes depends on those options, on the type asked for and on whether the
 * interaction has profiles.
 */
#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "api/OptionsObjects.h"
#include "features/FeatureFinder.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "host/Features.h"
#include "interaction/InteractionBase.h"
#include "modelling/BlendEdits.h"
#include "modelling/options/EditChamfersOptions.h"
#include "modelling/options/IdentifyChamfersOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Whether the toolkit can keep a chamfer as it is described.
bool IsWholeChamfer(const ChamferDataUnit& chamfer) {
  // The range test relies on the order of the enumerators, from ChamferTypeFaceOffset up to
  // ChamferTypeVertex.
  if (chamfer.unders.empty() || chamfer.chamferType < ChamferTypeFaceOffset ||
      chamfer.chamferType > ChamferTypeVertex) {
    return false;
  }
  // A vertex chamfer needs neither sizes nor orientations, so they are not looked at. MakeChamfer
  // drops whatever was given.
  if (chamfer.chamferType == ChamferTypeVertex) return true;
  const auto isSided = [](ChamferOrientationType type) {
    return type == ChamferOrientationTypeFirst || type == ChamferOrientationTypeSecond;
  };
  // There must be at least one size, and one orientation for each under: two unders with a single
  // orientation are refused. An orientation has to be first or second.
  return !chamfer.params.empty() && AreSizes(chamfer.params) && chamfer.orientations.size() == chamfer.unders.size() &&
         std::ranges::all_of(chamfer.orientations, isSided);
}

// The edges of profiles are known by their shape alone, each for itself.
ChamferDataUnit::Chains IdentifyByShape(Interaction& interaction, const std::vector<int>& entities,
                                        ChamferIdentifyType type, ResultType& result) {
  // Only these two types can be answered from the shape of single edges. The chain types end in
  // ResultTypeNotAllowed and an empty list.
  if (type == ChamferIdentifyTypeOwn || type == ChamferIdentifyTypeDependent) {
    return FeatureFinder(interaction).IdentifyChamfers(entities, type, {}, result);
  }
  result = ResultTypeNotAllowed;
  return {};
}

// The codes are fixed once for each kind of options, so that the setters and getters of its fields
// report alike.
const OptionsFields<IdentifyChamfersOptions> kIdentifyChamfersFields = {{ResultTypeNotFound, ResultTypeNotAllowed}};
const OptionsFields<EditChamfersOptions> kEditFields = {ResultTypeNotFound};

}  // namespace

// Labels a face; it stays as it is.
void MakeChamfer(EntryHandle& handle, const ChamferData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(data);
  if (!entry || result) return;
  // The description is worked on as a local object, because fields may be cleared below while the
  // host's data is const.
  ChamferDataUnit chamfer(data);
  if (!IsWholeChamfer(chamfer)) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  // The check above let these fields through unread, so they are emptied before the toolkit gets
  // the record.
  if (chamfer.chamferType == ChamferTypeVertex) {
    chamfer.orientations.clear();
    chamfer.params.clear();
  }
  KYMChamferStruct toolkitChamfer(chamfer.GetKYMChamferData());
  KYMUtils::SetChamfer(BaseOf(entry)->GetInterfaceVersion(), chamfer.chamferEntity, toolkitChamfer.GetRecord(),
                       &result);
}

void DeleteChamferLabels(EntryHandle& handle, int face, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(face);
  if (!entry) return;
  // The toolkit's own code stays local, and any failure reaches the caller as ResultTypeFailed.
  ResultType code = ResultTypeSuccess;
  KYMUtils::UnsetChamfers(BaseOf(entry)->GetInterfaceVersion(), {face}, &code);
  if (code) entry.Refuse(ResultTypeFailed);
}

void EditChamfers(EntryHandle& handle, const Array<Array<ChamferData>>& chains, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(chains);
  if (!entry || result) return;
  const auto* const found = entry.Find<EditChamfersOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  // The outcome of the edit replaces the result as a whole, which is why an earlier failure has to
  // leave the function before this point.
  result = EditChamferChains(entry, ChamferDataUnit::ChamferDataArrayArrayToChamferDataUnitArrayArray(chains), *found);
}

int CreateIdentifyChamfersOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<IdentifyChamfersOptions>(handle, result);
}

void IdentifyChamfersOptionsSetIdentifyLabelledChamfers(EntryHandle& handle, int options, bool value,
                                                        ResultType& result) {
  kIdentifyChamfersFields.Set(handle, options, &IdentifyChamfersSettings::identifyLabelledChamfers, value,
                              Cleared(result));
}

bool IdentifyChamfersOptionsGetIdentifyLabelledChamfers(EntryHandle& handle, int options, ResultType& result) {
  return kIdentifyChamfersFields.Get(handle, options, &IdentifyChamfersSettings::identifyLabelledChamfers, true,
                                     Cleared(result));
}

void IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers(EntryHandle& handle, int options, bool value,
                                                          ResultType& result) {
  kIdentifyChamfersFields.Set(handle, options, &IdentifyChamfersSettings::identifyUnlabelledChamfers, value,
                              Cleared(result));
}

bool IdentifyChamfersOptionsGetIdentifyUnlabelledChamfers(EntryHandle& handle, int options, ResultType& result) {
  return kIdentifyChamfersFields.Get(handle, options, &IdentifyChamfersSettings::identifyUnlabelledChamfers, true,
                                     Cleared(result));
}

int IdentifyChamfers(EntryHandle& handle, Array<int>& faces, ChamferIdentifyType type, int options,
                     Array<Array<ChamferData>>& chains, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  // The output is emptied before the checks, so the early returns below leave no chains of an
  // earlier call behind.
  chains.RemoveAll();
  const auto* const found = entry ? entry.Get<IdentifyChamfersOptions>(options) : nullptr;
  if (!found || result) {
    // A failed entry, missing options and an earlier failure all come out as ResultTypeFailed,
    // which replaces any more exact code.
    result = ResultTypeFailed;
    return 0;
  }
  // The test takes the enumerators as one unbroken range from own to second chain.
  if (type < ChamferIdentifyTypeOwn || type > ChamferIdentifyTypeSecondChain) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  const bool byShape = found->GetSettings().identifyUnlabelledChamfers;
  const bool isChain = type == ChamferIdentifyTypeFirstChain || type == ChamferIdentifyTypeSecondChain;
  ChamferDataUnit::Chains identified;
  // Take a first chain as the type. With unlabelled chamfers wanted and profiles present,
  // IdentifyByShape answers ResultTypeNotAllowed. Without profiles the next branch refuses it with
  // the same code. Only with unlabelled chamfers switched off does it reach the model, which then
  // goes by labels if the options ask for them.
  if (byShape && !BaseOf(entry)->GetProfiles().empty()) {
    identified = IdentifyByShape(*entry, FromHost(faces), type, result);
  } else if (byShape && isChain) {
    entry.Refuse(ResultTypeNotAllowed);
  } else {
    // The defaults are taken into a local object, so the changes below apply to this call only.
    EntityIdentifyChamfersOptions settings = BaseOf(entry)->GetDefaultEntityIdentifyChamfersOptions();
    settings.findGeometricEdgeChamfers = false;
    settings.findGeometricChamfers = byShape;
    settings.identifyLabelledChamfers = found->GetSettings().identifyLabelledChamfers;
    // Chaining is off in just one case, when dependent chamfers are searched by shape.
    settings.chainChamfers = !(byShape && type == ChamferIdentifyTypeDependent);
    BaseOf(entry)->Model()->EntityIdentifyChamfers(FromHost(faces), type, settings, nullptr, &identified, &result);
  }
  // This also runs after a refusal in the branches above. The list is then still empty, and the
  // answer is 0.
  ChamferDataUnit::PopulateChamferDataArrayArray(identified, chains);
  // The answer counts the chamfer entities in the chains, not the chains.
  return static_cast<int>(ChamferDataUnit::GetChamferEntitiesOfChains(identified).size());
}

int CreateEditChamfersOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<EditChamfersOptions>(handle, result);
}

void EditChamfersOptionsSetMaintainShell(EntryHandle& handle, int options, bool value, ResultType& result) {
  kEditFields.Set(handle, options, &EditChamfersSettings::maintainShell, value, result);
}

bool EditChamfersOptionsGetMaintainShell(EntryHandle& handle, int options, ResultType& result) {
  return kEditFields.Get(handle, options, &EditChamfersSettings::maintainShell, true, result);
}

// The faces are not tested here for being chamfers, unlike those in
// EditChamfersOptionsSetFacesToRechamfer.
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
  // The faces are all tested before anything is stored, so one unfit face leaves the options with
  // their former list. An empty array passes and stores an empty list.
  for (const int face : faces) {
    // The code starts afresh for each face, and a yes counts only if the query itself succeeded.
    ResultType code = ResultTypeSuccess;
    if (BaseOf(entry)->Model()->EntityIsChamfer(face, &code) && !code) continue;
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  found->Set(&EditChamfersSettings::rechamferFaces, FromHost(faces));
}

int EditChamfersOptionsGetFacesToRechamfer(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return ReadOptionsList<EditChamfersOptions>(handle, result, options, &EditChamfersSettings::rechamferFaces, tags);
}

}  // namespace VOVERAD019::Implementation
