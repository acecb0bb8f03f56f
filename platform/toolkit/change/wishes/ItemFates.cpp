#include "toolkit/change/wishes/ItemFates.h"

#include <map>

#include "toolkit/features.h"
#include "toolkit/relations.h"

namespace toolkit {

using namespace kernel;

namespace {

// Each item with what the entity is to it. Faces that were given apart but alike may still be one. A label of a fillet
// or a chamfer tells of whole faces, whichever piece it names.
std::map<int, FeatureRow> RolesOf(int entity) {
  std::map<int, FeatureRow> roles;
  if (!TheModel().IsLive(entity)) return roles;  // a new face stands in none
  for (const Member& place : PlacesOf(entity)) {
    const std::vector<int>& ints = IntsOf(place.item);
    if (KindOf(place.item) == Kind::Relation && ints[IsExtracted]) continue;
    roles.emplace(place.item, IsFeature(place.item) ? RowOf(ints, place.label) : FeatureRow{.label = place.label});
  }
  for (const int label : {KYM::Relation::Blend, KYM::Relation::Chamfer})
    for (const Member& place : RelationsOf(entity, label)) roles.erase(place.item);
  return roles;
}

}  // namespace

bool StandAlike(int a, int b) { return RolesOf(a) == RolesOf(b); }

std::set<int> ItemsOf(std::span<const int> entities) {
  std::set<int> items;
  for (const int entity : entities)
    if (TheModel().IsLive(entity))
      for (const Member& place : PlacesOf(entity)) items.insert(place.item);
  return items;
}

void DropSpent(const std::set<int>& items) {
  for (const int item : items)
    if (TheModel().IsLive(item) && IsSpent(item)) EraseItem(item);
}

}  // namespace toolkit
