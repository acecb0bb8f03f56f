/*
 * Reads and writes equivalence classes in snapshots with the same code for both directions, and
 * gives classes an order for comparison. DoIO handles a class that lives in an interaction:
 * members found by id are set at once, and the others leave a null place in the class and an entry
 * in the id maps of the io object. JoinWaitingClasses later takes such an entry, fills the place
 * and then attaches the redundant pairs that waited with it. A copy from before a find does not
 * wait: its members and users must be found at once. Compare works on the same fields.
 */
#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "common/Comparison.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundData.h"
#include "relations/FoundDataMember.h"

// Classes in snapshots, and their comparison. A member may be written after the class that has it.

namespace VOVERAD019 {

class EquivalenceClass::Stored {
 public:
  // A copy names all by their own ids, and they are known already. It has no interaction itself.
  Stored(SnapshotXMLIO& io, EquivalenceClass& owner, Interaction* interaction, bool isCopy)
      : io_(io), owner_(owner), fields_(owner.fields_), interaction_(interaction), isCopy_(isCopy) {}

  bool DoIOMembers() {
    const SnapshotXMLElementScope element(io_, "MemberArray");
    if (!element) return false;
    std::vector<Member> members = ToStored(fields_.members);
    // A host can put references into any class, but the reader takes them only in identical ones.
    if (!owner_.IsIdenticalClass())
      std::erase_if(members, [](const Member& member) { return member.kind == kKinds[0]; });
    if (!io_.DoIOList("Member", members, [this](Member& member) { return DoIOMember(member); })) return false;
    if (!io_.IsReading()) return true;
    // Must come before the places are counted: ids 7, 9, 7 become 7, 9 and give two places, and
    // the index noted for a waiting member is one in this shortened list.
    RemoveRepeated(members);
    // Null marks a place that is still waited for. JoinWaitingClasses refuses a place that is
    // filled or out of range, so the full length is needed from the start.
    fields_.members.assign(members.size(), nullptr);
    for (int i = 0; i < std::ssize(members); ++i) {
      Object* const known = Find(members[i]);
      if (!known) {
        io_.AddIdMapEntry(owner_.GetId(), members[i].id, members[i].instance, i);
      } else if (ObjectCast<Reference>(known) && !owner_.IsIdenticalClass()) {
        return false;
      } else {
        owner_.SetMember(i, known);
      }
    }
    return true;
  }

  // Older files have lists, each with the pair of a member in front of those that it stands for.
  bool ReadOlderRedundantGroups() {
    std::vector<std::vector<RefDefPair>> lists;
    if (!io_.DoIORefDefPairArrayArray(interaction_, "RefDefPairArrayArray", "RefDefPairArray", "RefDefPair", lists) ||
        lists.empty()) {
      return true;
    }
    if (!owner_.IsIdenticalClass()) return false;
    // Pairs name entities while groups are keyed by members, so this leads from one to the other.
    // References without a valid entity stay out, and a list led by such an entity is passed over.
    std::map<int, Object*> memberOfEntity;
    for (Object* const member : fields_.members) {
      const auto* const reference = ObjectCast<Reference>(member);
      if (reference && BXUtils().EntityIsValid(reference->GetEntityTag())) {
        memberOfEntity[reference->GetEntityTag()] = member;
      }
    }
    // The fronts are gathered first, because a pair that leads a list of its own is not redundant
    // elsewhere. Lists {A, B, C} and {B, D} give the fronts A and B, so A gets C alone and B gets
    // D. The same test keeps a front out of its own group.
    std::set<RefDefPair, RefDefPairLessThan> inFront;
    for (const std::vector<RefDefPair>& list : lists) {
      if (!list.empty()) inFront.insert(list.front());
    }
    for (const std::vector<RefDefPair>& list : lists) {
      const auto member = list.empty() ? memberOfEntity.end() : memberOfEntity.find(list.front().entity);
      if (member == memberOfEntity.end()) continue;
      std::ranges::copy_if(list, std::back_inserter(fields_.redundant[member->second]),
                           [&inFront](const RefDefPair& pair) { return !inFront.contains(pair); });
    }
    return true;
  }

  // Older files have none.
  bool DoIORedundantGroups() {
    // An empty map writes no element. A reader then finds none and sets isRedundancyKnown to
    // false, so Compare leaves the groups out.
    if (!io_.IsReading() && fields_.redundant.empty()) return true;
    const SnapshotXMLElementScope element(io_, "trueMemberToRedundantGroupsMap");
    fields_.isRedundancyKnown = static_cast<bool>(element);
    if (!element) return io_.IsReading();
    // Drops what ReadOlderRedundantGroups may have filled, so the newer form wins when a file has
    // both.
    if (io_.IsReading()) fields_.redundant.clear();
    std::vector<std::pair<Member, std::vector<RefDefPair>>> groups;
    for (const auto& [member, pairs] : fields_.redundant) {
      groups.emplace_back(ToStored({static_cast<Object*>(member)}).front(), GetLive(pairs));
    }
    const bool isDone = io_.DoIOList("mapElement", groups, [this](auto& group) {
      {
        // The inner braces end both elements before the pairs come, which stand beside the list
        // and not inside it.
        const SnapshotXMLElementScope list(io_, "SingletonList");
        const SnapshotXMLElementScope member(io_, "TrueMember");
        if (!list || !member || !DoIOMember(group.first)) return false;
      }
      return io_.DoIORefDefPairArray(interaction_, "RedundantGroup", "RedundantRDP", group.second);
    });
    if (!io_.IsReading()) return isDone;
    // Groups that cannot be read in full do not fail the class: the flag goes false, and whatever
    // arrived is still taken over.
    fields_.isRedundancyKnown = isDone;
    for (const auto& [member, pairs] : groups) {
      if (Object* const known = Find(member)) {
        if (owner_.HasMember(known)) fields_.redundant[known] = pairs;
      } else if (!isCopy_) {
        // Waits under the same ids as the place of the member, so JoinWaitingClasses can attach
        // the pairs once it has set the member. A copy drops them instead, as it joins nothing
        // later.
        io_.AddIdListMapEntry(owner_.GetId(), member.id, member.instance, pairs);
      }
    }
    return true;
  }

  // Unlike DoIOMembers, this leaves nothing waiting: one id that finds no object fails the read,
  // with the objects before it already in the vector. The instance is not looked at, since a copy
  // names an EquivalenceClassReference by its own id.
  bool DoIOKnownObjects(const char* listName, const char* elementName, std::vector<Object*>& objects) {
    std::vector<Member> known = ToStored(objects);
    const SnapshotXMLElementScope element(io_, listName);
    if (!element || !io_.DoIOList(elementName, known, [this](Member& member) { return DoIOMember(member); })) {
      return false;
    }
    if (!io_.IsReading()) return true;
    objects.clear();
    for (const Member& member : known) {
      auto* const object = io_.Find<Object>(interaction_, member.id);
      if (!object) return false;
      objects.push_back(object);
    }
    return true;
  }

 private:
  // By its kind and id. A class seen in an instance is named by both.
  struct Member {
    // Points into kKinds in every record made here, which lets DoIOMembers compare kinds by
    // address and not by text.
    const char* kind = kKinds[0];
    int id = 0;
    int instance = 0;
  };
  // The order counts: KindOf uses the result of a test as an index, so false must give the first
  // and true the second.
  static constexpr const char* kKinds[] = {"reference", "equivalenceClass", "equivalenceClassRef"};

  // What is still to be read can be waited for once.
  static void RemoveRepeated(std::vector<Member>& members) {
    std::set<std::pair<int, int>> seen;
    std::erase_if(members, [&seen](const Member& member) { return !seen.insert({member.id, member.instance}).second; });
  }

  static const char* KindOf(const Object* object) {
    if (ObjectCast<EquivalenceClassReference>(object)) return kKinds[2];
    return kKinds[ObjectCast<EquivalenceClass>(object) != nullptr];
  }

  // Takes the id of each entry, so none may be null: a class with places still waiting cannot be
  // written.
  std::vector<Member> ToStored(const std::vector<Object*>& members) const {
    std::vector<Member> stored;
    for (const Object* const member : members) {
      const auto* const seen = ObjectCast<EquivalenceClassReference>(member);
      if (seen && !isCopy_) {
        stored.push_back({kKinds[2], seen->GetEquivalenceClass()->GetId(), seen->GetInstance()->GetId()});
      } else {
        stored.push_back({KindOf(member), member->GetId()});
      }
    }
    return stored;
  }

  bool DoIOMember(Member& member) {
    if (!io_.IsReading()) {
      return io_.DoIOIDReference(member.kind, member.id) &&
             (!member.instance || io_.DoIOIDReference("instance", member.instance));
    }
    // The kind is not known beforehand, so the names are tried in order until one yields an id
    // other than zero. An id of zero at the end refuses the member.
    for (const char* const kind : kKinds) {
      member.kind = kind;
      if (io_.DoIOIDReference(kind, member.id) && member.id) break;
    }
    if (!io_.DoIOIDReference("instance", member.instance)) member.instance = 0;
    return member.id != 0;
  }

  // Null for what is still to be read, as every class seen in an instance is, and for what can be no member. The reader
  // waits for that in vain.
  Object* Find(const Member& member) const {
    if (member.instance) return nullptr;
    auto* const object = io_.Find<Object>(interaction_, member.id);
    return IsAnyOf<Reference, EquivalenceClass, EquivalenceClassReference>(object) ? object : nullptr;
  }

  // Without those that name nothing any more.
  std::vector<RefDefPair> GetLive(const std::vector<RefDefPair>& pairs) const {
    std::vector<RefDefPair> live;
    std::ranges::copy_if(pairs, std::back_inserter(live),
                         [this](const RefDefPair& pair) { return io_.CanNameEntity(pair.entity); });
    return live;
  }

  SnapshotXMLIO& io_;
  EquivalenceClass& owner_;
  Fields& fields_;
  // For a copy this differs from the interaction of the owner, which is null, so lookups have to
  // go through this one.
  Interaction* const interaction_;
  const bool isCopy_;
};

// The order matters: the type comes before the members, whose reading asks IsIdenticalClass, and
// the members before both forms of groups, which are keyed by them. Classes that wait for this one
// are joined last, when its own members and groups have been dealt with.
bool EquivalenceClass::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "EquivalenceClass");
  if (!element || !SerializableObject::DoIO(io) || !io.DoIOEnum("type", fields_.type)) return false;
  if (fields_.type == QOR::EquivalenceClassTypeSameProjection) {
    io.DoIO(fields_.projectionDirection, "ProjectionDirection", true);
  }
  if (!io.DoIOReferencePointer(GetInteraction(), "headReference", fields_.head)) return false;
  Stored stored(io, *this, GetInteraction(), false);
  return stored.DoIOMembers() && (!io.IsReading() || stored.ReadOlderRedundantGroups()) &&
         stored.DoIORedundantGroups() && (!io.IsReading() || JoinWaitingClasses(io, this, GetId(), 0));
}

// A copy from before a find: nothing knows it.
bool EquivalenceClass::DoIOPreFindCopy(Interaction* interaction, SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "EquivalenceClass");
  Stored stored(io, *this, interaction, true);
  const bool isDone = element && SerializableObject::DoIO(io) && io.DoIOEnum("type", fields_.type) &&
                      io.DoIOReferencePointer(interaction, "headReference", fields_.head);
  if (!isDone) return false;
  io.DoIO(fields_.projectionDirection, "ProjectionDirection", true);
  FoundData* data = GetFoundData();
  const bool isWhole = stored.DoIOKnownObjects("MemberArray", "Member", fields_.members) &&
                       stored.DoIOKnownObjects("UsingObjectArray", "Object", fields_.users) &&
                       io.DoIOReferencePointer(interaction, "foundData", data) &&
                       io.DoIOReferencePointer(interaction, "foundDataMember", fields_.foundDataMember);
  SetFoundData(data);
  return isWhole && stored.DoIORedundantGroups();
}

RollableReference EquivalenceClass::CreatePreFindCopyFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  RollableReference copy(new EquivalenceClass(nullptr, {}, {}));
  if (!static_cast<EquivalenceClass&>(*copy).DoIOPreFindCopy(interaction, io)) copy.reset();
  return copy;
}

// Fills places before groups, since a group is attached only where HasMember finds the member. If
// class 12 was read with class 40 missing at place 1, reading 40 finds class 12 and place 1 and
// sets members[1] there. A false return leaves the joins made so far.
bool EquivalenceClass::JoinWaitingClasses(SnapshotXMLIO& io, Object* member, int classId, int instanceId) {
  const auto find = [member, &io](int id) { return io.Find<EquivalenceClass>(member->GetInteraction(), id); };
  std::vector<int> classes, places;
  io.FindIdMapEntries(classId, instanceId, classes, places);
  for (std::size_t i = 0; i < classes.size(); ++i) {
    EquivalenceClass* const waiting = find(classes[i]);
    const bool isFree =
        waiting && places[i] < std::ssize(waiting->fields_.members) && !waiting->fields_.members[places[i]];
    if (!isFree) return false;
    waiting->SetMember(places[i], member);
    io.RemoveIdMapEntry(classes[i], classId, instanceId);
  }
  std::vector<std::vector<RefDefPair>> groups;
  io.FindIdListMapEntries(classId, instanceId, classes, groups);
  for (std::size_t i = 0; i < classes.size(); ++i) {
    EquivalenceClass* const waiting = find(classes[i]);
    if (!waiting || !waiting->HasMember(member)) return false;
    Groups& known = waiting->fields_.redundant;
    if (known.Find(member) != known.end()) return false;
    known[member] = groups[i];
    io.RemoveIdListMapEntry(classes[i], classId, instanceId);
  }
  return true;
}

EquivalenceClass* EquivalenceClass::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new EquivalenceClass(interaction, {}, {}), io) : nullptr;
}

// Users are compared by their number: they compare their members themselves.
int EquivalenceClass::CompareUsingObjectArrays(const std::vector<Object*>& a, const std::vector<Object*>& b,
                                               CompareMode mode, bool isStructural) {
  if (a.size() != b.size() || mode != CompareTypeAndId) return CompareNumbers(a.size(), b.size());
  std::vector<TaggedEntity*> mine(a.begin(), a.end()), theirs(b.begin(), b.end());
  if (!isStructural) return CompareObjectArrays(mine, theirs, mode);

  // The qualified call stays with the base comparison. A virtual one could enter
  // EquivalenceClass::Compare for a user, whose members include the class being compared, and go
  // round without end.
  const auto compare = [](TaggedEntity* first, TaggedEntity* second) {
    if (const int difference = first->TaggedEntity::Compare(second, CompareTypeAndId)) return difference;
    const auto *const one = ObjectCast<EquivalenceClass>(first), *const other = ObjectCast<EquivalenceClass>(second);
    if (one && other) {
      // Compared from left to right: of two classes of one type, the one without a head comes
      // first, however many users or members it has.
      const auto shape = [](const Fields& fields) {
        return std::tuple(fields.type, fields.head != nullptr, fields.users.size(), fields.members.size());
      };
      const auto order = shape(one->fields_) <=> shape(other->fields_);
      return order < 0 ? -1 : order > 0 ? 1 : 0;
    }
    const auto* const seen = ObjectCast<EquivalenceClassReference>(first);
    const auto* const otherSeen = ObjectCast<EquivalenceClassReference>(second);
    if (!seen || !otherSeen) return 0;
    const auto holders = [](const EquivalenceClassReference& reference) {
      const std::vector<EquivalenceClass*> classes = reference.GetEquivalenceClasses();
      return std::vector<Object*>(classes.begin(), classes.end());
    };
    // Goes one level down and ends there, because the holders are classes and are settled by their
    // shape.
    return CompareUsingObjectArrays(holders(*seen), holders(*otherSeen), CompareTypeAndId, true);
  };
  const auto isBefore = [&](TaggedEntity* first, TaggedEntity* second) { return compare(first, second) < 0; };
  std::ranges::stable_sort(mine, isBefore);
  std::ranges::stable_sort(theirs, isBefore);
  for (std::size_t i = 0; i < mine.size(); ++i) {
    if (const int difference = compare(mine[i], theirs[i])) return difference;
  }
  return 0;
}

int EquivalenceClass::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = ObjectCast<EquivalenceClass>(other);
  if (!that) return 1;
  const Fields& mine = fields_;
  const Fields& theirs = that->fields_;
  if (mine.type != theirs.type) return CompareNumbers(mine.type, theirs.type);
  const bool isNeighbour = GetInteraction() == that->GetInteraction();
  int difference = 0;
  // Classes of one interaction first ask for a result that is kept for the pair, and store theirs
  // at the end, which spares comparing the same pair again.
  if (isNeighbour && CompareGetObjectDifference(that, difference)) return difference;
  difference = CompareUsingObjectArrays(mine.users, theirs.users, mode, true);
  if (!difference && mode == CompareTypeAndId) difference = CompareObjectPointers(mine.head, theirs.head, mode);
  if (!difference) {
    std::vector<TaggedEntity*> members(mine.members.begin(), mine.members.end());
    std::vector<TaggedEntity*> others(theirs.members.begin(), theirs.members.end());
    difference = CompareObjectArrays(members, others, mode);
  }
  // A file from before groups were stored says nothing about them, and this must not count as a
  // difference.
  if (!difference && mine.isRedundancyKnown && theirs.isRedundancyKnown) {
    difference = CompareObjectRefDefPairMaps(mine.redundant, theirs.redundant, mode);
  }
  if (isNeighbour) CompareSetObjectDifference(that, difference);
  return difference;
}

}  // namespace VOVERAD019
