/*
 * Gathers bodies, profiles and sketches into parts, places parts or single bodies as instances,
 * and answers what parts and instances hold. Tags come in and go out, while BaseOf leads from the
 * scope to the interaction that keeps the instances and sections. Moving an instance reaches
 * further than the instance: the finder cache and the sections that cut it depend on where it
 * stands. The three part lists without a result can report an unknown part just by a count of 0.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Part.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/ThreeDSketch.h"
#include "update/UpdateManager.h"

namespace VOVERAD019::Implementation {
namespace {

// For entries without a result: an unknown part leaves the output alone.
template <class ListOf>
int ListOfPart(EntryHandle& handle, int part, Array<int>& tags, ListOf listOf) {
  const EntryScope entry(handle);
  const auto* const found = entry ? entry.Get<VOVERAD019::Part>(part) : nullptr;
  // With no result to write to, this 0 looks the same as that of a part with an empty list.
  if (!found) return 0;
  ToHost(listOf(*found), &tags);
  return tags.GetSize();
}

}  // namespace

bool IsASectionInstance(EntryHandle& handle, int instance, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return false;
  auto* const found = entry.Get<Instance>(instance);
  // Stops at the first section that says yes, and is false without sections. A tag that names no
  // instance gets no code here.
  return std::ranges::any_of(BaseOf(entry)->GetSections(),
                             [found](const Section* section) { return section->IsASectionInstance(found); });
}

int CreateInstance(EntryHandle& handle, int bodyOrPart, const Double4x4& placement, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  if (BaseOf(entry)->GetProfileSolverType() == ProfileSolverType2D) {
    entry.Refuse(ResultTypeNotAllowed);
    return 0;
  }
  // Tested ahead of both branches, so neither a part nor a body is ever placed by a matrix that
  // IsPlacement turns down.
  if (!IsPlacement(placement)) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  const KernelMatrix transform = FromHost(placement);
  // One parameter takes two kinds of tag, and this test tells them apart. What isn't a body must
  // be a part; a missing object and one of another kind get the same code.
  if (!BaseOf(entry)->GetBXUtils().EntityIsBody(bodyOrPart)) {
    auto* const part = entry.Find<VOVERAD019::Part>(bodyOrPart, ResultTypeNotFound, ResultTypeNotFound);
    return part ? TagOf(Instance::Create(entry, part, &transform)) : 0;
  }

  // See is meant for tags of kernel entities, and only here is the tag known to be one.
  entry.See(bodyOrPart);
  const QORBody body = QORBody::FromTag(bodyOrPart);
  const auto* const part = BaseOf(entry)->GetPart(body, false);
  // A body can be placed by itself when no part has it or when its part has no other body. With a
  // part of bodies A and B, placing A is refused, as {A, B} isn't {A}; the part has to be placed
  // instead.
  const bool isPlacedAlone = !part || part->GetParentBodies() == std::vector<QORBody>{body};
  if (body.IsConstructionBody(BaseOf(entry)->GetInterfaceVersion()) || !isPlacedAlone) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  return TagOf(Instance::Create(entry, body, &transform));
}

int GetInstanceCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(BaseOf(entry)->GetInstances().size()) : 0;
}

int GetInstance(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(BaseOf(entry)->GetInstances(), index) : 0;
}

// 0 for an instance of a part.
int InstanceGetBody(EntryHandle& handle, int instance, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Instance>(instance, ResultTypeFailed);
  // An instance of a part isn't an error: no code is set, and InstanceGetPart gives its tag.
  if (!found || found->GetQORPart().GetPart()) return 0;
  const std::vector<QORBody>& bodies = found->GetQORPart().GetParentBodies();
  return bodies.size() == 1 ? bodies.front().tag() : 0;
}

int InstanceGetPart(EntryHandle& handle, int instance, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Instance>(instance, ResultTypeFailed);
  return found ? TagOf(found->GetQORPart().GetPart()) : 0;
}

void InstanceGetTransform(EntryHandle& handle, int instance, Double4x4& transform, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Instance>(instance, ResultTypeFailed);
  if (found) transform = ToHost(found->GetXform().ToKernelTransform());
}

void InstanceSetTransform(EntryHandle& handle, int instance, const Double4x4& transform, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Instance>(instance, ResultTypeFailed);
  if (!found) return;
  // Refused before the first change, so a bad matrix leaves the instance, the cache flag and the
  // sections as they were.
  if (!IsPlacement(transform)) return entry.Refuse(ResultTypeFailed);
  found->SetXform(Xform(FromHost(transform)));
  // What a configure has found was true where it stood.
  UpdateManager* const updates = BaseOf(found->GetInteraction())->GetUpdateManager();
  if (updates) updates->SetClearGeometricFinderCacheBeforeConfigure(true);
  // Their planes meet it elsewhere now.
  for (VOVERAD019::Section* const section : BaseOf(found->GetInteraction())->GetSections()) {
    // Must follow SetXform, since the geometry is made for the new place. Sections that don't cut
    // this instance are left alone.
    if (section->IsInstanceCut(found)) section->GenerateSectionGeometry(found);
  }
}

int CreatePart(EntryHandle& handle, const Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(tags);
  if (!entry) return 0;
  std::vector<QORBody> bodies;
  std::vector<Profile*> profiles;
  std::vector<ThreeDSketch*> sketches;
  // Sorts the tags by kind. Given a body, a profile and a reference, the part is made of the first
  // two. A tag without any object ends the call before a part is made.
  for (const int tag : tags) {
    if (BaseOf(entry)->GetBXUtils().EntityIsBody(tag)) {
      bodies.push_back(QORBody::FromTag(tag));
    } else if (auto* const profile = entry.Get<Profile>(tag)) {
      profiles.push_back(profile);
    } else if (auto* const sketch = entry.Get<ThreeDSketch>(tag)) {
      sketches.push_back(sketch);
    } else if (!entry.Find<TaggedEntity>(tag, ResultTypeFailed)) {  // other objects are passed over
      return 0;
    }
  }
  const int part = TagOf(VOVERAD019::Part::Create(entry, bodies, profiles, sketches));
  if (!part) entry.Refuse(ResultTypeFailed);
  return part;
}

int PartGetBodies(EntryHandle& handle, int part, Array<int>& tags) {
  return ListOfPart(handle, part, tags, [](const auto& found) {
    std::vector<int> bodies;
    for (const QORBody& body : found.GetParentBodies()) {
      // Null bodies are left out, so the count can be smaller than the list the part holds.
      if (body.IsNotNull()) bodies.push_back(body.tag());
    }
    return bodies;
  });
}

int PartGetProfiles(EntryHandle& handle, int part, Array<int>& tags) {
  return ListOfPart(handle, part, tags, [](const auto& found) { return TagsOf(found.GetProfiles()); });
}

int PartGetThreeDSketches(EntryHandle& handle, int part, Array<int>& tags) {
  return ListOfPart(handle, part, tags, [](const auto& found) { return TagsOf(found.GetSketches()); });
}

int PartGetFeatures(EntryHandle& handle, int part, int, Array<int>* tags, ResultType& result) {
  // Done before the lookup: unlike the lists above, this output is empty after a failure. It may
  // also be null, and the count is still returned. The unnamed int isn't used.
  if (tags) tags->RemoveAll();
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<VOVERAD019::Part>(part, ResultTypeFailed);
  if (!found) return 0;
  const std::vector<int> features = QORPart(found).GetFeatures();
  ToHost(features, tags);
  return static_cast<int>(features.size());
}

}  // namespace VOVERAD019::Implementation
