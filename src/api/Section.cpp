#include <algorithm>

#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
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
    const QORBody body = BaseOf(interaction)->EntityGetParentBody(tag);
    if (!body.IsNotNull() || body.tag() != tag) return ResultTypeNotFound;
    bodies.push_back(body);
  }
  if (!options.GetSettings().faces.empty()) return ResultTypeFailed;
  if (!AreOfOnePart(interaction, bodies)) return ResultTypeNotFound;
  options.SetPartBodies(bodies);
  return ResultTypeSuccess;
}

using Cuts = std::vector<VOVERAD019::Section::Cut>;

// What a section has left of an instance, as far as the host asks for it.
bool TellMapping(const VOVERAD019::Section& section, const VOVERAD019::Instance* instance, int& sectionInstance,
                 Array<int>* sources, Array<int>* edges) {
  sectionInstance = 0;
  const auto* const mapping = section.GetSectionMapping(instance);
  std::vector<int> from, left;
  for (const auto& [source, edge] : mapping ? mapping->cuts : Cuts()) {
    from.push_back(source);
    left.push_back(edge);
  }
  ToHost(from, sources);
  ToHost(left, edges);
  if (mapping) sectionInstance = TagOf(mapping->sectionInstance);
  return mapping;
}

bool Generate(const EntryScope& entry, int section, int instance, const VOVERAD019::Section::Part& part,
              int& sectionInstance, Array<int>* sources, Array<int>* edges) {
  auto* const found = entry.Find<VOVERAD019::Section>(section);
  auto* const cut = found ? entry.Find<VOVERAD019::Instance>(instance) : nullptr;
  if (!cut) return false;
  const auto* const known = found->GetSectionMapping(cut);
  const auto before = known ? std::optional(*known) : std::nullopt;
  const VOVERAD019::Section::Part previous = found->GetPartToCut(cut);
  found->SetPartToCut(cut, part);
  const bool isCut = found->GenerateSectionGeometry(cut) == VOVERAD019::Section::Outcome::Cut;
  // What cannot be cut must not keep the next edit from cutting what was.
  const auto* const now = found->GetSectionMapping(cut);
  const bool isChanged = now ? !before || *now != *before : before.has_value();
  if (!isCut && !isChanged) found->SetPartToCut(cut, previous);
  const bool isMapped = TellMapping(*found, cut, sectionInstance, sources, edges);
  if (!isCut || !isMapped) entry.Refuse(ResultTypeFailed);
  return isCut && isMapped;
}

// A section keeps what the host has made of an instance, unless it has cut that already.
bool Add(const EntryScope& entry, int section, int instance, int sectionInstance, const Array<int>& sources,
         const Array<int>& edges, const VOVERAD019::Section::Part& part) {
  auto* const found = entry.Find<VOVERAD019::Section>(section);
  auto* const cut = found ? entry.Find<VOVERAD019::Instance>(instance) : nullptr;
  if (!cut) return false;
  if (found->IsInstanceCut(cut) || sources.GetSize() != edges.GetSize()) {
    entry.Refuse(found->IsInstanceCut(cut) ? ResultTypeInstanceAlreadyCut : ResultTypeNotAllowed);
    return false;
  }
  if (!part.faces.empty() || !part.partBodies.empty()) found->SetPartToCut(cut, part);
  Cuts cuts;
  for (int i = 0; i < sources.GetSize(); ++i) cuts.emplace_back(sources[i], edges[i]);
  found->AddSectionGeometry(cut, entry.Get<VOVERAD019::Instance>(sectionInstance), std::move(cuts));
  return true;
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
  return entry ? static_cast<int>(BaseOf(entry)->GetSections().size()) : 0;
}

int GetSection(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(BaseOf(entry)->GetSections(), index) : 0;
}

bool SectionGenerateGeometry(EntryHandle& handle, int section, int instance, int& sectionInstance, Array<int>* sources,
                             Array<int>* sections, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry && Generate(entry, section, instance, {}, sectionInstance, sources, sections);
}

bool SectionGenerateGeometryWithOptions(EntryHandle& handle, int section, int options, int instance,
                                        int& sectionInstance, Array<int>* sources, Array<int>* sections,
                                        ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const chosen = entry.Find<SectionGenerateGeometryOptions>(options);
  return chosen && Generate(entry, section, instance, chosen->GetSettings(), sectionInstance, sources, sections);
}

bool SectionGetMapping(EntryHandle& handle, int section, int instance, int& sectionInstance, Array<int>* sources,
                       Array<int>* sections, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<VOVERAD019::Section>(section);
  const auto* const cut = found ? entry.Find<VOVERAD019::Instance>(instance) : nullptr;
  if (!cut) return false;
  const bool isMapped = TellMapping(*found, cut, sectionInstance, sources, sections);
  if (!isMapped) entry.Refuse(ResultTypeFailed);
  return isMapped;
}

bool SectionAddGeometry(EntryHandle& handle, int section, int instance, int sectionInstance, const Array<int>& sources,
                        const Array<int>& sections, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(sources, sections);
  return entry && Add(entry, section, instance, sectionInstance, sources, sections, {});
}

bool SectionAddGeometryWithOptions(EntryHandle& handle, int section, int instance, int sectionInstance,
                                   const Array<int>& sources, const Array<int>& sections, int options,
                                   ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(sources, sections);
  const auto* const chosen = entry.Find<SectionGenerateGeometryOptions>(options);
  return chosen && Add(entry, section, instance, sectionInstance, sources, sections, chosen->GetSettings());
}

void SectionGetCutInstances(EntryHandle& handle, int section, Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, result);
  if (const auto* const found = entry.Find<VOVERAD019::Section>(section)) {
    for (const int tag : TagsOf(found->GetCutInstances())) tags.Add(tag);
  }
}

int SectionGetPlane(EntryHandle& handle, int section, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<VOVERAD019::Section>(section);
  if (found && !found->GetSectionPlane()) entry.Refuse(ResultTypeNotFound);
  return found ? TagOf(found->GetSectionPlane()) : 0;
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
