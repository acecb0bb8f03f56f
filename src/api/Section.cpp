#include <algorithm>

#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionGenerateGeometryOptions.h"

namespace VOVERAD019::Implementation {
namespace {

int CreateSectionOptions(EntryHandle& handle, bool isForAdding, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? TagOf(SectionGenerateGeometryOptions::Create(entry, isForAdding)) : 0;
}

template <class Read>
int ReadTags(EntryHandle& handle, int options, Array<int>* tags, ResultType& result, Read read) {
  return ReadOptions<SectionGenerateGeometryOptions>(handle, result, options, ResultTypeNotFound, 0,
                                                     [&](const SectionGenerateGeometryOptions& found) {
                                                       const std::vector<int> list = read(found.GetSettings());
                                                       ToHost(list, tags);
                                                       return static_cast<int>(list.size());
                                                     });
}

// Whole bodies of one part, in one partition of the kernel.
bool AreOfOnePart(Interaction* interaction, const std::vector<QORBody>& bodies) {
  return std::ranges::all_of(bodies, [&](const QORBody& body) {
    return body.GetPartition() == bodies.front().GetPartition() &&
           QORPart(interaction, body, true) == QORPart(interaction, bodies.front(), true);
  });
}

ResultType SetBodies(SectionGenerateGeometryOptions& options, const Array<int>& tags) {
  Interaction* const interaction = options.GetInteraction();
  std::vector<QORBody> bodies;
  for (const int tag : tags) {
    const QORBody body = interaction->EntityGetParentBody(tag);
    if (!body.IsNotNull() || body.tag() != tag) return ResultTypeNotFound;
    bodies.push_back(body);
  }
  if (!options.GetSettings().faces.empty()) return ResultTypeFailed;
  if (!AreOfOnePart(interaction, bodies)) return ResultTypeNotFound;
  options.SetPartBodies(bodies);
  return ResultTypeSuccess;
}

}  // namespace

int CreateSection(EntryHandle& handle, int planeReference, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int section = TagOf(VOVERAD019::Section::Create(entry, entry.Get<Reference>(planeReference)));
  if (!section) entry.Refuse(ResultTypeNotFound);
  return section;
}

int GetSectionCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(entry->GetSections().size()) : 0;
}

int GetSection(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(entry->GetSections(), index) : 0;
}

int CreateSectionGenerateGeometryOptions(EntryHandle& handle, ResultType& result) {
  return CreateSectionOptions(handle, false, result);
}

int CreateSectionAddGeometryOptions(EntryHandle& handle, ResultType& result) {
  return CreateSectionOptions(handle, true, result);
}

void SectionGenerateGeometryOptionsSetFaces(EntryHandle& handle, int options, const Array<int>& faces,
                                            ResultType& result) {
  const auto set = [&](SectionGenerateGeometryOptions& found) {
    if (found.GetSettings().partBodies.empty()) {
      found.SetFaces(FromHost(faces));
    } else {
      result = ResultTypeFailed;
    }
  };
  ChangeOptions<SectionGenerateGeometryOptions>(handle, result, options, ResultTypeNotFound, set, faces);
}

int SectionGenerateGeometryOptionsGetFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return ReadTags(handle, options, tags, result, [](const auto& settings) { return settings.faces; });
}

void SectionGenerateGeometryOptionsSetBodies(EntryHandle& handle, int options, const Array<int>& bodies,
                                             ResultType& result) {
  ChangeOptions<SectionGenerateGeometryOptions>(
      handle, Cleared(result), options, ResultTypeNotFound,
      [&](SectionGenerateGeometryOptions& found) { result = SetBodies(found, bodies); }, bodies);
}

int SectionGenerateGeometryOptionsGetBodies(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return ReadTags(handle, options, tags, result, [](const auto& settings) {
    std::vector<int> bodies;
    for (const QORBody& body : settings.partBodies) bodies.push_back(body.tag());
    return bodies;
  });
}

// Both types of options are read and set alike.

void SectionAddGeometryOptionsSetFaces(EntryHandle& handle, int options, const Array<int>& faces, ResultType& result) {
  SectionGenerateGeometryOptionsSetFaces(handle, options, faces, result);
}

int SectionAddGeometryOptionsGetFaces(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return SectionGenerateGeometryOptionsGetFaces(handle, options, tags, result);
}

void SectionAddGeometryOptionsSetBodies(EntryHandle& handle, int options, const Array<int>& bodies,
                                        ResultType& result) {
  SectionGenerateGeometryOptionsSetBodies(handle, options, bodies, result);
}

int SectionAddGeometryOptionsGetBodies(EntryHandle& handle, int options, Array<int>* tags, ResultType& result) {
  return SectionGenerateGeometryOptionsGetBodies(handle, options, tags, result);
}

}  // namespace VOVERAD019::Implementation
