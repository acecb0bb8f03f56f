/*
 * Compares, collects and clears the items that entities are members of, going by their places at
 * the moment of the call.
 */
#include "toolkit/change/ItemFates.h"

#include "toolkit/items.h"

namespace toolkit {

bool StandAlike(int a, int b) {
  const auto placesOf = [](int face) {
    std::set<std::pair<int, int>> places;
    for (const Member& place : PlacesOf(face)) places.insert({place.item, place.label});
    return places;
  };
  // As sets of item and label, order and repeats don't count, and two faces without places are
  // alike.
  return placesOf(a) == placesOf(b);
}

std::set<int> ItemsOf(std::span<const int> entities) {
  std::set<int> items;
  for (const int entity : entities)
    if (kernel::TheModel().IsLive(entity))
      for (const Member& place : PlacesOf(entity)) items.insert(place.item);
  return items;
}

void DropSpent(const std::set<int>& items) {
  for (const int item : items)
    if (kernel::TheModel().IsLive(item) && IsSpent(item)) EraseItem(item);
}

}  // namespace toolkit
