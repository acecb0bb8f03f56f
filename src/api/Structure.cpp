/*
 * Answers questions about patterns and mirrors and the objects that they repeat, and creates
 * mirrors, standardises structures and stores rigid groups. Tags from the host are resolved to
 * objects through an EntryScope, and results go back as tags. Questions that reach beyond a single
 * structure go to a StaticStructureAnalyser, built from one object of that structure. Rigid groups
 * are kept by the Interaction under a top-level structure, from which the implied groups are later
 * worked out.
 */
#include <algorithm>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/StaticStructureAnalyser.h"
#include "features/patterns/StructureStandardisation.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019::Implementation {
namespace {

// Whether the reference gives the structure its place, as an axis, a direction or a plane, and is not repeated by it.
bool IsDefinedBy(const StructureObject& structure, const Reference& reference) {
  // A pattern decides for itself which references define it, while a mirror has just its plane,
  // compared by identity. A structure that is neither is defined by no reference.
  if (const auto* const pattern = dynamic_cast<const Pattern*>(&structure)) {
    return pattern->IsDefiningReference(&reference);
  }
  const auto* const mirror = dynamic_cast<const Mirror*>(&structure);
  return mirror && mirror->GetMirrorPlaneReference() == &reference;
}

// Without the object the array stays as it is, and nothing is refused.
template <class GetObjects>
void ListOfStructure(EntryHandle& handle, int object, Array<int>& tags, ResultType& result, GetObjects getObjects) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  auto* const found = entry ? entry.Get<Object>(object) : nullptr;
  if (!found) return;
  // The analyser is built from the object found, so the callbacks can ask about its structure
  // without naming it again. All mirrors count here, whereas the rigid group functions use
  // persistent ones.
  const StaticStructureAnalyser structure(*found, StructureAnalysisType::AllMirrors, *entry);
  ToHost(TagsOf(getObjects(structure, *found)), &tags);
}

// Null for what no mirror can hold, which is refused.
Object* FindMirrored(const EntryScope& entry, int tag) {
  Object* const found = entry ? entry.Get<Object>(tag) : nullptr;
  // A tag that names no object leaves here as null without a refusal. Only an existing object that
  // is neither a mirror nor a reference gets ResultTypeNotFound.
  if (!found || found->GetType() == ObjectTypeMirror || found->GetType() == ObjectTypeReference) return found;
  entry.Refuse(ResultTypeNotFound);
  return nullptr;
}

// Null is let through, so a tag that resolves to nothing does not by itself stop a mirror from
// being created.
bool CanBeMirrored(const Object* object) {
  return !object || dynamic_cast<const ReferenceBase*>(object) || dynamic_cast<const Mirror*>(object);
}

template <class Groups>
void GroupsToHost(const Groups& groups, Array<Array<int>>& tags) {
  tags.RemoveAll();
  for (const auto& group : groups) tags.Add(ToHost(TagsOf(group)));
}

}  // namespace

// The members of a structure, or the structures that repeat a reference.
void ObjectGetRelatedStructureObjects(EntryHandle& handle, int object, Array<int>& objects, ResultType& result) {
  // Emptied before the entry is opened, so a failed call leaves no old tags behind.
  objects.RemoveAll();
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Object>(object);
  if (!found) return;
  std::vector<int> tags;
  const ObjectType type = found->GetType();
  // The static_cast below relies on this test, so a type may be added here only if its class
  // derives from StructureObject. Occurrences are flattened into one list and missing members,
  // whose tag is 0, are left out: {5, 6} and {0, 8} give 5, 6, 8.
  if (type == ObjectTypeRectangularPattern || type == ObjectTypeCircularPattern || type == ObjectTypeMirror) {
    for (const std::vector<Object*>& occurrence : static_cast<const StructureObject*>(found)->GetStructureMembers()) {
      std::ranges::copy_if(TagsOf(occurrence), std::back_inserter(tags), [](int tag) { return tag != 0; });
    }
  } else if (const auto* const reference = dynamic_cast<const Reference*>(found)) {
    for (const Object* const user : reference->GetUsingObjects()) {
      const auto* const structure = dynamic_cast<const StructureObject*>(user);
      // A structure that uses the reference as its axis, direction or plane does not repeat it, so
      // it is left out.
      if (structure && !IsDefinedBy(*structure, *reference)) tags.push_back(TagOf(structure));
    }
  }
  ToHost(tags, &objects);
}

void ObjectGetTopLevelParents(EntryHandle& handle, int object, Array<int>& parents, ResultType& result) {
  ListOfStructure(handle, object, parents, result, [](const StaticStructureAnalyser& structure, Object& found) {
    std::vector<StructureObject*> top;
    structure.GetTopLevelParentsOfObject(found, top);
    return top;
  });
}

void ObjectGetTopLevelStructureMembers(EntryHandle& handle, int object, Array<int>& members, ResultType& result) {
  ListOfStructure(handle, object, members, result, [](const StaticStructureAnalyser& structure, Object&) {
    return structure.GetAllMembersOfStructure();
  });
}

// Groups of objects that the host holds rigid belong to the whole structure.
void StructureSetRigidObjectGroups(EntryHandle& handle, const Array<Array<int>>& groups, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  if (!entry) return;
  Interaction::ObjectGroups found;
  for (const Array<int>& group : groups) {
    found.push_back(entry.Get<Object>(group));
    // Tags that resolve to nothing are removed, but a group that becomes empty keeps its place in
    // the list.
    std::erase(found.back(), nullptr);
  }
  // The first object of the first group leads to the structure, so without one nothing is stored
  // and nothing is refused. The list itself is tested first because front() needs an element.
  if (found.empty() || found.front().empty()) return;
  const StaticStructureAnalyser structure(*found.front().front(), StructureAnalysisType::PersistentMirrors, *entry);
  // Of several top-level parents the one with the lowest ID is taken, which gives the groups a
  // single owner.
  StructureObject* const top = structure.GetTopLevelParentOfStructureWithLowestID();
  if (top) entry->SetRigidObjectGroups(top, found);
}

void StructureGetRigidObjectGroups(EntryHandle& handle, int object, Array<Array<int>>& groups, ResultType& result) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  Object* const found = FindMirrored(entry, object);
  if (found) GroupsToHost(entry->GetRigidObjectGroups(found), groups);
}

void StructureGetImpliedRigidObjectGroups(EntryHandle& handle, int object, Array<Array<int>>& groups,
                                          ResultType& result) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  Object* const found = FindMirrored(entry, object);
  if (!entry) return;
  // After this point the host sees an empty list unless groups are implied. An object without
  // given groups ends there without an error.
  groups.RemoveAll();
  const Interaction::ObjectGroups given = found ? entry->GetRigidObjectGroups(found) : Interaction::ObjectGroups();
  if (given.empty()) return;
  const StaticStructureAnalyser structure(*found, StructureAnalysisType::PersistentMirrors, *entry);
  const auto implied = structure.GetImpliedRigidObjectGroups(given, true);
  // Groups were given but none follow from them, which is an error, unlike having none given.
  if (implied.empty()) entry.Refuse(ResultTypeNotAllowed);
  GroupsToHost(implied, groups);
}

// A missing occurrence has as many missing members as the longest has members.
void StructureObjectGetMembers(EntryHandle& handle, int object, Array<int>& tags, ResultType& result) {
  tags.RemoveAll();
  const EntryScope entry(handle, result, ResultTypeNotFound);
  const auto* const found = entry.Find<StructureObject>(object, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  // The longest occurrence must be known before the first tag is written, hence two passes.
  // Occurrences {3, 4}, {} and {5, 6} give 3, 4, 0, 0, 5, 6, so the gap stays visible to the host.
  std::size_t longest = 0;
  for (const std::vector<Object*>& members : found->GetStructureMembers()) longest = std::max(longest, members.size());
  for (const std::vector<Object*>& members : found->GetStructureMembers()) {
    AppendToHost(members.empty() ? std::vector<int>(longest) : TagsOf(members), &tags);
  }
}

void StructureObjectGetLeafReferences(EntryHandle& handle, int object, Array<int>& tags, ResultType& result) {
  tags.RemoveAll();
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  const auto* const found = entry.Find<StructureObject>(object, ResultTypeNotFound, ResultTypeNotFound);
  if (!found) return;
  std::vector<Reference*> references;
  found->GetAllLeafReferences(references, false);
  ToHost(TagsOf(references), &tags);
}

// All or nothing. The second list holds what was made.
void StructureStandardise(EntryHandle& handle, int, Array<int>& first, Array<int>& second, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result), ResultTypeNotFound);
  if (!entry) return;
  if (entry->ConfigureHasBeenAttempted()) return entry.Refuse(ResultTypeConfigureAttempted);
  if (entry.IsStaged() || entry.IsCalledBack()) return;
  // Set before anything changes, so that a failure can be rolled back to this state. The mark is
  // deleted at the end in both outcomes.
  const int mark = entry->CreateMark();
  StandardisedStructures done;
  const bool isDone = StandardiseStructure(*entry, done);
  // Tags are taken before a possible roll back, because objects made since the mark may not exist
  // after it.
  ToHost(TagsOf(done.changed), &first);
  ToHost(TagsOf(done.created), &second);
  if (!isDone) {
    entry->RollToMark(mark);
    entry.Refuse(ResultTypeFailed);
  }
  entry->DeleteMark(mark);
}

int CreateMirror(EntryHandle& handle, int planeReference, const Array<int>& side1, const Array<int>& side2,
                 ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const std::vector<Object*> first = entry.Get<Object>(side1), second = entry.Get<Object>(side2);
  auto* const plane = entry.Get<Reference>(planeReference);
  // The reference has to resolve to a geometric plane; an axis or another shape is not enough.
  const bool isPlane = plane && GeometryData(plane->GetRefDefPair()).GetType() == GeometricFindGeometryTypePlane;
  // The sides are matched in number, so both need the same length. An earlier error in result also
  // ends here, and every cause is reported as ResultTypeFailed.
  if (result || !isPlane || first.size() != second.size() || !std::ranges::all_of(first, CanBeMirrored) ||
      !std::ranges::all_of(second, CanBeMirrored)) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  const auto* const mirror = Mirror::Create(entry, plane, first, second, result);
  return result ? 0 : TagOf(mirror);
}

int MirrorGetObjects(EntryHandle& handle, int mirror, int& planeReference, Array<int>& side1, Array<int>& side2,
                     ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  // An error that was already in result is turned into ResultTypeFailed before the mirror is
  // looked up.
  if (result) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  const auto* const found = entry.Find<Mirror>(mirror, ResultTypeFailed, ResultTypeFailed);
  if (!found) return 0;
  // A mirror without a plane reference leaves planeReference as the caller set it, and the sides
  // are still listed.
  if (const Reference* const plane = found->GetMirrorPlaneReference()) planeReference = TagOf(plane);
  ToHost(TagsOf(found->GetSide1Objects()), &side1);
  ToHost(TagsOf(found->GetSide2Objects()), &side2);
  return side2.GetSize();
}

}  // namespace VOVERAD019::Implementation
