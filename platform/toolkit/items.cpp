/*
 * Stores a toolkit item as a standard group with one attribute, whose definition name tells the
 * kind and whose fields hold a version, ints, reals and a text. Reads end in Read, which answers
 * with an empty value when anything is absent; writes end in Write, which makes the definition and
 * the attribute on first need. An item reaches its entities through the group's members, an entity
 * its items through its memberships. The two entry points at the end run on these same functions,
 * wrapped in AskCall and ChangeCall.
 */
#include "toolkit/items.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Labels.h"
#include "toolkit/construction.h"
#include "toolkit/features.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/plates.h"
#include "toolkit/references.h"
#include "toolkit/relations.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr int kVersion = 1;
// Indexed by the value of Kind: Kind::Hole is 4 and finds KYM/HOLE. A new kind needs its name at
// the same place, and a changed name no longer matches attributes stored under the old one.
constexpr std::array<std::string_view, 9> kDefinitions{
    "", "KYM/PLATE", "KYM/JOINT", "KYM/FEATURE", "KYM/HOLE", "KYM/CREF", "KYM/RELATION", "KYM/BODY", "KYM/MAIN"};
// Positions of the fields in an attribute, in the order in which DefinitionOf declares their types
// and names.
enum Field { Version, Ints, Reals, Text };

bool IsOnBody(Kind kind) { return kind == Kind::MainBody || kind == Kind::ConstructionBody; }

// Compares names, not tags, so an attribute under a definition that is not in the table gives
// None.
Kind KindOfAttribute(int attribute) {
  const Definition* definition = TheSession().definitions.Find(TheModel().Get<Attribute>(attribute).definition);
  if (!definition) return Kind::None;
  const auto found = std::ranges::find(kDefinitions, definition->name);
  return found == kDefinitions.end() ? Kind::None : static_cast<Kind>(found - kDefinitions.begin());
}

int DefinitionOf(Kind kind) {
  // Each view covers a whole literal, so data() ends in a zero, as the C interface needs.
  const char* const name = kDefinitions[static_cast<int>(kind)].data();
  if (const Definition* known = TheSession().definitions.Find(name)) return known->tag;
  const int owner = IsOnBody(kind) ? BX_CLASS_body : BX_CLASS_group;
  const int types[] = {BX::FieldType::Ints, BX::FieldType::Ints, BX::FieldType::Doubles, BX::FieldType::String};
  const char* names[] = {"version", "ints", "reals", "texts"};
  KYM_ATTDEF_sf_s wish;
  wish.name = name;
  wish.ownerCount = 1, wish.owners = &owner;
  wish.fieldCount = 4, wish.fieldTypes = types, wish.fieldNames = names;
  int definition = 0;
  const int code = KYM_ATTDEF_create(&wish, nullptr, &definition);
  Require(code == KYM::Error::Ok, code);
  return definition;
}

int FindAttribute(int owner, Kind kind) {
  const Entity* head = TheModel().Head(owner);
  if (!head || kind == Kind::None) return 0;
  for (const int attribute : Items(TheModel(), kAttributes, *head))
    if (KindOfAttribute(attribute) == kind) return attribute;
  return 0;
}

template <class Value>
const Value& Read(int owner, Kind kind, std::size_t field) {
  // Static, so that the reference handed out outlives the call.
  static const Value nothing;
  const int attribute = FindAttribute(owner, kind);
  if (attribute == 0) return nothing;
  const std::shared_ptr<const Fields>& fields = TheModel().Get<Attribute>(attribute).fields;
  if (!fields || field >= fields->size() || !(*fields)[field]) return nothing;
  // Null when the field holds another type, which then reads as empty.
  const Value* value = std::get_if<Value>((*fields)[field].get());
  return value ? *value : nothing;
}

void Write(int owner, Kind kind, Field field, FieldValue value) {
  int attribute = FindAttribute(owner, kind);
  if (attribute == 0) {
    attribute = CreateAttribute(owner, DefinitionOf(kind));
    // The version is written once, when the attribute is made; later writes replace only the field
    // asked for.
    SetField(attribute, Version, std::vector{kVersion});
  }
  SetField(attribute, field, std::move(value));
}

// Asked for None, any item passes, but an owner that is itself None never does.
bool IsOfKind(Kind own, Kind asked) { return own != Kind::None && (asked == Kind::None || own == asked); }

// All of the kind that a body holds.
std::vector<int> OwnersIn(int body, Kind kind) {
  std::vector<int> owners;
  // Stops before MainBody, as the last two kinds mark bodies and not groups.
  for (int each = 0; each < static_cast<int>(Kind::MainBody); ++each) {
    if (!IsOfKind(static_cast<Kind>(each), kind)) continue;
    const Definition* const definition = TheSession().definitions.Find(kDefinitions[each]);
    if (!definition) continue;
    for (const int attribute : TheModel().AttributesOf(definition->tag, body))
      owners.push_back(TheModel().Get<Attribute>(attribute).owner);
  }
  return owners;
}

}  // namespace

// Only a group has a kind here. A marked body gives None, so its numbers must be read and written
// with the kind named.
Kind KindOf(int tag) {
  if (!TheModel().Find<Group>(tag)) return Kind::None;
  for (const int attribute : Items(TheModel(), kAttributes, *TheModel().Head(tag)))
    if (const Kind kind = KindOfAttribute(attribute); kind != Kind::None) return kind;
  return Kind::None;
}

int MakeItem(Kind kind, int body, std::vector<int> ints, std::vector<double> reals) {
  const int item = CreateGroup(body, BX::GroupType::Standard, {});
  // Written even when empty: the attribute is what makes the group an item, and without it KindOf
  // would give None.
  SetInts(item, kind, std::move(ints));
  if (!reals.empty()) SetReals(item, kind, std::move(reals));
  return item;
}

const std::vector<int>& IntsOf(int owner, Kind kind) { return Read<std::vector<int>>(owner, kind, Ints); }
const std::vector<double>& RealsOf(int owner, Kind kind) { return Read<std::vector<double>>(owner, kind, Reals); }
const std::string& TextIn(int owner, Kind kind) { return Read<std::string>(owner, kind, Text); }

void SetInts(int owner, Kind kind, std::vector<int> ints) { Write(owner, kind, Ints, std::move(ints)); }
void SetReals(int owner, Kind kind, std::vector<double> reals) { Write(owner, kind, Reals, std::move(reals)); }
void SetText(int owner, Kind kind, std::string text) { Write(owner, kind, Text, std::move(text)); }

void SetInt(int item, int place, int value) {
  // A copy, because IntsOf refers to what the model holds and the field is replaced as a whole. A
  // place beyond the end throws from at() before anything is written.
  std::vector<int> ints = IntsOf(item);
  ints.at(place) = value;
  SetInts(item, KindOf(item), std::move(ints));
}

void Unmark(int body, Kind kind) {
  if (const int attribute = FindAttribute(body, kind)) EraseAttribute(attribute);
}

std::vector<Member> MembersOf(int item) {
  std::vector<Member> members;
  for (const int tag : Items(TheModel(), kMembers, TheModel().Get<Group>(item))) {
    const Membership& membership = TheModel().Get<Membership>(tag);
    members.push_back({item, membership.entity, membership.label});
  }
  return members;
}

std::vector<Member> PlacesOf(int entity, Kind kind) {
  const Entity* head = TheModel().Head(entity);
  Require(head != nullptr, KYM::Error::WrongEntity);
  std::vector<Member> places;
  if (kind != Kind::None && !HasAnyItem(kind)) return places;
  // Callers have groups of their own, thousands at one face. Behind the first few it is quicker to ask the items of the
  // body, unless there are as many. When several more hold the entity, only its list tells their order.
  std::size_t passed = 0, enough = 32;
  std::vector<int> items;
  for (const int tag : Items(TheModel(), kMemberships, *head)) {
    // Counts the body's items once, at the 32nd membership. With 3 items, enough stays 32 and they
    // are tried at once; with 20 it becomes 80, and the walk goes on to the 80th before trying
    // them.
    if (++passed == 32) {
      items = OwnersIn(head->body, kind);
      enough = std::max(passed, 4 * items.size());
    }
    if (passed == enough) {
      // What is left are items not yet met that hold the entity. One alone can only come last, so
      // it is appended and the order still holds; with two or more the walk goes on to the end.
      for (const Member& place : places) std::erase(items, place.item);
      std::erase_if(items, [entity](int item) { return !FindMembership(item, entity); });
      if (items.size() == 1) {
        places.push_back({items[0], entity, TheModel().Get<Membership>(FindMembership(items[0], entity)).label});
      }
      if (items.size() <= 1) return places;
    }
    const Membership& membership = TheModel().Get<Membership>(tag);
    if (IsOfKind(KindOf(membership.group), kind)) places.push_back({membership.group, entity, membership.label});
  }
  return places;
}

void Leave(int item, int entity) {
  if (const int membership = FindMembership(item, entity)) RemoveMember(membership);
}

bool IsItemOf(int group, Kind kind, int identifier) {
  // The identifier is read without a check of the size, so an item must have been made with its
  // first ints.
  if (KindOf(group) != kind || (identifier != 0 && IntsOf(group, kind)[Identifier] != identifier)) return false;
  // A joint must still have more than one member; for other kinds a single one is enough.
  return kind == Kind::Joint ? !IsSpent(group) : TheModel().Get<Group>(group).members.first != 0;
}

// Tells only that the session knows the definition, not that an item exists.
bool HasAnyItem(Kind kind) { return TheSession().definitions.Find(kDefinitions[static_cast<int>(kind)]); }

std::vector<int> ItemsIn(int body, Kind kind, int identifier) {
  std::vector<int> items;
  if (!HasAnyItem(kind)) return items;
  for (const int group : Items(TheModel(), kGroups, TheModel().Get<Body>(body)))
    if (IsItemOf(group, kind, identifier)) items.push_back(group);
  return items;
}

int BodyOf(int topology) {
  const Model& model = TheModel();
  const bool isTopology = model.Find<Face>(topology) || model.Find<Edge>(topology) || model.Find<Vertex>(topology);
  Require(isTopology, KYM::Error::WrongEntity);
  return model.Head(topology)->body;
}

int CommonBodyOf(std::span<const int> topologies) {
  // Zero stands for none seen yet, so an empty list is refused at the end as WrongEntity.
  int body = 0;
  for (const int topology : topologies) {
    const int own = BodyOf(topology);
    Require(body == 0 || own == body, KYM::Error::DifferentBodies);
    body = own;
  }
  Require(body != 0, KYM::Error::WrongEntity);
  return body;
}

bool IsSpent(int item) {
  const List& members = TheModel().Get<Group>(item).members;
  switch (KindOf(item)) {
    case Kind::Plate:  // a border alone is no plate
      return !HasMember(item, [](const Member& member) { return member.label != PlatePart::Border; });
    case Kind::Joint:
      // Equal ends mean fewer than two members, and a joint needs both its plates.
      return members.first == members.last;
    case Kind::Feature:
    case Kind::Hole:
      return IsSpentFeature(item);
    case Kind::Relation:
      return IsSpentRelation(item);
    default:
      return members.first == 0;
  }
}

void EraseItem(int item) {
  const Kind kind = KindOf(item);
  // Joints go first, while the plate's memberships still lead to them. PlacesOf returns a vector
  // of its own, so erasing does not disturb the loop.
  if (kind == Kind::Plate)
    for (const Member& joint : PlacesOf(item)) EraseEntity(joint.item);
  if (kind == Kind::Relation) return EraseRelation(item);
  if (kind == Kind::Reference) return EraseReference(item);
  EraseEntity(item);
}

}  // namespace toolkit

using namespace toolkit;

int KYM_ITEM_ask_class(int tag, const KYM_options_s*, int* cls) {
  return AskCall(
      "KYM_ITEM_ask_class",
      [&] {
        // In the order of Kind up to Relation. Live entities that are no items, bodies among them,
        // have kind None and take the first entry.
        constexpr std::array kItemClasses{KYM_CLASS_other, KYM_CLASS_plate, KYM_CLASS_joint, KYM_CLASS_feat,
                                          KYM_CLASS_hole,  KYM_CLASS_cref,  KYM_CLASS_other};
        int found = BX_CLASS_null;
        if (kernel::TheSession().definitions.Find(tag)) found = KYM_CLASS_attdef;
        // A joint is gone with one of its plates, though the kernel deleted that.
        const bool isGone = KindOf(tag) == Kind::Joint && IsSpent(tag);
        if (kernel::TheModel().IsLive(tag) && !isGone) found = kItemClasses[static_cast<int>(KindOf(tag))];
        kernel::Put(cls, found);
      },
      tag);
}

int KYM_ENTITY_delete(int item, const KYM_options_s*) {
  return ChangeCall(
      "KYM_ENTITY_delete",
      [&] {
        const Kind kind = KindOf(item);
        // Relations are refused here, though EraseItem could erase them.
        Require(kind != Kind::Relation, KYM::Error::WrongEntity);
        if (kind != Kind::None) return EraseItem(item);
        // Asked before the deletion, while the item can still be looked up; the construction is
        // forgotten only once the kernel has succeeded.
        const int main = MainOf(item);
        const int code = BX_ENTITY_delete(1, &item);
        Require(code == BX::Error::Ok, code);
        if (main) ForgetConstruction(main, item);
      },
      item);
}
