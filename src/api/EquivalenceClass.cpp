// Classes of what is the same, and their members. A member with an instance is a class as it is seen there.

#include "relations/EquivalenceClass.h"

#include <algorithm>
#include <set>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "api/InputChecks.h"
#include "api/WholeStep.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

// Null for a member that is none.
Object* FindOrMakeMember(const EntryScope& entry, int member, int instance) {
  if (!instance) return entry.Get<Object>(member);
  QOR::ResultType ignored{};
  return EquivalenceClassReference::Create(entry, entry.Get<EquivalenceClass>(member), entry.Get<Instance>(instance),
                                           &ignored);
}

int InstanceAt(const QOR::Array<int>* instances, int index) {
  return instances && index < instances->GetSize() ? instances->GetAt(index) : 0;
}

// One for each tag; false, with a code, at the first that gives none.
bool FindOrMakeMembers(const EntryScope& entry, const QOR::Array<int>& tags, const QOR::Array<int>* instances,
                       std::vector<Object*>& members) {
  for (int i = 0; i < tags.GetSize(); ++i) {
    members.push_back(FindOrMakeMember(entry, tags[i], InstanceAt(instances, i)));
    if (!members.back()) {
      entry.Refuse(QOR::ResultTypeFailed);
      return false;
    }
  }
  return true;
}

// A class would hold such a member wrongly, and a file would lose it. What else the check says is advice to the host.
bool IsFitMember(const EntryScope& entry, EquivalenceClassMemberAnalyser& analyser, int member, int instance) {
  QOR::ResultType result{};
  analyser.AddMember(entry.Get<Object>(member), instance ? entry.Get<Instance>(instance) : nullptr, result);
  if (result != QOR::ResultTypeAlreadyMember && result != QOR::ResultTypeMemberTypeUnfit) return true;
  entry.Refuse(QOR::ResultTypeFailed);
  return false;
}

// Whether the one holds the other at any depth, or is it.
bool Holds(const EquivalenceClass* upper, const EquivalenceClass* lower) {
  return upper == lower || EquivalenceClassMemberAnalyser::IsExistingMembership(upper, lower, false);
}

// The classes among the users, with the instance in which each sees what it uses. Answers how many there are.
template <class Users>
int ListClasses(const Users& users, QOR::Array<int>* classes, QOR::Array<int>* instances) {
  std::vector<int> holders, places;
  for (Object* const user : users) {
    const auto* const seen = dynamic_cast<EquivalenceClassReference*>(user);
    const int holder = TagOf(seen ? seen->GetParentEquivalenceClass() : dynamic_cast<EquivalenceClass*>(user));
    if (!holder) continue;
    holders.push_back(holder);
    places.push_back(seen ? TagOf(seen->GetInstance()) : 0);
  }
  AppendToHost(holders, classes);
  AppendToHost(places, instances);
  return static_cast<int>(holders.size());
}

// Of a class or of a reference; the outputs are emptied also when it is neither.
int ListUsingClasses(const EntryScope& entry, const RollableEntity* used, QOR::Array<int>* classes,
                     QOR::Array<int>* instances) {
  if (classes) classes->RemoveAll();
  if (instances) instances->RemoveAll();
  if (const auto* const equivalenceClass = dynamic_cast<const EquivalenceClass*>(used)) {
    return ListClasses(equivalenceClass->GetUsingObjects(), classes, instances);
  }
  if (const auto* const reference = dynamic_cast<const Reference*>(used)) {
    return ListClasses(reference->GetUsingObjects(), classes, instances);
  }
  entry.Refuse(QOR::ResultTypeNotFound);
  return 0;
}

// Only a class of projections has a direction.
EquivalenceClass* FindProjection(const EntryScope& entry, int tag) {
  auto* const found = entry ? entry.Get<EquivalenceClass>(tag) : nullptr;
  if (found && found->GetClassType() == QOR::EquivalenceClassTypeSameProjection) return found;
  if (entry) entry.Refuse(QOR::ResultTypeNotFound);
  return nullptr;
}

// What an edit of a class may leave without members: itself, and what holds it at any level.
std::vector<EquivalenceClass*> WithAllAbove(EquivalenceClass* lowest) {
  std::vector<EquivalenceClass*> classes{lowest};
  for (std::size_t i = 0; i < classes.size(); ++i) {
    for (const auto& [parent, instance] : classes[i]->GetParents()) {
      if (!std::ranges::count(classes, parent)) classes.push_back(parent);
    }
  }
  return classes;
}

// An empty class says nothing.
void DestroyEmpty(const std::vector<EquivalenceClass*>& classes) {
  for (EquivalenceClass* const one : classes) {
    if (one->GetMembers().empty()) one->Destroy();
  }
}

}  // namespace
}  // namespace VOVERAD019

namespace VOVERAD019::Implementation {

using ClassOfMembers = VOVERAD019::EquivalenceClass;

int CreateEquivalenceClass(EntryHandle& handle, EquivalenceClassType type, const Array<int>& members,
                           const Array<int>* instances, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry || !IsNamed(entry, type)) return 0;
  EquivalenceClassMemberAnalyser analyser(type);
  std::set<std::pair<int, int>> named;
  for (int i = 0; i < members.GetSize(); ++i) {
    const int instance = InstanceAt(instances, i);
    if (!named.emplace(members[i], instance).second) entry.Refuse(ResultTypeFailed);
    if (result || !IsFitMember(entry, analyser, members[i], instance)) return 0;
  }
  std::vector<Object*> objects;
  if (!FindOrMakeMembers(entry, members, instances, objects)) return 0;
  return TagOf(ClassOfMembers::Create(entry, type, objects, result));
}

int GetEquivalenceClassCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(BaseOf(entry)->GetEquivalenceClasses().size()) : 0;
}

int GetEquivalenceClass(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(BaseOf(entry)->GetEquivalenceClasses(), index) : 0;
}

EquivalenceClassType EquivalenceClassGetType(EntryHandle& handle, int equivalenceClass, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  return found ? found->GetClassType() : EquivalenceClassTypeIdentical;
}

// Members.

int EquivalenceClassGetMembers(EntryHandle& handle, int equivalenceClass, Array<int>* members, Array<int>* instances,
                               ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  if (!found) return 0;
  std::vector<int> tags, places;
  for (Object* const member : found->GetMembers()) {
    const auto* const seen = dynamic_cast<EquivalenceClassReference*>(member);
    tags.push_back(seen ? TagOf(seen->GetEquivalenceClass()) : TagOf(member));
    places.push_back(seen ? TagOf(seen->GetInstance()) : 0);
  }
  if (members) {
    ToHost(tags, members);
    ToHost(places, instances);
  }
  return static_cast<int>(tags.size());
}

int EquivalenceClassGetRedundantMembers(EntryHandle& handle, int equivalenceClass, Array<int>* entities,
                                        Array<int>* instances, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  if (!found) return 0;
  if (instances) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  std::vector<int> tags;
  for (const RefDefPair& pair : found->GetRedundantMembers()) tags.push_back(pair.entity);
  AppendToHost(tags, entities);
  return static_cast<int>(tags.size());
}

// A class that holds itself would have no end.
void EquivalenceClassAddMember(EntryHandle& handle, int equivalenceClass, int member, int instance,
                               ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  if (!found) return;
  const Object* const known = EquivalenceClassMemberAnalyser::FindMemberFromTags(*entry, member, instance);
  if (known && found->HasMember(known)) return entry.Refuse(ResultTypeFailed);
  EquivalenceClassMemberAnalyser analyser(*found, true);
  if (!IsFitMember(entry, analyser, member, instance)) return;
  const auto* const nested = entry.Get<ClassOfMembers>(member);
  Object* const added = nested && Holds(nested, found) ? nullptr : FindOrMakeMember(entry, member, instance);
  if (!added || !found->AddMember(added)) entry.Refuse(ResultTypeFailed);
}

void EquivalenceClassRemoveMember(EntryHandle& handle, int equivalenceClass, int member, int instance,
                                  ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  if (!found) return;
  Object* const object = EquivalenceClassMemberAnalyser::FindMemberFromTags(*entry, member, instance);
  const std::vector<ClassOfMembers*> classes = WithAllAbove(found);
  if (!found->RemoveMember(object)) return entry.Refuse(ResultTypeFailed);
  DestroyEmpty(classes);
}

void EquivalenceClassMerge(EntryHandle& handle, int equivalenceClass, int otherClass, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const kept = entry.Find<ClassOfMembers>(equivalenceClass);
  auto* const merged = kept ? entry.Find<ClassOfMembers>(otherClass) : nullptr;
  if (!merged) return;
  if (Holds(kept, merged) || Holds(merged, kept)) return entry.Refuse(ResultTypeFailed);

  const ResultType refusal = DoWhole(*BaseOf(entry), [&] {
    ResultType code{};
    const std::vector<ClassOfMembers*> classes = WithAllAbove(merged);
    if (!kept->Merge(merged, code)) return code ? code : ResultTypeFailed;
    DestroyEmpty(classes);
    return ResultTypeSuccess;
  });
  if (refusal) entry.Refuse(refusal);
}

int EquivalenceClassSplit(EntryHandle& handle, int equivalenceClass, const Array<int>& members,
                          const Array<int>& instances, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  if (!found) return 0;
  std::vector<Object*> objects;
  for (int i = 0; i < members.GetSize(); ++i) {
    objects.push_back(
        EquivalenceClassMemberAnalyser::FindMemberFromTags(*entry, members[i], InstanceAt(&instances, i)));
  }
  const std::vector<ClassOfMembers*> classes = WithAllAbove(found);
  const ClassOfMembers* const made = found->Split(objects, result);
  if (made) DestroyEmpty(classes);
  return TagOf(made);
}

// The head, which names what the members have in common.

int EquivalenceClassGetHeadReference(EntryHandle& handle, int equivalenceClass, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  return found ? TagOf(found->GetHeadReference()) : 0;
}

int EquivalenceClassCreateHeadReference(EntryHandle& handle, int equivalenceClass, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<ClassOfMembers>(equivalenceClass);
  if (!found) return 0;
  if (found->GetMembers().empty()) {
    entry.Refuse(QOR::ResultTypeClassIsEmpty);
    return 0;
  }
  const int head = TagOf(found->GetOrMakeHeadReference());
  if (!head) entry.Refuse(ResultTypeFailed);
  return head;
}

// Classes above.

int EquivalenceClassGetUsingClasses(EntryHandle& handle, int classOrReference, Array<int>* classes,
                                    Array<int>* instances, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? ListUsingClasses(entry, entry.Get<Object>(classOrReference), classes, instances) : 0;
}

int EquivalenceClassGetUsingClassesBeforeFind(EntryHandle& handle, int classOrReference, Array<int>* classes,
                                              Array<int>* instances, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  if (classes) classes->RemoveAll();
  if (instances) instances->RemoveAll();
  auto* const object = entry.Get<Object>(classOrReference);
  const RollableEntity* const before =
      object ? BaseOf(entry)->GetNonPersistentObjectManager().GetPreFindObject(object) : nullptr;
  return before ? ListUsingClasses(entry, before, classes, instances) : 0;
}

// Projections.

void EquivalenceClassGetSameProjectionDirection(EntryHandle& handle, int equivalenceClass, double* direction,
                                                ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindProjection(entry, equivalenceClass);
  if (found) ToHost(found->GetSameProjectionDirection(), direction);
}

// It lies in the plane of the profiles.
void EquivalenceClassSetSameProjectionDirection(EntryHandle& handle, int equivalenceClass, const double* direction,
                                                ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = FindProjection(entry, equivalenceClass);
  if (!found) return;
  const Vec way = FromHost(direction);
  if (way.IsZero() || BaseOf(entry)->GetProfiles().empty()) return entry.Refuse(ResultTypeNotFound);
  Vec position;
  Dir normal, xDirection;
  BaseOf(entry)->GetProfiles().front()->GetPlaneDefinition(position, normal, xDirection);
  if (!AreDirsPerpendicular(Dir(way), normal)) return entry.Refuse(ResultTypeNotFound);
  found->SetSameProjectionDirection(Dir(way));
}

}  // namespace VOVERAD019::Implementation
