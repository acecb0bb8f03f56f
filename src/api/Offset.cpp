/*
 * Entry points for offsetting faces and curves, editing thickness, and keeping the options that
 * steer such edits. A host creates an options object, fills it through the setters and passes its
 * tag to the edit, which turns the host's arrays into vectors and hands them to the modelling
 * functions. OffsetFaces and MakeOffset take 0 for the default options, while CreateOffset goes on
 * only with an options object that it has found. The templates and helpers at the top serve the
 * setters and getters that differ only in the options type or the list.
 */
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/HostCurves.h"
#include "api/HostGeometry.h"
#include "api/OptionsObjects.h"
#include "geometry/BcurveDef.h"
#include "host/Operations.h"
#include "interaction/Interaction.h"
#include "modelling/DirectEdits.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/MakeOffsetOptions.h"
#include "modelling/options/OffsetFacesOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// All or none.
template <class Options>
void SetAlignments(EntryHandle& handle, int options, const Array<AlignmentType>& alignments, ResultType& result) {
  const auto set = [&](Options& found) {
    std::vector<int> converted;
    for (const AlignmentType alignment : alignments) {
      // emplace_back adds a zero and hands out a reference to it, which the conversion fills in
      // place. On failure the local list is dropped and the options keep their old alignments, so
      // a bad second alignment out of three stores none.
      if (!KYMUtils::TryGetKYMAlignment(alignment, converted.emplace_back())) {
        result = ResultTypeNotFound;
        return;
      }
    }
    found.SetAlignments(converted);
  };
  ChangeOptions<Options>(handle, Cleared(result), options, ResultTypeNotFound, set);
}

// Appended.
template <class Options>
int GetAlignments(EntryHandle& handle, int options, Array<AlignmentType>* output, ResultType& result) {
  const auto get = [&](const Options& found) {
    const std::vector<int>& alignments = found.GetSettings().alignments;
    // Without an output the loop runs over an empty list, so nothing is converted and only the
    // count is answered.
    for (const int alignment : output ? alignments : std::vector<int>()) {
      AlignmentType converted = AlignmentTypeOpposed;
      if (!KYMUtils::TryGetAlignmentType(alignment, converted)) {
        result = ResultTypeFailed;
        break;
      }
      output->Add(converted);
    }
    // This is the size of the stored list, not the number added to the output, so it holds without
    // an output too.
    return static_cast<int>(alignments.size());
  };
  return ReadOptions<Options>(handle, Cleared(result), options, ResultTypeNotFound, 0, get);
}

// The member pointer picks the list of the settings to read, so the reblend and rechamfer getters
// share one body.
int GetFaces(EntryHandle& handle, int options, std::vector<int> CreateOffsetSettings::*list, Array<int>* tags,
             ResultType& result) {
  return ReadOptions<CreateOffsetOptions>(handle, result, options, ResultTypeNotFound, 0,
                                          [&](const CreateOffsetOptions& found) {
                                            const std::vector<int>& faces = found.GetSettings().*list;
                                            ToHost(faces, tags);
                                            return static_cast<int>(faces.size());
                                          });
}

// The counterpart of GetFaces for writing. It takes a setter rather than a field, so the change
// goes through the options' own method.
void SetFaces(EntryHandle& handle, int options, void (CreateOffsetOptions::*set)(const std::vector<int>&),
              const Array<int>& faces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (!entry) return;
  auto* const found = entry.Find<CreateOffsetOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (found) (found->*set)(FromHost(faces));
}

// No tag stands for the defaults. False, with a code, for a tag that names no such options.
template <class Options>
bool FindOrDefault(const EntryScope& entry, int options, Options*& found) {
  // For 0 found isn't touched, so callers have to start it at null; that null is then passed on to
  // the edit as the sign for the defaults.
  if (options) found = entry.Find<Options>(options, ResultTypeNotFound, ResultTypeNotFound);
  return !options || found;
}

}  // namespace

UpdateStatus EditThickness(EntryHandle& handle, const Array<int>& faces, double value, bool flag, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  // When the scope doesn't hold, the status is just a value-initialized one, so go by result.
  return entry ? ChangeOffsetFacesThickness(entry, FromHost(faces), value, flag, result) : UpdateStatus{};
}

int CreateCreateOffsetOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<CreateOffsetOptions>(handle, result);
}

int CreateOffsetCurve(EntryHandle& handle, const QOR::OffsetCurveData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  BcurveDef approximation;
  const SplineCurveData* const given = data.GetApproximateCurve();
  // The approximation is optional. What is passed on below is a pointer to this local, or null
  // when the host gave none, so it is good only for the length of the call.
  if (given) ConvertSplineCurveData(*given, approximation, result);
  return entry->CreateOffsetCurve(data.baseCurve, data.distance, data.side, given ? &approximation : nullptr, result);
}

void CreateOffset(EntryHandle& handle, const Array<Array<int>>& faces, const Array<Array<int>>& baseFaces,
                  const Array<double>& distances, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces, baseFaces);
  auto* const found = entry.Find<CreateOffsetOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  // No defaults here, unlike OffsetFaces and MakeOffset: without found options nothing is done.
  if (!found) return;
  result = DoCreateOffsetFaces(entry, FromHost(faces), FromHost(baseFaces), FromHost(distances), found);
}

void CreateOffsetOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  // SetFaces calls this setter only if the options are found.
  SetFaces(handle, options, &CreateOffsetOptions::SetReblendFaces, faces, result);
}

int CreateOffsetOptionsGetReblendFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return GetFaces(handle, options, &CreateOffsetSettings::reblendFaces, tags, result);
}

void CreateOffsetOptionsSetRechamferFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                          ResultType& result) {
  SetFaces(handle, options, &CreateOffsetOptions::SetRechamferFaces, faces, result);
}

int CreateOffsetOptionsGetRechamferFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return GetFaces(handle, options, &CreateOffsetSettings::rechamferFaces, tags, result);
}

void CreateOffsetOptionsSetAlignments(EntryHandle& handle, int options, const Array<AlignmentType>& alignments,
                                      ResultType& result) {
  SetAlignments<CreateOffsetOptions>(handle, options, alignments, result);
}

int CreateOffsetOptionsGetAlignments(EntryHandle& handle, int options, Array<AlignmentType>* output,
                                     ResultType& result) {
  return GetAlignments<CreateOffsetOptions>(handle, options, output, result);
}

int CreateOffsetFacesOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<OffsetFacesOptions>(handle, result);
}

// A single offset is for all faces.
UpdateStatus OffsetFaces(EntryHandle& handle, const Array<int>& faces, const Array<double>& offsets, int options,
                         ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  OffsetFacesOptions* found = nullptr;
  if (!entry || !FindOrDefault(entry, options, found)) return UpdateStatusFailed;
  std::vector<double> values = FromHost(offsets);
  // One offset of 2.0 for four faces becomes four offsets of 2.0. With no faces the resize shrinks
  // the list to nothing, which the next test catches.
  if (values.size() == 1) values.resize(faces.GetSize(), values.front());
  // Past this point each face has its own offset, in the same order. Two offsets for three faces
  // are refused, and so is an empty list, even when there are no faces either.
  if (values.empty() || static_cast<int>(values.size()) != faces.GetSize()) {
    entry.Refuse(ResultTypeNotFound);
    return UpdateStatusFailed;
  }
  return DoOffsetFaces(entry, FromHost(faces), values, found, result);
}

void OffsetFacesOptionsSetOffsetDirectionData(EntryHandle& handle, int options,
                                              const Array<OffsetDirectionData>& directions, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(directions);
  auto* const found = entry.Find<OffsetFacesOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  std::vector<OffsetDirectionDataUnit> converted;
  for (const OffsetDirectionData& data : directions) {
    // Leaving here keeps the stored directions as they were, since they are replaced only after
    // the last entry has passed.
    if (!IsStorable(entry, data.position) || !IsStorable(entry, data.direction)) return;
    converted.push_back({data.entityTag, FromHost(data.position), DirFromHost(data.direction)});
  }
  // The whole list is replaced, not added to, so an empty array from the host clears the
  // directions.
  found->ChangeSettings().directions = converted;
}

int OffsetFacesOptionsGetOffsetDirectionData(EntryHandle& handle, int options, Array<OffsetDirectionData>* output,
                                             ResultType& result) {
  return ReadOptions<OffsetFacesOptions>(
      handle, result, options, ResultTypeNotFound, 0, [output](const OffsetFacesOptions& found) {
        const std::vector<OffsetDirectionDataUnit>& directions = found.GetSettings().directions;
        // The output is emptied first, unlike in GetAlignments, which appends. The count is
        // answered with or without an output.
        if (output) output->RemoveAll();
        for (const auto& [entity, position, direction] : directions) {
          // The direction is read as a Vec to get at its x, y and z.
          const Vec& vector = direction;
          if (output) output->Add({entity, {position.x, position.y, position.z}, {vector.x, vector.y, vector.z}});
        }
        return static_cast<int>(directions.size());
      });
}

int CreateMakeOffsetOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<MakeOffsetOptions>(handle, result);
}

void MakeOffset(EntryHandle& handle, int body, const Array<Array<int>>& firstFaces,
                const Array<Array<int>>& secondFaces, const Array<double>& offsetValues, int options,
                ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body, firstFaces, secondFaces);
  // Stays null when options is 0, and DoMakeOffset is then given the null.
  MakeOffsetOptions* found = nullptr;
  if (!entry || !FindOrDefault(entry, options, found)) return;
  result = DoMakeOffset(entry, body, FromHost(firstFaces), FromHost(secondFaces), FromHost(offsetValues), found);
}

void MakeOffsetOptionsSetMaxDeviation(EntryHandle& handle, int options, double value, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<MakeOffsetOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  // A value that IsStorable turns down leaves the old deviation in place.
  if (found && IsStorable(entry, value)) found->SetMaxDeviation(value);
}

double MakeOffsetOptionsGetMaxDeviation(EntryHandle& handle, int options, ResultType& result) {
  return ReadOptions<MakeOffsetOptions>(
      handle, result, options, ResultTypeNotFound, 0,
      [](const MakeOffsetOptions& found) { return found.GetSettings().maxDeviation; });
}

void MakeOffsetOptionsSetOffsetDominances(EntryHandle& handle, int options,
                                          const Array<OffsetDominanceType>& dominances, ResultType& result) {
  // The list is replaced as a whole, so the host has to pass all the dominances it wants, not just
  // the new ones.
  ChangeOptions<MakeOffsetOptions>(handle, result, options, ResultTypeNotFound,
                                   [&](MakeOffsetOptions& found) { found.SetOffsetDominances(FromHost(dominances)); });
}

int MakeOffsetOptionsGetOffsetDominances(EntryHandle& handle, int options, Array<OffsetDominanceType>* output,
                                         ResultType& result) {
  return ReadOptions<MakeOffsetOptions>(handle, result, options, ResultTypeNotFound, 0,
                                        [output](const MakeOffsetOptions& found) {
                                          ToHost(found.GetSettings().offsetDominances, output);
                                          // Counted from the stored list, not from the output.
                                          return static_cast<int>(found.GetSettings().offsetDominances.size());
                                        });
}

void MakeOffsetOptionsSetAlignments(EntryHandle& handle, int options, const Array<AlignmentType>& alignments,
                                    ResultType& result) {
  // All or none, as for CreateOffsetOptions: an alignment that can't be converted leaves the
  // stored list as it was.
  SetAlignments<MakeOffsetOptions>(handle, options, alignments, result);
}

int MakeOffsetOptionsGetAlignments(EntryHandle& handle, int options, Array<AlignmentType>* output, ResultType& result) {
  // Appends to the output, so a host that uses one array twice has to empty it in between.
  return GetAlignments<MakeOffsetOptions>(handle, options, output, result);
}

}  // namespace VOVERAD019::Implementation
