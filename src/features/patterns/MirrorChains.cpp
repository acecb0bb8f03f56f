// What the mirrors of a structure force into a rigid group.

#include <algorithm>
#include <functional>

#include "features/patterns/StaticStructureAnalyser.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

bool IsMirrorOrPlane(const Object* object) {
  return dynamic_cast<const Mirror*>(object) || StructureAnalyser::IsMirrorPlaneReference(object);
}

}  // namespace

// From one member of the group on, over the mirrors of the path.
struct StaticStructureAnalyser::ChainSearch {
  RigidGroup targets;
  std::vector<const Table*> path;
  RigidGroup visited;
  std::vector<const Table*> found;
};

// The steps share one group that only grows, so their order matters: the chain search takes its
// start and its targets from what the first two have put in.
void StaticStructureAnalyser::CompleteRigidGroup(RigidGroup& group) const {
  AddMembersOfMirrors(group);
  AddStraddledMirrors(group);
  AddMirrorChains(group);
}

std::vector<StructureAnalyser::RigidGroup> StaticStructureAnalyser::GetMatchingGroups(const RigidGroup& group) const {
  std::vector<RigidGroup> images;
  for (const Table& table : GetTables()) {
    const std::vector<RigidGroup> found = GetGroupImages(table, group);
    images.insert(images.end(), found.begin(), found.end());
  }
  return images;
}

// A mirror is rigid with what lies on both its sides, or in its plane.
void StaticStructureAnalyser::AddStraddledMirrors(RigidGroup& group) const {
  // Passes repeat until one adds nothing, since the objects of a mirror taken late can make one
  // earlier in the tables straddled. A group that grows from 4 to 7 members in one pass gets
  // another pass; an empty group gets none.
  for (std::size_t size = 0; size != group.size();) {
    size = group.size();
    for (const Table& table : GetTables()) {
      const auto* const mirror = dynamic_cast<const Mirror*>(table.object);
      if (group.contains(table.object)) continue;
      const bool isHeld = !mirror || group.contains(mirror->GetMirrorPlaneReference());
      if (!isHeld && !GroupStraddlesSides(table, group)) continue;
      group.insert(table.object);
      group.insert(table.allObjects.begin(), table.allObjects.end());
    }
  }
}

void StaticStructureAnalyser::AddMirrorChains(RigidGroup& group) const {
  ChainSearch search;
  std::ranges::copy_if(group, std::inserter(search.targets, search.targets.end()), std::not_fn(IsMirrorOrPlane));
  if (search.targets.empty()) return;
  // One start is enough, since the other members stay behind as targets.
  Object* const start = *search.targets.begin();
  search.targets.erase(start);
  SearchMirrorChains(search, start);
  for (const Table* const table : search.found) {
    group.insert(table->object);
    group.insert(table->allObjects.begin(), table->allObjects.end());
  }
}

void StaticStructureAnalyser::SearchMirrorChains(ChainSearch& search, Object* from) const {
  // An object is entered once in the whole search, not once for each path, which bounds the
  // recursion even where mirrors form a ring.
  if (!search.visited.insert(from).second) return;
  std::vector<const Table*>& path = search.path;
  const auto holdsStart = [from](const Table* table) { return table->Contains(from); };
  // A chain counts from two mirrors on, and only if none before the last one holds its end. The
  // length is tested first, so that end() - 1 is not formed on an empty path.
  if (path.size() > 1 && search.targets.contains(from) && std::none_of(path.begin(), path.end() - 1, holdsStart)) {
    search.found.insert(search.found.end(), path.begin(), path.end());
  }
  for (const Table& table : GetTables()) {
    // Mirrors that nest are one step, not two.
    const auto isKnown = [&table](const Table* passed) {
      return passed == &table || passed->Contains(table.object) || table.Contains(passed->object);
    };
    if (!table.Contains(from) || std::ranges::any_of(path, isKnown)) continue;
    path.push_back(&table);
    for (const std::vector<Object*>& side : table.groups) {
      // The step goes across: a side that holds the object is skipped, and the search goes on from
      // the filled places of the other side, not just from the partner.
      if (std::ranges::count(side, from)) continue;
      for (Object* const image : side) {
        if (image && !IsMirrorOrPlane(image)) SearchMirrorChains(search, image);
      }
    }
    path.pop_back();
  }
}

}  // namespace VOVERAD019
