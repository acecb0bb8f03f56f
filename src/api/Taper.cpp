/*
 * Tapers faces for a host and manages the options objects that steer it. A host creates an options
 * object, fills it through the setters and passes its tag to Taper, which looks it up and hands
 * its contents, with the converted geometry, to TaperFaces. The options object is the only state
 * these calls share. Plain settings are reached by pointers to members of TaperSettings, while
 * lists of entities, step face types and parting data are set by methods of TaperOptions.
 */
#include "api/Entries.h"
#include "api/HostGeometry.h"
#include "api/OptionsObjects.h"
#include "interaction/InteractionBase.h"
#include "modelling/DirectEdits.h"
#include "modelling/options/TaperOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Fixes the options class and the code for an unknown tag, so that callers give only their change.
// Callers whose change uses tags of entities pass these tags again as inputs; the step face types
// have none to pass.
template <class Change, class... Inputs>
void ChangeTaperOptions(EntryHandle& handle, int options, ResultType& result, Change change, const Inputs&... inputs) {
  ChangeOptions<TaperOptions>(handle, result, options, ResultTypeNotFound, change, inputs...);
}

// Serves the settings that are read or written directly as a field, with the same code for unknown
// options as ChangeTaperOptions.
const OptionsFields<TaperOptions> kTaperFields = {ResultTypeNotFound};

// The setter arrives as a pointer to a member, so one body serves the four lists of faces or
// edges. The conversion sits inside the lambda and happens only if the change is carried out. The
// lambda holds references to the arguments and must not outlive this call.
void SetEntities(EntryHandle& handle, int options, void (TaperOptions::*set)(const std::vector<int>&),
                 const Array<int>& entities, ResultType& result) {
  ChangeTaperOptions(
      handle, options, result, [&](TaperOptions& found) { (found.*set)(FromHost(entities)); }, entities);
}

}  // namespace

void Taper(EntryHandle& handle, const Array<int>& faces, const double* direction, double angle,
           const Array<Array<int>>& edgesPerFace, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces, edgesPerFace);
  const auto* const found = entry.Find<TaperOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  // Without an options object nothing is tapered; there is no fallback to default settings.
  if (!found) return;
  result = TaperFaces(entry, FromHost(faces), FromHost(direction), angle, FromHost(edgesPerFace), *found);
}

int CreateTaperOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<TaperOptions>(handle, result); }

void TaperOptionsSetTaperMethodType(EntryHandle& handle, int options, TaperMethodType type, ResultType& result) {
  kTaperFields.Set(handle, options, &TaperSettings::method, type, result);
}

void TaperOptionsSetTaperLaminarEdgeType(EntryHandle& handle, int options, TaperLaminarEdgeType type,
                                         ResultType& result) {
  kTaperFields.Set(handle, options, &TaperSettings::laminarEdgeType, type, result);
}

void TaperOptionsSetMaintainShell(EntryHandle& handle, int options, bool value, ResultType& result) {
  kTaperFields.Set(handle, options, &TaperSettings::maintainShell, value, result);
}

void TaperOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  SetEntities(handle, options, &TaperOptions::SetReblendFaces, faces, result);
}

void TaperOptionsSetTaperEdges(EntryHandle& handle, int options, const Array<int>& edges, ResultType& result) {
  SetEntities(handle, options, &TaperOptions::SetTaperEdges, edges, result);
}

void TaperOptionsSetNormalEdges(EntryHandle& handle, int options, const Array<int>& edges, ResultType& result) {
  SetEntities(handle, options, &TaperOptions::SetNormalEdges, edges, result);
}

void TaperOptionsSetRechamferFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  SetEntities(handle, options, &TaperOptions::SetRechamferFaces, faces, result);
}

int TaperOptionsGetRechamferFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return ReadOptionsList<TaperOptions>(handle, result, options, &TaperSettings::rechamferFaces, tags);
}

void TaperOptionsSetTaperAngles(EntryHandle& handle, int options, const Array<double>& angles, ResultType& result) {
  // Unlike the lists of entities, the angles are converted before the options are looked up, as
  // they are an argument of Set.
  kTaperFields.Set(handle, options, &TaperSettings::angles, FromHost(angles), result);
}

int TaperOptionsGetTaperAngles(EntryHandle& handle, int options, Array<double>* output, ResultType& result) {
  return ReadOptionsList<TaperOptions>(handle, result, options, &TaperSettings::angles, output);
}

void TaperOptionsSetBoundaryStepFaceType(EntryHandle& handle, int options, TaperStepFaceType type, ResultType& result) {
  // Written through a method of TaperOptions but read back straight from the field of
  // TaperSettings. A change to how the method stores the type must therefore keep that field up to
  // date.
  ChangeTaperOptions(handle, options, result, [type](TaperOptions& found) { found.SetBoundaryStepFaceType(type); });
}

TaperStepFaceType TaperOptionsGetBoundaryStepFaceType(EntryHandle& handle, int options, ResultType& result) {
  return kTaperFields.Get(handle, options, &TaperSettings::boundaryStepFaceType, TaperStepFaceTypeSmoothOnly, result);
}

void TaperOptionsSetInternalStepFaceType(EntryHandle& handle, int options, TaperStepFaceType type, ResultType& result) {
  ChangeTaperOptions(handle, options, result, [type](TaperOptions& found) { found.SetInternalStepFaceType(type); });
}

TaperStepFaceType TaperOptionsGetInternalStepFaceType(EntryHandle& handle, int options, ResultType& result) {
  return kTaperFields.Get(handle, options, &TaperSettings::internalStepFaceType, TaperStepFaceTypeSmoothOnly, result);
}

void TaperOptionsSetPartingData(EntryHandle& handle, int options, int body, const Array<int>& edges,
                                ResultType& result) {
  // The body and its edges are set in one step, so a caller who wants to change one has to give
  // both.
  const auto set = [&](TaperOptions& found) { found.SetPartingData(QORBody::FromTag(body), FromHost(edges)); };
  ChangeTaperOptions(handle, options, result, set, body, edges);
}

// Goes through the same path as the setters, but the lambda takes the options as const and so
// cannot alter them. Both outputs are written only inside it: if it does not run, they keep what
// the caller had in them.
void TaperOptionsGetPartingData(EntryHandle& handle, int options, int& partingBody, Array<int>& partingEdges,
                                ResultType& result) {
  ChangeTaperOptions(handle, options, result, [&](const TaperOptions& found) {
    partingBody = found.GetSettings().partingBody.tag();
    ToHost(found.GetSettings().partingEdges, &partingEdges);
  });
}

}  // namespace VOVERAD019::Implementation
