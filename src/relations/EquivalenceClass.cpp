/*
 * Keeps the member list of an equivalence class in step with the back links that members hold to
 * it. Link and Unlink do the two halves of that, and adding, replacing and removing go through
 * them; a class emptied by removal leaves the classes above, which can empty those in turn. Edits
 * such as AddMember call NotifyModified before they touch fields_, the one struct that CopyStateTo
 * and RestoreStateFrom assign whole. Beside the members, redundant groups map a member to the
 * pairs it stands for, and the getters towards the end expand or search them.
 */
#include "relations/EquivalenceClass.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/base/NamedObjects.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataMember.h"

// Members, and how a class comes and goes.

namespace VOVERAD019 {
namespace {

constexpr auto kMembersDoNotFit = QOR::InvalidityType(32);

}  // namespace

EquivalenceClass::EquivalenceClass(Interaction* interaction, QOR::EquivalenceClassType type,
                                   const std::vector<Object*>& members)
    : SerializableObject(interaction, QOR::ObjectTypeEquivalenceClass) {
  fields_.type = type;
  fields_.members = members;
  NotifyCreated();
}

EquivalenceClass::~EquivalenceClass() = default;

EquivalenceClass* EquivalenceClass::Create(Interaction* interaction, QOR::EquivalenceClassType type,
                                           const std::vector<Object*>& members, QOR::ResultType& result) {
  result = QOR::ResultTypeFailed;
  if (!interaction || members.empty()) return nullptr;
  auto* const made = new EquivalenceClass(interaction, type, members);
  // The constructor only stores the members; the back links are made here, once there is an object
  // to point to. What Link refuses, such as a loop reference, drops out of the list.
  std::erase_if(made->fields_.members, [made](Object* member) { return !made->Link(member); });
  made->RegisterWithInteraction();
  result = QOR::ResultTypeSuccess;
  return made;
}

// Links.

bool EquivalenceClass::Link(Object* member) {
  const auto* const reference = ObjectCast<ReferenceBase>(member);
  const bool isMember = reference ? !reference->IsLoopReference() : ObjectCast<EquivalenceClass>(member) != nullptr;
  if (!isMember) return false;
  member->AddUsingObject(this);
  if (auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
    // The class behind the reference must know it too: when that class runs empty,
    // LeaveUsingObjects finds the reference among its users and through it the classes to leave.
    seen->GetEquivalenceClass()->AddUsingObject(seen);
  }
  return true;
}

void EquivalenceClass::Unlink(Object* member) {
  if (member) member->RemoveUsingObject(this);
  if (auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
    seen->GetEquivalenceClass()->RemoveUsingObject(seen);
  }
}

void EquivalenceClass::AddUsingObject(Object* object) {
  NotifyModified();
  fields_.users.push_back(object);
}

void EquivalenceClass::RemoveUsingObject(Object* object) {
  const auto found = std::ranges::find(fields_.users, object);
  if (found == fields_.users.end()) return;
  NotifyModified();
  // Takes out one entry only. The list can hold an object twice, since Link enters a class
  // reference once for each class that takes it in, and each Unlink must undo just one of these.
  fields_.users.erase(found);
}

// Members.

bool EquivalenceClass::HasMember(const Object* object) const {
  return std::ranges::find(fields_.members, object) != fields_.members.end();
}

bool EquivalenceClass::AddMember(Object* member) {
  NotifyModified();
  if (!Link(member)) return false;
  fields_.members.push_back(member);
  return true;
}

bool EquivalenceClass::RemoveMember(Object* member) {
  const auto place = std::ranges::find(fields_.members, member);
  if (place == fields_.members.end()) return false;
  NotifyModified();
  fields_.members.erase(place);
  Unlink(member);
  fields_.redundant.Remove(member);
  // This can run up several levels: if A is the last member of B, and B the last of C, removing A
  // makes B leave C, and C its own users.
  if (fields_.members.empty()) LeaveUsingObjects();
  return true;
}

bool EquivalenceClass::ReplaceMember(Object* old, Object* replacement) {
  const auto place = std::ranges::find(fields_.members, old);
  if (place == fields_.members.end() || !replacement) return false;
  if (replacement == old) return true;
  NotifyModified();
  // The slot is overwritten in place, which keeps the order. Removing and adding instead could
  // empty the class for a moment and make it leave its parents.
  Unlink(old);
  *place = replacement;
  Link(replacement);
  if (fields_.redundant.empty()) return true;
  fields_.redundant.Remove(old);
  // Called without pairs for its side effect: in an identical class, the entity of the new member
  // leaves the groups of the others, as it is a true member now.
  AddRedundantGroup(replacement, {});
  return true;
}

void EquivalenceClass::SetMember(int index, Object* member) {
  fields_.members[index] = member;
  Link(member);
}

// An empty class says nothing; what it leaves empty goes the same way.
void EquivalenceClass::LeaveUsingObjects() {
  // A copy is needed, because RemoveMember in the parent unlinks this class and so erases from
  // fields_.users during the loop.
  const std::vector<Object*> users = fields_.users;
  for (Object* const user : users) {
    if (auto* const parent = ObjectCast<EquivalenceClass>(user)) {
      parent->RemoveMember(this);
    } else if (auto* const seen = ObjectCast<EquivalenceClassReference>(user)) {
      for (EquivalenceClass* const parent : seen->GetEquivalenceClasses()) parent->RemoveMember(seen);
    }
  }
  if (fields_.users.empty()) return;
  NotifyModified();
  fields_.users.clear();
}

// Life.

bool EquivalenceClass::RemoveAllMembers() {
  NotifyModified();
  // The list is emptied first, so the class already has no members while the links are undone; the
  // loop runs over the old list.
  for (Object* const member : std::exchange(fields_.members, {})) Unlink(member);
  fields_.redundant.clear();
  LeaveUsingObjects();
  return true;
}

void EquivalenceClass::Destroy() {
  static const std::vector<Instance*> none;
  const std::vector<Instance*>& instances = GetInteraction() ? BaseOf(GetInteraction())->GetInstances() : none;
  // Asked before the members and the head go, since the part is told by a reference of the class.
  // With a null part, the loop below skips no instance.
  const QORPart part = instances.empty() ? QORPart() : GetPart();
  RemoveAllMembers();
  DeleteHeadReference();
  for (Instance* const instance : instances) {
    if (part.IsNotNull() && !(instance->GetQORPart() == part)) continue;
    for (EquivalenceClassReference* const seen :
         BaseOf(GetInteraction())->FindInEquivalenceClassReferenceMap(this, instance)) {
      seen->Destroy();
    }
  }
  if (fields_.foundDataMember) fields_.foundDataMember->ClearQORObject();
  SerializableObject::Destroy();
}

void EquivalenceClass::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, fields_.members, fields_.head);
}

void EquivalenceClass::UseNamedObjects() {
  if (fields_.head) fields_.head->AddUsingObject(this);
}

void EquivalenceClass::RemoveReference(ReferenceBase* reference) {
  if (reference == fields_.head) {
    NotifyModified();
    reference->RemoveUsingObject(this);
    fields_.head = nullptr;
  }
  // For the head this changes nothing, as the head is not a member.
  RemoveMember(reference);
}

bool EquivalenceClass::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  EquivalenceClassMemberAnalyser analyser(fields_.type);
  analyser.SetIgnoreSameTypeParent(true);
  // Stops at the first member that is null, no valid object or refused by the analyser. The class
  // itself is then reported, once, however many members are bad. An empty class passes.
  const bool isValid = std::ranges::all_of(fields_.members, [&](Object* member) {
    if (!member || !BaseOf(GetInteraction())->CheckIsValidObject(member)) return false;
    QOR::ResultType ignored{};
    return analyser.AddMember(member, nullptr, ignored);
  });
  if (isValid) return true;
  invalid.push_back(this);
  types.push_back(kMembersDoNotFit);
  return false;
}

RollableReference EquivalenceClass::Clone() const { return FillCopy(new EquivalenceClass(nullptr, {}, {})); }

void EquivalenceClass::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<EquivalenceClass*>(&target)) copy->fields_ = fields_;
}

void EquivalenceClass::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const EquivalenceClass*>(&source)) fields_ = copy->fields_;
}

// A class that is seen in an instance knows that from the one that sees it there.
void EquivalenceClass::ReassignFrom(const RollableEntity& copy) {
  // Users and the find record belong to the live object and are put back after the copy; the old
  // members are needed to see which came and went.
  const std::vector<Object*> users = fields_.users, members = fields_.members;
  FoundDataMember* const record = fields_.foundDataMember;  // it ends by itself
  SerializableObject::ReassignFrom(copy);
  fields_.users = users;
  fields_.foundDataMember = record;
  DropGroupsOfOthers();
  // Only differences are passed on to the classes seen in instances. With class references a, b
  // before and b, c after, a is taken out and c entered; b stays as it is, or it would be listed
  // twice.
  for (Object* const member : members) {
    auto* const seen = HasMember(member) ? nullptr : ObjectCast<EquivalenceClassReference>(member);
    if (seen) seen->GetEquivalenceClass()->RemoveUsingObject(seen);
  }
  for (Object* const member : fields_.members) {
    auto* const seen = Contains(members, member) ? nullptr : ObjectCast<EquivalenceClassReference>(member);
    if (seen) seen->GetEquivalenceClass()->AddUsingObject(seen);
  }
}

void EquivalenceClass::ChangeAlike(const EquivalenceClass& before, const EquivalenceClass& now) {
  SerializableObject::RestoreStateFrom(now);
  FollowChange(fields_.members, before.fields_.members, now.fields_.members);
  FollowChange(fields_.users, before.fields_.users, now.fields_.users);
  // If the head is the same in both states, this copy keeps its own, even where that is another
  // one.
  if (now.fields_.head != before.fields_.head) fields_.head = now.fields_.head;
  fields_.projectionDirection = now.fields_.projectionDirection;
  DropGroupsOfOthers();
}

void EquivalenceClass::DropGroupsOfOthers() {
  if (fields_.redundant.empty()) return;
  const std::set<const TaggedEntity*> members(fields_.members.begin(), fields_.members.end());
  std::erase_if(fields_.redundant, [&](const auto& group) { return !members.contains(group.first); });
}

void EquivalenceClass::SetSameProjectionDirection(const Dir& direction) {
  if (AreDirsEqual(direction, fields_.projectionDirection)) return;
  NotifyModified();
  fields_.projectionDirection = direction;
}

void EquivalenceClass::SetFoundDataMember(FoundDataMember* member) {
  if (member == fields_.foundDataMember) return;
  NotifyModified();
  // A record is told only when another takes its place; null just forgets it.
  if (fields_.foundDataMember && member) fields_.foundDataMember->ClearQORObject();
  fields_.foundDataMember = member;
}

// Redundant members.

namespace {

void RemoveOwn(std::vector<RefDefPair>& pairs, int entity) {
  // The null instance limits this to the entity in its own part: the same entity seen in an
  // instance stays in the group.
  const auto found = std::ranges::find(pairs, RefDefPair{entity, nullptr});
  if (found != pairs.end()) pairs.erase(found);
}

}  // namespace

// A true member is redundant nowhere.
void EquivalenceClass::AddRedundantGroup(Object* member, const std::vector<RefDefPair>& pairs) {
  if (member == fields_.head) return;  // it is no member itself
  // A dangling class takes no new pairs, but an empty list passes, so that ReplaceMember can still
  // clean the other groups.
  if (!pairs.empty() && IsDangling()) return;
  NotifyModified();
  const auto* const own = ObjectCast<Reference>(member);
  if (!IsIdenticalClass() || !own) {
    std::vector<RefDefPair>& group = fields_.redundant[member];
    group.insert(group.end(), pairs.begin(), pairs.end());
    return;
  }
  const int entity = own->GetEntityTag();
  for (auto& [other, group] : fields_.redundant) RemoveOwn(group, entity);
  const auto isTrueMember = [this](const RefDefPair& pair) {
    return std::ranges::any_of(fields_.members, [&](const Object* object) {
      const auto* const reference = ObjectCast<Reference>(object);
      return reference && reference->GetRefDefPair() == pair;
    });
  };
  // For a member with entity 10, beside a true member 12, the pairs 10, 12 and 15 without
  // instances add only 15. Entity 10 is left out with any instance, but 12 only when its instance
  // matches too.
  std::ranges::copy_if(pairs, std::back_inserter(fields_.redundant[member]),
                       [&](const RefDefPair& pair) { return pair.entity != entity && !isTrueMember(pair); });
}

void EquivalenceClass::ClearRedundantGroups() {
  NotifyModified();
  fields_.redundant.clear();
}

std::vector<RefDefPair> EquivalenceClass::GetRedundantMembers() const {
  std::vector<RefDefPair> pairs;
  if (fields_.redundant.empty() || IsDangling()) return pairs;
  // Going by the members, not by the map, gives the pairs in member order and passes over groups
  // that stand for no member.
  for (Object* const member : fields_.members) {
    const auto group = fields_.redundant.Find(member);
    if (group != fields_.redundant.end()) pairs.insert(pairs.end(), group->second.begin(), group->second.end());
  }
  return pairs;
}

std::vector<RefDefPair> EquivalenceClass::GetRedundantMembersOfReference(Reference* reference) const {
  std::vector<RefDefPair> pairs{reference->GetRefDefPair()};
  const auto group = fields_.redundant.Find(reference);
  // Without a group the reference's own pair comes back unchecked; with one, the validity test
  // below covers that pair as well.
  if (group == fields_.redundant.end()) return pairs;
  pairs.insert(pairs.end(), group->second.begin(), group->second.end());
  std::erase_if(pairs, [](const RefDefPair& pair) { return !BXUtils().EntityIsValid(pair.entity); });
  return pairs;
}

std::vector<std::pair<RefDefPair, Reference*>> EquivalenceClass::GetMembersWithReferences() const {
  std::vector<std::pair<RefDefPair, Reference*>> pairs;
  const bool hasGroups = IsIdenticalClass() && !fields_.redundant.empty();
  for (Object* const member : fields_.members) {
    auto* const reference = ObjectCast<Reference>(member);
    if (!reference) continue;
    for (const RefDefPair& pair :
         hasGroups ? GetRedundantMembersOfReference(reference) : std::vector{reference->GetRefDefPair()}) {
      // Repeats the validity test for members that have no group while others do. When the class
      // has no groups at all, pairs pass untested.
      if (!hasGroups || BXUtils().EntityIsValid(pair.entity)) pairs.emplace_back(pair, reference);
    }
  }
  return pairs;
}

std::vector<RefDefPair> EquivalenceClass::GetMembersIncludingRedundantForIdenticalECOnly() const {
  std::vector<RefDefPair> pairs;
  if (!IsIdenticalClass()) return pairs;
  for (const auto& [pair, reference] : GetMembersWithReferences()) pairs.push_back(pair);
  return pairs;
}

std::vector<RefDefPair> EquivalenceClass::GetMembersIncludingRedundantForSameCentreEC() const {
  std::vector<RefDefPair> pairs;
  if (fields_.type != QOR::EquivalenceClassTypeSameCentre) return pairs;
  for (Object* const member : fields_.members) {
    const auto* const identical = ObjectCast<EquivalenceClass>(member);
    // Direct members only: a class seen in an instance is a reference, not a class, and adds
    // nothing here.
    if (!identical) continue;
    const std::vector<RefDefPair> own = identical->GetMembersIncludingRedundantForIdenticalECOnly();
    pairs.insert(pairs.end(), own.begin(), own.end());
  }
  return pairs;
}

Object* EquivalenceClass::GetTrueMemberForRefDefPair(const RefDefPair& pair) const {
  Reference* const own = BaseOf(GetInteraction())->FindInReferenceMap(pair.entity, pair.instance);
  // Membership in any identical class will do, not only in this one. Otherwise the groups of this
  // class are searched, and the first member in order whose group holds the pair stands for it.
  if (own && std::ranges::any_of(own->GetEquivalenceClasses(), &EquivalenceClass::IsIdenticalClass)) return own;
  for (Object* const member : fields_.members) {
    const auto group = fields_.redundant.Find(member);
    if (group != fields_.redundant.end() && std::ranges::count(group->second, pair)) return member;
  }
  return nullptr;
}

}  // namespace VOVERAD019
