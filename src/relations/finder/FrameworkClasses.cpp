#include <algorithm>
#include <map>

#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/finder/FrameworkObjects.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"

// Members that share a property become an equivalence class, or join those that some of them are in.

namespace VOVERAD019 {
namespace {

// Two classes that cannot become one. Curves answer the same number.
constexpr auto kNotMerged = QOR::ResultTypeBaseCurveUnfit;

// The types that are classes come first, and have the numbers of their classes.
QOR::EquivalenceClassType ClassTypeOf(QOR::GeometricFindRelationshipType type) {
  return type == QOR::GeometricFindRelationshipTypeSameProjection ? QOR::EquivalenceClassTypeSameProjection
                                                                  : static_cast<QOR::EquivalenceClassType>(type);
}

// Projections are the same along one direction only.
bool FitsDirection(const EquivalenceClass& existing, const FoundRelationship& relationship) {
  return existing.GetClassType() != QOR::EquivalenceClassTypeSameProjection ||
         AreDirsEqual(existing.GetSameProjectionDirection(), relationship.GetSameProjectionDirection());
}

}  // namespace

bool FrameworkObjects::CreateOrGetEquivalenceClass(FoundRelationship& relationship) {
  if (!relationship.GetFrameworkObjects().empty()) return true;
  FoundRelationshipWorkRecord record(relationship);
  const Classes existing = GrowEquivalenceClassMembers(record);
  EquivalenceClass* made = nullptr;
  if (!CreateOrMergeEquivalenceClass(record, existing, made)) return false;
  if (!made) return true;

  if (!made->IsDangling()) {
    made->ClearRedundantGroups();
    made->IsIdenticalClass() ? AddRedundantGroupsOfIdenticalClass(*made, record) : AddRedundantGroups(*made, record);
  }
  if (existing.empty()) RecordCreated({made});
  for (FoundRelationship* const contributor : record.relationships) contributor->AddFrameworkObjects({made});
  return true;
}

// Members.

// While an operation is configured, the members of each class that it meets bring in what they are related to.
FrameworkObjects::Classes FrameworkObjects::GrowEquivalenceClassMembers(FoundRelationshipWorkRecord& record) {
  std::set<FoundRelationshipMember> redundant;
  if (record.origin.IsRedundant()) redundant = record.seenMembers;
  Classes existing;
  while (!record.pendingMembers.empty()) {
    const Classes met = AddPendingMembers(record, redundant);
    for (EquivalenceClass* const found : met) {
      if (std::ranges::find(existing, found) == existing.end()) existing.push_back(found);
    }
    if (!finder_.GetConfigureManager()) break;

    Pairs present;
    for (const EquivalenceClass* const found : met)
      std::ranges::copy(found->GetAllReferences(), std::back_inserter(present));
    CompleteClassMembers(record, record.CollectUncovered(present), redundant);
  }
  return existing;
}

// Answers the classes that hold one of them.
FrameworkObjects::Classes FrameworkObjects::AddPendingMembers(FoundRelationshipWorkRecord& record,
                                                              const std::set<FoundRelationshipMember>& redundant) {
  std::vector<Object*> added;
  const Members pending = std::exchange(record.pendingMembers, {});
  const auto counts = [&redundant](const FoundRelationshipMember& member) {
    return !redundant.contains(member) && member.IsEffective();
  };
  Pairs entities;  // of classes in the making: they all get references
  for (const FoundRelationshipMember& member : pending) {
    const FoundRelationship* const nested = counts(member) ? member.GetMemberRelationship() : nullptr;
    if (!nested || !nested->GetFrameworkObjects().empty() || nested->IsRedundant()) continue;
    for (const FoundRelationshipMember& inner : nested->GetMembers()) {
      if (inner.GetMemberData() && inner.IsEffective()) entities.push_back(*inner.GetMemberData());
    }
  }
  Reference::CreateAll(interaction_, entities);
  for (const FoundRelationshipMember& member : pending) {
    if (!counts(member) && !IsMemberOfExistingClass(member, record.origin)) continue;
    bool isCreated = false;
    Object* const object = GetOrCreateEquivalenceClassMember(member, isCreated);
    if (object && !record.knownMemberObjects.contains(object->GetTag())) added.push_back(object);
    if (object) record.AddMemberObject(object);
    if (object && isCreated) record.createdMemberObjects.push_back(object);
    std::ranges::copy(member.GetRefDefPairs(), std::back_inserter(record.coveredPairs));
  }
  Classes classes = EquivalenceClass::FindExistingEquivalenceClasses(added, ClassTypeOf(record.origin.GetType()));
  std::erase_if(classes, [&record](const EquivalenceClass* found) { return !FitsDirection(*found, record.origin); });
  return classes;
}

// What is redundant joins only a class that was there before the find, or that has nothing else.
bool FrameworkObjects::IsMemberOfExistingClass(const FoundRelationshipMember& member,
                                               const FoundRelationship& relationship) {
  const Classes classes = EquivalenceClass::FindExistingEquivalenceClasses(FindExistingObjectsForMember(member),
                                                                           ClassTypeOf(relationship.GetType()));
  const NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  return std::ranges::any_of(classes, [&](EquivalenceClass* found) {
    return FitsDirection(*found, relationship) && (objects.GetPreFindObject(found) || found->GetMembers().size() == 1);
  });
}

void FrameworkObjects::CompleteClassMembers(FoundRelationshipWorkRecord& record, const Pairs& pairs,
                                            std::set<FoundRelationshipMember>& redundant) {
  GeometricFinder& finder = *finder_.GetGeometricFinder();
  for (const RefDefPair& pair : pairs) {
    finder.CompleteSeed(pair, GeometricFinder::LevelOne::Off);
    finder_.UpdateRedundantData();
    const auto found = finder.GetRelationshipsOfType(pair, record.origin.GetType());
    if (found.empty()) continue;
    const std::size_t known = record.pendingMembers.size();
    record.AddRelationship(*found.front());
    if (found.front()->IsRedundant()) {
      redundant.insert(record.pendingMembers.begin() + static_cast<std::ptrdiff_t>(known), record.pendingMembers.end());
    }
  }
}

Object* FrameworkObjects::GetOrCreateEquivalenceClassMember(const FoundRelationshipMember& member, bool& isCreated) {
  bool existed = true;
  Object* object = nullptr;
  if (FoundRelationship* const nested = member.GetMemberRelationship()) {
    if (!CreateOrGetEquivalenceClass(*nested) || nested->GetFrameworkObjects().size() != 1) return nullptr;
    object = nested->GetFrameworkObjects().front();
    if (Instance* const instance = member.GetMemberInstance()) {
      QOR::ResultType refused{};
      object = EquivalenceClassReference::Create(interaction_, static_cast<EquivalenceClass*>(object), instance,
                                                 &refused, &existed);
    }
  } else {
    const RefDefPair& pair = *member.GetMemberData();
    object = Reference::Create(interaction_, pair.entity, pair.instance, nullptr, &existed);
  }
  isCreated = object && !existed;
  return object;
}

// Objects that stand for the member already; nothing is made.
std::vector<Object*> FrameworkObjects::FindExistingObjectsForMember(const FoundRelationshipMember& member) const {
  const FoundRelationship* const nested = member.GetMemberRelationship();
  if (!nested) {
    const RefDefPair& pair = *member.GetMemberData();
    Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
    return reference ? std::vector<Object*>{reference} : std::vector<Object*>();
  }
  const bool isClass = FoundRelationship::IsECRelationshipType(nested->GetType());
  // Redundant relationships are tried again with each seed: their large members are not gone through again.
  if (isClass && !member.GetMemberInstance() && nested->GetFrameworkObjects().size() == 1) {
    return nested->GetFrameworkObjects();
  }
  std::vector<Object*> below;
  for (const FoundRelationshipMember& inner : nested->GetMembers()) {
    const std::vector<Object*> own = FindExistingObjectsForMember(inner);
    below.insert(below.end(), own.begin(), own.end());
  }
  const Classes classes = EquivalenceClass::FindExistingEquivalenceClasses(
      below, isClass ? ClassTypeOf(nested->GetType()) : QOR::EquivalenceClassTypeIdentical);
  if (!member.GetMemberInstance()) return {classes.begin(), classes.end()};

  std::vector<Object*> seen;
  for (EquivalenceClass* const found : classes) {
    EquivalenceClassReference* const placed =
        BaseOf(interaction_)->FindEquivalenceClassReference(found, member.GetMemberInstance());
    if (placed && BaseOf(interaction_)->GetNonPersistentObjectManager().GetPreFindObject(placed)) {
      seen.push_back(placed);
    }
  }
  return seen;
}

// The class.

// The first of the existing classes takes the others in.
bool FrameworkObjects::CreateOrMergeEquivalenceClass(FoundRelationshipWorkRecord& record, const Classes& existing,
                                                     EquivalenceClass*& made) {
  if (existing.empty()) {
    if (!record.origin.IsRedundant() && !record.memberObjects.empty()) {
      QOR::ResultType refused{};
      made =
          EquivalenceClass::Create(interaction_, ClassTypeOf(record.origin.GetType()), record.memberObjects, refused);
    }
    if (!made) {
      record.DestroyCreatedMemberObjects();
    } else if (made->GetClassType() == QOR::EquivalenceClassTypeSameProjection) {
      made->SetSameProjectionDirection(record.origin.GetSameProjectionDirection());
    }
    return true;
  }
  made = existing.front();
  for (EquivalenceClass* const other : existing) {
    QOR::ResultType refused{};
    if (other != made && !made->Merge(other, refused)) return Fail(kNotMerged);
  }
  const std::set<Object*, TaggedEntityPtrLessThan> known(made->GetMembers().begin(), made->GetMembers().end());
  for (Object* const object : record.memberObjects) {
    if (object != made && !known.contains(object)) made->AddMember(object);  // its head may be a member below it
  }
  return true;
}

// Redundant members.

void FrameworkObjects::AddRedundantGroupsOfIdenticalClass(EquivalenceClass& made,
                                                          const FoundRelationshipWorkRecord& record) {
  std::map<RefDefPair, const RedundantGroup*, RefDefPairLessThan> groups;
  for (const FoundRelationshipMember& member : record.seenMembers) {
    if (!member.GetRedundantGroup()) continue;
    for (const RefDefPair& pair : member.GetRefDefPairs()) groups.emplace(pair, member.GetRedundantGroup().get());
  }
  for (Object* const member : made.GetMembers()) {
    const auto* const reference = ObjectCast<Reference>(member);
    if (!reference) continue;
    const auto group = groups.find(reference->GetRefDefPair());
    made.AddRedundantGroup(
        member, group == groups.end() ? Pairs() : FoundRelationshipMember::CollectRefDefPairs(group->second->members));
  }
  for (const auto& [pair, reference] : made.GetMembersWithReferences()) {
    finder_.SetRedundantRefDefPairOwningEC(pair, &made);
  }
}

namespace {

// Of each group one member is in the class; the others are redundant with it.
std::map<Object*, std::vector<RefDefPair>, TaggedEntityPtrLessThan> GetRedundantGroups(
    const EquivalenceClass& made, const FoundRelationshipWorkRecord& record) {
  std::map<Object*, std::vector<RefDefPair>, TaggedEntityPtrLessThan> redundant;
  std::vector<const RedundantGroup*> groups;
  std::set<const RedundantGroup*> used;
  for (const FoundRelationshipMember& member : record.seenMembers) {
    const RedundantGroup* const group = member.GetRedundantGroup().get();
    if (group && used.insert(group).second) groups.push_back(group);
  }
  if (groups.empty()) return redundant;

  std::map<RefDefPair, EquivalenceClass*, RefDefPairLessThan> nestedClasses;
  for (Object* const member : made.GetMembers()) {
    auto* const nested = ObjectCast<EquivalenceClass>(member);
    if (!nested) continue;
    for (const RefDefPair& pair : nested->GetAllReferences()) nestedClasses.emplace(pair, nested);
  }
  const auto findClass = [&nestedClasses](const FoundRelationshipMember& member) -> EquivalenceClass* {
    for (const RefDefPair& pair : member.GetRefDefPairs()) {
      const auto found = nestedClasses.find(pair);
      if (found != nestedClasses.end()) return found->second;
    }
    return nullptr;
  };
  for (const RedundantGroup* const group : groups) {
    const auto standing = std::ranges::find_if(group->members, findClass);
    if (standing == group->members.end()) continue;
    std::vector<RefDefPair>& pairs = redundant[findClass(*standing)];
    for (auto other = group->members.begin(); other != group->members.end(); ++other) {
      if (other == standing) continue;
      const std::vector<RefDefPair> own = other->GetRefDefPairs();
      pairs.insert(pairs.end(), own.begin(), own.end());
    }
  }
  return redundant;
}

}  // namespace

void FrameworkObjects::AddRedundantGroups(EquivalenceClass& made, const FoundRelationshipWorkRecord& record) {
  const std::map<Object*, Pairs, TaggedEntityPtrLessThan> groups = GetRedundantGroups(made, record);
  for (Object* const member : made.GetMembers()) {
    const auto group = groups.find(member);
    Pairs pairs = group == groups.end() ? Pairs() : group->second;
    if (const auto* const nested = ObjectCast<EquivalenceClass>(member)) {
      const Pairs own = nested->GetRedundantMembers();
      pairs.insert(pairs.end(), own.begin(), own.end());
    }
    made.AddRedundantGroup(member, pairs);
  }
}

}  // namespace VOVERAD019
