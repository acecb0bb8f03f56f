#include "toolkit/change/ItemFates.h"

#include "kernel/model/Contents.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Session.h"

namespace toolkit {

using namespace kernel;

namespace {

bool IsItem(int group) {
  const Model& model = TheModel();
  for (const int attribute : Items(model, kAttributes, *model.Head(group)))
    if (TheSession().definitions.Get(model.Get<Attribute>(attribute).definition).name.starts_with("KYM/")) return true;
  return false;
}

// Each item with the row in which it speaks of the entity.
std::set<std::pair<int, int>> RowsOf(int entity) {
  const Model& model = TheModel();
  std::set<std::pair<int, int>> rows;
  for (const int membership : Items(model, kMemberships, *model.Head(entity))) {
    const Membership& member = model.Get<Membership>(membership);
    if (IsItem(member.group)) rows.insert({member.group, member.label});
  }
  return rows;
}

}  // namespace

bool StandAlike(int a, int b) { return RowsOf(a) == RowsOf(b); }

std::set<int> ItemsOf(std::span<const int> entities) {
  std::set<int> items;
  for (const int entity : entities)
    if (TheModel().IsLive(entity))
      for (const auto& [item, row] : RowsOf(entity)) items.insert(item);
  return items;
}

void DropSpent(const std::set<int>& items) {
  for (const int item : items)
    if (TheModel().IsLive(item) && IsSpent(item)) EraseEntity(item);
}

}  // namespace toolkit
