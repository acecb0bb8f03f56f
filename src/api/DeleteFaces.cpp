/*
 * Deletes faces or a feature on behalf of the host, and keeps the options object that steers face
 * deletion. A caller creates the options, changes them by tag through the setters, then gives that
 * tag to DeleteFaces, which reads the settings as they stand at that moment. Single-value settings
 * go through one shared accessor object, and list settings are converted here between host arrays
 * and internal vectors. Where a function opens an EntryScope itself, it does so before looking
 * anything up, because lookups and refusals go through that scope.
 */
#include <algorithm>

#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "host/Features.h"
#include "interaction/Interaction.h"
#include "modelling/DirectEdits.h"
#include "modelling/options/DeleteFacesOptions.h"

namespace VOVERAD019::Implementation {
namespace {

using Settings = DeleteFacesSettings;

// Supplies the fallback argument of the single-value getters, so a default changed in the settings
// type carries through to them without an edit here. A const object without an initializer
// compiles only if the type gives its members defaults, which new settings must keep up.
const Settings kDefaults;
// Set up with the same error code that FindDeleteFaces passes, which keeps single-value and list
// accessors alike.
const OptionsFields<DeleteFacesOptions> kDeleteFacesFields = {ResultTypeFailed};

// The result can be null, so each caller tests it before touching the settings.
DeleteFacesOptions* FindDeleteFaces(const EntryScope& entry, int options) {
  return entry.Find<DeleteFacesOptions>(options, ResultTypeFailed, ResultTypeFailed);
}

}  // namespace

int CreateDeleteFacesOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<DeleteFacesOptions>(handle, result);
}

void DeleteFaces(EntryHandle& handle, const Array<int>& faces, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  const auto* const found = FindDeleteFaces(entry, options);
  if (!found) return;
  // Unders that are gone with the faces can only be inferred where the hole is closed by them.
  const bool infersUnders = found->GetSettings().blendRecognitionMethod == BlendRecognitionMethodInferConsumedUnders;
  const bool closes = found->GetSettings().healAction == DeleteFacesOptionsHealActionAuto;
  // Of the four combinations only one is refused: inferring consumed unders with a heal action
  // other than Auto gives ResultTypeConflict, and DoDeleteFaces is not called. Inferring with
  // Auto, or another recognition method with whichever heal action, goes on to the deletion, whose
  // return value becomes the result.
  result = infersUnders && !closes ? ResultTypeConflict : DoDeleteFaces(entry, FromHost(faces), *found);
}

// The member pointer selects the field, which lets one Set serve bools and enums alike. A new
// single-value setting needs a pair like this one, with the same member named in the setter, in
// the getter and in the getter's kDefaults argument; a mismatch between fields of one type would
// still compile.
void DeleteFacesOptionsSetAllowNegated(EntryHandle& handle, int options, bool value, ResultType& result) {
  kDeleteFacesFields.Set(handle, options, &Settings::allowNegated, value, result);
}

bool DeleteFacesOptionsGetAllowNegated(EntryHandle& handle, int options, ResultType& result) {
  return kDeleteFacesFields.Get(handle, options, &Settings::allowNegated, kDefaults.allowNegated, result);
}

void DeleteFacesOptionsSetHealAction(EntryHandle& handle, int options, DeleteFacesOptionsHealAction value,
                                     ResultType& result) {
  kDeleteFacesFields.Set(handle, options, &Settings::healAction, value, result);
}

DeleteFacesOptionsHealAction DeleteFacesOptionsGetHealAction(EntryHandle& handle, int options, ResultType& result) {
  return kDeleteFacesFields.Get(handle, options, &Settings::healAction, kDefaults.healAction, result);
}

void DeleteFacesOptionsSetReportMethods(EntryHandle& handle, int options, bool value, ResultType& result) {
  kDeleteFacesFields.Set(handle, options, &Settings::reportMethods, value, result);
}

bool DeleteFacesOptionsGetReportMethods(EntryHandle& handle, int options, ResultType& result) {
  return kDeleteFacesFields.Get(handle, options, &Settings::reportMethods, kDefaults.reportMethods, result);
}

void DeleteFacesOptionsSetIncludeDependentBlends(EntryHandle& handle, int options, bool value, ResultType& result) {
  kDeleteFacesFields.Set(handle, options, &Settings::includeDependentBlends, value, result);
}

bool DeleteFacesOptionsGetIncludeDependentBlends(EntryHandle& handle, int options, ResultType& result) {
  return kDeleteFacesFields.Get(handle, options, &Settings::includeDependentBlends, kDefaults.includeDependentBlends,
                                result);
}

// Takes a plain int and converts it by number, so the host's values have to agree with the
// enumerators of BlendRecognitionMethod.
void DeleteFacesOptionsSetBlendRecognitionMethod(EntryHandle& handle, int options, int value, ResultType& result) {
  kDeleteFacesFields.Set(handle, options, &Settings::blendRecognitionMethod, BlendRecognitionMethod(value), result);
}

BlendRecognitionMethod DeleteFacesOptionsGetBlendRecognitionMethod(EntryHandle& handle, int options,
                                                                   ResultType& result) {
  return kDeleteFacesFields.Get(handle, options, &Settings::blendRecognitionMethod, kDefaults.blendRecognitionMethod,
                                result);
}

void DeleteFacesOptionsSetBlendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (auto* const found = FindDeleteFaces(entry, options)) found->SetBlendFaces(FromHost(faces));
}

// A failed lookup leaves blendFaces untouched and returns 0, which is also the count for an empty
// list, so the caller has to look at result to tell the two apart.
int DeleteFacesOptionsGetBlendFaces(EntryHandle& handle, int options, Array<int>& blendFaces, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindDeleteFaces(entry, options);
  if (found) ToHost(found->GetSettings().blendFaces, &blendFaces);
  return found ? static_cast<int>(found->GetSettings().blendFaces.size()) : 0;
}

void DeleteFacesOptionsSetMethods(EntryHandle& handle, int options, const Array<int>& mappings,
                                  const Array<int>& methods, ResultType& result) {
  // Cleared is applied to result before ChangeOptions starts, so it cannot wipe out the
  // ResultTypeNotFound that the lambda writes when SetMappings turns the two lists down. The
  // lambda captures result by reference for that purpose.
  ChangeOptions<DeleteFacesOptions>(handle, Cleared(result), options, ResultTypeFailed, [&](DeleteFacesOptions& found) {
    if (!found.SetMappings(FromHost(mappings), FromHost(methods))) result = ResultTypeNotFound;
  });
}

void DeleteFacesOptionsGetMethods(EntryHandle& handle, int options, Array<int>& mappings, Array<int>& methods,
                                  ResultType& result) {
  // Reading uses ChangeOptions too; the const parameter is what keeps this lambda from altering
  // the settings.
  ChangeOptions<DeleteFacesOptions>(handle, result, options, ResultTypeFailed, [&](const DeleteFacesOptions& found) {
    ToHost(found.GetSettings().mappings, &mappings);
    ToHost(found.GetSettings().methods, &methods);
  });
}

void DeleteFacesOptionsSetBlendCaps(EntryHandle& handle, int options, const Array<BlendCapData>& caps,
                                    ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(caps);
  auto* const found = FindDeleteFaces(entry, options);
  if (!found) return;
  // The list is built in full first and handed over in one call, so the stored caps are never seen
  // half converted.
  std::vector<Settings::BlendCap> converted;
  for (const BlendCapData& cap : caps) {
    // The delete type shrinks to a bool: First becomes true, every other value false. A cap with
    // tags 12 and 30 and type Second is stored as {12, 30, false}, and
    // DeleteFacesOptionsGetBlendCaps turns that false back into Second.
    converted.push_back({cap.blendTag, cap.cappingEntityTag, cap.deleteType == BlendCapDeleteTypeFirst});
  }
  found->SetBlendCaps(converted);
}

void DeleteFacesOptionsGetBlendCaps(EntryHandle& handle, int options, Array<BlendCapData>& caps, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindDeleteFaces(entry, options);
  if (!found) return;
  // Add appends, so entries from an earlier call would remain without this. It comes after the
  // lookup, which means a bad options tag leaves the caller's array as it was.
  caps.RemoveAll();
  for (const auto& [blend, entity, isKept] : found->GetSettings().blendCaps) {
    caps.Add({blend, entity, isKept ? BlendCapDeleteTypeFirst : BlendCapDeleteTypeSecond});
  }
}

void DeleteFacesOptionsSetCappedFaces(EntryHandle& handle, int options, const Array<int>& cappingSurfaces,
                                      const Array<Array<int>>& cappedFaces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(cappingSurfaces, cappedFaces);
  auto* const found = FindDeleteFaces(entry, options);
  // Testing found first keeps a failed lookup from being reported a second time as
  // ResultTypeNotAllowed; that code is kept for lists that SetCappingSurfaces turns down.
  if (found && !found->SetCappingSurfaces(FromHost(cappingSurfaces), FromHost(cappedFaces))) {
    entry.Refuse(ResultTypeNotAllowed);
  }
}

int DeleteFacesOptionsGetCappedFaces(EntryHandle& handle, int options, Array<int>& cappingSurfaces,
                                     Array<Array<int>>& cappedFaces, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindDeleteFaces(entry, options);
  if (!found) return 0;
  ToHost(found->GetSettings().cappingSurfaces, &cappingSurfaces);
  ToHost(found->GetSettings().cappedFaces, &cappedFaces);
  // Counts capping surfaces, not capped faces: two surfaces with three faces and one face give 2.
  return static_cast<int>(found->GetSettings().cappingSurfaces.size());
}

void DeleteFacesOptionsSetBlendData(EntryHandle& handle, int options, const Array<BlendData>& blends,
                                    ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(blends);
  auto* const found = FindDeleteFaces(entry, options);
  const auto isStorable = [&entry](const BlendData& blend) { return IsStorable(entry, blend.blendParameters); };
  // All or nothing: one blend whose parameters fail IsStorable keeps the whole previous list. An
  // empty array passes all_of, so it empties the stored list.
  if (found && std::ranges::all_of(blends, isStorable)) {
    found->ChangeSettings().blendData = {blends.begin(), blends.end()};
  }
}

int DeleteFacesOptionsGetBlendData(EntryHandle& handle, int options, Array<BlendData>* blends, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindDeleteFaces(entry, options);
  if (!found) return 0;
  // A null array is allowed and asks for the count alone; with three blends stored the call then
  // returns 3 and writes nothing.
  if (blends) blends->RemoveAll();
  for (const BlendDataUnit& blend : found->GetSettings().blendData) {
    BlendData data;
    blend.PopulateBlendData(data);
    if (blends) blends->Add(data);
  }
  return static_cast<int>(found->GetSettings().blendData.size());
}

void DeleteFeature(EntryHandle& handle, int feature, bool deleteFaces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return;
  if (!DeleteOrDelabelFeature(entry, feature, deleteFaces)) entry.Refuse(ResultTypeFailed);
  // Runs after the attempt whether or not it was refused, since the refusal above does not return.
  entry->DestroyStaleSheetMetalObjects();  // its frame, too
}

}  // namespace VOVERAD019::Implementation
