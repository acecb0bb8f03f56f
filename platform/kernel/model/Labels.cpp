/*
 * Keeps attributes and group memberships in step with the entities that carry them. An attribute
 * hangs in its owner's list; a membership hangs in two lists, the group's and the entity's, and is
 * added to or removed from both together. The functions for split, merge, deletion and copy walk
 * copies of these lists, change the records and pass the matching callback through Tell. Tell
 * reads the attribute's record, so it has to run before that attribute is erased.
 */
#include "kernel/model/Labels.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "kernel/model/Call.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Session.h"

namespace kernel {

namespace {

using Callback = BX_ATTRIB_callback_t BX_ATTDEF_callbacks_s::*;
using Flag = BX_LOGICAL_t BX_ATTDEF_callback_flags_s::*;

// The two member pointers choose the kind of event and have to name the same one. Nothing is
// passed on if the definition is not found or its flag for the event is not set.
void Tell(int attribute, int owner, int other, Callback callback, Flag flag) {
  const int tag = TheModel().Get<Attribute>(attribute).definition;
  const Definition* const definition = TheSession().definitions.Find(tag);
  if (definition && definition->flags.*flag) {
    TellLater({definition->callbacks.*callback, owner, attribute, tag, other});
  }
}

void CopyAttribute(int attribute, int to) {
  const Attribute source = TheModel().Get<Attribute>(attribute);
  const int copy = CreateAttribute(to, source.definition);
  // Both attributes now share one set of fields. That works because SetField puts a new set in
  // place and never changes the old one.
  TheModel().Edit<Attribute>(copy).fields = source.fields;
}

std::vector<int> AttributesOf(int owner) { return TagsOf(TheModel(), kAttributes, *TheModel().Head(owner)); }
std::vector<int> MembershipsOf(int entity) { return TagsOf(TheModel(), kMemberships, *TheModel().Head(entity)); }

}  // namespace

int CreateAttribute(int owner, int definition) {
  Model& model = TheModel();
  const Entity& head = *model.Head(owner);
  Attribute attribute;
  attribute.definition = definition;
  attribute.owner = owner;
  const int tag = model.Create(head.partition, head.body, attribute);
  Append(model, kAttributes, owner, tag);
  return tag;
}

// Tells no callback; whoever wants one calls TellDeleted first, as LabelsDeleted does.
void EraseAttribute(int attribute) {
  Model& model = TheModel();
  Remove(model, kAttributes, model.Get<Attribute>(attribute).owner, attribute);
  model.Erase(attribute);
}

void SetField(int attribute, int field, FieldValue value) {
  const auto* const numbers = std::get_if<std::vector<double>>(&value);
  // No part file can hold others.
  Require(!numbers || std::ranges::all_of(*numbers, [](double number) { return std::isfinite(number); }));
  Attribute& record = TheModel().Modify<Attribute>(attribute);
  Fields fields = record.fields ? *record.fields : Fields();
  // Setting field 3 where there is only field 0 makes four entries, with 1 and 2 left empty. The
  // index counts from 0 and must not be negative.
  if (static_cast<int>(fields.size()) <= field) fields.resize(field + 1);
  fields[field] = std::make_shared<const FieldValue>(std::move(value));
  record.fields = std::make_shared<const Fields>(std::move(fields));
}

int CreateGroup(int body, int type, std::span<const int> members) {
  Model& model = TheModel();
  Group group;
  group.type = type;
  const int tag = model.Create(model.Get<Body>(body).partition, body, group);
  model.EditHead(tag).ident = model.Edit<Body>(body).nextIdent++;
  Append(model, kGroups, body, tag);
  // A member given twice is found the second time and skipped; the others keep the order given.
  for (const int member : members) {
    if (!FindMembership(tag, member)) AddMember(tag, member);
  }
  return tag;
}

void AddMember(int group, int entity, int label, int behindMembership) {
  Model& model = TheModel();
  const Group& record = model.Modify<Group>(group);
  Membership membership;
  membership.group = group;
  membership.entity = entity;
  membership.label = label;
  const int tag = model.Create(record.partition, record.body, membership);
  // Here 0 for the neighbour means the end of the group, whereas InsertBehind takes 0 as the
  // front. In an empty group both are the same. Whether the entity is a member already is for the
  // caller to check.
  InsertBehind(model, kMembers, group, tag, behindMembership ? behindMembership : record.members.last);
  Append(model, kMemberships, entity, tag);
}

void RemoveMember(int membership) {
  Model& model = TheModel();
  // A copy, since the group and entity are still needed while the record is being unlinked.
  const Membership record = model.Get<Membership>(membership);
  model.Touch(record.group);
  Remove(model, kMembers, record.group, membership);
  Remove(model, kMemberships, record.entity, membership);
  model.Erase(membership);
}

// Either list may hold thousands; the shorter one decides.
int FindMembership(int group, int entity) {
  const Model& model = TheModel();
  int member = model.Get<Group>(group).members.first, place = model.Head(entity)->memberships.first;
  // Both lists advance together, and the end of either one settles that there is no membership.
  // For a group of 5000 and an entity in two groups, that takes two rounds at most.
  while (member && place) {
    const Membership &inGroup = model.Get<Membership>(member), &atEntity = model.Get<Membership>(place);
    if (inGroup.entity == entity) return member;
    if (atEntity.group == group) return place;
    member = inGroup.inGroup.next, place = atEntity.atEntity.next;
  }
  return 0;
}

void TellDeleted(int attribute) {
  Tell(attribute, TheModel().Get<Attribute>(attribute).owner, 0, &BX_ATTDEF_callbacks_s::remove,
       &BX_ATTDEF_callback_flags_s::remove);
}

void TellCopied(int attribute, int copiedOwner) {
  Tell(attribute, TheModel().Get<Attribute>(attribute).owner, copiedOwner, &BX_ATTDEF_callbacks_s::copy,
       &BX_ATTDEF_callback_flags_s::copy);
}

void LabelsSplit(int old, int piece) {
  for (const int attribute : AttributesOf(old)) {
    CopyAttribute(attribute, piece);
    Tell(attribute, old, piece, &BX_ATTDEF_callbacks_s::split, &BX_ATTDEF_callback_flags_s::split);
  }
  for (const int membership : MembershipsOf(old)) {
    const Membership record = TheModel().Get<Membership>(membership);
    // The old membership serves as the neighbour, so the piece comes right behind it and takes
    // over its label.
    if (!FindMembership(record.group, piece)) AddMember(record.group, piece, record.label, membership);
  }
}

void LabelsMerged(int kept, int gone) {
  Model& model = TheModel();
  // One callback for each definition, however many attributes have it. If the kept entity carries
  // definition 7 and the gone one 7 and 9, the first 7 and the 9 are told, and the second 7 is
  // not.
  std::set<int> told;
  const auto tell = [&](int attribute) {
    if (!told.insert(model.Get<Attribute>(attribute).definition).second) return;
    Tell(attribute, kept, gone, &BX_ATTDEF_callbacks_s::merge, &BX_ATTDEF_callback_flags_s::merge);
  };
  for (const int attribute : AttributesOf(kept)) tell(attribute);
  for (const int attribute : AttributesOf(gone)) {
    tell(attribute);
    EraseAttribute(attribute);
  }
  for (const int membership : MembershipsOf(gone)) {
    const Membership record = model.Get<Membership>(membership);
    // Added before the old membership goes, since that marks the position: with B gone and K kept,
    // A B C becomes A B K C, then A K C.
    if (!FindMembership(record.group, kept)) AddMember(record.group, kept, record.label, membership);
    RemoveMember(membership);
  }
}

void LabelsDeleted(int entity) {
  for (const int attribute : AttributesOf(entity)) {
    TellDeleted(attribute);
    EraseAttribute(attribute);
  }
  for (const int membership : MembershipsOf(entity)) RemoveMember(membership);
}

void LabelsCopied(int source, int copy) {
  for (const int attribute : AttributesOf(source)) {
    CopyAttribute(attribute, copy);
    TellCopied(attribute, copy);
  }
}

}  // namespace kernel
