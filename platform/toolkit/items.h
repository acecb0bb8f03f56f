// Toolkit items and relations as the model holds them: a group whose members are the topologies the item speaks of,
// and an attribute with its numbers. The kernel keeps groups current through splits, merges, copies, files and rolls,
// so nothing here follows topology.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "kernel/model/Lists.h"
#include "kernel/model/Session.h"

namespace toolkit {

// What the toolkit's attributes make of their owner: items of groups; bodies carry the last two.
enum class Kind { None, Plate, Joint, Feature, Hole, Reference, Relation, MainBody, ConstructionBody };

Kind KindOf(int tag);
inline bool IsFeature(int tag) { return KindOf(tag) == Kind::Feature || KindOf(tag) == Kind::Hole; }

// The numbers that come first with every item but a relation.
enum ItemInt { Identifier, Type, FirstOwnInt };

int MakeItem(Kind kind, int body, std::vector<int> ints, std::vector<double> reals = {});
// What an item, or a body of that kind, keeps. Good until it is written; empty when there is nothing.
const std::vector<int>& IntsOf(int owner, Kind kind);
const std::vector<double>& RealsOf(int owner, Kind kind);
const std::string& TextIn(int owner, Kind kind);
inline const std::vector<int>& IntsOf(int item) { return IntsOf(item, KindOf(item)); }
inline const std::vector<double>& RealsOf(int item) { return RealsOf(item, KindOf(item)); }
void SetInts(int owner, Kind kind, std::vector<int> ints);
void SetReals(int owner, Kind kind, std::vector<double> reals);
void SetText(int owner, Kind kind, std::string text);
void SetInt(int item, int place, int value);
void Unmark(int body, Kind kind);

// An entity in an item; the label tells what it is there.
struct Member {
  int item = 0, entity = 0, label = 0;
};
std::vector<Member> MembersOf(int item);
// Whether one of them passes; stops at the first.
template <class Test>
bool HasMember(int item, const Test& test) {
  const kernel::Model& model = kernel::TheModel();
  for (const int tag : kernel::Items(model, kernel::kMembers, model.Get<kernel::Group>(item))) {
    const kernel::Membership& membership = model.Get<kernel::Membership>(tag);
    if (test(Member{item, membership.entity, membership.label})) return true;
  }
  return false;
}
// The entity's places in items, in the order of joining; in those of one kind alone that costs nothing while there are
// none anywhere.
std::vector<Member> PlacesOf(int entity, Kind kind = Kind::None);
void Leave(int item, int entity);

// False when no body can hold one: a body of many groups need not be searched.
bool HasAnyItem(Kind kind);
// Identifier 0 stands for any. What the kernel emptied beside the toolkit does not count.
bool IsItemOf(int group, Kind kind, int identifier);
std::vector<int> ItemsIn(int body, Kind kind, int identifier = 0);

// Of a topology below the body. Refuses anything else.
int BodyOf(int topology);
// The one body on which all lie.
int CommonBodyOf(std::span<const int> topologies);

// Whether an item has lost all that it can stand on, and is as good as gone.
bool IsSpent(int item);
// With what cannot be without it: a plate takes its joints along.
void EraseItem(int item);

}  // namespace toolkit
