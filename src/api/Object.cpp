/*
 * Entry points for tagged objects of whatever kind: listing, types, ids, application data, found
 * data, users and destruction. Apart from ObjectIsSatisfied, which only forwards, calls given an
 * EntryHandle work through an EntryScope, while those given an Interface go through
 * FindInteraction and write result themselves. An object has two numbers, the tag that lookups
 * normally take and the id that TaggedEntitySetId can change. After a failed lookup the calls fall
 * back to 0, false, null or ObjectTypeUnknown, so result has to be read beside the answer.
 */
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/base/RelationBindableObject.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundData.h"
#include "relations/Relation.h"

namespace VOVERAD019::Implementation {
namespace {

// Lists the registered objects that a test accepts, in the order of their tags.
template <class Accepts>
int ListObjects(EntryHandle& handle, Array<int>* tags, ResultType& result, Accepts accepts) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  std::vector<int> found;
  // The test runs while the registry is being walked, so it must not register or destroy objects.
  for (const auto& [tag, object] : entry->GetTagManager()->GetTaggedEntities()) {
    if (accepts(*object)) found.push_back(tag);
  }
  ToHost(found, tags);
  return static_cast<int>(found.size());
}

const FoundData* GetFoundData(TaggedEntity* object) {
  if (const auto* const relation = dynamic_cast<Relation*>(object)) return relation->GetFoundData();
  if (const auto* const members = dynamic_cast<EquivalenceClass*>(object)) return members->GetFoundData();
  // This cast isn't checked, so the object must be a dimension once the two casts above have
  // failed. ObjectGetFoundData makes sure of the type before it calls.
  return static_cast<Dimension*>(object)->GetFoundData();
}

// The lookup by tag for calls that have no EntryScope. A missing interaction ends in
// ResultTypeNotFound too, in place of a code that FindInteraction may have set.
TaggedEntity* FindObject(Interface& iface, int object, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  TaggedEntity* const found = interaction ? interaction->GetTagManager()->FindTaggedEntityFromTag(object) : nullptr;
  if (!found) result = ResultTypeNotFound;
  return found;
}

// References go when nothing uses them. The others are lent to the callbacks of the host.
bool IsDestroyedByHost(ObjectType type) {
  switch (type) {
    case ObjectTypeReference:
    case ObjectTypeFoundRelationshipInformation:
    case ObjectTypeRPFInformation:
    case ObjectTypeFeatureProcedureRecreateCallbackInformation:
    case ObjectTypeMappingData:
      return false;
    // A type not listed above may be destroyed, so a new type that the host must leave alone has
    // to be added to the list.
    default:
      return true;
  }
}

}  // namespace

void DestroyObject(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Object>(object);
  if (!found) return;
  // The type is judged first, so CanDestroyObject is asked only about types open to the host. The
  // codes differ: ResultTypeNotFound for the type, ResultTypeFailed for an object that can't go
  // now.
  if (!IsDestroyedByHost(found->GetType())) {
    entry.Refuse(ResultTypeNotFound);
  } else if (!entry->CanDestroyObject(found)) {
    entry.Refuse(ResultTypeFailed);
  } else {
    found->Destroy();
  }
}

// Those of loops stay with their loops.
void DestroyUnusedReferences(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  // The set is a local one, so destroying references inside the loop doesn't disturb the walk.
  const std::set<Reference*, TaggedEntityPtrLessThan> references = entry->GetAllReferences();
  for (Reference* const reference : references) {
    // One reason is enough to keep a reference: an object uses it, the operations manager has an
    // index for its tag, it is selected, or its behaviour is positioning.
    const bool isWanted = reference->GetObjectCount() > 0 ||
                          entry->GetOperationsManager()->GetIndex(reference->GetTag()) != OperationsManager::kNone ||
                          entry->GetSelectionManager().IsReferenceSelected(reference) ||
                          reference->GetBehaviour() == ReferenceBehaviourPositioning;
    if (!isWanted) reference->Destroy();
  }
}

ObjectType GetObjectType(EntryHandle& handle, int tag, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return ObjectTypeUnknown;
  // The interaction's own tag is answered before the lookup among the tagged entities.
  if (tag == entry->GetTag()) return ObjectTypeInteraction;
  const auto* const object = entry.Get<TaggedEntity>(tag);
  return object ? object->GetType() : ObjectTypeUnknown;
}

int GetObjectsOfType(EntryHandle& handle, ObjectType type, Array<int>* tags, ResultType& result) {
  return ListObjects(handle, tags, result, [type](const TaggedEntity& object) { return object.GetType() == type; });
}

int GetAllTaggedEntities(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  return ListObjects(handle, tags, result, [](const TaggedEntity&) { return true; });
}

void ObjectSetApplicationData(EntryHandle& handle, int object, long long data, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Object>(object);
  // The casts here and in the getter keep all 64 bits: -1 is stored as 18446744073709551615 and
  // reads back as -1.
  if (found) found->SetApplicationData(static_cast<std::uint64_t>(data));
}

long long ObjectGetApplicationData(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Object>(object);
  // Stored data can be 0 as well, so only result tells a missing object from an empty value.
  return found ? static_cast<long long>(found->GetApplicationData()) : 0;
}

void ObjectSetApplicationString(EntryHandle& handle, int object, const char* text, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Object>(object);
  if (found) found->SetApplicationString(text);
}

const char* ObjectGetApplicationString(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Object>(object);
  // No copy is made here; the host gets the pointer that the object hands out.
  return found ? found->GetApplicationString() : nullptr;
}

void ObjectSetApplicationProperty(EntryHandle& handle, int object, int property, bool on, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Object>(object);
  if (!found) return;
  if (on) {
    found->SetApplicationProperty(property);
  } else {
    found->RemoveApplicationProperty(property);
  }
}

bool ObjectHasApplicationProperty(EntryHandle& handle, int object, int property, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Object>(object);
  return found && found->HasApplicationProperty(property);
}

int ObjectGetId(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<TaggedEntity>(object);
  return found ? found->GetId() : 0;
}

int ObjectFindFromId(EntryHandle& handle, int id, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int tag = TagOf(entry->FindTaggedEntityById(id));
  if (!tag) entry.Refuse(ResultTypeNotFound);
  // The tag is held back unless result stands at success, so another code in result gives 0 even
  // when the id was found.
  return result == ResultTypeSuccess ? tag : 0;
}

int ObjectGetFoundData(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<TaggedEntity>(object);
  if (!found) return 0;
  const ObjectType type = found->GetType();
  // Other types answer 0 with no refusal here, whereas one of these three without found data is
  // refused below.
  if (type != ObjectTypeRelation && type != ObjectTypeEquivalenceClass && type != ObjectTypeDimension) return 0;
  const int data = TagOf(GetFoundData(found));
  if (!data) entry.Refuse(ResultTypeFailed);
  return data;
}

// The objects that use a reference, or the relations that anything else is bound to.
int ObjectGetUsers(EntryHandle& handle, int object, Array<int>* users, ResultType& result) {
  const EntryScope entry(handle, result);
  // Emptied before the lookup, so a failed call doesn't leave the host with the users of an
  // earlier one.
  if (users) users->RemoveAll();
  auto* const found = entry.Find<TaggedEntity>(object);
  if (!found) return 0;
  std::vector<int> tags;
  if (const auto* const reference = dynamic_cast<ReferenceBase*>(found)) {
    const std::vector<Object*> objects = reference->GetObjects();
    tags = TagsOf(objects);
  } else if (const auto* const bindable = dynamic_cast<RelationBindableObject*>(found)) {
    tags = TagsOf(bindable->GetBoundRelations());
  } else {
    // Goes on with an empty list, so the count is 0 beside the code.
    entry.Refuse(ResultTypeNotFound);
  }
  ToHost(tags, users);
  return static_cast<int>(tags.size());
}

bool ObjectIsSatisfied(EntryHandle& handle, int object, ResultType& result) {
  return DebugIsObjectSatisfied(handle, object, result);
}

int GetTagFromId(Interface& iface, int entityId, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return 0;
  const int tag = TagOf(interaction->FindTaggedEntityById(entityId));
  if (!tag) result = ResultTypeNotFound;
  return tag;
}

int TaggedEntityGetId(Interface& iface, int object, ResultType& result) {
  const TaggedEntity* const found = FindObject(iface, object, result);
  return found ? found->GetId() : 0;
}

int TaggedEntityGetIdAgain(Interface& iface, int object, ResultType& result) {
  return TaggedEntityGetId(iface, object, result);
}

// Files name objects by their ids.
bool TaggedEntitySetId(Interface& iface, int object, int entityId, ResultType& result) {
  TaggedEntity* const found = FindObject(iface, object, result);
  if (!found) return false;
  const TaggedEntity* const holder = found->GetInteraction()->FindTaggedEntityById(entityId);
  // Zero is no valid id, and two objects may not share one. With ids 7 and 9 in use, the holder of
  // 7 can't take 9, but setting 7 on it again succeeds.
  if (entityId == 0 || (holder && holder != found)) {
    result = ResultTypeFailed;
    return false;
  }
  // The notice goes out while the object still has its old id, and the interaction hears of the
  // new id last, once the object bears it.
  found->NotifyModified();
  found->SetId(entityId);
  found->GetInteraction()->UpdateNextEntityId(entityId, false);
  return true;
}

}  // namespace VOVERAD019::Implementation
