/*
 * Takes the host's requests about blends: making and reordering them, changing radii, labelling
 * faces, finding chains and setting the options for that search. Records of BlendData become
 * BlendDataUnit objects on the way in, are checked or completed in that form, and then go on to
 * the model, the toolkit or the edits; what is found is turned back into host records at the end.
 * An EntryScope ties handle, arguments and result together in these calls, while the accessors of
 * the options go through one shared table of fields.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "api/OptionsObjects.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendAttributeData.h"
#include "features/blends/BlendDataUnit.h"
#include "features/blends/KYMBlendStructs.h"
#include "host/EnumNames.h"
#include "host/Features.h"
#include "interaction/Interaction.h"
#include "modelling/BlendEdits.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"
#include "modelling/options/IdentifyBlendsOptions.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// The order of the host's array is kept. Callers complete or trim the units, which they could not
// do with the host's const records.
std::vector<BlendDataUnit> UnitsFrom(const Array<BlendData>& blends) {
  std::vector<BlendDataUnit> units;
  for (const BlendData& blend : blends) units.emplace_back(blend);
  return units;
}

// Whether the toolkit can keep a blend as it is described.
bool IsWholeBlend(const BlendDataUnit& blend) {
  const auto isSided = [](BlendOrientationType type) {
    return type == BlendOrientationTypeInFront || type == BlendOrientationTypeBehind;
  };
  // Only the face offset type carries parameters. The comparison below refuses both mismatches at
  // once: offsets wanted but none given, and parameters given with a type that has none.
  const bool hasOffsets = blend.parameterType == BlendParameterTypeFaceOffset;
  if (blend.unders.empty() || blend.crossSectionType != BlendCrossSectionTypeConic) return false;
  // An empty name marks a value outside the enum, as a host can pass any integer in its place.
  if (*EnumToName(blend.convexityType) == 0 || *EnumToName(blend.parameterType) == 0) return false;
  if (hasOffsets == blend.parameters.empty() || !AreSizes(blend.parameters)) return false;
  // Orientations matter only for exactly two unders, and then there must be one for each, in front
  // or behind. With one under, or three, whatever orientations came along are accepted here and
  // MakeBlends drops them.
  return blend.unders.size() != 2 ||
         (blend.orientationTypes.size() == 2 && std::ranges::all_of(blend.orientationTypes, isSided));
}

// Shared by the setters and getters at the end, so that they all refuse unsuitable options with
// the same codes.
const OptionsFields<IdentifyBlendsOptions> kIdentifyBlendsFields = {{ResultTypeNotFound, ResultTypeNotAllowed}};

}  // namespace

void CreateBlends(EntryHandle& handle, const Array<BlendData>& blends, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(blends);
  if (!entry) return;
  std::vector<BlendDataUnit> units = UnitsFrom(blends);
  // All units are checked before ChangeBlends sees the first one, so one bad radius in the list
  // leaves the model as it was.
  for (BlendDataUnit& unit : units) {
    if (!IsBlendRadius(unit.parameters)) return entry.Refuse(ResultTypeNotFound);
    // A single radius stands for both parameters: {5} becomes {5, 5}.
    if (unit.parameters.size() == 1) unit.parameters.push_back(unit.parameters[0]);
  }
  result = ChangeBlends(entry, units);
}

void ReorderBlends(EntryHandle& handle, const Array<int>& firstFaces, const Array<int>& secondFaces, int options,
                   ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(firstFaces, secondFaces);
  // The tag must name options of this type, though no value is read from them; the tolerance comes
  // from the model.
  if (!entry.Find<ReorderBlendsOptions>(options, ResultTypeNotFound, ResultTypeNotFound)) return;
  result = ConvertKYMErrorToResult(Model::FaceReorderBlends(entry, FromHost(firstFaces), FromHost(secondFaces),
                                                            {.tolerance = entry->GetModellingTolerance()}));
}

UpdateStatus EditBlendRadius(EntryHandle& handle, const Array<int>& blendFaces, double radius, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(blendFaces);
  // ChangeBlendRadius writes result itself. When the entry is refused, the host gets a default
  // status and the reason in result.
  return entry ? ChangeBlendRadius(entry, FromHost(blendFaces), radius, result) : UpdateStatus{};
}

// Labels, all or none.
void MakeBlends(EntryHandle& handle, const Array<BlendData>& blends, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(blends);
  if (!entry) return;
  BXUtils& kernel = entry->GetBXUtils();
  // Holds the state of the partitions from before the first label. Leaving the function without
  // Keep gives up the labels set so far, which is why the errors below can simply return.
  PartitionMarks marks(kernel);
  for (BlendDataUnit& blend : UnitsFrom(blends)) {
    // The partition is marked before its face is changed. A face that is not valid has no
    // partition to ask for, so it skips this step and is left to the checks that follow.
    if (kernel.EntityIsValid(blend.blendFace) && !marks.Mark(kernel.EntityGetPartition(blend.blendFace))) {
      result = ResultTypeFailed;
    } else if (!IsWholeBlend(blend)) {
      result = ResultTypeNotFound;
    } else {
      // The toolkit gets orientations only with two unders, the one case in which IsWholeBlend has
      // checked them.
      if (blend.unders.size() != 2) blend.orientationTypes.clear();
      // The temporary KYMBlendStructs lives until the end of this statement, so its record holds
      // for the length of the call. Do not keep the record in a variable beyond it.
      KYMUtils::SetBlend(entry->GetInterfaceVersion(), blend.blendFace, KYMBlendStructs({blend}).GetRecords()[0],
                         &result);
    }
    // The first error ends the loop. Later blends are not looked at, so result tells of the
    // earliest failure in the host's order.
    if (result) return;
  }
  marks.Keep();
}

int CreateReorderBlendsOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ReorderBlendsOptions>(handle, result);
}

void DeleteBlendLabels(EntryHandle& handle, const Array<int>& faces, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  // An empty list ends here without a call to the toolkit.
  if (!entry || faces.GetSize() == 0) return;
  ResultType code = ResultTypeSuccess;
  KYMUtils::UnsetBlends(entry->GetInterfaceVersion(), FromHost(faces), &code);
  // Whatever code the toolkit gives, the host sees only a plain failure.
  result = code ? ResultTypeFailed : ResultTypeSuccess;
}

// Without options, or with a tag that names nothing, the defaults count.
int IdentifyBlends(EntryHandle& handle, const Array<int>& faces, BlendIdentifyType type, int options,
                   Array<Array<BlendData>>& chains, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  // Emptied before the entry is tested, so a refused call cannot leave the chains of an earlier
  // one behind.
  chains.RemoveAll();
  if (!entry) return 0;
  const auto* const found = entry.Get<IdentifyBlendsOptions>(options);
  // A tag that names some other entity is a mistake of the caller and is refused; only one that
  // names nothing falls through to the defaults.
  if (!found && entry.Get<TaggedEntity>(options)) {
    entry.Refuse(ResultTypeNotAllowed);
    return 0;
  }
  // The model's defaults go in first and the options are laid over them, so this order must stay.
  KYMIdentifyBlendsOptions settings = entry->GetDefaultFaceIdentifyBlendsOptions();
  if (found) found->GetOptions(settings);
  BlendChainDataUnit identified;
  const int count = entry->FaceIdentifyBlendsForAPI(&settings, FromHost(faces), type, &identified, nullptr, &result);
  // Runs whatever result says; the host has to look at result before it relies on the chains or
  // the count.
  identified.PopulateBlendData(chains);
  return count;
}

void BuildBlendUnders(EntryHandle& handle, const Array<BlendData>& blends, int, Array<BlendData>& built,
                      ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(blends);
  // The units have to be made before built is emptied, since they may come from the same array.
  std::vector<BlendDataUnit> units = UnitsFrom(blends);
  built.RemoveAll();  // the host may give one array for both
  if (!entry) return;
  // MakeBlendUnders works on the units in place, and the loop below reads its outcome from them.
  // After a failure built stays empty.
  result = MakeBlendUnders(entry, units);
  if (result) return;
  for (const BlendDataUnit& unit : units) {
    BlendData blend;
    unit.PopulateBlendData(blend);
    built.Add(blend);
  }
}

// What users want of a blend when its radius changes. It only matters for round faces that depend on each other.

void BlendAttributeSetRadiusChangeBehaviourType(EntryHandle& handle, int face, BlendRadiusChangeBehaviourType type,
                                                ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  // A staged entry writes no attribute and adds no refusal of its own.
  if (!entry || entry.IsStaged()) return;
  // A type of zero skips this test, so a behaviour can be taken back from a face that no longer
  // meets the conditions.
  if (type &&
      !(entry->GetBXUtils().FaceIsCylindrical(face) && entry->Model()->EntityIsMutuallyDependentBlendNoChecks(face))) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  result = BlendAttributeData(entry, face).SetRadiusChangeBehaviourType(type) ? ResultTypeSuccess : ResultTypeFailed;
}

BlendRadiusChangeBehaviourType BlendAttributeGetRadiusChangeBehaviourType(EntryHandle& handle, int face,
                                                                          ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(face);
  if (!entry) return BlendRadiusChangeBehaviourTypeNone;
  const BlendAttributeData data(entry, face);
  // Data of a later version is reported as a failure, yet the type that was read still goes back;
  // callers must check result first.
  if (data.IsOfLaterVersion()) entry.Refuse(ResultTypeFailed);
  return data.GetRadiusChangeBehaviourType();
}

// Options.

int CreateIdentifyBlendsOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<IdentifyBlendsOptions>(handle, result);
}

void IdentifyBlendsOptionsSetIdentifyLabelledBlends(EntryHandle& handle, int options, bool value, ResultType& result) {
  kIdentifyBlendsFields.Set(handle, options, &IdentifyBlendsSettings::identifyLabelledBlends, value, result);
}

bool IdentifyBlendsOptionsGetIdentifyLabelledBlends(EntryHandle& handle, int options, ResultType& result) {
  // The argument before result is what the host gets when the options cannot be read. It is no
  // sign that the field is set.
  return kIdentifyBlendsFields.Get(handle, options, &IdentifyBlendsSettings::identifyLabelledBlends, true, result);
}

void IdentifyBlendsOptionsSetIdentifyUnLabelledBlends(EntryHandle& handle, int options, bool value,
                                                      ResultType& result) {
  kIdentifyBlendsFields.Set(handle, options, &IdentifyBlendsSettings::identifyUnLabelledBlends, value, result);
}

bool IdentifyBlendsOptionsGetIdentifyUnLabelledBlends(EntryHandle& handle, int options, ResultType& result) {
  return kIdentifyBlendsFields.Get(handle, options, &IdentifyBlendsSettings::identifyUnLabelledBlends, true, result);
}

void IdentifyBlendsOptionsSetUseRadiusRatioForMutualDependency(EntryHandle& handle, int options, bool value,
                                                               ResultType& result) {
  kIdentifyBlendsFields.Set(handle, options, &IdentifyBlendsSettings::useRadiusRatioForMutualDependency, value, result);
}

bool IdentifyBlendsOptionsGetUseRadiusRatioForMutualDependency(EntryHandle& handle, int options, ResultType& result) {
  // The fallback is true, while KYMIdentifyBlendsOptions starts with false for this field, so a
  // true means something only when result reports success.
  return kIdentifyBlendsFields.Get(handle, options, &IdentifyBlendsSettings::useRadiusRatioForMutualDependency, true,
                                   result);
}

void IdentifyBlendsOptionsSetOptimiseChainType(EntryHandle& handle, int options, IdentifyBlendsOptimiseChainType value,
                                               ResultType& result) {
  // Kept as the host's enum value. KYMIdentifyBlendsOptions carries a token of the toolkit
  // instead, and GetOptions fills that record when IdentifyBlends runs.
  kIdentifyBlendsFields.Set(handle, options, &IdentifyBlendsSettings::optimiseChainType, value, result);
}

IdentifyBlendsOptimiseChainType IdentifyBlendsOptionsGetOptimiseChainType(EntryHandle& handle, int options,
                                                                          ResultType& result) {
  return kIdentifyBlendsFields.Get(handle, options, &IdentifyBlendsSettings::optimiseChainType,
                                   IdentifyBlendsOptimiseChainTypeNo, result);
}

void IdentifyBlendsOptionsSetBlendRecognitionMethod(EntryHandle& handle, int options, BlendRecognitionMethod value,
                                                    ResultType& result) {
  kIdentifyBlendsFields.Set(handle, options, &IdentifyBlendsSettings::blendRecognitionMethod, value, result);
}

BlendRecognitionMethod IdentifyBlendsOptionsGetBlendRecognitionMethod(EntryHandle& handle, int options,
                                                                      ResultType& result) {
  // Unlike the flags, this falls back to a named value of the enum, the normal method.
  return kIdentifyBlendsFields.Get(handle, options, &IdentifyBlendsSettings::blendRecognitionMethod,
                                   BlendRecognitionMethodNormal, result);
}

}  // namespace VOVERAD019::Implementation
