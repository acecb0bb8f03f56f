#include "api/Offset.h"

#include <algorithm>

#include "api/OptionsObjects.h"
#include "modelling/DirectEdits.h"
#include "modelling/options/CreateOffsetOptions.h"

namespace VOVERAD019::Implementation {
namespace {

constexpr struct {
  AlignmentType host;
  CreateOffsetOptions::Alignment toolkit;
} kAlignments[] = {
    {AlignmentTypeOpposed, CreateOffsetOptions::Opposed},
    {AlignmentTypeAligned, CreateOffsetOptions::Aligned},
};

int GetFaces(EntryHandle& handle, int options, std::vector<int> CreateOffsetSettings::*list, Array<int>* tags,
             ResultType& result) {
  return ReadOptions<CreateOffsetOptions>(handle, result, options, ResultTypeNotFound, 0,
                                          [&](const CreateOffsetOptions& found) {
                                            const std::vector<int>& faces = found.GetSettings().*list;
                                            ToHost(faces, tags);
                                            return static_cast<int>(faces.size());
                                          });
}

void SetFaces(EntryHandle& handle, int options, void (CreateOffsetOptions::*set)(const std::vector<int>&),
              const Array<int>& faces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (!entry) return;
  auto* const found = entry.Find<CreateOffsetOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (found) (found->*set)(FromHost(faces));
}

}  // namespace

int CreateCreateOffsetOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<CreateOffsetOptions>(handle, result);
}

void CreateOffset(EntryHandle& handle, const Array<Array<int>>& faces, const Array<Array<int>>& baseFaces,
                  const Array<double>& distances, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces, baseFaces);
  auto* const found =
      entry ? entry.Find<CreateOffsetOptions>(options, ResultTypeNotFound, ResultTypeNotFound) : nullptr;
  if (!found) return;
  result = DoCreateOffsetFaces(entry, FromHost(faces), FromHost(baseFaces), FromHost(distances), found);
}

void CreateOffsetOptionsSetReblendFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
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

// All or none.
void CreateOffsetOptionsSetAlignments(EntryHandle& handle, int options, const Array<AlignmentType>& alignments,
                                      ResultType& result) {
  const auto set = [&](CreateOffsetOptions& found) {
    std::vector<int> converted;
    for (const AlignmentType alignment : alignments) {
      const auto* const row = std::ranges::find(kAlignments, alignment, [](const auto& r) { return r.host; });
      if (row == std::end(kAlignments)) {
        result = ResultTypeNotFound;
        return;
      }
      converted.push_back(row->toolkit);
    }
    found.SetAlignments(converted);
  };
  ChangeOptions<CreateOffsetOptions>(handle, Cleared(result), options, ResultTypeNotFound, set);
}

// Appended.
int CreateOffsetOptionsGetAlignments(EntryHandle& handle, int options, Array<AlignmentType>* output,
                                     ResultType& result) {
  const auto get = [&](const CreateOffsetOptions& found) {
    const std::vector<int>& alignments = found.GetSettings().alignments;
    for (const int alignment : output ? alignments : std::vector<int>()) {
      const auto* const row = std::ranges::find(kAlignments, alignment, [](const auto& r) { return int(r.toolkit); });
      if (row == std::end(kAlignments)) {
        result = ResultTypeFailed;
        break;
      }
      output->Add(row->host);
    }
    return static_cast<int>(alignments.size());
  };
  return ReadOptions<CreateOffsetOptions>(handle, Cleared(result), options, ResultTypeNotFound, 0, get);
}

}  // namespace VOVERAD019::Implementation
