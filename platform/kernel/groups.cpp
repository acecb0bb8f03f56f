/*
 * Implements the calls on groups and their labels, on the free geometry of a part, on finding
 * entities by identifier and on application items. Writing calls run inside Change, so a refusal
 * halfway through a list takes back what the call had already done; reading calls run inside Ask.
 * An entity's place in a group is a record of its own, looked up by the pair of group and entity,
 * and that record carries the label.
 */
#include <algorithm>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Definitions.h"
#include "kernel/model/Labels.h"
#include "kernel/model/Lists.h"

using namespace kernel;

namespace {

// Topology below the body, its geometry, and other groups.
void RequireMembersIn(int part, std::span<const int> entities) {
  const Model& model = TheModel();
  for (const int entity : entities) {
    const Entity* const head = model.Head(entity);
    const int cls = ClassOf(model.At(entity));
    // Has to come before the next line, which reads through head. A missing entity gives
    // WrongEntity, while one of another body or of a class that cannot be a member gives
    // BadArgument.
    Require(head && cls != BX_CLASS_null, BX::Error::WrongEntity);
    Require(head->body == part && cls != BX_CLASS_body && cls != BX_CLASS_attrib);
  }
}

// All entities are checked before the first is added. Those already in the group are passed over,
// so they keep their membership record and its label.
void AddMembers(int group, int count, const int* given) {
  const std::span<const int> entities = Given(count, given);
  RequireMembersIn(TheModel().Get<Group>(group).body, entities);
  // A group may hold other groups of its body, but not itself.
  Require(std::ranges::find(entities, group) == entities.end());
  for (const int entity : entities) {
    if (!FindMembership(group, entity)) AddMember(group, entity);
  }
}

// Never returns 0, so callers can use the result at once. A dead entity is refused with
// WrongEntity, a live one that is not in the group with BadArgument.
int GetMembership(int group, int entity) {
  TheModel().Get<Group>(group);
  Require(TheModel().IsLive(entity), BX::Error::WrongEntity);
  const int membership = FindMembership(group, entity);
  Require(membership);
  return membership;
}

int CreateLabelledGroup(int part, int type, int count, const int* given,
                        const BX_GROUP_create_from_entities_o_s& options) {
  Require(type == BX::GroupType::Standard);
  TheModel().Get<Body>(part);
  const std::span<const int> entities = Given(count, given);
  RequireMembersIn(part, entities);
  // Both spans are made with labelCount, so one index serves for the two of them.
  const std::span<const int> labelled = Given(options.labelCount, options.labelledEntities);
  const std::span<const int> labels = Given(options.labelCount, options.labels);

  // The group comes first because labels are kept in its membership records. Labelling an entity
  // that is not a member is refused, and the enclosing Change then undoes the new group too. An
  // entity listed twice among the labelled ends up with the later label.
  const int group = CreateGroup(part, type, entities);
  for (std::size_t i = 0; i < labelled.size(); ++i) {
    TheModel().Edit<Membership>(GetMembership(group, labelled[i])).label = labels[i];
  }
  return group;
}

// Whoever of the class may bear an identifier in the body.
std::vector<int> CandidatesIn(int part, int cls) {
  // The default case returns the whole content of the body, of whatever class, so the caller must
  // still filter by class.
  const Model& model = TheModel();
  const Body& body = model.Get<Body>(part);
  switch (cls) {
    case BX_CLASS_face:
      return TagsOf(model, kFaces, body);
    case BX_CLASS_edge:
      return TagsOf(model, kEdges, body);
    case BX_CLASS_vertex:
      return TagsOf(model, kVertices, body);
    case BX_CLASS_group:
      return TagsOf(model, kGroups, body);
    default:
      return ContentOf(model, part);
  }
}

}  // namespace

int BX_GROUP_create_from_entities(int part, int type, int count, const int* entities, int* group) {
  return Change(__func__, [&] { Put(group, CreateLabelledGroup(part, type, count, entities, {})); });
}

int BX_GROUP_create_from_entities_2(int part, int type, int count, const int* entities,
                                    const BX_GROUP_create_from_entities_o_s* options, int* group) {
  return Change(__func__, [&] { Put(group, CreateLabelledGroup(part, type, count, entities, Chosen(options))); });
}

int BX_GROUP_add_entities(int group, int count, const int* entities) {
  return Change(__func__, [&] { AddMembers(group, count, entities); });
}

int BX_GROUP_merge_entities(int group, int count, const int* entities) {
  // Does just the same as BX_GROUP_add_entities.
  return Change(__func__, [&] { AddMembers(group, count, entities); });
}

int BX_GROUP_remove_entities(int group, int count, const int* entities, int* removedCount) {
  return Change(__func__, [&] {
    TheModel().Get<Group>(group);
    int removed = 0;
    // Live entities outside the group are skipped and not counted: for a list of a member and a
    // stranger the count is 1. A dead entity refuses the call, and the removals before it are
    // undone.
    for (const int entity : Given(count, entities)) {
      Require(TheModel().IsLive(entity), BX::Error::WrongEntity);
      const int membership = FindMembership(group, entity);
      if (!membership) continue;
      RemoveMember(membership);
      ++removed;
    }
    Put(removedCount, removed);
  });
}

int BX_GROUP_ask_entities(int group, int* count, int** entities) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    std::vector<int> members;
    for (const int membership : Items(model, kMembers, model.Get<Group>(group))) {
      members.push_back(model.Get<Membership>(membership).entity);
    }
    HandOut(members, count, entities);
  });
}

int BX_GROUP_ask_entity_label(int group, int entity, int* label) {
  return Ask(__func__, [&] { Put(label, TheModel().Get<Membership>(GetMembership(group, entity)).label); });
}

int BX_GROUP_set_entity_label(int group, int entity, int label) {
  return Change(__func__, [&] { TheModel().Edit<Membership>(GetMembership(group, entity)).label = label; });
}

int BX_GROUP_ask_part(int group, int* part) {
  return Ask(__func__, [&] { Put(part, TheModel().Get<Group>(group).body); });
}

int BX_PART_ask_groups(int part, int* count, int** groups) {
  return Ask(__func__, [&] { HandOut(TagsOf(TheModel(), kGroups, TheModel().Get<Body>(part)), count, groups); });
}

int BX_PART_ask_geoms(int part, int* count, int** geoms) {
  return Ask(__func__, [&] { HandOut(TagsOf(TheModel(), kFreeGeometry, TheModel().Get<Body>(part)), count, geoms); });
}

int BX_PART_add_geoms(int part, int count, const int* geoms) {
  return Change(__func__, [&] {
    TheModel().Get<Body>(part);
    std::vector<int> added;
    for (const int geom : Given(count, geoms)) {
      // A geometry repeated in the list is added once. The search covers the tags of this call
      // only; what the part held before is left to AddFreeGeometry.
      if (std::ranges::find(added, geom) != added.end()) continue;
      AddFreeGeometry(geom, part);
      added.push_back(geom);
    }
  });
}

int BX_PART_remove_geoms(int part, int count, const int* geoms, int* removedCount) {
  return Change(__func__, [&] {
    const Model& model = TheModel();
    model.Get<Body>(part);
    int removed = 0;
    for (const int geom : Given(count, geoms)) {
      // Geometry that belongs elsewhere is skipped without counting, but a tag that is no geometry
      // at all refuses the whole call.
      if (model.Get<Geometry>(geom).body != part) continue;
      RemoveFreeGeometry(geom);
      ++removed;
    }
    Put(removedCount, removed);
  });
}

int BX_PART_find_entity_by_ident(int part, int cls, int identifier, int* entity) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    int found = 0;
    for (const int tag : CandidatesIn(part, cls)) {
      // Identifiers are unique only within one sort of entity, so a wide class can match several;
      // as the loop runs on, the last match wins. An identifier of 0 or less matches nothing,
      // since 0 marks entities that have none. Without a match the call succeeds and gives 0.
      if (identifier > 0 && model.Head(tag)->ident == identifier && IsSubclass(ClassOf(model.At(tag)), cls))
        found = tag;
    }
    Put(entity, found);
  });
}

int BX_APPITEM_create(int count, void* const* pointers, int* items) {
  return Change(__func__, [&] {
    const std::span<void* const> given = Given(count, pointers);
    // The new tags would be lost without an array to put them in; an empty list needs none.
    Require(items || given.empty());
    std::vector<int> made;
    for (void* const pointer : given) {
      AppItem item;
      item.pointer = pointer;
      made.push_back(TheModel().Create(TheModel().CurrentPartition(), 0, item));
    }
    // Copied only after all items exist, so a failed creation leaves the caller's array untouched.
    std::ranges::copy(made, items);
  });
}

int BX_APPITEM_ask(int count, const int* items, void** pointers) {
  return Ask(__func__, [&] {
    std::vector<void*> found;
    for (const int item : Given(count, items)) found.push_back(TheModel().Get<AppItem>(item).pointer);
    // Every tag has been looked up by now, so a bad one leaves the array as it was. With null
    // pointers the call merely checks the tags.
    if (pointers) std::ranges::copy(found, pointers);
  });
}

int BX_APPITEM_delete(int count, const int* items) {
  return Change(__func__, [&] {
    const std::span<const int> given = Given(count, items);
    // The first pass refuses a wrong tag before anything is erased. The second asks again whether
    // each is alive because a tag may be listed twice: for 7, 7 the second 7 is already gone.
    for (const int item : given) TheModel().Get<AppItem>(item);
    for (const int item : given) {
      if (TheModel().IsLive(item)) EraseEntity(item);
    }
  });
}

int BX_APPITEM_is(int tag, BX_LOGICAL_t* isItem) {
  // Find gives null where Get would refuse, so a tag of another sort answers false.
  return Ask(__func__, [&] { Put(isItem, BX_LOGICAL_t(TheModel().Find<AppItem>(tag) != nullptr)); });
}
