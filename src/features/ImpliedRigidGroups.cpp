// What a structure makes rigid beside the groups that are given.

#include <algorithm>

#include "features/patterns/StructureAnalyser.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

// Looks up each member of a in b, so an empty group overlaps nothing.
bool Overlap(const StructureAnalyser::RigidGroup& a, const StructureAnalyser::RigidGroup& b) {
  return std::ranges::any_of(a, [&b](Object* object) { return b.contains(object); });
}

// Shorter ones first, then by the ids of their objects.
bool IsGroupLess(const StructureAnalyser::RigidGroup& a, const StructureAnalyser::RigidGroup& b) {
  if (a.size() != b.size()) return a.size() < b.size();
  // Comparing ids, not addresses, keeps the order the same from run to run. Of two groups of equal
  // size, the first differing id decides: {2, 9} comes before {3, 4}.
  return std::ranges::lexicographical_compare(a, b, {}, &Object::GetId, &Object::GetId);
}

}  // namespace

std::vector<StructureAnalyser::RigidGroup> StructureAnalyser::GetImpliedRigidObjectGroups(
    const std::vector<std::vector<Object*>>& groups, bool shrink) const {
  std::vector<RigidGroup> implied;
  for (const std::vector<Object*>& members : groups) {
    RigidGroup group(members.begin(), members.end());
    // Nulls go first, so that a group of nothing but nulls counts as empty and is skipped.
    group.erase(nullptr);
    if (group.empty()) continue;
    CompleteRigidGroup(group);
    const std::vector<RigidGroup> matching = FindMatchingRigidGroups(group);
    implied.insert(implied.end(), matching.begin(), matching.end());
  }
  // Merging must come before shrinking. Shrinking takes members out in favour of their structure,
  // and two groups could then lose the shared object that shows they are one. The order of the
  // result is therefore that of the sizes before shrinking.
  MergeRigidGroups(implied);
  if (shrink) {
    for (RigidGroup& group : implied) ShrinkRigidGroupMembersToContainingStructureObjects(group);
  }
  return implied;
}

// The group, and every other one that images lead to.
std::vector<StructureAnalyser::RigidGroup> StructureAnalyser::FindMatchingRigidGroups(const RigidGroup& group) const {
  std::vector<RigidGroup> found = {group};
  // The list is its own queue: images found here are searched for further images in later rounds.
  // It goes by index because push_back may move the elements.
  for (std::size_t next = 0; next < found.size(); ++next) {
    for (RigidGroup image : GetMatchingGroups(RigidGroup(found[next]))) {
      AddMembersOfMirrors(image);
      // The image is compared after its mirror members are added, so equal groups are recognised.
      // This also ends cycles: if A leads to B and B back to A, the second A is not added.
      if (!std::ranges::count(found, image)) found.push_back(image);
    }
  }
  return found;
}

void StructureAnalyser::AddMembersOfMirrors(RigidGroup& group) const {
  // Walks a copy, so members that a table brings in are not looked up in their turn.
  for (Object* const object : std::vector(group.begin(), group.end())) {
    if (const Table* const table = FindTable(object)) group.insert(table->allObjects.begin(), table->allObjects.end());
  }
}

std::vector<StructureAnalyser::RigidGroup> StructureAnalyser::GetGroupImages(const Table& table,
                                                                             const RigidGroup& group) {
  std::vector<RigidGroup> images;
  const auto isIn = [&group](Object* object) { return object && group.contains(object); };
  const auto holds = [&isIn](const std::vector<Object*>& row) { return std::ranges::any_of(row, isIn); };
  // Only a group that touches exactly one row has images; with none or several there is no single
  // row to map from.
  if (std::ranges::count_if(table.groups, holds) != 1) return images;
  const std::vector<Object*>& own = *std::ranges::find_if(table.groups, holds);
  for (const std::vector<Object*>& row : table.groups) {
    RigidGroup image;
    // Objects at the same place in two rows correspond. With rows {a, b, c} and {d, e, null}, the
    // group {a, c} gives {d}: b is not in the group and c has no partner. The group's own row
    // yields an empty image and is dropped below.
    for (std::size_t i = 0; i < row.size() && &row != &own; ++i) {
      if (isIn(own[i]) && row[i]) image.insert(row[i]);
    }
    if (!image.empty()) images.push_back(image);
  }
  return images;
}

bool StructureAnalyser::GroupStraddlesSides(const Table& table, const RigidGroup& group) {
  // Rows are told apart by address, so two rows with equal contents are still two sides. Objects
  // in no row are ignored.
  std::set<const std::vector<Object*>*> sides;
  for (Object* const object : group) {
    const auto holds = [object](const std::vector<Object*>& row) { return std::ranges::count(row, object) != 0; };
    const auto side = std::ranges::find_if(table.groups, holds);
    if (side != table.groups.end()) sides.insert(&*side);
  }
  return sides.size() > 1;
}

// Those that share an object are one, also through others.
void StructureAnalyser::MergeRigidGroups(std::vector<RigidGroup>& groups) {
  std::vector<RigidGroup> merged;
  for (RigidGroup group : groups) {
    // The groups in merged never overlap each other, so one pass is enough: what is absorbed here
    // cannot touch a group already passed over. With {1, 2} and {3, 4} in merged, {2, 3} absorbs
    // both and leaves {1, 2, 3, 4}.
    for (auto other = merged.begin(); other != merged.end();) {
      if (!Overlap(group, *other)) {
        ++other;
        continue;
      }
      group.insert(other->begin(), other->end());
      other = merged.erase(other);
    }
    merged.push_back(std::move(group));
  }
  std::ranges::sort(merged, IsGroupLess);
  groups = std::move(merged);
}

void StructureAnalyser::MergeRigidGroups(std::vector<ReferenceGroup>& groups) {
  std::vector<RigidGroup> merged;
  for (const ReferenceGroup& group : groups) merged.emplace_back(group.begin(), group.end());
  MergeRigidGroups(merged);
  groups.clear();
  for (const RigidGroup& group : merged) groups.push_back(KeepReferences(group));
}

void StructureAnalyser::ShrinkRigidGroupMembersToContainingStructureObjects(RigidGroup& group) const {
  std::set<const StructureObject*> done;
  // Repeats because a structure added in one round can help to cover another in the next. Since
  // done admits each structure once, the loop ends.
  for (bool isChanged = true; isChanged;) {
    isChanged = false;
    RigidGroup added, removed;
    const std::set<TaggedEntity*, TaggedEntityPtrLessThan> objects(group.begin(), group.end());
    for (StructureObject* const structure : structureObjects_) {
      // The order of the tests matters: a structure not yet covered must not enter done, or it
      // would be passed over once it is covered.
      if (!structure->IsCoveredBy(objects) || !done.insert(structure).second) continue;
      isChanged = true;
      added.insert(structure);
      structure->AddAllDirectMembers(removed, true);
    }
    group.insert(added.begin(), added.end());
    // Members leave only after all structures were tested and added. Structures that share a
    // member can thus both be covered, and one that is a direct member of another from the same
    // round is taken out again.
    for (Object* const object : removed) group.erase(object);
  }
}

}  // namespace VOVERAD019
